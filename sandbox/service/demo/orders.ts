/*
 * Generates an outlet's orders from seeded chance: closed ones for the past days, then those still
 * being served. `ordersOf` seeds a `Chance` for each day, `timesOf` draws the arrival times, and
 * `orderOf` builds each order from its lines, promotion, bill and payment. The helpers draw from
 * the same `Chance` in turn, so adding, removing or moving a draw changes what comes after it
 * under that seed. Past ids and draws depend on the date and the outlet, not on the moment of the
 * run.
 */
import { selectedVariantName } from '../../../src/shared/catalog/item-names';
import type {
  Combo,
  Member,
  Order,
  OrderLine,
  OrderStatus,
  Payment,
  Promotion,
  SalesType,
  Store,
  Table,
} from '../../../src/shared/records';
import { businessDate } from '../../../src/shared/time/business-date';
import type { OrderRow } from '../bills';
import { cancellationFields } from '../cancellation-story';
import { orderNumber } from '../order-number';
import { billOf } from './bill';
import type { Catalog, CatalogItem } from './catalog';
import { Chance } from './chance';
import type { DemoUser } from './demo-business';
import { unsentItems } from './imported-work';
import { bottledDish, type feesOf } from './pricing';
import { paymentMethods } from './register';
import { cashierAt } from './tills';

/** What an outlet's orders are made of. */
export interface Trade {
  outlet: Store;
  catalog: Catalog;
  /**
   * Every third one is occupied now, while past dine-in orders pick from all of them. Each needs a
   * `capacity`, which limits the guests.
   */
  tables: Table[];
  /**
   * Needs a type named after each key of `sources`, because `orderOf` finds it by that name.
   */
  salesTypes: SalesType[];
  fees: ReturnType<typeof feesOf>;
  promotions: Promotion[];
  members: Member[];
  staff: DemoUser[];
}

const minute = 60_000;
const hour = 60 * minute;
const day = 24 * hour;
/** Jakarta has no summer time. */
const zone = 7 * hour;

/** Orders on a usual day of the week, from Sunday. */
const perDay: Record<number, number[]> = {
  1: [30, 19, 20, 21, 22, 28, 34],
  2: [20, 10, 11, 12, 13, 19, 22],
};

type Meal = 'morning' | 'noon' | 'afternoon' | 'evening';

/** When guests come: by the hour, with its weight. */
const hours = {
  7: 4,
  8: 8,
  9: 7,
  10: 5,
  11: 7,
  12: 13,
  13: 10,
  14: 6,
  15: 8,
  16: 8,
  17: 6,
  18: 8,
  19: 9,
  20: 5,
  21: 2,
};

/**
 * Upper bounds are exclusive: 10 is still morning, 11 is noon, 14 afternoon and 18 evening. The
 * parameter is an hour of the clock and hides the constant `hour`, which is in milliseconds.
 */
const mealAt = (hour: number): Meal =>
  hour < 11 ? 'morning' : hour < 14 ? 'noon' : hour < 18 ? 'afternoon' : 'evening';

/** What they order then. */
const appetite: Record<Meal, Record<string, number>> = {
  morning: { Panas: 9, Dingin: 5, Teh: 3, Roti: 6, Nasi: 2, Camilan: 1, Paket: 3 },
  noon: { Nasi: 9, 'Mie & Kuah': 7, 'Sate & Sayur': 4, Teh: 7, Dingin: 6, 'Minuman Segar': 4, Paket: 2 },
  afternoon: { Dingin: 12, Panas: 4, Camilan: 7, Roti: 4, Teh: 4, 'Minuman Segar': 3, 'Oleh-Oleh': 1 },
  evening: { 'Mie & Kuah': 6, Nasi: 7, 'Sate & Sayur': 6, Dingin: 6, Teh: 5, 'Minuman Segar': 3, Camilan: 2 },
};

/**
 * The weights add up to 100, so each reads as a percentage of the past orders.
 */
