import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, type TestContext, test } from 'node:test';
import { refused } from '../../../tools/testing/main-page';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../tools/testing/register-data';
import * as offline from '../../offline';
import { connectDoubles } from '../../subsystems';
import { state } from '../state';
import { isUnsure, sendBillChange, sendChange } from './send-change';
import { earlierReply } from './unanswered';

const OPERATION = 'X-Nalvo-Offline-Operation-Id';
const EXPENSE = { method: 'POST', body: '{"amount":5000}' };

describe('a change that may wait', () => {
  usePage();
  const device = useOfflineDevice();
  /** The names of the changes that left, and the reads as they are. */
  let sent: string[];
  let answer: (request: string) => Response;
  const lost = (): Response => {
    throw new TypeError('Failed to fetch');
  };

  beforeEach(t => {
    sent = [];
    state.posData = registerData();
    (t as TestContext).mock.method(globalThis, 'fetch', async (url: string, { method, headers }: RequestInit) => {
      sent.push((headers as Headers).get(OPERATION) ?? url);
      return answer(`${method ?? 'GET'} ${url}`);
    });
  });
  afterEach(() => {
    state.posData = null;
  });

  test('is one operation on the tablet, whether it arrived before it had to wait or not', async () => {
    connectDoubles({ offline: { ...offline, activateOfflineMode: async () => true } });
    answer = lost;
    await sendChange('/api/pos/bookkeeping/entries', EXPENSE);
    await sendChange('/api/pos/bookkeeping/entries', EXPENSE);
    const [first, next] = device.mutations;
    assert.deepEqual([first!.mutationId, first!.mutationId], sent);
    assert.notEqual(next!.mutationId, first!.mutationId, 'another expense of the same amount');
  });

  test('that the tablet may have kept gives its name to no other one', async () => {
    // The page went away before it heard of the first.
    connectDoubles({ offline: { ...offline, activateOfflineMode: async () => false } });
    answer = lost;
    const note = (amount: number) =>
      sendChange('/api/pos/bookkeeping/entries', { ...EXPENSE, body: `{"amount":${amount}}` });
    await assert.rejects(note(7000));
    await assert.rejects(note(8000));
    assert.equal(new Set(sent).size, 2);
  });

  test('is another one once the first is seen on its bill, also where the tablet keeps it', async () => {
    connectDoubles({ offline: { ...offline, activateOfflineMode: async () => false } });
    answer = lost;
    const pay = (standing: number) => sendChange('/api/orders/102/payments', { ...EXPENSE, standing });
    for (const seen of [0, 0, 1]) await assert.rejects(pay(seen));
    assert.deepEqual([sent[0] === sent[2], new Set(sent).size], [true, 2]);
  });

  describe('in a browser', () => {
    const open = (opening_cash: number) =>
      sendChange('/api/register-shifts', { method: 'POST', body: JSON.stringify({ opening_cash }) });
    const done = () => Response.json({ data: {} });
    const changed = () => refused(409, 'OFFLINE_OPERATION_CHANGED', 'Another one.', { reply: { data: { id: 7 } } });
    beforeEach(() => connectDoubles({ offline: { ...offline, offlineBridgeAvailable: () => false } }));

    test('is one operation until somebody hears of it, however often it is sent', async () => {
      const answers = [lost, done];
      answer = () => answers.shift()!();
      await open(0);
      assert.deepEqual([sent.length, new Set(sent).size], [2, 1], 'the same press');
      answer = lost;
      await assert.rejects(open(0), /cannot be reached/);
      answer = done;
      await open(0);
      await open(0);
      const [, , second, again, pressed, next] = sent;
      assert.deepEqual([again, pressed, new Set(sent).size], [second, second, 3]);
      assert.notEqual(next, second);
    });

    test('stays the same as long as its form is open, however long the line is cut', async t => {
      document.body.innerHTML = '<div id="modal-root"><form></form></div>';
      (t as TestContext).mock.timers.enable({ apis: ['Date'], now: Date.now() });
      const wait = () => (t as TestContext).mock.timers.tick(11 * 60_000);
      answer = lost;
      await assert.rejects(open(0));
      wait();
      await assert.rejects(open(0));
      assert.equal(new Set(sent).size, 1);
      document.querySelector('form')!.remove();
      wait();
      await assert.rejects(open(0));
      assert.equal(new Set(sent).size, 2);
    });

    test('is another one once the person has seen the first', async () => {
      const book = (known: number[]) =>
        sendChange<{ data: { id: number } }>('/api/pos/bookkeeping/entries', {
          ...EXPENSE,
          wasSeen: ({ data }) => known.includes(data.id),
        });
      answer = lost;
      await assert.rejects(book([]));
      answer = () => Response.json({ data: { id: new Set(sent).size } });
      assert.deepEqual([(await book([1])).data.id, new Set(sent).size], [2, 2]);
    });

    test('that was changed goes out in the place of the first, and says when that had arrived', async () => {
      answer = lost;
      await assert.rejects(open(5000));
      answer = changed;
      const failure = await open(9000).catch((thrown: Error) => thrown);
      assert.match((failure as Error).message, /^What you sent before had arrived/);
      assert.deepEqual([earlierReply(failure), new Set(sent).size], [{ data: { id: 7 } }, 1]);
      answer = done;
      await open(9000);
      assert.equal(new Set(sent).size, 2);
    });

    test('keeps its name beside another one that is under way, and none for what the service refused', async () => {
      answer = done;
      await Promise.all([open(1), open(2)]);
      assert.equal(new Set(sent).size, 2);
      answer = () => refused(409, 'REGISTER_SHIFT_ALREADY_OPEN');
      await assert.rejects(open(3));
      assert.equal(sent.length, 3, 'asked once');
    });

    test('at the register is asked for again when its reply stops on the way', async t => {
      t.mock.timers.enable({ apis: ['setTimeout'] });
      const { fetch } = globalThis;
      t.mock.method(globalThis, 'fetch', (url: string, options: RequestInit) =>
        sent.length ? fetch(url, options) : stalled(options.signal!),
      );
      const stalled = (signal: AbortSignal) => {
        sent.push('first');
        return new Promise((_, fail) => signal.addEventListener('abort', () => fail(signal.reason)));
      };
      answer = done;
      const merged = sendChange('/api/orders/101/merge', EXPENSE);
      while (!sent.length) await null;
      t.mock.timers.tick(15_000);
      await merged;
      assert.equal(sent.length, 2);
    });

    test('of a bill leaves a doubt when nobody hears of it', async () => {
      const move = { method: 'PATCH', body: '{"guest_count":4}' };
      const send = () => sendBillChange(savedOrder(), '/api/orders/101', move);
      answer = lost;
      await assert.rejects(send);
      assert.ok(isUnsure({ id: 101 }));
      answer = done;
      await send();
      assert.deepEqual([isUnsure({ id: 101 }), new Set(sent).size], [false, 1]);
    });
  });
});
