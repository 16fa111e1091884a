import { toast } from '../../../../shell/dialogs/notices';
import { can } from '../../../../shell/permissions';
import { tr } from '../../../../shell/texts/language';
import { openResourceModal } from '../../editor/resource-editor';

let isOpening = false;

/** Opens an item in its editor; a second press while one opens does nothing. */
export function openCatalogItem(id: number | string): Promise<void> {
  return open('items', Number(id));
}

export function openCatalogCombo(id: number): Promise<void> {
  return open('combos', id);
}

async function open(type: 'items' | 'combos', id: number): Promise<void> {
  if (isOpening || !can('items', 'update') || !Number.isSafeInteger(id) || id < 1) return;
  isOpening = true;
  try {
    await openResourceModal(type, id);
  } catch (failure) {
    toast(tr((failure as Error).message), 'error');
  } finally {
    isOpening = false;
  }
}
