import { isOpenAt } from '../../../shared/catalog/sale-schedule';
import type { Epoch, SaleSchedule, Table } from '../../../shared/records';
import { currentTimeZone } from '../../../shell/current-outlet';
import { state } from '../../../shell/state';
import { ticketChannel } from '../ticket-access';

/** Whether a schedule lets its product sell at a time, at the ticket's table. */
export function isScheduleOpen(schedule: SaleSchedule, at: Epoch): boolean {
  const id = ticketChannel() === 'dine_in' ? Number(state.cartMeta.table_id) : 0;
  return isOpenAt(schedule, at, currentTimeZone(), id ? { id, ...tableOf(id) } : null);
}

/** The back office judges by the tables that it has read. */
function tableOf(id: number): Table | undefined {
  const loaded = state.route === 'pos' ? state.posData?.tables : state.cache[`tables:${state.storeId}:`];
  return (loaded as Table[] | undefined)?.find(table => Number(table.id) === id);
}
