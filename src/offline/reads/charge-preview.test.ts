import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { defaultFeeUpdate } from '../../shared/prices/charges/default-fee-update';
import type { LocalPricingLine, Order, PosData, Promotion } from '../../shared/records';
import { quoteOrder } from '../quote/order-quote';
import { offlineCheckoutChargePreview } from './charge-preview';

describe('the charges of a placed bill, without the service', () => {
  const free = { marketing_plan: 'buy_x_get_y', buy_quantity: 2, free_quantity: 1 } as const;
  const third = { marketing_plan: 'nth_item_percentage', nth_quantity: 3, value: 50 } as const;
  const each = { marketing_plan: 'minimum_purchase', minimum_repeat: 1, minimum_spend: 20_000, value: 3000 } as const;
  const plans: [string, Partial<Promotion>][] = [
    ['free units', free],
    ['every third unit', third],
    ['each full threshold', { ...each, scope: 'order', discount_type: 'fixed' }],
    ['a share of everything', { value: 15 }],
  ];
  for (const [name, plan] of plans)
    test(`stay what they were when it was placed: ${name}`, () => {
      const running = { store_id: 1, enabled: 1, auto_apply: 1, applies_outlet: 1, allow_other_discounts: 1 } as const;
      const all = { scope: 'item', item_selection: 'all', discount_type: 'percentage', value: 0 } as const;
      const tax = { name: 'PB1', fee_type: 'tax', calculation: 'percentage', value: 10, enabled: 1, is_global: 1 };
      const data = {
        items: [
          { id: 1, tax_mode: 'store' },
          { id: 2, tax_mode: 'off' },
        ],
        fees: [{ id: 1, ...tax }],
        itemFees: { data: [] },
        salesSettings: { rules: {} },
        offlineViews: { promotions: [{ ...running, ...all, ...plan, id: 5, name }] },
      } as unknown as PosData;
      const lines = [
        { id: 1, item_id: 1, unit_price: 21_000, quantity: 2, tax_mode: 'store' },
        { id: 2, item_id: 2, unit_price: 10_000, quantity: 2, tax_mode: 'off' },
      ] as unknown as LocalPricingLine[];
      const placed = quoteOrder({ lines, data });
      assert.ok(placed.promotions.length);
      const bill = { ...placed, status: 'open', payments: [] } as unknown as Order;
      const withoutOffer = { ...data, offlineViews: { ...data.offlineViews, promotions: [] } };
      for (const known of [data, withoutOffer])
        assert.equal(defaultFeeUpdate(bill, offlineCheckoutChargePreview(bill, known)), null);
    });
});
