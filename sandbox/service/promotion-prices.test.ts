/*
 * Checks what promotions take off a bill, with one in-memory service shared by the tests. `offer`
 * swaps the stored promotions for the given ones, and `off` prices some lines at a given moment
 * and returns the discount. Time is passed in rather than read from the clock, so the results
 * don't depend on when the tests run. Orders saved along the way stay until the service closes, so
 * the order of the steps in the last test matters.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import type { Order, OrderLine, Promotion } from '../../src/shared/records';
import { type OrderRow, totalsOf } from './bills';
import { demoBusiness } from './demo/demo-business';
import { openService } from './open-service';
import { type PricedOrder, priceOrder } from './order-prices';
import type { Service } from './service';

const [CROISSANT, ICED_TEA, COFFEE] = [1, 2, 3];
const TUESDAY = '2026-03-03';
/**
 * The offset is written out, so 16:00 is 09:00 UTC whatever the time zone of the machine.
 */
const at = (clock: string, day = TUESDAY) => Date.parse(`${day}T${clock}:00+07:00`);

const order: PricedOrder = { store_id: 1, channel: 'dine_in', sales_type_id: null, table_id: null, member_id: null };
const line = (item_id: number, quantity: number, unit_price: number) =>
  ({ id: item_id, item_id, combo_id: null, quantity, unit_price }) as OrderLine;
const croissants = (quantity: number) => line(CROISSANT, quantity, 28_000);
const tea = line(ICED_TEA, 1, 15_000);

describe('promotions on a bill', () => {
  let service: Service;
  let close: () => void;

  before(async () => {
    ({ service, close } = await openService(':memory:', demoBusiness()));
    // Lets discounts apply to these three items, whatever the demo data says of them.
    for (const id of [CROISSANT, ICED_TEA, COFFEE])
      service.records.change('items', service.records.get('items', id)!, { is_non_discounted: false });
  });
  after(() => close());

  function offer(...offers: Partial<Promotion>[]): void {
    const { records } = service;
    // Clears the demo promotions and those of the call before, so that no other offer adds to the
    // expected amounts.
    for (const old of records.list('promotions')) records.remove('promotions', old);
    const usual = { store_id: 1, company_id: 1, enabled: true, auto_apply: true, applies_outlet: true };
    const rest = { allow_other_discounts: true, scope: 'item', discount_type: 'percentage', item_selection: 'all' };
    // `more` comes last, so a test's own fields win over the usual ones.
    for (const more of offers) records.create('promotions', { ...usual, ...rest, name: 'Offer', value: 10, ...more });
  }
  const off = (lines: OrderLine[], time = at('16:00'), more: Partial<PricedOrder> = {}) =>
    priceOrder(service, { ...order, ...more }, lines, time).discount_total;

  test('two croissants bring an iced tea, on Tuesdays from three to five', () => {
    offer({
      marketing_plan: 'buy_x_get_y',
      value: 100,
      buy_quantity: 2,
      free_quantity: 1,
      item_selection: 'selected',
      item_ids: [CROISSANT],
      gift_item_selection: 'selected',
      gift_item_ids: [ICED_TEA],
      weekdays: '2',
      start_time: '15:00',
      end_time: '17:00',
    });
    // Two croissants reach `buy_quantity`, and 100% off one tea is 15,000.
    assert.equal(off([croissants(2), tea]), 15_000);
    assert.equal(off([croissants(1), tea]), 0);
    // One minute past `end_time`; the next line tries a Wednesday, which weekday 2 leaves out.
    assert.equal(off([croissants(2), tea], at('17:01')), 0);
    assert.equal(off([croissants(2), tea], at('16:00', '2026-03-04')), 0);
    assert.equal(off([croissants(2), tea], at('16:00'), { promotion_disabled: true }), 0);

    // Whoever ordered in time pays that price, however long they stay.
    const bill = { ...order, lines: [croissants(2), tea], payments: [], create_time: at('16:50') };
    // The one moment given here is the bill's `create_time`, 16:50, which lies within the offer's
    // hours.
    assert.equal(totalsOf(service, bill as unknown as OrderRow).discount_total, 15_000);
  });

  test('repeat for each full amount, and combine only when both may', () => {
    const each = { marketing_plan: 'minimum_purchase', discount_type: 'fixed', value: 20_000 } as const;
    const limits = { minimum_spend: 200_000, minimum_repeat: true, multiply_limit_enabled: true, multiply_limit: 3 };
    offer({ ...each, ...limits });
    // 850,000 holds 200,000 four times, but the limit stops at three: 3 × 20,000.
    assert.equal(off([line(COFFEE, 1, 850_000)]), 60_000);

    offer({ value: 20, stackable: true }, { value: 5, stackable: true });
    // Both percentages are taken from the full price: 20,000 + 5,000, not 20,000 + 4,000.
    assert.equal(off([line(COFFEE, 1, 100_000)]), 25_000);
    offer({ value: 20, stackable: true }, { value: 5, stackable: false });
    // One that doesn't stack keeps the two apart, and the larger discount isn't the one that
    // stays.
    assert.equal(off([line(COFFEE, 1, 100_000)]), 5_000);
  });

  test('ask the day’s paid orders what a member bought before', () => {
    offer({
      qualification_type: 'same_day_paid_item',
      qualifying_item_ids: [COFFEE],
      qualification_min_quantity: 2,
    });
    const bought = (quantity: number, closed_time: number, more: Partial<Order> = {}) =>
      service.records.create('orders', {
        store_id: 1,
        company_id: 1,
        member_id: 4,
        status: 'completed',
        closed_time,
        payments: [],
        lines: [line(COFFEE, quantity, 1)],
        ...more,
      });
    const tenth = () => off([line(COFFEE, 1, 100_000)], at('16:00'), { member_id: 4 });
    bought(2, at('23:50', '2026-03-02'));
    // 23:50 and 00:30 fall in one business day, which doesn't end at midnight, so the two coffees
    // count and 10% comes off.
    assert.equal(off([line(COFFEE, 1, 100_000)], at('00:30'), { member_id: 4 }), 10_000, 'the same evening');
    bought(1, at('09:00'));
    bought(1, at('10:00'), { status: 'cancelled' });
    bought(1, at('10:00'), { member_id: 5 });
    // One coffee counts here: last night's belong to the business day before, and neither a
    // cancelled order nor another member's helps.
    assert.equal(tenth(), 0);
    bought(1, at('11:00'));
    assert.equal(tenth(), 10_000);
    // Without a member there are no purchases to look up, so the offer stays away.
    assert.equal(off([line(COFFEE, 1, 100_000)]), 0);
  });
});
