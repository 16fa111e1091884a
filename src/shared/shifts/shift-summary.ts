import { closedTime } from '../bills';
import { money, sum } from '../money/money';
import { lineAmount } from '../prices/line-amount';
import type {
  BookkeepingEntry,
  Category,
  Epoch,
  Order,
  Payment,
  PaymentMethod,
  ReceivableTransaction,
  ShiftDetails,
  ShiftPayment,
  ShiftSummary,
  SoldRow,
  WalletTransaction,
} from '../records';
import { billCost } from '../stock/goods-cost';
import { bookedMethod, bookedTime } from './booked-money';
import { type MoneyMovement, methodKeyOf, moneyMovements, paymentTypeOf, staffOf } from './money-movements';

/** Money without a bill; below 0 when it was taken back. */
export interface Repayment {
  method_key: string;
  amount: number;
  operator_id?: number | null;
  time: Epoch;
}

/** Everything that moved money at an outlet, or may have. */
export interface ShiftFacts {
  orders: Order[];
  /** Top-ups of members' cards, with their corrections. */
  topups?: WalletTransaction[];
  entries?: BookkeepingEntry[];
  /** What customers paid back of what they owed. */
  repayments?: Repayment[];
  /** For entries that only have their method's key. */
  methods?: readonly Pick<PaymentMethod, 'key' | 'type'>[];
  /** For lines that only have their category's id. */
  categories?: Pick<Category, 'id' | 'name'>[];
}

/** Whose time it is: from its start to just before its end. */
export interface ShiftWindow {
  operatorId: number;
  start: Epoch;
  end: Epoch;
}

/**
 * What a shift came to. Money counts for whoever took it or gave it back, when that was done; a bill for whoever took
 * the money that finished it.
 */
export function shiftSummary(facts: ShiftFacts, { operatorId, start, end }: ShiftWindow): ShiftSummary {
  const { topups = [], entries = [], repayments = [], methods = [], categories = [] } = facts;
  // Nothing of the others can have happened since; an outlet has many of them.
  const orders = facts.orders.filter(order => !(order.update_time < start) || !closedTime(order));
  const isOwn = (staff: unknown, time: unknown) =>
    Number(staff || operatorId) === operatorId && Number(time) >= start && Number(time) < end;

  const { placed, closed, cancelled, open, movements } = sortOut(orders, { operatorId, start, end }, isOwn);
  const filled = topups.filter(
    ({ created_by, create_time, paid_amount }) => isOwn(created_by, create_time) && paid_amount != null,
  );
  const booked = entries.filter(entry => isOwn(entry.staff_id || entry.created_by, bookedTime(entry)));
  const paidInCash = (entry: BookkeepingEntry) => bookedMethod(entry, methods) === 'cash';
  const income = booked.filter(({ entry_type }) => entry_type === 'income');
  const expenses = booked.filter(({ entry_type }) => entry_type === 'expenditure');

  const repaid = repayments
    .filter(({ operator_id, time }) => isOwn(operator_id, time))
    .map(({ method_key, amount, time }) => repaidMoney(method_key, amount, time, methods));
  const taken = [...movements, ...repaid];

  // A bill counts it among its fees.
  const delivery_fee = total(closed, order => order.delivery?.delivery_fee);
  const fee_total = money(total(closed, order => order.fee_total) - delivery_fee);
  const rounding_adjustment = total(closed, order => order.rounding_adjustment);
  const cogs_total = total(closed, billCost);
  const other_income = total(income, amountOf);
  const other_expenses = total(expenses, amountOf);
  const gross_profit = money(total(closed, netSales) + delivery_fee + rounding_adjustment - cogs_total);
  return {
    summary_version: 2,
    payment_summary_version: 1,
    start_time: start,
    end_time: end,

    order_count: placed.length,
    ordered_total: total(placed, order => order.grand_total),
    closed_order_count: closed.length,
    cancelled_order_count: cancelled.length,
    cancelled_quantity: total(cancelled.flatMap(cancelledLines), line => line.quantity),
    subtotal: total(closed, order => order.subtotal),
    discount_total: total(closed, order => order.discount_total),
    delivery_fee,
    tax_total: total(closed, addedTax),
    fee_total,
    rounding_adjustment,
    tip_total: total(closed, order => order.tip_total),
    closed_total: total(closed, order => order.grand_total),
    receivable: total(closed, order => order.grand_total),

    collected_total: total(taken, movedAmount),
    payments: byMethod(taken),
    cash_revenue: total(taken.filter(isCash), movedAmount),
    cash_topups: total(
      filled.filter(({ tender_method }) => tender_method === 'cash'),
      row => row.paid_amount,
    ),
    other_income,
    other_expenses,
    cash_other_income: total(income.filter(paidInCash), amountOf),
    cash_other_expenses: total(expenses.filter(paidInCash), amountOf),

    cogs_total,
    gross_profit,
    net_operating_result: money(gross_profit + fee_total + other_income - other_expenses),

    open_order_count: open.length,
    open_order_total: total(open, order => order.grand_total),
    open_cash_collected: total(open.flatMap(order => moneyMovements(order)).filter(isCash), movedAmount),
    details: {
      ...soldRows(closed, categories),
      topups: byTender(filled),
      bookkeeping: byKind(booked, entry => bookedMethod(entry, methods)),
      open_orders: open.map(shortOf),
    },
  };
}

