/*
 * Moves an open bill to another table or channel and lays the other sent fields over it. The bill,
 * its version and the table are checked first; then a changed copy is built, repriced where the
 * register does so itself, and written back onto the same order object. A refusal thus leaves the
 * bill as it was.
 */
import { isOpenBill, isSameBill } from '../../shared/bills';
import { tablesOf } from '../../shared/order-tables';
import type { Channel, Order, Table } from '../../shared/records';
import { CodedError } from '../../shared/requests/coded-error';
import { sameId } from '../../shared/row-by-id';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { ticket } from '../../subsystems';
import { localFirstEnabled } from '../device-support';
import { type ChangeReply, namedOrder, type OfflineChange, recordFields } from './change';
import { isOutdated } from './saved-bills';

/** A placed bill goes to another table, or from a table to another channel. */
export function moveOrder(change: OfflineChange): ChangeReply<Order> {
  const { data, body, capturedAt } = change;
  const order = movableOrder(change);
  const channel = (body.channel as Channel | undefined) || order.channel;
  // Only a bill of `dine_in` has a table; for another channel a sent `table_id` counts for
  // nothing.
  const table = channel === 'dine_in' ? chosenTable(data.tables, Number(body.table_id || 0)) : undefined;
  // No table counts as 0, so from table 3 to none is a move. Without a move the table lists stay
  // as they are, which keeps a bill that has several tables.
  const moved = Number(order.table_id || 0) !== (table?.id ?? 0) || channel !== order.channel;
  if (table && moved && data.orders.some(other => occupies(other, table, order)))
    throw new CodedError('TABLE_OCCUPIED', tr('This table is already occupied. Choose another table.'));

  const updated: Order = {
    ...order,
    ...recordFields(body),
    // What nobody types, such as its fee, stays.
    ...(!!body.delivery && { delivery: { ...order.delivery, ...body.delivery } }),
    table_id: table?.id ?? null,
    ...(moved && {
      table_name: table?.name ?? '',
      table_ids: table ? [table.id] : [],
      table_names: table ? [table.name] : [],
    }),
    // The device's clock may be behind whoever changed the bill last.
    update_time: Math.max(capturedAt, Number(order.update_time || 0) + 1),
    offline_pending: true,
  };
  // The other table may have a surcharge.
  if (moved && localFirstEnabled()) ticket.repriceLocalOrder(updated, order.lines, capturedAt);
  // Written into the old object, so that whoever holds this order sees the move.
  return { data: Object.assign(order, updated) };
}

function movableOrder(change: OfflineChange): Order {
  const order = namedOrder(change);
  if (!order || !isHere(order)) throw new Error(tr('Order not found in this outlet.'));
  if (!isOpenBill(order)) throw new Error(tr('Closed orders cannot be edited.'));
  // A request without an expected version passes.
  if (isOutdated(order, change.body.expected_update_time))
    throw new Error(tr('This order changed on another screen. Refresh it before editing.'));
  return order;
}

function chosenTable(tables: Table[], id: number): Table | undefined {
  if (id === 0) return undefined;
  const table = tables.find(table => Number(table.id) === id);
  // A table that names no outlet is taken as one of this outlet.
  if (!table?.active || (table.store_id && !isHere(table)))
    throw new Error(tr('Choose an active table from this outlet.'));
  return table;
}

/**
 * Looks at each table of the other bill, not just its first. The moving bill itself never stands
 * in its own way.
 */
function occupies(other: Order, table: Table, moving: Order): boolean {
  const isSeated = other.channel === 'dine_in' && tablesOf(other).includes(table.id);
  return isSeated && !isSameBill(other, moving) && isHere(other) && isOpenBill(other);
}

function isHere({ store_id }: { store_id?: number }): boolean {
  return sameId(store_id, state.storeId);
}
