import type { Order } from '../../../shared/records';
import { tr } from '../../../shell/language';
import { noteOwner } from '../../../shell/late-replies';
import { toast } from '../../../shell/notices';
import { api } from '../../../shell/request';
import { state } from '../../../shell/state';
import { registerCatalog, ticket } from '../../../subsystems';

const CONFLICT = 409;

/** The bill as it is on the floor, else as the service has it. */
export async function currentBill(orderId: number): Promise<Order> {
  const shown = state.cashierTableOrder;
  return Number(shown?.id) === Number(orderId) ? shown! : readBill(orderId);
}

export async function readBill(orderId: number): Promise<Order> {
  return (await api<{ data: Order }>(`/api/orders/${orderId}`)).data;
}

/** A change is saved: its reply is what the next one starts from, and everything else is read again. */
export function takeSavedBill(order: Order | null): void {
  if (order) keepRow(order);
  Object.assign(state, {
    order,
    cashierTableOrder: order,
    cashierTableEdit: null,
    cashierTableOperations: null,
    cache: {},
  } satisfies Partial<typeof state>);
}

/** Reads the register anew after a change. That one is saved, whatever happens here. */
export async function showSavedBill(): Promise<void> {
  ticket.repaintCashierFloor();
  await registerCatalog.renderPOS(true).catch((failure: Error) => toast(failure.message, 'error'));
}

/** Says why a change was refused. When another register was faster, the floor gets the bill as it is now. */
export async function showRefusal(failure: unknown, orderId: number): Promise<void> {
  const { message, status } = failure as { message: string; status?: number };
  toast(message, 'error');
  if (status !== CONFLICT) return;
  const sameOwner = noteOwner();
  const bill = await readBill(orderId).catch(() => null);
  if (bill && sameOwner() && replaceBill(bill))
    toast(tr('The bill was changed elsewhere and is up to date again.'), 'notice');
}

/** Puts a newer copy of a bill wherever the register shows it; false when it doesn't. */
export function replaceBill(bill: Order): boolean {
  const isSame = (order: Order | null) => Number(order?.id) === Number(bill.id);
  keepRow(bill);
  const isShown = isSame(state.cashierTableOrder) || isSame(state.order);
  if (isSame(state.cashierTableOrder)) state.cashierTableOrder = bill;
  if (isSame(state.order)) state.order = bill;
  if (isShown && !ticket.repaintCashierFloor() && state.route === 'pos') void registerCatalog.refreshLocalPosView();
  return isShown;
}

/** The tables and lists of the register follow at once, before they are read again. */
export function keepRow(bill: Order): void {
  const orders = state.posData?.orders;
  const place = orders?.findIndex(({ id }) => Number(id) === Number(bill.id)) ?? -1;
  if (place >= 0) orders![place] = bill;
}
