/*
 * Paints the ticket panel from prepared carts and bills and reads the result from the page. Three
 * things are covered: what the panel shows for a ticket, which elements and objects survive a
 * repaint, and how typed header and address fields travel to the state and the server. Several
 * tests change the state in place and paint again without a new ticket, because that is what the
 * patching has to notice.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests, refused, toasts } from '../../../../tools/testing/main-page';
import { savedOrder } from '../../../../tools/testing/register-data';
import type { Order } from '../../../shared/records';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { billHeadSaved } from '../bill-head';
import { contactOf } from '../placing/order-payload';
import { cartPricingKey } from '../prices/cart-preview';
import { line, setTicket, useTicket } from '../ticket.fixture';
import { beginTicket } from '../ticket-in-hand';
import { keepBillAddress } from './bill-address';
import { addToLine, takeFromLine } from './line-quantity';
import { refreshCart } from './refresh-cart';
import { keepTypedHeader, syncCartMeta } from './ticket-header-fields';
import { paintCartPanel } from './ticket-panel';

describe('the ticket panel', () => {
  useTicket({ permissions: { item_prices: { read: true } } });
  // Runs of white space become one blank, so the layout of the templates doesn't matter to the
  // expected texts.
  const text = (selector: string) => $(selector)?.textContent?.replace(/\s+/g, ' ').trim();
  // In the order of the expected lists: place, hold, discount.
  const disabled = () =>
    ['#review-order', '[data-action="hold-order"]', '[data-action="ticket-discount"]'].map(
      selector => $<HTMLButtonElement>(selector)!.disabled,
    );

  test('offers what can be done with the ticket as it is', () => {
    paintCartPanel();
    assert.deepEqual([text('.ticket-empty h3'), disabled()], ['Add items', [true, true, true]]);
    // The first line stands at its minimum of 3, the second is a gift above its own minimum. So
    // one delete button and one price button are expected.
    setTicket([line(5, { quantity: 3 }), line(2, { quantity: 2, is_gift: true, unitPrice: 0 })]);
    paintCartPanel();
    assert.deepEqual(disabled(), [false, false, false]);
    assert.deepEqual($$('.removes-item').length, 1, 'only the line at its minimum goes');
    assert.deepEqual([$$('[data-cart-price]').length, $$('.ticket-line-price').pop()!.textContent], [1, 'FREE']);
    state.cartMeta.hold_all_items = true;
    paintCartPanel();
    // A paused ticket can't be placed, while its hold button stays usable and now reads "Resume".
    assert.deepEqual([disabled(), text('[data-action="hold-order"]')], [[true, false, false], 'Resume']);
    assert.match(text('.cashier-ticket-lines')!, /^Ticket paused/);
    Object.assign(state.cartMeta, { hold_all_items: false, channel: 'delivery' });
    paintCartPanel();
    assert.match(text('.cashier-ticket-lines')!, /^SateMinimum 3.*Teh/);
  });

  test('merges equal lines, and leaves list, lines and controls what they were', () => {
    // In plain floating point 0.1 + 0.2 gives 0.30000000000000004; the merged line must hold
    // exactly 0.3.
    const first = line(1, { quantity: 0.1 });
    const tea = line(2);
    setTicket([first, tea]);
    paintCartPanel();
    // Kept to prove that merging changes this very array: the panel takes another array for
    // another ticket.
    const { cart } = state;
    const [, more] = $$('[data-cart-inc]');
    // The first one equals the coffee line and is merged into it; the note keeps the second one
    // apart, which leaves three lines.
    cart.push(line(1, { quantity: 0.2 }), line(1, { notes: 'hot' }));
    refreshCart();
    assert.ok(state.cart === cart && cart[0] === first && cart[1] === tea);
    assert.deepEqual(
      cart.map(({ quantity }) => quantity),
      [0.3, 1, 1],
    );
    // The tea line didn't change, so its button must be the same element as before.
    assert.equal($$('[data-cart-inc]')[1], more);
    // Changed inside the line object: the kept markup has to be given up although the object is
    // the same.
    tea.quantity = 7;
    refreshCart();
    assert.deepEqual([$$('[data-cart-inc]')[1], text('[data-cart-edit="1"].stepper-value')], [more, '7']);
    // Each remaining line moves up one place, so both index and content have to be right after the
    // patch.
    cart.splice(0, 1);
    refreshCart();
    assert.deepEqual(
      $$('.ticket-line strong').map(name => name.textContent),
      ['Teh', 'Kopi'],
    );
  });

  test('says what has left the menu, also when the data is the same and its rows are others', () => {
    setTicket([line(1), line(2)]);
    paintCartPanel();
    const { items } = state.posData!;
    // Taken out of the array itself, so `state.posData` stays the same object and only the missing
    // row can give the change away.
    const [gone] = items.splice(
      items.findIndex(({ id }) => id === 2),
      1,
    );
    paintCartPanel();
    // Put back before the assertions, which read what was painted while it was away.
    items.push(gone!);
    assert.deepEqual([$$('.ticket-line-gone').length, text('.ticket-line:has(.ticket-line-gone) strong')], [1, 'Teh']);
  });

  test('is shown although a line cannot be priced, and that line goes with one press', async () => {
    connectAllBut({ offline: { localFirstEnabled: () => false } });
    const total = () => text('.ticket-total strong');
    // One quantity is far too large by itself. The other is only too large as an amount: 100,000 ×
    // 999,999,999 is 99,999,999,900,000.
    for (const wrong of [{ quantity: 2_000_000_000_671 }, { quantity: 100_000, unitPrice: 999_999_999 }]) {
      setTicket([line(2), line(1, wrong)]);
      paintCartPanel();
      assert.deepEqual([$$('.ticket-line').length, total()], [2, '—']);
      // Adding to such a line is refused with a message and leaves its quantity alone.
      addToLine(1);
      assert.match(toasts().join(), /too large for one line/);
      assert.equal(state.cart[1]!.quantity, wrong.quantity);
      // One press removes the whole line instead of lowering its quantity by one, and the total is
      // back.
      await takeFromLine(1);
      assert.deepEqual([state.cart.length, total() === '—'], [1, false]);
      await new Promise(done => setTimeout(done, 410));
    }
  });

  test('keeps what is typed on it, and nothing of the ticket before', () => {
    keepTypedHeader();
    setTicket([], { channel: 'delivery', member_id: '77', table_id: '' });
    paintCartPanel();
    const name = $<HTMLInputElement>('#delivery-name')!;
    name.value = 'Bu Melati';
    name.dispatchEvent(new Event('input', { bubbles: true }));
    paintCartPanel();
    // Reads the fields back into the ticket, where the typed name and the member must both be
    // found.
    syncCartMeta();
    const { delivery, member_id } = state.cartMeta;
    assert.deepEqual([name.value, delivery.customer_name, member_id], ['Bu Melati', 'Bu Melati', '77']);

    beginTicket();
    // The page had the old ticket's fields, and reading them now must not bring its contact or
    // member back.
    syncCartMeta();
    const { channel, member_id: member, delivery: contact } = state.cartMeta;
    assert.deepEqual([channel, member, contact.customer_name], ['dine_in', '', '']);
  });

  test("sends a placed bill's address once its fields are left, again after no answer, and shows the old one where it is refused", async t => {
    keepBillAddress();
    const delivery = { customer_name: 'Wira', address: '', city: 'Depok' };
    const bill = savedOrder({ channel: 'delivery', delivery });
    const changed = { ...bill, delivery: { ...delivery, address: 'Jl. Mawar 16' } };
    setTicket([], { channel: 'delivery', delivery: contactOf(delivery) });
    Object.assign(state, { editingOrderId: bill.id, order: bill });
    paintCartPanel();
    const address = $<HTMLInputElement>('#delivery-address')!;
    // Typing ends with a press outside the address fields, which is what makes the panel send
    // them.
    const type = (text: string) => {
      address.value = text;
      address.dispatchEvent(new Event('input', { bubbles: true }));
      press();
    };
    const press = () => $('.ticket-memo')!.dispatchEvent(new Event('click', { bubbles: true }));
    const sent = answerRequests(t, { 'PATCH /api/orders/101': refused(422, '', 'Too far.') });
    type(' ');
    // A blank counts as no address: there is a message, and no request goes out.
    assert.deepEqual([toasts(), sent], [['Recipient name and delivery address are required.'], []]);
    type('Jl. Mawar 16');
    // After a refusal the field returns to the address the bill still has, here an empty one.
    await assert.rejects(billHeadSaved(bill.id), { message: 'Too far.' });
    assert.deepEqual([address.value, toasts().at(-1)], ['', 'Too far.']);

    answerRequests(t, { 'PATCH /api/orders/101': refused(503, '', 'Busy.'), 'GET /api/orders/101': { data: bill } });
    // The second one is on its way when the first one fails.
    type('Jl. Melati 6');
    type('Jl. Mawar 16');
    // With no usable answer the text typed last stays in the field, although the bill read back
    // has the old address.
    await assert.rejects(billHeadSaved(bill.id), { message: 'Busy.' });
    assert.equal(address.value, 'Jl. Mawar 16');

    const again = answerRequests(t, { 'PATCH /api/orders/101': { data: changed } });
    // Nothing is typed this time: leaving the fields again is enough to send what is still
    // unsaved.
    press();
    await billHeadSaved(bill.id);
    const contact = { ...contactOf(changed.delivery), notes: undefined };
    // The round trip through JSON drops the undefined `notes`, just as it is dropped from a
    // request's body.
    assert.deepEqual(again.at(-1)!.body, JSON.parse(JSON.stringify({ expected_update_time: 1000, delivery: contact })));
    assert.deepEqual([address.value, state.order!.delivery!.address], ['Jl. Mawar 16', 'Jl. Mawar 16']);
  });

  test("keeps a placed bill's new address through trouble, until somebody has waited for it three times", async t => {
    // Only `setTimeout` is replaced; `setImmediate` stays real, and the loop below needs it.
    t.mock.timers.enable({ apis: ['setTimeout'] });
    keepBillAddress();
    const delivery = { customer_name: 'Wira', address: 'Jl. Mawar 6' };
    const bill = savedOrder({ channel: 'delivery', delivery });
    setTicket([line(1)], { channel: 'delivery', delivery: contactOf(delivery) });
    Object.assign(state, { editingOrderId: bill.id, order: bill });
    paintCartPanel();
    answerRequests(t, { 'PATCH /api/orders/101': refused(503, '', 'Busy.'), 'GET /api/orders/101': { data: bill } });
    const address = $<HTMLInputElement>('#delivery-address')!;
    address.value = 'Jl. Baru 99';
    address.dispatchEvent(new Event('input', { bubbles: true }));
    const shown: string[] = [];
    // Two presses on the memo, then three on the button that places the order. The memo presses
    // don't count as waiting, so the old address is due after the fifth press and not after the
    // third.
    for (const button of ['.ticket-memo', '.ticket-memo', ...Array<string>(3).fill('#review-order')]) {
      $(button)!.dispatchEvent(new Event('click', { bubbles: true }));
      let isOver = false;
      // Begun without awaiting it: the waits inside end only when the loop moves the clock, so
      // awaiting here would never return.
      const failed = assert.rejects(billHeadSaved(bill.id)).finally(() => (isOver = true));
      while (!isOver) {
        // Lets pending promises run first, so that the next timer is set before the clock moves
        // on.
        await new Promise(setImmediate);
        t.mock.timers.tick(1500);
      }
      await failed;
      shown.push(address.value);
    }
    const typed = 'Jl. Baru 99';
    assert.deepEqual(shown, [typed, typed, typed, typed, 'Jl. Mawar 6']);
  });

  test('shows the placed bill above what is added to it, and what the table has to spend', () => {
    // 90,000 less the 15,000 paid leaves the 75,000 due that is expected below. The subtotal of
    // 80,000 counts towards the table's minimum.
    const placed = {
      id: 31,
      order_number: 'M-31',
      grand_total: 90_000,
      paid_total: 15_000,
      subtotal: 80_000,
      lines: [
        { item_name: 'Teh', option_name: 'default_sku_name', variant_name: 'Large', quantity: 2, line_total: 20_000 },
      ],
      promotions: [{ name: 'Happy Hour', discount_amount: 4_000 }],
    } as unknown as Order;
    setTicket([line(2)], { table_id: '5' });
    Object.assign(state, { editingOrderId: 31, order: placed });
    paintCartPanel();
    assert.match(text('.ticket-head h2')!, /^Add to M-31 \[/);
    assert.match(text('.ticket-alert.calm b')!, /Rp75\.000 due$/);
    // The option's placeholder name `default_sku_name` must not be shown; the variant's name is.
    assert.equal(text('.placed-line'), 'TehLarge × 2 Rp20.000');
    assert.equal(text('.placed-line + .placed-line'), 'Happy Hour −Rp4.000');
    assert.equal(text('.ticket-due'), 'Amount dueRp75.000');
    assert.match(text('.ticket-total')!, /^1 new Item/);
    const ended_promotions = placed.promotions;
    // The key marks this preview as belonging to the cart as it is. Its negative discount stands
    // for a loss, so the total speaks of "less discount".
    state.cartPreview = { key: cartPricingKey(), data: { subtotal: 10_000, discount_total: -4_000, ended_promotions } };
    paintCartPanel();
    assert.match(text('.ticket-total')!, / · Rp4\.000 less discount/);
    // The attribute tells this notice from the table's own reminder, which has the same class.
    assert.equal(text('.minimum-spend[data-no-translate]'), 'Happy Hour has ended. This bill loses its Rp4.000.');
    state.cartPreview = null;
    // 80,000 on the bill and 10,000 new make 90,000 of the 100,000 the table has to spend.
    assert.equal(text('.minimum-spend'), 'Minimum spend: Rp100.000 · Remaining: Rp10.000');
    // A second tea brings the sum to exactly 100,000: nothing is missing, so the remainder isn't
    // mentioned.
    state.cart[0]!.quantity = 2;
    paintCartPanel();
    assert.equal(text('.minimum-spend'), 'Minimum spend: Rp100.000');
    assert.ok($('[data-cancel-order="31"]'));

    // With this sales type the ticket's menu isn't available, which brings up the alert.
    state.cartMeta.sales_type_id = 99;
    paintCartPanel();
    assert.ok($('.ticket-alert [data-pos-table-order="31"]'), 'the setup has no other menu for a placed bill');
  });
});
