import { tablesOf } from '../../../shared/order-tables';
import type { Order } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { toast } from '../../../shell/dialogs/notices';
import { noteScreen } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { repaintCashierFloor } from '../../ticket/channel/floor-actions';
import { chooseCashierBill } from '../../ticket/checkout-choices';
import { selectBill } from '../../ticket/open-bill';
import { cashierUnpaidOrder } from '../../ticket/placed-order-rules';
import { headerOf, leaveTicket } from '../../ticket/ticket-in-hand';
import { isPlacing, refuseWhilePlacing } from '../../ticket/ticket-state';
import { refreshLocalPosView } from '../../views/register-view-utilities';
import { posCancellationPending } from '../cancellation/pending-cancellations';
import { orderOn } from './add-items-to-bill';
import { beginSelection, markBusy, readOrder } from './selection';

export interface TableOrderOptions {
  /** Go on to the catalog when the bill takes more items. */
  addItems?: boolean;
  /** The table that was pressed: it may have several bills. */
  tableId?: number | null;
  /** The same, once the bill is chosen. */
  selectedTableId?: number | null;
  button?: HTMLButtonElement | null;
}

/** Opens a placed bill at the side of the floor, or to add to it. Says itself what goes wrong. */
export async function openTableOrder(orderId: number, options: TableOrderOptions = {}): Promise<void> {
  const { addItems = false, tableId = null, selectedTableId = tableId, button } = options;
  if (button?.disabled || refuseWhilePlacing()) return;
  if (posCancellationPending(orderId)) {
    toast(tr('Cancelling…'), 'notice');
    return;
  }
  const bills = tableId ? billsOfTable(tableId) : [];
  if (bills.length > 1) {
    chooseCashierBill(bills, id => void openTableOrder(id, { addItems, selectedTableId: tableId }));
    return;
  }
  if (!Number.isSafeInteger(orderId) || !orderId) return;

  const inView = noteScreen();
  const isWanted = beginSelection();
  const release = markBusy(button, tr('Opening bill…'));
  try {
    const known = deviceCopy(orderId);
    const order = known ?? (await readOrder(orderId));
    if (!isWanted() || isPlacing()) return;
    if (!sameId(order.store_id, state.storeId) || !cashierUnpaidOrder(order)) {
      toast(tr('This order can no longer receive payment.'), 'error');
      return;
    }
    if (addItems && takesItems(order)) {
      await orderOn(order, selectedTableId);
      return;
    }
    if (!leaveTicket({ header: headerOf(order) })) return;
    selectBill(order, selectedTableId);
    if (state.posView !== 'sale' && state.posView !== 'tables') location.hash = '#pos/tables';
    else if (!known || !repaintCashierFloor()) await refreshLocalPosView();
  } catch (failure) {
    if (inView()) toast((failure as Error).message, 'error');
  } finally {
    release();
  }
}

/** The newest first, as on the floor. */
export function billsOfTable(tableId: number): Order[] {
  const isOfTable = (order: Order) => order.channel === 'dine_in' && tablesOf(order).includes(Number(tableId));
  return (state.posData?.orders ?? [])
    .filter(order => isOfTable(order) && cashierUnpaidOrder(order))
    .sort((one, other) => other.create_time - one.create_time);
}

/** The device knows best what it has made or changed itself. */
function deviceCopy(orderId: number): Order | null {
  const order = state.posData?.orders.find(
    ({ id, store_id }) => Number(id) === orderId && sameId(store_id, state.storeId),
  );
  return (order && (order.id < 0 || order.offline_pending) && offline.normalizeOfflineOrder(order)) || null;
}

/** What the device alone knows of takes more only where it may sell by itself. */
export function takesItems({ id }: Order): boolean {
  return can('orders', 'create') && (id > 0 || offline.localFirstEnabled());
}
