/*
 * Builds both bills of a split: the old one with what stays and a new one with what goes. Each
 * line's quantity is divided over two lists, and a line with nothing on one side is dropped from
 * that list. Both lists are priced while the lines still have their old ids; after that the moved
 * lines get ids of their own. The prices are laid over a copy of the old order and over a new bill
 * derived from it, matched to the lines by position.
 */
import { deepCopy } from '../../../../shared/deep-copy';
import { money } from '../../../../shared/money/money';
import { quantity } from '../../../../shared/quantity';
import type { Order, OrderLine, SplitBills, SplitRequest } from '../../../../shared/records';
import { billCost } from '../../../../shared/stock/goods-cost';
import type { Destination } from './destination';
import type { SplitPreviewOptions } from './offline-split-preview';
import type { BillPrices, PriceBill } from './split-prices';
import { refuseIf } from './strict-values';

/** Marks of the old bill that would make the service take the new one for it. */
const OWN_MARKS = [
  'offline_guard_operation_id',
  'offline_client_id',
  'offline_device_id',
  'offline_captured_time',
  'offline_payload_hash',
  'server_id',
  'server_order_number',
  'local_order_number',
  'kitchen_print',
  'fired_kitchen_print',
  'fired_kitchen_line_ids',
  'released_kitchen_print',
  'released_kitchen_line_ids',
  'delivery_id',
];

interface Split {
  order: Order;
  request: SplitRequest;
  destination: Destination;
  moved: Map<number, number>;
  deliveryFee: number;
  price: PriceBill;
  options: SplitPreviewOptions;
}

/** Both bills, each with its own lines and its own prices. */
export function splitBills({ order, request, destination, moved, deliveryFee, price, options }: Split): SplitBills {
  // A line missing from the map stays whole on the old bill.
  const moves = ({ id }: OrderLine) => moved.get(Number(id)) ?? 0;
  const stays = portions(order, line => quantity(Number(line.quantity) - moves(line)), options);
  const goes = portions(order, moves, options);
  const ids = goes.map((_line, index) => newLineId(index, options));
  // A caller's own id function may repeat itself, and two lines of one bill must not share an id.
  refuseIf(new Set(ids).size < ids.length);

  // Priced first: the lines are known to the menu by their old ids.
  const rest = price(stays, destination.sourceType, deliveryFee);
  // The delivery fee stays with the old bill, which agrees with the fee of 0 that newBill writes.
  const taken = price(goes, destination.type, 0);
  const lines = goes.map((line, index) => asOwnLine(line, ids[index]!, options));
  return {
    source: priced(deepCopy(order), stays, rest, options),
    separated: priced(newBill(order, request, destination, options), lines, taken, options),
  };
}

function newLineId(index: number, { localId, localLineId }: SplitPreviewOptions): number {
  // With a localId of -10 the lines get -11, -12 and so on, clear of the bill's own id.
  const id = localLineId ? localLineId(index) : localId - index - 1;
  refuseIf(!Number.isSafeInteger(id) || id >= 0 || id === localId);
  return id;
}

function portions(order: Order, partOf: (line: OrderLine) => number, options: SplitPreviewOptions): OrderLine[] {
  return order.lines.filter(line => partOf(line) > 0).map(line => portion(line, partOf(line), options));
}

function portion(line: OrderLine, part: number, { capturedAt }: SplitPreviewOptions): OrderLine {
  // Stock and cost are shared out by quantity: if 3 pieces used 6 of stock, a part of 1 gets 2.
  // The cost takes the saved unit cost first, else the total divided by the whole quantity. A
  // figure that is missing stays missing.
  const { stock_quantity_used: stock, cogs_total, unit_cogs } = line;
  const whole = Number(line.quantity);
  return {
    ...deepCopy(line),
    quantity: part,
    update_time: capturedAt,
    ...(stock != null && { stock_quantity_used: quantity((Number(stock) * part) / whole) }),
    ...(cogs_total != null && { cogs_total: money(Number(unit_cogs ?? cogs_total / whole) * part) }),
  };
}

