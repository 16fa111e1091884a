/*
 * Tests cancellation from the dialog to the kitchen's ticket, with requests answered by doubles.
 * Before each test the subsystems are connected to doubles that write into `calls`, and the page
 * and the shared state are set up anew. `confirm` opens the dialog, fills in the reason and
 * submits; the tests then compare requests, toasts and `calls`. The doubles read `onDatabase` and
 * `ownPrinter` when they are called, so a test can switch them after the setup.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests, drawMainPage, MAIN_PAGE, refused, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../../tools/testing/register-data';
import { sessionOf } from '../../../../tools/testing/session';
import { until } from '../../../../tools/testing/until';
import type { Order, PrintPlan } from '../../../shared/records';
import { closeModal } from '../../../shell/dialogs/dialogs';
import { $ } from '../../../shell/dom';
import { emptyCartMeta, state } from '../../../shell/state';
import { finishUnheardDeeds } from '../../deeds/sent-deeds';
import { prepareLocalPaidCancellation } from './local-paid-check';
import { openOrderCancellation, openPlacedOrderCancellation } from './order-cancellation';
import { cancellationServerOrderId } from './server-order-id';

/**
 * Gives promises that can already settle the time to do so before the checks run.
 */
const settle = () => new Promise(done => setTimeout(done, 5));

