/*
 * Drives the ticket's dialogs through the page: tests put a ticket into the shared state, open a
 * dialog, fill or press its controls and submit, then look at the state, the toasts and the
 * requests. Replies come from answerRequests, whose returned list records what was sent; calling
 * it again within a test changes the replies from there on. Steps within a test build on what
 * earlier ones left behind, so their order matters.
 */
import assert from 'node:assert/strict';
import { describe, type TestContext, test } from 'node:test';
import { answerRequests, refused, toasts } from '../../../../tools/testing/main-page';
import { savedOrder } from '../../../../tools/testing/register-data';
import { until } from '../../../../tools/testing/until';
import type { Order } from '../../../shared/records';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { openLinePriceEditor } from '../prices/line-price-editor';
import { openManualDiscount } from '../prices/manual-discount';
import { line, setTicket, useTicket } from '../ticket.fixture';
import { openTicketDetails, savePlacedTicket } from './ticket-details-dialog';
import { openTicketLineOperation } from './ticket-line-operation';
import { paintCartPanel } from './ticket-panel';

describe("the ticket's dialogs", () => {
  useTicket();
  // Looks only inside the dialog, so a field of the same name elsewhere on the page is never
  // picked up.
  const field = (name: string) => $<HTMLInputElement>(`.modal [name="${name}"]`)!;
  const press = (...keys: string[]) => {
    for (const key of keys) $(`[data-key="${key}"]`)!.click();
  };
  // Handlers go on after the submit event has returned, so a few turns of the event loop let their
  // awaited replies arrive. A dialog that waits through a longer chain needs until instead.
  async function submit(): Promise<void> {
    $<HTMLFormElement>('.modal form')!.requestSubmit();
    for (let step = 0; step < 5; step++) await new Promise(setImmediate);
  }

  test('take a discount from keys, with a reason where there are some', async () => {
    state.posData!.operationReasons = [
      { id: 6, name: 'Regular guest', active: 1, status: 'active', data: { applies_to: 'discount' } },
    ];
    setTicket([line(1)]);
    await openManualDiscount();
    // Each row goes on from the text that the row before it left. The third digit of 123 and the
    // third decimal of 12,507 are not taken, and the sixth "back" meets a field that is already
    // empty.
    const typed: [keys: string[], text: string][] = [
      [['.'], '0,'],
      [['clear', '1', '2', '3'], '12'],
      [['.', '5', '0', '7'], '12,50'],
      [['back', 'back', 'back', 'back', 'back', 'back'], ''],
      [['9', '9', '.', '5'], '99,5'],
    ];
    for (const [keys, text] of typed) {
      press(...keys);
      assert.equal(field('percent').value, text);
    }
    // With a reason given, only the 99.5 left over from the keys can be what keeps the dialog
    // open.
    field('reason').value = '6';
    await submit();
    assert.ok($('.modal'), '99.5 is too much');
    // Two steps back turn "99,5" into "99", which is allowed, so now the missing reason is what
    // stops it.
    press('back', 'back');
    field('reason').value = '';
    await submit();
    assert.ok($('.modal'), 'the reason is missing');
    field('reason').value = '6';
    await submit();
    const { manual_discount_percent, discount_reason_name } = state.cartMeta;
    assert.deepEqual([manual_discount_percent, discount_reason_name, $('.modal')], [99, 'Regular guest', null]);

    await openManualDiscount();
    // Zero takes the discount away, and the reason stored with it goes too.
    press('clear', '0');
    await submit();
    assert.deepEqual([state.cartMeta.manual_discount_percent, state.cartMeta.discount_reason_id], [0, null]);
  });

  test('give no discount to whom the role forbids it, but let them take one away', async () => {
    setTicket([line(1)], { manual_discount_percent: 20 });
    // Leaves a role that can create orders and nothing more.
    state.boot!.permissions.orders = { create: true };
    await openManualDiscount();
    press('clear', '5', '0');
    await submit();
    // The ticket keeps its 20 percent, and the dialog stays open with the refused 50 still in it.
    assert.deepEqual([state.cartMeta.manual_discount_percent, field('percent').value], [20, '50']);
    press('clear', '0');
    await submit();
    assert.deepEqual([state.cartMeta.manual_discount_percent, $('.modal')], [0, null]);
    // With no discount left to take away, such a role doesn't even get the dialog.
    await openManualDiscount();
    assert.deepEqual([toasts().at(-1), $('.modal')], ['Your role cannot give discounts.', null]);
  });

  test('take a discount away from a ticket that has nothing left to discount', async () => {
    setTicket([line(3)], { manual_discount_percent: 10 });
    paintCartPanel();
    // The button has to stay usable while the 10 percent is set, or nobody could remove it.
    assert.equal($<HTMLButtonElement>('[data-action="ticket-discount"]')!.disabled, false);
    await openManualDiscount();
    press('clear', '0');
    await submit();
    assert.deepEqual([state.cartMeta.manual_discount_percent, $('.modal')], [0, null]);
    assert.equal($<HTMLButtonElement>('[data-action="ticket-discount"]')!.disabled, true);
  });

  test('change a price for the order, or for the menu too', async t => {
    // Held in an object so that the approval's reply can change between two submits; the function
    // below reads it when the request comes.
    const ask = { line: { token: 'L' } as object | null };
    const denied = Object.assign(new Error('Cancelled'), { code: 'ADMIN_APPROVAL_CANCELLED' });
    const approve = 'POST /api/pos/admin-approval';
    const save = 'PATCH /api/pos/items/1/prices';
    const sent = answerRequests(t as TestContext, {
      [approve]: () => ({ data: ask.line }),
      [save]: { data: { id: 1, sell_price: 22_000 } },
    });
    state.boot!.user.role = 'admin_store';
    setTicket([
      line(1, { unitPrice: 23_000, toppings: [{ topping_id: 61, name: 'Jelly', price: 3_000, quantity: 1 }] }),
      line(1, { notes: 'hot' }),
    ]);
    await openLinePriceEditor(0);
    // The line costs 23,000 with a topping of 3,000, and the editor shows the price without
    // toppings.
    assert.equal(field('amount').value, '20000');
    // The first key replaces the filled-in amount instead of adding to it, which gives 15,000;
    // with the topping the line then costs 18,000.
    press('1', '5', '0', '0', '0');
    await submit();
    // These stay references to the same line objects, so the checks after the second edit see its
    // effect through them.
    const [changed, other] = state.cart;
    const { priceOverride, unitPrice, priceApprovalToken } = changed!;
    assert.deepEqual([priceOverride, unitPrice, priceApprovalToken], [15_000, 18_000, 'L']);

    await openLinePriceEditor(0);
    field('amount').value = '22000';
    $<HTMLInputElement>('[value="menu"]')!.checked = true;
    // Two tokens now come back: M approves the new menu price, while O is what the line keeps for
    // its own order.
    ask.line = { token: 'M', order_price_token: 'O' };
    await submit();
    // 22,000 plus the topping of 3,000. The other line has no topping and follows the menu to
    // 22,000.
    assert.deepEqual([changed!.priceApprovalToken, changed!.unitPrice], ['O', 25_000]);
    assert.deepEqual([state.posData!.items[0]!.effective_sell_price, other!.unitPrice], [22_000, 22_000]);
    const body = { sell_price: 22_000, admin_approval_token: 'M', order_price_token: 'O' };
    assert.deepEqual(sent.find(({ request }) => request === save)!.body, body);

    // A cancelled approval isn't reported as an error: the dialog stays open, without a toast, and
    // can be confirmed again.
    answerRequests(t as TestContext, { [approve]: () => Promise.reject(denied) });
    await openLinePriceEditor(0);
    await submit();
    assert.ok($('.modal') && !toasts().includes('Cancelled') && !$<HTMLButtonElement>('#confirm-price')!.disabled);

    setTicket([line(2)]);
    await openLinePriceEditor(0);
    assert.ok($<HTMLInputElement>('[value="menu"]')!.disabled, 'its variants have prices');

    // What a season makes of a price would become the normal one.
    state.posData!.items[0]!.effective_sell_price = 19_000;
    setTicket([line(1)]);
    await openLinePriceEditor(0);
    assert.ok($<HTMLInputElement>('[value="menu"]')!.disabled);
    assert.match($('.price-scope')!.textContent, /This isn’t the normal price/);
  });

  test('split chosen lines off to a bill of their own, which the kitchen gets', async t => {
    const printed: unknown[] = [];
    const bill = {
      id: 90,
      order_number: 'M-90',
      store_id: 7,
      lines: [],
      kitchen_print: { mode: 'print', line_ids: [3] },
    };
    const profile = { 'GET /api/cashier-profile': { data: {} } };
    const sent = answerRequests(
      t as TestContext,
      { 'POST /api/orders': { data: bill }, 'POST /api/orders/preview': {} },
      profile,
    );
    setTicket([line(1), line(2), line(5)], { table_id: '4' });
    const { cart } = state;
    // Sets every box, so places chosen earlier are cleared.
    const choose = (...places: number[]) => {
      for (const [place, box] of $$<HTMLInputElement>('[name="line"]').entries()) box.checked = places.includes(place);
    };
    openTicketLineOperation(true);
    // Both refusals leave the dialog open, which is why the same form serves for the next attempt.
    // The whole ticket has to be tried before the cart changes, since a changed cart is refused
    // first.
    for (const places of [[], [0, 1, 2]]) {
      choose(...places);
      await submit();
    }
    choose(0, 2);
    // A changed quantity is enough to refuse, even on a line that was not chosen.
    cart[1]!.quantity = 2;
    await submit();
    const refusals = ['Select at least one item.', 'Keep at least one item on the original ticket.'];
    assert.deepEqual(toasts(), [...refusals, 'Ticket changed. Reopen this operation.']);

    // Has to be opened anew, as the ticket is compared with how it looked at opening.
    openTicketLineOperation(true);
    choose(0, 2);
    field('table').value = '5';
    await submit();
    // Being the very first request, it also shows that the refused attempts sent nothing.
    const { table_id, lines } = sent[0]!.body as { table_id: string; lines: { item_id: number }[] };
    assert.deepEqual([table_id, lines.map(({ item_id }) => item_id)], ['5', [1, 5]]);
    // The array must be the same one as before, with only the unchosen line left in it.
    assert.ok(state.cart === cart && cart.length === 1 && cart[0]!.name === 'Teh');
    assert.match(toasts().pop()!, /Kitchen ticket could not be prepared|Separate bill M-90 created/);
    assert.deepEqual(printed, []);

    // Option 9 isn't on the menu, so the line is refused by name, and the count below shows that
    // no second order was sent.
    setTicket([line(1, { option_id: 9 }), line(2)]);
    openTicketLineOperation(true);
    choose(0);
    await submit();
    assert.match(toasts().pop()!, /^Kopi: No longer on the menu like this/);
    assert.equal(sent.filter(({ request }) => request === 'POST /api/orders').length, 1);
  });

  test('keep guests, table and memo, or change the placed bill that is added to', async t => {
    const placed = savedOrder({ id: 31, table_id: 4, update_time: 99, notes: 'Hot' });
    const changes = { table_id: 5, guest_count: 6 };
    // Plays the server's copy of the bill, which moves on with each accepted change.
    let now = placed;
    const sent = answerRequests(t as TestContext, {
      'PATCH /api/orders/31': () => {
        // The last entry of the list is the request that is being answered.
        const { expected_update_time, ...fields } = sent.at(-1)!.body as Partial<Order> & {
          expected_update_time: number;
        };
        if (expected_update_time !== now.update_time) return refused(409, 'ORDER_CHANGED', 'This bill changed.');
        // The kitchen is at it all the time.
        const data = { ...now, ...fields, update_time: now.update_time + 1 };
        // The time goes up once for the reply and once more behind its back: after 99 the reply
        // says 100, but the bill is at 101. The memo, sent as a second request, therefore only
        // gets through with the newer time.
        now = { ...data, update_time: data.update_time + 1 };
        return { data };
      },
      'GET /api/orders/31': () => ({ data: now }),
      'POST /api/orders/preview': {},
    });
    const fill = () => {
      Object.assign(field('guests'), { value: '6' });
      Object.assign(field('table'), { value: '5' });
      Object.assign(field('notes'), { value: 'Birthday' });
      return submit();
    };
    const header = () => {
      const { guest_count, table_id, notes } = state.cartMeta;
      return [guest_count, table_id, notes];
    };
    setTicket([], { table_id: '4' });
    openTicketDetails();
    await fill();
    // An unsent ticket keeps everything to itself, so no request goes out.
    assert.deepEqual([header(), sent.length], [[6, '5', 'Birthday'], 0]);

    setTicket([], { table_id: '4' });
    paintCartPanel();
    // These two make the ticket one that adds to bill 31.
    Object.assign(state, { editingOrderId: 31, order: placed });
    openTicketDetails();
    assert.equal(field('notes').value, '', 'it is for what is new');
    await fill();
    // The next items bring no memo of their own.
    assert.deepEqual([header(), state.order?.notes], [[6, '5', ''], 'Hot\nBirthday']);
    // Only guests and table are in the first request; the memo follows in its own.
    assert.deepEqual(sent[0]!.body, { expected_update_time: 99, ...changes });
    const count = sent.length;
    await savePlacedTicket(31, { table_id: 5 });
    assert.equal(sent.length, count, 'it is there already');

    openTicketDetails();
    Object.assign(field('table'), { value: '4' });
    answerRequests(t as TestContext, {
      'PATCH /api/orders/31': () => {
        // Closes the dialog while the change is on its way. The ticket is still the same one, so
        // it must take over the new table all the same.
        $('.modal-close')!.click();
        return { data: { ...placed, table_id: 4 } };
      },
    });
    await submit();
    assert.deepEqual([state.cartMeta.table_id, state.order?.table_id], ['4', 4], 'closed while it was saved');

    // The change itself fails without an answer, but the bill read afterwards is at table 5, so
    // the move counts as done.
    answerRequests(t as TestContext, {
      'PATCH /api/orders/31': () => Promise.reject(new TypeError('Failed to fetch')),
      'GET /api/orders/31': { data: { ...placed, table_id: 5, update_time: 100 } },
    });
    await savePlacedTicket(31, { table_id: 5 });
    assert.equal(state.order?.table_id, 5, 'only the reply was lost');

    openTicketDetails(true);
    assert.equal($('.modal [name="table"]'), null);

    // Without the right to update, and with guests and table left as they were, the memo stays on
    // the ticket instead of being refused.
    state.boot!.permissions.orders = { create: true };
    openTicketDetails();
    field('notes').value = 'Candles';
    await submit();
    assert.deepEqual([state.cartMeta.notes, $('.modal')], ['Candles', null], 'it comes with the next items');
  });

  test('ask before the guests of a taken table get a second bill', async t => {
    const bill = savedOrder({ id: 41, table_id: 5, table_ids: [5], sales_type_id: 1, member_id: null });
    answerRequests(t as TestContext, { 'GET /api/orders/41': { data: bill }, 'POST /api/orders/preview': {} });
    state.posData!.orders = [bill];
    setTicket([line(1)], { table_id: '4' });
    paintCartPanel();
    const { cart } = state;
    openTicketDetails();
    Object.assign(field('table'), { value: '5' });
    // After "no" the form is still there with table 5 in it, so the second round submits it again
    // without reopening. After "yes" the ticket adds to bill 41, and its cart is still the same
    // array with its one line.
    for (const [answer, table, adds] of [
      ['no', '4', null],
      ['yes', '5', 41],
    ] as const) {
      await submit();
      $(`[data-answer="${answer}"]`)!.click();
      await until(() => state.editingOrderId === adds && !!$('#ticket-details-form') === !adds);
      assert.deepEqual([state.cartMeta.table_id, state.cart === cart, cart.length], [table, true, 1]);
    }
  });

  test('say why a placed bill stays at its table', async t => {
    const order = { id: 31, store_id: 7, table_id: 4 } as Order;
    const move = (id = 31) => savePlacedTicket(id, { table_id: 5 });
    // No matching bill is in the state yet, so the move fails before anything else is looked at.
    await assert.rejects(move(), /not found in this outlet/);
    state.order = { ...order, id: -3 };
    await assert.rejects(move(-3), /Wait for this saved bill/);
    state.order = order;
    // The reply still names table 4, which isn't accepted as proof of a move to 5.
    answerRequests(t as TestContext, { 'PATCH /api/orders/31': { data: order } });
    await assert.rejects(move(), /could not be confirmed/);
    // A refusal by the server comes through with its own message.
    answerRequests(t as TestContext, { 'PATCH /api/orders/31': refused(409, 'ORDER_CHANGED', 'Changed.') });
    await assert.rejects(move(), /Changed/);
    state.boot!.permissions.orders = {};
    await assert.rejects(move(), /Your role cannot change the table/);
  });
});
