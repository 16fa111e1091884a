/*
 * Checks what clientCartTotals answers as its source of prices changes: the register's own
 * arithmetic, the local pricing engine or a preview from the service. Tests put lines in the
 * shared state with setTicket, change rules, fees or offers there, and compare the totals with
 * amounts worked out by hand or with quoteOrder. The engine is reached through the global
 * KuvoLocalPricing, so each test that sets it also removes it afterwards. Amounts build on a tea,
 * item 2, at 10,000 and on item 3 at 30,000, which may not be discounted.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { quoteOrder } from '../../../offline/quote/order-quote';
import { money } from '../../../shared/money/money';
import type { Fee, LocalQuote, Order, OrderLine, Promotion, SalesRules } from '../../../shared/records';
import { state } from '../../../shell/state';
import { line, menu, setTicket, useTicket } from '../ticket.fixture';
import { cartPricingKey } from './cart-preview';
import { memberCardBenefit } from './client-pricing';
import { cartHasDiscountableItems, clientCartTotals } from './client-ticket-totals';
import { localPricingLines, repriceLocalOrder } from './local-pricing-lines';
import { repriceCart } from './reprice-cart';

describe('what the ticket comes to', () => {
  useTicket();
  // The order of this list matters, as tests pick amounts by position: 1 is the discount, 2 the
  // fees with the tax that is added, 3 the total.
  const totals = () => {
    const { subtotal, discount, fees, total } = clientCartTotals(state.posData!);
    return [subtotal, discount, fees, total];
  };
  // Writes into the rules that the state holds, so within a test each call adds to the earlier
  // ones and a rule stays until it is set again.
  const rules = (more: SalesRules) => Object.assign(state.posData!.salesSettings!.rules, more);

  test('counts a whole-order discount on what may be discounted, and on its charges where the outlet says so', () => {
    // Ten teas make 100,000 and item 3 adds 30,000, so 10% takes off 10,000 and not 13,000.
    // Service is 5% of the remaining 120,000, which is 6,000, and tax is 10% of 126,000, which is
    // 12,600.
    setTicket([line(2, { quantity: 10 }), line(3)], { manual_discount_percent: 10 });
    // 5% service and the tax on both, from what is left after the discount
    assert.deepEqual(totals(), [130_000, 10_000, 6_000 + 12_600, 138_600]);
    rules({ tax_before_discount: true });
    // 5% service and then 10% tax make 1.05 × 1.10 = 1.155, so the charges on the teas are 15,500.
    // The discount takes a tenth of that too, 1,550, and the total stays 138,600 while both
    // discount and fees are higher.
    const chargesOfDiscounted = 100_000 * 0.155;
    assert.deepEqual(totals(), [130_000, 10_000 + chargesOfDiscounted / 10, 130_000 * 0.155, 138_600]);
    rules({ discount_all_enabled: false });
    assert.equal(totals()[1], 0);
    // A fee with a delete time no longer counts. Without the service the tax is 10% of the plain
    // 130,000.
    state.posData!.fees[0]!.delete_time = 1;
    assert.equal(totals()[2], 13_000, 'only the tax is left');
    setTicket([line(3)], { manual_discount_percent: 10 });
    assert.deepEqual([totals()[1], cartHasDiscountableItems(state.posData!)], [0, false]);
  });

  test('for a bill, is the bill with it less the bill: offers, fixed fees and the rounding go by all of it', t => {
    globalThis.KuvoLocalPricing = { quote: quoteOrder, money };
    t.after(() => Reflect.deleteProperty(globalThis, 'KuvoLocalPricing'));
    const usual = {
      store_id: 7,
      scope: 'item',
      item_selection: 'all',
      enabled: 1,
      auto_apply: 1,
      applies_outlet: 1,
    } as const;
    const fifth = { ...usual, id: 1, name: 'Fifth', discount_type: 'percentage', value: 20 } as const;
    // The spread keeps the 20% fields of the other offer; the marketing plan makes it one free
    // piece for each one bought.
    const oneFree = { ...fifth, marketing_plan: 'buy_x_get_y', buy_quantity: 1, free_quantity: 1 } as const;
    const music = {
      id: 95,
      name: 'Live music',
      fee_type: 'other',
      calculation: 'fixed',
      value: 5_000,
      enabled: 1,
    } as const;
    const rounding_rule = { calculation: 'round', unit: 1000 } as const;
    // A tea is 10.000, and 11.550 with 5% service and 10% tax.
    const cases: [
      string,
      total: number,
      { before?: Promotion[]; now?: Promotion[]; bill?: Partial<Order>; fee?: Fee },
    ][] = [
      ['nothing special', 11_550, {}],
      ['buy one, get one', 0, { before: [oneFree], now: [oneFree] }],
      ['the happy hour is over', 11_550 * 1.2, { before: [fifth] }],
      ['a fee that the bill has already', 11_550, { fee: music }],
      ['a discount on the bill', 11_550 * 0.9, { bill: { manual_discount_percent: 10 } }],
      ['a voucher on the bill', 11_550, { bill: { vouchers: [{ id: 1 }] as never } }],
    ];
    for (const rounded of [false, true])
      for (const [what, total, { before = [], now = [], bill, fee }] of cases) {
        // Every case gets a fresh menu, because the fee and the rounding rule are written into it
        // and would otherwise leak into the next case.
        const data = menu();
        state.posData = data;
        if (fee) data.fees.push(fee);
        if (rounded) Object.assign(data.salesTypes[0]!, { rounding_enabled: 1, rounding_rule });
        const placed = { id: 31, store_id: 7, sales_type_id: 1, channel: 'dine_in', lines: [] } as unknown as Order;
        data.offlineViews = { promotions: before };
        // Puts the bill's totals into the order while the earlier offers hold. The offers of now
        // take their place on the next line, before the ticket is priced. With the 20% offer the
        // bill is 9,240; two teas without it are 23,100, so the ticket brings 13,860, which is
        // 11,550 × 1.2.
        repriceLocalOrder(placed, [{ id: 1, item_id: 2, quantity: 1, unit_price: 10_000 } as OrderLine]);
        data.offlineViews.promotions = now;
        setTicket([line(2)]);
        Object.assign(state, { order: { ...placed, ...bill }, editingOrderId: 31 });
        // The bill was priced before it got its discount, so it is priced again. Both sides then
        // have the 10%: 20,790 for two teas less 10,395 for one leaves 10,395.
        if (bill?.manual_discount_percent) repriceLocalOrder(state.order!, state.order!.lines);
        const brought = clientCartTotals(data);
        // The bill and the ticket together must be a whole thousand. To the nearest thousand,
        // 23,100 becomes 23,000 and the bill of 11,550 becomes 12,000, so the ticket brings
        // 11,000, not its own price rounded.
        if (rounded) assert.equal((state.order!.grand_total + brought.total) % 1000, 0, what);
        else assert.equal(brought.total, total, what);
        assert.equal(brought.subtotal, 10_000);
        const lost = brought.endedPromotions!.map(({ name, discount_amount }) => [name, discount_amount]);
        // An offer that the bill had and the new pricing lacks is named with what it gave: 20% of
        // one tea is 2,000.
        assert.deepEqual(lost, before.length > now.length ? [['Fifth', 2_000]] : [], what);
      }
  });

  test('has an offer for earlier purchases when the service says so, and else names what it goes without', t => {
    globalThis.KuvoLocalPricing = { quote: quoteOrder, money };
    // With local pricing on in every case, the engine prices the ticket and a served preview
    // counts just as proof that the member has earned the offer.
    connectAllBut({ offline: { localFirstEnabled: () => true } });
    t.after(() => Reflect.deleteProperty(globalThis, 'KuvoLocalPricing'));
    const second = { id: 1, name: 'Second visit', discount_type: 'percentage', value: 50 };
    const always = { enabled: 1, auto_apply: 1, applies_outlet: 1, allow_other_discounts: 1 };
    const all = { scope: 'item', item_selection: 'all', qualification_type: 'same_day_paid_item' };
    state.posData!.offlineViews = { promotions: [{ ...second, ...always, ...all }] } as never;
    const cases: [string, member_id: string, active: boolean, served: boolean, given: number, unchecked: number][] = [
      ['nobody can have earned it', '', true, false, 0, 0],
      ['with a network, it is being asked', '1', false, false, 0, 0],
      ['the service has said so', '1', false, true, 1, 0],
      ['without a network', '1', true, false, 0, 1],
    ];
    for (const [what, member_id, active, served, given, unchecked] of cases) {
      setTicket([line(2)], { member_id });
      state.offlineMode.active = active;
      const data = { promotions: [{ id: 1, discount_amount: 5_000 }] };
      // The key has to be made after setTicket, as it must match the ticket in hand for the
      // preview to count.
      state.cartPreview = served ? { key: cartPricingKey(), data } : null;
      const { promotions, uncheckedPromotions = [] } = clientCartTotals(state.posData!);
      assert.deepEqual([promotions.length, uncheckedPromotions.length], [given, unchecked], what);
    }
  });

  test('is the price of what is left when nothing on a discounted ticket may be discounted', t => {
    globalThis.KuvoLocalPricing = { quote: quoteOrder, money };
    connectAllBut({ offline: { localFirstEnabled: () => true } });
    t.after(() => Reflect.deleteProperty(globalThis, 'KuvoLocalPricing'));
    setTicket([line(3)], { manual_discount_percent: 10 });
    // The 10% finds nothing to work on, so the quote is the full 30,000 × 1.155 = 34,650.
    assert.equal(clientCartTotals(state.posData!).quote?.grand_total, 34_650);
  });

  test('takes the percentage of a member’s card off the charges as well, as the service does', () => {
    rules({ tax_before_discount: true });
    const packaging = {
      id: 95,
      name: 'Box',
      fee_type: 'other',
      calculation: 'fixed',
      value: 2000,
      enabled: 1,
    } as const;
    state.posData!.fees.push({ ...packaging, is_global: 1 });
    // A price with a half in it makes percentages end in fractions, such as 99.95 for 10%, so
    // rounding differences between the two calculations can show.
    const custom = { item_id: null, is_custom: true, name: 'Lilin', unitPrice: 999.5, priceOverride: 999.5 };
    const tickets = [
      [line(2, { quantity: 3 })],
      [line(1), line(3)],
      [line(2), line(1, { quantity: 2 }), { ...line(2), ...custom }],
    ];
    for (const member_id of [2, 3])
      for (const manual_discount_percent of [0, 10])
        for (const lines of tickets) {
          setTicket(lines, { member_id: String(member_id), manual_discount_percent });
          // The register's own totals read the member's prices from the lines, so the lines must
          // have these before the comparison.
          repriceCart();
          const benefit = memberCardBenefit();
          const { cartMeta: meta, posData: data } = state;
          const { grand_total } = quoteOrder({ lines: localPricingLines(), data: data!, meta, benefit });
          const difference = Math.abs(totals()[3]! - grand_total);
          // The two round at different steps, so they may differ by less than 0.05 but not by
          // more.
          assert.ok(difference < 0.05, `${member_id} ${manual_discount_percent}: ${totals()[3]} for ${grand_total}`);
        }
  });

  test('takes the service’s price for just this ticket', () => {
    setTicket([line(2)]);
    const own = totals();
    const data = { subtotal: 10_000, discount_total: 1_000, fee_total: 500, tax_total: 900, grand_total: 10_400 };
    state.cartPreview = { key: cartPricingKey(), data };
    // Fees of 500 and tax of 900 are shown as one amount, 1,400.
    assert.deepEqual(totals(), [10_000, 1_000, 1_400, 10_400]);
    const digits = Object.entries(data).map(([name, amount]) => [name, amount.toFixed(2)]);
    state.cartPreview.data = Object.fromEntries(digits);
    assert.deepEqual(totals(), [10_000, 1_000, 1_400, 10_400], 'also when its totals come as digits');
    // Tax that is included in the prices isn't added on top, which leaves the fee of 500.
    state.cartPreview.data = { ...data, tax_included: 1 };
    assert.equal(totals()[2], 500);
    // A note changes the key though it changes no price. The preview then no longer belongs to the
    // ticket, and the totals are the register's own again.
    state.cart[0]!.notes = 'no ice';
    assert.deepEqual(totals(), own);
  });

  for (const [where, hasDatabase] of [
    ['on a register with its own database', true],
    ['without a network', false],
  ] as const)
    test(`is the device’s business ${where}, as far as the device can tell`, t => {
      const failure = new Error('This offer needs an online eligibility check.');
      const quote = { subtotal: 1, grand_total: 2, fees: [] } as Partial<LocalQuote> as LocalQuote;
      // The engine calls whatever this holds at that moment, so one test can have it answer first
      // and fail later.
      let answer = () => quote;
      connectAllBut({ offline: { localFirstEnabled: () => hasDatabase } });
      globalThis.KuvoLocalPricing = { quote: () => answer(), money };
      state.offlineMode.active = !hasDatabase;
      t.after(() => {
        Reflect.deleteProperty(globalThis, 'KuvoLocalPricing');
        state.offlineMode.active = false;
      });
      setTicket([line(2)]);
      // Strict equality asks for the very same object: the quote is handed on, not rebuilt.
      assert.equal(clientCartTotals(state.posData!).quote, quote);
      answer = () => {
        throw failure;
      };
      // After a failure the total is the register's own, 10,000 × 1.155, and the error is kept in
      // the state for others to read.
      assert.deepEqual([totals()[3], state.offlineMode.pricingError], [11_550, failure]);
    });
});
