/*
 * Follows coupon and voucher codes through their life on a bill: redeemed, priced, refused,
 * combined, used up and given back. `bill` makes an order that isn't saved, `adjust` applies a
 * change as of a chosen time and prices the order again. Saved orders hold codes while they are
 * open, and `useCodes` and `returnCodes` move the stored counts. The tests share one in-memory
 * service, so they make codes of their own and remove the promotions they add.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import type { CheckoutAdjustment, Coupon, OrderLine, Promotion, Voucher } from '../../src/shared/records';
import type { Account } from './accounts';
import { adjustBill } from './bill-adjustments';
import { type OrderRow, totalsOf } from './bills';
import { demoBusiness } from './demo/demo-business';
import { coupons, vouchers } from './families/loyalty/offer-codes';
import { openService } from './open-service';
import { type CouponRow, couponsLeft, returnCodes, useCodes, vouchersFor } from './redeemed-codes';
import type { KeptRow } from './rows/collections';
import type { Service } from './service';

const [CROISSANT, COFFEE, HAMPER] = [1, 2, 3];
/** A Tuesday. */
const at = (clock: string, day = '2026-03-03') => Date.parse(`${day}T${clock}:00+07:00`);
const line = (item_id: number, quantity: number, unit_price: number) =>
  ({ id: item_id, item_id, combo_id: null, quantity, unit_price }) as OrderLine;

