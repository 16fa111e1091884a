/*
 * Works out under which channel, sales type and table the new bill is sold, and which type the old
 * bill keeps. The channel is settled first, because the sales type must belong to it and a table
 * is allowed for dine-in alone. What the cashier can correct fails with a message of its own; what
 * the device can't price goes through refuseIf.
 */
import { tablesOf } from '../../../../shared/order-tables';
import type { Channel, Order, PosData, SalesType, Table } from '../../../../shared/records';
import { sameId } from '../../../../shared/row-by-id';
import { CHANNELS, isEnabled } from '../split-model';
import type { SplitBody } from './offline-split-preview';
import { refuseIf } from './strict-values';

const NO_TABLE = 'Choose an available destination table.';

/** Where the new bill goes, and how the old one is sold. */
export interface Destination {
  channel: Channel;
  type: SalesType;
  table: Table | undefined;
  tableId: number | null;
  sourceType: SalesType | undefined;
}

export function destinationOf(order: Order, data: PosData, body: SplitBody): Destination {
  const channel = asChannel(body.channel ?? order.channel ?? 'dine_in');
  if (!CHANNELS.includes(channel)) throw new Error('Choose a valid order channel.');

  const types = data.salesTypes.filter(isEnabled);
  const typeOf = (id: unknown) => types.find(type => sameId(type.id, id));
  const own = Number(order.sales_type_id ?? 0);
  const sourceType = own ? typeOf(own) : undefined;
  // The old bill is priced again under its own type, so that type must still be enabled and on the
  // bill's channel. A bill without a type skips this.
  refuseIf(own && sourceType?.channel !== order.channel);

  // The old type is carried over only if the channel stays. A dine-in bill of type 1 sent to
  // delivery without a type gets id 0, finds nothing, and ends in the message about an active
  // Sales Type.
  const inherited = channel === order.channel ? order.sales_type_id : null;
  const id = Number((body.sales_type_id !== undefined ? body.sales_type_id : inherited) ?? 0);
  const named = typeOf(id);
  // Another type may bring another menu with other prices, while the lines keep theirs. Staying
  // with the same type is fine even if it has several menus.
  refuseIf(id !== own && (sourceType?.multi_menu || named?.multi_menu));
  if (named?.channel !== channel) throw new Error('Configure an active Sales Type in back office');
  refuseIf(data.salesTypes.some(({ fee_ids }) => !Array.isArray(fee_ids)));
  for (const type of [sourceType, named]) if (type) refuseForeignType(type, order, data);

  return { channel, type: named, sourceType, ...tableOf(order, data, body, channel) };
}

export function asChannel(channel: Channel | 'takeaway'): Channel {
  return channel === 'takeaway' ? 'pickup' : channel;
}

/**
 * Refuses a type of another store or company, one that doesn't say whether it rounds, and one that
 * names a fee the device doesn't hold: leaving that fee out would make the bill too low.
 */
function refuseForeignType(type: SalesType, order: Order, { fees }: PosData): void {
  const { store_id, company_id } = type as { store_id?: number | null; company_id?: number | null };
  refuseIf(store_id && !sameId(store_id, order.store_id));
  refuseIf(company_id && !sameId(company_id, order.company_id));
  refuseIf(typeof type.rounding_enabled !== 'boolean' && typeof type.rounding_enabled !== 'number');
  refuseIf(type.fee_ids!.some(id => !fees.some(fee => sameId(fee.id, id))));
}

function tableOf(
  order: Order,
  { tables = [] }: PosData,
  body: SplitBody,
  channel: Channel,
): Pick<Destination, 'table' | 'tableId'> {
  // Missing, 0 and unreadable ids all become null, which means no table.
  const tableId = Number(body.table_id) || null;
  const isSame = !!tableId && tablesOf(order).includes(tableId);
  const staysOnTable = body.separate_same_table === true;
  if ((tableId && channel !== 'dine_in') || (staysOnTable && !isSame)) throw new Error(NO_TABLE);
  // The bill's own table needs the explicit wish for a separate bill there; that wish with any
  // other table, or with none, has failed just above.
  if (isSame && !staysOnTable)
    throw new Error('Choose another table, or explicitly create a separate bill on this table.');
  // An id that isn't in the list leaves `table` undefined without failing here; checkedRequest
  // hands the same tables and the id to payload.
  const table = tables.find(({ id }) => Number(id) === tableId);
  if (table?.store_id && !sameId(table.store_id, order.store_id)) throw new Error(NO_TABLE);
  return { table, tableId };
}
