/*
 * Runs checkoutCurrentTicket on a built page with prepared service answers, then checks which
 * payments are open, which messages appeared and what the shared state holds. State, dialogs and
 * messages carry over from call to call, so the setup before each test renews most of them, and
 * the tests clear the rest between steps. The cases cover a bill read from the service, a user who
 * leaves, unsent lines beside a paid bill, and a bill made on this device.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { MAIN_PAGE, refused, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../../tools/testing/register-data';
import { answerRegister } from '../../../../tools/testing/register-reads';
import { sessionOf } from '../../../../tools/testing/session';
import type { Order } from '../../../shared/records';
import { closeModal } from '../../../shell/dialogs/dialogs';
import { $, $$ } from '../../../shell/dom';
import { emptyCartMeta, state } from '../../../shell/state';
import { checkoutCurrentTicket } from './checkout-hand-off';

const CLIENT = '7b26aec6-723d-4a2b-8f65-e71ac4c3c6cb';

describe('the way to the payment', () => {
  usePage(`${MAIN_PAGE}<main id="main-content"></main>`);
  /** The bills whose payment is on the screen. */
  const payments = () => $$('.modal:has(#payment-form)').map(({ textContent }) => textContent.match(/M-\d+/)?.[0]);
  // Read by the offline double when it is called, so a test can still set it after the setup has
  // connected the double.
  let known: Order | undefined;

  beforeEach(() => {
    closeModal();
    connectAllBut({ offline: { synchronizeLegacyCheckoutBill: async () => known } });
    const permissions = { pos: { read: true }, payments: { create: true }, orders: { create: true } };
    Object.assign(state, {
      boot: sessionOf({ permissions }),
      storeId: 7,
      route: 'pos',
      posView: 'tables',
      order: null,
    });
    // Made anew for each test, because the last one replaces the list of orders.
    state.posData = registerData();
    state.cashierProfile = state.posData.cashierProfile;
    // Messages stay in the page, and those of an earlier test would be counted again.
    $('#toast-stack')!.textContent = '';
  });
  after(() => {
    Object.assign(state, {
      boot: null,
      storeId: null,
      route: 'dashboard',
      posView: 'sale',
      posData: null,
      order: null,
    });
    Object.assign(state, { cart: [], cartMeta: emptyCartMeta() });
  });

  test('leads from a bill that is read again, one at a time', async t => {
    const sent = answerRegister(t, { 'GET /api/orders/101': { data: savedOrder() } });
    // Both calls start before either is finished. The first opens M-101, the second gets only the
    // message, and no request is sent for 102. checkoutOpening must be false again afterwards, or
    // no later payment could start.
    await Promise.all([checkoutCurrentTicket(101), checkoutCurrentTicket(102)]);
    assert.deepEqual([payments(), sent.length, state.checkoutOpening], [['M-101'], 1, false]);
    assert.deepEqual(toasts(), ['The payment is being opened. One moment, please.']);
    $('#toast-stack')!.textContent = '';
    closeModal();
    await checkoutCurrentTicket();
    // Without an id the same bill opens again, and the count still at 1 shows that it wasn't read
    // a second time.
    assert.deepEqual([payments(), sent.length], [['M-101'], 1]);
    closeModal();

    // The service now says that the bill is paid, and its answer outweighs what the register
    // remembered.
    answerRegister(t, { 'GET /api/orders/101': { data: savedOrder({ status: 'paid' }) } });
    await checkoutCurrentTicket(101);
    assert.deepEqual([payments(), toasts()], [[], ['This order can no longer receive payment.']]);
  });

  test('ends for somebody who has gone elsewhere, and never starts from a paused ticket', async t => {
    // The user moves to another page while the bill is being read, so its payment must not open
    // over that page.
    const leave = () => {
      location.hash = '#pos/shift';
      return { data: savedOrder() };
    };
    answerRegister(t, { 'GET /api/orders/101': leave });
    await checkoutCurrentTicket(101);
    state.cart = [{ item_id: 1, name: 'Kopi', quantity: 1, unitPrice: 1 }];
    state.cartMeta.hold_all_items = true;
    await checkoutCurrentTicket();
    Object.assign(state, { cart: [], cartMeta: emptyCartMeta() });
    await checkoutCurrentTicket();
    // Three calls leave a single message between them, and none opens a payment.
    assert.deepEqual([payments(), toasts()], [[], ['Add items or select an unpaid order first.']]);
  });

  test('leaves unsent lines where they are, and never on the bill that is paid', async t => {
    const paid = savedOrder({ status: 'paid', paid_total: 36_000 });
    const lines = [{ item_id: 1, name: 'Kopi', quantity: 1, unitPrice: 1 }];
    // Null stands for a ticket that is not placed yet, 102 for lines that are being added to
    // another bill. Both times it is bill 101 that gets paid.
    for (const editingOrderId of [null, 102]) {
      answerRegister(t, {
        'GET /api/orders/101': { data: savedOrder() },
        'POST /api/orders/101/payments': { data: paid },
      });
      Object.assign(state, {
        editingOrderId,
        cart: lines,
        order: editingOrderId && savedOrder({ id: editingOrderId }),
      });
      state.cartMeta = { ...emptyCartMeta(), table_id: '12' };
      await checkoutCurrentTicket(101);
      assert.deepEqual(payments(), ['M-101']);
      $('#payment-form .confirm-payment, [data-checkout-key="pay"]')!.click();
      // The click gives nothing to wait for, so the dialog is polled for up to 50 times 5 ms until
      // it closes.
      for (let tries = 0; tries < 50 && payments().length; tries++) await new Promise(done => setTimeout(done, 5));
      assert.deepEqual([payments(), state.cart, state.editingOrderId], [[], lines, editingOrderId]);
      // When bill 102 is being edited it stays the current order. Otherwise the paid bill 101
      // takes that place.
      assert.deepEqual([state.cartMeta.table_id, state.order!.id], ['12', editingOrderId ?? 101]);
    }
    // The setup before each test resets the order, but neither the cart nor editingOrderId.
    Object.assign(state, { cart: [], order: null, editingOrderId: null });
  });

  test("takes a bill of this device as the service knows it, and not when it's settled there", async t => {
    const local = savedOrder({ id: -5, offline_client_id: CLIENT, offline_pending: true });
    state.posData!.orders = [savedOrder({ id: 102 }), local];
    state.cashierTableOrder = local;
    known = savedOrder({ id: 501, order_number: 'M-501' });
    // What the register has stands in for it: such a bill has waited long enough.
    answerRegister(t, { 'GET /api/cashier-profile': refused(500, 'DOWN') });
    await checkoutCurrentTicket(-5);
    const ids = () => state.posData!.orders.map(({ id }) => id);
    // Bill 501 replaces -5 rather than standing beside it: [102, -5] becomes [501, 102], and the
    // table's order follows.
    assert.deepEqual([payments(), ids(), state.cashierTableOrder!.id], [['M-501'], [501, 102], 501]);

    closeModal();
    answerRegister(t, {});
    state.posData!.orders = [savedOrder({ id: 102 }), local];
    known = savedOrder({ id: 501, status: 'completed' });
    await checkoutCurrentTicket(-5);
    // The list is brought up to date even though no payment opens, and the settled bill doesn't
    // become the current order.
    assert.deepEqual([payments(), ids(), state.order], [[], [501, 102], null]);
    assert.deepEqual(toasts(), ['This bill is already paid.']);
  });
});