function asOwnLine(line: OrderLine, id: number, { localId, capturedAt }: SplitPreviewOptions): OrderLine {
  // Child rows lose their old ids and point to the new line. A list that the line doesn't have
  // gives no entry, so whatever the line holds there is kept.
  const parts = (['toppings', 'variants', 'combo_items'] as const).flatMap(name => {
    const rows = line[name] as object[] | undefined;
    return rows ? [[name, rows.map(row => ({ ...without(row, ['id', 'server_id']), order_line_id: id }))]] : [];
  });
  return {
    ...(without(line, ['server_id']) as OrderLine),
    id,
    order_id: localId,
    guest_id: null,
    create_time: capturedAt,
    ...Object.fromEntries(parts),
  };
}

function newBill(
  order: Order,
  { notes = '', delivery }: SplitRequest,
  { channel, type, table }: Destination,
  { capturedAt, localId, mutationId }: SplitPreviewOptions,
): Order {
  // A blank note is dropped along with its separator. The limit of 300 characters counts for the
  // typed text alone, not for the reference to the old order.
  const note = [`Split from ${order.order_number}`, notes.trim().slice(0, 300)].filter(Boolean).join(' · ');
  const toDeliver = delivery && { ...delivery, status: 'pending', delivery_fee: 0, distance_km: null, notes: note };
  // The old order is spread first, so each field below replaces what the old bill had; a field not
  // named here is carried over.
  const bill = {
    ...without(deepCopy(order), OWN_MARKS),
    id: localId,
    public_id: null,
    order_number: `${order.order_number}-OFF-SPLIT`,
    offline_mutation_id: mutationId,
    create_time: capturedAt,
    closed_time: null,
    inventory_deducted: 0,

    channel,
    sales_type_id: type.id,
    sales_type_name: type.name,
    table_id: table?.id ?? null,
    table_name: table?.name ?? null,
    table_ids: table ? [table.id] : [],
    table_names: table ? [table.name] : [],
    tables: table ? [deepCopy(table)] : [],
    reservation_id: null,
    delivery: toDeliver ?? null,
    delivery_status: toDeliver ? 'pending' : null,
    notes: note,

    guests: [],
    payments: [],
    payment_proof: null,
    paid_total: 0,
    operation_reasons: [],
  };
  return bill as unknown as Order;
}

function priced(bill: Order, lines: OrderLine[], prices: BillPrices, { capturedAt }: SplitPreviewOptions): Order {
  const { totals, amounts, lineTaxes } = prices;
  // The order of the spreads matters: new totals must come after the bill, or its old figures
  // would win.
  const next: Order = {
    ...bill,
    ...totals,
    outstanding: totals.grand_total,
    status: 'confirmed',
    update_time: capturedAt,
    offline_pending: true,
    lines: lines.map((line, index) => ({
      ...line,
      line_total: amounts[index]!,
      discount_amount: 0,
      tax_amount: lineTaxes[index]!,
    })),
  };
  // A bill without a saved cost gets no profit figures.
  return bill.cogs_total == null ? next : { ...next, ...profitOf(next) };
}

function profitOf({ lines, subtotal, included_tax_total = 0 }: Order): Partial<Order> {
  const cogs_total = billCost({ lines });
  // Subtotal 110 with 10 of included tax is 100 net; a cost of 40 then gives a profit of 60 and a
  // margin of 60.
  const net_sales = money(Math.max(0, subtotal - included_tax_total));
  const gross_profit = money(net_sales - cogs_total);
  // Nothing sold gives a margin of 0 rather than a division by zero.
  const gross_margin_percent = net_sales ? money((gross_profit / net_sales) * 100) : 0;
  return { cogs_total, net_sales, gross_profit, gross_margin_percent };
}

/**
 * The result is a new object, but nested values are shared with the row, so callers pass a row
 * that is already a copy.
 */
function without<Row extends object>(row: Row, names: string[]): Partial<Row> {
  return Object.fromEntries(Object.entries(row).filter(([name]) => !names.includes(name))) as Partial<Row>;
}