describe('codes on a bill', () => {
  let service: Service;
  let close: () => void;
  before(async () => {
    ({ service, close } = await openService(':memory:', demoBusiness()));
    const { records } = service;
    // Without the demo promotions, the discounts below come from the codes and from what a test
    // adds itself.
    for (const row of records.list('promotions')) records.remove('promotions', row);
    // The hamper alone refuses discounts, which the expected amounts further down rely on.
    for (const id of [CROISSANT, COFFEE, HAMPER])
      records.change('items', records.get('items', id)!, { is_non_discounted: id === HAMPER });
  });
  after(() => close());

  // Shared by coupons and bills, so that neither codes nor order ids repeat.
  let made = 0;
  function coupon(more: Partial<Coupon> = {}): CouponRow {
    const usual = {
      company_id: 1,
      store_id: 1,
      active: true,
      scope: 'order',
      discount_type: 'percentage',
      value: 10,
    } as const;
    // `combine_coupons` isn't among these, so a coupon doesn't go with others unless a test says
    // so.
    const places = { applies_outlet: true, combine_discounts: true, combine_promotions: true, max_per_user: 1 };
    return service.records.create<CouponRow>('coupons', {
      name: 'C',
      code: `C${++made}`,
      ...usual,
      ...places,
      ...more,
    });
  }
  function bill(lines: OrderLine[], more: Partial<OrderRow> = {}): OrderRow {
    const head = { id: 900_000 + ++made, company_id: 1, store_id: 1, channel: 'dine_in', payments: [], ...more };
    const order = { ...head, lines, create_time: at('10:00') } as unknown as OrderRow;
    return { ...order, ...totalsOf(service, order) } as OrderRow;
  }
  function adjust(order: OrderRow, change: CheckoutAdjustment, time = at('10:00')): OrderRow {
    // A copy of the service with another clock: the change is judged at `time`, while the records
    // are still the shared ones.
    const changed = { ...order, ...adjustBill({ ...service, now: () => time }, order, change) };
    return { ...changed, ...totalsOf(service, changed) } as OrderRow;
  }
  const redeem = (order: OrderRow, code: string, time?: number) => adjust(order, { action: 'coupon', code }, time);
  const coffee = (price = 300_000) => [line(COFFEE, 1, price)];

  test('are gone as soon as an open bill redeems them, whoever else would take one', () => {
    const last = coupon({ publish_limit: 1 });
    assert.equal(couponsLeft(service, last, 7), 1);
    const redeemed = redeem(bill(coffee(), { closed_time: null, member_id: 5 }), last.code);
    const held = service.records.create('orders', { ...redeemed }) as OrderRow;
    // Nothing has been paid or counted yet; the saved open order alone takes the last one from
    // member 7.
    assert.equal(couponsLeft(service, last, 7), 0);
    useCodes(service, held);
    service.records.change('orders', held, { closed_time: at('11:00') });
    const own = coupon({ max_per_user: 1 });
    // A claim that is already used still counts against `max_per_user` for member 5, while member
    // 7 has one left.
    service.records.create('coupon-claims', { coupon_id: own.id, member_id: 5, status: 'used', company_id: 1 });
    assert.deepEqual([couponsLeft(service, own, 5), couponsLeft(service, own, 7)], [0, 1], 'one that is used was had');
  });

  test('take off what their record says', () => {
    const { code } = coupon({ max_discount: 20_000, end_time: '10:30' });
    // 10% of 300,000 would be 30,000, but `max_discount` stops it at 20,000. The code is found in
    // lower case too.
    const discounted = redeem(bill(coffee()), code.toLowerCase());
    assert.equal(discounted.discount_total, 20_000);
    assert.deepEqual(
      [discounted.coupons![0]!.discount_amount, discounted.discount_breakdown![0]!.kind],
      [20_000, 'code'],
    );
    // The coupon has no start time, and the message fills in 00:00.
    assert.throws(() => redeem(bill(coffee()), code, at('11:00')), /only valid from 00:00 to 10:30/);
    assert.equal(adjust(discounted, { action: 'remove_discount', kind: 'code' }).discount_total, 0);

    // The bill has three croissants, of which these rules discount two.
    const items: Partial<Coupon> = { scope: 'item', item_ids: [CROISSANT], max_usage_per_order: 2 };
    // Two free croissants are 56,000 and half of that is 28,000. A fixed 40,000 can't exceed the
    // price of 28,000, so it gives 56,000 again. 500,000 off the order stops at 84,000 + 20,000
    // without the hamper, and at 154,000 with its 50,000.
    const cases: [Partial<Coupon>, number][] = [
      [{ ...items, discount_type: 'complimentary', value: 0 }, 56_000],
      [{ ...items, value: 50 }, 28_000],
      [{ ...items, discount_type: 'fixed', value: 40_000 }, 56_000],
      [{ discount_type: 'fixed', value: 500_000 }, 104_000],
      [{ discount_type: 'fixed', value: 500_000, discount_non_discounted: true }, 154_000],
    ];
    const lines = [line(CROISSANT, 3, 28_000), line(COFFEE, 1, 20_000), line(HAMPER, 1, 50_000)];
    for (const [rules, expected] of cases)
      assert.equal(redeem(bill(lines), coupon(rules).code).discount_total, expected, JSON.stringify(rules));

    // 76 minutes at 90,000 for each 30 are 2.533333 units on the bill; cash can't settle what that rounding costs.
    const timed_session = { started_time: 1, ended_time: 2, unit_minutes: 30, charged_minutes: 76, rounding: 'minute' };
    const massage = { ...line(CROISSANT, 2.533333, 90_000), timed_session } as OrderLine;
    const free = coupon({ ...items, discount_type: 'complimentary', value: 0, max_usage_per_order: 1 });
    // One use frees one whole unit of 90,000, not the entire session and not the fraction.
    assert.equal(redeem(bill([massage]), free.code).discount_total, 90_000);
  });

  test('are refused with the reason', () => {
    // The bill is 300,000 of coffee on a Tuesday at 10:00. The dates miss by one minute and the
    // minimum by a single rupiah, so the limits are tested at their edge.
    const cases: [Partial<Coupon>, RegExp][] = [
      [{ store_id: 2 }, /not valid here/],
      [{ active: false }, /switched off/],
      [{ valid_from: at('10:01') }, /not valid yet/],
      [{ valid_to: at('09:59') }, /has expired/],
      [{ weekdays: [1, 3] }, /not valid on this day/],
      [{ applies_outlet: false, applies_delivery: true }, /orders of this kind/],
      [{ minimum_spend: 300_001 }, /a bill of Rp300\.001 or more/],
      [{ scope: 'item', item_ids: [CROISSANT] }, /none of the items/],
      [{ publish_limit: 5, taken_count: 5 }, /used up/],
    ];
    for (const [rules, reason] of cases) assert.throws(() => redeem(bill(coffee()), coupon(rules).code), reason);
    // An unknown code gets the same answer as one of another outlet.
    assert.throws(() => redeem(bill(coffee()), 'NONE'), /not valid here/);
  });

  test('combine only with what they tolerate', () => {
    const [one, other, alone] = [coupon({ combine_coupons: true }), coupon({ combine_coupons: true }), coupon()];
    // The second coupon works on what the first leaves: 10,000, then 10% of 90,000.
    assert.equal(redeem(bill(coffee(100_000)), `${one.code}, ${other.code}`).discount_total, 19_000);
    // One coupon that doesn't combine is enough to refuse the pair.
    assert.throws(() => redeem(bill(coffee()), `${one.code},${alone.code}`), /cannot be combined/);

    const { code } = coupon({ combine_discounts: false });
    const percent = { action: 'manual_discount', percent: 5, operation_reason_id: null } as const;
    // Refused in either order: the coupon after the manual discount, and on the next line the
    // manual discount after the coupon.
    assert.throws(() => redeem(adjust(bill(coffee()), percent), code), /other discounts/);
    assert.throws(() => adjust(redeem(bill(coffee()), code), percent), /other discounts/);
    const gift: Partial<Coupon> = { scope: 'item', discount_type: 'complimentary', item_ids: [COFFEE] };
    // The coffee is the whole bill. Once it is free the 5% has nothing left to take, so the coupon
    // is accepted although it tolerates no other discount.
    assert.equal(
      redeem(adjust(bill(coffee()), percent), coupon({ ...gift, combine_discounts: false }).code).grand_total,
      0,
    );

    const offer: Partial<Promotion> = { scope: 'order', discount_type: 'percentage', value: 50, item_selection: 'all' };
    const runs = { enabled: true, auto_apply: true, applies_outlet: true, allow_other_discounts: true };
    const row = service.records.create('promotions', { company_id: 1, store_id: 1, name: 'Half', ...offer, ...runs });
    const off = (rules: Partial<Coupon>) => redeem(bill(coffee(100_000)), coupon(rules).code).discount_total;
    // The promotion takes 50,000 and the coupon 10% of the rest, 55,000 together. The coupon of
    // 60% that won't combine replaces the promotion, for 60,000 in all.
    assert.deepEqual([off({}), off({ combine_promotions: false, value: 60 })], [55_000, 60_000]);
    // Alone this coupon would give 10,000 against the promotion's 50,000, so the guest would lose
    // by it.
    assert.throws(() => off({ combine_promotions: false }), /takes off more/);
    service.records.remove('promotions', row);
  });

  test('count as soon as a bill has them', () => {
    const { records } = service;
    // Saves the bill without closing it, so that other bills find its codes taken.
    const place = (order: OrderRow) => records.create('orders', { ...order }) as OrderRow;
    const voucher = records.create('vouchers', {
      company_id: 1,
      store_id: 1,
      name: 'V',
      code: 'ONCE',
      value: 5000,
      discount_type: 'fixed',
      enabled: true,
      usage_limit: 1,
    });
    const taken = coupon({ combine_coupons: true });
    records.create('coupon-claims', { coupon_id: taken.id, member_id: 4, status: 'active' });
    // Four ways to run out after one use: the voucher's limit, the coupon's own limit, the limit
    // for a member, and a single claim. The first two need no member, because they hold for
    // everybody.
    const cases: [CheckoutAdjustment, number | null, RegExp][] = [
      [{ action: 'voucher', code: 'ONCE' }, null, /another open bill/],
      [{ action: 'coupon', code: coupon({ publish_limit: 1 }).code }, null, /another open bill/],
      [{ action: 'coupon', code: coupon().code }, 4, /another open bill/],
      [{ action: 'coupon', code: taken.code }, 4, /another open bill/],
    ];
    for (const [change, member_id, reason] of cases) {
      const first = place(adjust(bill(coffee(), { member_id }), change));
      assert.throws(() => adjust(bill(coffee(), { member_id }), change), reason);
      // Cancelling is enough to free the code. `useCodes` never ran for this bill, so there is no
      // count to give back.
      records.change('orders', first, { status: 'cancelled', closed_time: at('11:00') });
      assert.ok(adjust(bill(coffee(), { member_id }), change).discount_total);
    }
    records.remove('vouchers', voucher);

    // Two guests of a table.
    const other = coupon({ combine_coupons: true, value: 50 });
    // The second code joins the one already on the bill: 10,000, then half of the remaining
    // 90,000.
    const shared = redeem(redeem(bill(coffee(100_000)), taken.code), other.code);
    assert.equal(shared.discount_total, 55_000);
    assert.throws(() => redeem(shared, coupon().code), /cannot be combined/);
  });

  test('are for another time where they take nothing off', () => {
    const { records } = service;
    const offer: Partial<Promotion> = { scope: 'item', discount_type: 'percentage', value: 20, item_ids: [COFFEE] };
    const runs = { enabled: true, auto_apply: true, applies_outlet: true, allow_other_discounts: true };
    const promotion = { ...offer, ...runs, item_selection: 'selected', company_id: 1, store_id: 1, name: 'Coffee' };
    const row = records.create('promotions', promotion);
    const cake = line(CROISSANT, 1, 40_000);
    // Changes the lines and prices them again without `adjustBill`, as when guests order more
    // after redeeming. The code stays on the bill even if it could no longer be redeemed.
    const later = (order: OrderRow, lines: OrderLine[]) => {
      const changed = { ...order, lines };
      return { ...changed, ...totalsOf(service, changed) } as OrderRow;
    };
    const alone = coupon({ combine_promotions: false });
    const large = coupon({ discount_type: 'fixed', value: 20_000, minimum_spend: 100_000 });
    // With the cake alone the coupon gives 4,000. Four coffees bring a promotion of 24,000, more
    // than the coupon's 10% of 160,000, so the promotion stands alone. The large coupon gives
    // 20,000 on 120,000, and nothing once the bill falls to 40,000, under its minimum.
    const cases: [Coupon & { id: number }, OrderLine[], OrderLine[], number[]][] = [
      [alone, [cake], [cake, line(COFFEE, 4, 30_000)], [4_000, 24_000]],
      [large, [line(CROISSANT, 3, 40_000)], [cake], [20_000, 0]],
    ];
    for (const [{ code, id }, before, after, discounts] of cases) {
      const redeemed = redeem(bill(before, { member_id: 4 }), code);
      const changed = later(redeemed, after);
      assert.deepEqual([redeemed.discount_total, changed.discount_total], discounts);
      useCodes(service, changed);
      // A code that took nothing off isn't used up by paying, so member 4 still has it.
      assert.equal(couponsLeft(service, records.get<CouponRow>('coupons', id)!, 4), 1);
    }
    records.remove('promotions', row);
  });

  test('are their member’s, whoever is chosen first, and come back with a cancelled bill', () => {
    const once = coupon({ max_per_user: 1 });
    useCodes(service, redeem(bill(coffee(), { member_id: 6 }), once.code));
    // Without a member there is nobody whose earlier use could count, so the code is accepted for
    // now.
    const unnamed = redeem(bill(coffee()), once.code);
    // The limit is checked again when a member is added, or choosing the member last would get
    // round it.
    assert.throws(() => adjust(unnamed, { action: 'member', member_id: 6 }), /used this coupon already/);
    assert.equal(adjust(unnamed, { action: 'member', member_id: 7 }).member_id, 7);

    const only = coupon({ publish_limit: 1 });
    const cancelled = { ...redeem(bill(coffee()), only.code), closed_time: at('10:05') };
    useCodes(service, cancelled);
    // The paid bill has used the one coupon there was; returning it makes the next redemption
    // work.
    assert.throws(() => redeem(bill(coffee()), only.code), /used up/);
    returnCodes(service, cancelled);
    assert.equal(redeem(bill(coffee()), only.code).discount_total, 30_000);
  });

  test('are used up by the bill that is paid, and given back with it', () => {
    const { code, id } = coupon({ publish_limit: 9 });
    // Reads the record anew at each call, because the counts change in the store and not in the
    // coupon at hand.
    const counts = () => {
      const { taken_count, used_count } = service.records.get<CouponRow>('coupons', id)!;
      return [taken_count, used_count];
    };
    const paid = { ...redeem(bill(coffee(), { member_id: 4 }), code), closed_time: at('10:05') };
    useCodes(service, paid);
    assert.deepEqual(counts(), [1, 1]);
    assert.throws(() => redeem(bill(coffee(), { member_id: 4 }), code), /used this coupon already/);
    returnCodes(service, paid);
    // Giving back lowers `used_count` alone. The coupon stays taken, so paying again brings the
    // counts to 1 and 1, not 2 and 1.
    assert.deepEqual(counts(), [1, 0]);
    useCodes(service, paid);
    assert.deepEqual(counts(), [1, 1]);

    const change = (more: Partial<Coupon>) => {
      const taken = service.records.get<KeptRow<'coupons'>>('coupons', id)!;
      // Calls the hook that follows a saved change directly, with the row before and after it.
      coupons.written!({ service, account: {} as Account, before: taken, row: { ...taken, ...more } });
    };
    // By now the coupon has been taken, so what it is worth can no longer change.
    assert.throws(() => change({ value: 20 }), /taken this coupon/);
    // An impossible percentage is reported as such, even though the coupon is taken as well.
    for (const value of [-5, 150]) assert.throws(() => change({ value }), /at most 100%/);
    // Fields that don't alter the discount stay open to change, and so does switching the coupon
    // off.
    change({ description: 'Baru', active: false });

    const unnamed = service.records.create<KeptRow<'vouchers'>>('vouchers', { company_id: 1, name: 'V' });
    vouchers.written!({ service, account: {} as Account, row: unnamed });
    // A code made for a voucher that has none must not be V and the voucher's number, padded or
    // not, as V0007 would be for 7: such codes could be found by counting.
    const guessable = new RegExp(`^V0*${unnamed.id}$`);
    assert.doesNotMatch(String(service.records.get('vouchers', unnamed.id)!.code), guessable);

    const gift = { company_id: 1, store_id: 1, name: 'V', code: 'GIFT', value: 5000, discount_type: 'fixed' };
    const voucher = service.records.create('vouchers', { ...gift, enabled: true, usage_limit: 3, used_count: 0 });
    // Neither a negative nor a broken number of vouchers is accepted.
    for (const quantity of [-1, 0.5])
      assert.throws(() => adjust(bill(coffee()), { action: 'voucher', code: 'GIFT', quantity }), /not valid here/);
    const offered = () => vouchersFor(service, bill(coffee())).find(({ code }) => code === 'GIFT')?.max_quantity;
    assert.equal(offered(), 3);
    const twice = adjust(bill(coffee()), { action: 'voucher', code: 'gift', quantity: 2 });
    // Two vouchers of 5,000 each.
    assert.equal(twice.discount_total, 10_000);
    useCodes(service, twice);
    // The count grows by the quantity, not by one for each bill.
    assert.equal(service.records.get<Voucher & typeof voucher>('vouchers', voucher.id)!.used_count, 2);
    // One of three is left, so two are refused while one is still offered.
    assert.throws(() => adjust(bill(coffee()), { action: 'voucher', code: 'GIFT', quantity: 2 }), /used up/);
    assert.equal(offered(), 1);
    useCodes(service, adjust(bill(coffee()), { action: 'voucher', code: 'GIFT' }));
    // A voucher that is used up leaves the list altogether, rather than being offered with a
    // quantity of 0.
    assert.equal(offered(), undefined);
  });
});
