/*
 * Tests the read that sends a second request when the first is slow or stumbles. `begin` replaces
 * `fetch` with a double that keeps each request in `sent`, so a test decides when and how it is
 * answered, and `later` moves the mocked timers. `wanted` stands behind the reader's `current`
 * check.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { refused } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { readAndroidPosNavigation } from './hedged-read';

/**
 * One caught request, left open until the test answers it, fails it or the reader aborts it.
 */
interface Sent {
  url: string;
  signal: AbortSignal;
  answer(reply: Response): void;
  fail(): void;
}

describe('a hedged read', () => {
  usePage();
  let sent: Sent[];
  let wanted: boolean;
  const flush = async () => {
    // With `setTimeout` mocked, waiting has to go through microtasks; twenty turns let the
    // reader's chained promises settle.
    for (let step = 0; step < 20; step++) await Promise.resolve();
  };
  const later = async (t: TestContext, ms: number) => {
    t.mock.timers.tick(ms);
    await flush();
  };

  /** Begins a read under a clock that the test moves. */
  async function begin(t: TestContext, options = {}): Promise<{ read: Promise<unknown> }> {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    t.mock.method(globalThis, 'fetch', (url: string, { signal }: { signal: AbortSignal }) => {
      return new Promise((done, fail) => {
        // Rejects on abort as a real `fetch` does; otherwise a stopped request would stay pending.
        signal.addEventListener('abort', () => fail(new DOMException('Stopped', 'AbortError')));
        sent.push({ url, signal, answer: done, fail: () => fail(new TypeError('Failed to fetch')) });
      });
    });
    const read = readAndroidPosNavigation('/api/pos-tables', () => wanted, options);
    // Marks a rejection as handled, since the read may fail before the test awaits it. The test
    // still gets the failure from `read` itself.
    read.catch(() => undefined);
    await flush();
    // Wrapped in an object, because an async function that returned the bare promise would wait
    // for the read to end.
    return { read };
  }

  beforeEach(() => {
    sent = [];
    wanted = true;
    connectAllBut({});
  });
  afterEach(() => Reflect.deleteProperty(globalThis, 'POSBridge'));

  test('sends a backup when the first is slow, takes the first answer and stops the other', async t => {
    const { read } = await begin(t, { backupAfterMs: 1800, backupUrl: '/api/less' });
    // One millisecond short of the 1800 there is still one request; the next tick sends the
    // backup.
    await later(t, 1799);
    assert.equal(sent.length, 1);
    await later(t, 1);
    assert.deepEqual(
      sent.map(({ url }) => url),
      ['/api/pos-tables', '/api/less'],
    );
    sent[1]!.answer(Response.json({ by: 'backup' }));
    assert.deepEqual(await read, { by: 'backup' });
    assert.equal(sent[0]!.signal.aborted, true);
  });

  test('tries again at once after a stumble, but not after a refusal', async t => {
    const { read } = await begin(t);
    sent[0]!.answer(refused(503, ''));
    // The clock stands still here, so the second request comes from the 503 and not from the 4000
    // ms timer.
    await later(t, 0);
    assert.equal(sent.length, 2);
    sent[1]!.answer(refused(400, 'WRONG'));
    await assert.rejects(read, { code: 'WRONG' });
    assert.equal(sent.length, 2);
  });

  test('ends at its deadline, with the failure that it saw', async t => {
    const { read: silent } = await begin(t, { timeoutMs: 9000 });
    await later(t, 9000);
    await assert.rejects(silent, { name: 'TypeError', message: 'The POS server connection timed out.' });
  });

  test('is dropped when nobody wants it any more', async t => {
    const caller = new AbortController();
    const { read } = await begin(t, { signal: caller.signal });
    // The answer itself is good, but the check made on its arrival fails, so the read rejects as
    // cancelled.
    wanted = false;
    sent[0]!.answer(Response.json({}));
    await assert.rejects(read, { name: 'AbortError', message: 'The register context has changed.' });
  });

  test('leaves the backup to an app that helps out by itself', async t => {
    globalThis.POSBridge = {
      canReadPosCloud: () => true,
      fetchPosCloudRead: (url: string, o: never) => fetch(url, o),
    } as never;
    await begin(t);
    // Well past the default backup delay of 4000 ms and still within the 12000 ms deadline, so a
    // backup would have shown by now.
    await later(t, 8000);
    assert.equal(sent.length, 1);
  });
});
