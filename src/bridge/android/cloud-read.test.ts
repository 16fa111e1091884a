/*
 * Lets the page's own request and the app race on a mocked clock, and checks which was asked,
 * when, and whose reply came out. Each test sets `direct` and `app`, the delay and outcome of the
 * two roads, which are looked up when a road is taken and noted in `started`. A new
 * `createCloudReads` before each test keeps a preference for the app from reaching the next one;
 * within a test it lasts.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, mock, test } from 'node:test';
import { setImmediate as settled } from 'node:timers/promises';
import { usePage } from '../../../tools/testing/page-globals';
import { type CloudReads, createCloudReads } from './cloud-read';

const READ = '/api/orders?page_size=20';

/** When a road answers, in milliseconds from its start, and with what. */
type Answer = [after: number, outcome: unknown];

describe('reading with the help of the app', () => {
  usePage();
  // The time that `performance.now` gives. Ticking the mocked timers doesn't move it, so `read`
  // advances both by the same step.
  let now: number;
  let direct: Answer;
  let app: Answer;
  /** The roads taken, each with its time. */
  let started: string[];
  let reads: CloudReads;
  const abortPrimary = mock.fn();

  const answer = (road: string, [after, outcome]: Answer) => {
    started.push(`${road} ${now}`);
    // Settles through the mocked `setTimeout`, so even a delay of 0 needs a tick. An outcome that
    // is an Error rejects.
    return new Promise<never>((resolve, reject) =>
      setTimeout(() => (outcome instanceof Error ? reject(outcome) : resolve(outcome as never)), after),
    );
  };
  // The body is JSON, so "down" arrives with its quotation marks.
  const reply = (status: number, body: unknown = {}, headers = {}) =>
    new Response(JSON.stringify(body), { status, headers });

  beforeEach(() => {
    now = 0;
    started = [];
    abortPrimary.mock.resetCalls();
    // `setImmediate` stays real, because `settled` relies on it to let waiting promises go on.
    mock.timers.enable({ apis: ['setTimeout'] });
    mock.method(performance, 'now', () => now);
    mock.method(globalThis, 'fetch', () => answer('direct', direct));
    const capabilities = { posCloudRead: true };
    reads = createCloudReads(
      () => answer('app', app),
      'http://localhost',
      () => capabilities,
    );
  });
  afterEach(() => {
    mock.restoreAll();
    mock.timers.reset();
  });

  /** Reads once, letting the time pass until the answer is there. */
  async function read(options?: RequestInit): Promise<unknown> {
    let outcome: unknown;
    const done = (value: unknown) => {
      outcome = value;
    };
    reads.fetchPosCloudRead(READ, options, abortPrimary).then(async response => {
      // The ETag tells the roads apart; a reply without one is known by its text. A rejection
      // becomes the outcome itself and can be compared like a reply.
      done([response.status, response.headers.get('ETag') ?? (await response.text())]);
    }, done);
    // Ten seconds at most, so a read that never settles gives undefined instead of hanging.
    // Promises run before and after each tick, and start times come out as multiples of 50.
    for (let step = 0; step < 200 && !outcome; step++) {
      await settled();
      if (outcome) break;
      now += 50;
      mock.timers.tick(50);
      await settled();
    }
    return outcome;
  }

  const offline = new TypeError('Failed to fetch');
  const fromApp = { body: '{"data":[]}', etag: '"a"' };
  // In the second case the page is silent for 1250 ms, so the app starts then and answers at 1350,
  // well before 5000. In the first, the reply at 1200 comes just in time to keep the app out.
  const races: [what: string, direct: Answer, app: Answer, result: unknown, started: string][] = [
    ['a quick reply leaves the app alone', [1_200, reply(200)], [0, fromApp], [200, '{}'], 'direct 0'],
    ['a slow reply is overtaken', [5_000, reply(200)], [100, fromApp], [200, '"a"'], 'direct 0, app 1250'],
    ["a gateway's refusal starts the app", [300, reply(503)], [100, fromApp], [200, '"a"'], 'direct 0, app 300'],
    [
      'the refusal stands when the app fails too',
      [300, reply(503, 'down')],
      [100, new Error('busy')],
      [503, '"down"'],
      'direct 0, app 300',
    ],
    [
      'a lost network stands when the app reads nothing of use',
      [50, offline],
      [100, { body: 'null' }],
      offline,
      'direct 0, app 50',
    ],
    [
      "the service's own failure is an answer",
      [100, reply(500, { error: { code: 'OTHER' } }, { 'X-Request-Id': '1', ETag: 'own' })],
      [0, fromApp],
      [500, 'own'],
      'direct 0',
    ],
    [
      'a service without its database gives none',
      [100, reply(500, { error: { code: 'MYSQL_CLOSED' } }, { 'X-Request-Id': '1' })],
      [0, fromApp],
      [200, '"a"'],
      'direct 0, app 100',
    ],
  ];
  for (const [what, directAnswer, appAnswer, result, roads] of races)
    test(what, async () => {
      // Set inside the test, because the tests run after the loop has registered them all and
      // would otherwise share the last case.
      [direct, app] = [directAnswer, appAnswer];
      assert.deepEqual(await read(), result);
      assert.equal(started.join(', '), roads);
    });

  test('many slow reads leave the app room for the cashier', async () => {
    [direct, app] = [
      [5_000, reply(200)],
      [2_000, fromApp],
    ];
    // All 16 turn to the app in the same tick. Eight get a place; the others are refused by
    // `askApp` and go on waiting for the page's own request.
    for (let reader = 0; reader < 16; reader++) reads.fetchPosCloudRead(READ).catch(() => undefined);
    mock.timers.tick(1_250);
    await settled();
    assert.equal(started.filter(road => road.startsWith('app')).length, 8);
    // At 3250 the app has answered and its eight places are free. It is also preferred by now, so
    // the next read goes to it at once, as the ninth.
    mock.timers.tick(2_000);
    await settled();
    void reads.fetchPosCloudRead(READ);
    assert.equal(started.filter(road => road.startsWith('app')).length, 9);
  });

  test('whoever was faster goes first, until it fails', async () => {
    [direct, app] = [
      [5_000, reply(200)],
      [100, fromApp],
    ];
    // The app wins at 1350, which cancels the page's request and puts the app first for 15
    // seconds.
    await read();
    assert.equal(abortPrimary.mock.callCount(), 1);
    started = [];
    await read();
    assert.match(started.join(), /^app \d+$/);
    // The app now fails after 100 ms, before its 800 ms of silence are over. The page's request
    // starts at once, and the preference ends.
    [direct, app] = [
      [0, reply(200, 'direct')],
      [100, new Error('timeout')],
    ];
    started = [];
    assert.deepEqual(await read(), [200, '"direct"']);
    assert.match(started.join(), /^app \d+,direct \d+$/);
    started = [];
    // The body of a `Response` can be read only once, so this read needs a new one.
    direct = [0, reply(200)];
    await read();
    assert.match(started.join(), /^direct \d+$/);
  });

  test('the caller can end it at any time', async () => {
    [direct, app] = [
      [5_000, reply(200)],
      [5_000, fromApp],
    ];
    const controller = new AbortController();
    // Runs on the mocked clock too: at 2000 both roads are under way and neither has answered.
    setTimeout(() => controller.abort(), 2_000);
    assert.equal(((await read({ signal: controller.signal })) as Error).name, 'AbortError');
    // With the signal already aborted, the read is refused before either road starts.
    started = [];
    assert.equal(((await read({ signal: controller.signal })) as Error).message, 'Request cancelled');
    assert.deepEqual(started, []);
  });

  test('only plain reads of the register are shared with the app', async () => {
    const id = '1234567890123456';
    // Both sides of two limits are covered: ids of 16 and 17 digits, and URLs of 4096 and 4097
    // characters.
    const readable = ['/api/orders/7?x=1', `/api/orders/${id}`, '/api/combos/7/fees', '/api/orders?'.padEnd(4096, 'x')];
    const not = [
      `/api/orders/${id}7`,
      '/api/orders/07',
      '/api/orders/7/lines',
      '/api/orders#x',
      '/api/pos/reports/sales',
      '/api/orders?'.padEnd(4097, 'x'),
      7,
    ];
    for (const url of readable) assert.equal(reads.canReadPosCloud(url), true, url);
    for (const url of not) assert.equal(reads.canReadPosCloud(url), false, String(url).slice(0, 40));
    // The app can read, but the page's origin isn't the service's, and that alone rules it out.
    const elsewhere = createCloudReads(
      async () => ({}),
      'https://pos.example',
      () => ({ posCloudRead: true }),
    );
    assert.equal(elsewhere.canReadPosCloud(READ), false);

    // A header outside the allowed set, another method or a body each keeps the app out. The reply
    // takes 3000 ms, so the app would have started at 1250 if it were allowed.
    for (const options of [{ headers: { 'X-POS-Admin-Approval': 't' } }, { method: 'post' }, { body: '{}' }]) {
      [direct, app] = [
        [3_000, reply(200)],
        [0, fromApp],
      ];
      started = [];
      await read(options);
      assert.match(started.join(), /^direct \d+$/);
    }
  });
});
