/*
 * Sends real DELETE and PATCH requests to a service and then reads its records directly, so both
 * the reply and what is left in the store are checked. In the demo business, a table of cases
 * pairs each record type with a way to find a row that is in use and the words its refusal must
 * hold. In the new business, the test makes its own rows, deletes them and looks at the rows that
 * referred to them.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { useDemoService, useNewBusiness } from '../../../tools/testing/demo-service';

/**
 * With `value`, the answer is the id of the row that holds it; without, it is the id that the
 * first filled `field` names.
 */
type Found = (type: string, field: string, value?: unknown) => number;

/** What hangs on a record of each kind, and what is said to whoever wants to delete it. */
const REFUSED: Record<string, [hangs: string, id: (found: Found) => number, said: RegExp]> = {
  stores: ['sales', () => 2, /would lose the sales of this outlet. Make it inactive instead/],
  members: ['prepaid money', found => found('members', 'name', 'Bima Telaga'), /prepaid money .* inactive instead/],
  tables: ['an open bill', found => found('orders', 'table_ids'), /open bill at this table/],
  ingredients: ['recipes', found => found('item-recipes', 'ingredient_id'), /out of these recipes first: .*\w/],
  units: ['ingredients', found => found('ingredients', 'unit_id'), /Ingredients are measured in this unit/],
  'sales-types': ['orders', found => found('orders', 'sales_type_id'), /Turn it off instead/],
  roles: ['people', found => found('users', 'role_profile_id'), /People still have this role/],
  'member-cards': ['members', found => found('members', 'member_cards'), /Make it inactive instead/],
};

describe('deleting in a business at work', () => {
  const demo = useDemoService();
  test('what would take money, history or a bill along stays, and says what serves instead', async () => {
    const { records } = demo.service;
    // An order with `table_ids` [7, 8] gives 7, an empty list is passed over, and `member_cards`
    // [{ card_type_id: 3 }] gives 3. Orders are narrowed to those not yet closed, since the table
    // case needs an open bill. If no row fits, the lookup throws and the test fails.
    const found: Found = (type, field, value) => {
      const rows = records.list(type, { store: 1, ...(type === 'orders' && { where: { closed_time: null } }) });
      const row = rows.find(row => (value ? row[field] === value : [row[field]].flat()[0]))!;
      const named = [row[field]].flat()[0] as number | { card_type_id: number };
      return value ? row.id : typeof named === 'object' ? named.card_type_id : named;
    };
    for (const [type, [hangs, idOf, said]] of Object.entries(REFUSED)) {
      const id = idOf(found);
      const { status, error } = await demo.ask(`DELETE /api/resources/${type}/${id}`);
      assert.ok(status === 409 || status === 422, `${type} with ${hangs}`);
      assert.match(error.message, said);
      assert.ok(records.get(type, id), `${type} is still there`);
    }
    // Only the change that takes the table out of use is refused; its capacity may change while
    // the bill is open.
    const table = found('orders', 'table_ids');
    assert.equal((await demo.ask(`PATCH /api/resources/tables/${table}`, { active: false })).status, 409);
    assert.equal((await demo.ask(`PATCH /api/resources/tables/${table}`, { capacity: 6 })).status, 200);
  });
});

describe('deleting in a new business', () => {
  const own = useNewBusiness();
  test('what nothing hangs on goes, and what belonged to it goes on without it', async () => {
    // `store_id` comes before the spread, so `fields` can name another outlet.
    const make = async (type: string, fields: object) => {
      const { data } = await own.ask(`POST /api/resources/${type}`, { store_id: 1, ...fields });
      return data.id as number;
    };
    const category = await make('categories', { name: 'Minuman' });
    // The category's id goes as text, such as "7" for 7, and the link must still be found when the
    // category is deleted.
    const item = await make('items', { name: 'Teh', sell_price: 5000, category_id: String(category) });
    const area = await make('table-groups', { name: 'Teras' });
    const table = await make('tables', { name: 'T1', table_group_id: area });
    // The area comes before its table, so it is deleted while a table still refers to it.
    const gone = [
      ['categories', category],
      ['table-groups', area],
      ['tables', table],
      ['members', await make('members', { name: 'Bima', phone: '0812 5550 4321' })],
      ['stores', await make('stores', { name: 'Tebet', timezone: 'Asia/Jakarta' })],
    ] as const;
    for (const [type, id] of gone)
      assert.equal((await own.ask(`DELETE /api/resources/${type}/${id}`)).status, 204, type);
    // Strictly null: the item outlives its category and the link is emptied.
    assert.equal(own.service.records.get('items', item)!.category_id, null);
    assert.equal(own.service.records.get('tables', table), undefined);
  });
});
