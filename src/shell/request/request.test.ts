/*
 * Sends requests through `api` against a mocked `fetch`, a made-up `POSBridge` and doubles for the
 * offline and ticket subsystems. A case first calls `stand` to set how the register is placed,
 * then `outcome` to send a request written as "METHOD /url" and get back its body, error code or
 * message. What reaches the network lands in `sent`, side effects such as going offline land in
 * `noticed`, and `reply` decides what the network answers. State and page are objects shared by
 * the whole program, so the cases run one after another and the hooks put both back around each
 * test.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, type TestContext, test } from 'node:test';
import { endsWithin } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import * as offline from '../../offline';
import { CodedError } from '../../shared/requests/coded-error';
import { connectDoubles } from '../../subsystems';
import { page, state } from '../state';
import { ApiError } from './api-error';
import { api, type RequestOptions } from './request';

/** How the register stands. */
interface Situation {
  /** Works without the service. */
  active?: boolean;
  /**
   * The device answers and keeps what it can even while the service is within reach.
   */
  localFirst?: boolean;
  /** Depends on a main register, which answers. */
  lite?: boolean;
  /** What the saved copy holds. */
  saved?: unknown;
  /** The register can go over to its saved copy. */
  canGoOffline?: boolean;
  /**
   * Without it `stand` signs in a manager.
   */
  role?: 'staff' | 'manager';
  /**
   * The page holds a manager's leave to change settings. It counts for staff, and runs out one
   * second after `stand`.
   */
  approval?: boolean;
}

type Sent = RequestInit & { url: string; headers: Headers; signal: AbortSignal };

/**
 * `stand` works on a clone, because tests overwrite the role and rename a store in `state.boot`.
 */
const MANAGER = sessionOf({ permissions: { settings: { update: true } } });

