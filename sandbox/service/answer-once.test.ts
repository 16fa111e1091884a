import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import Database from 'better-sqlite3';
import { answerOnce } from './answer-once';
import { errorReply } from './create-service';
import { newRoutes, type Service } from './service';
import { ChangeLog } from './store/change-log';
import { KeyedValues } from './store/keyed-values';
import { Records } from './store/records';

describe('a change with a name', () => {
  const db = new Database(':memory:');
  const records = new Records(db, Date.now, new ChangeLog(db, Date.now));
  const service = { records, values: new KeyedValues(db) } as Service;
  const routes = newRoutes();
  let done = 0;
  let goOn = () => {};
  routes.onError(errorReply);
  routes.use(async (c, next) => {
    c.set('account', { user: { id: 3 } } as never);
    await next();
  });
  routes.use(answerOnce(service));
  routes.post('/pay', async c => {
    const { amount, waits } = await c.req.json();
    if (!amount) return c.json({ error: { code: 'EMPTY' } }, 422);
    if (waits) await new Promise<void>(free => (goOn = free));
    return c.json({ data: { amount, number: ++done } }, 201);
  });
  const pay = async (name: string, body: object) => {
    const headers = { 'X-Nalvo-Offline-Operation-Id': name, 'Content-Type': 'application/json' };
    const reply = await routes.request('/pay', { method: 'POST', headers, body: JSON.stringify(body) });
    return [reply.status, await reply.json()] as const;
  };

  test('is made once, and who asks again while that takes its time hears the same', async () => {
    const both = Promise.all([pay('a', { amount: 5, waits: true }), pay('a', { amount: 5, waits: true })]);
    await new Promise(setImmediate);
    goOn();
    const [first, second] = await both;
    assert.deepEqual([second, first], [first, [201, { data: { amount: 5, number: 1 } }]]);
    assert.equal(done, 1);
  });

  test('that is done tells so to who asks for something else under it; one that was refused does not', async () => {
    const [status, { error }] = await pay('a', { amount: 7 });
    assert.deepEqual([status, error.code, error.details.reply.data.amount], [409, 'OFFLINE_OPERATION_CHANGED', 5]);
    assert.equal((await pay('b', { amount: 0 }))[0], 422);
    assert.deepEqual(await pay('b', { amount: 7 }), [201, { data: { amount: 7, number: 2 } }]);
  });
});