const sources = {
  'Dine In': 62,
  'Take Away': 24,
  Delivery: 3,
  GrabFood: 7,
  GoFood: 4,
};

/** An order that is still being served. */
interface Serving {
  source: keyof typeof sources;
  table?: Table;
}

/** Of the guests that are being served, those whose bill comes from an earlier system. */
const WITH_UNSENT_ITEMS = 4;

/**
 * Picked by `id % 5`. Ids of served orders start at a multiple of 100, so the list is walked from
 * its start, and the double entry gives preparing two orders in five.
 */
const underway: OrderStatus[] = ['confirmed', 'preparing', 'preparing', 'ready', 'open'];

/**
 * The last days of an outlet, up to the guests that are being served now. A day's orders follow from its date, ids
 * included: whoever already has them can add later days and gets none twice.
 */
export function ordersOf(trade: Trade, now: number, days: number): Order[] {
  // Counts whole Jakarta days since the epoch. At 18:00 UTC it is already 01:00 there, so the next
  // date applies.
  const today = Math.floor((now + zone) / day);
  const orders: Order[] = [];
  // Both ends are included: with `days` at 2, three dates are generated, today among them.
  for (let date = today - days; date <= today; date++) {
    // With date 20000 and outlet 1 the seed is 200001, and the fifth order gets id 20000104. Ids
    // stay unique while outlet ids are below 10 and a day has at most 100 orders.
    const seed = date * 10 + trade.outlet.id;
    const chance = new Chance(seed);
    timesOf(trade.outlet, date, chance).forEach((time, index) => {
      const order = orderOf(trade, chance, seed * 100 + index, index + 1, time, now);
      // A stay lasts 70 minutes at most, so an order older than 75 has closed before `now`, and
      // the cap on its closing time never applies. A later run therefore yields the same closing
      // time for the same id.
      if (time < now - 75 * minute) orders.push(order);
    });
  }

  const serving: Serving[] = trade.tables
    .filter((_table, index) => index % 3 === 2)
    .map(table => ({ source: 'Dine In', table }));
  // Placed at indexes 2 and 3, so with three or more occupied tables the order at
  // `WITH_UNSENT_ITEMS` is the third table's.
  serving.splice(2, 0, { source: 'Delivery' }, { source: 'Take Away' });
  const chance = new Chance(trade.outlet.id);
  serving.forEach((served, index) => {
    // Arrivals are three minutes apart: of six orders the first came 18 minutes ago and the last
    // 3.
    const time = now - (serving.length - index) * 3 * minute;
    // Ids such as 104 for outlet 1 lie far below those of past days, and order numbers from 101
    // lie above the 37 that the busiest day can reach.
    const order = orderOf(trade, chance, trade.outlet.id * 100 + index, 101 + index, time, now, served);
    if (index === WITH_UNSENT_ITEMS) order.legacy_unsubmitted_items = unsentItems(trade.catalog);
    orders.push(order);
  });
  return orders;
}

function timesOf(outlet: Store, date: number, chance: Chance): number[] {
  const midnight = date * day - zone;
  // Throws for an outlet id that `perDay` lacks. `date` already counts local days, so the UTC
  // weekday of `date * day` is the Jakarta weekday.
  const usual = perDay[outlet.id]![new Date(date * day).getUTCDay()]!;
  const times = Array.from(
    { length: usual + chance.between(-2, 3) },
    () => midnight + Number(chance.weighted(hours)) * hour + chance.between(0, 59) * minute,
  );
  // Index gives both id and order number, so sorting makes them rise with the time of day.
  return times.sort((a, b) => a - b);
}

