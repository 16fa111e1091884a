/*
 * Checks the rules of the combo model without any page: what a new combo starts with, how far
 * picks can go, what they cost, and how saved lines are read back. The tests share one fixture
 * combo and make their own model from it, changing copies of the combo or catalog where they need
 * another case. `componentsForLine` is tested along with it, since it lists the components of a
 * saved line by the same rules.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ComboSelection, Option, PosData } from '../../../shared/records';
import { createModel } from './combo-model';
import { componentsForLine } from './line-components';
import { catalog, lunch, rows } from './lunch-combo.fixture';

/**
 * Pairs of component id and picks, in the order of the map, so comparisons with it also check the
 * order of picking.
 */
const picks = (model: ReturnType<typeof createModel>) =>
  [...model.selected].map(([id, { quantity }]) => [id, quantity]);

test('a new combo holds what is always included, with everything that its items need', () => {
  const model = createModel(lunch, catalog);
  assert.deepEqual(model.payload(), [
    { combo_item_id: 1, quantity: 1, variant_ids: [], option_id: 51, toppings: [], notes: '' },
  ]);
  assert.deepEqual(
    model.groups.map(({ name, minimum, required, items }) => [name, minimum, required, items.length]),
    [
      ['Main', 2, 2, 2],
      ['Snack', 0, 2, 1],
      ['Sauce', 1, 3, 1],
    ],
  );
  // Main asks for two picks and has none yet.
  assert.equal(model.valid(), false);
  // With the tea alone there are no groups to fill, so the combo is complete at once. Without any
  // components it isn't, though no group complains there either.
  assert.equal(createModel({ ...lunch, items: [rows.tea] }, catalog).valid(), true);
  assert.equal(createModel({ ...lunch, items: [] }, catalog).valid(), false);
});

test('a component comes in a size that is left', () => {
  const bottle = (id: number, stock_quantity: number) =>
    ({ id, item_id: 10, name: `${id}`, general_price: 1, stock_tracking_enabled: 1, stock_quantity }) as Option;
  // Bottle 1 has no stock. It is still taken as the first size where stock may go below zero;
  // otherwise bottle 2 is.
  const sizeIn = (allow_negative_inventory: boolean) => {
    const cashierProfile = { behavior: { allow_negative_inventory } } as PosData['cashierProfile'];
    const model = createModel(lunch, { ...catalog, cashierProfile, options: [bottle(1, 0), bottle(2, 12)] });
    return model.selected.get(1)!.option_id;
  };
  assert.deepEqual([sizeIn(true), sizeIn(false)], [1, 2]);
});

test('choices stay within the bounds of their group', () => {
  const model = createModel(lunch, catalog);
  // Main holds two picks in all, whichever component they are of: after two of rice, a third is
  // refused and so are the noodles.
  assert.deepEqual([model.add(2), model.add(2), model.add(2), model.add(3)], [true, true, false, false]);
  assert.equal(model.valid(), false, 'a sauce is missing');
  assert.deepEqual([model.add(5), model.valid()], [true, true]);
  // Sauce takes up to 3. The last three rows fail for other reasons: NaN is no whole number, 4 was
  // not picked, and 1 is fixed.
  for (const [id, quantity, allowed] of [
    [5, 3, true],
    [5, 4, false],
    [5, 1.5, false],
    [5, 0, false],
    [5, Number.NaN, false],
    [4, 1, false],
    [1, 1, false],
  ] as const)
    assert.equal(model.setQuantity(id, quantity), allowed, `${id} × ${quantity}`);
  assert.deepEqual(picks(model), [
    [1, 1],
    [2, 2],
    [5, 3],
  ]);
  assert.deepEqual(
    [model.add(1), model.add(99), model.remove(1), model.remove(4), model.remove(2)],
    [false, false, false, false, true],
  );
  model.clear();
  assert.deepEqual(picks(model), [[1, 1]]);
});

test('additions are charged for every unit, but never the variant that the combo comes with', () => {
  const model = createModel(lunch, catalog);
  model.add(2);
  model.add(2);
  const rice = model.selected.get(2)!;
  assert.deepEqual(rice.toppings, [{ topping_id: 41, quantity: 1 }], 'a required topping');
  // Two picks of rice, each with a surcharge of 1,000 and two units whose topping costs 3,000: 2 ×
  // 7,000 = 14,000.
  assert.equal(model.delta(), 2 * (1_000 + 2 * 3_000));

  model.clear();
  model.add(3);
  assert.deepEqual(model.selected.get(3)!.variant_ids, [32, 34], 'its own size, and the first spice');
  assert.equal(model.delta(), 500);
});

test('a saved line keeps its choices, gains what is missing and loses what the combo no longer has', () => {
  const saved: ComboSelection[] = [
    { combo_item_id: 3, quantity: 2 },
    { combo_item_id: 77, quantity: 1 },
  ];
  // Component 77 is not in the combo and is dropped. The fixed tea was not saved, so it is added,
  // behind the saved noodles.
  const model = createModel(lunch, catalog, [{ ...saved[0]!, notes: 'pedas' }, saved[1]!]);
  assert.deepEqual(picks(model), [
    [3, 2],
    [1, 1],
  ]);
  assert.deepEqual([model.selected.get(3)!.notes, model.selected.get(3)!.variant_ids], ['pedas', [32, 34]]);

  const line = { combo_id: lunch.id, combo_selections: saved };
  assert.deepEqual(componentsForLine(line, catalog), [
    {
      combo_item_id: 3,
      item_id: 12,
      item_name: 'Mie',
      quantity: 2,
      option_id: null,
      variant_ids: [32, 34],
      option_name: '',
      variant_name: 'Mild · Large',
      toppings: [],
      notes: '',
    },
    {
      combo_item_id: 1,
      item_id: 10,
      item_name: 'Teh',
      quantity: 1,
      option_id: 51,
      variant_ids: [],
      option_name: 'default_sku_name',
      variant_name: '',
      toppings: [],
      notes: '',
    },
  ]);
  const placed = [{ item_name: 'Teh', quantity: 1 }];
  // The very same array comes back: items that the line already carries win over its selections.
  assert.equal(componentsForLine({ ...line, combo_items: placed }, catalog), placed);
  assert.deepEqual(componentsForLine({ combo_id: 404 }, catalog), []);
});
