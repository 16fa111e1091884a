/*
 * Mounts the real inbox on a test page and presses its buttons, with a fake service behind it.
 * Writes, prints, toasts and openings each add a line to `done`, so a test can compare what
 * happened and in which order. Polling is off, so reads come only from mounting, from presses and
 * from what follows them. Each test mounts its own inbox through `open`, and the hooks clear what
 * it leaves behind.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import type { InboxOptions } from './inbox-options';
import { mount, refresh } from './qr-approvals';

/**
 * The names contain tags on purpose, to prove that they are shown as text. Only the first request
 * has a capacity, so both kinds of seat line occur.
 */
const REQUESTS = [
  { id: 4, channel: 'dine_in', table_name: 'A1', guest_name: '<b>Rani</b>', guest_count: 2, seated: 1, capacity: 4 },
  { id: 5, channel: 'pickup', guest_name: 'Bagas', items: [{ quantity: 2, name: 'Es <i>teh' }] },
].map(request => ({ create_time: 1, ...request }));

const QUEUE = ['Q-01', 'Q-02'].map((code, place) => ({ id: place + 1, code, status: 'waiting', create_time: place }));

describe("the inbox of customers' orders", () => {
  usePage('<main></main>');
  const done: string[] = [];
  // One entry per write, taken from the front; when none is left, the write succeeds with order
  // 90.
  let answers: ((path: string) => unknown)[] = [];
  let inbox: ReturnType<typeof mount>;

  const $ = <Part extends HTMLElement>(selector: string) => document.querySelector<Part>(selector)!;
  const press = async (selector: string) => {
    $(selector).click();
    await settled();
  };
  // Gives the chains of promises behind a press time to run out before anything is checked.
  const settled = () => new Promise(turn => setTimeout(turn, 5));
  // Looks only at an element's own `hidden`, so what lies in a closed fold still counts.
  const shown = (selector: string) =>
    [...document.querySelectorAll<HTMLElement>(selector)].filter(({ hidden }) => !hidden).length;

  let requests: typeof REQUESTS;

  // `options` are spread last in here, so a test can replace any of the fakes, even `api`.
  async function open(options: Partial<InboxOptions> = {}): Promise<void> {
    const api = async (path: string, { method = 'GET', body = '' }: { method?: string; body?: string } = {}) => {
      const waiting = path.startsWith('/api/features/queue') ? QUEUE : [];
      if (method === 'GET') return { data: path.startsWith('/api/qr-approvals?') ? requests : waiting };
      // `/api/qr-approvals/4` with status `approved` is noted as `qr-approvals/4 approved`.
      done.push(`${path.split('/').slice(2).join('/')} ${JSON.parse(body).status}`);
      return answers.shift()?.(path) ?? { data: { order_id: 90 } };
    };
    const host = document.createElement('div');
    $('main').replaceChildren(host);
    inbox = mount({
      host,
      storeId: 7,
      api: api as InboxOptions['api'],
      expanded: true,
      pushOnly: true,
      modal: () => {},
      closeModal: () => {},
      refresh: () => done.push('refresh'),
      toast: message => done.push(message),
      printApproved: (_store, id) => done.push(`bill of ${id}`),
      printKitchen: async (id, request) => done.push(`kitchen ${id} of ${request}`),
      openOrder: id => done.push(`open ${id}`),
      ...options,
    });
    await settled();
  }

  beforeEach(() => {
    // Emptied in place, because the fakes write to this one array.
    done.length = 0;
    answers = [];
    requests = REQUESTS;
  });
  afterEach(() => {
    // Without this the inbox's click listener on `document` would outlive its test.
    inbox.destroy();
    for (const layer of document.querySelectorAll('.modal-backdrop')) layer.remove();
  });

  // No reply at all: the error carries no status, so whether the service acted remains open.
  const lost = () => {
    throw new TypeError('Failed to fetch');
  };
  // The approval took effect and only its reply was lost: the next read no longer has the request.
  const lostAndDone = () => {
    requests = [];
    lost();
  };
  // A reply with a status, in contrast to `lost`: here the service did answer, and said no.
  const refused = () => {
    throw Object.assign(new Error('Too late.'), { status: 409 });
  };
  const printed = ['kitchen 90 of 4', 'bill of 4', 'Order approved.', 'refresh', 'open 90'];
  const asked = 'qr-approvals/4 approved';
  const lookFirst = 'The service did not answer. Look for this order and for its kitchen ticket before you go on.';
  // Each case gives the replies to the writes, the expected lines and the number of lasting
  // notices.
  const cases: [name: string, answers: (() => unknown)[], done: string[], doubts: number][] = [
    ['is printed and opened', [], [asked, ...printed], 0],
    ['stays in the list when nobody answers, and is there', [lost], [asked, 'Failed to fetch'], 0],
    ['leaves a lasting notice when nobody answers, and it is gone', [lostAndDone], [asked, lookFirst], 1],
    ['prints nothing when somebody else was first', [refused], [asked, 'Too late.'], 0],
    ['prints nothing without an order', [() => ({ data: {} })], [asked, 'Order approved.', 'refresh'], 0],
  ];
  for (const [name, replies, expected, doubts] of cases)
    test(`an approval ${name}`, async () => {
      answers = replies;
      await open();
      // Pressed twice without waiting; `expected` holds a single write, so the second press must
      // do nothing.
      $('[data-qr-review="approved"]').click();
      await press('[data-qr-review="approved"]');
      assert.deepEqual(done, expected);
      const notices = document.querySelectorAll('.approval-doubt');
      assert.equal(notices.length, doubts);
      if (doubts) assert.match(notices[0]!.textContent!, /A1 · <b>Rani<\/b>/);
    });

  test('the next guest waits neither for the register to draw, nor is an answered one asked for again', async () => {
    let late = (_reply: { data: typeof REQUESTS }) => {};
    let reads = 0;
    // The first read answers at once, later ones wait until the test calls `late`.
    const loadRequests = () =>
      reads++ ? new Promise<{ data: typeof REQUESTS }>(done => (late = done)) : Promise.resolve({ data: REQUESTS });
    const never = () => new Promise(() => {});
    await open({ openOrder: never, refresh: never, loadRequests });
    // Starts the read that hangs, so the approval happens while an old list is under way.
    await press('[data-qr-refresh]');
    await press('[data-qr-review="approved"]');
    assert.equal(shown('.qr-request'), 1);
    assert.ok(!$<HTMLButtonElement>('[data-qr-review]').disabled);
    // The late list still contains request 4, which must not come back.
    late({ data: REQUESTS });
    await settled();
    assert.equal(shown('.qr-request'), 1);
  });

  test('an answer that stops on its way holds up no other guest', async () => {
    const api = async (path: string, { method = 'GET', timeoutMs = 0 } = {}) => {
      if (method === 'GET') return { data: path.startsWith('/api/qr-approvals?') ? REQUESTS : [] };
      // Fails only if a time limit was passed along. Without one the promise would hang and the
      // buttons would stay disabled.
      return new Promise((_, fail) => timeoutMs && fail(new TypeError('Too late.')));
    };
    await open({ api: api as InboxOptions['api'] });
    await press('[data-qr-review="approved"]');
    assert.ok(!$<HTMLButtonElement>('[data-qr-review]').disabled);
  });

  test('an approved order doesn’t open over what was begun meanwhile', async () => {
    await open({ noteOpening: () => () => false });
    await press('[data-qr-review="approved"]');
    // Everything but the last step, `open 90`, still happens.
    assert.deepEqual(done, [asked, ...printed.slice(0, -1)]);
  });

  test('who was called in the queue isn’t offered again before the list is new', async () => {
    // Once queue buttons are on the screen, further reads hang, so only the inbox itself can take
    // the pressed one away.
    await open({ loadRequests: async () => (shown('[data-queue-status]') ? new Promise(() => {}) : { data: [] }) });
    $<HTMLDetailsElement>('[data-qr-fold="queue"]').open = true;
    $('[data-qr-fold="queue"]').dispatchEvent(new Event('toggle'));
    await settled();
    await press('[data-queue-status]');
    assert.deepEqual([done[0], shown('[data-queue-status]')], ['features/queue_entries/1 called', 1]);
  });

  test('shows what customers typed as text, filters by type, and reads only its own outlet again', async () => {
    await open({ earlierDay: time => `sent at ${time}` });
    assert.match($('.qr-request').textContent!, /sent at 1/);
    await open();
    // Escaped names leave no `b` or `i` elements in the list.
    assert.equal(document.querySelector('.qr-request b, .qr-request i'), null);
    assert.match($('.qr-request').textContent!, /2 · 1\/4 seats currently used/);
    assert.match($('[data-channel="pickup"]').textContent!, /2 × Es <i>teh/);
    assert.equal($('[data-qr-count]').textContent, '2');
    await press('[data-qr-filter="pickup"]');
    assert.equal(shown('.qr-request'), 1);
    await press('[data-qr-filter="delivery"]');
    // Neither request is a delivery, so the list is empty and the notice for an empty type
    // appears.
    assert.deepEqual([shown('.qr-request'), shown('[data-qr-none]')], [0, 1]);
    // Outlet 8 isn't the one shown, so nothing is read; 7 gives the promise of a read.
    assert.equal(refresh(8), undefined);
    assert.ok(refresh(7));
  });

  test('lets others look only, and keeps what it has when a later read fails', async () => {
    let fails = false;
    const loadRequests = async () => (fails ? lost() : { data: REQUESTS });
    await open({ canReview: false, loadRequests });
    await press('[data-qr-review="approved"]');
    assert.deepEqual(done, []);
    assert.match($('[data-qr-list]').textContent!, /cannot approve or reject/);
    // The first read has worked by now, so its two requests must survive the failure beside the
    // error line.
    fails = true;
    await press('[data-qr-refresh]');
    assert.deepEqual([shown('.qr-request'), $('[data-qr-error]').textContent], [2, 'Failed to fetch']);
  });
});
