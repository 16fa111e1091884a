import type { Order } from '../../shared/records';
import { rememberBill } from '../../shell/known-bills';
import { state } from '../../shell/state';
import { localFirstEnabled } from '../device-support';
import { offlineData } from '../offline-data';
import { keepCopy } from '../offline-mode';
import { keepInCopy } from './lagging-copy';
import { billsIn } from './queued-bills';
import { keepServedBill } from './served-bills';
import { offlineSnapshotDocument } from './snapshot-document';

/** Takes the bills of an answer of the service; `replayed` when it answers saved work. */
export function noteServedBills(answer: unknown, replayed = false): void {
  const { active, status } = state.offlineMode;
  const bills = billsIn(answer).filter(({ id }) => id > 0);
  if (!bills.length || localFirstEnabled()) return;
  if (!active && status?.enabled && status.snapshotAvailable) for (const bill of bills) keepServedBill(bill);
  if (active) addToDataInUse(bills, replayed);
}

/** These were on their way when the register went over to its saved copy, or were asked for to be paid. */
function addToDataInUse(bills: Order[], replayed: boolean): void {
  const data = offlineData();
  if (!data) return;
  const known = new Map(data.orders.map(order => [order.id, order]));
  // More may wait for a bill whose saved work was sent: the device knows it better.
  const isNews = ({ id }: Order) => (known.has(id) ? !known.get(id)!.offline_pending : !replayed);
  const news = bills.filter(bill => bill.store_id === state.storeId && isNews(bill));
  if (!news.length) return;
  for (const bill of news) rememberBill(bill);
  keepCopy(offlineSnapshotDocument(data));
  void keepInCopy();
}
