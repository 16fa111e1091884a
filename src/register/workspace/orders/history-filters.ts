/*
 * Compares the filters in the shared state with what a loaded history page offers, and sets those
 * that are gone to "all".
 */
import { shownStatus } from '../../../shared/bills';
import type { OrderHistoryPage, PosData } from '../../../shared/records';
import { state } from '../../../shell/state';
import { cashierOrderChannels, filterIsGone } from './order-channels';

/** Takes back filters that this page of the history doesn't offer any more; true when it did. */
export function normalizeCashierHistoryFilters(data: PosData, history: OrderHistoryPage): boolean {
  // Without `meta` it isn't known what is offered, so the filters stay as they are.
  if (!history.meta) return false;
  const { cashiers, statuses } = history.meta;
  const { cashierOrderStatus: status, cashierOrderCashier: cashier, cashierOrderFilter: filter } = state;
  const kept = (value: string, offered: string[]) => (value === 'all' || offered.includes(value) ? value : 'all');
  const next = {
    cashierOrderFilter: filterIsGone(filter, cashierOrderChannels({ ...data, orderHistory: history })) ? 'all' : filter,
    cashierOrderCashier: kept(cashier, cashiers),
    cashierOrderStatus: kept(shownStatus(status), statuses.map(shownStatus)),
  };
  // A status that `shownStatus` renames counts as a change too, since the new name is what gets
  // stored.
  const changed =
    next.cashierOrderFilter !== filter || next.cashierOrderCashier !== cashier || next.cashierOrderStatus !== status;
  // Other filters give other pages, so the count starts again at 1; without a change `false` adds
  // nothing.
  Object.assign(state, next, changed && { cashierOrderPage: 1 });
  return changed;
}
