import type { Order } from '../../shared/records';
import { state } from '../../shell/state';
import { localFirstEnabled } from '../device-support';
import { offlineData } from '../offline-data';
import { keepInCopy } from './lagging-copy';
import { billsIn, withBills } from './queued-bills';
import { keepServedBill } from './served-bills';
import { offlineSnapshotDocument } from './snapshot-document';

/** Takes the bills of an answer of the service; `replayed` when it answers saved work. */
export function noteServedBills(answer: unknown, replayed = false): void {
  const { active, status } = state.offlineMode;
  const bills = billsIn(answer).filter(({ id }) => id > 0);
  if (!bills.length || localFirstEnabled()) return;
  if (!active && status?.enabled && status.snapshotAvailable) for (const bill of bills) keepServedBill(bill);
  // More may wait for a bill whose saved work was sent: the device knows it better.
  if (active && !replayed) addToDataInUse(bills);
}

/** These were on their way when the register went over to its saved copy. */
function addToDataInUse(bills: Order[]): void {
  const data = offlineData();
  if (!data) return;
  const changedHere = new Set(data.orders.filter(order => order.offline_pending).map(({ id }) => id));
  const news = bills.filter(({ id, store_id }) => store_id === state.storeId && !changedHere.has(id));
  data.orders = withBills(data.orders, news);
  state.offlineMode.snapshot = offlineSnapshotDocument(data);
  void keepInCopy();
}
