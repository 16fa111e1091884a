/*
 * Drives a demo business through its API to check that a promotion without a store, made with the
 * items or options of one outlet, also works in another that has its own rows for the same dishes.
 * Both tests add a second store, put dishes in each, and then read the promotion as that store
 * sees it or place an order there. They share the owner, while each creates its own store and
 * promotion.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Promotion } from '../../src/shared/records';
import { useNewBusiness } from '../../tools/testing/demo-service';

describe('an offer for all outlets', () => {
  const owner = useNewBusiness();

  test('holds for the same dishes in each, and loses none when another office changes it', async () => {
    const make = async (type: string, fields: object) =>
      (await owner.ask(`POST /api/resources/${type}`, fields)).data.id;
    const second = await make('stores', { name: 'Makassar', timezone: 'Asia/Makassar' });
    const dish = (store_id: number, name: string, sku: string) =>
      make('items', { store_id, name, sku, sell_price: 10_000, tax_mode: 'off' });
    const first = [await dish(1, 'Es Teh', 'TEH'), await dish(1, 'Bakso', 'BKS-1'), await dish(1, 'Soto', 'SOTO')];
    // Each pair matches in another way: the tea by its code TEH although the names differ, the
    // Bakso by name because the codes differ. The Soto has no counterpart here.
    const there = [await dish(second, 'Es Teh Manis', 'TEH'), await dish(second, 'Bakso', 'BKS-2')];

    const terms = { scope: 'item', marketing_plan: 'item_percentage', discount_type: 'percentage', value: 50 };
    const where = { applies_outlet: true, applies_delivery: true, enabled: true, auto_apply: true };
    const offer = { ...terms, ...where, name: 'Separuh', store_id: null, item_selection: 'selected', item_ids: first };
    const { data: made } = await owner.ask('POST /api/promotions', offer);
    const itemsAt = async (store: number) => {
      const { data } = await owner.ask(`GET /api/promotions?store_id=${store}`);
      return (data as Promotion[])[0]!.item_ids;
    };
    // An id without a counterpart stays as it is, so the first outlet's Soto stands last, in the
    // order of the offer.
    assert.deepEqual(await itemsAt(second), [...there, first[2]]);
    const lines = [{ item_id: there[0], quantity: 1 }];
    const order = { store_id: second, channel: 'dine_in', lines };
    // Half of 10,000, and without tax nothing is added.
    assert.equal((await owner.ask('POST /api/orders', order)).data.grand_total, 5000);

    await owner.ask('POST /auth/select-outlet', { store_id: second });
    // This edit leaves out the Bakso, which the second outlet does sell, so it goes from the
    // offer. The Soto is not that outlet's to drop and has to survive.
    await owner.ask(`PATCH /api/promotions/${made.id}`, { item_ids: [there[0]] });
    assert.deepEqual(await itemsAt(1), [first[0], first[2]], 'the soto is sold in one outlet only');
  });

  test('holds for the same size in each', async () => {
    const make = async (type: string, fields: object) =>
      (await owner.ask(`POST /api/resources/${type}`, fields)).data.id;
    const second = await make('stores', { name: 'Manado', timezone: 'Asia/Makassar' });
    const sizeAt = async (store_id: number) => {
      const item = { store_id, name: 'Latte', sku: 'LAT', sell_price: 30_000, tax_mode: 'off' };
      const item_id = await make('items', item);
      // Each outlet gets its own option row, so the two sizes share only their name and the code
      // of their item.
      return { item_id, option_id: await make('options', { item_id, name: 'Besar', general_price: 40_000 }) };
    };
    const [here, there] = [await sizeAt(1), await sizeAt(second)];
    const terms = { scope: 'item', marketing_plan: 'item_percentage', discount_type: 'percentage', value: 50 };
    const where = { applies_outlet: true, applies_delivery: true, enabled: true, auto_apply: true, store_id: null };
    const chosen = { item_selection: 'selected', item_ids: [], option_ids: [here.option_id] };
    await owner.ask('POST /api/promotions', { ...terms, ...where, ...chosen, name: 'Besar separuh' });
    const order = { store_id: second, channel: 'dine_in', lines: [{ ...there, quantity: 1 }] };
    // The offer names just the first outlet's option. Half of the size's 40,000 shows that it was
    // found here too; half of the item's own price would be 15,000.
    assert.equal((await owner.ask('POST /api/orders', order)).data.grand_total, 20_000);
  });
});
