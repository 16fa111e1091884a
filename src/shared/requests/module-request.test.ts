/*
 * Checks which successful replies `requestJson` accepts without JSON in them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { requestJson } from './module-request';

test('nothing may be a success, but no page that somebody in between has sent', async t => {
  const answers = [new Response(null, { status: 204 }), new Response(''), new Response('<html>')];
  t.mock.method(globalThis, 'fetch', async () => answers.shift()!);
  for (const _ of ['no content', 'empty']) assert.deepEqual(await requestJson('/x', { body: {} }), {});
  // The reply has status 200, but its text can't be parsed, so it fails with the default message.
  await assert.rejects(requestJson('/x', { body: {} }), { message: 'Request failed.' });
});
