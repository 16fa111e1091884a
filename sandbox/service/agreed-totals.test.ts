/*
 * These tests drive the demo service through its HTTP routes and check which figures a bill keeps
 * when prices, fees or discounts change after its guests were told a total. The first group sends
 * `_offline.expected`, the register's own lines and totals, and looks at where the service takes
 * them over and where it keeps its own. The second group sends no expectation: there the total
 * comes from the order itself, fixed once paying begins and open again once the cashier changes
 * the order. Amounts are whole numbers small enough to add up by hand.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { sum } from '../../src/shared/money/money';
import type { Order } from '../../src/shared/records';
import { useNewBusiness } from '../../tools/testing/demo-service';

describe('what a register without a network told its guests', () => {
  const business = useNewBusiness();

  test('stands on their bill row by row, though the office has changed its charges since', async () => {
    const { ask } = business;
    // Both fees are global percentages of outlet 1, so they reach the orders below without being
    // named in them.
    const fee = { store_id: 1, calculation: 'percentage', is_global: true, enabled: true };
    const made = async (kind: string, fields: object) => (await ask(`POST /api/resources/${kind}`, fields)).data.id;
    const item_id = await made('items', { store_id: 1, name: 'Crab', sell_price: 100_000, tax_mode: 'on' });
    await made('fees', { ...fee, name: 'PB1', fee_type: 'tax', value: 10, apply_scope: 'taxable_items' });
    await made('fees', { ...fee, name: 'Service', fee_type: 'service', value: 10, apply_scope: 'order' });

    const stamp = { device_id: 'tablet-1', client_id: 'sale-1', captured_at: Date.now() };
    // The register still sells the crab for 80,000 while the menu says 100,000, so a bill that
    // shows 80,000 can only have it from `expected`.
    const line = { item_id, quantity: 1, unit_price: 80_000, line_total: 80_000 };
    // These add up to the grand total below: 80,000 + 8,000 + 6,000 + 2,000 = 96,000. The
    // `fee_total` of 6,000 already holds the 2,000 that is added by hand in the first request.
    const totals = { subtotal: 80_000, discount_total: 0, tax_total: 8_000, fee_total: 6_000, tip_total: 2_000 };
    const expected = { ...totals, grand_total: 96_000, lines: [line] };
    const lines = [{ item_id, quantity: 1, toppings: [] }];
    const placed = (await ask('POST /api/orders', { store_id: 1, channel: 'dine_in', lines })).data as Order;
    const body = { action: 'charges', additional_fee: 2_000, tip: 2_000, _offline: { expected } };
    const { data } = await ask(`PATCH /api/orders/${placed.id}/checkout-adjustments`, body);
    const { fees, grand_total } = data as Order;
    // Of the 6,000 told as fees, 2,000 is the manual row, so the outlet's own service charge is
    // scaled to the 4,000 that is left. Manual rows are never scaled, and the told tip of 2,000 is
    // wholly the manual one.
    assert.deepEqual(
      fees.map(({ fee_name, amount }) => [fee_name, amount]),
      [
        ['Service', 4_000],
        ['PB1', 8_000],
        ['Manual additional fee', 2_000],
        ['Manual tip', 2_000],
      ],
    );
    // The rows have to explain the total: 80,000 + 4,000 + 8,000 + 2,000 + 2,000 = 96,000.
    assert.equal(sum([80_000, ...fees.map(({ amount }) => amount)]), grand_total);

    // The guest hands over 100,000 for 96,000 and leaves the change, so 4,000 comes on top of the
    // 2,000 tip already agreed on: 6,000 in tips and 100,000 in all.
    const rest = { method_key: 'cash', amount: grand_total, tendered_amount: 100_000, keep_change_as_tip: true };
    const order = { store_id: 1, channel: 'dine_in', lines };
    const other = (await ask('POST /api/orders', { ...order, _offline: { ...stamp, expected } })).data as Order;
    const paid = (await ask(`POST /api/orders/${other.id}/payments`, rest)).data as Order;
    assert.deepEqual([paid.outstanding, paid.grand_total, paid.tip_total], [0, 100_000, 6_000]);

    // The register has rounded all of it; by its own count, the service would have rounded nothing.
    const rounded = { ...stamp, client_id: 'sale-2', expected: { ...expected, grand_total: 95_500 } };
    // The parts still come to 96,000, so a told total of 95,500 has to show up as a rounding of
    // -500 and not as a cheaper row.
    const { data: round } = await ask('POST /api/orders', { ...order, _offline: rounded });
    assert.deepEqual([round.grand_total, round.rounding_adjustment], [95_500, -500]);

    // The same without a network: the register also tells what it came to with the tip.
    const told = { ...expected, tip_total: 6_000, grand_total: 100_000 };
    // This order is placed at the menu's price and hears of the register's figures only with its
    // payment. The 4,000 of change is taken off the told tip and total first, giving 2,000 and
    // 96,000, and then added as the tip of this payment; without that step it would count twice.
    const late = (await ask('POST /api/orders', order)).data as Order;
    const charged = { ...rest, _offline: { expected: told } };
    const settled = (await ask(`POST /api/orders/${late.id}/payments`, charged)).data as Order;
    assert.deepEqual([settled.outstanding, settled.grand_total, settled.tip_total], [0, 100_000, 6_000]);

    // Others have taken something off the bill, which the register doesn't know.
    const more = { item_id, quantity: 2, unit_price: 70_000, line_total: 140_000 };
    // The register counts three lines where the bill will have two, so the lists don't match and
    // the told totals are not taken over. The line just added is compared with the end of the told
    // list alone, which is how it still gets its 70,000.
    const all = { ...expected, lines: [line, line, more] };
    const added = { lines: [{ item_id, quantity: 2, toppings: [] }], _offline: { expected: all } };
    const bill = (await ask(`POST /api/orders/${placed.id}/lines`, added)).data as Order;
    assert.deepEqual(
      bill.lines.map(({ unit_price }) => unit_price),
      [80_000, 70_000],
    );
  });

  test('takes back no discount that others have given them since', async () => {
    const { ask } = business;
    const item = { store_id: 1, name: 'Prawns', sell_price: 50_000, tax_mode: 'off' };
    const item_id = (await ask('POST /api/resources/items', item)).data.id;
    const order = { store_id: 1, channel: 'dine_in', lines: [{ item_id, quantity: 2, toppings: [] }] };
    const { id, grand_total } = (await ask('POST /api/orders', order)).data as Order;
    const discount = { action: 'manual_discount', percent: 10 };
    const discounted = (await ask(`PATCH /api/orders/${id}/checkout-adjustments`, discount)).data as Order;
    assert.ok(discounted.grand_total < grand_total);

    // The register's view from before the discount: nothing taken off, nothing paid. `paid_total`
    // decides what happens next, since only an unpaid expectation gives way to a discount made
    // meanwhile.
    const line = { item_id, quantity: 2, unit_price: 50_000, line_total: 100_000 };
    const expected = { subtotal: 100_000, discount_total: 0, grand_total, paid_total: 0, lines: [line] };
    const moved = (await ask(`PATCH /api/orders/${id}`, { guest_count: 3, _offline: { expected } })).data as Order;
    // The guest count is changed, but the bill stays at the discounted total: the service finds a
    // larger discount than the 0 that was told and leaves its own figures alone.
    assert.deepEqual([moved.guest_count, moved.grand_total], [3, discounted.grand_total]);

    const payment = { method_key: 'cash', amount: grand_total, tendered_amount: grand_total };
    // The same expectation with money behind it. As `paid_total` is no longer 0, the discount
    // isn't looked at and the full total stands, which leaves nothing outstanding.
    const told = { ...expected, paid_total: grand_total };
    const paid = (await ask(`POST /api/orders/${id}/payments`, { ...payment, _offline: { expected: told } })).data;
    assert.deepEqual([paid.grand_total, paid.outstanding], [grand_total, 0], 'unless they have paid without it');
  });
});

describe('a bill while the office changes its charges', () => {
  const business = useNewBusiness();

  test('stays for its guests what it was when they began to pay, also when they get something back', async () => {
    const { ask } = business;
    const item = { store_id: 1, name: 'Noodles', sell_price: 46_000, tax_mode: 'on' };
    const item_id = (await ask('POST /api/resources/items', item)).data.id;
    const made = async (fields: object) => {
      const fee = { store_id: 1, calculation: 'percentage', is_global: true, enabled: true, ...fields };
      return (await ask('POST /api/resources/fees', fee)).data.id;
    };
    const service = await made({ name: 'Service', fee_type: 'service', value: 5, apply_scope: 'order' });
    const tax = await made({ name: 'PB1', fee_type: 'tax', value: 10, apply_scope: 'order' });
    const order = { store_id: 1, channel: 'dine_in', lines: [{ item_id, quantity: 1, toppings: [] }] };
    const { id } = (await ask('POST /api/orders', order)).data as Order;
    const pay = async (amount: number) =>
      (await ask(`POST /api/orders/${id}/payments`, { method_key: 'cash', amount })).data as Order;
    // The rate is listed beside the amount on purpose: a row that kept its 2,300 but showed
    // today's 7% would not be the bill that the guests have read.
    const bill = ({ grand_total, outstanding, fees }: Order) => [
      grand_total,
      outstanding,
      ...fees.map(({ fee_name, value, amount }) => `${fee_name} ${value}% ${amount}`),
    ];
    // Service is 5% of 46,000 = 2,300. The tax covers the service charge too: 10% of 48,300 =
    // 4,830. Together with the dish that makes 53,130.
    const charges = ['Service 5% 2300', 'PB1 10% 4830'];

    await ask(`PATCH /api/resources/fees/${service}`, { value: 7 });
    // At the new 7% the service charge would be 3,220. The first payment has to find the old one,
    // so 53,130 - 20,000 leaves 33,130.
    assert.deepEqual(bill(await pay(20_000)), [53_130, 33_130, ...charges]);
    await ask(`PATCH /api/resources/fees/${tax}`, { enabled: false });
    const moved = (await ask(`PATCH /api/orders/${id}`, { guest_count: 3 })).data as Order;
    assert.deepEqual(bill(moved), [53_130, 33_130, ...charges]);
    const paid = await pay(33_130);
    assert.deepEqual(bill(paid), [53_130, 0, ...charges]);
    assert.ok(paid.closed_time);
    assert.equal(paid.tax_added_total, 4830, 'as the shift counts it');
    await ask(`PATCH /api/resources/fees/${service}`, { value: 9 });
    // The first payment, of 20,000, is given back, so exactly that is outstanding again, and the
    // 9% set just before has no effect.
    const refunded = (await ask(`POST /api/payments/${paid.payments[0]!.id}/refund`, {})).data.order as Order;
    assert.deepEqual(bill(refunded), [53_130, 20_000, ...charges]);
  });

  test('still follows its cashier once it was reopened: a dish gets cheaper, its guests move to a dearer table', async () => {
    const { ask } = business;
    const item_id = (await ask('POST /api/resources/items', { store_id: 1, name: 'Rice', sell_price: 50_000 })).data.id;
    const fee = { store_id: 1, name: 'Packing', fee_type: 'other', calculation: 'fixed', is_global: true };
    const { id: packing } = (await ask('POST /api/resources/fees', { ...fee, value: 1000, enabled: true })).data;
    const surcharge = { surcharge_enabled: 1, surcharge_calculation: 'fixed', surcharge_value: 10_000 };
    const lounge = (await ask('POST /api/resources/tables', { store_id: 1, name: 'Lounge', ...surcharge })).data;
    // Orders, pays, changes the packing fee and refunds, which leaves an open order whose agreed
    // charges differ from today's. Each call needs a new `value`: with an unchanged fee both
    // totals would be equal and there would be nothing to hold on to.
    const reopened = async (value: number) => {
      const lines = [{ item_id, quantity: 1, toppings: [] }];
      const { id, grand_total } = (await ask('POST /api/orders', { store_id: 1, channel: 'dine_in', lines }))
        .data as Order;
      const payment = { method_key: 'cash', amount: grand_total };
      const { payments } = (await ask(`POST /api/orders/${id}/payments`, payment)).data as Order;
      await ask(`PATCH /api/resources/fees/${packing}`, { value });
      return (await ask(`POST /api/payments/${payments[0]!.id}/refund`, {})).data.order as Order;
    };

    const { id, lines } = await reopened(2000);
    const change = { action: 'line_discount', lines: [{ id: lines[0]!.id, percent: 10 }] };
    const cheaper = (await ask(`PATCH /api/orders/${id}/checkout-adjustments`, change)).data as Order;
    // 10% of 50,000. A line's discount is one of the terms of an agreement, so the old totals no
    // longer apply to this order.
    assert.equal(cheaper.discount_total, 5000);
    const other = await reopened(3000);
    const moved = (await ask(`PATCH /api/orders/${other.id}`, { table_id: lounge.id })).data as Order;
    // The lounge's fixed surcharge has to appear as a row, although the charges were settled
    // before the move.
    assert.ok(moved.fees.some(({ amount }) => amount === 10_000));
    await ask(`PATCH /api/resources/fees/${packing}`, { enabled: false });
  });

  test('asks no tax for an untaxed dish that has left the menu since', async () => {
    const { ask } = business;
    const made = async (tax_mode: string) => {
      const item = { store_id: 1, name: `Tea ${tax_mode}`, sell_price: 10_000, tax_mode };
      return (await ask('POST /api/resources/items', item)).data.id as number;
    };
    const items = [await made('on'), await made('off')];
    const tax = { store_id: 1, name: 'Tax', fee_type: 'tax', calculation: 'percentage', value: 10 };
    await ask('POST /api/resources/fees', { ...tax, is_global: true, enabled: true });
    // One taxed and one untaxed tea in the same order: the total would move if the tax were asked
    // on both, and also if it were dropped with the deleted items.
    const lines = items.map(item_id => ({ item_id, quantity: 1, toppings: [] }));
    const { id, grand_total } = (await ask('POST /api/orders', { store_id: 1, channel: 'pickup', lines }))
      .data as Order;
    for (const item of items) await ask(`DELETE /api/resources/items/${item}`);
    // Has the fees worked out again after both items are gone from the menu. The result is
    // compared with this order's own earlier total, so other charges of the outlet don't matter.
    const { data } = await ask(`PATCH /api/orders/${id}/checkout-adjustments`, { action: 'default_fees' });
    assert.equal(data.grand_total, grand_total);
  });
});
