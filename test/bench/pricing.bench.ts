/*
 * Times the calculation of a large ticket without drawing anything: the checkout charges with
 * their discounts and rounding, and the device's own quote. The lines, fees, discounts and order
 * are built once here as plain data, because they are copied into the page when it evaluates. The
 * sign-in page is enough, as the benchmark needs just the two global pricing objects. Prices,
 * quantities and flags follow from the index, so each run prices the same ticket.
 */
import type { ChargeFee, LocalPricingRequest, Promotion } from '../../src/shared/records';
import { type Measure, milliseconds } from './measurement';

const lines = Array.from({ length: 100 }, (_line, index) => ({
  item_id: index,
  amount: 18_000 + index * 250.5,
  discount: index % 3 ? 0 : 1_500,
  quantity: 1 + (index % 4),
  taxable: index % 9 !== 0,
}));

/**
 * Six percentages from 2.5 to 7.5 and two fixed fees of 2,000. Every second fee names the first 40
 * items, the others name none.
 */
const fees = Array.from(
  { length: 8 },
  (_fee, index): ChargeFee => ({
    id: index + 1,
    name: `Fee ${index}`,
    fee_type: (['tax', 'service', 'other', 'tip'] as const)[index % 4]!,
    calculation: index < 6 ? 'percentage' : 'fixed',
    value: index < 6 ? 2.5 + index : 2_000,
    is_global: true,
    item_ids: index % 2 ? lines.slice(0, 40).map(line => line.item_id) : [],
  }),
);

const discounts = Array.from({ length: 5 }, (_discount, index) => ({
  percent: 5 + index,
  item_amount: 40_000 + index,
  eligible_indexes: lines.map((_line, line) => line).filter(line => line % (index + 1) === 0),
}));

/** On a menu of 10,000 items that all carry a fee, with promotions for every kind of plan. */
const order: LocalPricingRequest = {
  lines: lines.map(({ item_id, amount, quantity }) => {
    // The amount of a line above serves as the price of one piece here, so the totals of the two
    // calculations aren't comparable.
    const line = { item_id, item_name: 'Item', unit_price: amount, quantity, topping_total: 0 };
    return { ...line, is_non_discounted: item_id % 9 === 0, tax_mode: 'store' };
  }),
  data: {
    fees,
    itemFees: { data: Array.from({ length: 10_000 }, (_row, item_id) => ({ fee_id: 1 + (item_id % 8), item_id })) },
    salesSettings: { rules: { tax_before_discount: true, discount_all_enabled: true } },
    offlineViews: {
      promotions: (['buy_x_get_y', 'nth_item_percentage', 'item_percentage', 'minimum_purchase'] as const).map(
        (marketing_plan, index) =>
          ({
            id: index + 1,
            name: marketing_plan,
            marketing_plan,
            value: 10,
            discount_type: 'percentage',
            enabled: 1,
            auto_apply: 1,
            applies_outlet: 1,
            stackable: 1,
            allow_other_discounts: 1,
            scope: 'item',
            item_selection: 'selected',
            item_ids: lines.map(line => line.item_id),
            buy_quantity: 2,
            free_quantity: 1,
            nth_quantity: 2,
          }) as Partial<Promotion> as Promotion,
      ),
    },
  },
  meta: { manual_discount_percent: 10 },
  benefit: { discount_type: 'percentage', discount_percent: 5 },
};

const measure: Measure = async ({ sandbox, slowPage }) => {
  const page = await slowPage();
  await page.goto(`${sandbox.browserUrl}/login`);
  await page.locator('#login-form').waitFor();
  const [first, rest] = await page.evaluate(
    ({ lines, fees, discounts }) => {
      const engine = globalThis.NalvoCheckoutCharges!;
      const subtotal = lines.reduce((sum, line) => sum + line.amount, 0);
      // Starts from the subtotal and takes off the line discounts: 3,039,975 less 34 times 1,500
      // is 2,988,975.
      const net = lines.reduce((sum, line) => sum - line.discount, subtotal);
      const rules = { tax_before_discount: true };
      /** Slowing stops the page now and then: only many runs together tell how long one takes. */
      const timeOf = (runs: number) => {
        const started = performance.now();
        for (let run = 0; run < runs; run++) {
          // The later two steps use the charges of this one, so the three are timed together as
          // one pricing.
          const charges = engine.calculate({ lines, fees, rules, subtotal, net });
          engine.afterChargeDiscounts({ lines, charges, discounts });
          engine.roundingAdjustment(net + charges.feeTotal, true, { calculation: 'floor', unit: 100 });
        }
        return (performance.now() - started) / runs;
      };
      // The single run has to come first, while the code is still cold; the mean of a thousand
      // follows.
      return [timeOf(1), timeOf(1_000)] as const;
    },
    { lines, fees, discounts },
  );
  // The mean of 100 quotes, with the slow first one among them.
  const quote = await page.evaluate(order => {
    const started = performance.now();
    for (let run = 0; run < 100; run++) globalThis.KuvoLocalPricing!.quote(order);
    return (performance.now() - started) / 100;
  }, order);
  const what = 'Price a ticket of 100 lines, 8 fees and 5 discounts';
  return [
    { what, figure: milliseconds(rest), target: '2 ms' },
    { what: 'The same for the first time', figure: milliseconds(first) },
    { what: "The device's own quote of 100 lines", figure: milliseconds(quote), target: '10 ms' },
  ];
};

export default measure;