type IsOwn = (staff: unknown, time: unknown) => boolean;

/** What belongs to the shift of an outlet's orders, in one go: there can be thousands. */
function sortOut(orders: Order[], { operatorId, end }: ShiftWindow, isOwn: IsOwn) {
  const found = {
    placed: [] as Order[],
    closed: [] as Order[],
    cancelled: [] as Order[],
    open: [] as Order[],
    movements: [] as MoneyMovement[],
  };
  for (const order of orders) {
    const moved = moneyMovements(order, operatorId);
    for (const movement of moved)
      if (isOwn(movement.staff, movement.time) && isMoney(movement.payment)) found.movements.push(movement);
    const staff = staffOf(order);
    const finished = closedTime(order);
    if (isOwn(staff, order.create_time)) found.placed.push(order);
    if (!finished) {
      // Waiters have no shift: whoever is at the till next has their tables, too.
      if (order.create_time < end) found.open.push(order);
    } else if (isOwn(finisherOf(moved) ?? staff, finished)) {
      (order.status === 'cancelled' ? found.cancelled : found.closed).push(order);
    }
  }
  return found;
}

/** Who took the money that finished a bill; nobody when none was taken. */
function finisherOf(moved: readonly MoneyMovement[]): number | undefined {
  let last: MoneyMovement | undefined;
  for (const movement of moved) if (movement.sign === 1 && !(last && last.time > movement.time)) last = movement;
  return last?.staff;
}

/** What an entry of a customer's account brought: `paid` is the repayment that it is, or takes back. */
export function repaymentOf(entry: ReceivableTransaction, paid?: ReceivableTransaction | null): Repayment | undefined {
  if (paid?.transaction_type !== 'repayment') return undefined;
  const { occurred_at: time, operator_id } = entry;
  const method_key = paid.payment_method_key ?? 'cash';
  const amount = entry.id === paid.id ? paid.amount : -paid.amount;
  return { method_key, amount, time, ...(operator_id && { operator_id }) };
}

/** As if a bill had been paid with it: it lies in the same drawer. */
function repaidMoney(
  method_key: string,
  amount: number,
  time: Epoch,
  methods: NonNullable<ShiftFacts['methods']>,
): MoneyMovement {
  const method = methods.find(({ key }) => key === method_key) as PaymentMethod | undefined;
  const payment = { method_key, method: method?.type ?? method_key, payment_method_name: method?.name ?? '' };
  return { payment: { ...payment, amount: Math.abs(amount) } as Payment, staff: 0, time, sign: amount < 0 ? -1 : 1 };
}

/** Neither owed nor given away. */
function isMoney(payment: MoneyMovement['payment']): boolean {
  return !['credit', 'free'].includes(paymentTypeOf(payment)) && !(Number(payment.receivable_account_id) > 0);
}

function isCash({ payment }: MoneyMovement): boolean {
  return paymentTypeOf(payment) === 'cash';
}

const movedAmount = ({ payment, sign }: MoneyMovement): number => payment.amount * sign;

const amountOf = ({ amount }: BookkeepingEntry): number => amount;

/** The tax that is in the prices was never the outlet's. */
const netSales = ({ subtotal, discount_total, included_tax_total = 0 }: Order) =>
  subtotal - discount_total - included_tax_total;

/** What came on top of the prices: the rest of the tax is in them. */
function addedTax({ tax_added_total, tax_total, included_tax_total = 0 }: Order): number {
  return tax_added_total ?? Number(tax_total || 0) - included_tax_total;
}

