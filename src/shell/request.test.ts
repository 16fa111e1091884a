import assert from 'node:assert/strict';
import { afterEach, mock, test } from 'node:test';
import { ApiError } from './api-error';
import { api } from './request';

afterEach(() => mock.restoreAll());

const answer = (status: number, body: string | null) =>
  mock.method(globalThis, 'fetch', async () => new Response(body, { status }));

test('replies and refusals', async () => {
  answer(200, '{"data":[1]}');
  assert.deepEqual(await api('/api/items'), { data: [1] });
  answer(204, null);
  assert.equal(await api('/api/items'), null);

  answer(409, '{"error":{"code":"VERSION_CONFLICT","message":"Changed meanwhile."}}');
  await assert.rejects(api('/api/items'), { status: 409, code: 'VERSION_CONFLICT', message: 'Changed meanwhile.' });
  answer(502, '<html>');
  await assert.rejects(api('/api/items'), (failure: unknown) => {
    assert.ok(failure instanceof ApiError);
    assert.deepEqual([failure.status, failure.message, failure.payload], [502, 'Request failed.', {}]);
    return true;
  });
  answer(200, '{"data":[');
  await assert.rejects(api('/api/items'), { name: 'TypeError', message: /response was incomplete/ });
});

test('a request ends when its time is up or its caller cancels', async () => {
  mock.method(globalThis, 'fetch', (_url: string, { signal }: RequestInit) => {
    return new Promise((_done, fail) => signal!.addEventListener('abort', () => fail(signal!.reason)));
  });
  await assert.rejects(api('/api/items', { timeoutMs: 5 }), { name: 'TypeError', message: /timed out/ });
  const caller = new AbortController();
  const request = api('/api/items', { timeoutMs: 5000, signal: caller.signal });
  caller.abort();
  await assert.rejects(request, { name: 'AbortError' });
});
