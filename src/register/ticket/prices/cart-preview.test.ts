/*
 * Runs the ticket's preview requests against stubbed answers and reads the outcome from the shared
 * state: the stored preview, the cart and how many requests went out. A test shortens the pause
 * before sending, fills a ticket, and then awaits the returned promise, or a short real wait where
 * a call hands none back. Several answers are picked by the number of requests sent so far, so the
 * order of the calls decides what the ticket gets.
 */
import assert from 'node:assert/strict';
import { describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests } from '../../../../tools/testing/main-page';
import { sessionOf } from '../../../../tools/testing/session';
import { state } from '../../../shell/state';
import { cartOrderPayload } from '../placing/order-payload';
import { placementIdentity } from '../placing/placement-identity';
import { line, setTicket, useTicket } from '../ticket.fixture';
import { requestCartPreview } from './cart-preview';
import { priceEachMinute } from './price-hours';
import { repriceCart } from './reprice-cart';

const PREVIEW = 'POST /api/orders/preview';

describe("the service's preview of the ticket", () => {
  useTicket();
  // Real time, and long enough for the shortened pause of 1 ms and a stubbed answer to pass.
  const soon = () => new Promise<void>(done => setTimeout(done, 15));
  /** Lets the pause before a request pass at once. */
  function withoutPause(t: TestContext): void {
    // The real timer has to be taken before the mock replaces it; the replacement would call
    // itself otherwise.
    const { setTimeout: wait } = globalThis;
    // Goes by the value of PAUSE: if that changes and the 80 here doesn't, the wait of 15 ms ends
    // before the request is sent.
    t.mock.method(globalThis, 'setTimeout', (run: () => void, ms: number) => wait(run, ms === 80 ? 1 : ms));
  }

  test('is asked for once, for the last of several changes, and joined while it is on its way', async t => {
    withoutPause(t as TestContext);
    const sent = answerRequests(t as TestContext, { [PREVIEW]: { data: { grand_total: 5 } } });
    setTicket([line(1)]);
    const first = requestCartPreview();
    // Another quantity makes another pricing key, so the second call clears the first timer and
    // resolves the first promise without a request.
    state.cart[0]!.quantity = 2;
    const second = requestCartPreview();
    // The very same promise, as neither the key nor the user has changed.
    assert.equal(requestCartPreview(), second);
    await Promise.all([first, second]);
    assert.deepEqual(
      sent.map(({ body }) => (body as { lines: { quantity: number }[] }).lines[0]!.quantity),
      [2],
    );
    assert.equal(state.cartPreview?.data?.grand_total, 5);
    // A stored preview with data under an unchanged key settles this at once.
    await requestCartPreview();
    assert.equal(sent.length, 1);
  });

  test('is asked for once more when it fails: the guest would hear a price without its offers', async t => {
    withoutPause(t as TestContext);
    const answers = [Response.json({}, { status: 500 }), { data: { grand_total: 4 } }];
    const sent = answerRequests(t as TestContext, { [PREVIEW]: () => answers[sent.length - 1] ?? answers[0] });
    setTicket([line(1)]);
    // Both attempts belong to this one promise: no price is shown yet and a status 500 is no
    // network failure, so it asks again before it resolves.
    await requestCartPreview();
    assert.deepEqual([sent.length, state.cartPreview?.data?.grand_total], [2, 4]);
  });

  test('is asked for anew as the minutes pass: a happy hour may have ended', async t => {
    withoutPause(t as TestContext);
    let now = 60_000;
    connectAllBut({ offline: { trustedClockNow: () => now } });
    const answers = [{ data: { grand_total: 4 } }, { data: { grand_total: 5 } }, Response.json({}, { status: 500 })];
    const sent = answerRequests(t as TestContext, { [PREVIEW]: () => answers[sent.length - 1] });
    const shown: unknown[] = [];
    setTicket([line(1)]);
    // The clock reads 60, 119, 120 and 180 seconds in turn; the second falls in the minute already
    // priced.
    for (const seconds of [0, 59, 1, 60]) {
      now += seconds * 1000;
      priceEachMinute();
      await soon();
      shown.push([sent.length, state.cartPreview?.data?.grand_total]);
    }
    // In the last row the service refuses, yet 5 stays. As a price is there already, it isn't
    // asked a second time: 3 requests, not 4.
    assert.deepEqual(shown, [
      [1, 4],
      [1, 4],
      [2, 5],
      [3, 5],
    ]);

    // Whoever looks at another tab asks for nothing, and doesn't wait for the next minute when they come back.
    const seen = t.mock.getter(document, 'visibilityState', () => 'hidden');
    now += 60_000;
    priceEachMinute();
    await soon();
    assert.equal(sent.length, 3);
    seen.mock.restore();
    // The clock stands still here, so this request is for the minute that was skipped while
    // hidden.
    priceEachMinute();
    await soon();
    assert.equal(sent.length, 4);

    // Sent, and nobody heard what became of it: it is an order at the prices of then.
    placementIdentity(cartOrderPayload()).sent = true;
    state.posData!.items[0]!.sell_price = 25_000;
    now += 60_000;
    priceEachMinute();
    await soon();
    assert.deepEqual([sent.length, state.cart[0]!.unitPrice], [4, 20_000]);
  });

  test('is dropped when something else counts by the time that it arrives', async t => {
    withoutPause(t as TestContext);
    // These run inside the answer, after the request was sent and before its data is looked at.
    const changes: Record<string, () => unknown> = {
      'another ticket': () => state.cart.push(line(2)),
      'another person': () => Object.assign(state, { boot: sessionOf({ user: { id: 9 } }) }),
      'no network': () => Object.assign(state.offlineMode, { active: true }),
      'other prices': () => {
        state.posData!.items[0]!.sell_price = 1;
        assert.ok(repriceCart());
      },
    };
    for (const [what, change] of Object.entries(changes)) {
      setTicket([line(1)]);
      // The case without a network leaves this on. The next one would then send nothing, and find
      // no preview for the wrong reason.
      state.offlineMode.active = false;
      const answer = () => {
        change();
        return { data: { grand_total: 5 } };
      };
      answerRequests(t as TestContext, { [PREVIEW]: answer });
      await requestCartPreview();
      assert.equal(state.cartPreview, null, what);
    }
  });

  test('takes the register offline when the network fails; the ticket keeps its own price', async t => {
    withoutPause(t as TestContext);
    const asked: unknown[] = [];
    // What push returns is the new length, 1 here, so this notes the failure and resolves to
    // false.
    const activateOfflineMode = async (failure: unknown) => asked.push(failure) > 9;
    connectAllBut({ offline: { activateOfflineMode } });
    const cut = () => Promise.reject(new TypeError('Failed to fetch'));
    answerRequests(t as TestContext, { [PREVIEW]: cut });
    setTicket([line(1)]);
    await requestCartPreview();
    // What is stored holds an error and no data, which leaves the ticket its own totals.
    assert.deepEqual([asked.length, state.cartPreview?.data], [1, undefined]);

    state.offlineMode.active = true;
    await requestCartPreview();
    await soon();
    // Offline, the stored error is dropped as well and no timer starts.
    assert.deepEqual([asked.length, state.cartPreview], [1, null]);
  });
});