describe('cancelling an order', () => {
  usePage(MAIN_PAGE);
  const calls: string[] = [];
  let onDatabase = false;
  let ownPrinter: { name: string } | undefined;
  // The time 900 is the version that a cancellation has to name, and which the tests move to 901
  // to stand for a change elsewhere.
  const unpaid = savedOrder({ id: 31, update_time: 900 });
  const paid = savedOrder({ id: 31, update_time: 900, paid_total: 36_000, status: 'completed' });

  beforeEach(() => {
    calls.length = 0;
    onDatabase = false;
    ownPrinter = undefined;
    connectAllBut({
      devices: { registerKitchenPrinter: () => ownPrinter as never },
      offline: {
        localFirstEnabled: () => onDatabase,
        queueLocalSync: () => void calls.push('sync'),
        // Only the bill -9 counts as refused; any other id gets no refusal.
        refusalOf: async ids => (ids.includes(-9) ? new Error('This bill was refused.') : undefined),
      },
      orders: {
        cancelOrder: async id => void calls.push(`check and cancel ${id}`),
        renderOrders: async () => void calls.push('draw list'),
        refreshPosFromLiveEvent: () => void calls.push('refresh'),
        refreshLocalPushedOrder: async (_, committed) => void calls.push(`keep after ${committed?.watermark}`),
      },
      print: {
        // Notes a print as its type, order and lines, such as 'kitchen-cancellation 31: 1011'.
        openReceipt: (id, type, _auto, _popup, lines = []) => {
          calls.push(`${type} ${id}: ${lines.join()}`);
          return null;
        },
      },
    });
    drawMainPage();
    state.boot = sessionOf({ user: { role: 'admin_store' }, permissions: { orders: { update: true } } });
    state.boot.pos_cancel_with_approval = 1;
    // A copy, because a cancellation writes the new status into this row and would otherwise
    // change `unpaid` for the later tests.
    state.posData = registerData({ orders: [{ ...unpaid }] });
    Object.assign(state, { storeId: 7, route: 'orders', posView: 'sale', cart: [], cartMeta: emptyCartMeta() });
    Object.assign(state, { order: null, cashierProfile: null, cache: {}, editingOrderId: null });
    state.offlineMode.active = false;
    location.hash = '#orders';
  });
  // The state and the bridge are shared across the process, so they are put back for whatever runs
  // next.
  after(() => {
    Reflect.deleteProperty(globalThis, 'POSBridge');
    Object.assign(state, { boot: null, storeId: null, route: 'dashboard', posData: null, order: null, cache: {} });
    Object.assign(state.offlineMode, { active: false, mappings: {} });
  });

  // `more` is spread last and can override the defaults: `{ kitchen_print: undefined }` gives an
  // answer that says nothing about printing.
  const cancelled = (more: object = {}) => ({
    data: { ...unpaid, status: 'cancelled', kitchen_print: { mode: 'queued', local_required: true }, ...more },
  });
  // Needs the dialog to open; where it doesn't, the lookup of the reason field fails. Tests for a
  // cancellation that must not start call `openOrderCancellation` directly.
  async function confirm(order: Order, reason = ''): Promise<void> {
    openOrderCancellation(order);
    $<HTMLTextAreaElement>('[name="cancellation_reason"]')!.value = reason;
    $('#order-cancellation-form')!.dispatchEvent(new Event('submit', { cancelable: true }));
    await settle();
  }

  test('a device order has the id of the service only when its marks agree', () => {
    // Each row holds the order, the service id that the device has mapped to -5, and the id
    // expected. Server id 8 against a mapping to 9 is a contradiction and gives null, as does a
    // pending order 5.
    const cases: [order: object, mapped: number | undefined, id: number | null][] = [
      [{ id: 5 }, undefined, 5],
      [{ id: 5, offline_pending: true }, undefined, null],
      [{ id: -5, server_id: 8 }, undefined, 8],
      [{ id: -5 }, 9, 9],
      [{ id: -5, server_id: 9 }, 9, 9],
      [{ id: -5, server_id: 8 }, 9, null],
      [{ id: -5 }, undefined, null],
      [{ id: 0 }, undefined, null],
    ];
    for (const [order, mapped, id] of cases) {
      state.offlineMode.mappings = mapped ? { orders: { '-5': mapped } } : {};
      assert.equal(cancellationServerOrderId(order as Order), id, JSON.stringify(order));
    }
  });

  test('on the floor only the selected bill is cancelled, and one with money is checked first', async t => {
    t.after(() => (state.cashierTableOrder = null));
    state.cashierTableOrder = { ...unpaid, order_number: 'MTG-31' };
    // The selected bill is 31, so asking for 32 opens nothing.
    await openPlacedOrderCancellation(32);
    assert.equal($('.modal'), null);
    await openPlacedOrderCancellation(31);
    assert.match($('.cancellation-dialog')!.textContent, /MTG-31/);
    assert.deepEqual(calls, []);
    // A payment of 20 is enough to send the bill through `orders.cancelOrder` instead of opening
    // the dialog. The id may come as text.
    state.cashierTableOrder = { ...unpaid, paid_total: 20 };
    await openPlacedOrderCancellation('31');
    assert.deepEqual(calls, ['check and cancel 31']);
  });

  test('an admin cancels in one request, and the kitchen hears of it', async t => {
    const kitchen_revision = { type: 'cancellation', changes: [{ line_id: 1011, delta: -2 }] };
    const sent = answerRequests(t, {
      'POST /api/orders/31/cancel-with-approval': cancelled({ kitchen_revision }),
      'POST /api/orders/31/kitchen-revision-plan': { data: { enabled: false, jobs: [] } },
    });
    // A print window that can do nothing but close.
    globalThis.open = () => ({ close: () => {} }) as Window;
    t.after(() => Reflect.deleteProperty(globalThis, 'open'));
    await confirm(unpaid, ' Meja pindah ');
    const body = {
      order_id: 31,
      expected_update_time: 900,
      cancellation_type: 'before_payment',
      store_id: 7,
      cancellation_reason: 'Meja pindah',
      operation_reason_id: null,
      refund_reason_id: null,
      status: 'cancelled',
    };
    // Compares the whole list, so a separate approval request or a second write would fail here.
    // The kitchen's plan gets the revision just as the answer to the cancellation gave it.
    assert.deepEqual(sent, [
      { request: 'POST /api/orders/31/cancel-with-approval', body },
      { request: 'POST /api/orders/31/kitchen-revision-plan', body: kitchen_revision },
    ]);
    assert.deepEqual(toasts(), ['Order cancelled. Kitchen cancellation ticket queued.']);
    // The route is 'orders', so the list is drawn again. The plan holds no jobs, and no ticket
    // goes through `openReceipt`.
    assert.deepEqual(calls, ['draw list']);
    assert.equal($('.modal'), null);
  });

  test('the kitchen hears of it later when the line was dead right after', async t => {
    ownPrinter = { name: 'Dapur' };
    const cancellation = { kind: 'before_payment', reason: 'Meja pindah' };
    for (const [more, expected] of [
      // Its dishes are on the bill into which it was merged.
      [{}, []],
      [{ cancellation }, ['kitchen-cancellation 31: 1011']],
    ] as const) {
      // While this is set, the cancellation gets no answer and reading the order is refused too,
      // so its outcome stays unknown.
      let isCut = true;
      answerRequests(t, {
        'POST /api/orders/31/cancel-with-approval': () => Promise.reject(new TypeError('Failed to fetch')),
        'GET /api/orders/31': () =>
          isCut ? refused(503, 'BUSY') : { data: { ...unpaid, status: 'cancelled', ...more } },
      });
      await confirm(unpaid, 'Meja pindah');
      await settle();
      assert.equal(toasts().at(-1), 'Reconnect to authorize this action.');
      isCut = false;
      // Now the order can be read. It is cancelled in both rounds, but only the one that carries a
      // `cancellation` leads to a ticket.
      await finishUnheardDeeds();
      assert.deepEqual(calls, expected);
      closeModal();
    }
  });

  test('a service that wants the approval first gets it, and each kind of order its own request', async t => {
    // With 0 the approval is a request of its own, and its token has to travel with the write that
    // follows.
    state.boot!.pos_cancel_with_approval = 0;
    const sent = answerRequests(t, {
      'POST /api/pos/admin-approval': { data: { token: 'yes' } },
      'PATCH /api/orders/31/status': cancelled({ kitchen_print: { mode: 'unconfigured' } }),
      'POST /api/orders/31/refund-and-cancel': cancelled({ kitchen_print: undefined }),
    });
    await confirm(unpaid);
    await confirm(paid);
    // The approval's path names no order, so this leaves just the two writes.
    const writes = sent.filter(({ request }) => request.includes('/31/'));
    assert.deepEqual(
      writes.map(({ request, body }) => [request, (body as { admin_approval_token: string }).admin_approval_token]),
      [
        ['PATCH /api/orders/31/status', 'yes'],
        ['POST /api/orders/31/refund-and-cancel', 'yes'],
      ],
    );
    // Only the first answer says 'unconfigured', and the register has no printer of its own, so
    // the cashier is told to print by hand.
    const missing = 'No kitchen printer configured. Print the cancellation notice manually.';
    assert.deepEqual(toasts(), ['Order cancelled.', missing]);
  });

  test('the register goes on selling meanwhile, and nobody cancels twice', async t => {
    // Starting on the 'pos' route makes the flow return to the register before the service has
    // answered.
    Object.assign(state, { route: 'pos', posView: 'orders' });
    location.hash = '#pos/orders';
    // Replaced by the promise's `done` once the request is made, so the cancellation hangs until
    // the test calls it.
    let answer = (_: object) => {};
    answerRequests(t, {
      'POST /api/orders/31/cancel-with-approval': () => new Promise<object>(done => (answer = done)),
    });
    await confirm(paid);
    assert.deepEqual([location.hash, $('.modal')], ['#pos', null]);
    // The first cancellation is still under way: the second press gets a toast and no dialog.
    openOrderCancellation(paid);
    assert.deepEqual([toasts(), $('.modal')], [['Cancelling…'], null]);
    answer(cancelled({ paid_total: 0 }));
    await settle();
    // The double for the refresh only notes its call, so the new status must come from the
    // correction of the rows on the device.
    assert.equal(state.posData!.orders[0]!.status, 'cancelled');
    assert.ok(calls.includes('refresh'));
    // Once it is answered the order is no longer marked as pending, or it could not be cancelled
    // later on.
    assert.equal(state.pendingPosOrderCancellations!.size, 0);
  });

  test('a refusal leaves the order as it is and the dialog open', async t => {
    answerRequests(t, {
      'POST /api/orders/31/cancel-with-approval': refused(409, 'CHANGED', 'Somebody else was faster.'),
    });
    await confirm(paid);
    const button = $<HTMLButtonElement>('#confirm-cancellation')!;
    // The button is usable again and has its own text back, so the person can try once more.
    assert.deepEqual([button.disabled, button.textContent], [false, 'Refund and cancel']);
    assert.deepEqual(toasts(), ['Somebody else was faster.']);
  });

  test('without an answer the order tells whether it is done, and nothing waits on the device', async t => {
    state.boot!.pos_cancel_with_approval = 0;
    state.posData!.cashierProfile.printers.kitchen = [{ id: 'grill', name: 'Dapur', type: 'usb' } as PrintPlan];
    // The connection drops between the approval and the write: the token arrives, but the register
    // counts as offline from then on.
    const approve = () => {
      state.offlineMode.active = true;
      return { data: { token: 'yes' } };
    };
    const lose = () => {
      throw new TypeError('Failed to fetch');
    };
    // Read as 'open', the order was not cancelled and the person is asked to reconnect; read as
    // 'cancelled', the lost write had worked and the flow goes on as usual.
    for (const status of ['open', 'cancelled'] as const) {
      const sent = answerRequests(t, {
        'POST /api/pos/admin-approval': approve,
        'PATCH /api/orders/31/status': lose,
        'GET /api/orders/31': { data: { ...unpaid, status } },
      });
      state.offlineMode.active = false;
      const told = toasts().length;
      await confirm(unpaid);
      // Finding out about the order takes further steps, so this waits for a new toast instead of
      // a fixed time.
      await until(() => toasts().length > told);
      await settle();
      // A write whose answer was lost must not be sent again; the order is read instead.
      assert.equal(sent.filter(({ request }) => request.startsWith('PATCH')).length, 1);
    }
    assert.deepEqual(toasts(), ['Reconnect to authorize this action.', 'Order cancelled.']);
    // Both entries come from the second round, since the first ends without a cancellation.
    assert.deepEqual(calls, ['kitchen-cancellation 31: 1011', 'draw list']);
  });

  test("the register's own kitchen printer tells the kitchen, whatever the service prints", async t => {
    const kitchen_revision = { type: 'cancellation', changes: [{ line_id: 1011, delta: -2 }] };
    // Neither the mode nor `local_required` asks for a ticket here, and the profile below turns a
    // print rule off. The register's own printer alone makes the ticket come out.
    const skipped = cancelled({ kitchen_revision, kitchen_print: { mode: 'skipped' } });
    answerRequests(t, { 'POST /api/orders/31/cancel-with-approval': skipped });
    ownPrinter = { name: 'Dapur' };
    state.cashierProfile = { behavior: {}, printers: {}, print_rules: { auto_void_bill: false } } as never;
    await confirm(unpaid);
    assert.deepEqual(calls, ['kitchen-cancellation 31: 1011', 'draw list']);
  });

  test('what cannot be matched to the service is not cancelled there', async t => {
    const copies: Record<string, Order | null> = {};
    globalThis.POSBridge = {
      // Answers both reads of the database: its revision, and the copy that the running case has
      // stored under the order's id.
      localPosData: async ({ action, id }: { action: string; id: string }) =>
        action === 'watermark' ? { revision: 4 } : { order: copies[id] },
    } as never;
    // An admin on a register with its own database would skip the comparison for unpaid orders, so
    // the person has to be staff.
    state.boot!.user.role = 'staff';
    onDatabase = true;
    const newer = { data: { ...unpaid, update_time: 901 } };
    const sent = answerRequests(t, { 'GET /api/orders/31': newer });
    const changed = 'This order changed. Refresh it before cancelling.';
    // The third copy is not marked as acknowledged, so the service is read and turns out newer,
    // 901 against 900. The two after it are acknowledged and fail on their own status or payment,
    // without a read.
    const cases: [order: Order, copy: Order | null, message: string][] = [
      [{ ...unpaid, id: -8 }, null, 'This order is still syncing. Try again once it has synced.'],
      [{ ...unpaid, id: -9 }, null, 'This bill was refused.'],
      [unpaid, { ...unpaid }, changed],
      [unpaid, { ...unpaid, offline_pending: false, status: 'cancelled' }, 'This order is already cancelled.'],
      [unpaid, { ...paid, offline_pending: false }, changed],
      [{ ...paid, id: -8 }, null, 'Reconnect to authorize this action.'],
      [{ ...paid, id: -9 }, null, 'This bill was refused.'],
    ];
    for (const [order, copy, message] of cases) {
      // Clears the earlier toasts, so that each case is judged by its own message alone.
      $('#toast-stack')!.textContent = '';
      copies[order.id] = copy;
      await confirm(order);
      assert.deepEqual(toasts(), [message]);
    }
    // Only the unpaid bill -8 asks for a sync. The refused bill -9 does not, nor does the paid
    // bill -8.
    assert.deepEqual(calls, ['sync']);
    assert.deepEqual(
      sent.map(({ request }) => request),
      ['GET /api/orders/31'],
    );
  });

  test("the register's own database agrees to the cancellation of a paid order only as it stands there", async () => {
    // The bridge reads `copy` and `revision` at each call, so changing these variables changes the
    // database for the next check.
    let copy: Order | null = paid;
    let revision: number | undefined = 4;
    globalThis.POSBridge = {
      localPosData: async ({ action }: { action: string }) => (action === 'watermark' ? { revision } : { order: copy }),
    } as never;
    const check = async () => {
      // The result holds either a watermark or an error, so one value can be compared for both
      // outcomes.
      const { watermark, error } = (await prepareLocalPaidCancellation(paid, 31, 900)) as Record<string, unknown>;
      return watermark ?? (error as Error).message;
    };
    const changed = 'This order changed. Refresh it before cancelling.';
    assert.equal(await check(), 4);
    // One mark differs at a time: version, status, payment and outlet each have to be enough for a
    // refusal.
    for (const more of [{ update_time: 901 }, { status: 'cancelled' }, { paid_total: 0 }, { store_id: 8 }] as const) {
      copy = { ...paid, ...more };
      assert.equal(await check(), changed, JSON.stringify(more));
    }
    // A database that doesn't hold order 31 does not object, because its id is above 0.
    copy = null;
    assert.equal(await check(), 4);
    // Without a whole number as its revision the database can't say how far it is, so even an
    // order that passed before is turned down.
    revision = undefined;
    assert.equal(await check(), changed);
  });
});
