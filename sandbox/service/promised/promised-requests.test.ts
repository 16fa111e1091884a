/*
 * Puts onlyPromised in front of small routes and checks it both ways: a request with an unknown
 * path or field is refused, and a reply loses the fields that aren't promised.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { errorReply } from '../create-service';
import { newRoutes } from '../service';
import { onlyPromised } from './promised-requests';

test('only what is promised goes through, and a refusal names the field', async () => {
  const routes = newRoutes().use(onlyPromised());
  // Sends the body back as text, which shows that a handler can still read it after the check.
  routes.on(['GET', 'PATCH', 'POST'], '/api/*', async c => ({ data: await c.req.text() }));
  routes.onError(errorReply);
  // The odd topping has to pass: fields inside toppings are not checked, while those of a line
  // are.
  const line = { item_id: 1, quantity: 1, toppings: [{ anything: 1 }] };
  const cases: [request: string, body: object | undefined, refusal: string | undefined][] = [
    ['GET /api/orders?store_id=1&flow=open', undefined, undefined],
    ['GET /api/orders?store_id=1&colour=red', undefined, 'GET /api/orders has no "colour".'],
    ['POST /api/orders', { store_id: 1, lines: [line] }, undefined],
    [
      'POST /api/orders',
      { lines: [line, { ...line, price: 1 }], tip: 1 },
      'POST /api/orders has no "lines.price", "tip".',
    ],
    ['PATCH /api/resources/units/1', { symbol: 'g' }, undefined],
    ['PATCH /api/resources/units/1', { barcode: 'g' }, 'PATCH /api/resources/units/1 has no "barcode".'],
    ['GET /api/colours', undefined, 'This request was not found.'],
  ];
  for (const [request, sent, refusal] of cases) {
    const [method, path] = request.split(' ') as [string, string];
    const body = sent && JSON.stringify(sent);
    const reply = await routes.request(path, { method, ...(body && { body }) });
    const { error, data } = (await reply.json()) as { error?: { message: string }; data?: string };
    // When a request goes through, the echo must equal the body, or be empty for a GET. A refusal
    // has no data, so the body stands in on both sides and only the message is compared.
    assert.deepEqual([error?.message, data ?? body ?? ''], [refusal, body ?? '']);
  }
});

test('a reply has what pages may rely on, and nothing beside it', async () => {
  const routes = newRoutes().use(onlyPromised());
  // `details` must vanish inside the list and table_id beside it, so fields are dropped at both
  // depths, without an error.
  const items = [{ quantity: 1, name: 'Kopi', details: 'Large' }];
  routes.get('/api/qr-approvals', () => ({ data: [{ id: 4, items, table_id: 2 }] }) as never);
  const reply = await routes.request('/api/qr-approvals?store_id=1');
  assert.deepEqual(await reply.json(), { data: [{ id: 4, items: [{ quantity: 1, name: 'Kopi' }] }] });
});
