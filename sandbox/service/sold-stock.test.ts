/*
 * Checks from both ends how goods run out. The first test sells through the order route and reads
 * the refusals, over plain items, options, weighed goods, recipes and sale limits. The second
 * calls bookSale and countSale directly and looks in the change log for the device that a change
 * is put down to. Sales in the first test build on one another: refused ones must use nothing up,
 * while accepted ones lower what later lines can sell.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { DashboardData, OrderLine } from '../../src/shared/records';
import { useNewBusiness } from '../../tools/testing/demo-service';
import type { OrderRow } from './bills';
import { countSale } from './sale-limits';
import { bookSale } from './sold-stock';

describe('goods that an outlet sells only while it has them', () => {
  const business = useNewBusiness();

  test('a sale of more than there is says how much would do', async () => {
    const { ask } = business;
    const { records } = business.service;
    // Creates the record through the API and then sets the remaining fields straight on the stored
    // row, returning its id for the sales below.
    const made = async (kind: string, { name, ...fields }: { name: string; [field: string]: unknown }) => {
      const { data } = await ask(`POST /api/resources/${kind}`, { store_id: 1, sell_price: 10_000, name });
      return records.change(kind, records.get(kind, data.id)!, fields).id;
    };
    // Selling below zero is switched off for the outlet before the first sale, as the refusals
    // below are about stock that must not go negative.
    const profile = records.get('cashier-profiles', 1)!;
    records.change('cashier-profiles', profile, {
      behavior: { ...(profile['behavior'] as object), allow_negative_inventory: false },
    });
    const goods = { stock_tracking_enabled: true, stock_quantity: 7 };
    const clip = await made('items', { name: 'Clip', ...goods });
    const shirt = await made('items', { name: 'Shirt', option_selection_required: true });
    // Here the option is what gets counted, not the shirt, so the refusal has to name both: "Shirt
    // (L)".
    const large = records.create('options', { ...goods, name: 'L', item_id: shirt, store_id: 1 }).id;
    // One unit sold is 100 g. Four need 400 g of the 350 g in stock, and the message speaks of
    // grams, not of units.
    const nuts = await made('items', {
      ...{ name: 'Nuts', stock_tracking_enabled: true, stock_quantity: 350, is_weighing_item: true },
      ...{ selling_unit: 'g', stock_unit: 'Gram', quantity_multiplier: 100 },
    });
    // The same amount kept in kilograms: 0.35 kg has to be turned into 350 g before it is compared
    // and told. Three units take 300 g and leave the 50 g that the next refusal names.
    const rice = await made('items', {
      ...{ name: 'Rice', stock_tracking_enabled: true, stock_quantity: 0.35, is_weighing_item: true },
      ...{ selling_unit: 'g', stock_unit: 'kg', quantity_multiplier: 100 },
    });
    // Tracked, but with no quantity ever entered, which counts as having none.
    const uncounted = await made('items', { name: 'Stocked', stock_tracking_enabled: true });
    const free = await made('items', { name: 'Tea' });
    const cake = await made('items', { name: 'Cake', sale_quantity_limit: { remaining: 3 } });
    const latte = await made('items', { name: 'Latte' });
    // Enough for exactly three lattes at 0.1 each. In floating point 0.3 / 0.1 comes out just
    // under 3, so plain rounding down would wrongly say 2.
    const milk = records.create('ingredients', { name: 'Milk', store_id: 1, stock_quantity: 0.3 }).id;
    await ask(`PUT /api/ingredient-workspace/recipes/${latte}`, {
      base: [{ ingredient_id: milk, quantity: 0.1 }],
      groups: [],
    });

    // Places one order and returns the message if it is refused, or else the status, so that each
    // expectation fits on a line.
    const sell = async (...lines: [item_id: number, quantity: number, option_id?: number][]) => {
      const sold = lines.map(([item_id, quantity, option_id = null]) => ({ item_id, quantity, option_id }));
      const order = { store_id: 1, channel: 'dine_in', lines: sold.map(line => ({ ...line, toppings: [] })) };
      const { error, status } = await ask('POST /api/orders', order);
      return error?.message ?? status;
    };
    assert.equal(await sell([clip, 8]), 'Clip: only 7 left.');
    // 5 and 3 clips stand on separate lines, and only their sum of 8 exceeds the 7 in stock.
    assert.equal(await sell([clip, 5], [free, 90], [clip, 3]), 'Clip: only 7 left.');
    assert.equal(await sell([shirt, 8, large]), 'Shirt (L): only 7 left.');
    assert.equal(await sell([nuts, 4]), 'Nuts: only 350 g left.');
    assert.equal(await sell([rice, 4]), 'Rice: only 350 g left.');
    assert.equal(await sell([rice, 3]), 201);
    assert.equal(await sell([rice, 1]), 'Rice: only 50 g left.');
    assert.equal(await sell([cake, 4]), 'Cake: only 3 left.');
    assert.equal(await sell([latte, 4]), 'Latte: only 3 left.');
    assert.equal(await sell([uncounted, 1]), 'Stocked is sold out.');
    // Takes all 7 clips, which shows that the refused orders above used none, and the milk for
    // three lattes on three lines. From here on a clip is "sold out" instead of "only 0 left".
    assert.equal(await sell([clip, 7], [latte, 1], [latte, 1], [latte, 1]), 201);
    assert.equal(await sell([clip, 1]), 'Clip is sold out.');

    records.create('options', { name: 'S', item_id: shirt, store_id: 1, stock_tracking_enabled: true });
    const { low_stock } = (await ask('GET /api/dashboard?store_id=1')).data as DashboardData;
    assert.deepEqual(
      low_stock.map(({ name }) => name),
      ['Stocked', 'Shirt · S'],
      'what has run out is told without a threshold',
    );
  });

  test('the register that sells the last one hears of it', async () => {
    const { changes, records } = business.service;
    const { id, company_id } = records.create('items', {
      ...{ name: 'Mask', sell_price: 5000, store_id: 1, company_id: records.get('stores', 1)!.company_id! },
      ...{ stock_tracking_enabled: true, stock_quantity: 2 },
    });
    const tellers: (string | null)[] = [];
    for (const sale of [1, 2]) {
      const order = { store_id: 1, company_id, status: 'completed', lines: [{ item_id: id, quantity: 1 }] };
      // Taken anew before each sale, so that the log afterwards yields the change of that sale
      // alone.
      const before = changes.revision({ company: company_id!, store: 1, types: ['items'] });
      changes.by({ user_id: 1, device_id: 'till' }, () =>
        bookSale(business.service, null, { ...order, id: 9000 + sale } as unknown as OrderRow),
      );
      const [told] = changes.after(before, { company: company_id!, store: 1, types: ['items'] });
      tellers.push(told!.device_id);
    }
    // The first sale leaves one mask and is put down to the till that made it. The second leaves
    // none and carries no device, so the till does not take it for its own change and hears of it
    // too.
    assert.deepEqual(tellers, ['till', null]);

    const cake = records.create('items', { name: 'Cake', store_id: 1, sale_quantity_limit: { remaining: 3 } });
    // Read after the cake was created, to keep its creation out of what follows.
    const seen = changes.revision({ company: company_id!, store: 1, types: ['items'] });
    changes.by({ user_id: 1, device_id: 'till' }, () =>
      countSale(business.service, 1, [{ item_id: cake.id, quantity: 1 }] as OrderLine[]),
    );
    const [counted] = changes.after(seen, { company: company_id!, store: 1, types: ['items'] });
    // With a sale limit this holds from the first sale on: 2 of 3 cakes remain, and the change
    // already carries no device.
    assert.equal(counted?.device_id, null, 'how many are left');
  });
});
