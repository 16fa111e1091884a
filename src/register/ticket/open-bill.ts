import { isNewerBill } from '../../shared/bills';
import type { Order } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { state } from '../../shell/state';
import { cashierUnpaidOrder } from './placed-order-rules';

/*
 * The placed bills that the cashier has in hand, and the only place that changes them: `order` is shown, paid or printed;
 * `editingOrderId` says that the ticket's lines go to it; `cashierTableOrder` is selected on the floor.
 */

/** Takes a bill in hand. While the ticket adds to another one, that one stays: the lines would end up on the wrong bill. */
export function showBill(bill: Order): void {
  if (isElsewhere(bill)) return;
  if (isBill(state.cashierTableOrder?.id, bill.id)) keepSelected(bill);
  if (!state.editingOrderId || isBill(state.editingOrderId, bill.id)) state.order = bill;
}

/** Selects a bill on the floor, which also takes it in hand; `tableId` is the table that was pressed for it. */
export function selectBill(bill: Order, tableId?: number | null): void {
  if (isElsewhere(bill)) return;
  if (!isBill(state.cashierTableOrder?.id, bill.id)) showBillOperations(null);
  state.cashierTableOrder = bill;
  showBill(bill);
  if (tableId) state.cashierPrintSelection = { orderId: bill.id, tableId };
}

/** From now on the ticket's lines go to this bill. Begin with an empty ticket: what is on it would go there as well. */
export function extendBill(bill: Order, tableId?: number | null): void {
  deselectBill();
  state.order = bill;
  state.editingOrderId = bill.id;
  state.cashierPrintSelection = tableId ? { orderId: bill.id, tableId } : null;
}

/**
 * Puts a newer copy of a bill wherever the old one is in hand; false when it is nowhere. A bill that was made on the device
 * gets another id once the service has it: `formerId`.
 */
export function replaceBill(bill: Order, formerId: number = bill.id): boolean {
  const isSame = (id: number | null | undefined) => isBill(id, bill.id) || isBill(id, formerId);
  const isSelected = isSame(state.cashierTableOrder?.id);
  const isShown = isSame(state.order?.id);
  if (isSelected) keepSelected(bill);
  if (isShown) state.order = bill;
  if (isSame(state.editingOrderId)) {
    state.editingOrderId = bill.id;
    // Its guests may sit elsewhere by now, or be more. A ticket that was sent without an answer stays as it was.
    if (!state.cartMeta.localPlacement?.sent) {
      if (bill.channel === 'dine_in') state.cartMeta.table_id = String(bill.table_id ?? '');
      state.cartMeta.guest_count = bill.guest_count || 1;
    }
  }
  return isSelected || isShown;
}

/** Whoever has paid leaves the table, whether the service knows it or only the device. */
function keepSelected(bill: Order): void {
  if (cashierUnpaidOrder(bill)) state.cashierTableOrder = bill;
  else deselectBill();
}

/** The newest copy of a bill that the cashier has in hand. */
export function billInHand(id: number): Order | undefined {
  const [held, other] = [state.order, state.cashierTableOrder].filter(held => isBill(held?.id, id)) as Order[];
  return held && other && isNewerBill(other, held) ? other : held;
}

/** The copy in hand, unless this one is newer. */
export function newestCopy(bill: Order): Order {
  const held = billInHand(bill.id);
  return held && isNewerBill(held, bill) ? held : bill;
}

/**
 * The bill as it is known since the service has it. Its payment may have opened before that, and still shows the device's own;
 * where others have changed it meanwhile, the version says so.
 */
export function deliveredCopy(bill: Order): Order {
  const row = bill.offline_pending && state.posData?.orders.find(({ id }) => sameId(id, bill.id));
  if (!row || row.offline_pending) return bill;
  return billFace(row) === billFace(bill) ? row : { ...row, update_time: bill.update_time };
}

/** What the cashier sees of a bill while it is paid; its version changes with each answer of the service, too. */
export function billFace({ grand_total, paid_total, member_id, table_id, lines = [] }: Order): string {
  const dishes = lines.map(({ item_id, combo_id, quantity }) => [item_id || 0, combo_id || 0, Number(quantity)]);
  return JSON.stringify([...[grand_total, paid_total, member_id, table_id].map(value => Number(value || 0)), dishes]);
}

/** A bill is closed: nothing more can be done with it, and what is on the ticket becomes another order. */
export function forgetBill({ id }: Pick<Order, 'id'>, formerId: number = id): void {
  const isSame = (other: number | null | undefined) => isBill(other, id) || isBill(other, formerId);
  if (isSame(state.cashierTableOrder?.id)) deselectBill();
  if (isSame(state.editingOrderId)) state.editingOrderId = null;
  if (isSame(state.order?.id)) state.order = null;
}

/** Nothing is selected on the floor any more. The bill in hand stays there. */
export function deselectBill(): void {
  state.cashierTableOrder = null;
  showBillOperations(null);
}

/** The ticket's next lines are an order of their own. The bill that it added to can still be paid and printed. */
export function stopExtendingBill(): void {
  deselectBill();
  state.editingOrderId = null;
}

/** Puts every bill out of hand. */
export function leaveBills(): void {
  stopExtendingBill();
  state.order = null;
  state.cashierPrintSelection = null;
}

/** Unfolds what can be done with the selected bill, or folds it; quantities that were being changed are dropped. */
export function showBillOperations(orderId: number | null): void {
  state.cashierTableEdit = null;
  state.cashierTableOperations = orderId;
}

function isBill(id: number | null | undefined, wanted: number): boolean {
  return !!id && sameId(id, wanted);
}

/** A reply that comes after the cashier went on to another outlet. */
function isElsewhere({ store_id }: Order): boolean {
  return !!store_id && !!state.storeId && !sameId(store_id, state.storeId);
}
