/*
 * Turns a placed order, or the ticket in hand, into the bill shown to the customer. The ticket's
 * bill starts from the placed order that it adds to, or from an empty bill with the table and
 * member of the ticket's header, and puts the cart's lines and totals on top. Cart and header are
 * read from the shared `state` while the totals are passed in, so both must describe the same
 * ticket. Either way the amount still owed is worked out last, from the finished sums.
 */
import type { CustomerDisplayLine, CustomerDisplaySnapshot } from '../../../bridge/bridge-records';
import { optionCaption } from '../../../shared/catalog/item-names';
import { countOf } from '../../../shared/quantity';
import type { CartLine, Order, OrderLine, PosData, TicketTotals } from '../../../shared/records';
import { state } from '../../../shell/state';
import { channelName } from '../../../shell/texts/name-text';
import { soldPrice } from '../prices/client-pricing';

/** A bill as its customer sees it. */
export type CustomerBill = Omit<
  CustomerDisplaySnapshot,
  'version' | 'updated_at' | 'store_key' | 'store_logo_url' | 'stage' | 'store_name'
>;

export function billOfOrder(order: Order): CustomerBill {
  // Tax that the prices already include is no extra charge: of a tax of 1,100 with 1,000 included,
  // only 100 goes into `tax_fees`.
  const taxOnTop = Math.max(0, amount(order.tax_total) - amount(order.included_tax_total));
  return withDue({
    order_number: order.order_number,
    table_name: order.table_name || channelName(order.channel),
    member_name: order.member_name ?? '',
    lines: order.lines.map(line => customerOrderLine(line, 'placed')),
    subtotal: amount(order.subtotal),
    discount: amount(order.discount_total),
    tax_fees: taxOnTop + amount(order.fee_total) + amount(order.tip_total),
    rounding: amount(order.rounding_adjustment),
    total: amount(order.grand_total),
    paid: amount(order.paid_total),
  });
}

/** The ticket being built, below the placed bill that it adds to. */
export function billOfTicket(data: PosData, totals: TicketTotals, placed: Order | null): CustomerBill {
  const before = placed ? billOfOrder(placed) : unplacedBill(data);
  // `before` may bring the `due` of the placed bill alone, which `withDue` replaces. `paid` is
  // carried over: 50,000 placed with 20,000 paid, plus a cart of 10,000, leaves 40,000 due.
  return withDue({
    ...before,
    lines: [
      ...before.lines,
      ...state.cart.map(line => customerOrderLine({ ...line, unitPrice: soldPrice(line) }, 'current')),
    ],
    subtotal: before.subtotal + totals.subtotal,
    discount: before.discount + totals.discount,
    tax_fees: before.tax_fees + totals.fees + totals.tips,
    rounding: before.rounding + totals.roundingAdjustment,
    total: before.total + totals.total,
  });
}

function unplacedBill({ tables, members }: PosData): Omit<CustomerBill, 'due'> {
  const { table_id, member_id } = state.cartMeta;
  // The header holds ids that may be text, so they are made numbers before comparing. No id or no
  // matching row gives an empty name.
  const nameIn = (rows: { id: number; name: string }[], id: string) =>
    (id && rows.find(row => row.id === Number(id))?.name) || '';
  const nothing = { subtotal: 0, discount: 0, tax_fees: 0, rounding: 0, total: 0, paid: 0 };
  return {
    order_number: '',
    table_name: nameIn(tables, table_id),
    member_name: nameIn(members, member_id),
    lines: [],
    ...nothing,
  };
}

/** Lines of the ticket and of placed orders name the same things differently. */
type AnyLine = Pick<CartLine & OrderLine, 'quantity'> & Partial<TicketNames & OrderNames> & { total?: number };
type TicketNames = Pick<CartLine, 'name' | 'optionName' | 'variantName' | 'measureText' | 'unitPrice' | 'notes'>;
type OrderNames = Pick<
  OrderLine,
  'item_name' | 'option_name' | 'variant_name' | 'toppings' | 'unit_price' | 'line_total' | 'timed_session'
>;

function customerOrderLine(line: AnyLine, lineState: CustomerDisplayLine['state']): CustomerDisplayLine {
  const toppings = line.toppings?.map(({ name, topping_name }) => name ?? topping_name).filter(Boolean);
  const details = [
    optionCaption({ name: line.option_name || line.optionName || '' }),
    line.variant_name || line.variantName,
    line.measureText,
    toppings?.join(', '),
    line.notes,
  ];
  const quantity = amount(line.quantity);
  // The first total that isn't null or undefined wins, even 0. Without one, the unit price counts:
  // 2 at 18,000 make 36,000.
  return {
    name: line.item_name || line.name || 'Item',
    detail: details.filter(Boolean).join(' · '),
    quantity: countOf(line),
    line_total: amount(line.line_total ?? line.total ?? amount(line.unit_price ?? line.unitPrice) * quantity),
    state: lineState,
  };
}

/**
 * A bill paid beyond its total owes 0, not a negative amount.
 */
function withDue(bill: Omit<CustomerBill, 'due'>): CustomerBill {
  return { ...bill, due: Math.max(0, bill.total - bill.paid) };
}

/**
 * Missing or unreadable values count as 0, so that one gap can't turn a whole sum into NaN.
 */
function amount(value: unknown): number {
  return Number(value) || 0;
}
