/*
 * A small route stands in for a payment, behind the same two middlewares that a register's saved
 * change passes: `inDeviceOrder`, then `answerOnce`. The route numbers each payment it really
 * makes, so a repeated number means a remembered answer and a higher one means the work was done
 * again. The database and the counter are shared by the three tests, which therefore depend on
 * their order.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import Database from 'better-sqlite3';
import { answerOnce } from './answer-once';
import { errorReply } from './create-service';
import { inDeviceOrder } from './device-work';
import { newRoutes, type Service } from './service';
import { ChangeLog } from './store/change-log';
import { KeyedValues } from './store/keyed-values';
import { Records } from './store/records';

describe('a change that a register saved', () => {
  const db = new Database(':memory:');
  const records = new Records(db, Date.now, new ChangeLog(db, Date.now));
  const service = { records, values: new KeyedValues(db) } as Service;
  const routes = newRoutes();
  let done = 0;
  // Does nothing until a waiting payment puts its own release here.
  let goOn = () => {};
  routes.onError(errorReply);
  routes.use(async (c, next) => {
    c.set('account', { user: { id: 3 }, stores: [{ id: 1 }] } as never);
    await next();
  });
  for (const step of [inDeviceOrder, answerOnce]) routes.use(step(service));
  routes.post('/pay', async c => {
    const { amount, waits } = await c.req.json();
    if (!amount) return c.json({ error: { code: 'EMPTY' } }, 422);
    if (waits) await new Promise<void>(free => (goOn = free));
    return c.json({ data: { amount, number: ++done } }, 201);
  });
  const uuid = (number: number) => `00000000-0000-4000-8000-${String(number).padStart(12, '0')}`;
  // The operation's id is derived from `sequence`, so calling this twice with one number sends the
  // same operation again, whatever the body. `missing` names the marks to leave out.
  const pay = async (sequence: number, body: object, missing: string[] = []) => {
    const marks = {
      'Operation-Id': uuid(sequence),
      'Device-Id': uuid(0),
      'Store-Id': '1',
      Sequence: String(sequence),
      'Captured-At': '5',
    };
    const headers = Object.entries(marks)
      .filter(([name]) => !missing.includes(name))
      .map(([name, value]) => [`X-Nalvo-Offline-${name}`, value] as [string, string]);
    const reply = await routes.request('/pay', { method: 'POST', headers, body: JSON.stringify(body) });
    return [reply.status, await reply.json()] as const;
  };

  test('is made once, and who sends it while that takes its time is told so', async () => {
    const first = pay(1, { amount: 5, waits: true });
    // Gives the first request time to reach its wait inside the route. Before that `goOn` is still
    // empty, and calling it would release nobody.
    await new Promise(setImmediate);
    const [status, { error }] = await pay(1, { amount: 5 });
    assert.deepEqual([status, error.code], [409, 'OFFLINE_OPERATION_IN_PROGRESS']);
    goOn();
    assert.deepEqual(await first, [201, { data: { amount: 5, number: 1 } }]);
    // The repeat doesn't ask to wait: were it handled anew, it would answer with number 2 and fail
    // here instead of hanging.
    assert.deepEqual(await pay(1, { amount: 5 }), await first);
  });

  test('is remembered only when it was done', async () => {
    assert.equal((await pay(2, { amount: 0 }))[0], 422);
    // The refused attempt left no answer behind, so the same operation may be sent again with a
    // proper amount.
    assert.deepEqual(await pay(2, { amount: 7 }), [201, { data: { amount: 7, number: 2 } }]);
  });

  test('has all its marks or none', async () => {
    const all = ['Operation-Id', 'Device-Id', 'Store-Id', 'Sequence', 'Captured-At'];
    for (const mark of all) {
      const alone = await pay(
        3,
        { amount: 9 },
        all.filter(name => name !== mark),
      );
      assert.equal(alone[0], 400, `${mark} alone`);
      assert.equal((await pay(3, { amount: 9 }, [mark]))[0], 400, `without ${mark}`);
    }
    await pay(3, { amount: 9 }, all);
    const [, { data }] = await pay(3, { amount: 9 }, all);
    // Two payments without marks are numbers 3 and 4, which also shows that none of the ten
    // refused requests above reached the route.
    assert.equal(data.number, 4, 'what a person does is done each time');
  });
});
