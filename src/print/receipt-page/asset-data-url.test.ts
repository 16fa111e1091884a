/*
 * Mocks the clock and fetch to show that a picture becomes a data URL with its bare type, and that
 * one whose request never ends yields an empty string.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { assetDataUrl } from './asset-data-url';

test('a receipt waits for its logo only for a while', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  t.mock.method(globalThis, 'fetch', (url: string, { signal }: { signal: AbortSignal }) =>
    url === '/logo.png'
      ? Promise.resolve(new Response('ink', { headers: { 'Content-Type': 'image/png; charset=x' } }))
      : new Promise((_done, fail) => signal.addEventListener('abort', () => fail(signal.reason))),
  );
  assert.equal(await assetDataUrl('/logo.png'), 'data:image/png;base64,aW5r');
  const stalled = assetDataUrl('/stalled.png');
  // Matches GIVE_UP_AFTER_MS, so both change together.
  t.mock.timers.tick(5000);
  assert.equal(await stalled, '');
});
