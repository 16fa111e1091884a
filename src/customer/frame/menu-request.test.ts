/*
 * Lets a reply begin and then fall silent, on a clock moved by hand: a GET is sent again, a POST
 * fails.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { request } from './menu-request';

usePage('');

test('a reply that stops on its way is read once more, and a change that got one fails', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const begun = new TextEncoder().encode('{"data":');
  const replies = [
    new Response(new ReadableStream({ start: stream => stream.enqueue(begun) })),
    Response.json({ data: 1 }),
  ];
  let asked = 0;
  t.mock.method(globalThis, 'fetch', async () => replies[asked++ % 2]!);
  const outcomeOf = async (method: string) => {
    let outcome: unknown;
    void request('/x', { method }).then(
      reply => (outcome = reply),
      (failure: Error) => (outcome = failure.message),
    );
    // Only `setTimeout` is mocked, so `setImmediate` lets waiting promises run before each further
    // second.
    for (let second = 0; second < 20; second++) {
      await new Promise(setImmediate);
      t.mock.timers.tick(1000);
    }
    return outcome;
  };
  assert.deepEqual([await outcomeOf('GET'), asked], [{ data: 1 }, 2]);
  // The third fetch takes index 2 % 2 = 0 again, and a body can be read only once, hence a new
  // reply.
  replies[0] = new Response(new ReadableStream({ start: stream => stream.enqueue(begun) }));
  const message = 'The outlet cannot be reached. Check your connection and try again.';
  assert.deepEqual([await outcomeOf('POST'), asked], [message, 3]);
});