describe('requests', () => {
  usePage();
  let sent: Sent[];
  let noticed: string[];
  let reply: (request: Sent) => Response | Promise<Response>;

  // Sets every part of the situation anew, so that a case inherits nothing from the one before. It
  // leaves `sent` and `noticed` alone: a test that counts from here must empty them itself.
  function stand({ active = false, localFirst = false, lite = false, ...more }: Situation): void {
    state.boot = structuredClone(MANAGER);
    state.boot.user.role = more.role ?? 'manager';
    state.offlineMode.active = active;
    page.zazavevoPresence.status = lite ? { ready: true, mainReachable: true, proof: 'lan' } : null;
    const token = { token: 'leave', store_id: 7, user_id: 3, expires_time: Date.now() + 1000 };
    page.posSettingsApproval = more.approval ? token : null;
    connectDoubles({
      offline: {
        ...offline,
        // The doubles lie over the real offline module, so whatever is not named here runs as it
        // does in the program.
        localFirstEnabled: () => localFirst,
        nativeLanSupported: () => lite,
        zazavevoRequired: () => lite,
        offlineBridgeAvailable: () => true,
        // A question about access alone gets no answer, so `saved` can show up only as the answer
        // to a read.
        offlineReadResponse: (_url, accessOnly) => (accessOnly ? undefined : more.saved),
        readInteractiveLocalPosData: async <Reply>() => ({ order: 'in the database' }) as Reply,
        // These two codes mean that the device cannot do the change itself. While the service can
        // be reached the request then goes there; with offline mode active the code comes out to
        // the caller.
        queueOfflineApiMutation: async url => {
          if (url.endsWith('/split')) throw new CodedError('OFFLINE_SPLIT_RECALC_REQUIRED', 'Only the service can.');
          if (url.endsWith('/lines')) throw new CodedError('LOCAL_PRICE_REVIEW_REQUIRED', 'Only the service can.');
          return 'queued';
        },
        // Attendance is asked of the service first, even though `localFirst` would let the device
        // answer from `saved`.
        isServiceFirst: async url => localFirst && !active && url.startsWith('/api/attendance'),
        // Swaps the device's id for the service's: "/api/orders/-5/merge" goes out as
        // "/api/orders/95/merge". The slashes on both sides keep an id such as -55 out of it.
        doAtService: (deed, send) => send({ ...deed, url: deed.url.replace('/-5/', '/95/') }),
        // Notes the attempt even when it fails, so "offline" in `noticed` says that the switch was
        // tried, not that it came about.
        activateOfflineMode: async () => {
          noticed.push('offline');
          return more.canGoOffline === true;
        },
        paintZazaVevoStatus: () => noticed.push('lite'),
      },
      ticket: {
        // Staff need both the approval and a register that is not offline, hence
        // ADMIN_APPROVAL_REQUIRED for an approved staff member with `active`.
        posSettingsEditable: () => state.boot?.user.role !== 'staff' || (!active && !!more.approval),
        dropPosSettingsApproval: () => noticed.push('approval dropped'),
      },
    });
  }

  beforeEach(t => {
    sent = [];
    noticed = [];
    reply = () => Response.json('sent');
    // Mocked on the test's own context, which restores `fetch` when the test ends. A `reply` that
    // throws makes this `fetch` throw at once; one that returns a rejected promise makes it
    // reject.
    (t as TestContext).mock.method(globalThis, 'fetch', (url: string, options: Sent) => {
      const request = { ...options, url };
      sent.push(request);
      return Promise.resolve(reply(request));
    });
    globalThis.POSBridge = {
      isAvailable: true,
      getOfflineModeStatus: async () => ({ deviceId: 'tablet-1', networkAvailable: true }),
      // One path counts as readable through the app, so it alone gets the 6500 ms of
      // `APP_READ_MS`; other reads have no time of their own.
      canReadPosCloud: (url: string) => url === '/api/pos-tables',
      // Looks up `fetch` at the time of the call and so meets the mock: reads through the app
      // appear in `sent` too.
      fetchPosCloudRead: (url: string, options: RequestInit) => fetch(url, options),
      localPosData: async () => ({ httpStatus: 200, body: 'relayed' }),
    } as never;
    state.storeId = 7;
    // The wire limits the wait for a silent service only on this route, which the 20 second cases
    // below rely on.
    state.route = 'pos';
    stand({});
  });
  // `mappings` and `status` of the offline mode are not put back here; tests that set them clear
  // them at their end.
  afterEach(() => {
    Reflect.deleteProperty(globalThis, 'POSBridge');
    Object.assign(state, { boot: null, storeId: null, route: 'dashboard' });
    state.offlineMode.active = false;
    page.zazavevoPresence.status = null;
    page.posSettingsApproval = null;
  });

  // A string code goes before the message, so a refusal shows as its code and a network failure as
  // its text. Errors come back as plain values, which lets one table hold successes and failures
  // alike.
  const outcome = (request: string, options: RequestOptions = {}) => {
    const [method, url] = request.split(' ') as [string, string];
    return api(url, { method, ...options }).catch(({ code, message }) => (typeof code === 'string' ? code : message));
  };

  // The roads are those of `answerTo`, in its order: service first, answer from the device, queue
  // on the device, and last the service under its own ids. The first that yields an answer ends
  // the search.
  test('take the first road that is open to them', async () => {
    const saved = { data: [1] };
    // With `localFirst` and `saved`, sales types come from the device but attendance is "sent",
    // since the service is asked first. A split with `localFirst` is "sent" as well; add `active`
    // and the device's refusal is the result. `saved` alone changes nothing while the register
    // works online.
    const cases: [Situation, request: string, result: unknown, options?: RequestOptions][] = [
      [{}, 'GET /api/orders/5', 'sent'],
      [{ saved }, 'GET /api/orders/5', 'sent'],
      [{ active: true, saved }, 'GET /api/sales-types', saved],
      [{ active: true, saved }, 'GET /api/sales-types', 'sent', { offlineReplay: true }],
      [{ active: true }, 'GET /api/reports', 'OFFLINE_DATA_NOT_CACHED'],
      [{ active: true, lite: true }, 'GET /api/reports', 'relayed'],
      [{ active: true }, 'PATCH /api/orders/5/status', 'queued'],
      [{ active: true }, 'POST /api/orders/5/merge', 'OFFLINE_OPERATION_NOT_ALLOWED'],
      [{ localFirst: true }, 'GET /api/orders/-5', { data: 'in the database' }],
      [{ localFirst: true }, 'GET /api/reports', 'sent'],
      [{ localFirst: true }, 'PATCH /api/orders/5/status', 'queued'],
      [{ localFirst: true }, 'POST /api/orders/-5/merge', 'sent'],
      [{ localFirst: true }, 'POST /api/orders/-5/split', 'sent'],
      [{ localFirst: true, active: true }, 'POST /api/orders/-5/split', 'OFFLINE_SPLIT_RECALC_REQUIRED'],
      [{ localFirst: true }, 'POST /api/orders/-5/lines', 'sent'],
      [{ localFirst: true, active: true }, 'POST /api/orders/-5/lines', 'LOCAL_PRICE_REVIEW_REQUIRED'],
      [{ localFirst: true, saved }, 'GET /api/attendance/me', 'sent'],
      [{ localFirst: true, saved }, 'GET /api/sales-types', saved],
      [{ lite: true }, 'POST /api/pos/local-proxy', 'sent'],
      [{ active: true }, 'PUT /api/cashier-profile', 'queued'],
      [{ active: true, role: 'staff', approval: true }, 'PUT /api/cashier-profile', 'ADMIN_APPROVAL_REQUIRED'],
      [{ localFirst: true, role: 'staff', approval: true }, 'PUT /api/cashier-profile', 'sent'],
      [{ role: 'staff' }, 'PUT /api/cashier-profile?store_id=7', 'sent'],
    ];
    for (const [situation, request, result, options] of cases) {
      stand(situation);
      assert.deepEqual(await outcome(request, options), result, `${JSON.stringify(situation)} ${request}`);
    }
  });

  // A 404 counts as done only after an attempt whose outcome stayed unknown, because that attempt
  // may have deleted the record.
  test('see a deletion through, and take it for done when the second press finds nothing', async () => {
    const [lost, gone, done, page] = ['lost', 404, 204, "a Wi-Fi's login page"];
    const unheard = 'The POS server cannot be reached. Check the connection, then try again.';
    // The order matters, as each row builds on what the rows before left behind. A lost answer or
    // a 503 leaves the deletion open, and the next 404 from the service then gives null and
    // settles it, so a further 404 is an error again. A success settles it too.
    const cases: [status: string | number, result: unknown][] = [
      [done, null],
      [lost, unheard],
      [done, null],
      [lost, unheard],
      [page, 'Request failed.'],
      [gone, null],
      [gone, 'GONE'],
      [503, 'GONE'],
      [gone, null],
      [gone, 'GONE'],
    ];
    for (const [status, result] of cases) {
      reply = () => {
        if (status === lost) throw new TypeError('Failed to fetch');
        if (status === done) return new Response(null, { status: done });
        // Also a 404, but without the service's JSON, so it proves nothing about the record and
        // the deletion stays open: the row after it still gets null.
        if (status === page) return new Response('<html>', { status: gone });
        return Response.json({ error: { code: 'GONE', message: 'Gone' } }, { status: status as number });
      };
      assert.deepEqual(await outcome('DELETE /api/resources/suppliers/4'), result, `${status}`);
    }
  });

  test('repeat a read whose line was cut, once, and no change', async () => {
    const cases: [request: string, cuts: number, result: string][] = [
      ['GET /api/orders', 1, 'sent'],
      ['GET /api/orders', 2, 'The POS server cannot be reached. Check the connection, then try again.'],
      ['POST /api/orders', 1, 'The POS server cannot be reached. Check the connection, then try again.'],
    ];
    for (const [request, cuts, result] of cases) {
      let left = cuts;
      // With one cut the first call finds 1 and rejects, the second finds 0 and answers. With two
      // cuts the repetition fails as well, and no third try follows.
      reply = () => (left-- > 0 ? Promise.reject(new TypeError('Failed to fetch')) : Response.json('sent'));
      assert.equal(await outcome(request), result, `${request} ${cuts}`);
    }
    // Two requests for the read cut once, two for the read cut twice, one for the write.
    assert.equal(sent.length, 5);
  });

  // The headers arrive but the body never ends. A read is simply asked again and gets the second
  // reply; a write is not, since the service may already have carried it out.
  test('take an answer that stops on its way for a cut line', async t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    for (const [request, result] of [
      ['GET /api/orders', 'sent'],
      ['POST /api/orders', 'The POS response was incomplete. Saved work will retry safely.'],
    ] as const) {
      const replies = [new Response(new ReadableStream()), Response.json('sent')];
      reply = () => replies.shift()!;
      // Well below the 20 seconds of the wire's silence limit, which stops counting once an answer
      // has begun and would not help here.
      assert.equal(await endsWithin(t, 7000, outcome(request)), result, request);
    }
  });

  // The id is replaced as a whole path segment: -5 becomes 81 with or without "/lines" behind it,
  // while -55 stays. A replay goes out with the id it was saved under.
  test('name an order that the device made as the service does, once it has it', async () => {
    state.offlineMode.mappings = { orders: { '-5': 81 } };
    for (const url of ['/api/orders/-5', '/api/orders/-5/lines', '/api/orders/-55/lines']) await api(url);
    await api('/api/orders/-5/lines', { offlineReplay: true });
    assert.deepEqual(
      sent.map(({ url }) => url),
      ['/api/orders/81', '/api/orders/81/lines', '/api/orders/-55/lines', '/api/orders/-5/lines'],
    );
    delete state.offlineMode.mappings;
  });

  // The device takes over only if `activateOfflineMode` succeeds and it has an answer or may keep
  // the write; otherwise the caller gets the network failure. Logging out changes the account, so
  // `recover` gives that failure a code of its own instead of trying the device.
  test('go over to the device when the network fails, unless their caller wants the failure', async () => {
    const away = 'The POS server cannot be reached. Check the connection, then try again.';
    const ready = { canGoOffline: true, saved: { data: [1] } };
    const cases: [Situation, request: string, result: unknown, options?: RequestOptions][] = [
      [ready, 'GET /api/sales-types', { data: [1] }],
      [{ canGoOffline: true }, 'GET /api/sales-types', away],
      [{ saved: 1 }, 'GET /api/sales-types', away],
      [ready, 'PATCH /api/orders/5/status', 'queued'],
      [ready, 'POST /api/orders', away],
      [ready, 'POST /api/orders/5/payments', away, { noLiveWriteQueue: true }],
      [ready, 'PATCH /api/orders/5/status', away, { offlineReplay: true }],
      [ready, 'GET /api/sales-types', away, { backgroundRead: true }],
      [ready, 'POST /auth/logout', 'POS_AUTH_OFFLINE'],
    ];
    for (const [situation, request, result, options] of cases) {
      stand(situation);
      reply = () => Promise.reject(new TypeError('Failed to fetch'));
      assert.deepEqual(await outcome(request, options), result, `${request} ${JSON.stringify(options)}`);
    }
    // A 503 is still an answer: `askService` throws it outside its `try`, so `recover` never runs
    // and nobody tries to go offline.
    stand(ready);
    noticed = [];
    reply = () => new Response('<html>', { status: 503 });
    assert.equal(await outcome('GET /api/sales-types'), 'Request failed.');
    assert.deepEqual(noticed, []);
  });

  // Expected names are in lower case because `Headers` lists them so. An upload has no content
  // type here, since `fetch` must add the form's boundary itself. The approval goes along for
  // staff only; a manager needs none.
  test('carry the headers that belong to them', async () => {
    state.offlineMode.status = { deviceId: 'tablet-1' };
    const json = { 'content-type': 'application/json', 'accept-language': 'en' };
    const device = { ...json, 'x-pos-print-transport': 'device' };
    const form = { 'Content-Type': 'application/x-www-form-urlencoded' };
    const lite = { 'x-zazavevo-local-proof': 'lan' };
    const cases: [Situation, request: string, expected: object, options?: RequestOptions][] = [
      [{}, 'GET /api/orders', device],
      [{}, 'GET /api/orders', json, { offlineReplay: true }],
      [{}, 'POST /auth/unlock-pos', device],
      [{}, 'POST /auth/logout', json],
      [
        {},
        'POST /auth/login',
        { ...json, 'x-pos-device-id': 'tablet-1', 'content-type': form['Content-Type'] },
        { headers: form },
      ],
      [{}, 'POST /api/media', { 'accept-language': 'en', 'x-pos-print-transport': 'device' }, { body: new FormData() }],
      [{ lite: true }, 'POST /api/pos/local-proxy', { ...device, ...lite }],
      [{ role: 'staff', approval: true }, 'PUT /api/receipt-profile', { ...device, 'x-pos-admin-approval': 'leave' }],
      [{ approval: true }, 'PUT /api/receipt-profile', device],
    ];
    for (const [situation, request, expected, options] of cases) {
      stand(situation);
      await outcome(request, options);
      // Looks at what was sent last and ignores the outcome, so each case must reach `fetch`.
      assert.deepEqual(Object.fromEntries(sent.at(-1)!.headers), expected, request);
    }
    state.offlineMode.status = null;
  });

  // The relay gets the body as an object instead of JSON text, and of the headers just the print
  // transport: the sequence header given here stays behind. A form cannot travel that way and goes
  // out through `fetch`.
  test('go through the main register with little luggage, uploads excepted', async t => {
    stand({ lite: true });
    const relayed: object[] = [];
    const bridge = globalThis.POSBridge!;
    t.mock.method(bridge, 'localPosData', async (request: { request: object }) => {
      relayed.push(request.request);
      return { httpStatus: 409, body: { error: { code: 'VERSION_CONFLICT' } } };
    });
    const headers = { 'X-Nalvo-Offline-Sequence': '4' };
    assert.equal(await outcome('PATCH /api/orders/5?a=1', { body: '{"notes":"-"}', headers }), 'VERSION_CONFLICT');
    const expected = { method: 'PATCH', path: '/api/orders/5?a=1', body: { notes: '-' } };
    assert.deepEqual(relayed, [{ ...expected, headers: { 'X-POS-Print-Transport': 'device' } }]);
    assert.equal(await outcome('POST /api/media', { body: new FormData() }), 'sent');
    // From here on the main register never answers. First a caller's 5 ms run out on the real
    // clock; then, with the clock mocked, the wire's own silence limit ends a read that was given
    // no time.
    bridge.localPosData = () => new Promise(() => {});
    assert.equal(await outcome('GET /api/orders', { timeoutMs: 5 }), 'The POS server connection timed out.');
    t.mock.timers.enable({ apis: ['setTimeout'] });
    assert.equal(await endsWithin(t, 20_000, outcome('GET /api/orders')), 'The POS server connection timed out.');
  });

  test('end when their time is up or their caller cancels', async t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    // Nothing but an abort ends this reply, so each end seen below comes from the clock or the
    // caller.
    reply = ({ signal }) =>
      new Promise((_, reject) => signal.addEventListener('abort', () => reject(new DOMException('', 'AbortError'))));
    // An undefined time means that no limit applies and the caller has to cancel. A `timeoutMs` of
    // -1 does that for a read: it is truthy, so no default replaces it, and not above zero, so no
    // timer starts.
    const cases: [request: string, time: number | undefined, options?: RequestOptions][] = [
      ['GET /api/orders', 200, { timeoutMs: 200 }],
      ['GET /api/orders', 20_000],
      ['POST /api/orders', undefined],
      ['GET /api/pos-tables', 6500],
      ['GET /api/pos-tables', undefined, { timeoutMs: -1 }],
      ['POST /auth/logout', 6000],
      ['POST /auth/login', 15_000, { timeoutMs: 15_000 }],
    ];
    for (const [request, time = 1e6, options] of cases) {
      const caller = new AbortController();
      let result: unknown;
      const ended = outcome(request, { ...options, signal: caller.signal }).then(end => {
        result = end;
      });
      // `setImmediate` is not mocked. Waiting for it lets the request get as far as setting its
      // timer, which must happen before the clock is moved.
      await new Promise(setImmediate);
      // One millisecond before its time the request must still be open; the last one ends it. For
      // cases without a limit 1e6 stands in, and the caller aborts there.
      t.mock.timers.tick(time - 1);
      await new Promise(setImmediate);
      assert.equal(result, undefined, request);
      if (time === 1e6) caller.abort();
      else t.mock.timers.tick(1);
      await ended;
      assert.equal(result, time === 1e6 ? 'Request cancelled' : 'The POS server connection timed out.', request);
    }
    // These are the read with 200 ms and the one through the app with 6500 ms. The read that
    // stayed silent for 20 seconds, both account changes and the cancelled requests stop in
    // `recover` before they reach the device.
    assert.deepEqual(noticed, ['offline', 'offline'], 'only reads that have a time of their own lead to the device');
    await assert.rejects(api('/api/orders', { signal: AbortSignal.abort() }), {
      name: 'AbortError',
      message: 'Request cancelled',
    });
    // The request whose caller had aborted beforehand never reached `fetch`, and no read that
    // timed out was repeated.
    assert.equal(sent.length, cases.length);
  });

  // The service answers after 6000 ms. A caller that allows 7500 gets "new"; without a time the
  // wait is given up by then and the saved "old" answers.
  test('wait for what the service knows better as long as their caller does', async t => {
    stand({ localFirst: true, saved: 'old' });
    t.mock.timers.enable({ apis: ['setTimeout'] });
    reply = ({ signal }) =>
      new Promise((answer, reject) => {
        signal.addEventListener('abort', () => reject(new DOMException('', 'AbortError')));
        setTimeout(() => answer(Response.json('new')), 6000);
      });
    for (const [options, expected] of [
      [{ timeoutMs: 7500 }, 'new'],
      [{}, 'old'],
    ] as const) {
      const answer = outcome('GET /api/attendance/me', options);
      // The request must have reached `fetch` before the clock moves, or the 6000 ms of the reply
      // would start too late.
      await new Promise(setImmediate);
      t.mock.timers.tick(6000);
      assert.equal(await answer, expected);
    }
  });

  test('are counted while they write', async () => {
    const before = state.posWriteRevision;
    reply = () => {
      // Runs while the wire is open. A failed assertion here would surface as the request's error,
      // which the null expected below would catch.
      assert.equal(state.posPendingWrites, 1);
      return new Response(null, { status: 204 });
    };
    assert.equal(await outcome('POST /api/orders'), null);
    await outcome('POST /api/orders', { offlineReplay: true });
    reply = () => Promise.reject(new TypeError('Failed to fetch'));
    await outcome('POST /api/orders');
    // Nothing stays pending, even after a failure, since `askService` closes the wire in
    // `finally`. The revision rises by 2 for three writes: the replay is not counted, the failed
    // write is.
    assert.deepEqual([state.posPendingWrites, state.posWriteRevision - before], [0, 2]);
  });

  test('fail with what the service says, or with what is missing of its answer', async () => {
    const refused = (status: number, code: string, headers = {}) =>
      Response.json({ error: { code, message: 'No.' } }, { status, headers });
    // "Retry-After" is in seconds: 120 would be 120,000 ms and is cut to 60,000, while "soon" is
    // no number and gives undefined. A closed database marks reads alone as unavailable.
    const cases: [request: string, Response, object][] = [
      ['POST /api/orders', refused(409, 'VERSION_CONFLICT'), { status: 409, code: 'VERSION_CONFLICT', message: 'No.' }],
      ['GET /api/x', new Response('<html>', { status: 502 }), { status: 502, message: 'Request failed.', payload: {} }],
      ['GET /api/x', refused(500, 'MYSQL_CLOSED'), { posReadUnavailable: true }],
      ['POST /api/x', refused(500, 'MYSQL_CLOSED'), { posReadUnavailable: undefined }],
      ['POST /api/x', refused(409, 'ORDER_SNAPSHOT_DEFERRED', { 'Retry-After': '120' }), { retryAfterMs: 60_000 }],
      ['POST /api/x', refused(409, 'ORDER_SNAPSHOT_DEFERRED', { 'Retry-After': 'soon' }), { retryAfterMs: undefined }],
    ];
    for (const [request, response, expected] of cases) {
      reply = () => response;
      const [method, url] = request.split(' ') as [string, string];
      const failure = await api(url, { method }).catch(error => error);
      assert.ok(failure instanceof ApiError);
      for (const [field, value] of Object.entries(expected))
        assert.deepEqual(failure[field as keyof ApiError], value, `${request} ${field}`);
    }
    // A body that breaks off under status 200 is no refusal, so a `TypeError` comes out and not an
    // `ApiError`.
    reply = () => new Response('{"data":[');
    await assert.rejects(api('/api/x'), { name: 'TypeError', message: /^The POS response was incomplete/ });
  });

  // The approval is dropped after the receipt profile's refusal but not after the one for
  // branding, hence a single entry in `noticed`.
  test('teach the page what their answers say', async () => {
    const refuse = (code: string) => () => Response.json({ error: { code } }, { status: 403 });
    reply = refuse('ADMIN_APPROVAL_EXPIRED');
    await outcome('PUT /api/receipt-profile');
    await outcome('PUT /api/branding');
    assert.deepEqual(noticed, ['approval dropped']);
    reply = refuse('ZAZAVEVO_CASHIER_REQUIRED');
    await outcome('POST /api/orders');
    assert.deepEqual(state.boot!.pos_role_policy, { zazavevo_dependency: true });
    assert.equal(noticed.at(-1), 'lite');
    // Takes back what the refusal taught, so the requests that follow do not run as those of a
    // dependent register.
    state.boot!.pos_role_policy = {};

    reply = () => Response.json({ data: { id: 7, name: 'Menteng Raya' } });
    await outcome('PATCH /api/resources/stores/7');
    assert.equal(state.boot!.stores[0]!.name, 'Menteng Raya');
    reply = () => Response.json({ ...MANAGER, epoch_time: 5_000_000 });
    await outcome('GET /api/bootstrap');
    // The service's 5,000,000 ms are 5000 seconds; rounding swallows the moments that pass between
    // the answer and this line.
    assert.equal(Math.round(offline.trustedClockNow() / 1000), 5000);
  });
});
