/*
 * Changes the demo catalog through the office's routes or directly in the records, then checks
 * what guests and registers get to see and may order. The tests follow combos, stock, names,
 * toppings and deleted sizes. Several compare ids or names from before a change with those after
 * it, so they read the old values first. Orders that rest on an outdated menu must fail with
 * MENU_CHANGED, except for a sale made before the change.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { ComboItem, Item, ItemTopping, Option, PublicMenuReply, Variant } from '../../../../src/shared/records';
import { useDemoService } from '../../../../tools/testing/demo-service';
import type { Row } from '../../demo/demo-business';

describe('a menu that changes while somebody orders', () => {
  const demo = useDemoService();
  const { ask } = demo;
  // One line with nothing chosen. The fields of the given line come last and replace these
  // defaults, and more adds to the order itself.
  const order = (line: object, more: object = {}) => ({
    store_id: 1,
    channel: 'dine_in',
    lines: [{ quantity: 1, variant_ids: [], toppings: [], combo_selections: [], ...line }],
    ...more,
  });

  test('leaves the parts of a combo their names, and gives none of them again', async () => {
    const combo = demo.service.records.first('combos', { store: 1, where: { name: 'Paket Makan Siang' } })!;
    const parts = combo.items as ComboItem[];
    // Reads the parts back after saving, so the tests see what was stored and not what was sent.
    const save = async (items: object[]) => {
      await ask(`PATCH /api/resources/combos/${combo.id}`, { items });
      return (await ask(`GET /api/combos/${combo.id}/items`)).data as ComboItem[];
    };
    // From the name of a part to its id, to compare ids by dish and not by position.
    const named = (items: ComboItem[]) => new Map(items.map(({ id, item_name }) => [item_name, id]));
    const before = named(parts);
    // The office sends the parts as its form has them, without ids.
    const plain = parts.map(({ id, item_name, ...part }) => part);
    const rendang = parts.findIndex(({ item_name }) => item_name!.startsWith('Nasi Rendang'));
    // Kept with its old id, as a register would still have it on its screen.
    const gone = parts[rendang]!;

    // One part is missing and the rest are in reverse, so ids matched by position would come out
    // wrong.
    const less = await save(plain.filter((_, index) => index !== rendang).reverse());
    assert.ok(less.every(({ id, item_name }) => id === before.get(item_name)));
    // Chooses the removed part by its old id, as somebody would who opened the menu before the
    // change.
    const selection = { combo_item_id: gone.id, quantity: 1, variant_ids: [], option_id: null, toppings: [] };
    const asked = order({ combo_id: combo.id, combo_selections: [selection] });
    // The preview has to refuse as well, or a guest would learn of the change only when ordering.
    for (const path of ['/api/orders', '/api/orders/preview']) {
      const { status, error } = await ask(`POST ${path}`, asked);
      assert.deepEqual([status, error.code], [409, 'MENU_CHANGED']);
    }
    const again = await save(plain);
    // The dish is back in the combo, but under an id that none of the first parts had. An old
    // ticket therefore cannot mean it.
    assert.ok(!parts.some(({ id }) => id === named(again).get(gone.item_name)), 'it is another choice now');
  });

  test('offers guests no part of a combo that is out of stock', async () => {
    const { records } = demo.service;
    const profile = records.get('cashier-profiles', 1)!;
    // With negative stock allowed, an empty dish could still be sold, and the test would show
    // nothing. The rest of the behavior is kept.
    const behavior = { ...(profile['behavior'] as object), allow_negative_inventory: false };
    records.change('cashier-profiles', profile, { behavior });
    const { id, items } = records.first('combos', { store: 1, where: { name: 'Paket Makan Siang' } })!;
    const part = (items as ComboItem[]).find(({ item_name }) => item_name!.startsWith('Nasi Rendang'))!;
    const { public_id } = records.get('stores', 1)!;
    // Sets the stock of the dish and tells whether the guests' menu offers the part. The dish is
    // read anew on each call, because the calls build on each other. This menu comes as the whole
    // reply and not under data, hence the cast.
    const offered = async (stock_quantity: number, more: Partial<Item> = {}) => {
      const dish = records.get('items', part.item_id!)!;
      records.change('items', dish, { stock_tracking_enabled: true, stock_quantity, ...more });
      const menu = (await ask(`GET /api/public/store/${public_id}/menu`)) as unknown as PublicMenuReply;
      return menu.combos.find(combo => combo.id === id)!.items!.find(row => row.id === part.id)!.available;
    };
    assert.deepEqual([await offered(1), await offered(0)], [true, false]);
    // In sizes, it counts none itself.
    const size = { item_id: part.item_id!, name: 'Besar', general_price: 1, stock_tracking_enabled: true };
    // The dish itself will stand at 0 while this size has 3, so the part can only be available
    // through the size.
    const large = records.create('options', { ...size, stock_quantity: 3, company_id: 1, store_id: 1 });
    assert.equal(await offered(0, { option_selection_required: true }), true);
    records.change('options', large, { stock_quantity: 0 });
    // The other way round: 5 of the dish do not help when its only size here has none.
    assert.equal(await offered(5), false);
    // From here on the size, the dish and the behavior are put back for whatever reads the demo
    // afterwards.
    records.remove('options', large);
    await offered(0, { option_selection_required: false });
    records.change('cashier-profiles', records.get('cashier-profiles', 1)!, { behavior: profile['behavior'] });
  });

  test('calls a renamed dish and its sizes by their new names in every language', async () => {
    const { records } = demo.service;
    const variant = records.first<Variant & Row>('variants', { store: 1, where: { name_id: 'Normal sugar' } })!;
    const item = `/api/items/${variant.item_id}`;
    const variants = records.list('variants', { where: { item_id: variant.item_id } });
    // The whole list goes to the server, with one name changed and the others as they were.
    const typed = variants.map(({ id, name, general_price }) => ({
      ...{ id, general_price },
      name: id === variant.id ? 'Dingin sekali' : name,
    }));
    await ask(`PUT ${item}/variants`, { variants: typed });
    await ask(`PATCH /api/resources/items/${variant.item_id}`, { name: 'Kopi Busa', bilingual_name: '泡沫咖啡' });
    const { public_id } = records.get('stores', 1)!;
    // The same dish and variant in the menu of one language, found by their ids because the names
    // are what changes.
    const read = async (language: string) => {
      const menu = (await ask(
        `GET /api/public/store/${public_id}/menu?lang=${language}`,
      )) as unknown as PublicMenuReply;
      const dish = menu.items.find(({ id }) => id === variant.item_id)!;
      return [dish.name, dish.variants!.find(({ id }) => id === variant.id)!.name];
    };
    assert.deepEqual(await read('id'), ['Kopi Busa', 'Dingin sekali']);
    // English has no new name of its own, so it has to show the new one and not a translation of
    // the old.
    assert.deepEqual(await read('en'), ['Kopi Busa', 'Dingin sekali']);
    // The dish was given a Chinese name along with the new one, and that name wins here.
    assert.equal((await read('zh-CN'))[0], '泡沫咖啡');
  });

  test('keeps what a shared variant is called in Chinese when it is saved as it was', async () => {
    const { records } = demo.service;
    // Needs a variant that has a Chinese name, or there would be nothing to lose.
    const row = records.list('shared-variants', { store: 1 }).find(({ name_zh }) => name_zh)!;
    const address = `/api/variants/definitions/${row.id}`;
    // The time and the versions go back as they were read, so the save counts as made on the
    // current state.
    const { name, group_name, update_time, expected_versions } = (await ask(`GET ${address}`)).data;
    const typed = { name, group_name, bilingual_name: '', expected_update_time: update_time, expected_versions };
    const { status } = await ask(`PATCH ${address}`, typed);
    assert.deepEqual([status, records.get('shared-variants', row.id)!['name_zh']], [200, row['name_zh']]);
  });

  test('says today what a topping costs and is called, and offers none that is gone', async () => {
    const links = demo.service.records.list<Row & { topping_id: number; item_id: number }>('item-toppings', {
      store: 1,
    });
    const { topping_id, item_id } = links[0]!;
    // A second topping of the same dish: one is changed and the other deleted, and a single list
    // shows both effects.
    const other = links.find(link => link.item_id === item_id && link.topping_id !== topping_id)!;
    await ask(`PATCH /api/resources/toppings/${topping_id}`, { name: 'Extra double shot', price: 16_000 });
    await ask(`DELETE /api/resources/toppings/${other.topping_id}`);

    const { data } = await ask('GET /api/catalog/item-toppings?store_id=1');
    const offered = (data as ItemTopping[]).filter(topping => topping.item_id === item_id);
    const [first] = offered.filter(({ id }) => id === topping_id);
    // The link keeps its own limit of 3 while name and price come from the changed topping.
    assert.deepEqual([first!.name, first!.price, first!.max_quantity], ['Extra double shot', 16_000, 3]);
    assert.ok(!offered.some(({ id }) => id === other.topping_id));
    const store = demo.service.records.get('stores', 1)!;
    const menu = (await ask(`GET /api/public/store/${store.public_id}/menu`)) as unknown as PublicMenuReply;
    const dish = menu.items.find(({ id }) => id === item_id)!;
    // The guests' menu must agree with the catalog that registers read.
    assert.equal(dish.toppings!.find(({ id }) => id === topping_id)!.price, 16_000);
  });

  test('sells no size that was deleted, unless it was sold before that', async () => {
    const { records, now } = demo.service;
    // A size with a price above zero, so that the last comparison cannot pass by accident.
    const size = records.list<Option & Row>('options', { store: 1 }).find(row => row.general_price)!;
    const price = Number(size.general_price);
    const line = { item_id: size.item_id, option_id: size.id };
    // Taken before the removal, so that the sale lies on the earlier side of it.
    const soldAt = now() - 1;
    records.remove('options', size);
    // Without a time of its own the order counts as made now, when the size is gone.
    assert.equal((await ask('POST /api/orders', order(line))).error.code, 'MENU_CHANGED');
    // An order taken offline carries the moment of its sale, and it is sold with the price and the
    // name of that moment.
    const _offline = { device_id: crypto.randomUUID(), client_id: crypto.randomUUID(), captured_at: soldAt };
    const { data } = await ask('POST /api/orders', order(line, { _offline }));
    assert.deepEqual([data.lines[0].unit_price, data.lines[0].option_name], [price, size.name]);
  });
});
