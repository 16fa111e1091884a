import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests, MAIN_PAGE, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../../tools/testing/register-data';
import { sessionOf } from '../../../../tools/testing/session';
import type { Order } from '../../../shared/records';
import { $ } from '../../../shell/dom';
import { emptyCartMeta, state } from '../../../shell/state';
import * as ticketDrafts from '../drafts/pos-ticket-drafts';
import { cashierSavedDrafts } from '../drafts/ticket-draft';
import { checkoutCurrentTicket } from './checkout-hand-off';

const CLIENT = '7b26aec6-723d-4a2b-8f65-e71ac4c3c6cb';

describe('the way to the payment', () => {
  usePage(MAIN_PAGE);
  const opened: string[] = [];
  let known: Order | undefined;

  beforeEach(() => {
    opened.length = 0;
    connectAllBut({
      checkout: {
        openPayment: async ({ id }, _people, { savedBill } = {}) =>
          void opened.push(`${id}${savedBill ? ' saved' : ''}`),
      },
      offline: { synchronizeLegacyCheckoutBill: async () => known },
      registerCatalog: { refreshLocalPosView: async () => undefined },
    });
    const permissions = { payments: { create: true }, orders: { create: true } };
    Object.assign(state, {
      boot: sessionOf({ permissions }),
      storeId: 7,
      route: 'pos',
      posView: 'tables',
      order: null,
    });
    state.posData = registerData();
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

  test('leads from a bill that is read again, once for two presses', async t => {
    const sent = answerRequests(t, { 'GET /api/orders/101': { data: savedOrder() } });
    await Promise.all([checkoutCurrentTicket(101), checkoutCurrentTicket(101)]);
    assert.deepEqual([opened, sent.length, state.checkoutOpening], [['101'], 1, false]);
    await checkoutCurrentTicket();
    assert.deepEqual([opened, sent.length], [['101', '101'], 1]);

    answerRequests(t, { 'GET /api/orders/101': { data: savedOrder({ status: 'paid' }) } });
    await checkoutCurrentTicket(101);
    assert.deepEqual([opened.length, toasts()], [2, ['This order can no longer receive payment.']]);
  });

  test('ends for somebody who has gone elsewhere, and never starts from a paused ticket', async t => {
    const leave = () => {
      state.posView = 'orders';
      return { data: savedOrder() };
    };
    answerRequests(t, { 'GET /api/orders/101': leave });
    await checkoutCurrentTicket(101);
    state.cart = [{ item_id: 1, name: 'Kopi', quantity: 1, unitPrice: 1 }];
    state.cartMeta.hold_all_items = true;
    await checkoutCurrentTicket();
    Object.assign(state, { cart: [], cartMeta: emptyCartMeta() });
    await checkoutCurrentTicket();
    assert.deepEqual([opened, toasts()], [[], ['Add items or select an unpaid order first.']]);
  });

  test("leaves another bill's ticket behind, and goes no further when that can't be kept", async t => {
    answerRequests(t, { 'GET /api/orders/101': { data: savedOrder() } });
    globalThis.NalvoTicketDrafts = ticketDrafts;
    state.editingOrderId = 102;
    state.cart = [{ item_id: 1, name: 'Kopi', quantity: 1, unitPrice: 1 }];
    await checkoutCurrentTicket(101);
    assert.deepEqual([opened, state.editingOrderId, state.order!.id, state.cart], [['101'], null, 101, []]);
    assert.equal(cashierSavedDrafts()[0]!.editingOrderId, 102);

    delete globalThis.NalvoTicketDrafts;
    state.cart = [{ item_id: 1, name: 'Kopi', quantity: 1, unitPrice: 1 }];
    await checkoutCurrentTicket(101);
    assert.deepEqual([opened.length, state.cart.length], [1, 1]);
    Object.assign(state, { cart: [], order: null });
    localStorage.clear();
  });

  test("takes a bill of this device as the service knows it, and not when it's settled there", async () => {
    const local = savedOrder({ id: -5, offline_client_id: CLIENT, offline_pending: true });
    state.posData!.orders = [savedOrder({ id: 102 }), local];
    state.cashierTableOrder = local;
    known = savedOrder({ id: 501 });
    await checkoutCurrentTicket(-5);
    const ids = () => state.posData!.orders.map(({ id }) => id);
    assert.deepEqual([opened, ids(), state.cashierTableOrder!.id], [['501 saved'], [501, 102], 501]);

    state.posData!.orders = [savedOrder({ id: 102 }), local];
    known = savedOrder({ id: 501, status: 'completed' });
    await checkoutCurrentTicket(-5);
    assert.deepEqual([opened.length, ids(), state.order], [1, [501, 102], null]);
    assert.deepEqual(toasts(), ['This bill is already paid.']);
  });
});