function orderOf(
  trade: Trade,
  chance: Chance,
  id: number,
  number: number,
  time: number,
  now: number,
  serving?: Serving,
): Order & Pick<OrderRow, 'business_date'> {
  const { outlet, fees } = trade;
  // Shifted so that the UTC getters read Jakarta's wall clock. It is not the real instant; use
  // `time` for that.
  const clock = new Date(time + zone);
  const source = serving?.source ?? chance.weighted(sources);
  const type = trade.salesTypes.find(type => type.name === source)!;
  const dineIn = type.category === 'dine_in';
  const table = serving?.table ?? (dineIn ? chance.pick(trade.tables) : undefined);
  // A table for two seats one or two guests, and a table for eight still at most five.
  const guests = dineIn ? chance.between(1, Math.min(table!.capacity!, 5)) : 1;
  const member = !type.platform && chance.happens(0.25) ? chance.pick(trade.members) : undefined;
  const server = chance.pick(trade.staff);

  const lines: OrderLine[] = [];
  const wanted = Math.min(guests + chance.between(0, 2), 7);
  // A dish that is already on the order is dropped, so there may be fewer lines than wanted and
  // gaps in their ids. The first line is always kept.
  for (let index = 0; index < wanted; index++) {
    const line = lineOf(trade, chance, id * 10 + index, type, mealAt(clock.getUTCHours()), member);
    if (!lines.some(other => other.item_name === line.item_name)) lines.push(line);
  }
  const promotion = dineIn ? trade.promotions.find(offer => isHappyHour(offer, clock)) : undefined;
  // Must run before `billOf`, since it writes the discount onto the lines that the bill is made
  // from.
  const saved = promotion ? discount(lines, promotion) : 0;
  const bill = billOf(lines, type, fees);

  // The weights add up to 100. Served orders skip this draw, get no payment and stay outstanding.
  const fate = serving ? 'served' : chance.weighted({ paid: 96, cancelled: 2.5, refunded: 1.5 });
  const paid = fate === 'paid' || fate === 'refunded';
  const left = Math.min(time + chance.between(25, 70) * minute, now);
  const payment = paid ? paymentOf(trade, chance, id, type, bill.grand_total, left, fate === 'refunded') : [];
  const cogs_total = lines.reduce((sum, line) => sum + (line.cogs_total ?? 0), 0);
  const net_sales = bill.subtotal - bill.discount_total;
  // A refunded order also ends as cancelled; its payment and its reasons tell the two apart.
  const status: OrderStatus =
    fate === 'paid' ? 'completed' : fate === 'served' ? underway[id % underway.length]! : 'cancelled';

  // Later keys win: `paid_total` and `outstanding` stand after the spread bill and replace any
  // fields of those names in it. Points are one per full 10,000, so 87,500 earns 8. The margin
  // keeps one decimal: net sales of 30,000 with costs of 10,000 give 66.7.
  return {
    id,
    public_id: `ord_${id.toString(16).padStart(32, '0')}`,
    order_number: orderNumber(outlet, time, number),
    business_date: businessDate(time, outlet),
    store_id: outlet.id,
    company_id: outlet.company_id,
    status,
    kitchen_status: status === 'confirmed' || status === 'open' ? 'pending' : status,
    create_time: time,
    update_time: fate === 'served' ? time : left,
    closed_time: fate === 'served' ? null : left,

    channel: type.channel,
    sales_type_id: type.id,
    sales_type_name: type.name,
    table_id: table?.id ?? null,
    table_name: table?.name ?? '',
    table_ids: table ? [table.id] : [],
    table_names: table ? [table.name] : [],
    guest_count: guests,
    guests: [],
    pickup_code: type.channel === 'pickup' ? String(100 + (id % 900)) : '',
    notes: chance.happens(0.06) ? chance.pick(['Tolong cepat ya', 'Alat makan tambahan', 'Sambal dipisah']) : '',
    ...(type.category === 'delivery' ? delivery(chance, fate) : {}),

    assigned_staff_id: server.id,
    staff_id: server.id,
    staff_name: server.name,
    operator_id: server.id,
    member_id: member?.id ?? null,
    ...(member ? { member_name: member.name, member_number: member.member_number! } : {}),

    lines: lines.map(line => ({ ...line, order_id: id, create_time: time })),
    payments: payment,
    promotions:
      promotion && saved ? [{ promotion_id: promotion.id, name: promotion.name, discount_amount: saved }] : [],
    ...(status === 'cancelled' && cancelled(fate, lines, bill.grand_total, left, server.name)),
    operation_reasons:
      fate === 'cancelled'
        ? [{ category: 'cancel_order', reason_name: 'Tamu membatalkan' }]
        : fate === 'refunded'
          ? [{ category: 'refund', reason_name: 'Makanan tidak sesuai' }]
          : [],

    ...bill,
    discount_breakdown:
      promotion && saved
        ? [
            {
              kind: 'promotion',
              name: promotion.name,
              calculation: 'percentage',
              value: promotion.value,
              amount: saved,
            },
          ]
        : [],
    paid_total: fate === 'paid' ? bill.grand_total : 0,
    outstanding: fate === 'served' ? bill.grand_total : 0,
    points_earned: member && fate === 'paid' ? Math.floor(bill.grand_total / 10_000) : 0,
    net_sales,
    cogs_total,
    gross_profit: net_sales - cogs_total,
    gross_margin_percent: Math.round(((net_sales - cogs_total) / net_sales) * 1_000) / 10,
  };
}

