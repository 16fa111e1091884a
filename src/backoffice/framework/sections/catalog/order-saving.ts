/*
 * Saves a dragged order of catalog records. The exported functions each build the request for
 * their kind of record and pass it to saveOrder, which shows the new order, locks the screen with
 * isSaving, sends old and new order together, and settles what is shown by the outcome. The rows
 * are replaced as a whole array, which is how the list notices that they have changed.
 */
import { isRefusal } from '../../../../shared/requests/refusal';
import type { SentTo } from '../../../../shared/requests/service';
import { toast } from '../../../../shell/dialogs/notices';
import { $ } from '../../../../shell/dom';
import type { ApiError } from '../../../../shell/request/api-error';
import { api } from '../../../../shell/request/request';
import { beginCacheGeneration } from '../../../../shell/request/request-cache';
import { state } from '../../../../shell/state';
import { tr } from '../../../../shell/texts/language';
import { type CatalogRow, readRows } from './catalog-reads';
import type { CatalogScreen } from './catalog-screen';
import { catalogLists } from './catalog-tabs';

type NewOrder = SentTo<'POST /api/{type}/reorder'>;

/** Items and combos: those on screen change places among themselves, all others keep theirs. */
export function saveCatalogOrder(screen: CatalogScreen, visibleIds: number[], movedId: number): Promise<void> {
  // The order of all rows, not just those on screen, as the server is to compare it with its own.
  const expected = screen.rows.map(({ id }) => id);
  const ids = globalThis.NalvoCatalogOrder!.mergeVisibleOrder(expected, visibleIds);
  const name = screen.tab === 'items' ? 'item_ids' : 'combo_ids';
  return saveOrder(screen, { [name]: ids, [`expected_${name}`]: expected }, ids, movedId);
}

/** The categories below one parent, in their new order and in that as it was read. */
export interface CategoryOrder {
  parent_category_id: number | null;
  category_ids: number[];
  expected_category_ids: number[];
}

export function saveCategoryOrder(screen: CatalogScreen, order: CategoryOrder, movedId: number): Promise<void> {
  return saveOrder(screen, order, order.category_ids, movedId);
}

/** The variants of one item, or all toppings. */
export type ModifierOrder =
  | { item_id: number; variant_ids: number[]; expected_variant_ids: number[] }
  | { topping_ids: number[]; expected_topping_ids: number[] };

export function saveModifierOrder(screen: CatalogScreen, order: ModifierOrder, movedId: number): Promise<void> {
  return saveOrder(screen, order, 'variant_ids' in order ? order.variant_ids : order.topping_ids, movedId);
}

/**
 * Shows the new order at once, and saves it with the order as it was read: what a colleague has moved meanwhile isn't
 * overwritten but shown.
 */
async function saveOrder(
  screen: CatalogScreen,
  order: Partial<NewOrder>,
  ids: number[],
  movedId: number,
): Promise<void> {
  // One save at a time: a second drop during a save is dropped, as its order would rest on rows
  // that aren't confirmed yet.
  if (screen.isSaving || !screen.isCurrent()) return;
  const { tab, storeId, rows: before } = screen;
  const { saved, failed } = catalogLists[tab].order!;
  // The old rows stay in before, to go back to if the save fails.
  Object.assign(screen, { isSaving: true, orderStatus: tr('Saving order…'), rows: inOrder(before, ids) });
  screen.refresh();
  try {
    const body = JSON.stringify({ store_id: Number(storeId), ...order } satisfies NewOrder);
    await api(`/api/${tab}/reorder`, { method: 'POST', body });
    // Lists cached until now still hold the old order.
    beginCacheGeneration();
    screen.orderStatus = tr(saved);
  } catch (failure) {
    // Without an answer, only the list tells what became of it.
    const isOpen = !isRefusal(failure) || (failure as ApiError).status === 409;
    // Reads the list anew after a 409 or no answer at all; after any other refusal the old rows
    // are right. Nor is it read once the store has changed, and if this read fails too, the old
    // rows come back.
    const rows = isOpen && state.storeId === storeId ? await readRows(tab, true).catch(() => before) : before;
    // Only a lost answer can turn out as saved. A 409 shows the order just read but still counts
    // as failed.
    const isSaved = !isRefusal(failure) && rows !== before && isInOrder(rows, ids);
    Object.assign(screen, { rows, orderStatus: tr(isSaved ? saved : failed) });
    if (isSaved) beginCacheGeneration();
    else toast(tr((failure as Error).message), 'error');
  }
  // Unlocked even if the screen is gone; only drawing and focus need it to be current.
  screen.isSaving = false;
  if (!screen.isCurrent()) return;
  screen.refresh();
  // The refresh may have replaced the row, so focus is put back on the moved one for the keyboard.
  $(`[data-item-drag="${movedId}"]`, screen.tableHost)?.focus({ preventScroll: true });
}

function inOrder(rows: readonly CatalogRow[], ids: readonly number[]): CatalogRow[] {
  // With ids 7, 5 and rows 5 (place 0) and 7 (place 1), 7 gets 0 and 5 gets 1, so 7 comes first.
  // Rows not named keep their sort_order, and the rows passed in aren't changed.
  const places = new Map(ids.map((id, place) => [id, place]));
  return sorted(rows.map(row => (places.has(row.id) ? { ...row, sort_order: places.get(row.id)! } : row)));
}

function isInOrder(rows: readonly CatalogRow[], ids: readonly number[]): boolean {
  // Looks at the named rows alone: ids 7, 5 still match if row 9 now lies between them, but not if
  // row 7 is gone.
  const own = sorted(rows.filter(({ id }) => ids.includes(id)));
  return own.map(({ id }) => id).join() === ids.join();
}

function sorted(rows: readonly CatalogRow[]): CatalogRow[] {
  // A row without a place counts as 0; equal places go by id, so the result doesn't depend on the
  // order read.
  const placeOf = ({ sort_order }: CatalogRow) => Number(sort_order ?? 0);
  return [...rows].sort((one, other) => placeOf(one) - placeOf(other) || one.id - other.id);
}
