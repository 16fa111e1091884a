/*
 * Checks how bills that the service told of are joined with the device's saved copy. The tests
 * feed answers through noteServedBills and whole floor readings through noteOpenBills, then look
 * at the joined orders, the data in use or the next copy written. Three times decide the outcome:
 * when a bill was heard of, when the floor was read and when the copy was made. Bills heard of
 * wait in localStorage and the floor in a module variable, so both are reset before each test.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../tools/testing/register-data';
import type { Order } from '../../shared/records';
import { state } from '../../shell/state';
import { noteServedBills } from './bill-answers';
import { noteOpenBills, withNewestBills, withServedBills } from './newest-bills';
import { persistOfflineSnapshot } from './outlet-copy-writer';
import { servedBills } from './served-bills';

describe("what the service told of bills since the device's copy was made", () => {
  usePage();
  const device = useOfflineDevice();
  beforeEach(() => {
    localStorage.clear();
    // The floor outlives a test, as it stands in a module variable. Read at 0, it is later than no
    // copy and so has no effect.
    noteOpenBills([], 0);
    // While the register is online, noteServedBills keeps bills only with both flags set.
    state.offlineMode.status = { enabled: true, snapshotAvailable: true };
  });
  const stateOf = ({ id, status, update_time }: Order) => [id, status, update_time];
  // Joins a copy of outlet 7 with what was noted. With savedAt left at 0, a floor read at any real
  // time counts as later than the copy.
  const joined = (orders: Order[], savedAt = 0) => {
    const snapshot = { storeId: 7, savedAt, boot: state.boot, posData: registerData({ orders }) } as never;
    return withNewestBills(snapshot).posData.orders.map(stateOf);
  };

  test('is known without it: new bills, other bills, and those that the device had changed itself', () => {
    // Both bills of a split are taken out of one answer: 101 with its newer time 3000, and 102,
    // which the copy lacks.
    noteServedBills({ source: savedOrder({ update_time: 3000 }), separated: savedOrder({ id: 102 }) });
    noteServedBills(savedOrder({ id: 103, status: 'paid', offline_client_id: 'C' }));
    noteServedBills(savedOrder({ id: 104, store_id: 8 }));
    // Bill 105 comes in a bare list and isn't expected in the result, unlike bills that stand in
    // an answer or are the answer.
    noteServedBills([savedOrder({ id: 105 })]);
    // A kitchen's ticket has only its own dishes.
    noteServedBills({ order: savedOrder({ id: 106, lines: [] }), document: { type: 'kitchen' } });
    // The device's own form has a time far ahead, yet it gives way to 103: a pending row's time
    // doesn't count, and the client ids differ only in case.
    const own = savedOrder({ id: -5, offline_client_id: 'c', offline_pending: true, update_time: 9e12 });
    assert.deepEqual(joined([savedOrder(), own]), [
      [102, 'open', 1000],
      [101, 'open', 3000],
      [103, 'paid', 1000],
    ]);
  });

  test('also says which bills were closed elsewhere, unless the copy is newer than that', () => {
    const copy = [savedOrder(), savedOrder({ id: 90, status: 'completed' })];
    noteServedBills(savedOrder({ id: 102 }));
    // Puts the floor reading after the moment at which 102 was heard of, so that its absence from
    // the floor means it was closed.
    const later = Date.now() + 1000;
    noteOpenBills([savedOrder({ id: 110 })], later);
    // The floor lists 110 alone, so the open bills 101 and 102 are gone. Bill 90 stays, because a
    // completed bill isn't expected on the floor.
    assert.deepEqual(
      joined(copy).map(([id]) => id),
      [110, 90],
    );
    // A copy saved at the same time as the floor reading is not older than it, so the floor is
    // ignored: 110 is not added, and 101 and 102 stay.
    assert.deepEqual(
      joined(copy, later).map(([id]) => id),
      [102, 101, 90],
    );
    // This empty floor belongs to outlet 8. The copy is of outlet 7, so none of its three bills
    // may be closed by it.
    state.storeId = 8;
    noteOpenBills([], later);
    assert.equal(joined(copy).length, 3);
  });

  test('has its dishes, which the short form on the floor lacks', async () => {
    noteServedBills(savedOrder({ id: 102 }));
    // The floor has both bills with the same update time but without lines. Being no newer, these
    // forms must not replace the full ones.
    const short = [savedOrder(), savedOrder({ id: 102 })].map(bill => ({ ...bill, lines: [] }));
    noteOpenBills(short, Date.now() + 1000);
    const snapshot = { storeId: 7, savedAt: 0, boot: state.boot, posData: registerData({ orders: [savedOrder()] }) };
    // Both ways into the joining are tried: one takes outlet and time from the snapshot, the other
    // takes the outlet from the state and the time as an argument.
    const copies = [withNewestBills(snapshot as never).posData, withServedBills(snapshot.posData, 0)];
    for (const { orders } of copies)
      assert.deepEqual(
        orders.map(({ lines }) => lines.length > 0),
        [true, true],
      );
  });

  test('counts too when the answer comes after the network went, but not over what the device did since', async () => {
    state.posData = registerData({ orders: [savedOrder(), savedOrder({ id: 102, offline_pending: true })] });
    state.offlineMode.active = true;
    // Bill 103 is unknown here and answers replayed work, so it is left out. Bill 102 is still
    // pending on the device and keeps its open form. Bill 101 is known with nothing pending, so
    // its paid form is taken.
    noteServedBills(savedOrder({ id: 103 }), true);
    noteServedBills(savedOrder({ id: 102, status: 'paid' }));
    noteServedBills(savedOrder({ status: 'paid' }), true);
    // noteServedBills doesn't wait for the copy to be written, so the device's snapshot can be
    // compared only when the save queue is done.
    await state.offlineMode.mutationSaveQueue;
    const bills = [
      [101, 'paid', 1000],
      [102, 'open', 1000],
    ];
    for (const { orders } of [state.posData, device.snapshot!.posData]) assert.deepEqual(orders.map(stateOf), bills);
  });

  test('goes into the next copy, and is then forgotten', async t => {
    state.offlineMode.status!.defaultEnabled = true;
    noteServedBills(savedOrder({ id: 102 }));
    // At 500 this form is older than the 1000 of the data being saved, so 101 has to stay open in
    // the copy.
    noteServedBills(savedOrder({ status: 'paid', update_time: 500 }));
    Object.assign(globalThis.POSBridge!, {
      getOfflineModeStatus: async () => ({ enabled: true, defaultEnabled: true, networkAvailable: true }),
    });
    assert.equal(await persistOfflineSnapshot(registerData()), true);
    assert.deepEqual(state.offlineMode.snapshot!.posData.orders.map(stateOf), [
      [102, 'open', 1000],
      [101, 'open', 1000],
    ]);
    assert.equal(localStorage.length, 0);
    // The cashier goes to another outlet while the device writes.
    noteServedBills(savedOrder({ id: 104, store_id: 8 }));
    // Taken before the mock replaces it, so that the mock can still do the real write.
    const { saveOfflineSnapshot } = globalThis.POSBridge!;
    t.mock.method(globalThis.POSBridge!, 'saveOfflineSnapshot', (copy: never) => {
      state.storeId = 8;
      return saveOfflineSnapshot(copy);
    });
    // Lets the clock pass the moment at which 104 was heard of, so that its age can't be what
    // keeps it.
    await new Promise(done => setTimeout(done, 2));
    await persistOfflineSnapshot(registerData());
    // Forgetting must go by the outlet of the written copy. Going by the state, which says 8 by
    // now, would lose 104 before any copy had it.
    assert.deepEqual(
      servedBills(8).map(({ bill }) => bill.id),
      [104],
    );
  });

  test('is in no copy once it was closed elsewhere, also when that was made of what had been read before', async () => {
    state.offlineMode.status!.defaultEnabled = true;
    Object.assign(globalThis.POSBridge!, {
      getOfflineModeStatus: async () => ({ enabled: true, defaultEnabled: true, networkAvailable: true }),
    });
    // All three are open in this data, as it was read before 102 and 103 left the floor.
    const [open, ...paidSince] = [101, 102, 103].map(id => savedOrder({ id }));
    const readAt = Date.now();
    noteServedBills(paidSince[0]);
    // The times are compared strictly, in whole milliseconds. Without the pause, hearing of 102
    // and reading the floor could fall into the same one, and 102 would stay.
    await new Promise(done => setTimeout(done, 2));
    noteOpenBills([open!], Date.now());
    await new Promise(done => setTimeout(done, 2));
    // The readAt handed over is older than the floor reading, so 103, known from this data alone,
    // is dropped just like 102, which was also heard of by itself.
    await persistOfflineSnapshot(registerData({ orders: [open!, ...paidSince] }), readAt);
    assert.deepEqual(state.offlineMode.snapshot!.posData.orders.map(stateOf), [[101, 'open', 1000]]);
    assert.equal(localStorage.length, 0);
  });
});
