/*
 * Checks, through API requests alone, that a member card limited to some outlets lowers prices
 * only there, and that elsewhere the next card counts. Both halves use the same member and the
 * same two stores, so their order matters: the second card must not exist yet when the first is
 * checked.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { useNewBusiness } from '../../tools/testing/demo-service';

describe('a card that is for one outlet', () => {
  const owner = useNewBusiness();
  test('gives nothing off in another, where the next card counts', async () => {
    const make = async (path: string, fields: object) => (await owner.ask(`POST /api/${path}`, fields)).data.id;
    const second = await make('resources/stores', { name: 'Makassar', timezone: 'Asia/Makassar' });
    const member = await make('resources/members', { name: 'Tono', phone: '0812 3333 4444' });
    const card = { discount_type: 'percentage', discount_scope: 'all', active: true };
    const issue = async (name: string, discount_percent: number, store_ids: number[]) => {
      const card_type_id = await make('member-cards', { ...card, name, discount_percent, store_ids });
      // Padding the type's id with 4s gives a number of twelve digits: type 7 gets 444444444447.
      const body = { store_id: 1, card_type_id, card_number: `${card_type_id}`.padStart(12, '4') };
      assert.equal((await owner.ask(`PUT /api/members/${member}/card`, body)).status, 200);
    };
    const paidAt = async (store_id: number) => {
      // Tax is off, so the total shows the discount alone: 20,000 less 10% is 18,000.
      const soto = await make('resources/items', { store_id, name: 'Soto', sell_price: 20_000, tax_mode: 'off' });
      const order = { store_id, channel: 'dine_in', member_id: member, lines: [{ item_id: soto, quantity: 1 }] };
      const { data } = await owner.ask(`GET /api/resources/members?store_id=${store_id}`);
      return [data[0].card_discount_percent, (await owner.ask('POST /api/orders', order)).data.grand_total];
    };
    await issue('Sabang', 10, [1]);
    assert.deepEqual(
      [await paidAt(1), await paidAt(second)],
      [
        [10, 18_000],
        [0, 20_000],
      ],
    );
    // An empty list of stores means all outlets. Store 1 stays at 10%, so cards neither add up to
    // 15% nor does the newest win; the second store gets 5%, which makes 19,000.
    await issue('Semua', 5, []);
    assert.deepEqual(
      [await paidAt(1), await paidAt(second)],
      [
        [10, 18_000],
        [5, 19_000],
      ],
    );
  });
});
