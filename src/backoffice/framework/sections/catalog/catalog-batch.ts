import type { PermissionAction, Resource } from '../../../../shared/records';
import { isRefusal } from '../../../../shared/requests/refusal';
import { closeModal } from '../../../../shell/dialogs/dialogs';
import { toast } from '../../../../shell/dialogs/notices';
import { route } from '../../../../shell/navigation/router';
import { can } from '../../../../shell/permissions';
import { api } from '../../../../shell/request/request';
import { beginCacheGeneration } from '../../../../shell/request/request-cache';
import { state } from '../../../../shell/state';
import { tr } from '../../../../shell/texts/language';

export type BatchAction = 'category' | 'add_variant' | 'clear_variants' | 'delete';

const ACTIONS: readonly (readonly [action: BatchAction, label: string, right: Resource, needs: PermissionAction])[] = [
  ['category', 'Change Category', 'items', 'update'],
  ['add_variant', 'Add Variant', 'variants', 'create'],
  ['clear_variants', 'Clear Variable', 'variants', 'delete'],
  ['delete', 'Delete', 'items', 'delete'],
];

/** What this person may do to many items at once. */
export function catalogBatchActions(): (readonly [action: BatchAction, label: string])[] {
  return ACTIONS.filter(([, , right, needs]) => can(right, needs)).map(([action, label]) => [action, label]);
}

/** Does it to all of these items, and shows the catalog as it is then. A refusal is thrown and changes nothing. */
export async function applyCatalogBatch(itemIds: number[], action: BatchAction, values: object = {}): Promise<void> {
  const body = JSON.stringify({ item_ids: itemIds, action, ...values });
  try {
    const { message } = await api<{ message: string }>('/api/items/batch', { method: 'POST', body });
    state.catalogSelectedItemIds.clear();
    toast(tr(message));
  } catch (failure) {
    if (isRefusal(failure)) throw failure;
    // It may have been done all the same: nobody tries again before seeing what was.
    toast(tr((failure as Error).message), 'error');
  }
  beginCacheGeneration();
  closeModal();
  void route(true);
}
