/*
 * Opens and deletes stock documents for any screen that asks. Failures while opening, deleting or
 * drawing again end as a toast, so the caller has nothing to catch for them.
 */
import { confirmed } from '../../shared/stock/document-form';
import { toast } from '../../shell/dialogs/notices';
import { route } from '../../shell/navigation/router';
import { save } from '../../shell/request/save';
import { tr } from '../../shell/texts/language';
import { framework } from '../../subsystems';

/**
 * Derived from the third parameter of `open` itself, so the two cannot drift apart.
 */
type PresetItem = Parameters<ReturnType<NonNullable<typeof globalThis.NalvoTrackingDocuments>['create']>['open']>[2];
type MovementType = 'in' | 'out' | 'opname';

/** Makes, changes or shows a stock document, from any screen. */
export async function openItemStockDocument(
  kind: string | null,
  id?: number,
  preset?: PresetItem,
  readOnly?: boolean,
): Promise<void> {
  try {
    await framework.trackingDocuments()?.open(kind as MovementType | null, id, preset, readOnly);
  } catch (failure) {
    toast(tr((failure as Error).message), 'error');
  }
}

export async function deleteStockDocument(id: number): Promise<void> {
  if (!(await confirmed({ tr }, tr('Delete this draft stock document?')))) return;
  try {
    await save(`/api/item-stock/documents/${id}`, { method: 'DELETE', done: tr('Stock document deleted.') });
    // Reached only when the deletion went through; a failed one leaves the page as it is.
    await route(true);
  } catch (failure) {
    toast(tr((failure as Error).message), 'error');
  }
}
