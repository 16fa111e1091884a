/*
 * Runs the device routes in a real HTTP server on the loopback address, since the cut works by
 * destroying sockets, and checks that switching the network off hits one tablet alone. Each tablet
 * gets its identity from the cookie of its first "/" reply; the tests send cookies by hand,
 * because Node's fetch keeps none. A second test checks where the channel's script lands in a
 * page.
 */
import assert from 'node:assert/strict';
import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { after, before, describe, test } from 'node:test';
import { createAdaptorServer } from '@hono/node-server';
import { deviceRoutes, withDeviceChannel } from '.';

/** Tests of the page put one of their own in its place. */
const { fetch } = globalThis;

describe('the simulated tablet', () => {
  let server: Server;
  let origin: string;
  let arrived: () => void;

  before(async () => {
    const routes = deviceRoutes();
    routes.get('/api/quick', context => context.text('here'));
    // The promise never settles, so the request stays open until its socket is destroyed;
    // arrived() tells the test that the handler was reached.
    routes.get('/api/slow', () => new Promise(() => arrived()));
    server = createAdaptorServer({ fetch: routes.fetch }) as Server;
    // Port 0 lets the system pick a free port, which is read back for the origin.
    await new Promise<void>(done => server.listen(0, '127.0.0.1', done));
    origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  });
  after(() => {
    server.closeAllConnections();
    server.close();
  });

  const ask = (path: string, Cookie: string, on?: boolean) =>
    fetch(origin + path, {
      headers: { Cookie },
      ...(on !== undefined && { method: 'POST', body: JSON.stringify({ on }) }),
    });
  const cookie = (reply: Response) => reply.headers.get('Set-Cookie')!.split(';')[0]!;

  test('without a network it loses the service, what is on its way too, and nobody else does', async () => {
    const [one, other] = [cookie(await ask('/', '')), cookie(await ask('/', ''))];
    const waiting = new Promise<void>(done => {
      arrived = done;
    });
    // Attached before the cut, so that the rejection already has a handler when it comes.
    const lost = assert.rejects(ask('/api/slow', one));
    // The switch destroys only sockets already remembered for this tablet, so the slow request
    // must have reached the server first.
    await waiting;
    const off = cookie(await ask('/device/network', one, false));
    await lost;
    await assert.rejects(ask('/api/quick', `${one}; ${off}`));
    assert.equal((await ask('/device/channel.js', `${one}; ${off}`)).status, 200);
    assert.equal(await (await ask('/api/quick', other)).text(), 'here');
    const on = cookie(await ask('/device/network', `${one}; ${off}`, true));
    assert.equal(await (await ask('/api/quick', `${one}; ${on}`)).text(), 'here');
  });

  test('its channel comes before every script of a page', () => {
    const page = withDeviceChannel('<html><head lang="en"><script src="/app.js"></script></head></html>');
    assert.match(page, /<head lang="en"><script src="\/device\/channel.js"><\/script><script src="\/app.js">/);
  });
});
