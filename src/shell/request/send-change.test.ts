/*
 * Runs `sendChange` and `sendBillChange` against a `fetch` double, to pin down what a caller gets
 * when the answer is missing, late or a refusal. The double notes a request's headers in `sent`
 * and then asks `answer`, which a test swaps to choose the outcome. `inBrowser` takes the tablet's
 * queue away; the tests without it work with the device double.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, type TestContext, test } from 'node:test';
import { refused } from '../../../tools/testing/main-page';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../tools/testing/register-data';
import { POSBridgeError } from '../../bridge/android/pos-bridge-error';
import * as offline from '../../offline';
import { connectDoubles } from '../../subsystems';
import { state } from '../state';
import { hasUnheardChange, sendBillChange, sendChange } from './send-change';

const URL = '/api/pos/bookkeeping/entries';
const EXPENSE = { method: 'POST', body: '{"amount":5000}' };
const BOOKED = { data: { id: 7 } };

describe('a change', () => {
  usePage();
  const device = useOfflineDevice();
  let sent: Headers[];
  let answer: (signal: AbortSignal) => Response | Promise<Response>;
  // Thrown inside the async `fetch` double, this becomes a rejected promise, as when a browser
  // finds no network.
  const lost = (): Response => {
    throw new TypeError('Failed to fetch');
  };
  const done = () => Response.json(BOOKED);

  beforeEach(t => {
    sent = [];
    answer = done;
    state.posData = registerData();
    (t as TestContext).mock.method(globalThis, 'fetch', async (_url: string, { headers, signal }: RequestInit) => {
      sent.push(headers as Headers);
      return answer(signal!);
    });
  });
  afterEach(() => {
    state.posData = null;
  });
  // Without the bridge `canWaitOnDevice` is false, so a change whose answer is late goes on being
  // awaited instead of failing as unreachable.
  const inBrowser = () => connectDoubles({ offline: { ...offline, offlineBridgeAvailable: () => false } });

  test('goes out once, without a mark of saved work, and its missing answer is looked for', async () => {
    inBrowser();
    for (const failing of [lost, ...[503, 429, 408].map(status => () => refused(status, 'BUSY'))]) {
      sent = [];
      answer = failing;
      const send = (arrived?: () => Promise<typeof BOOKED | null | undefined>) =>
        sendChange<typeof BOOKED>(URL, { ...EXPENSE, ...(arrived && { arrived }) });
      assert.deepEqual(await send(async () => BOOKED), BOOKED);
      // A null look is repeated after `SETTLES_MS`, which costs 1.5 real seconds per failure. Null
      // again means not done, and the failure keeps its own message.
      await assert.rejects(
        send(async () => null),
        ({ message }: Error) => !/may have been saved/.test(message),
      );
      // No look, a look that can't tell and a look that fails all come to undefined, for which a
      // POST without `lookFirst` gets the `LOOK_FIRST` text.
      const unknown = [undefined, async () => undefined, () => Promise.reject(new Error('The line is cut.'))];
      for (const look of unknown) await assert.rejects(send(look), /may have been saved all the same/);
      assert.equal(sent.length, 5, 'each press one request');
    }
    assert.ok(sent.every(headers => ![...headers.keys()].some(name => name.startsWith('x-nalvo'))));
  });

  test('that the service refuses is not looked for', async () => {
    inBrowser();
    answer = () => refused(409, 'REGISTER_SHIFT_ALREADY_OPEN', 'It is open.');
    // `sendOnce` swallows what a look throws, so this would show only through the message: it
    // would become `LOOK_FIRST` and no longer match the pattern below.
    const arrived = async () => assert.fail('It has said no.');
    await assert.rejects(sendChange(URL, { ...EXPENSE, arrived }), /It is open/);
  });

  test('is one when it is pressed twice, and another one for somebody else', async () => {
    inBrowser();
    const form = {};
    await Promise.all([sendChange(URL, { ...EXPENSE, form }), sendChange(URL, { ...EXPENSE, form })]);
    assert.equal(sent.length, 1);
    // The first pair has settled and left `underWay`, so nothing is shared with it. URL and body
    // are equal here and only the identity of `form` differs: 1 + 2 = 3 requests.
    await Promise.all([sendChange(URL, { ...EXPENSE, form }), sendChange(URL, { ...EXPENSE, form: {} })]);
    assert.equal(sent.length, 3);
  });

  describe('whose answer takes long', () => {
    const slow = (signal: AbortSignal) =>
      new Promise<Response>((tell, fail) => {
        setTimeout(() => tell(done()), 16_000);
        signal.addEventListener('abort', () => fail(new DOMException('', 'AbortError')));
      });
    const pass = async (t: TestContext, ms: number) => {
      // Only `setTimeout` is mocked, so promises still need their turns: before the tick for the
      // code to set its timers, after it for the results to travel on.
      for (let turn = 0; turn < 20; turn++) await Promise.resolve();
      t.mock.timers.tick(ms);
      for (let turn = 0; turn < 20; turn++) await Promise.resolve();
    };

    test('is waited for, and the person told once', async t => {
      inBrowser();
      t.mock.timers.enable({ apis: ['setTimeout'] });
      answer = slow;
      let told = 0;
      const reply = sendChange(URL, { ...EXPENSE, arrived: async () => undefined, takesLong: () => told++ });
      await pass(t, 12_600);
      assert.equal(told, 1);
      // 12.6 s and 4 s pass the 16 s at which the answer comes, so the one request supplies the
      // reply itself.
      await pass(t, 4000);
      assert.deepEqual([await reply, sent.length], [BOOKED, 1]);
    });

    test('is over as soon as it is seen', async t => {
      inBrowser();
      t.mock.timers.enable({ apis: ['setTimeout'] });
      answer = slow;
      // An id other than the one in `BOOKED` proves that the reply came from the look and not from
      // the late answer.
      const seen = { data: { id: 8 } };
      const takesLong = () => assert.fail('It is there.');
      const reply = sendChange(URL, { ...EXPENSE, arrived: async () => seen, takesLong });
      await pass(t, 12_600);
      assert.deepEqual([await reply, sent.length], [seen, 1]);
    });
  });

  test('waits on a tablet that works on without the service, unless it is there or may not wait', async () => {
    connectDoubles({ offline: { ...offline, activateOfflineMode: async () => true } });
    answer = lost;
    await sendChange(URL, { ...EXPENSE, arrived: async () => BOOKED });
    await assert.rejects(sendChange(URL, { ...EXPENSE, noLiveWriteQueue: true }));
    assert.equal(device.mutations.length, 0);
    // Null on both looks settles that nothing was done, so the change may be queued: the third
    // request sent, but the first one kept on the device.
    await sendChange(URL, { ...EXPENSE, arrived: async () => null });
    assert.deepEqual([device.mutations.length, sent.length], [1, 3]);
  });

  test('that the tablet refuses never left it: nobody has to look', async () => {
    state.offlineMode.active = true;
    const refund = sendChange('/api/payments/5/refund', {
      ...EXPENSE,
      arrived: async () => assert.fail('It never left.'),
    });
    await assert.rejects(refund, /needs a live connection/);
    // It may have kept it all the same.
    device.before['enqueueOfflineMutation'] = () => {
      // A code without the `LOCAL_LAN_` prefix counts as word from the device, so `sendOnce`
      // doesn't try `keepOnDevice` after it. That would ask the tablet a second time for an
      // expense it may already hold.
      throw new POSBridgeError('BRIDGE_TIMEOUT', 'Android did not finish in time.');
    };
    // `configurable` is what lets the property be deleted again below.
    Object.defineProperty(navigator, 'onLine', { value: false, configurable: true });
    await assert.rejects(sendChange(URL, EXPENSE), /Android/);
    Reflect.deleteProperty(navigator, 'onLine');
    state.offlineMode.active = false;
    assert.deepEqual([sent.length, device.asked.filter(name => name === 'enqueueOfflineMutation').length], [0, 1]);
  });

  test('of a bill is remembered as unheard when no answer comes', async () => {
    inBrowser();
    const move = { method: 'PATCH', body: '{"guest_count":4}' };
    const send = () => sendBillChange(savedOrder(), '/api/orders/101', move);
    answer = lost;
    await assert.rejects(send);
    assert.ok(hasUnheardChange({ id: 101 }));
    answer = done;
    await send();
    assert.equal(hasUnheardChange({ id: 101 }), false);
  });
});
