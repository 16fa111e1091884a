/*
 * Plays through what happens to a bill once money has been paid on it: returns, refunds, tips,
 * discounts, vouchers and guests who order more. The tests send requests through ask to one demo
 * service and reach into its records where no request would set the scene. open, change and cash
 * build the bills, each giving back the order of the reply for the next step. Since the demo data
 * is shared, what one test leaves switched on can change the prices in the next, so several of
 * them put back what they changed.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Item, Member, Order, PaymentMethod, SalesType, Table } from '../../../../src/shared/records';
import { useDemoService } from '../../../../tools/testing/demo-service';
import type { Row } from '../../demo/demo-business';
import { sendGuestRequest } from '../../live/guest-requests';

describe('a bill and the money that was paid for it', () => {
  const demo = useDemoService();
  const { ask } = demo;
  let coffee: Item & Row;

  before(() => {
    const { records } = demo.service;
    coffee = records.first<Item & Row>('items', { store: 1, where: { name: 'Cappuccino' } })!;
    // Clears the demo's promotions, so that discounts in the tests come only from what a test sets
    // up itself.
    for (const row of records.list('promotions')) records.remove('promotions', row);
  });

  // Takes the method and the rest of the path as one text: 'POST /lines' for order 7 becomes POST
  // /api/orders/7/lines. A refusal fails the test here with the service's message, so tests that
  // expect one call ask directly.
  const change = async (order: Order, request: string, body: object): Promise<Order> => {
    const [method, path] = request.split(' ');
    // Sends the version of the order that was passed in, so a stale object is refused. Payments go
    // without it, which lets a test pay with an older copy of the bill.
    const { data, error } = await ask(`${method} /api/orders/${order.id}${path}`, {
      ...body,
      ...(path === '/payments' ? {} : { expected_update_time: order.update_time }),
    });
    assert.ok(data, error?.message);
    return data;
  };
  const open = async (quantities: number[], more: object = {}): Promise<Order> => {
    const line = { item_id: coffee.id, variant_ids: [], toppings: [], combo_selections: [] };
    // Makes one line per number, all of the same coffee: [1, 1] is two lines, [2] a single line of
    // two.
    const lines = quantities.map(quantity => ({ ...line, quantity }));
    return (await ask('POST /api/orders', { store_id: 1, channel: 'dine_in', lines, ...more })).data;
  };
  // Reads the open bills anew at each call, so a table taken a moment ago isn't handed out again.
  // Closed bills don't hold their table.
  const freeTables = () => {
    const { records } = demo.service;
    const taken = records.list('orders', { where: { closed_time: null } }).flatMap(order => order.table_ids);
    return records.list<Table & Row>('tables', { store: 1 }).filter(({ id }) => !taken.includes(id));
  };
  // Pays in cash unless more says otherwise, as it is spread last and can replace the method or
  // the amount.
  const cash = (order: Order, amount: number, more: object = {}) =>
    change(order, 'POST /payments', { method_key: 'cash', amount, ...more });

  test('never comes to less than that', async () => {
    const placed = await open([1, 1]);
    // Two equal coffees, three quarters paid: giving one back or taking half off would leave about
    // 50% of the price, less than the 75% paid, so both have to be refused.
    const paid = await cash(placed, placed.grand_total * 0.75);
    const lines = [{ id: paid.lines[0]!.id, quantity: 0 }];
    const { status, error } = await ask(`PATCH /api/orders/${paid.id}/lines`, { lines });
    assert.deepEqual([status, error.message], [409, 'Refund the payment before returning items.']);
    const discount = { action: 'manual_discount', percent: 50 };
    const adjustments = `PATCH /api/orders/${paid.id}/checkout-adjustments`;
    // The missing reason is reported before the payment is looked at. With a reason given, the
    // same discount then fails because of the money.
    assert.equal((await ask(adjustments, discount)).error.code, 'REASON_REQUIRED');
    assert.equal((await ask(adjustments, { ...discount, operation_reason_id: 1 })).status, 409);
    await ask(`POST /api/payments/${paid.payments[0]!.id}/refund`, {});
    const report = 'GET /api/reports/summaries/item-returns?store_id=1&from=2020-01-01&to=2099-12-31';
    // Taken before the return and again after it, since the demo may hold returns of its own; only
    // the difference belongs to this bill.
    const before = (await ask(report)).data.totals;
    // The same request as the one refused above goes through after the refund. One of the two
    // lines is left, and the other counts in the report.
    const returned = await ask(`PATCH /api/orders/${paid.id}/lines`, { lines });
    assert.deepEqual([returned.data.status, returned.data.lines.length], ['confirmed', 1]);
    const after = (await ask(report)).data.totals;
    assert.deepEqual(
      [after.quantity - before.quantity, after.net_sales - before.net_sales],
      [1, paid.lines[0]!.line_total],
    );
  });

  test('is charged for time by the minutes that its price was for', async () => {
    const { records } = demo.service;
    // Reads the item afresh before each change, so one call doesn't undo the fields set by the one
    // before.
    const sellsBy = (fields: Partial<Item>) => records.change('items', records.get('items', coffee.id)!, fields);
    sellsBy({ is_time_item: true, time_unit_minutes: 15 });
    const placed = await open([1]);
    // Changed after the order but before the clock starts. The session has to keep the 15 minutes
    // under which the coffee was sold.
    sellsBy({ time_unit_minutes: 30 });
    await ask(`POST /api/orders/${placed.id}/timed-items/${placed.lines[0]!.id}`, { action: 'start' });
    const begun: Order = (await ask(`GET /api/orders/${placed.id}`)).data;
    assert.equal(begun.lines[0]!.timed_session!.unit_minutes, 15);
    // The coffee is shared by all tests, so it goes back to being sold by the piece.
    sellsBy({ is_time_item: false });
  });

  test('forgets points that were given back, in the archive too', async () => {
    const { id: member_id } = demo.service.records.list<Member & Row>('members').find(one => one.points_balance! > 10)!;
    const placed = await open([1], { member_id });
    // An amount of 0 with 10 points pays by points alone. The check for paid_total at the end
    // proves that they were worth something, or a points_amount of 0 would show nothing.
    const points = await cash(placed, 0, { member_id, points_used: 10 });
    await ask(`POST /api/payments/${points.payments[0]!.id}/refund`, {});
    const paid = await cash((await ask(`GET /api/orders/${placed.id}`)).data, placed.grand_total);
    // Ends the range far beyond now, so the bill just paid is sure to lie inside.
    const query = `store_id=1&type=all&source=all&page_size=20&start=0&end=${Date.now() * 2}`;
    const { data } = await ask(`GET /api/order-library?${query}`);
    const row = data.find((order: Order) => order.id === paid.id);
    assert.deepEqual([points.paid_total > 0, row.points_amount], [true, 0]);
  });

  test('says whether its member has their birthday, for the register to greet them', async () => {
    const [citra, kirana] = ['Citra Pelangi', 'Kirana Halimun'].map(
      name => demo.service.records.first('members', { where: { name } })!,
    );
    // Without a date of birth the second member can't have a birthday on the day the tests happen
    // to run. The flag has to follow the bill from one member to the other.
    demo.service.records.change('members', kirana!, { date_of_birth: null });
    const bill = await open([1], { member_id: citra!.id });
    assert.equal(bill.member_birthday_today, true);
    const other = await change(bill, 'PATCH /checkout-adjustments', { action: 'member', member_id: kirana!.id });
    assert.deepEqual([other.member_name, other.member_birthday_today], ['Kirana Halimun', false]);
  });

  test('has what a register without a network took, though the office has switched off how', async () => {
    const [settings, { id, grand_total }] = [(await ask('GET /api/payment-methods?store_id=1')).data, await open([1])];
    const set = (methods: PaymentMethod[]) => ask('PUT /api/payment-methods', { store_id: 1, methods });
    // Switches off a single method and keeps the rest, so a refusal can come from nothing else.
    const others = settings.methods.map((row: PaymentMethod) =>
      row.key === 'qris' ? { ...row, enabled: false } : row,
    );
    await set(others);
    // The same body is sent twice: directly, where the method is refused, and as a command saved
    // on a device, where it is accepted.
    const body = { method_key: 'qris', amount: grand_total };
    assert.equal((await ask(`POST /api/orders/${id}/payments`, body)).error.code, 'PAYMENT_METHOD');
    // Each command has its own operation_id and the next sequence of its device; the second one
    // below counts on to 2 for that reason.
    const device = { operation_id: crypto.randomUUID(), device_id: crypto.randomUUID(), sequence: 1 };
    const saved = { store_id: 1, method: 'POST', path: `/api/orders/${id}/payments`, body, captured_at: Date.now() };
    const { data } = await ask('POST /api/pos/local-command', { ...device, ...saved });
    assert.deepEqual([data.outstanding, data.payments[0].method_key], [0, 'qris']);

    // Goes a step further and removes the method altogether. The payment still has to come in,
    // with a key and a readable name.
    await set(others.filter(({ key }: PaymentMethod) => key !== 'qris'));
    const late = { ...saved, path: `/api/orders/${(await open([1])).id}/payments` };
    const other = { ...device, operation_id: crypto.randomUUID(), sequence: 2 };
    const [payment] = (await ask('POST /api/pos/local-command', { ...other, ...late })).data.payments;
    assert.deepEqual([payment.method, payment.payment_method_name], ['qris', 'QRIS']);
    // Puts the methods back as they were read at the start.
    await set(settings.methods);
  });

  test('ends what its guests have called for', async () => {
    // Takes order_number out to name the notice by it; the payment below gets it back to be a
    // whole order again.
    const { order_number, ...bill } = await open([1]);
    const call = { store_id: 1, company_id: 1, kind: 'payment_notice', status: 'pending', order_number };
    demo.service.records.create('guest-notices', call);
    const isListed = async () => {
      const { data } = await ask('GET /api/pos-inbox?store_id=1&kind=payment_notice&status=pending');
      return data.some((notice: typeof call) => notice.order_number === order_number);
    };
    // Checked before paying as well, since an empty list afterwards would prove nothing if the
    // notice had never been listed.
    assert.equal(await isListed(), true);
    await cash({ ...bill, order_number }, bill.grand_total);
    assert.equal(await isListed(), false);
  });

  test('keeps its table and its kind of sale as long as that would make it cheaper than what was paid', async () => {
    const types = demo.service.records.list<SalesType & Row>('sales-types', { store: 1 });
    const bill = await open([4], { sales_type_id: types[0]!.id });
    // Leaves just 100 open, so the move to pickup is refused as soon as it lowers the total by
    // more than that.
    const paid = await cash(bill, bill.grand_total - 100);
    const takeaway = { sales_type_id: types.find(({ channel }) => channel === 'pickup')!.id, channel: 'pickup' };
    const { status, error } = await ask(`PATCH /api/orders/${paid.id}`, takeaway);
    assert.deepEqual([status, error?.code], [409, 'ORDER_PAID']);
    // A change that doesn't touch the price passes on the same bill, so it is the lower total that
    // is refused and not every change after a payment.
    assert.equal((await ask(`PATCH /api/orders/${paid.id}`, { guest_count: 3 })).data.guest_count, 3);
  });

  test('asks no tip any more that went back with its payment, and keeps the others', async () => {
    const member = demo.service.records.list<Member & Row>('members', { where: { company_id: 1 } })[0]!;
    // Reads the member anew at each call; the member above is what was spent before the bill.
    const spent = () => demo.service.records.get<Member & Row>('members', member.id)!.total_spend;
    const placed = await open([1], { member_id: member.id });
    const due = placed.grand_total;
    // Hands over 2,000 more than is due and leaves the change as a tip, which raises the bill to
    // due + 2,000.
    const kept = { tendered_amount: due + 2_000, keep_change_as_tip: true };
    const paid = await cash(placed, due, kept);
    assert.equal(paid.grand_total, due + 2_000);
    const { data } = await ask(`POST /api/payments/${paid.payments[0]!.id}/refund`, {});
    const { order } = data;
    // After the refund both the total and what is open are back at due. If the tip stayed, the
    // guest would be asked for 2,000 that went back already.
    assert.deepEqual([order.grand_total, order.outstanding, order.cash_change_tip_total], [due, due, 0]);
    assert.equal(spent(), member.total_spend);

    // Sets two kinds of tips at 500 each straight in the records. Entering a tip of 1,000 then has
    // to give a manual_tip_total of 1,500, so 500 of the earlier tips live on in it.
    demo.service.records.change('orders', order, { cash_change_tip_total: 500, manual_tip_total: 500 });
    const entered = { action: 'charges', additional_fee: 0, tip: 1_000 };
    const tipped = await ask(`PATCH /api/orders/${order.id}/checkout-adjustments`, entered);
    assert.equal(tipped.data.manual_tip_total, 1_500);
  });

  test('is the same bill for every register that opens its payment, until its fees change', async () => {
    const placed = await open([1], { sales_type_id: demo.service.records.first('sales-types', { store: 1 })!.id });
    const refresh = (order: Order) => change(order, 'PATCH /checkout-adjustments', { action: 'default_fees' });
    // Nothing has changed since the order was placed, so the bill isn't saved and keeps its
    // update_time.
    assert.equal((await refresh(placed)).update_time, placed.update_time);
    const fee = demo.service.records.first('fees', { store: 1, where: { fee_type: 'service' } })!;
    demo.service.records.change('fees', fee, { value: Number(fee.value) + 5 });
    // Can pass the old placed again, because the first refresh saved nothing and its version still
    // holds. The raised fee now makes the bill both newer and dearer.
    const raised = await refresh(placed);
    assert.ok(raised.update_time > placed.update_time && raised.grand_total > placed.grand_total);
  });

  test('loses each discount that is taken off it, and all of them at once', async () => {
    const { records } = demo.service;
    const hour = { name: 'Hour', enabled: true, auto_apply: true, applies_outlet: true, allow_other_discounts: true };
    const rule = {
      scope: 'item',
      item_selection: 'all',
      marketing_plan: 'item_percentage',
      discount_type: 'percentage',
    };
    // Covers every weekday from 00:00 to 23:59, so the offer applies whenever the tests are run.
    const days = { weekdays: '0,1,2,3,4,5,6', start_time: '00:00', end_time: '23:59' };
    const offer = records.create('promotions', { ...hour, ...rule, ...days, value: 20, store_id: 1, company_id: 1 });
    const adjust = (order: Order, body: object) => change(order, 'PATCH /checkout-adjustments', body);
    const placed = await open([1]);
    assert.ok(placed.promotions!.length && placed.discount_total > 0);
    const single = await adjust(placed, { action: 'remove_discount', kind: 'promotion' });
    assert.equal(single.discount_total, 0);
    const whole = { action: 'manual_discount', percent: 10, operation_reason_id: 1 };
    // Works from the inside out, as each change needs the version from the reply before it: first
    // the promotion returns, then 10% comes on top. Together they have to take off more than the
    // promotion's 20% alone.
    const lowered = await adjust(await adjust(single, { action: 'promotions', enabled: true }), whole);
    assert.ok(lowered.discount_total > placed.discount_total);
    assert.equal((await adjust(lowered, { action: 'remove_discounts' })).discount_total, 0);
    // Removed again, or the coffees of the tests below would be 20% cheaper.
    records.remove('promotions', offer);
  });

  test('keeps its member without what their card takes off, until they are chosen again', async () => {
    const { records } = demo.service;
    const offers = { card_discount_type: 'percentage', card_discount_percent: 20, card_discount_scope: 'all' };
    const plain = { company_id: 1, phone: '0812', name: 'Wulan', active: true, points_balance: 0 };
    const { id: member_id } = records.create('members', { ...plain, ...offers });
    const adjust = (order: Order, body: object) => change(order, 'PATCH /checkout-adjustments', body);
    // Both ways of taking off the discount have to leave the member on the bill, so each is tried
    // on a new one.
    for (const removal of [{ action: 'remove_discount', kind: 'member' }, { action: 'remove_discounts' }]) {
      const placed = await open([1], { member_id });
      assert.deepEqual([placed.member_card_discount_type, placed.discount_total > 0], ['percentage', true]);
      const full = await adjust(placed, removal);
      assert.deepEqual([full.member_id, full.discount_total], [member_id, 0]);
      // Adding a coffee is where the card's discount could slip back in unasked; it has to stay at
      // 0.
      const more = await change(full, 'POST /lines', { lines: [{ item_id: coffee.id, quantity: 1 }] });
      assert.equal(more.discount_total, 0);
      const again = await adjust(more, { action: 'member', member_id });
      // With the member chosen anew, 20% off two coffees is twice the 20% off one.
      assert.equal(again.discount_total, placed.discount_total * 2);
    }
  });

  test('uses up the voucher that settles its rest, and gives it back once', async () => {
    const { records } = demo.service;
    const voucher = { name: 'Rest', code: 'REST', enabled: true, discount_type: 'fixed', value: 5_000, usage_limit: 1 };
    const { id } = records.create('vouchers', { ...voucher, company_id: 1, store_id: 1 });
    const used = () => records.get('vouchers', id)!.used_count;
    const redeem = (order: Order) => change(order, 'PATCH /checkout-adjustments', { action: 'voucher', code: 'REST' });
    // Tells what the bill comes to with the voucher. Its code is then taken off, and exactly that
    // sum is paid in cash, so only the worth of the voucher is left open.
    const lowered = await redeem(await open([1]));
    const whole = await change(lowered, 'PATCH /checkout-adjustments', { action: 'remove_discount', kind: 'code' });
    // The voucher comes after the cash and settles the bill without another payment. That is the
    // case where changeBill itself has to count the code as used.
    const settled = await redeem(await cash(whole, lowered.grand_total));
    assert.deepEqual([settled.outstanding, used()], [0, 1]);
    await ask(`POST /api/payments/${settled.payments[0]!.id}/refund`, {});
    // The refund opens the bill again, and the count falls back from 1 to 0.
    assert.equal(used(), 0);
  });

  test("takes no guest's code that is worth more than what is left to pay", async () => {
    const { records } = demo.service;
    const voucher = { name: 'Grand', code: 'GRAND', enabled: true, discount_type: 'fixed', value: 999_000 };
    records.create('vouchers', { ...voucher, company_id: 1, store_id: 1 });
    const table = freeTables()[0]!;
    const placed = await open([4], { table_id: table.id });
    // Leaves 1,000 to pay, far less than the 999,000 of the voucher.
    await cash(placed, placed.grand_total - 1_000);
    const items = [{ item_id: coffee.id, quantity: 1, name: '' }];
    const request = sendGuestRequest(demo.service, { table_name: table.name, items });
    const withCode = records.change('qr-requests', request, { voucher_code: voucher.code });
    const accept = () => ask(`PATCH /api/qr-approvals/${request.id}`, { status: 'approved' });
    assert.equal((await accept()).error?.code, 'OFFER');
    // Accepting the same request without its code shows that the code alone stood in the way.
    records.change('qr-requests', withCode, { voucher_code: '' });
    assert.equal((await accept()).status, 200);
  });

  test('gets no dishes of those who sit at its table since, when it is opened again', async () => {
    const table = freeTables()[0]!;
    const before = await open([1], { table_id: table.id });
    // Full payment closes the first bill and frees its table, so a second one can be opened there.
    const paid = await cash(before, before.grand_total);
    const after = await open([2], { table_id: table.id });
    // Opens the first bill again, so now two open bills belong to the one table, and the guest's
    // request has to pick the later one.
    await ask(`POST /api/payments/${paid.payments[0]!.id}/refund`, {});
    const items = [{ item_id: coffee.id, quantity: 1, name: '' }];
    const request = sendGuestRequest(demo.service, { table_name: table.name, items });
    await ask(`PATCH /api/qr-approvals/${request.id}`, { status: 'approved' });
    const lines = async ({ id }: Order) => (await ask(`GET /api/orders/${id}`)).data.lines.length;
    // The second bill began as one line of two coffees, so a count of 2 means that the guest's
    // coffee went there.
    assert.deepEqual([await lines(before), await lines(after)], [1, 2]);
  });

  test("stays the cashier's when a guest adds to it", async () => {
    // A promotion of 50% on the whole order that is for cashiers only; the bill opened at the
    // register gets it.
    const half = { name: 'Half', enabled: true, auto_apply: true, applies_outlet: true, cashier_only: true };
    const offer = { discount_type: 'percentage', value: 50, scope: 'order', company_id: 1, store_id: 1 };
    const promotion = demo.service.records.create('promotions', { ...half, ...offer });
    const table = freeTables()[0]!;
    const placed = await open([5], { table_id: table.id });
    assert.ok(placed.discount_total! > 0);
    const items = [{ item_id: coffee.id, quantity: 1, name: '' }];
    const request = sendGuestRequest(demo.service, { table_name: table.name, items });
    await ask(`PATCH /api/qr-approvals/${request.id}`, { status: 'approved' });
    const bill: Order = (await ask(`GET /api/orders/${placed.id}`)).data;
    assert.equal(bill.lines.length, 2);
    const paid = await cash(bill, bill.grand_total);
    // Paying must not work the bill out anew without the promotion: the total stays as it was
    // shown, and nothing is left open.
    assert.deepEqual([paid.grand_total, paid.outstanding], [bill.grand_total, 0]);

    // A guest's own bill has no part in it, also not one that was split off.
    const own = sendGuestRequest(demo.service, {
      table_name: freeTables()[0]!.name,
      items: [{ ...items[0]!, quantity: 4 }],
    });
    const { order_id } = (await ask(`PATCH /api/qr-approvals/${own.id}`, { status: 'approved' })).data;
    const guests: Order = (await ask(`GET /api/orders/${order_id}`)).data;
    // Splits two of the four coffees off to another free table. The bill before, what stays and
    // what was split off all have to be without a discount.
    const lines = [{ id: guests.lines[0]!.id, quantity: 2 }];
    const asked = { lines, channel: 'dine_in', sales_type_id: guests.sales_type_id, table_id: freeTables()[0]!.id };
    const { source, separated } = (await ask(`POST /api/orders/${order_id}/split`, asked)).data;
    assert.deepEqual(
      [guests, source, separated].map(({ discount_total }) => discount_total),
      [0, 0, 0],
    );
    demo.service.records.remove('promotions', promotion);
  });
});
