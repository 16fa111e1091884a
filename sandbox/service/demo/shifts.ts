/*
 * Works out the cashiers' shifts from the orders, so that the sums match what was sold. For each
 * outlet, the till times that are over become closed shifts; the first two are kept as handovers
 * with category trees, the rest as register shifts, and a miscounted copy of the last one is added
 * as a reversed handover. Summaries, drawer cash and handovers come from the functions that the
 * shared code and the service provide, and only the misses are made up.
 */
import type { CategoryStatsNode, Order, RegisterShift } from '../../../src/shared/records';
import { cashOf } from '../../../src/shared/shifts/drawer-cash';
import { shiftSummary } from '../../../src/shared/shifts/shift-summary';
import { handoverOf } from '../handovers';
import type { ShiftRow } from '../shifts';
import type { DemoUser, Row } from './demo-business';
import type { MoreRows, OutletStory } from './more-rows';
import { DAY_MS, HOUR_MS, type TillTime, tillTimes } from './tills';

const FLOAT = 300_000;
/** How far the counts missed the drawer, one after the other. */
const MISSED = [0, 0, -4000, 0, 0, 0, 2000, 0, -500, 0, 0];

/** The cashiers' shifts of the last weeks, from the orders that they took. The first day's are kept as handovers only. */
export const shifts: MoreRows = ({ now, outlets, users }) => {
  const shifts: Row[] = [];
  const handovers: Row[] = [];
  for (const story of outlets) {
    // The misses start again for each outlet and repeat after eleven tills. The third till, for
    // one, is 4000 short.
    const all = closedTills(story, now).map((till, index) =>
      shiftOf(story, till, users, MISSED[index % MISSED.length]!),
    );
    const [first, second, ...rest] = all;
    for (const shift of [first, second])
      if (shift) handovers.push({ ...saved(shift, handovers.length), summary: withTrees(story, shift) });
    // Somebody counted the float twice, noticed it, and closed again.
    const last = rest.at(-1);
    // The copy leaves the real last shift as it is among the register shifts. With no more than
    // two tills there is no last one, and no reversed handover either.
    const wrong = last && { ...last, counted_cash: last.counted_cash! + FLOAT, note: 'Modal terhitung dua kali' };
    if (wrong) handovers.push({ ...saved(wrong, handovers.length), status: 'reversed' });
    shifts.push(...rest);
  }
  return { 'register-shifts': shifts, 'register-handovers': handovers };
};

function closedTills({ outlet, orders }: OutletStory, now: number): TillTime[] {
  // Without orders the minimum is Infinity, the number of days comes out as zero, and the outlet
  // has no tills.
  const first = Math.min(...orders.map(({ create_time }) => create_time));
  // Rounded up so that the day under way counts too: a first order 2.5 days ago gives three days.
  // Tills that have not ended by now are dropped below.
  const days = Array.from({ length: Math.ceil((now - first) / DAY_MS) }, (_, day) => first + day * DAY_MS);
  return days.flatMap(day => tillTimes(outlet.id, day)).filter(({ end }) => end < now);
}

/**
 * The id joins the starting hour and the outlet, so it stays unique only while outlet ids are
 * below ten and no outlet starts two shifts within the same hour.
 */
function shiftOf(
  { outlet, orders, catalog }: OutletStory,
  { cashier, start, end }: TillTime,
  users: DemoUser[],
  missed: number,
): ShiftRow & Row {
  const { categories } = catalog;
  // The summary gets an end one millisecond past the till's, whereas the shift keeps end itself,
  // and withTrees takes orders closed up to and including it.
  const summary = shiftSummary({ orders, categories }, { operatorId: cashier, start, end: end + 1 });
  // The count is derived from the expectation and the miss, so the variance always fits: with
  // 1,000,000 expected and a miss of -4000, the cashier counted 996,000.
  const { expected_cash } = cashOf({ opening_cash: FLOAT }, summary, 0);
  return {
    // The same on every day on which the story is told.
    id: Math.floor(start / HOUR_MS) * 10 + outlet.id,
    store_id: outlet.id,
    operator_id: cashier,
    operator_name: users.find(user => user.id === cashier)!.name,
    status: 'closed',
    start_time: start,
    end_time: end,
    create_time: start,
    update_time: end,
    opening_cash: FLOAT,
    counted_cash: expected_cash + missed,
    expected_cash,
    cash_variance: missed,
    note: missed < 0 ? 'Kembalian kurang, sudah dicatat.' : '',
    summary: { ...summary, generated_time: end },
  };
}

/**
 * The index is the number of handovers saved so far, over all outlets, so ids run on from 1
 * without gaps.
 */
function saved(shift: ShiftRow, index: number): Row {
  return { ...handoverOf(shift, shift.operator_name!), id: index + 1 };
}

/** What each channel sold, category by category. */
function withTrees({ orders }: OutletStory, shift: RegisterShift & Row): object {
  // Only the summary is used here, so the name of the operator can stay empty.
  const { summary } = handoverOf(shift, '');
  const sold = orders.filter(
    ({ status, closed_time }) =>
      status === 'completed' && closed_time! >= shift.start_time && closed_time! <= shift.end_time!,
  );
  const channels = [...new Set(sold.map(({ sales_type_name }) => sales_type_name!))];
  const ofChannel = (name: string) => treesOf(sold.filter(({ sales_type_name }) => sales_type_name === name));
  return {
    ...summary,
    channel_categories: Object.fromEntries(channels.map(name => [name, ofChannel(name)])),
    category_totals: treesOf(sold),
  };
}

/**
 * One node for each category, in the order in which it first appears. Lines are not merged: the
 * same coffee in two orders gives two items. An empty option name, like a missing one, falls back
 * to the default.
 */
function treesOf(orders: Order[]): CategoryStatsNode[] {
  const lines = orders.flatMap(order => order.lines);
  const categories = [...new Set(lines.map(({ category_name }) => category_name!))];
  return categories.map(name => ({
    name,
    instStatisticsVo: {
      itemList: lines
        .filter(({ category_name }) => category_name === name)
        .map(({ item_name, option_name, quantity, line_total, promotion_discount_amount = 0 }) => ({
          name: item_name,
          skuName: option_name || 'default_sku_name',
          count: quantity,
          fee: line_total,
          discountFee: promotion_discount_amount,
        })),
    },
    childCategoryList: [],
  }));
}
