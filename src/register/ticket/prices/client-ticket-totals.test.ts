import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { quoteOrder } from '../../../offline/quote/order-quote';
import { money } from '../../../shared/money/money';
import type { AppliedFee, FeeType, LocalQuote, SalesRules } from '../../../shared/records';
import { state } from '../../../shell/state';
import { line, setTicket, useTicket } from '../ticket.fixture';
import { cartPricingKey } from './cart-preview';
import { memberCardBenefit } from './client-pricing';
import { cartHasDiscountableItems, clientCartTotals } from './client-ticket-totals';
import { localPricingLines } from './local-pricing-lines';
import { repriceCart } from './reprice-cart';

describe('what the ticket comes to', () => {
  useTicket();
  const totals = () => {
    const { subtotal, discount, fees, total } = clientCartTotals(state.posData!);
    return [subtotal, discount, fees, total];
  };
  const rules = (more: SalesRules) => Object.assign(state.posData!.salesSettings!.rules, more);

  test('counts a whole-order discount on what may be discounted, and on its charges where the outlet says so', () => {
    setTicket([line(2, { quantity: 10 }), line(3)], { manual_discount_percent: 10 });
    // 5% service and the tax on both, from what is left after the discount
    assert.deepEqual(totals(), [130_000, 10_000, 6_000 + 12_600, 138_600]);
    rules({ tax_before_discount: true });
    const chargesOfDiscounted = 100_000 * 0.155;
    assert.deepEqual(totals(), [130_000, 10_000 + chargesOfDiscounted / 10, 130_000 * 0.155, 138_600]);
    rules({ discount_all_enabled: false });
    assert.equal(totals()[1], 0);
    state.posData!.fees[0]!.delete_time = 1;
    assert.equal(totals()[2], 13_000, 'only the tax is left');
    setTicket([line(3)], { manual_discount_percent: 10 });
    assert.deepEqual([totals()[1], cartHasDiscountableItems(state.posData!)], [0, false]);
  });

  test('takes off new lines what is off the whole bill that they go to', () => {
    setTicket([line(2, { quantity: 10 })], { manual_discount_percent: 10 });
    Object.assign(state, { order: { id: 31, manual_discount_percent: 20 }, editingOrderId: 31 });
    assert.equal(totals()[1], 28_000);
    setTicket([line(2, { quantity: 10 })]);
    assert.equal(totals()[1], 0);
  });

  test('rounds a bill once, with the lines that are added to it', () => {
    const rounding_rule = { calculation: 'round', unit: 1000 } as const;
    Object.assign(state.posData!.salesTypes[0]!, { rounding_enabled: 1, rounding_rule });
    const sales_type_id = state.posData!.salesTypes[0]!.id;
    setTicket([line(2)], { sales_type_id });
    // 10.000 with 5% service and 10% tax
    assert.equal(totals()[3], 12_000);
    const bill = { id: 31, rounding_adjustment: 450, grand_total: 12_000 };
    Object.assign(state, { order: bill, editingOrderId: 31 });
    const { total, roundingAdjustment } = clientCartTotals(state.posData!);
    assert.deepEqual([total, roundingAdjustment], [11_000, -550]);
    // A tip came on top of what was rounded.
    bill.grand_total = 12_650;
    setTicket([], { sales_type_id });
    Object.assign(state, { order: bill, editingOrderId: 31 });
    assert.equal(totals()[3], 0);
  });

  test('charges a bill once what is fixed, however often its guests order', () => {
    const { fees, tables } = state.posData!;
    fees.push({ id: 95, name: 'Live music', fee_type: 'other', calculation: 'fixed', value: 20_000, enabled: 1 });
    Object.assign(tables[0]!, { surcharge_enabled: 1, surcharge_calculation: 'fixed', surcharge_value: 50_000 });
    const charge = (fee_id: number | null, fee_type: FeeType, amount: number) =>
      ({ fee_id, fee_type, calculation: 'fixed', amount, item_bound: 0 }) as AppliedFee;
    const cases: [table_id: string, charged: AppliedFee[], fees: number][] = [
      ['', [], 2_000 + 4_200 + 20_000],
      ['', [charge(95, 'other', 20_000)], 2_000 + 4_200],
      // No more than the dishes cost, and taxed like them.
      ['4', [], 40_000 + 8_000],
      ['4', [charge(null, 'service', 30_000)], 20_000 + 6_000],
      ['4', [charge(null, 'service', 50_000)], 4_000],
    ];
    for (const [table_id, charged, expected] of cases) {
      setTicket([line(2, { quantity: 4 })], { table_id });
      const alone = clientCartTotals(state.posData!);
      Object.assign(state, { order: { id: 31, fees: charged }, editingOrderId: 31 });
      assert.deepEqual(totals(), [40_000, 0, expected, 40_000 + expected]);
      // The service knows the ticket, but not its bill.
      const data = { subtotal: 40_000, fee_total: alone.fees, tax_added_total: 0, grand_total: alone.total };
      state.cartPreview = { key: cartPricingKey(), data };
      assert.deepEqual(totals(), [40_000, 0, expected, 40_000 + expected]);
    }
  });

  test('charges dishes that bring a fixed fee, also where the bill has it already', () => {
    const box = { id: 95, name: 'Box', fee_type: 'other', calculation: 'fixed', value: 2_000, enabled: 1 } as const;
    state.posData!.fees.push(box);
    state.posData!.itemFees.data.push({ fee_id: 95, item_id: 2 });
    for (const [amount, item_bound] of [
      [2_000, 0],
      [6_000, 1],
    ] as const) {
      setTicket([line(2, { quantity: 4 })]);
      const charged = { fee_id: 95, fee_type: 'other', calculation: 'fixed', amount, item_bound } as AppliedFee;
      Object.assign(state, { order: { id: 31, fees: [charged] }, editingOrderId: 31 });
      assert.equal(totals()[2], 2_000 + 4_200 + 4 * 2_000);
    }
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
          repriceCart();
          const benefit = memberCardBenefit();
          const { cartMeta: meta, posData: data } = state;
          const { grand_total } = quoteOrder({ lines: localPricingLines(), data: data!, meta, benefit });
          const difference = Math.abs(totals()[3]! - grand_total);
          assert.ok(difference < 0.05, `${member_id} ${manual_discount_percent}: ${totals()[3]} for ${grand_total}`);
        }
  });

  test('takes the service’s price for just this ticket', () => {
    setTicket([line(2)]);
    const own = totals();
    const data = { subtotal: 10_000, discount_total: 1_000, fee_total: 500, tax_total: 900, grand_total: 10_400 };
    state.cartPreview = { key: cartPricingKey(), data };
    assert.deepEqual(totals(), [10_000, 1_000, 1_400, 10_400]);
    state.cartPreview.data = { ...data, tax_included: 1 };
    assert.equal(totals()[2], 500);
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
      let answer = () => quote;
      connectAllBut({ offline: { localFirstEnabled: () => hasDatabase } });
      globalThis.KuvoLocalPricing = { quote: () => answer(), money };
      state.offlineMode.active = !hasDatabase;
      t.after(() => {
        Reflect.deleteProperty(globalThis, 'KuvoLocalPricing');
        state.offlineMode.active = false;
      });
      setTicket([line(2)]);
      assert.equal(clientCartTotals(state.posData!).quote, quote);
      answer = () => {
        throw failure;
      };
      assert.deepEqual([totals()[3], state.offlineMode.pricingError], [11_550, failure]);
    });
});
