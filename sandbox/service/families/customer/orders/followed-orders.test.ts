/*
 * Follows guests' orders through the life of a bill, on a demo service with its API. The helpers
 * place a request for a named guest, have it approved, and boil the guest's list down to short
 * strings. The tests then merge, split, move, pay, age or cancel the bill and compare what the
 * guest reads afterwards. Some also write records directly, to set up a state that the helpers
 * don't give.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type {
  Item,
  Member,
  Order,
  OrderPayloadLine,
  SplitBills,
  Store,
  Table,
} from '../../../../../src/shared/records';
import { useDemoService } from '../../../../../tools/testing/demo-service';
import type { OrderRow } from '../../../bills';
import type { Row } from '../../../demo/demo-business';
import { sendGuestRequest } from '../../../live/guest-requests';
import { followedOrders } from './followed-orders';
import { type AskedOrder, requestOf } from './guest-order';

describe('guests who follow their dishes', () => {
  const demo = useDemoService();
  const { ask } = demo;

  // A table is free if no order without a closed_time lists it. The cast promises two tables or
  // more without checking, so the demo data has to have them.
  const freeTables = () => {
    const { records } = demo.service;
    const taken = records.list('orders', { where: { closed_time: null } }).flatMap(order => order.table_ids);
    const free = records.list<Table & Row>('tables', { store: 1 }).filter(({ id }) => !taken.includes(id));
    return free as Table[] as [Table, Table, ...Table[]];
  };
  // Orders two of a dish and accepts them as a cashier would. The guest is written onto the
  // request before approval, since followedOrders finds requests by that field. The bill is read
  // again at the end, so callers get its lines and update_time as they stand after approval.
  const order = async (guest: string, table_name: string, dish: string): Promise<Order> => {
    const { records } = demo.service;
    const { id: item_id } = records.first('items', { store: 1, where: { name: dish } })!;
    const request = sendGuestRequest(demo.service, { table_name, items: [{ item_id, quantity: 2, name: dish }] });
    records.change('qr-requests', request, { guest });
    const { data } = await ask(`PATCH /api/qr-approvals/${request.id}`, { status: 'approved' });
    return (await ask(`GET /api/orders/${data.order_id}`)).data;
  };
  // One string for each bill, such as "12 A1 confirmed 2 Cappuccino". A missing table name joins
  // as nothing and leaves two spaces in a row.
  const listOf = (guest: string) =>
    followedOrders(demo.service, 1, guest).data.map(row => {
      const dishes = row.items.map(({ quantity, name }) => `${quantity} ${name}`);
      return [row.order_number, row.table_name, row.status, ...dishes].join(' ');
    });

  test('find them on the bill that another one was merged into, and still sit at their own table', async () => {
    const [first, second] = freeTables();
    const source = await order('ani', first.name, 'Cappuccino');
    const target = await order('bayu', second.name, 'Air Mineral');
    // The merge names the state of both bills that it was based on, so both update times have to
    // come from the orders just read.
    const merge = {
      source_order_id: source.id,
      expected_source_update_time: source.update_time,
      expected_target_update_time: target.update_time,
    };
    assert.equal((await ask(`POST /api/orders/${target.id}/merge`, merge)).status, 200);
    // The number is that of the bill that remains, but the table is the guest's own: the merged
    // bill covers both tables, and rowOf then prefers the one in the request.
    assert.deepEqual(listOf('ani'), [`${target.order_number} ${first.name} confirmed 2 Cappuccino`]);
    assert.deepEqual(listOf('bayu'), [`${target.order_number} ${second.name} confirmed 2 Air Mineral`]);

    const { records } = demo.service;
    const [store, bill] = [records.get<Store & Row>('stores', 1)!, records.get<OrderRow>('orders', target.id)!];
    const lines = [{ item_id: source.lines[0]!.item_id, quantity: 1, toppings: [], variant_ids: [] }];
    // Only the fields that matter here are filled in, hence the cast. The code is that of the
    // first table, while the bill's own table is the second.
    const next = { channel: 'dine_in', guest_name: 'Ani', table_code: first.code, lines } as unknown as AskedOrder;
    const { table_name } = requestOf(demo.service, next, { store, member: undefined, target: bill });
    assert.equal(table_name, first.name);
  });

  test('find them on the bill that they were split off to', async () => {
    const [{ name }] = freeTables();
    // Both guests order at the same table, so their dishes share one bill. Its first line holds
    // the two Cappuccino of the first guest.
    await order('citra', name, 'Cappuccino');
    const bill = await order('dedi', name, 'Air Mineral');
    // One of two units is split off, so the same dish has to show on both bills with a quantity of
    // 1 each, not 2 on either.
    const lines = [{ id: bill.lines[0]!.id, quantity: 1 }];
    const { separated } = (await ask(`POST /api/orders/${bill.id}/split`, { lines, channel: 'dine_in' })).data;
    assert.deepEqual(listOf('dedi'), [`${bill.order_number} ${name} confirmed 2 Air Mineral`]);
    // Sorting keeps the comparison apart from the order in which the bills are listed. The split
    // named no table, so the second string has an empty place where the table would be.
    assert.deepEqual(listOf('citra').sort(), [
      `${bill.order_number} ${name} confirmed 1 Cappuccino`,
      `${separated.order_number}  confirmed 1 Cappuccino`,
    ]);
  });

  test('order for the bill of their party, also when that moves before anybody accepts the order', async () => {
    const { records } = demo.service;
    const [left, room] = freeTables();
    const { id: item_id } = records.first('items', { store: 1, where: { name: 'Cappuccino' } })!;
    const lines = [{ item_id, quantity: 1, toppings: [], variant_ids: [] }];
    // This bill is opened at the table by the staff, before the guest sends anything. The guest's
    // order never names it and has to find it by the table code.
    const { id } = (await ask('POST /api/orders', { store_id: 1, channel: 'dine_in', table_id: left.id, lines })).data;
    const { public_id } = records.get('stores', 1)!;
    const sent = await ask(`POST /api/public/store/${public_id}/orders`, {
      channel: 'dine_in',
      guest_name: 'Dodi',
      table_code: left.code,
      submission_id: 'a'.repeat(48),
      lines,
    });
    assert.equal(sent.status, 201, sent.error?.message);
    // The party moves between the sending and the approval. The request must follow the bill to
    // the new table, not stay with the code that was scanned.
    await ask(`PATCH /api/orders/${id}`, { table_id: room.id });
    const waiting = (await ask('GET /api/qr-approvals?store_id=1')).data.at(-1);
    assert.deepEqual([waiting.guest_name, waiting.table_name], ['Dodi', room.name]);
    const accepted = await ask(`PATCH /api/qr-approvals/${waiting.id}`, { status: 'approved' });
    // The order joins the bill that was there already; a new bill would have another id.
    assert.equal(accepted.data.order_id, id);
  });

  test('take a bill without a table along to the one where they sit down, beside that of their party', async () => {
    const { records } = demo.service;
    const { id: item_id } = records.first('items', { store: 1, where: { name: 'Cappuccino' } })!;
    const begun = { store_id: 1, channel: 'dine_in', lines: [{ item_id, quantity: 1 }] };
    const [{ name }] = freeTables();
    // The second round is the harder one: the table then has the bill of the first round, and the
    // second bill must still be seated there under its own id.
    for (const _guest of ['first', 'second']) {
      const { id } = (await ask('POST /api/orders', begun)).data;
      const request = sendGuestRequest(demo.service, { table_name: name });
      // Naming the bill on the request makes the approval add to it, though it has no table yet.
      records.change('qr-requests', request, { target_order_id: id });
      await ask(`PATCH /api/qr-approvals/${request.id}`, { status: 'approved' });
      assert.deepEqual((await ask(`GET /api/orders/${id}`)).data.table_names, [name]);
    }
  });

  test('pay what a member does as soon as the cashier knows that they are one, and else what they were shown', async () => {
    const { records } = demo.service;
    const [{ name }] = freeTables();
    const member = records.list<Member & Row>('members').find(row => row.card_discount_type === 'member_price')!;
    const dish = records.get<Item & Row>('items', 1)!;
    // The two prices have to differ, or the test couldn't tell which one was charged.
    const [shown, special] = [Number(dish.sell_price), 1000];
    records.change('items', dish, { member_price: special });
    const request = sendGuestRequest(demo.service, { table_name: name });
    // The override stands for the price that the guest was shown when ordering, before anybody
    // knew of a membership.
    const line = { item_id: dish.id, quantity: 1, unit_price_override: shown } as OrderPayloadLine;
    records.change('qr-requests', request, { lines: [line] });
    const { order_id } = (await ask(`PATCH /api/qr-approvals/${request.id}`, { status: 'approved' })).data;
    const prices = [];
    // The member is set first and then taken off, so the second price proves that the shown one
    // was kept and comes back.
    for (const member_id of [member.id, null]) {
      // Read anew in each round, because the change of the round before may have given the order a
      // new update time.
      const { update_time } = (await ask(`GET /api/orders/${order_id}`)).data;
      const change = { action: 'member', member_id, expected_update_time: update_time };
      const { data } = await ask(`PATCH /api/orders/${order_id}/checkout-adjustments`, change);
      prices.push(data.lines.at(-1).unit_price);
    }
    assert.deepEqual(prices, [special, shown]);
  });

  test('wait for their payment where the office wants that, and the kitchen with them', async () => {
    const set = (key: string, value: unknown) => ask('PUT /api/settings', { store_id: 1, scope: 'qr', key, value });
    const codes = async () => (await ask('GET /api/temporary-guest-qr/config?store_id=1')).data;
    assert.deepEqual([(await codes()).enabled, (await codes()).default_hours], [false, 0]);
    await set('temporary_guest_enabled', true);
    await set('temporary_guest_default_hours', 3);
    assert.deepEqual([(await codes()).enabled, (await codes()).default_hours], [true, 3]);

    await set('pay_first', true);
    const bill = await order('fani', freeTables()[0].name, 'Cappuccino');
    const waits = () => followedOrders(demo.service, 1, 'fani').data[0]!.kitchen_payment_required;
    // The hold shows in two places: on the line for the kitchen and in the guest's list.
    assert.deepEqual([bill.lines[0]!.kitchen_hold, waits()], [true, true]);
    // What a cashier adds waits with the rest: the kitchen gets one ticket, with everything on it.
    const { item_id } = bill.lines[0]!;
    await ask(`POST /api/orders/${bill.id}/lines`, { lines: [{ item_id, quantity: 1 }] });
    // So does what somebody pays on a bill of their own.
    const { channel, sales_type_id, table_id } = bill;
    const part = { lines: [{ id: bill.lines[0]!.id, quantity: 1 }], channel, sales_type_id, table_id };
    // The source has two units and one added by the cashier; one unit leaves for the separated
    // bill. Both bills must go on waiting.
    const { source: grown, separated }: SplitBills = (await ask(`POST /api/orders/${bill.id}/split`, part)).data;
    for (const { id } of [grown, separated]) assert.equal((await ask(`POST /api/orders/${id}/fire-all`)).status, 409);
    // Paying the whole of the remaining bill releases its lines and no others: the separated bill
    // isn't paid by this.
    const paid = await ask(`POST /api/orders/${bill.id}/payments`, { method_key: 'cash', amount: grown.grand_total });
    assert.deepEqual(
      paid.data.released_kitchen_line_ids,
      grown.lines.map(({ id }) => id),
    );
    await set('pay_first', false);
  });

  test('begin a new order when nobody has closed that of yesterday, but for those who sit at a table', async () => {
    const { records, now } = demo.service;
    const { id } = await order('gita', freeTables()[0].name, 'Cappuccino');
    // Sets the order back by 86,400,000 ms, one day, which is beyond the six hours of grace in
    // isLeftOver. The request keeps its own time, so it is still within the 36 hours that the list
    // covers.
    const unpaid = (channel: string) => {
      records.change('orders', records.get('orders', id)!, { channel, create_time: now() - 86_400_000 });
      return !!followedOrders(demo.service, 1, 'gita').unpaid_order;
    };
    // The same old bill is tried twice. At a table it stays open for more dishes; for pickup it
    // drops out of the list, so no unpaid order is left.
    assert.deepEqual([unpaid('dine_in'), unpaid('pickup')], [true, false]);
  });

  test('read that an accepted order was cancelled, not that it was refused', async () => {
    const { id, order_number } = await order('eka', freeTables()[0].name, 'Cappuccino');
    const { status } = await ask(`POST /api/orders/${id}/cancel-with-approval`, { pin: '' });
    assert.equal(status, 200);
    // An accepted request has a bill, and its row takes the status from there. "rejected" is kept
    // for requests without one.
    assert.match(listOf('eka')[0]!, new RegExp(`^${order_number} .* cancelled 2 Cappuccino$`));
  });
});
