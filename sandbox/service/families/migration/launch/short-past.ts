/*
 * Gives an outlet a small history: a table group with tables, some ingredients and paid orders of
 * the last days. The orders are built from the items that the outlet already has, so its menu must
 * be there first; without one, no orders are made. Members are brought by a separate call, since
 * they hang on the company and would double if it were repeated for each outlet.
 */
import { money, sum } from '../../../../../src/shared/money/money';
import type { Item, Member, MemberCardAccount, MemberCardType, Order, Store } from '../../../../../src/shared/records';
import { businessDate } from '../../../../../src/shared/time/business-date';
import type { Row } from '../../../demo/demo-business';
import { cardTypes } from '../../../demo/members';
import { ingredientsOf } from '../../../demo/stock';
import { cardFields, memberNumber } from '../../../member-book';
import { orderNumber } from '../../../order-number';
import type { Service } from '../../../service';

const DAY = 86_400_000;
const MEMBERS: [name: string, balance: number, points: number][] = [
  ['Rani Larasati', 250_000, 84],
  ['Bagus Pamungkas', 75_000, 31],
  ['Yuni Astari', 0, 12],
];
const TABLES = 6;
const DAYS = 3;
const INGREDIENTS = 5;

/** Enough to see how a merchant finds their members, their stock, their tables and their old orders. */
export function bringShortPast(service: Service, store: Store & Row): void {
  const { records } = service;
  const owner = { store_id: store.id, company_id: store.company_id! };
  const group = records.create('table-groups', { ...owner, name: 'Lantai 1', active: true, item_ids: [] });
  for (let place = 1; place <= TABLES; place++)
    records.create('tables', { ...owner, name: `${place}`, table_group_id: group.id, capacity: 4, active: true });
  for (const { id: _id, category_id: _category, ...ingredient } of ingredientsOf(store).slice(0, INGREDIENTS))
    records.create('ingredients', { ...ingredient, ...owner });
  const menu = records.list<Item & Row>('items', { store: store.id });
  // With four or more items on the menu this makes 12 orders, the same four items on each of the
  // three days.
  for (let day = 1; day <= DAYS; day++)
    menu.slice(0, 4).forEach((item, place) => {
      // Each order lies an hour before the previous one: the second item on day 2 was sold 49
      // hours ago.
      const time = service.now() - day * DAY - place * 3_600_000;
      records.create('orders', { ...paidOrder(store, item, time, place + 1), ...owner });
    });
}

/** Members belong to the company, whichever of its outlets came first. */
export function bringMembers({ records }: Service, company_id: number): void {
  const { id: _id, ...program } = cardTypes.nusantara;
  const card = records.create('member-cards', { ...program, name: 'Kartu Member', company_id });
  MEMBERS.forEach(([name, balance, points_balance]) => {
    // The member has to be created first, because the member number and the card account are both
    // derived from the new id. They are added in a second step below.
    const member = records.create('members', { company_id, store_id: null, name, active: true, points_balance });
    const account = accountOf(card as unknown as MemberCardType, member.id, balance);
    const fields: Partial<Member> = {
      member_number: memberNumber(member.id),
      level_id: null,
      ...cardFields([account]),
    };
    records.change('members', member, fields);
  });
}

/**
 * For card type 7 and member 42 the account id is 420 and the card number "88007000042". The id
 * leaves no room for more than one account per member without a clash, as long as ids are made
 * this way.
 */
function accountOf(type: MemberCardType, member_id: number, balance: number): MemberCardAccount {
  const { id, name, design, primary_color, secondary_color, text_color, discount_type, discount_percent } = type;
  return {
    id: member_id * 10,
    member_id,
    card_type_id: id,
    card_name: name,
    card_number: `8800${id}${String(member_id).padStart(6, '0')}`,
    balance,
    active: true,
    eligible: true,
    prepaid_enabled: true,
    level: null,
    ...{ design, primary_color, secondary_color, text_color, discount_type, discount_percent },
  };
}

/** What was sold before, at the price of today's menu; the earlier system charged nothing on top. */
function paidOrder(
  store: Store,
  { id, name, sell_price, cost_price }: Item,
  time: number,
  place: number,
): Partial<Order> {
  // Odd places sell two and even places one, so the orders of a day differ.
  const quantity = (place % 2) + 1;
  const total = money(sell_price * quantity);
  const line = { id: place, item_id: id, item_name: name, quantity, unit_price: sell_price, line_total: total };
  // At a price of 25,000 and a cost of 10,000, two pieces give a total of 50,000, costs of 20,000
  // and a gross profit of 30,000. A missing cost counts as 0, so the whole total is profit.
  const cogs_total = money((cost_price ?? 0) * quantity);
  const payment = { id: place, method: 'cash', payment_method_name: 'Cash', amount: total, tendered_amount: total };
  // With no fees, tax or discount, the subtotal, grand total, paid total and net sales are all the
  // same sum and nothing is outstanding. Whoever adds a charge here has to change these together.
  return {
    order_number: orderNumber(store, time, place),
    business_date: businessDate(time, store),
    status: 'completed',
    channel: 'pickup',
    create_time: time,
    update_time: time,
    closed_time: time,
    guest_count: 1,
    lines: [{ ...line, toppings: [], notes: '', discount_amount: 0, cogs_total, create_time: time }],
    payments: [{ ...payment, status: 'paid', paid_time: time }],
    subtotal: total,
    grand_total: total,
    paid_total: total,
    outstanding: 0,
    discount_total: 0,
    tax_total: 0,
    fees: [],
    net_sales: total,
    cogs_total,
    gross_profit: sum([total, -cogs_total]),
  } as Partial<Order>;
}