/** What the kitchen was told not to make; a bill may have been emptied line by line before. */
function cancelledLines({ lines, cancellation }: Order): { quantity: number }[] {
  const told = cancellation?.changes?.map(({ previous_quantity }) => ({ quantity: Number(previous_quantity || 0) }));
  return told?.length ? told : (lines ?? []);
}

function byMethod(movements: MoneyMovement[]): ShiftPayment[] {
  const rows = grouped(movements, ({ payment }) => `${methodKeyOf(payment)} ${payment.payment_method_name ?? ''}`);
  return rows
    .map(of => {
      const { payment } = of[0]!;
      return {
        method: methodKeyOf(payment),
        payment_type: paymentTypeOf(payment),
        name: payment.payment_method_name || methodKeyOf(payment),
        count: sum(of.map(({ sign }) => sign)),
        amount: total(of, movedAmount),
      };
    })
    .sort((one, other) => other.amount - one.amount);
}

function byTender(topups: WalletTransaction[]): NonNullable<ShiftDetails['topups']> {
  return grouped(topups, row => row.tender_method ?? '').map(of => ({
    tender_method: of[0]!.tender_method ?? '',
    count: of.length,
    paid_amount: total(of, row => row.paid_amount),
    credit_amount: total(of, row => row.amount),
  }));
}

function byKind(
  entries: BookkeepingEntry[],
  methodOf: (entry: BookkeepingEntry) => string,
): NonNullable<ShiftDetails['bookkeeping']> {
  return grouped(entries, entry => `${entry.entry_type} ${methodOf(entry)}`).map(of => ({
    entry_type: of[0]!.entry_type,
    payment_method_key: methodOf(of[0]!),
    count: of.length,
    amount: total(of, amountOf),
  }));
}

function shortOf({ order_number, guest_count = 1, grand_total, paid_total }: Order) {
  return { order_number, guest_count, grand_total, paid_total: Number(paid_total || 0) };
}

function soldRows(orders: Order[], categories: NonNullable<ShiftFacts['categories']>): SoldLists {
  const names = new Map(categories.map(({ id, name }) => [id, name]));
  const [items, ofCategories, toppings] = [new SoldList(), new SoldList(), new SoldList()];
  for (const { lines = [] } of orders)
    for (const line of lines) {
      const { quantity, discount_amount, promotion_discount_amount } = line;
      const amount = lineAmount(line);
      const discount = -Number(discount_amount || 0) - Number(promotion_discount_amount || 0);
      items.add(line.item_name, quantity, amount, discount);
      const category = line.category_name || names.get(line.category_id ?? 0) || '';
      ofCategories.add(category, quantity, amount, discount);
      for (const topping of line.toppings ?? []) {
        const count = quantity * Number(topping.quantity || 1);
        const price = Number(topping.unit_price ?? topping.price ?? 0);
        toppings.add(topping.topping_name || topping.name || '', count, count * price, 0);
      }
    }
  return { items: items.rows(), categories: ofCategories.rows(), toppings: toppings.rows() };
}

type SoldLists = Required<Pick<ShiftDetails, 'items' | 'categories' | 'toppings'>>;

/** One row for each name, the most sold first. */
class SoldList {
  private readonly sums = new Map<string, Required<Omit<SoldRow, 'item_name'>>>();

  add(name: string, quantity: number, amount: number, discount: number): void {
    const row = this.sums.get(name);
    if (row) {
      row.quantity += quantity;
      row.amount += amount;
      row.discount += discount;
    } else this.sums.set(name, { name, quantity, amount, discount });
  }

  rows(): SoldRow[] {
    const rows = [...this.sums.values()].map(({ name, quantity, amount, discount }) => ({
      name,
      quantity: money(quantity),
      amount: money(amount),
      discount: money(discount),
    }));
    return rows.sort((one, other) => other.amount - one.amount);
  }
}

function grouped<Row>(rows: Row[], keyOf: (row: Row) => string): Row[][] {
  const groups = new Map<string, Row[]>();
  for (const row of rows) {
    const group = groups.get(keyOf(row));
    if (group) group.push(row);
    else groups.set(keyOf(row), [row]);
  }
  return [...groups.values()];
}

/** The sum of a field that some rows may lack. */
function total<Row>(rows: readonly Row[], amount: (row: Row) => number | null | undefined): number {
  return money(sum(rows.map(row => Number(amount(row) || 0))));
}
