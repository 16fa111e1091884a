/*
 * Checks how a new business behaves with its defaults, by sending requests as its owner and
 * reading the replies. The tests cover fees by sales type, the names of bookkeeping entries, and
 * when and where guests are served. The address of the guest menu is looked up once beforehand,
 * and the tests that look at the menu share it.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import { useNewBusiness } from '../../tools/testing/demo-service';

describe('a business that has just signed up', () => {
  const owner = useNewBusiness();
  let menu: string;

  before(async () => {
    const { data } = await owner.ask('GET /api/resources/stores');
    menu = `GET /api/public/store/${data[0].public_id}/menu`;
  });

  test('has a guest who fetches an order take it away, until pickup is a sales type of its own', async () => {
    const fee = { store_id: 1, name: 'Kemasan', fee_type: 'other', calculation: 'fixed', value: 2000, enabled: true };
    const { data: types } = await owner.ask('GET /api/sales-types?store_id=1');
    const takeAway = types.find(({ name }: { name: string }) => name === 'Take Away');
    const { data: packaging } = await owner.ask('POST /api/resources/fees', fee);
    // The fee is ticked at Take Away alone, so finding it on the menu shows which sales type a
    // pickup order falls under.
    await owner.ask(`PATCH /api/sales-types/${takeAway.id}`, { fee_ids: [packaging.id] });
    const { ordering_rules, fees } = await owner.ask(menu);
    assert.deepEqual([ordering_rules.pickup_enabled, fees.length], [true, 1]);
    await owner.ask('POST /api/sales-types', { store_id: 1, name: 'Ambil Sendiri', category: 'pickup' });
    // The new type has the category pickup and no fee ticked, so the packaging fee no longer
    // applies to guests who fetch their order.
    assert.equal((await owner.ask(menu)).fees[0].unselected, true);
  });

  test('charges a fee everywhere, or only at the sales types that have it ticked', async () => {
    const fee = {
      store_id: 1,
      name: 'Service',
      fee_type: 'service',
      calculation: 'percentage',
      value: 5,
      enabled: true,
    };
    const { data: item } = await owner.ask('POST /api/resources/items', {
      store_id: 1,
      name: 'Soto',
      sell_price: 20_000,
    });
    const { data: service } = await owner.ask('POST /api/resources/fees', fee);
    const { data: types } = await owner.ask('GET /api/sales-types?store_id=1');
    const lines = [{ item_id: item.id, quantity: 1 }];
    // Each call places a real order. Its sales type comes from the list read before GoFood exists,
    // so it is never the one with the fee ticked.
    const costs = async () => {
      const order = { store_id: 1, channel: 'dine_in', sales_type_id: types[0].id, lines };
      return (await owner.ask('POST /api/orders', order)).data.grand_total;
    };
    // No sales type has ticked the fee yet, so it applies to all of them: 20,000 and 5% of it,
    // 1,000, make 21,000.
    assert.equal(await costs(), 21_000);
    const goFood = { store_id: 1, name: 'GoFood', category: 'delivery', fee_ids: [service.id] };
    await owner.ask('POST /api/sales-types', goFood);
    const type = owner.service.records.first('sales-types', { where: { name: 'GoFood' } })!;
    // One tick at GoFood is enough to take the fee off the other sales types.
    assert.equal(await costs(), 20_000);
    await owner.ask(`PATCH /api/sales-types/${type.id}`, { active: false });
    assert.equal(await costs(), 20_000, 'while they are off, too');
    await owner.ask(`DELETE /api/sales-types/${type.id}`);
    // With the only type that had ticked it deleted, the fee is charged everywhere again.
    assert.equal(await costs(), 21_000);
    await owner.ask(`DELETE /api/resources/fees/${service.id}`);
  });

  test('names what is spent and earned once', async () => {
    const entry = { store_id: 1, amount: 50_000, payment_method_key: 'cash', account_key: 'miscellaneous' };
    for (const entry_type of ['expenditure', 'income'])
      await owner.ask('POST /api/bookkeeping/entries', { ...entry, entry_type });
    const { entries } = (await owner.ask('GET /api/bookkeeping?store_id=1')).data;
    const [spent, earned] = ['expenditure', 'income'].map(type =>
      entries.find((row: { entry_type: string }) => row.entry_type === type),
    );
    // Both entries were sent with the same account_key; the entry_type decides which code it
    // becomes, and in which field it stands.
    assert.deepEqual([spent.expense_code, earned.category_code], ['OTHER_EXPENSE', 'MISC_INCOME']);
    assert.ok(spent.expense_name && earned.category_name);
  });

  test('serves guests at all tables, until some are chosen', async () => {
    const { data } = await owner.ask('GET /api/online-outlets/1');
    // All tables are told by null, not by an empty list.
    assert.equal(data.rules.table_ids, null);
  });

  test('takes no guests once it is switched off', async () => {
    const statusWhen = async (active: boolean) => {
      await owner.ask('PATCH /api/resources/stores/1', { active });
      return (await owner.ask(menu)).status;
    };
    // The calls run from left to right, so the outlet is switched on again at the end.
    assert.deepEqual([await statusWhen(false), await statusWhen(true)], [403, 200]);
  });
});
