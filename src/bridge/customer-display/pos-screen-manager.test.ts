/*
 * Checks the screen manager from the outside: what it keeps of a bill, which slides and screens it
 * accepts, and how a session sends bills through the app. The first tests call its functions
 * directly, with a storage in memory or a plain object as host. The session tests share a host
 * made anew for each, whose app notes every request in `sent` and answers when the test says so.
 * That way a test decides what happens while a request is still open.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, mock, test } from 'node:test';
import { setImmediate as settled } from 'node:timers/promises';
import type { CustomerDisplayContent } from '../bridge-records';
import type { DisplayHost } from './customer-display-session';
import * as manager from './pos-screen-manager';

const MINUTE = 60_000;

/**
 * Gives null for a missing key, as a real storage does. The other methods of a storage are absent,
 * so calling one would throw.
 */
function storage(): Storage {
  const items = new Map<string, string>();
  return {
    getItem: (key: string) => items.get(key) ?? null,
    setItem: (key: string, value: string) => void items.set(key, value),
  } as Storage;
}

describe('the screen manager', () => {
  test('keeps a bill only while it is being paid, and only what a display can show', () => {
    // More lines than the limit of 250, each with a negative quantity, no name and an unknown
    // state.
    const lines = Array.from({ length: 300 }, () => ({ quantity: -2, state: 'kitchen' }));
    const bill = { lines, total: '25000', due: Number.NaN, order_number: '17', store_name: 'Kopi Senja' };
    // A cart is not being paid, so lines, total and order number go. Name and logo belong to the
    // outlet and stay.
    const cart = manager.normalizeCustomerSnapshot({ ...bill, stage: 'cart', store_logo_url: '/logo.png' });
    assert.deepEqual([cart.stage, cart.lines, cart.total, cart.order_number], ['idle', [], 0, '']);
    assert.deepEqual([cart.store_name, cart.store_logo_url], ['Kopi Senja', '/logo.png']);

    // Two minutes ahead is more than the one minute by which clocks may differ, so the present
    // time is put in its place.
    const updated_at = Date.now() + 2 * MINUTE;
    const paying = manager.normalizeCustomerSnapshot({ ...bill, stage: 'partial', updated_at });
    assert.deepEqual([paying.lines.length, paying.total, paying.due], [250, 25000, 0]);
    assert.deepEqual(paying.lines[0], { name: 'Item', detail: '', quantity: 0, line_total: 0, state: 'current' });
    assert.ok(paying.updated_at < updated_at);
    // Two slashes, a slash with a backslash, a full address and a space: each fails the check for
    // a path of this origin.
    for (const store_logo_url of ['//evil.example/a.png', '/\\evil.example/a.png', 'https://evil.example', '/a b.png'])
      assert.equal(manager.normalizeCustomerSnapshot({ store_logo_url }).store_logo_url, '');
  });

  test('a stored bill is read back by its own outlet, for a quarter of an hour', () => {
    const kept = storage();
    manager.publishCustomerView(kept, undefined, 'a b', { stage: 'checkout', total: 9 });
    assert.equal(manager.readCustomerView(kept, 'a b').total, 9);
    // Puts the bill of `a b` under the key of `other`. The bill still names its own outlet, so
    // reading it there gives an idle one.
    kept.setItem(manager.customerKey('other'), kept.getItem('nalvo.customer-display.v1.a%20b')!);
    const foreign = manager.readCustomerView(kept, 'other');
    assert.deepEqual([foreign.stage, foreign.store_key], ['idle', 'other']);
    // One minute past the quarter of an hour.
    const old = { stage: 'checkout', store_key: 'old', updated_at: Date.now() - 16 * MINUTE };
    kept.setItem(manager.customerKey('old'), JSON.stringify(old));
    assert.equal(manager.readCustomerView(kept, 'old').stage, 'idle');
    kept.setItem(manager.customerKey('old'), '{');
    assert.equal(manager.readCustomerView(kept, 'old').stage, 'idle');
  });

  test('slides come from the library, and only what is safe to show', () => {
    // Only the first is an address of the library; the second has a further part, and the third
    // leads to another host.
    const posters = ['/public-library-media/7', '/public-library-media/7/x', 'https://evil.example/1'];
    const library = {
      posters: posters.map(url => ({ url })),
      draft_enabled: true,
      drafts: [{ title: 'Hi', color: 'red' }, {}, { body: 'Bye', color: '#12AB9f' }],
      poster_interval_seconds: 8,
    };
    // One poster and two drafts remain: the empty draft is dropped, and `red` gives way to the
    // default color.
    const slides = manager.customerIdleSlides({ library });
    assert.deepEqual(
      slides.map(slide => (slide.kind === 'poster' ? slide.url : slide.color)),
      ['/public-library-media/7', '#0969b5', '#12AB9f'],
    );
    // Just the poster is left, because 1 is not `true`.
    assert.equal(manager.customerIdleSlides({ library: { ...library, draft_enabled: 1 } }).length, 1);
    const many = Array.from({ length: 60 }, (_, id) => ({ url: `/public-library-media/${id}` }));
    assert.equal(manager.customerIdleSlides({ library: { posters: many } }).length, 50);
  });

  test('screens are told apart, and a window fills the chosen one', () => {
    // The first screen has no label and is primary by its position. The second has its label
    // trimmed and put in lower case for the key, and its unknown size becomes 1 by 1.
    const [near, far] = manager.screensFromDetails({ screens: [{ width: 1280 }, { label: ' HDMI ', left: 1280 }] });
    assert.deepEqual([near!.label, near!.isPrimary, far!.key], ['Primary display', true, 'hdmi|1280|0|1|1']);
    // Only the last number is usable. That display then comes first in the list, yet isn't
    // primary, since the app didn't call it the default.
    const displays = [{ displayId: -1 }, { displayId: 1.5 }, { displayId: 2, name: 'Customer' }];
    assert.deepEqual(
      manager.screensFromNative(displays).map(({ key, isPrimary }) => [key, isPrimary]),
      [['android:2', false]],
    );

    const opened: string[][] = [];
    const host = {
      location: { origin: 'https://pos.example' },
      // Answers as a browser that blocks the window, so moving, sizing and focusing have to cope
      // with null.
      open: (...given: string[]) => {
        opened.push(given);
        return null;
      },
    };
    const small = manager.describeScreen({ width: 1024, height: 400 }, 0);
    const wanted = { purpose: 'customer_review', storePublicId: 'a b' };
    assert.equal(manager.openDisplay(host, { ...wanted, screen: small }), null);
    // This host tells of no screen, so the smallest window size is used.
    manager.openDisplay(host, wanted);
    // An unknown purpose has no address and opens nothing, which is why two calls are expected and
    // not three.
    manager.openDisplay(host, { ...wanted, purpose: 'else' });
    assert.deepEqual(opened, [
      [
        'https://pos.example/customer-display/a%20b',
        'nalvo-customer-a b',
        'popup=yes,left=0,top=0,width=1024,height=480',
      ],
      [
        'https://pos.example/customer-display/a%20b',
        'nalvo-customer-a b',
        'popup=yes,left=0,top=0,width=640,height=480',
      ],
    ]);
  });

  test('a browser that never answers about its screens is not waited for', async () => {
    // The promise never settles, so only the timer can end the wait; the limit of 1 is raised to
    // 10 milliseconds.
    const host = { location: { origin: '' }, getScreenDetails: () => new Promise<never>(() => {}) };
    await assert.rejects(manager.detectScreens(host, 1), { name: 'TimeoutError', message: /Window management/ });
  });

  describe('through the app', () => {
    let sent: [string, CustomerDisplayContent?][];
    let answers: { resolve: () => void; reject: (reason: Error) => void }[];
    let host: DisplayHost;
    const notify = mock.fn<(text: string) => void>();

    beforeEach(() => {
      sent = [];
      answers = [];
      // `notify` is shared by the tests, so its earlier calls must not be counted in the next one.
      notify.mock.resetCalls();
      // The promise stays open until `answer` settles it, as with an app that is still at work.
      const action = (name: string) => (content?: CustomerDisplayContent) => {
        sent.push([name, content]);
        return new Promise<object>((resolve, reject) => answers.push({ resolve: () => resolve({}), reject }));
      };
      host = {
        location: { origin: '' },
        localStorage: storage(),
        POSBridge: {
          isAvailable: true,
          scanDevices: async () => ({}),
          showCustomerDisplay: action('show'),
          updateCustomerDisplay: action('update'),
          closeCustomerDisplay: action('close'),
        },
      };
    });

    // Settles the newest request, with a fault when a reason is given, and then lets the session
    // carry on with what it does next.
    const answer = async (reason?: string) => {
      if (reason) answers.at(-1)!.reject(new Error(reason));
      else answers.at(-1)!.resolve();
      await settled();
    };
    const pay = (total: number) => ({ stage: 'checkout', total });

    test('a burst of bills costs one request more, with the newest', async () => {
      const session = manager.createCustomerSession(host, notify);
      session.update('s', { screen_key: 'android:2' }, pay(0));
      await settled();
      // The first request is still open, so these ten bills have to wait, and each takes the place
      // of the one before.
      for (let total = 1; total <= 10; total++) session.update('s', {}, pay(total));
      // The first answer lets the waiting bill with total 10 go out, and the second answers that
      // one. Its `displayId` is undefined because no `screen_key` came with it.
      await answer();
      await answer();
      assert.deepEqual(
        sent.map(([name, content]) => [name, content!.path, content!.displayId, content!.data.total]),
        [
          ['update', '/customer-display/s', 2, 0],
          ['update', '/customer-display/s', undefined, 10],
        ],
      );
    });

    test('nothing of the old outlet arrives after its end, and the new one stays open', async () => {
      const session = manager.createCustomerSession(host, notify);
      session.update('old', {}, pay(1));
      await settled();
      // This bill waits behind the open request and is dropped when the outlet changes on the next
      // line.
      session.update('old', {}, pay(2));
      session.update('new', {}, pay(3));
      // Each turn answers one request: the bill of 1, then the close, then the bill of 3. The
      // close has to be answered before the new outlet's bill goes out.
      for (let turn = 0; turn < 3; turn++) await answer();
      assert.deepEqual(
        sent.map(([name, content]) => [name, content?.data.total]),
        [
          ['update', 1],
          ['close', undefined],
          ['update', 3],
        ],
      );
      // The old outlet's bill must not come back from storage either.
      assert.equal(manager.readCustomerView(host.localStorage, 'old').stage, 'idle');
    });

    test('a fault is told once, and again after it had gone', async () => {
      const session = manager.createCustomerSession(host, notify);
      // The first fault is told, and the same one right after it is not. The third bill succeeds,
      // so the fourth fault counts as new and is told again.
      for (const [total, reason] of [[1, 'No display'], [2, 'No display'], [3], [4, 'No display']] as const) {
        session.update('s', {}, pay(total));
        await settled();
        await answer(reason);
      }
      assert.deepEqual(
        notify.mock.calls.map(call => call.arguments[0]),
        ['Customer display: No display', 'Customer display: No display'],
      );
    });

    test('a bill that the app did not take off the display goes with the next change of the ticket', async () => {
      const session = manager.createCustomerSession(host, notify);
      // The app refuses the idle view at index 1, so the bill is still on its display. The cart
      // after it is idle as well and is sent for that reason; the last cart changes nothing more
      // and isn't sent.
      const stages = [pay(1), { stage: 'idle' }, { stage: 'cart' }, { stage: 'cart' }];
      for (const [index, data] of stages.entries()) {
        session.update('s', {}, data);
        await settled();
        // In the last round no new request was made, so this resolves one that is already settled,
        // which has no effect.
        await answer(index === 1 ? 'Busy' : undefined);
      }
      assert.deepEqual(
        sent.map(([, content]) => content!.data.stage),
        ['checkout', 'idle', 'idle'],
      );
    });

    test('an idle display stays as it is until the outlet or the stage changes', () => {
      const session = manager.createCustomerSession(host, notify);
      const idle = session.update('s', {}, { stage: 'cart' });
      // Both stages become idle and the total is dropped, so the session returns the very same
      // object. Another store name makes a new one.
      assert.equal(session.update('s', {}, { stage: 'placed', total: 5 }), idle);
      assert.notEqual(session.update('s', {}, { stage: 'idle', store_name: 'Other' }), idle);
    });
  });
});