function lineOf(
  trade: Trade,
  chance: Chance,
  id: number,
  type: SalesType,
  meal: Meal,
  member: Member | undefined,
): OrderLine {
  const menu = type.multi_menu;
  // Without a menu everything is on sale; only an explicit `all_items: false` limits the choice to
  // the listed entries.
  const onMenu = (kind: 'item' | 'combo', row: { id: number }) =>
    menu?.all_items !== false || menu.items?.some(entry => entry.kind === kind && entry.id === row.id);
  /** Members' prices hold at the outlet only. */
  const priceOf = (kind: 'item' | 'combo', row: CatalogItem | Combo, price: number) => {
    const own = menu?.items?.find(entry => entry.kind === kind && entry.id === row.id)?.general_price;
    // A price listed for the row is used as it is. Otherwise the percentage applies: 25,000 with
    // 20 percent becomes 30,000. Any menu rules out the member's price.
    if (menu) return own ?? price * (1 + (menu.general_adjustment_percent ?? 0) / 100);
    return member?.card_discount_type === 'member_price' ? (row.member_price ?? price) : price;
  };

  const { catalog } = trade;
  // A limited menu may lack a whole course, so none is drawn there; no category is then found, and
  // dishes from all categories that are on the menu qualify.
  const course = menu?.all_items === false ? '' : chance.weighted(appetite[meal]);
  const category = catalog.categories.find(row => row.name === course);
  const combos = catalog.combos.filter(combo => combo.category_id === category?.id);
  // A course with any combos sells combos alone, and returns before the draws for a dish.
  if (combos.length) {
    const combo = chance.pick(combos);
    return comboLine(combo, chance, id, priceOf('combo', combo, combo.sell_price));
  }

  // Must not end up empty, because a dish is taken from it unchecked. The power of 1.7 pulls the
  // draw to the front: 0.5 becomes about 0.31, index 3 of ten dishes.
  const sold = catalog.items.filter(
    item =>
      (!category || item.category_id === category.id) &&
      onMenu('item', item) &&
      !item.sale_quantity_limit &&
      !item.is_weighing_item &&
      !item.is_time_item &&
      item.name !== bottledDish,
  );
  // The first dishes of a course are its favourites.
  const item = sold[Math.floor(chance.next() ** 1.7 * sold.length)]!;
  const sizes = catalog.options.filter(option => option.item_id === item.id);
  const size = sizes.length ? sizes[chance.happens(0.35) ? 1 : 0] : undefined;
  const groups = groupsOf(catalog.variants.filter(variant => variant.item_id === item.id));
  // One value per group. The first has 60 percent plus its share of the even draw, so about 73
  // percent among three values.
  const chosen = [...groups.values()].map(
    values => values[chance.happens(0.6) ? 0 : chance.between(0, values.length - 1)]!,
  );
  const offered = catalog.itemToppings.filter(topping => topping.item_id === item.id && !topping.sale_quantity_limit);
  const topping = offered.length && !menu && chance.happens(0.18) ? chance.pick(offered) : undefined;

  // The first chosen variant with its own price takes precedence over the size's price, which in
  // turn precedes the dish's.
  const packed = chosen.find(variant => variant.general_price != null);
  const price = priceOf('item', item, packed?.general_price ?? size?.general_price ?? item.sell_price);
  const unit_price = price + (topping?.price ?? 0);
  const quantity = chance.happens(0.22) ? chance.between(2, 3) : 1;
  return {
    id,
    item_id: item.id,
    combo_id: null,
    item_name: item.name,
    category_id: item.category_id!,
    category_name: course || catalog.categories.find(row => row.id === item.category_id)!.name,
    option_id: size?.id ?? null,
    option_name: size?.name ?? '',
    variant_id: chosen[0]?.id ?? null,
    variant_ids: chosen.map(variant => variant.id),
    variant_name: chosen.map(selectedVariantName).join(' · '),
    toppings: topping
      ? [
          {
            topping_id: topping.topping_id,
            name: topping.name,
            topping_name: topping.name,
            price: topping.price,
            quantity: 1,
          },
        ]
      : [],
    notes: '',
    quantity,
    unit_price,
    line_total: unit_price * quantity,
    discount_amount: 0,
    unit_cogs: item.cost_price!,
    cogs_total: item.cost_price! * quantity,
    is_non_discounted: item.is_non_discounted!,
  };
}

