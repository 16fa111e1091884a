/*
 * These tests send requests about a placed bill through the queue and then look at what became of
 * the bill held in memory. They cover adding, changing and removing lines, discounts, rounding,
 * kitchen messages, cancelling, moving, delivery and splitting. Before each test the subsystems
 * are connected to the ticket's real pricing functions, so the expected sums come from actual
 * calculation. Refusals are checked by error code or message, often followed by a look at whether
 * the bill stayed as it was.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { useOfflineChanges } from '../../../tools/testing/offline-changes';
import { usePage } from '../../../tools/testing/page-globals';
import { savedOrder } from '../../../tools/testing/register-data';
import { orderedLine } from '../../register/ticket/placing/offline-order-build';
import { cartOrderPayload } from '../../register/ticket/placing/order-payload';
import { localPricingLines, repriceLocalOrder } from '../../register/ticket/prices/local-pricing-lines';
import type { CartLine, Order, OrderLine } from '../../shared/records';
import { state } from '../../shell/state';
import { connectDoubles } from '../../subsystems';
import { localFirstEnabled } from '../device-support';
import { offlineData } from '../offline-data';

describe('a placed bill without the service', () => {
  usePage();
  // Takes a request as method and path, with its body, and resolves to the reply that the register
  // would get.
  const { queue } = useOfflineChanges();
  let bill: Order;
  beforeEach(() => {
    // The very object in the register's data, not a copy: changes are made in place, so each test
    // can look at it afterwards. It starts as order 101 with one line, 1011, of 2 pieces at
    // 18,000, which makes 36,000.
    bill = state.posData!.orders[0]!;
    // The order changes reach the ticket only through the subsystems, so its functions must be
    // connected before a request is queued.
    const ticket = { cartOrderPayload, localPricingLines, orderedLine, repriceLocalOrder };
    connectDoubles({ ticket, offline: { offlineData, localFirstEnabled } });
  });
  // The failure may be a pattern for the message or an object whose properties, such as the code,
  // must match those of the error.
  const refused = (request: string, body: object, failure: object) => assert.rejects(queue(request, body), failure);

  test("gets the ticket's lines at the ticket's prices, with all that was chosen", async t => {
    // The cart and the combo builder outlive this test. Left in place, they could change how later
    // tests price their lines.
    t.after(() => {
      state.cart.length = 0;
      globalThis.NalvoComboBuilder = undefined;
    });
    const large = { option_id: 8, optionName: 'Besar', variant_ids: [2], variantName: 'Panas', unitPrice: 25_000 };
    const lines: CartLine[] = [
      { item_id: 1, name: 'Kopi susu', quantity: 2, ...large },
      { item_id: 2, name: 'Air putih', quantity: 1, unitPrice: 5000, is_gift: true, is_takeaway: true },
      { combo_id: 3, name: 'Paket pagi', quantity: 1, unitPrice: 30_000 },
      { is_custom: true, custom_category_id: 4, name: 'Sewa ruang', quantity: 1, unitPrice: 9000, priceOverride: 9000 },
    ];
    state.cart.push(...lines);
    // This cost shows up twice below: once as the coffee's own, and three times over in the combo
    // that contains 3 coffees.
    state.posData!.items[0]!.cost_price = 4000;
    // The kitchen cooks by what was chosen in a combo, and its printers are chosen by categories.
    const parts = [{ item_id: 1, item_name: 'Kopi susu', quantity: 3 }];
    // Differs from the category 4 of the other lines, so that the test can tell whether the combo
    // kept its own.
    state.posData!.combos[0]!.category_id = 5;
    globalThis.NalvoComboBuilder = { componentsForLine: () => parts } as never;
    // Taxes that the prices contain stay contained.
    Object.assign(bill, { tax_total: 3273, included_tax_total: 3273, paid_total: 1000 });
    // The body is made from the cart itself, so the lines asked for are recognised as the ticket's
    // own and keep its choices and prices.
    const { data } = await queue<Order>('POST /api/orders/101/lines', cartOrderPayload());
    // The reply is the same object as the saved bill, not merely an equal one.
    assert.equal(data, bill);
    // The first line was on the bill before.
    const added = bill.lines.slice(1);
    const told = ({ item_name, unit_price, line_total, category_id }: OrderLine) => [
      item_name,
      unit_price,
      line_total,
      category_id,
    ];
    // Two coffees at 25,000 make 50,000. The water is a gift and comes to 0, though the cart has
    // it at 5000.
    assert.deepEqual(added.map(told), [
      ['Kopi susu', 25_000, 50_000, 4],
      ['Air putih', 0, 0, 4],
      ['Paket pagi', 30_000, 30_000, 5],
      ['Sewa ruang', 9000, 9000, 4],
    ]);
    const costs = added.map(({ unit_cogs }) => unit_cogs);
    // The combo costs what its parts cost: 3 coffees at 4000 are 12,000.
    assert.deepEqual(costs, [4000, 0, 12_000, 0]);
    assert.deepEqual(
      added.map(({ combo_items }) => combo_items?.map(part => part.item_name)),
      [[], [], ['Kopi susu'], []],
    );
    const [coffee, water] = added as [OrderLine, OrderLine];
    assert.deepEqual([coffee.option_name, coffee.variant_ids, coffee.variant_name], ['Besar', [2], 'Panas']);
    assert.deepEqual([water.is_gift, water.is_takeaway], [true, true]);
    // The old 36,000 and the new 50,000, 0, 30,000 and 9000 make 125,000. The contained tax adds
    // nothing to that, and the 1000 already paid leaves 124,000 to pay.
    assert.deepEqual([bill.subtotal, bill.grand_total, bill.outstanding], [125_000, 125_000, 124_000]);
    // The kitchen is given only the new lines, as it already has the first one.
    assert.deepEqual(bill.kitchen_print, { mode: 'offline', line_ids: added.map(({ id }) => id) });
    // Four lines added by a single request still need ids of their own, next to the one that was
    // there.
    assert.equal(new Set(bill.lines.map(({ id }) => id)).size, 5);
  });

  test('gets other lines at the price of the menu', async () => {
    const lines = [
      { item_id: 1, option_id: 8, quantity: 1 },
      { item_id: 1, quantity: 1, unit_price_override: 100 },
      { item_id: 99, quantity: 1 },
    ];
    // These lines aren't the cart's, so the menu prices them. The chosen option gives its name but
    // adds nothing to the 18,000, the override of 100 wins over the menu, and the unknown item 99
    // becomes a nameless line at 0.
    await queue('POST /api/orders/101/lines', { lines });
    assert.deepEqual(
      bill.lines.slice(1).map(({ item_name, option_name, unit_price }) => [item_name, option_name, unit_price]),
      [
        ['Kopi susu', 'Besar', 18_000],
        ['Kopi susu', '', 100],
        ['Item', '', 0],
      ],
    );
  });

  test('keeps its percentage off for what comes and goes, except for what is never discounted', async () => {
    // The discount is 10% of 36,000, so the bill begins at 32,400.
    Object.assign(bill, { manual_discount_percent: 10, discount_total: 3600, grand_total: 32_400 });
    bill.lines[0]!.discount_amount = 3600;
    // Both new lines cost 5000, so only this mark can make their discounts differ.
    state.posData!.items[1]!.is_non_discounted = 1;
    const lines = [1, 2].map(item_id => ({ item_id, quantity: 1, unit_price_override: 5000 }));
    const told = () => [bill.lines.map(line => line.discount_amount), bill.discount_total, bill.grand_total];
    await queue('POST /api/orders/101/lines', { lines });
    // The first new line gets 500 off and the marked one nothing. The lines come to 46,000, less
    // 4100 makes 41,900.
    assert.deepEqual(told(), [[3600, 500, 0], 4100, 41_900]);
    await queue('PATCH /api/orders/101/lines', { lines: [{ id: 1011, quantity: 0 }] });
    // The removed line takes its 3600 along: 10,000 less 500 is 9500.
    assert.deepEqual(told(), [[500, 0], 500, 9500]);
  });

  test('gets the memo of the ticket, and its discount for what the ticket brings', async () => {
    bill.notes = 'Dekat jendela';
    const lines = [{ item_id: 1, quantity: 1, unit_price_override: 5000 }];
    await queue('POST /api/orders/101/lines', { lines, manual_discount_percent: 50, notes: 'Tanpa kacang' });
    // Half off applies to the new 5000 only: 36,000 and 2500 make 38,500. Half off the whole bill
    // would have given 20,500. The new memo goes on a line below the old one.
    assert.deepEqual([bill.notes, bill.grand_total], ['Dekat jendela\nTanpa kacang', 38_500]);
  });

  test('takes the discount of an item away with it, but not an amount off the whole bill', async () => {
    // Both bills begin with 9000 off 36,000. With one of the two pieces gone, 25% of the remaining
    // 18,000 is 4500, while a fixed 9000 stays 9000.
    const cases: [manual_discount_percent: number, whole_discount_fixed: number, discount: number][] = [
      [25, 0, 4500],
      [0, 9000, 9000],
    ];
    for (const [manual_discount_percent, whole_discount_fixed, expected] of cases) {
      // The second round starts from the line that the first one left, so its quantity and
      // discounts are set anew.
      const line = { ...bill.lines[0]!, quantity: 2, discount_amount: 9000, manual_discount_percent };
      const checkout_adjustments = { whole_discount_fixed };
      Object.assign(bill, { lines: [line], checkout_adjustments, subtotal: 36_000, discount_total: 9000 });
      bill.grand_total = 27_000;
      await queue('PATCH /api/orders/101/lines', { lines: [{ id: 1011, quantity: 1 }] });
      assert.deepEqual([bill.discount_total, bill.grand_total], [expected, 18_000 - expected]);
      const { discount_amount, line_total } = bill.lines[0]!;
      assert.deepEqual([discount_amount, line_total], [expected, 18_000 - expected]);
    }
  });

  test('waits for the network where the device can’t know its price', async () => {
    const body = { lines: [{ item_id: 2, quantity: 1 }] };
    state.posData!.members = [];
    await queue('POST /api/orders/101/lines', body);
    assert.equal(bill.lines.length, 2, 'its member has no prices of their own');
    const cases: Partial<Order>[] = [
      { discount_breakdown: [{ kind: 'member', name: 'M', calculation: 'percentage', value: 10, amount: 3600 }] },
      { coupons: [{ coupon_id: 1, discount_amount: 5000 }] },
    ];
    for (const more of cases) {
      // Both fields are emptied first, so that each case is refused for its own reason and not for
      // that of the case before.
      Object.assign(bill, { discount_breakdown: [], coupons: [], ...more });
      await refused('POST /api/orders/101/lines', body, { code: 'LOCAL_PRICE_REVIEW_REQUIRED' });
    }
    // The refused requests added nothing: there is still the first line and the one added before
    // the cases.
    assert.equal(bill.lines.length, 2);
  });

  test('is rounded as its sales type wants', async () => {
    // Rounds down to whole hundreds.
    const rounding = { rounding_enabled: 1, rounding_rule: { calculation: 'floor', unit: 100 } };
    Object.assign(state.posData!.salesTypes[0]!, rounding);
    Object.assign(bill, { subtotal: 36_050, rounding_adjustment: -50 });
    Object.assign(bill.lines[0]!, { unit_price: 18_025, line_total: 36_050 });
    await queue('POST /api/orders/101/lines', { lines: [{ item_id: 2, quantity: 1, unit_price_override: 5070 }] });
    // 36,050 and 5070 make 41,120, which goes down to 41,100. The old adjustment of -50 is
    // replaced by -20, not added to it.
    assert.deepEqual([bill.subtotal, bill.rounding_adjustment, bill.grand_total], [41_120, -20, 41_100]);
  });

  test('tells the kitchen which quantities changed', async () => {
    // Both copies have 2 pieces like the first line, but the kitchen hasn't been given the held
    // one yet.
    bill.lines.push({ ...bill.lines[0]!, id: 1012, kitchen_hold: true }, { ...bill.lines[0]!, id: 1013 });
    const lines = [
      { id: 1011, quantity: 3 },
      { id: 1012, quantity: 1 },
      { id: 1013, quantity: 0 },
      { id: 7, quantity: 1 },
    ];
    const { data } = await queue<Order & { kitchen_revision: { changes: OrderLine[] } }>(
      'PATCH /api/orders/101/lines',
      { lines },
    );
    assert.deepEqual(
      data.kitchen_revision.changes.map(change => [change.id, 'delta' in change && change.delta]),
      [
        [1011, 1],
        [1013, -2],
      ],
    );
    // The changes belong to this one reply. Kept on the bill, they could be taken for news again
    // later.
    assert.ok(!('kitchen_revision' in bill));
    assert.deepEqual(
      bill.lines.map(({ id, line_total }) => [id, line_total]),
      [
        [1011, 54_000],
        [1012, 18_000],
      ],
    );
    assert.equal(bill.grand_total, 72_000);
  });

  test('tells the kitchen that it is cancelled', async () => {
    bill.lines.push({ ...bill.lines[0]!, id: 1012, kitchen_hold: true });
    const fields = { status: 'cancelled', cancellation_reason: 'Salah alamat' };
    const { data } = await queue<Order>('PATCH /api/orders/101/status', fields);
    const { type, changes, reason } = data.kitchen_revision!;
    // All 2 pieces of the first line are called off. The held line isn't mentioned, as the kitchen
    // never got it.
    assert.deepEqual(
      [type, changes.map(({ line_id, delta }) => [line_id, delta]), reason, data.kitchen_print?.local_required],
      ['cancellation', [[1011, -2]], 'Salah alamat', true],
    );
    // The cancelled status stays on the saved bill, but the message to the kitchen doesn't.
    assert.deepEqual([bill.status, 'kitchen_revision' in bill], ['cancelled', false]);
  });

  test('keeps its lines when they could not be changed rightly', async () => {
    // As a number, null would be 0 and would take the line off, so it has to be refused before it
    // is converted.
    for (const quantity of [-1, 'two', null])
      await refused(
        'PATCH /api/orders/101/lines',
        { lines: [{ id: 1011, quantity }] },
        /Review the changed item quantity/,
      );
    // It began with the bill as it was before somebody else changed it.
    const outdated = { expected_update_time: bill.update_time - 1, lines: [{ id: 1011, quantity: 1 }] };
    await refused('PATCH /api/orders/101/lines', outdated, { code: 'ORDER_CONFLICT' });
    // One coffee less leaves 18,000, which is under the 20,000 that the guests have paid.
    bill.paid_total = 20_000;
    await refused('PATCH /api/orders/101/lines', { lines: [{ id: 1011, quantity: 1 }] }, { code: 'ORDER_PAID' });
    // Cleared, so that the next refusals come from the discount alone.
    bill.paid_total = 0;
    bill.discount_breakdown_json = '[{"after_charge_discounts":[{}]}]';
    const failure = { code: 'OFFLINE_PRICE_RECALC_REQUIRED' };
    await refused('PATCH /api/orders/101/lines', { lines: [{ id: 1011, quantity: 1 }] }, failure);
    await refused('POST /api/orders/101/lines', { lines: [{ item_id: 1, quantity: 1 }] }, failure);
    // After all these refusals the line has its 2 pieces still, even where the request was turned
    // down for the new total.
    assert.equal(bill.lines[0]!.quantity, 2);
  });

  test('moves to a free table of the outlet', async () => {
    const table = (table_id: unknown, more = {}) => ({ table_id, ...more });
    const move = 'PATCH /api/orders/101';
    // Set far ahead, to show that a later change still gets a later time: the first move below
    // leaves 9e12 + 1.
    bill.update_time = 9e12;
    // An open order that sits at table 12.
    state.posData!.orders.push(savedOrder({ id: 102, table_id: 12, table_ids: [12] }));
    // Table 13 belongs to another outlet and 14 is not active. Table 15 doesn't exist, and 'x' is
    // no table number at all.
    state.posData!.tables.push({ id: 13, store_id: 8, name: 'B1', active: 1 }, { id: 14, name: 'C1', active: 0 });
    await refused(move, table(12), { code: 'TABLE_OCCUPIED' });
    for (const id of [13, 14, 15, 'x']) await refused(move, table(id), /Choose an active table from this outlet/);
    // Table 12 is still occupied here, yet the outdated time is what gets reported: it is checked
    // first.
    await refused(move, table(12, { expected_update_time: 5 }), /This order changed on another screen/);

    await queue(move, table(11, { guest_count: 3 }));
    assert.deepEqual([bill.table_name, bill.guest_count, bill.update_time], ['A1', 3, 9e12 + 1]);
    // A paid order no longer holds its table, so 12 is free from here on.
    state.posData!.orders[1]!.status = 'paid';
    await queue(move, table(12, { expected_update_time: bill.update_time, admin_approval_token: 'secret' }));
    assert.deepEqual([bill.table_id, bill.table_ids, bill.table_names], [12, [12], ['A2']]);
    // The approval token comes with the request but must not stay in the saved bill. Searching the
    // whole text finds it at any depth.
    assert.ok(!JSON.stringify(bill).includes('secret'));
    // An order for pickup has no table, even when the same request names one.
    await queue(move, table(12, { channel: 'pickup' }));
    assert.deepEqual([bill.table_id, bill.table_name, bill.table_ids], [null, '', []]);
    Object.assign(bill, { channel: 'delivery', delivery: { address: 'Jl. Mawar 6', delivery_fee: 5000 } });
    // Only the address is sent, and the fee of 5000 must survive: the delivery is merged, not
    // replaced.
    await queue(move, { delivery: { address: 'Jl. Mawar 16' } });
    assert.deepEqual(bill.delivery, { address: 'Jl. Mawar 16', delivery_fee: 5000 });

    bill.status = 'cancelled';
    await refused(move, table(11), /Closed orders cannot be edited/);
    // The bill is still cancelled, but that it belongs to another outlet is told first.
    bill.store_id = 8;
    await refused(move, table(11), /Order not found in this outlet/);
  });

  test('goes through kitchen and delivery; one that the device lacks is answered all the same', async () => {
    Object.assign(bill.lines[0]!, { kitchen_hold: true });
    bill.delivery_id = 33;
    // This order's own id equals the delivery's number, and it stands first in the list. The
    // delivery must still find bill 101 by its delivery_id.
    state.posData!.orders.unshift(savedOrder({ id: 33 }));
    await queue('POST /api/orders/101/fire-all');
    await queue('PATCH /api/kitchen/orders/101/status', { status: 'ready' });
    await queue('PATCH /api/deliveries/33', { status: 'sent' });
    assert.deepEqual(
      [bill.lines[0]!.kitchen_hold, bill.kitchen_status, bill.delivery_status],
      [false, 'ready', 'sent'],
    );
    // The progress of kitchen and delivery is kept in fields of its own and leaves the bill open
    // to be paid.
    assert.equal(bill.status, 'open');
    // There is no order -4 here, so the reply is made from the request: its id, its fields and a
    // mark that it is pending.
    const { data } = await queue('PATCH /api/orders/-4/status', { status: 'ready' });
    assert.deepEqual(data, { id: -4, status: 'ready', offline_pending: true });
  });

  test('splits where the device can price both bills', async () => {
    const { data } = await queue<{ source: Order; separated: Order }>('POST /api/orders/101/split', {});
    // The total of 1 is taken over from the preview as it is: splitting does not reprice the bill
    // itself.
    assert.deepEqual([data.source, data.source.grand_total], [bill, 1]);
    // The new bill has a local, negative id and is put before the one it came from.
    assert.deepEqual(
      state.posData!.orders.map(({ id }) => id),
      [-1, 101],
    );
    // Without the script that prices both bills there is no preview, and the split is refused.
    Reflect.deleteProperty(globalThis, 'NalvoCheckoutSplit');
    await refused('POST /api/orders/101/split', {}, /Reconnect to Wi-Fi before splitting this bill/);
  });
});
