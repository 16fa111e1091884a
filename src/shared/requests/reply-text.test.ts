/*
 * Runs `replyText` on streams that pause, under a mocked clock, and checks the outcome and whether
 * the stream was cancelled.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { replyText } from './reply-text';

test('A reply may come as slowly as it likes, but not stop on its way', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  // Pauses are in seconds. Four of 5 add up to 20 and pass, since each part resets the count; a
  // single 7 exceeds the limit of 6.
  const cases: [pauses: number[], ends: boolean, text: string][] = [
    [[], true, ''],
    [[5, 5, 5, 5], true, 'éééé'],
    [[1], false, 'The connection was lost.'],
    [[5, 7], true, 'The connection was lost.'],
  ];
  for (const [pauses, ends, expected] of cases) {
    let cancelled = false;
    const body = new ReadableStream<Uint8Array>({
      async start(stream) {
        for (const pause of pauses) {
          await new Promise(done => setTimeout(done, pause * 1000));
          // A cancelled stream takes no more parts: `enqueue` would throw.
          if (cancelled) return;
          // A letter of two bytes may come in two parts.
          for (const byte of new TextEncoder().encode('é')) stream.enqueue(new Uint8Array([byte]));
        }
        if (ends) stream.close();
      },
      cancel() {
        cancelled = true;
      },
    });
    let outcome: string | undefined;
    void replyText(new Response(body)).then(
      text => (outcome = text),
      (failure: Error) => (outcome = failure.message),
    );
    for (let second = 0; second < 30; second++) {
      // `setImmediate` isn't mocked, so waiting promises settle and set their next timers before
      // the clock moves on.
      await new Promise(setImmediate);
      t.mock.timers.tick(1000);
    }
    assert.deepEqual([outcome, cancelled], [expected, expected.startsWith('The')], pauses.join());
  }
});
