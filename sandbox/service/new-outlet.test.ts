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
    await owner.ask(`PATCH /api/sales-types/${takeAway.id}`, { fee_ids: [packaging.id] });
    const { ordering_rules, fees } = await owner.ask(menu);
    assert.deepEqual([ordering_rules.pickup_enabled, fees.length], [true, 1]);
    await owner.ask('POST /api/sales-types', { store_id: 1, name: 'Ambil Sendiri', category: 'pickup' });
    assert.equal((await owner.ask(menu)).fees[0].unselected, true);
  });

  test('serves guests at all tables, until some are chosen', async () => {
    const { data } = await owner.ask('GET /api/online-outlets/1');
    assert.equal(data.rules.table_ids, null);
  });
});
