import type { ChargeFee } from '../../src/shared/records';
import { type Measure, milliseconds } from './measurement';

const lines = Array.from({ length: 100 }, (_line, index) => ({
  item_id: index,
  amount: 18_000 + index * 250.5,
  discount: index % 3 ? 0 : 1_500,
  quantity: 1 + (index % 4),
  taxable: index % 9 !== 0,
}));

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

const measure: Measure = async ({ sandbox, slowPage }) => {
  const page = await slowPage();
  await page.goto(`${sandbox.browserUrl}/login`);
  await page.locator('#login-form').waitFor();
  const [first, rest] = await page.evaluate(
    ({ lines, fees, discounts }) => {
      const engine = globalThis.NalvoCheckoutCharges!;
      const subtotal = lines.reduce((sum, line) => sum + line.amount, 0);
      const net = lines.reduce((sum, line) => sum - line.discount, subtotal);
      const rules = { tax_before_discount: true };
      /** Slowing stops the page now and then: only many runs together tell how long one takes. */
      const timeOf = (runs: number) => {
        const started = performance.now();
        for (let run = 0; run < runs; run++) {
          const charges = engine.calculate({ lines, fees, rules, subtotal, net });
          engine.afterChargeDiscounts({ lines, charges, discounts });
          engine.roundingAdjustment(net + charges.feeTotal, true, { calculation: 'floor', unit: 100 });
        }
        return (performance.now() - started) / runs;
      };
      return [timeOf(1), timeOf(1_000)] as const;
    },
    { lines, fees, discounts },
  );
  const what = 'Price a ticket of 100 lines, 8 fees and 5 discounts';
  return [
    { what, figure: milliseconds(rest), target: '2 ms' },
    { what: 'The same for the first time', figure: milliseconds(first) },
  ];
};

export default measure;
