import { isSettledBill } from '../../../shared/bills/bill-state';
import type { Order, PosData } from '../../../shared/records';
import { toast } from '../../../shell/dialogs/notices';
import { noteSilentFailure } from '../../../shell/silent-failures';
import { state } from '../../../shell/state';
import { languageText, tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { refreshLocalPosView } from '../../views/register-view-utilities';
import { repaintCashierFloor } from '../channel/floor-actions';
import { endBill } from '../ticket-in-hand';

const ALREADY_PAID = {
  en: 'This bill is already paid.',
  id: 'Tagihan ini sudah dibayar.',
  'zh-CN': '这笔账单已付款。',
};

/** Puts a bill first in the register's lists, in the place of every row that was the same bill under another id. */
export function rememberSavedBillStatus(order: Order, localId: number): void {
  const names = [localId, order.id, order.server_id].map(Number).filter(id => Number.isSafeInteger(id) && id !== 0);
  const put = (data: PosData) => {
    if (data.orders) data.orders = [order, ...data.orders.filter(({ id }) => !names.includes(Number(id)))];
  };
  const { posData, offlineMode } = state;
  const copy = offlineMode.snapshot;
  if (posData) put(posData);
  const isOwnCopy = copy && offline.offlineBindingsMatch(offline.offlineSnapshotBinding(copy.boot, copy.storeId));
  if (isOwnCopy && copy.posData !== posData) put(copy.posData);
}

/** Tells the cashier that a saved bill can't be paid any more, and shows the floor without it. */
export function showSettledSavedBill(order: Order, localId: number): void {
  rememberSavedBillStatus(order, localId);
  endBill(order, localId);
  toast(isSettledBill(order) ? languageText(ALREADY_PAID) : tr('This order can no longer receive payment.'), 'notice');
  if (repaintCashierFloor()) return;
  refreshLocalPosView().catch(noteSilentFailure);
}
