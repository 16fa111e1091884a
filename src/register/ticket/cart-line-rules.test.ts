import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { saleUnitFields } from '../../shared/prices/sale-units';
import type { CartLine, Item, TimedSession } from '../../shared/records';
import { cartLineMeta, cartLineMinimum } from './cart-line-rules';
import { measuredQuantity, orderLineMeasureFromSnapshot, saleUnitHint } from './prices/line-measures';
import { line, useTicket } from './ticket.fixture';

describe('a line of the ticket', () => {
  useTicket();

  test('says what was chosen, and what is special about it', () => {
    const jelly = { topping_id: 61, name: 'Jelly', price: 3_000, quantity: 1 };
    const gift = { combo_id: 7, name: 'Paket', quantity: 1, unitPrice: 0, is_gift: true, priceOverride: 0 };
    const captions: [CartLine, string][] = [
      [line(2, { variantName: 'Large', toppings: [jelly, { ...jelly, name: 'Susu' }] }), 'Large · Jelly, Susu'],
      [line(1, { priceOverride: 0, kitchen_hold: true, is_takeaway: true }), 'Hold · Takeaway · This order only'],
      [{ ...gift, variantName: 'Teh, Nasi' }, 'Gift · Free · Combo · Teh, Nasi'],
      [
        { ...line(1), item_id: null, is_custom: true, custom_category_name: 'Bar', priceOverride: 5 },
        'Custom item · Bar',
      ],
      [line(5, { minimum: 1 }), 'Minimum 3'],
      [line(4, { quantity: 3 }), '750 g'],
      [{ ...line(4), item_id: 99, measureText: '2 kg' }, '2 kg'],
    ];
    for (const [one, caption] of captions) assert.equal(cartLineMeta(one), caption);
  });

  test('is sold from today’s minimum of the catalog on, else from its own', () => {
    const minimums = [
      line(5, { minimum: 1 }),
      line(1, { minimum: 4 }),
      line(1),
      { ...line(5), item_id: 99, minimum: 2 },
    ];
    assert.deepEqual(minimums.map(cartLineMinimum), [3, 4, 1, 2]);
  });

  test('of a measured or timed item says what the customer gets', () => {
    const items: [Partial<Item>, quantity: number, measure: string, hint: string][] = [
      [{ is_weighing_item: 1, selling_unit: 'g', quantity_multiplier: 250 }, 3, '750 g', '250 g per order unit'],
      [{ is_weighing_item: 1, quantity_multiplier: 0 }, 2, '2 g', '1 g per order unit'],
      [{ is_time_item: 1, is_weighing_item: 1, time_unit_minutes: 30 }, 2, '60 min', '30 min per order unit'],
      [{ quantity_multiplier: 5 }, 2, '', ''],
    ];
    for (const [item, quantity, measure, hint] of items) {
      assert.deepEqual([measuredQuantity(item, quantity), saleUnitHint(item)], [measure, hint]);
      assert.equal(orderLineMeasureFromSnapshot({ quantity, ...saleUnitFields(item) }), measure);
    }
    assert.equal(orderLineMeasureFromSnapshot({ quantity: 2 }), '');
    const timed_session = { charged_minutes: 67 } as TimedSession;
    const ended = { quantity: 2.233333, sale_unit: 'min', sale_unit_amount: 30, timed_session };
    assert.equal(orderLineMeasureFromSnapshot(ended), '67 min');
  });
});
