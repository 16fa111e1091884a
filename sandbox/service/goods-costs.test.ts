/*
 * Runs purchases, sales, losses and withdrawals through the service of one demo business and
 * checks what goods cost in the rows, in the reports and in the shared code. The tests share that
 * business and must run in order: the second looks up the Bread, Juice and Bottle that the first
 * has made. Most steps go through ask as requests, while some options and variants are put
 * straight into records. Reports still hold what earlier tests booked, so the later tests compare
 * figures before and after.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { PosData } from '../../src/shared/records';
import { stockCost, unitCost } from '../../src/shared/stock/goods-cost';
import { useNewBusiness } from '../../tools/testing/demo-service';
import { costOf } from './goods-costs';
import type { Fields } from './store/records';

describe('two days of a bakery, as its own book has them', () => {
  const business = useNewBusiness();
  const { ask } = business;
  // Takes data out of the reply first, so that a failed creation prints the rest of the reply as
  // its message.
  const made = async (kind: string, fields: object): Promise<number> => {
    const { data, ...reply } = await ask(`POST /api/resources/${kind}`, { store_id: 1, ...fields });
    assert.equal(reply.status, 201, JSON.stringify(reply));
    return data.id;
  };
  // The highest id is the row made last, so this has to be read right after the request that made
  // it, before another of its kind follows.
  const newest = (kind: string) => business.service.records.list(kind, { sort: '-id' })[0]!.id;
  const row = (kind: string, id: number) => business.service.records.get(kind, id) as Fields;

  test('what a thing costs follows what was paid for its ingredients, and a sale keeps the cost of its moment', async () => {
    const gram = await made('units', { name: 'Gram', symbol: 'g', unit_type: 'weight' });
    const ingredient = (name: string, cost_per_unit: number, initial_quantity: number) =>
      ask('POST /api/ingredient-workspace/ingredients', {
        ...{ store_id: 1, name, unit_id: gram, cost_per_unit, initial_quantity },
        ...{ low_stock_threshold: 0, inventory_warning_enabled: true },
      }).then(({ data }) => data.id as number);
    const [flour, butter] = [await ingredient('Flour', 12.5, 1000), await ingredient('Butter', 80, 500)];
    const bread = await made('items', { name: 'Bread', sell_price: 20_000 });
    const { records } = business.service;
    const [small, large] = ['Small', 'Large'].map(
      name => records.create('options', { name, item_id: bread, store_id: 1, general_price: 20_000 }).id,
    ) as [number, number];
    const of = (...amounts: [number, number][]) =>
      amounts.map(([ingredient_id, quantity]) => ({ ingredient_id, quantity }));
    // A group stands in for the base instead of adding to it: a small bread takes 250 g of flour
    // and no butter, not 310 g and 30 g.
    const recipe = {
      base: of([flour, 60], [butter, 30]),
      groups: [
        { choice_kind: 'option', choice_id: small, ingredients: of([flour, 250]) },
        { choice_kind: 'option', choice_id: large, ingredients: of([flour, 500], [butter, 20]) },
      ],
    };
    assert.equal((await ask(`PUT /api/ingredient-workspace/recipes/${bread}`, recipe)).status, 200);

    // Sells one piece and pays all that is outstanding, since the cost is read from the completed
    // order that the payment returns.
    const sell = async (item_id: number, option_id: number | null = null, variant_ids: number[] = []) => {
      const lines = [{ item_id, option_id, variant_ids, quantity: 1, toppings: [] }];
      const { data: order } = await ask('POST /api/orders', { store_id: 1, channel: 'dine_in', lines });
      const payment = { method_key: 'cash', amount: order.outstanding };
      const { data } = await ask(`POST /api/orders/${order.id}/payments`, payment);
      assert.equal(data.status, 'completed');
      return data.cogs_total as number;
    };
    // That is 750 for flour and 2400 for butter, 3150 in all. The finance report below must still
    // count this sale at 3150 after flour has become dearer.
    assert.equal(await sell(bread), 60 * 12.5 + 30 * 80);

    // 940 g are left at Rp12,5; as many come for Rp30.
    const delivery = { store_id: 1, status: 'posted', document_time: Date.now(), notes: '' };
    await ask('POST /api/ingredient-workspace/documents', {
      ...delivery,
      ingredient_reason: 'purchase',
      lines: [{ ingredient_id: flour, quantity: 940, unit_cost: 30 }],
    });
    const bought = newest('ingredient-documents');
    // Equal amounts at 12.5 and 30 meet in the middle: (940 × 12.5 + 940 × 30) / 1880 = 21.25.
    assert.equal(row('ingredients', flour)['cost_per_unit'], 21.25);
    // Plain bread now costs 3675, a small one 5312.5 and a large one 12,225.
    const costs = [60 * 21.25 + 30 * 80, 250 * 21.25, 500 * 21.25 + 20 * 80];
    assert.equal(row('items', bread)['cogs_per_unit'], costs[0], 'lists and registers read it there');
    assert.equal(row('options', large)['cogs_per_unit'], costs[2]);
    assert.deepEqual([await sell(bread), await sell(bread, small), await sell(bread, large)], costs);

    // Nuts are sold by 100 g and counted in grams.
    const nuts = await made('items', {
      ...{ name: 'Nuts', sell_price: 25_000, cost_price: 15_000, is_weighing_item: true, stock_tracking_enabled: true },
      ...{ selling_unit: 'g', stock_unit: 'g', quantity_multiplier: 100 },
    });
    const goods = (movement_type: string, stock_reason: string, quantity: number, unit_cost: number) =>
      ask('POST /api/item-stock/documents', {
        ...{ ...delivery, movement_type, stock_reason },
        lines: [{ item_id: nuts, option_id: null, variant_id: null, quantity, unit_cost }],
      });
    // The cost price of 15,000 is for 100 g, but stock is booked by the gram, so stockCost has to
    // give 150. A sale of one then takes 100 g and costs 15,000 again.
    await goods('in', 'purchase', 1000, stockCost(row('items', nuts)));
    assert.equal(await sell(nuts), 15_000);
    await goods('opname', 'loss', 100, stockCost(row('items', nuts)));

    // A bottle has a cost of its own.
    const juice = await made('items', { name: 'Juice', sell_price: 12_000, cost_price: 4000 });
    const bottle = records.create('variants', { name: 'Bottle', item_id: juice, store_id: 1, cost_price: 14_000 }).id;
    assert.deepEqual([await sell(juice), await sell(juice, null, [bottle])], [4000, 14_000]);

    // The report's day runs seven hours ahead of UTC. At 18:00 UTC it is already tomorrow there,
    // and the plain UTC date would ask for the wrong day.
    const today = new Date(Date.now() + 7 * 3_600_000).toISOString().slice(0, 10);
    const { data } = await ask(`GET /api/reports/finance?store_id=1&period=daily&anchor=${today}`);
    // The 1880 g are what was there after the first sale and the delivery, so just the three later
    // breads are taken off, which leaves 1070 g.
    const flourLeft = 1880 - 60 - 250 - 500;
    const butterLeft = 500 - 30 - 30 - 20;
    // Of 1000 g of nuts, 100 were sold and 100 lost, so 800 g at 150 remain.
    assert.equal(data.position.inventory_value, flourLeft * 21.25 + butterLeft * 80 + 800 * 150);
    // The 18,000 are the juice at 4000 and its bottle at 14,000. The lost nuts aren't in this sum:
    // a loss is no cost of goods sold.
    assert.equal(data.statement.cogs, 3150 + costs[0]! + costs[1]! + costs[2]! + 15_000 + 18_000);
    const day = `store_id=1&from=${today}T00:00&to=${today}T23:59`;
    const { data: used } = await ask(`GET /api/reports/workspace/materials/ingredients?${day}`);
    assert.deepEqual(
      used.rows.map((line: Fields) => [line['name'], line['quantity']]),
      [
        ['Flour', 60 + 60 + 250 + 500],
        ['Butter', 30 + 30 + 20],
      ],
    );

    // Taken back, the delivery has never been.
    await ask(`POST /api/ingredient-workspace/documents/${bought}/withdraw`, {});
    // The cost falls from 21.25 back to the opening 12.5, although flour was sold after the
    // delivery.
    assert.equal(row('ingredients', flour)['cost_per_unit'], 12.5);
  });

  test('a register without a network counts the same, whichever of several costs holds', async () => {
    const { records } = business.service;
    const [bread, juice] = ['Bread', 'Juice'].map(name => records.first('items', { where: { name } })!.id);
    // Bread has its cost from a recipe, and this variant brings a cost of its own. That gives the
    // case where two costs compete for one line.
    const sliced = records.create('variants', { item_id: bread, store_id: 1, name: 'Sliced', cost_price: 500 }).id;
    const bottle = records.first('variants', { where: { name: 'Bottle' } })!.id;
    const rows = (type: string) => records.list(type, { store: 1 });
    const data = { items: rows('items'), options: rows('options'), variants: rows('variants') } as unknown as PosData;
    const sold = [
      { item_id: bread! },
      { item_id: bread!, variant_ids: [sliced] },
      { item_id: juice! },
      { item_id: juice!, variant_ids: [bottle] },
    ];
    // The expected value is the service's own answer, not a fixed figure: a register has to reach
    // the same cost from its rows alone.
    for (const choice of sold) {
      const line = { option_id: null, variant_ids: [], ...choice };
      assert.equal(
        unitCost({ ...line, combo_items: [] }, data),
        costOf(business.service, line),
        JSON.stringify(choice),
      );
    }
  });

  test('a delivery that is taken back has never been, whatever was sold or came since', async () => {
    const juice = await made('items', { name: 'Juice', sell_price: 12_000, cost_price: 4000 });
    // Bought goods carry their cost in cost_price, which a purchase moves, unlike the
    // cogs_per_unit that a recipe sets on bread.
    const cost = () => row('items', juice)['cost_price'];
    const documents = '/api/item-stock/documents';
    const move = async (movement_type: string, stock_reason: string, quantity: number, unit_cost: number) => {
      const document = { store_id: 1, status: 'posted', document_time: Date.now(), movement_type, stock_reason };
      const lines = [{ item_id: juice, option_id: null, variant_id: null, quantity, unit_cost }];
      await ask(`POST ${documents}`, { ...document, notes: '', lines });
      return newest('item-documents');
    };
    const takeBack = (id: number) => ask(`POST ${documents}/${id}/withdraw`, {});

    const mistyped = await move('in', 'purchase', 10, 40_000);
    assert.equal(cost(), 40_000);
    await takeBack(mistyped);
    // No purchase is left to reckon from, so the cost from before the first one returns.
    assert.equal(cost(), 4000, 'with nothing left');

    const again = await move('in', 'purchase', 10, 40_000);
    // Five of the ten are lost, so the next ten at 5000 meet five at 40,000: (200,000 + 50,000) /
    // 15 = 16,666.67.
    await move('opname', 'loss', 5, 40_000);
    const right = await move('in', 'purchase', 10, 5000);
    assert.equal(cost(), 16_666.67);
    // Without the dear delivery, the one at 5000 sets the cost alone, even though the loss was
    // booked between the two.
    await takeBack(again);
    assert.equal(cost(), 5000);
    await takeBack(right);
    assert.equal(cost(), 4000);

    const dear = await move('in', 'purchase', 20, 6000);
    // The typed 5500 is newer than the purchase at 6000, so the withdrawal must not bring an older
    // cost back over it.
    await ask(`PATCH /api/resources/items/${juice}`, { cost_price: 5500 });
    await takeBack(dear);
    assert.equal(cost(), 5500, 'what somebody typed since stays');
  });

  test('cheese that is bought by the ons and sold by the gram costs and takes as much', async () => {
    const weighed = { is_weighing_item: true, selling_unit: 'g', stock_tracking_enabled: true, stock_unit: 'ons' };
    const books = async () => {
      const { data } = await ask('GET /api/reports/finance?store_id=1&period=daily');
      return [data.position.inventory_value, data.statement.cogs];
    };
    // An ons is 100 g, so each pair gives the grams in one sold unit and the ons that it takes
    // from stock: 250 g take 2.5.
    for (const [quantity_multiplier, taken] of [
      [1, 0.01],
      [100, 1],
      [250, 2.5],
    ] as const) {
      const cheese = await made('items', { ...weighed, name: 'Cheese', sell_price: 90_000, quantity_multiplier });
      // Read before the purchase, because stock and sales of earlier tests and rounds are in these
      // figures too.
      const [value, cogs] = await books();
      const document = { store_id: 1, status: 'posted', document_time: Date.now(), notes: '' };
      const lines = [{ item_id: cheese, option_id: null, variant_id: null, quantity: 40, unit_cost: 15_000 }];
      const purchase = { ...document, movement_type: 'in', stock_reason: 'purchase', lines };
      assert.equal((await ask('POST /api/item-stock/documents', purchase)).status, 201);
      const { data: order } = await ask('POST /api/orders', {
        ...{ store_id: 1, channel: 'dine_in' },
        lines: [{ item_id: cheese, option_id: null, variant_ids: [], quantity: 3, toppings: [] }],
      });
      await ask(`POST /api/orders/${order.id}/payments`, { method_key: 'cash', amount: order.outstanding });
      assert.equal(row('items', cheese)['stock_quantity'], 40 - 3 * taken);
      // The purchase price is for an ons. At 100 g a unit, three units take 3 ons and cost 45,000,
      // so the stock value rises by 600,000 - 45,000 = 555,000.
      const sold = 3 * taken * 15_000;
      assert.deepEqual(await books(), [value + 40 * 15_000 - sold, cogs + sold]);
    }
  });

  test('a loss counts at the cost of its own line, whatever else has the same id', async () => {
    const plate = await made('items', { name: 'Plate', sell_price: 9000 });
    const shirt = await made('items', { name: 'Shirt', sell_price: 90_000 });
    const { records } = business.service;
    // Options count their ids apart from items. Making as many options as the plate's id is high
    // brings their ids up to that number.
    const sizes = Array.from({ length: plate }, () => records.create('options', { item_id: shirt, store_id: 1 }).id);
    // If no option had the plate's id, the test would pass without trying the clash at all.
    assert.ok(sizes.includes(plate));
    const lost = async () => (await ask('GET /api/dashboard?store_id=1&through_now=1')).data.metrics.profit_loss_cost;
    const before = await lost();
    const line = { variant_id: null, quantity: 1 };
    const lines = [
      { ...line, item_id: plate, option_id: null, unit_cost: 1000 },
      { ...line, item_id: shirt, option_id: plate, unit_cost: 50_000 },
    ];
    const document = { movement_type: 'opname', stock_reason: 'loss', document_time: Date.now(), notes: '', lines };
    await ask('POST /api/item-stock/documents', { ...document, store_id: 1, status: 'posted' });
    // The lines count 1000 and 50,000. Had one cost been taken for both because of the shared
    // number, the sum would be 2000 or 100,000.
    assert.equal((await lost()) - before, 51_000);
  });
});
