/*
 * Sends documents of orders through openReceipt and checks each way out of it: the print queue, a
 * pop-up window and a dialog in the page. Before each test the register gets one order that the
 * service knows and one made offline, and doubles for the queue and for window.open take down what
 * they are given in two shared arrays. A third shared variable, popup, is what the window double
 * answers. The tests then compare those arrays with the notices on the page and with what is left
 * in localStorage.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../tools/testing/register-data';
import { sessionOf } from '../../../tools/testing/session';
import { state } from '../../shell/state';
import { connectDoubles } from '../../subsystems';
import type { PrintQueue } from '../queue/print-queue';
import { openReceipt } from './print-entry';
import { closeNativeReceiptPreview } from './receipt-preview';

describe('opening a document of an order', () => {
  usePage('<div id="toast-stack"></div><div id="modal-root"></div>');
  let queued: Parameters<PrintQueue['enqueue']>[];
  let opened: string[][];
  let popup: object | null;

  beforeEach(() => {
    // A test that wants a blocked pop-up sets popup to null. Otherwise openReceipt has to answer
    // this very object.
    [queued, opened, popup] = [[], [], { closed: false }];
    localStorage.clear();
    document.querySelector('#toast-stack')!.textContent = '';
    // The id -5 is below 1, so openReceipt makes the print data here, while 101 is left to the
    // service.
    const data = registerData({ orders: [savedOrder(), savedOrder({ id: -5, order_number: 'OFF-5' })] });
    Object.assign(state, {
      boot: sessionOf(),
      storeId: 7,
      route: 'pos',
      posData: data,
      cashierProfile: data.cashierProfile,
    });
    state.offlineMode.active = false;
    connectDoubles({
      offline: { offlineData: () => data, offlineFindOrder: id => data.orders.find(order => order.id === id) },
    });
    // This queue has no list method. That holds as long as the orders have no client id, because
    // the search for a kitchen number then ends before it asks the queue.
    globalThis.NalvoPrint = {
      configure: () => {},
      enqueue: (...given: (typeof queued)[0]) => queued.push(given),
    } as never;
    // The push answers the new length, which is at least 1, so the expression goes on to popup,
    // null included.
    globalThis.open = ((...given: string[]) => opened.push(given) && popup) as never;
  });
  // A POSBridge left behind would send the next preview into the dialog instead of a window.
  afterEach(() => {
    Reflect.deleteProperty(globalThis, 'NalvoPrint');
    Reflect.deleteProperty(globalThis, 'POSBridge');
    Reflect.deleteProperty(globalThis, 'open');
    Object.assign(state, { boot: null, storeId: null, route: 'dashboard', posData: null, cashierProfile: null });
  });
  const toasts = () => document.querySelector('#toast-stack')!.textContent;

  test('what prints by itself goes to the queue, with data that only the register has', () => {
    // Order 101 is found in the register's data, which gives its number, but no print data goes
    // with it.
    assert.equal(openReceipt(101, 'bill', true, null, [1011], { routeId: 'bar' }), null);
    openReceipt(-5, 'bill', true);
    // Order 900 is nowhere in the register, so its number can come only from the options. For 901
    // the snapshot gives it, and counts because its id matches.
    openReceipt(900, 'kitchen', true, null, [], { orderNumber: 'SO-900' });
    openReceipt(901, 'receipt', true, null, [], { orderSnapshot: savedOrder({ id: 901, order_number: 'SO-901' }) });
    const [[, , , known], [id, type, , own]] = queued as [(typeof queued)[0], (typeof queued)[0]];
    const numbers = queued.map(([, , , options]) => options!.orderNumber);
    assert.deepEqual(numbers, [savedOrder().order_number, 'OFF-5', 'SO-900', 'SO-901']);
    // The store and the user come from the state set up above, not from the caller.
    assert.deepEqual(
      [known!.data, known!.lineIds, known!.routeId, known!.storeId, known!.userId],
      [undefined, [1011], 'bar', 7, 3],
    );
    // For -5 the number is taken from the print data itself, which carries the order with its
    // line.
    assert.deepEqual([id, type, own!.orderNumber, own!.data!.order.lines!.length], [-5, 'bill', 'OFF-5', 1]);
    assert.deepEqual([opened, toasts()], [[], '']);
  });

  // The ticket's number ends in 735B5C and the order's client id begins with 735b5c, which is how
  // the two are matched. The receipt and the cancellation get that number. The label gets none,
  // since a sticker has no room for two, and neither does order 902, whose client id fits no
  // ticket.
  test('papers have the kitchen’s number too, where that one printed before the service knew the order', () => {
    const list = () => [{ type: 'kitchen', orderNumber: 'OFF-1231-735B5C' }];
    Object.assign(globalThis.NalvoPrint!, { list });
    const order = savedOrder({ id: 901, offline_client_id: '735b5cd2-0a1f' });
    for (const type of ['receipt', 'kitchen-cancellation', 'label'])
      openReceipt(901, type, true, null, [], { known: order });
    openReceipt(902, 'receipt', true, null, [], { orderSnapshot: savedOrder({ id: 902, offline_client_id: 'ab' }) });
    assert.deepEqual(
      queued.map(([, , , options]) => options!.kitchenNumber),
      ['OFF-1231-735B5C', 'OFF-1231-735B5C', undefined, undefined],
    );
  });

  // The order isn't paid, so making its data throws. That happens before the queue or a window is
  // touched, and the message becomes a notice.
  test('a document that the order may not have is refused with the reason', () => {
    openReceipt(-5, 'receipt', true);
    assert.deepEqual([queued, opened], [[], []]);
    assert.match(toasts()!, /Complete payment first/);
  });

  test('a browser shows it in a window of its own; a blocked one leaves no guest data behind', () => {
    assert.equal(openReceipt(101), popup);
    // The address has no token here, because the service can supply order 101 itself.
    assert.deepEqual(opened, [['/receipt.html?order=101&type=bill', 'zavpos-bill-101', 'popup,width=720,height=900']]);
    openReceipt(-5, 'bill');
    // The data of an offline order waits in localStorage under the token that the address carries.
    const token = /offline_token=([\w-]+)/.exec(opened[1]![0]!)![1];
    assert.match(localStorage.getItem(`nalvo.offline-print.${token}`)!, /OFF-5/);
    // Emptied first, so that the count below shows whether the data staged for the blocked window
    // was dropped again.
    localStorage.clear();
    popup = null;
    assert.equal(openReceipt(-5, 'bill'), null);
    assert.equal(localStorage.length, 0);
    assert.match(toasts()!, /Allow pop-ups/);
  });

  test('inside the app it shows in a dialog, which only its own page can close', () => {
    globalThis.POSBridge = { printerAvailable: true } as never;
    openReceipt(101, 'checker', false, null, [], { backOrderId: 101 });
    const frame = document.querySelector<HTMLIFrameElement>('#pos-receipt-preview')!;
    assert.match(frame.getAttribute('src')!, /^\/receipt\.html\?order=101&type=checker&pos_preview=1$/);
    // Starts from a message that would be accepted and lets each call replace one part of it, so
    // every refusal below has a single cause: another origin, another sender or another type.
    const tell = (more: object) =>
      closeNativeReceiptPreview({
        origin: location.origin,
        source: frame.contentWindow,
        data: { type: 'nalvo-receipt-preview-close' },
        ...more,
      } as unknown as MessageEvent);
    tell({ origin: 'https://elsewhere.example' });
    tell({ source: {} });
    tell({ data: { type: 'other' } });
    assert.ok(frame.isConnected);
    tell({});
    assert.ok(!frame.isConnected);
    assert.deepEqual(opened, []);
  });
});
