/*
 * Checks what happens to members, coupons, discounts and charges when bills are merged or split,
 * through the routes of a demo service. The tests share one service, one coupon and one list of
 * members, and the coupon may be used once per member, so each test takes members that earlier
 * ones left alone. The helpers open, redeem and merge return the order as the service replied, and
 * its update time is what the next merge or split must send.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Item, Member, Order } from '../../../../src/shared/records';
import { useDemoService } from '../../../../tools/testing/demo-service';
import type { OrderRow } from '../../bills';
import type { Row } from '../../demo/demo-business';

describe('bills that are joined and parted', () => {
  const demo = useDemoService();
  const { ask } = demo;
  let coffee: Item & Row;
  let guests: (Member & Row)[];

  before(() => {
    const { records } = demo.service;
    coffee = records.first<Item & Row>('items', { store: 1, where: { name: 'Cappuccino' } })!;
    guests = records.list<Member & Row>('members');
    // The demo's promotions go first, so that they can't alter the discounts that are checked
    // below.
    for (const row of records.list('promotions')) records.remove('promotions', row);
    const places = { applies_outlet: true, combine_discounts: true, combine_promotions: true, combine_coupons: true };
    const coupon = { name: 'Once', code: 'ONCE', active: true, scope: 'order', discount_type: 'fixed', value: 5_000 };
    records.create('coupons', { ...coupon, ...places, max_per_user: 1, company_id: 1, store_id: 1 });
  });

  const open = async (more: object = {}): Promise<Order> => {
    // Two of the item, so that a split can take one and leave one.
    const line = { item_id: coffee.id, quantity: 2, variant_ids: [], toppings: [], combo_selections: [] };
    return (await ask('POST /api/orders', { store_id: 1, channel: 'dine_in', lines: [line], ...more })).data;
  };
  const redeem = async ({ id }: Order): Promise<Order> => {
    const reply = await ask(`PATCH /api/orders/${id}/checkout-adjustments`, { action: 'coupon', code: 'ONCE' });
    assert.ok(reply['data'], reply['error']?.message);
    return reply['data'];
  };
  // Both update times go along, so the target and the source passed in must be the latest replies.
  const merge = async (target: Order, source: Order): Promise<Order> => {
    const reply = await ask(`POST /api/orders/${target.id}/merge`, {
      source_order_id: source.id,
      expected_source_update_time: source.update_time,
      expected_target_update_time: target.update_time,
    });
    assert.ok(reply.data, reply['error']?.message);
    return reply.data.target;
  };

  test('guests who join others keep their card, their coupon, their discount and what was charged by hand', async () => {
    const [guest, other, third] = guests;
    const own = await redeem(await open({ member_id: guest!.id, manual_discount_percent: 10, notes: 'Alergi kacang' }));
    // The coupon alone gives 5,000, so more than that shows that the 10 percent counts too.
    assert.ok(own.discount_total! > 5_000);
    const charges = { action: 'charges', additional_fee: 4_000, tip: 1_000 };
    const charged = (await ask(`PATCH /api/orders/${own.id}/checkout-adjustments`, charges))['data'];
    const plain = await open();
    const merged = await merge(plain, charged);
    assert.deepEqual([merged.member_id, merged.member_name], [guest!.id, guest!.name]);
    assert.equal(merged.notes, 'Alergi kacang');
    // The charges of 4,000 and 1,000 are already in the charged bill's total, so the plain sum
    // shows that the merge neither loses them nor adds them twice.
    assert.equal(merged.grand_total, plain.grand_total + charged.grand_total);
    const fixed = { action: 'manual_discount', calculation: 'fixed', value: 7_000, operation_reason_id: 1 };
    const cheaper = (await ask(`PATCH /api/orders/${(await open()).id}/checkout-adjustments`, fixed))['data'];
    const both = await merge(await open(), cheaper);
    // The fixed 7,000 is taken off once, though the merged bill has twice the goods.
    assert.deepEqual([cheaper.discount_total, both.discount_total], [7_000, 7_000]);
    // Who is there already stays, and so does whose coupon it is.
    const theirs = await merge(
      await open({ member_id: other!.id }),
      await redeem(await open({ member_id: third!.id })),
    );
    assert.equal(theirs.member_id, other!.id);
    const { coupons } = demo.service.records.get<OrderRow>('orders', theirs.id)!;
    assert.equal((coupons![0] as { member_id?: number }).member_id, third!.id);
  });

  test('a part of a bill with a coupon is for nobody who has used theirs', async () => {
    const [, , , guest, other] = guests;
    // This open bill holds the other guest's single use of the coupon, which is why the split that
    // names them is refused below.
    await redeem(await open({ member_id: other!.id }));
    const { id, lines, update_time } = await redeem(await open({ member_id: guest!.id }));
    const split = (source_member_id: number | null) =>
      ask(`POST /api/orders/${id}/split`, {
        expected_update_time: update_time,
        channel: 'dine_in',
        lines: [{ id: lines[0]!.id, quantity: 1 }],
        source_member_id,
        separated_member_id: null,
      });
    assert.equal((await split(other!.id))['error']?.message, 'This code is on another open bill.');
    // With no member at all the split goes through, and the source bill has lost its guest's name.
    assert.equal((await split(null))['data'].source.member_name, '');
  });

  test('a bill is parted also when the time to redeem its coupon is over by then', async () => {
    const { records } = demo.service;
    const [, , , , , guest] = guests;
    const once = records.first('coupons', { where: { code: 'ONCE' } })!;
    records.change('coupons', once, { validity_type: 'after_claim', claim_valid_days: 1 });
    const of = { company_id: 1, store_id: 1, member_id: guest!.id, coupon_id: once.id };
    const claim = records.create('coupon-claims', { ...of, status: 'active' });
    const { id, lines, update_time } = await redeem(await open({ member_id: guest!.id }));
    // Redeemed first, aged after: the claim is now three days old and valid for one, so the split
    // meets a coupon whose time is over.
    records.change('coupon-claims', claim, { create_time: Date.now() - 3 * 86_400_000 });
    const { data, error } = await ask(`POST /api/orders/${id}/split`, {
      expected_update_time: update_time,
      channel: 'dine_in',
      lines: [{ id: lines[0]!.id, quantity: 1 }],
      source_member_id: guest!.id,
      separated_member_id: null,
    });
    assert.ok(data, error?.message);
  });
});