/** A set with as many dishes of each group as it asks for. */
function comboLine(combo: Combo, chance: Chance, id: number, price: number): OrderLine {
  // Parts without a group are all included and optional groups left out. From other groups the
  // required number is picked, possibly the same part twice. The first part of a group speaks for
  // its mode and quantity.
  const groups = groupsOf(combo.items);
  const chosen = [...groups].flatMap(([name, parts]) => {
    if (!name) return parts;
    if (parts[0]!.group_mode === 'optional') return [];
    return Array.from({ length: parts[0]!.required_quantity! }, () => chance.pick(parts));
  });
  const unit_price = price + chosen.reduce((sum, part) => sum + (part.price_delta ?? 0), 0);
  return {
    id,
    item_id: null,
    combo_id: combo.id,
    item_name: combo.name,
    category_id: combo.category_id!,
    category_name: 'Paket',
    combo_items: chosen.map((part, index) => ({
      id: id * 10 + index,
      order_line_id: id,
      item_id: part.item_id,
      item_name: part.item_name!,
      quantity: part.quantity,
    })),
    toppings: [],
    notes: '',
    quantity: 1,
    unit_price,
    line_total: unit_price,
    discount_amount: 0,
    unit_cogs: Math.round(unit_price / 3),
    cogs_total: Math.round(unit_price / 3),
  };
}

/**
 * Rows without a group name share the key ''. Groups keep the order in which they first appear,
 * which decides the variant that `lineOf` stores as `variant_id`.
 */
function groupsOf<T extends { group_name?: string | null }>(rows: T[]): Map<string, T[]> {
  const groups = new Map<string, T[]>();
  for (const row of rows) groups.set(row.group_name ?? '', [...(groups.get(row.group_name ?? '') ?? []), row]);
  return groups;
}

function isHappyHour({ marketing_plan, auto_apply, weekdays, start_time, end_time }: Promotion, clock: Date): boolean {
  const time = clock.toISOString().slice(11, 16);
  // Times compare as HH:mm text, start included and end excluded: for 14:00 to 17:00, 16:59 counts
  // and 17:00 does not. A window across midnight would never match.
  const open = String(weekdays).includes(String(clock.getUTCDay())) && time >= start_time! && time < end_time!;
  return marketing_plan === 'item_percentage' && auto_apply === true && open;
}

