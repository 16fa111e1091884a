/*
 * Checks what becomes of a write made without the service: it shows in state.posData, waits in
 * device.mutations and reaches the device's saved snapshot. Tests put functions in device.before
 * to make a device call fail, hang or change the state midway, and set it to an empty object to
 * let the device work again. Several clear offlineMode.active and call activateOfflineMode, as a
 * new start of the app would, to see the queue make up for what the saved copy lacks. The nested
 * suite repeats part of this with a register database, whose entries carry more.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { useOfflineChanges, useRegisterDatabase } from '../../../tools/testing/offline-changes';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../tools/testing/register-data';
import type { OfflineSnapshot, Order, PosData } from '../../shared/records';
import { page, state } from '../../shell/state';
import { activateOfflineMode } from '../copy/offline-activation';
import { offlinePosData } from '../copy/offline-pos-data';
import { offlineClone } from '../copy/saved-outlet-copy';
import { sendChanges } from '../replay/replay-changes';
import { offlineMutationRules } from './change-rules';

const ADJUSTMENT = 'PATCH /api/orders/101/checkout-adjustments';

/** One write for each kind of change, in the order of the rules. */
const WRITES: [request: string, body?: object][] = [
  ['POST /api/orders/101/lines', { lines: [{ item_id: 2, quantity: 1 }] }],
  ['PATCH /api/orders/101/lines', { lines: [{ id: 1011, quantity: 1 }] }],
  ['POST /api/orders/101/fire-all'],
  ['POST /api/orders/101/split', { lines: [] }],
  [ADJUSTMENT, { action: 'charges', additional_fee: 500, expected_update_time: 1000 }],
  ['POST /api/orders/101/payments', { method_key: 'wallet', amount: 36_000, member_card_account_id: 51 }],
  ['PATCH /api/orders/101', { table_id: 12 }],
  ['PATCH /api/orders/101/status', { status: 'cancelled' }],
  ['PATCH /api/kitchen/orders/101/status', { status: 'ready' }],
  ['PATCH /api/deliveries/101', { status: 'sent' }],
  ['POST /api/members/5/gifts', { type: 'points', points: 10 }],
  ['POST /api/members/5/topups', { plan_id: 65 }],
  ['PUT /api/members/5/card', { card_type_id: 61 }],
  ['POST /api/resources/reservations', { name: 'Budi' }],
  ['PATCH /api/resources/reservations/71', { status: 'seated' }],
  ['POST /api/register-shifts', { opening_cash: 500 }],
  ['PATCH /api/register-shifts/95/close', { counted_cash: 700 }],
  ['POST /api/bookkeeping/entries', { entry_type: 'income', amount: 5 }],
  ['POST /api/pos/bookkeeping/entries', { entry_type: 'expenditure', amount: 5 }],
  ['POST /api/bookkeeping/expenses', { name: 'Es batu' }],
  ['PATCH /api/resources/items/1', { is_for_sale: 0 }],
  ['PATCH /api/resources/toppings/6', { is_for_sale: 0 }],
  ['PATCH /api/pos/items/1/prices', { sell_price: 21_000 }],
  ['PATCH /api/pos/combos/3/prices', { sell_price: 31_000 }],
  ['POST /api/seasonal-prices', { item_id: 1, price: 1 }],
  ['PATCH /api/seasonal-prices/81', { price: 2 }],
  ['DELETE /api/seasonal-prices/81'],
  ['POST /api/promotions', { name: 'Jumat' }],
  ['PATCH /api/promotions/91', { enabled: 0 }],
  ['PUT /api/cashier-profile', { behavior: { quick_order: false } }],
  ['PUT /api/receipt-profile', { layout: { templates: { lobby: { checker: true } } } }],
];

