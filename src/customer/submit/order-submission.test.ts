/*
 * Runs the order submission against a fake clock, a map in place of the browser's storage and a
 * service with scripted answers. Each newPage starts with nothing in memory but reads the same
 * map, so what survives a reload is only what was stored. Ids are counted up from id1, so the id
 * in a request tells whether an order was taken as the same one or as a new one.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { create, type PendingSubmission } from './order-submission';

const KEY = 'kuvo.qr-submit.v2.shop.guest.a3';
const DAY = 86_400_000;
const failure = (status?: number, retryAfterMs = 0) => Object.assign(new Error('no'), { status, retryAfterMs });

describe('sending an order', () => {
  let time: number;
  let waits: number[];
  let ids: number;
  let stored: Map<string, string>;
  const storage = {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => void stored.set(key, text),
    removeItem: (key: string) => void stored.delete(key),
  };
  /** As after a reload of the page. */
  const newPage = (random = 0) =>
    create({
      storage,
      key: KEY,
      nonce: () => `id${++ids}`,
      now: () => time,
      random: () => random,
      // Waiting moves the fake clock, so the 90 seconds for a send run out without real time
      // passing.
      wait: async ms => {
        waits.push(ms);
        time += ms;
      },
    });
  /** Answers one after the other; the last one for good. */
  const service = (...answers: (object | Error)[]) => {
    const bodies: { submission_id: string }[] = [];
    const request = async (body: { submission_id: string }) => {
      bodies.push(body);
      const answer = answers.length > 1 ? answers.shift()! : answers[0]!;
      if (answer instanceof Error) throw answer;
      return answer;
    };
    return { request, sentIds: () => bodies.map(({ submission_id }) => submission_id) };
  };

  beforeEach(() => {
    [time, waits, ids, stored] = [1000, [], 0, new Map()];
  });

  test('is tried again for as long as nobody knows what came of it, under one id', async () => {
    const dead = service(failure());
    const retries: number[] = [];
    await assert.rejects(
      newPage().send({ name: 'Rani' }, dead.request, retry => retries.push(retry)),
      /no/,
    );
    // The pause doubles from 750 and would be 12000 at the fifth, but is capped at 8000. All nine
    // add up to 51250 ms, so it is the limit of ten tries that ends this, not the time.
    assert.deepEqual(waits, [750, 1500, 3000, 6000, 8000, 8000, 8000, 8000, 8000]);
    assert.deepEqual(retries, [1, 2, 3, 4, 5, 6, 7, 8, 9]);
    // The page was loaded again, and the guest presses once more.
    const loginPage = Object.assign(failure(403), { payload: {} });
    // This 403 is expected to be tried again rather than taken as a refusal, so the stored order
    // keeps its id.
    const back = service(loginPage, { done: true });
    assert.deepEqual(await newPage().send({ name: 'Rani' }, back.request), { done: true });
    // Ten tries before the reload and two after it.
    assert.deepEqual([...dead.sentIds(), ...back.sentIds()], Array(12).fill('id1'));
    assert.equal(stored.size, 0);
    await newPage().send({ name: 'Rani' }, back.request);
    assert.deepEqual(back.sentIds(), ['id1', 'id1', 'id2'], 'the same again is another order');
  });

  test('waits as long as the service asks, and not beyond 90 seconds', async () => {
    // With random 1 the jitter is a quarter of 750, rounded down to 187, on top of a hint cut to
    // 30000. NaN counts as no hint, and a random of 5 is held to 1, which gives 750 + 187.
    const cases: [answer: Error, random: number, first: number][] = [
      [failure(503, 20_000), 0, 20_000],
      [failure(503, 45_000), 1, 30_187],
      [failure(429, Number.NaN), 5, 937],
    ];
    for (const [answer, random, first] of cases) {
      waits = [];
      await newPage(random).send({ first }, service(answer, {}).request);
      assert.deepEqual(waits, [first]);
    }
    waits = [];
    await assert.rejects(newPage().send({}, service(failure(503, 30_000)).request));
    // After three waits of 30 seconds nothing is left of the 90, so the fourth failure is thrown.
    assert.deepEqual(waits, [30_000, 30_000, 30_000]);
  });

  test('a refusal is final', async () => {
    for (const status of [409, 422]) {
      const refused = service(failure(status));
      await assert.rejects(newPage().send({ status }, refused.request));
      assert.equal(refused.sentIds().length, 1);
      assert.equal(stored.size, 0);
    }
  });

  test('a second press joins the first', async () => {
    const page = newPage();
    const { request, sentIds } = service({ done: 1 });
    // The second call gets the promise of the first, so its own content is never sent.
    await Promise.all([page.send({ a: 1 }, request), page.send({ a: 2 }, request)]);
    assert.deepEqual(sentIds(), ['id1']);
  });

  test('without an answer, another content goes by the same id, until a day has gone by or a clock is set back', () => {
    const first = newPage().prepare({ tip: 5 });
    assert.deepEqual(JSON.parse(stored.get(KEY)!), first);
    const idAt = (now: number, body: object = { tip: 5 }) => {
      time = now;
      // Each case puts the first record back, because prepare overwrites it when the content or
      // the id changes.
      stored.set(KEY, JSON.stringify(first satisfies PendingSubmission));
      return newPage().prepare(body).payload.submission_id;
    };
    // The record is from 1000: one millisecond short of a day it still counts, at a full day it
    // doesn't, and at 999 it would lie in the future.
    assert.equal(idAt(999 + DAY), 'id1');
    assert.equal(idAt(1000, { tip: 10 }), 'id1');
    assert.equal(idAt(1000 + DAY), 'id2');
    assert.equal(idAt(999), 'id3');
  });

  test('without storage the page itself remembers', () => {
    const page = create({
      storage: { getItem: () => '{broken', setItem: () => assert.fail('full'), removeItem: () => {} },
      key: KEY,
      nonce: () => `id${++ids}`,
    });
    // The broken text makes parsing throw and the write fails too, so the second call finds its id
    // in the record held in memory.
    assert.equal(page.prepare({ a: 1 }).payload.submission_id, page.prepare({ a: 1 }).payload.submission_id);
  });
});
