/*
 * Drives mount and followPage on a small page with fake services, and collects what they do in
 * `done`. The tests depend on their order: the first needs a register to which nothing has been
 * lent yet, and it calls followPage, whose click listener and refresh callback later ones use.
 * Each later test lends its own services by calling connectMainPage again.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { connectMainPage, type OperationsContext } from './operations-context';
import { followPage, mount } from './pos-operations';

/**
 * Two occupied tables, for orders 5 and 6, and a free one; BILL matches the first alone, so A2
 * must stay as it is.
 */
const FLOOR = `
  <button class="floor-table occupied" data-pos-table-order="5"><strong>A1</strong><small>4</small></button>
  <button class="floor-table occupied" data-pos-table-order="6"><strong>A2</strong><small>2</small></button>
  <button class="floor-table"><strong>A3</strong><small>8</small></button>`;
/**
 * Gives 3 guests, 3 + 1 = 4 items and 2 running timers.
 */
const BILL = {
  id: 5,
  create_time: 1000,
  guest_count: 3,
  lines: [{ quantity: 3 }, { quantity: 1 }],
  running_timer_count: 2,
};

describe('the register operations', () => {
  usePage('<main></main><div id="modal-root"></div>');
  const done: string[] = [];
  const context: Partial<Record<keyof OperationsContext, unknown>> = {
    tr: String,
    can: () => false,
    number: String,
    dateTime: (time: number) => (time === 1000 ? '01-01-1970 07:00:01' : '27-12-2026 11:00:00'),
    toast: (message: string, type: string) => done.push(`${type}: ${message}`),
  };
  const main = () => document.querySelector('main')!;
  const texts = () => [...main().children].map(({ textContent }) => textContent!.replace(/\s+/g, ' ').trim());
  // Set after the press's own zero timer, so it fires once the action has run.
  const nextTurn = () => new Promise(turn => setTimeout(turn, 1));
  let refresh = () => {};

  beforeEach(() => {
    done.length = 0;
    main().innerHTML = FLOOR;
  });

  test('leave the page alone until the main page has lent its services', async t => {
    // Keeps the refresh callback instead of starting an interval, so a test can run it at will.
    t.mock.method(globalThis, 'setInterval', (run: typeof refresh) => {
      refresh = run;
    });
    followPage();
    const painted = { view: 'tables', data: { orders: [BILL] } as never };
    mount(painted);
    assert.deepEqual(texts(), ['A14', 'A22', 'A38']);
    main().innerHTML = '<button data-pos-operation="cancel"><i></i></button>';
    // The press lands on the inner element, so the handler has to climb to the button.
    main().querySelector('i')!.click();
    await nextTurn();

    connectMainPage({ ...context, closeModal: () => done.push('closed') } as never);
    main().querySelector('i')!.click();
    assert.deepEqual(done, [], 'not before everybody has seen the press');
    await nextTurn();
    assert.deepEqual(done, ['closed']);
  });

  test('hear who calls for a waiter or the bill, also behind another tab', t => {
    const api = t.mock.fn(async () => ({ data: [] }));
    const state = { route: 'pos', posView: 'messages', offlineMode: {} };
    connectMainPage({ ...context, api, state, can: () => true, showGuestCalls() {} } as never);
    // A hidden page skips the running figures and the message list, which leaves two counts:
    // waiter calls and payment notices.
    Object.defineProperty(document, 'hidden', { value: true, configurable: true });
    refresh();
    Object.defineProperty(document, 'hidden', { value: false, configurable: true });
    assert.equal(api.mock.callCount(), 2);
  });

  test('tell a failure, and ignore what nobody has built', async () => {
    const closeModal = () => Promise.reject(new Error('The dialog is stuck.'));
    connectMainPage({ ...context, closeModal } as never);
    main().innerHTML = '<button data-pos-operation="cancel"></button><button data-pos-operation="unknown"></button>';
    // The known action rejects and is told once; the unknown one must add nothing to `done`.
    for (const button of main().querySelectorAll('button')) button.click();
    await nextTurn();
    assert.deepEqual(done, ['error: The dialog is stuck.']);
  });

  test('show who sits at an occupied table and since when, once, where the bill is known', () => {
    connectMainPage(context as never);
    for (let times = 0; times < 2; times++) mount({ view: 'tables', data: { orders: [BILL] } as never });
    assert.deepEqual(texts(), ['A1 3 guests · 4 items Opened 01-01-1970 07:00:01 ◷ 2 running', 'A22', 'A38']);
    const timed_session = { started_time: 1 };
    // Without the ready count, the running timers come from the lines: one of the two has a
    // started session, so 1.
    const { running_timer_count: _counted, ...changed } = { ...BILL, lines: [{ timed_session }, {}] };
    mount({ view: 'tables', data: { orders: [{ ...changed, create_time: Date.now() }] } as never });
    assert.match(texts()[0]!, /1 running$/);
    assert.equal(main().querySelector('.table-details i')!.hasAttribute('hidden'), true);
    // Fresh tables, since the details added above would otherwise stay; the orders view must add
    // none.
    main().innerHTML = FLOOR;
    mount({ view: 'orders', data: { orders: [BILL] } as never });
    assert.deepEqual(texts(), ['A14', 'A22', 'A38']);
  });
});