describe('changes without the service', () => {
  usePage();
  const { device, queue } = useOfflineChanges();

  test('show at once and wait on the device; each kind is undone when the device refuses it', async () => {
    // A new rule without a row in WRITES fails here, so the list has to grow with the rules.
    assert.equal(WRITES.length, offlineMutationRules.length);
    for (const [request, body] of WRITES) {
      // Fresh data for each write, so that an earlier one, such as the cancelling of bill 101,
      // can't get in the way of the next.
      const data = registerData();
      Object.assign(state, { posData: data, cashierProfile: data.cashierProfile });
      const before = JSON.stringify(data);
      const bill = data.orders[0];
      // Runs at the moment the device is asked, which proves that the change is in view before the
      // device has taken it.
      device.before.enqueueOfflineMutation = () => {
        assert.notEqual(JSON.stringify(data), before, `${request} shows`);
        throw new Error('The device is full.');
      };
      await assert.rejects(queue(request, body), { message: 'The device is full.' }, request);
      assert.equal(JSON.stringify(state.posData), before, `${request} is undone`);
      // Strict equality on objects: the very same bill must be back in its place, not a copy with
      // equal fields.
      assert.equal(data.orders[0], bill, request);
      // The cashier profile is held both in the state and in the register data, and the undo has
      // to leave the two in agreement.
      assert.equal(JSON.stringify(state.cashierProfile), JSON.stringify(data.cashierProfile), request);

      // The same write again, now accepted, on the data that the undo left behind.
      device.before = {};
      await queue(request, body);
      // The last entry, because device.mutations keeps growing over the loop.
      const { method, path } = device.mutations.at(-1)!.request;
      assert.equal(`${method} ${path}`, request);
      assert.notEqual(JSON.stringify(device.snapshot!.posData), before, `${request} is saved`);
    }
  });

  test('are made one after the other, whatever becomes of those before', async () => {
    let handOver = () => {};
    // The device neither takes nor refuses the write until handOver is called, which holds the
    // first change in the middle of its turn.
    device.before.enqueueOfflineMutation = () =>
      new Promise((_resolve, reject) => {
        handOver = () => reject(new Error('No room.'));
      });
    const [first, second] = [
      queue('PATCH /api/orders/101/status', { status: 'preparing' }),
      queue('PATCH /api/orders/101/status?x=1', { status: 'ready' }),
    ];
    // Lets the pending promise steps run, so that the first write reaches the device. The status
    // is then still "preparing", because the second waits.
    await new Promise(setImmediate);
    assert.equal(state.posData!.orders[0]!.status, 'preparing');
    // Cleared before the first is let go; otherwise the second would hang on a promise of its own.
    device.before = {};
    handOver();
    await assert.rejects(first, { message: 'No room.' });
    const { data } = await second;
    // The second change is made although the one before it failed.
    assert.deepEqual([data.status, data.offline_pending], ['ready', true]);
    assert.deepEqual(
      device.mutations.map(({ request }) => request.path),
      ['/api/orders/101/status?x=1'],
    );
  });

  test('leave alone what came while the device wrote', async () => {
    const sold = savedOrder({ id: -7 });
    let meanwhile = () => {};
    // Calls whatever meanwhile holds at that time, so the steps below only swap the variable.
    device.before.enqueueOfflineMutation = () => meanwhile();

    // A bill arrives and then the device refuses. The undo must take back the split alone and
    // leave bill -7 at the top.
    meanwhile = () => {
      state.posData!.orders.unshift(sold);
      throw new Error('No room.');
    };
    await assert.rejects(queue('POST /api/orders/101/split', {}));
    assert.deepEqual(
      state.posData!.orders.map(({ id }) => id),
      [-7, 101],
    );

    // A view was drawn, for which the register data was put together again.
    meanwhile = () => {
      state.posData = { ...state.posData!, orders: [sold, savedOrder()] };
    };
    await queue('POST /api/orders/101/split', {});
    // The split has to land in the new register data: bill 101 goes to 1, the new bill -1 carries
    // 36,000 and bill -7 keeps its own total.
    const bills = state.posData!.orders.map(({ id, grand_total }) => [id, grand_total]);
    assert.deepEqual(bills, [
      [-7, 36_000],
      [101, 1],
      [-1, 36_000],
    ]);

    // Only the bills were read again.
    meanwhile = () => {
      state.posData!.orders = [sold, savedOrder()];
    };
    // The status goes to the bill 101 that is now in the list, not to the row that was there when
    // the write began.
    await queue('PATCH /api/orders/101/status', { status: 'ready' });
    assert.deepEqual(
      state.posData!.orders.map(({ status }) => status),
      ['open', 'ready'],
    );

    // The new register data has no offline views at all, so the one shift found below is the one
    // just opened.
    meanwhile = () => {
      state.posData = registerData({ offlineViews: undefined });
    };
    await queue('POST /api/register-shifts', {});
    assert.equal(device.snapshot!.posData.offlineViews!.registerShifts!.length, 1);
  });

  test('stay in view when a screen is drawn while the device still writes its copy', async () => {
    // This copy is older than the three changes below, so a screen drawn from it would lose them
    // unless they are put back.
    state.offlineMode.snapshot = { storeId: 7, boot: state.boot, posData: registerData() } as never;
    // Puts the register data together again in the middle of each save, as drawing a screen would.
    device.before.saveOfflineSnapshot = async () => {
      state.posData = await offlinePosData();
    };
    await queue('POST /api/orders/101/split', {});
    await queue('POST /api/register-shifts', { opening_cash: 500 });
    await queue('PATCH /api/orders/101/status', { status: 'ready' });
    // Both the view and the saved copy must hold the changes once: a single bill -1, and two
    // shifts, of which one was there from the start.
    for (const { orders, offlineViews } of [state.posData!, device.snapshot!.posData]) {
      assert.deepEqual(
        orders.map(({ id }) => id),
        [-1, 101],
      );
      assert.equal(offlineViews!.registerShifts!.length, 2);
    }
  });

  test('of one bill name the change before them', async () => {
    // The caller's own value for the earlier operation must not survive. The first change ends up
    // without the field, the second with the name of the first.
    const charges = { action: 'charges', tip: 100, expected_offline_operation_id: 'forged' };
    // The update time is read anew in each round, since the first change may have given the bill
    // another.
    for (let times = 0; times < 2; times++)
      await queue(ADJUSTMENT, { ...charges, expected_update_time: state.posData!.orders[0]!.update_time });
    const [first, second] = device.mutations;
    assert.ok(!('expected_offline_operation_id' in first!.request.body));
    assert.equal(second!.request.body.expected_offline_operation_id, first!.mutationId);
  });

  test('count once when the device took them but answered too late', async () => {
    const { enqueueOfflineMutation } = globalThis.POSBridge!;
    // Records the entry first and fails afterwards. A hook in device.before that throws would
    // leave nothing recorded, which is a different case.
    const late = async (entry: Parameters<typeof enqueueOfflineMutation>[0]) => {
      await enqueueOfflineMutation(entry);
      throw new Error('The device did not answer in time.');
    };
    Object.assign(globalThis.POSBridge!, { enqueueOfflineMutation: late });
    const payment = { method_key: 'cash', amount: 10_000, tendered_amount: 10_000 };
    const { data } = await queue('POST /api/orders/101/payments', payment);
    // Paid once, not 20,000, and one entry in the queue: the failed answer led neither to an undo
    // nor to a second try.
    assert.deepEqual([data.paid_total, device.mutations.length], [10_000, 1]);
  });

  test('are refused before anything changes', async () => {
    const upload = new FormData();
    // An array is valid JSON but no record, a lone brace doesn't parse, and a form can't be kept
    // as JSON. Each is refused for its own reason.
    const cases: [string, unknown, object, RegExp | { code: string }][] = [
      ['POST /api/orders', {}, {}, { code: 'OFFLINE_OPERATION_NOT_ALLOWED' }],
      ['PATCH /api/orders/101', '[]', {}, /^Error: Offline operations require a JSON object\.$/],
      ['PATCH /api/orders/101', '{', {}, /JSON/],
      ['PATCH /api/orders/101', '', { body: upload }, /^Error: File uploads need a live connection\.$/],
    ];
    for (const [request, body, more, failure] of cases) await assert.rejects(queue(request, body, more), failure);
    state.boot!.pos_role_policy = { zazavevo_dependency: true };
    // This request is accepted in other tests, so only the policy set above can be what refuses
    // it.
    await assert.rejects(queue(ADJUSTMENT), { code: 'ZAZAVEVO_CASHIER_REQUIRED', status: 409 });
    // The device was not even asked, so the refusals come before any call to it.
    assert.deepEqual([device.asked, device.mutations], [[], []]);
  });

  test('stop for who has left before their turn', async () => {
    // Not awaited, so that the store changes while the write still waits.
    const waiting = queue('PATCH /api/orders/101/status', { status: 'ready' });
    state.storeId = 8;
    await assert.rejects(waiting, { name: 'AbortError' });
    assert.equal(state.posData!.orders[0]!.status, 'open');
  });

  test('still count when only the saved view could not be written', async () => {
    // Only the saved view fails; the queue has already taken the write. It therefore succeeds, and
    // the error is kept in lastError.
    device.before.saveOfflineSnapshot = () => {
      throw new Error('The disk is slow.');
    };
    const { data } = await queue('PATCH /api/orders/101/status', { status: 'ready' });
    assert.deepEqual([data.status, device.mutations.length], ['ready', 1]);
    assert.equal(state.offlineMode.lastError, 'The disk is slow.');

    // The app stops here, and starts again.
    device.snapshot = { storeId: 7, boot: state.boot, posData: registerData() } as never;
    state.offlineMode.active = false;
    assert.equal(await activateOfflineMode(), true);
    // The snapshot put in above has the bill as open, so "ready" can only come from the queued
    // entry.
    assert.equal(state.posData!.orders[0]!.status, 'ready');
  });

  test("reach a large outlet's copy in a lull, or before the queue forgets them", async t => {
    // With timers under the test's control, a lull of 15 seconds passes in one tick.
    t.mock.timers.enable({ apis: ['setTimeout'] });
    t.mock.method(performance, 'now', () => 0);
    // The 7000 items make the outlet count as large, for which the copy is written later and not
    // with each change.
    state.posData!.items = Array.from({ length: 7000 }, (_, id) => ({ id })) as never;
    device.snapshot = {
      storeId: 7,
      savedAt: 1,
      boot: state.boot,
      posData: structuredClone(state.posData),
    } as OfflineSnapshot;
    const bookings = (data: PosData) => data.reservations.length;
    // The tick only sets off what is due; the save itself has ended once mutationSaveQueue
    // settles.
    const quiet = async () => {
      t.mock.timers.tick(15_000);
      await state.offlineMode.mutationSaveQueue;
    };

    await queue('POST /api/resources/reservations', { name: 'Budi' });
    // The cashier did something in the meantime, so the first wait is no lull. The view has both
    // bookings while the copy still has one, and the second, undisturbed wait writes it.
    page.registerLastActivity += 1;
    await quiet();
    assert.deepEqual([bookings(await offlinePosData()), bookings(device.snapshot!.posData)], [2, 1]);
    await quiet();
    assert.equal(bookings(device.snapshot!.posData), 2);

    device.snapshot!.savedAt = 0;
    // Budi's booking is in the copy by now. With the queue emptied, Ayu's is the only one that the
    // next start has to add.
    device.mutations = [];
    await queue('POST /api/resources/reservations', { name: 'Ayu' });
    // The app starts again.
    Object.assign(state.offlineMode, { active: false, copyLags: false });
    await activateOfflineMode();
    // The start shows three bookings but writes nothing, so the copy stays at two.
    assert.deepEqual([bookings(state.posData!), bookings(device.snapshot!.posData)], [3, 2]);
    const run = {
      // Answers each request with an empty reply, so the queued change counts as sent.
      request: async () => ({}),
      isCurrent: () => true,
      isPaused: () => false,
      tried: new Set(),
      doubted: [],
    };
    await sendChanges(run as never);
    // The entry leaves the queue, so the copy must hold the third booking by then; nothing else
    // would remember it.
    assert.deepEqual([device.mutations.length, bookings(device.snapshot!.posData)], [0, 3]);
  });

  test("of every kind come out the same when a large outlet's start makes them again", async t => {
    // The mocked timers are never moved on here, so a save that waits for a lull doesn't run.
    t.mock.timers.enable({ apis: ['setTimeout'] });
    for (const [request, body] of WRITES) {
      state.posData = registerData();
      // The added ids start at 10, clear of items 1 and 2, which the writes name.
      state.posData.items.push(...(Array.from({ length: 7000 }, (_, id) => ({ id: id + 10 })) as never[]));
      // Taken before the write, so the start below has to make the change from the queue.
      const copy = { storeId: 7, savedAt: 1, boot: state.boot, posData: offlineClone(state.posData) };
      Object.assign(device, { snapshot: copy, mutations: [], asked: [] });
      await queue(request, body);
      const shown = offlineClone(state.posData);
      state.offlineMode.active = false;
      await activateOfflineMode();
      // The copy was not written in between, so the equality that follows can't come from a saved
      // result.
      assert.ok(!device.asked.includes('saveOfflineSnapshot'));
      assert.deepEqual(offlineClone(state.posData), shown, request);
    }
  });

  test('are all found again when the app stopped before the saved view was written', async () => {
    // 1e6 milliseconds, nearly 17 minutes ahead, so that changes stamped by the tablet look older
    // than the service's bill.
    const soon = Date.now() + 1e6;
    // Placed without the service, so that only the queue has it.
    const placed = savedOrder({ id: -7, offline_client_id: 'c', update_time: 5 });
    device.orders = [{ clientId: 'c', storeId: 7, userId: 3, payload: {}, localOrder: placed } as never];
    // The tablet's clock is behind the service's.
    const copy = {
      storeId: 7,
      boot: state.boot,
      posData: registerData({ orders: [savedOrder({ update_time: soon })] }),
    };
    state.posData!.orders = [structuredClone(placed), savedOrder({ update_time: soon })];
    // No save succeeds, so none of the changes below gets into the copy.
    device.before.saveOfflineSnapshot = () => {
      throw new Error('The app stopped.');
    };
    const cash = { method_key: 'cash', amount: 36_000, tendered_amount: 36_000 };
    await queue('POST /api/orders/-7/payments', cash);
    await queue('POST /api/orders/101/split', {});
    await queue('POST /api/orders/101/payments', { ...cash, amount: 1, tendered_amount: 1 });
    const { data: booking } = await queue('POST /api/resources/reservations', { name: 'Budi' });
    // Changes a booking that itself exists only through the queue, so the start must make the two
    // in order.
    await queue(`PATCH /api/resources/reservations/${booking['id']}`, { status: 'seated' });
    await queue('POST /api/register-shifts', { opening_cash: 500 });
    await queue('POST /api/pos/bookkeeping/entries', { entry_type: 'expenditure', amount: 5 });
    await queue('POST /api/members/5/topups', { plan_id: 65 });
    // Depends on two earlier entries: the split made bill -1, and the top-up added to card 51.
    await queue('POST /api/orders/-1/payments', { method_key: 'wallet', amount: 30_000, member_card_account_id: 51 });

    const startAgain = () => {
      state.offlineMode.active = false;
      return activateOfflineMode();
    };
    device.snapshot = structuredClone(copy) as never;
    assert.equal(await startAgain(), true);
    // Saving works again, so this change can write the copy. The second start must then not add
    // the earlier ones a second time.
    device.before = {};
    await queue('PATCH /api/kitchen/orders/101/status', { status: 'ready' });
    assert.equal(await startAgain(), true);
    const { reservations, members, offlineViews: views } = state.posData!;
    assert.deepEqual(
      reservations.map(({ id, status }) => [id, status]),
      [
        [booking['id'], 'seated'],
        [71, 'pending'],
      ],
    );
    assert.deepEqual([views!.registerShifts!.length, views!.bookkeeping!.summary!.expenditure], [2, 5]);
    // The balance reflects the top-up and the 30,000 spent from the card. Leaving out or repeating
    // one of them would give another sum.
    assert.equal(members[0]!.stored_value_balance, 120_000);
    const bills = state.posData!.orders.map(({ id, status }) => [id, status]);
    // The split left 1 on bill 101, so a payment of 1 settles it, while 30,000 of 36,000 leaves
    // bill -1 partly paid. Sorting takes the order of the list out of the comparison.
    assert.deepEqual(bills.toSorted(), [
      [-1, 'partially_paid'],
      [-7, 'paid'],
      [101, 'paid'],
    ]);
  });

  describe('on a register that works from its own database', () => {
    useRegisterDatabase(device);

    test('tell the database what they did, and carry what the session would say', async () => {
      // The token only points to an approval held in the state. The entry has to carry the
      // approval itself, because it is sent without this session.
      state.offlineMode.approvals = { 'local-admin:1': { scope: 'order_cancel', order_id: 101 } };
      const approved = { status: 'cancelled', admin_approval_token: 'local-admin:1' };
      await queue('PATCH /api/orders/101/status', approved);
      const { request, baseVersion, projection } = device.mutations[0]!;
      const local_admin_approval = { scope: 'order_cancel', order_id: 101 };
      assert.deepEqual(request.body, { ...approved, store_id: 7, local_admin_approval });
      assert.equal(baseVersion, 1000);
      // One row for the one bill that changed, with its key as text and its new value whole.
      const [change] = projection!;
      assert.deepEqual([projection!.length, change!.section, change!.key], [1, 'data.orders', '101']);
      assert.equal((change!.value as Order).status, 'cancelled');
      // The approval token belongs to the request and must not end up in the stored bill.
      assert.ok(!JSON.stringify(change).includes('local-admin'));

      // No approval is held under this token, so the write is refused instead of being queued
      // without one.
      const forgotten = { admin_approval_token: 'local-admin:2' };
      await assert.rejects(queue('PATCH /api/orders/101/status', forgotten), /^Error: Open this approval again/);
    });

    test("tell the service's version of a bill from one that the device made", async () => {
      for (const status of ['ready', 'served']) {
        // The second round reads the time that the first change left on the bill.
        const { update_time: expected_update_time } = state.posData!.orders[0]!;
        await queue('PATCH /api/orders/101/status', { status, expected_update_time });
      }
      const names = device.mutations.map(({ request }) => request.body.expected_offline_operation_id);
      // Null stands for a time that came from the service; the field is left out when the device's
      // own change set it. Strict comparison keeps the two apart.
      assert.deepEqual(names, [null, undefined]);
    });

    test('never tell it from a memo, which another register may have added to since', async () => {
      for (const notes of ['No nuts', 'No nuts\nSpicy']) {
        const { update_time: expected_update_time } = state.posData!.orders[0]!;
        await queue('PATCH /api/orders/101', { notes, expected_update_time });
      }
      const names = device.mutations.map(({ request }) => request.body.expected_offline_operation_id);
      // Both are null, unlike the status changes above, although the second memo also follows a
      // change made here.
      assert.deepEqual(names, [null, null]);
    });

    test('add a ticket to the bill of its table once, or not at all', async () => {
      const placement = { clientId: '0b26aec6-723d-4a2b-8f65-e71ac4c3c6cb', tableId: 11, orderId: 101 };
      await queue('POST /api/orders/101/fire-all', {}, { tablePlacement: placement });
      // The entry's name is the ticket's client id with the 4 that opens its third group turned
      // into a 5. The same ticket thus gets the same name each time, which lets a repeat be
      // recognised.
      assert.equal(device.mutations[0]!.mutationId, '0b26aec6-723d-5a2b-8f65-e71ac4c3c6cb');
      assert.deepEqual(device.mutations[0]!.tablePlacement, placement);

      // The device now answers without an error but says that the table's bill didn't take the
      // ticket. That must count as a refusal.
      Object.assign(globalThis.POSBridge!, { enqueueOfflineMutation: async () => ({ tableAppendRejected: true }) });
      // Taken after the first ticket went in, so the comparison shows that only the refused one is
      // undone.
      const before = JSON.stringify(state.posData);
      const again = queue('POST /api/orders/101/fire-all', {}, { tablePlacement: placement });
      await assert.rejects(again, { code: 'LOCAL_TABLE_BILL_CHANGED' });
      assert.equal(JSON.stringify(state.posData), before);
    });
  });
});
