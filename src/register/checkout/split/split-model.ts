import { isOpenBill } from '../../../shared/bills';
import { isOff } from '../../../shared/flags';
import { tablesOf } from '../../../shared/order-tables';
import type { Markup } from '../../../shared/page/html';
import { quantity } from '../../../shared/quantity';
import type {
  Channel,
  Flag,
  Order,
  OrderLine,
  SalesType,
  SplitBills,
  SplitDelivery,
  Table,
  TableGroup,
} from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { quantityStep } from './quantities';

/** What a split needs of the register. */
export interface SplitContext {
  order: Order;
  api: (url: string, options: { method: string; body: string; timeoutMs: number }) => Promise<unknown>;
  channels: readonly SalesType[];
  tables: readonly Table[];
  floors?: readonly TableGroup[];
  /** The outlet's open bills: they occupy tables. */
  orders: readonly Order[];
  canSplit?: boolean;
  /** Decides about free tables in place of the open bills. */
  tableAvailable?: (table: Table) => boolean;

  // for the screen
  tr?: (text: string) => string;
  number?: (value: number) => string;
  toast?: (message: string, kind: 'error') => void;
  /** What the register calls a line, in the cashier's language. */
  lineName?: (line: OrderLine) => Markup;
  /** Whose prices a bill may have; the guests' when missing. */
  pricingMembers?: readonly { id: number; name?: string }[];
  mount?: Element | null;
  onCancel?: () => void;
  onComplete?: (bills: SplitBills) => unknown;
}

/** One split while it is put together. */
export interface SplitModel {
  readonly order: Order;
  readonly lines: readonly OrderLine[];
  readonly types: readonly SalesType[];

  // where the new bill goes
  channel: Channel;
  salesTypeId: number | null;
  tableId: number | null;
  delivery: Partial<SplitDelivery>;
  /** The tables that the screen shows: "all", or those of a group. */
  floor: string;

  /** The chosen lines, in the order in which they were chosen. */
  readonly selected: Set<number>;
  /** For each line, how much would move. */
  readonly quantities: Map<number, number>;
  /** Whose member price the bills have. */
  sourceMemberId: number | null;
  separatedMemberId: number | null;

  busy: boolean;
  committed: SplitBills | null;
  /** The service may have split the bill, but nobody heard. */
  confirmationUnknown: boolean;
}

export const CHANNELS: readonly Channel[] = ['dine_in', 'pickup', 'delivery'];

export const BAD_QUANTITY = 'Enter a valid quantity for every selected item.';

export function createModel({ order, channels }: Pick<SplitContext, 'order' | 'channels'>): SplitModel {
  const lines = order.lines.filter(line => Number(line.quantity) > 0 && Number.isFinite(Number(line.quantity)));
  const types = channels.filter(type => isEnabled(type) && Number(type.id) > 0 && CHANNELS.includes(type.channel));
  const type =
    types.find(({ id }) => sameId(id, order.sales_type_id)) ??
    types.find(({ channel }) => channel === order.channel) ??
    types[0];
  const member = Number(order.member_id) || null;
  return {
    order,
    lines,
    types,
    channel: type?.channel ?? order.channel ?? 'dine_in',
    salesTypeId: type ? Number(type.id) : null,
    tableId: null,
    delivery: { ...order.delivery },
    floor: 'all',
    selected: new Set(),
    quantities: new Map(lines.map(line => [Number(line.id), quantity(Number(line.quantity))])),
    sourceMemberId: member,
    separatedMemberId: member,
    busy: false,
    committed: null,
    confirmationUnknown: false,
  };
}

interface Switchable {
  active?: Flag | null;
  status?: string | null;
  delete_time?: number | null;
}

/** Rows without a mark are in use. */
export function isEnabled(row: Switchable | undefined): boolean {
  return !!row && !row.delete_time && !isOff(row.active) && (row.status ?? 'active') === 'active';
}

/** Whether the new bill may go to a table. It may always stay on one of its own. */
export function tableAvailability(
  { order, orders, tableAvailable }: Pick<SplitContext, 'order' | 'orders' | 'tableAvailable'>,
  table: Table,
): boolean {
  if (!isEnabled(table)) return false;
  const id = Number(table.id);
  if (tablesOf(order).includes(id)) return true;
  if (tableAvailable) return tableAvailable(table) !== false;
  return !orders.some(other => !sameId(other.id, order.id) && isSeated(other) && tablesOf(other).includes(id));
}

function isSeated(order: Order): boolean {
  return order.channel === 'dine_in' && isOpenBill(order);
}

/** Says how much of a line moves; fails, with a message for the cashier, where that can't be. */
export function setQuantity(model: SplitModel, id: number, value: number): number {
  const line = model.lines.find(line => sameId(line.id, id));
  const asked = Number(value);
  if (!line || !(asked > 0 && asked <= Number(line.quantity))) throw new Error(BAD_QUANTITY);
  if (line.timed_session && asked < quantityStep(line)) throw new Error(BAD_QUANTITY);
  if (quantityStep(line) === 1 && !Number.isInteger(asked)) throw new Error('Whole items require a whole quantity.');
  const moved = quantity(asked);
  if (!(moved > 0)) throw new Error(BAD_QUANTITY);
  model.quantities.set(Number(line.id), moved);
  return moved;
}