/** Takes the promotion off the lines that it covers, and says how much that was. */
function discount(lines: OrderLine[], promotion: Promotion): number {
  let saved = 0;
  for (const line of lines) {
    if (!promotion.item_ids?.includes(line.item_id ?? 0)) continue;
    // A line of 50,000 at 20 percent saves 10,000. `line_total` stays as it was; the saving is
    // kept beside it.
    const amount = (line.line_total * promotion.value) / 100;
    line.promotion_discount_amount = amount;
    saved += amount;
  }
  return saved;
}

function paymentOf(
  { outlet }: Trade,
  chance: Chance,
  id: number,
  type: SalesType,
  amount: number,
  time: number,
  refunded: boolean,
): Payment[] {
  const key = type.platform
    ? `custom_${type.platform}`
    : chance.weighted({ qris: 46, cash: 27, debit_card: 14, credit_card: 10, transfer: 3 });
  const method = paymentMethods.find(method => method.key === key)!;
  const note = chance.pick([50_000, 100_000]);
  // Cash is rounded up to whole notes: 137,000 paid in notes of 50,000 gives 150,000 and 13,000 in
  // change. Other methods tender the exact amount.
  const tendered_amount = key === 'cash' ? Math.ceil(amount / note) * note : amount;
  return [
    {
      id,
      payment_number: `PAY-${outlet.id}-${id}`,
      status: refunded ? 'refunded' : 'paid',
      method: method.type,
      method_key: key,
      payment_method_name: method.name,
      payment_method_type: method.type,
      reference: method.type === 'qris' ? `QR${String(id * 7_919).padStart(12, '0')}` : null,
      card_last6: key === 'credit_card' ? String(100_000 + ((id * 37) % 900_000)) : null,
      amount,
      tendered_amount,
      change_amount: tendered_amount - amount,
      paid_time: time,
      create_time: time,
      created_by: cashierAt(outlet.id, time),
    },
  ];
}

function cancelled(fate: string, lines: OrderLine[], total: number, time: number, cashier_name: string) {
  const reason = fate === 'refunded' ? 'Makanan tidak sesuai' : 'Tamu membatalkan';
  // Works on copies, so the order's own lines keep their quantities. A line of 2 is recorded as
  // previous 2, now 0, delta -2.
  const changes = lines.map(line => ({
    ...line,
    line_id: line.id,
    previous_quantity: line.quantity,
    quantity: 0,
    delta: -line.quantity,
  }));
  const story = { changes, reason, cancelled_time: time, cashier_name, admin_name: 'Hendra Bumiputra' };
  // The refunded sum is handed over here because the order's own `paid_total` is 0 by then.
  return cancellationFields({ paid_total: fate === 'refunded' ? total : 0 }, story);
}

/**
 * Spread into orders of the delivery category alone. The drawn number is padded to three digits,
 * so 42 ends the phone number in 2042.
 */
function delivery(chance: Chance, fate: string): Partial<Order> {
  return {
    delivery: {
      customer_name: chance.pick(['Ibu Melati', 'Pak Cendana', 'Kak Teratai', 'Mas Bambu']),
      customer_phone: `+62 21 5550 2${String(chance.between(0, 999)).padStart(3, '0')}`,
      address: `Jl. Contoh ${chance.pick(['Anggrek', 'Dahlia', 'Kamboja', 'Cempaka'])} No. ${chance.between(1, 88)}`,
      province: 'DKI Jakarta',
      city: 'Jakarta Pusat',
      postal_code: '10310',
      latitude: -6.1966,
      longitude: 106.8314,
      notes: '',
      delivery_fee: 0,
    },
    delivery_status: fate === 'served' ? 'on_the_way' : fate === 'paid' ? 'delivered' : 'cancelled',
  };
}
