/*
 * Runs api against a real HTTP server on the local machine, so that fetch, body parsing and
 * cancellation are exercised together. The path picks a canned reply, and a path without one is
 * left unanswered to stand for a service that hangs.
 */
import assert from 'node:assert/strict';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { after, before, describe, test } from 'node:test';
import { ApiError } from './api-error';
import { api } from './request';

const REPLIES: Record<string, [status: number, body?: string]> = {
  '/items': [200, '{"data":[1]}'],
  '/nothing': [204],
  '/conflict': [409, '{"error":{"code":"VERSION_CONFLICT","message":"Changed meanwhile."}}'],
  '/gateway': [502, '<html>'],
  '/cut-short': [200, '{"data":['],
};

describe('requests', () => {
  let server: Server;
  let origin: string;
  before(async () => {
    server = createServer((request, response) => {
      const reply = REPLIES[request.url!];
      // '/silence' isn't in the table, so its request stays open until the client gives up.
      if (reply) response.writeHead(reply[0]).end(reply[1]);
    });
    // Port 0 lets the system pick a free port, which is read back for the origin.
    await new Promise<void>(done => server.listen(0, '127.0.0.1', done));
    origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  });
  after(() => {
    server.close();
    // Ends kept-alive connections as well, which close alone may wait for.
    server.closeAllConnections();
  });

  test('replies and refusals', async () => {
    assert.deepEqual(await api(`${origin}/items`), { data: [1] });
    assert.equal(await api(`${origin}/nothing`), null);
    const conflict = { status: 409, code: 'VERSION_CONFLICT', message: 'Changed meanwhile.' };
    await assert.rejects(api(`${origin}/conflict`), conflict);
    await assert.rejects(api(`${origin}/gateway`), (failure: unknown) => {
      assert.ok(failure instanceof ApiError);
      // The HTML body isn't JSON, yet the status must survive, so the payload falls back to an
      // empty object.
      assert.deepEqual([failure.status, failure.message, failure.payload], [502, 'Request failed.', {}]);
      return true;
    });
    await assert.rejects(api(`${origin}/cut-short`), { name: 'TypeError', message: /response was incomplete/ });
  });

  test('end when their time is up or their caller cancels', async () => {
    await assert.rejects(api(`${origin}/silence`, { timeoutMs: 20 }), { name: 'TypeError', message: /timed out/ });
    const caller = new AbortController();
    // The limit is far off, so the abort below comes first and must surface as AbortError, not as
    // a timeout.
    const request = api(`${origin}/silence`, { timeoutMs: 5000, signal: caller.signal });
    caller.abort();
    await assert.rejects(request, { name: 'AbortError' });
  });
});
