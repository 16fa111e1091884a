/*
 * Opens items and combos in the editor for those who may update items. The opening under way is
 * kept in one variable, so that a repeated press on the same record joins it, and a failure ends
 * in a toast rather than reaching the caller.
 */
import { toast } from '../../../../shell/dialogs/notices';
import { can } from '../../../../shell/permissions';
import { tr } from '../../../../shell/texts/language';
import { openResourceModal } from '../../editor/resource-editor';

/** Opens an item in its editor. */
export function openCatalogItem(id: number | string): Promise<void> {
  return open('items', Number(id));
}

export function openCatalogCombo(id: number): Promise<void> {
  return open('combos', id);
}

let opening: { name: string; done: Promise<void> } | undefined;

/** Pressed once more, the same one would only be read anew. */
function open(type: 'items' | 'combos', id: number): Promise<void> {
  const name = `${type} ${id}`;
  if (opening?.name === name) return opening.done;
  const own = { name, done: openAnew(type, id) };
  opening = own;
  return own.done.finally(() => {
    // If items 3 ends after items 4 was begun, the variable already belongs to items 4 and must
    // stay.
    if (opening === own) opening = undefined;
  });
}

async function openAnew(type: 'items' | 'combos', id: number): Promise<void> {
  if (!can('items', 'update') || !Number.isSafeInteger(id) || id < 1) return;
  try {
    await openResourceModal(type, id);
  } catch (failure) {
    toast(tr((failure as Error).message), 'error');
  }
}
