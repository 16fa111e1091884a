/*
 * Runs the operations reports against a page and a service that are both simulated. Each test
 * opens a report, acts on its controls by events as a browser would, and then looks at the
 * requests that were made and at what is drawn. The filters outlive a render, so each test works
 * as a new user; within one test that same memory is often what is being tested.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, it } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { reportOf, reportPage } from '../../../../tools/testing/report-screen';
import { render } from './operations-reports';

/**
 * Lets the promise callbacks that are waiting run first, so a reply that has been given is drawn
 * by the time this resolves.
 */
const settled = () => new Promise(resolve => setImmediate(resolve));

describe('a report of orders or payments', () => {
  usePage('<main id="main-content"></main>');
  // The exclamation mark only quiets the compiler: a missing element is still null, which some
  // tests check for.
  const $ = <Found extends HTMLElement>(selector: string) => document.querySelector<Found>(selector)!;
  // Fires input alone, as typing does before the field is left, so the pause applies.
  const type = (name: string, text: string) => {
    const field = $<HTMLInputElement>(`[name="${name}"]`);
    field.value = text;
    field.dispatchEvent(new Event('input', { bubbles: true }));
  };
  // Fires change, which applies at once and needs no pause.
  const choose = (selector: string, value: string) => {
    $<HTMLSelectElement>(selector).value = value;
    $(selector).dispatchEvent(new Event('change', { bubbles: true }));
  };
  // Part of the key under which filters are kept; raising it before each test gives that test
  // untouched defaults.
  let user = 0;
  let page = reportPage();
  const open = async (group: string, kind: string, changes = {}) => {
    page = reportPage({ userId: user, group, kind, ...changes });
    await render(page.context);
  };
  beforeEach(() => {
    user++;
  });

  it('asks for today by the clocks of the outlet and the service, and only for what may be read', async () => {
    const now = () => Date.parse('2026-03-07T22:30+07:00');
    await open('transaction', 'detail', { can: (right: string) => right !== 'members', now });
    const asked = page.asked[0]!;
    assert.equal(asked.pathname, '/api/reports/operations/transaction/detail');
    // The status goes along although payment details have no such field, since the defaults are
    // sent with every kind. The colons of the times are encoded as %3A.
    assert.match(asked.search, /^\?store_id=7&from=2026-03-07T00%3A00&to=2026-03-07T23%3A59&status=paid&/);
    // Without the right to members both the field for the phone and the link to the top-ups are
    // gone.
    assert.equal($('[name="phone"]'), null);
    assert.equal($('[href$="/topups"]'), null);
    await assert.rejects(open('transaction', 'cards', { can: () => false }), /permission/);
    // Every object inherits a constructor, so this passes only if kinds are looked up among own
    // keys.
    await assert.rejects(open('transaction', 'constructor'), /Report not found/);
  });

  it('reads once when the person pauses, and drops what comes meanwhile', async t => {
    await open('order', 'history');
    // Only setTimeout is simulated. The setImmediate in settled stays real and can still be
    // awaited.
    t.mock.timers.enable({ apis: ['setTimeout'] });
    let answer = (_: ReturnType<typeof reportOf>) => {};
    page.reply = () => new Promise(resolve => (answer = resolve));
    // Sends the second request, whose reply is held back until something has been typed.
    $('[data-report-sort="amount"]').click();
    for (const text of ['S', 'SO', 'SO-1']) type('search', text);
    // This reply belongs to the filter before the typing and must not reach the table.
    answer(reportOf({ rows: [{ name: 'Late' }] }));
    await settled();
    assert.doesNotMatch($('tbody').textContent!, /Late/);
    assert.ok($<HTMLButtonElement>('[data-report-export]').disabled);
    page.reply = () => reportOf({ rows: [{ name: 'Found' }] });
    // One millisecond short of the pause: still just the opening and the sorting. The next one
    // sends the third request, a single one for three inputs.
    t.mock.timers.tick(299);
    assert.equal(page.asked.length, 2);
    t.mock.timers.tick(1);
    await settled();
    assert.deepEqual([page.asked.length, page.last('search'), page.last('sort')], [3, 'SO-1', 'amount']);
    assert.match($('tbody').textContent!, /Found/);
    assert.ok(!$<HTMLButtonElement>('[data-report-export]').disabled);
  });

  it('keeps what was chosen before, also when somebody types before the choices are there', async () => {
    page = reportPage({ userId: user, group: 'order', kind: 'history' });
    page.reply = () => reportOf({ filters: { sales_types: [{ id: 3, name: 'Pickup' }] } });
    await render(page.context);
    choose('[name="sales_type"]', '3');
    await settled();
    // A reply that doesn't come keeps the select without the choices of the service, so the saved
    // '3' has to survive by itself.
    page.reply = () => new Promise(() => {});
    // Not awaited, because this render can't finish.
    void render(page.context);
    type('search', 'SO-1');
    // Submitting skips the pause, so the request can be checked right away.
    $('form').dispatchEvent(new Event('submit', { cancelable: true }));
    assert.deepEqual([page.last('search'), page.last('sales_type')], ['SO-1', '3']);
  });

  it('applies what is typed when a page is turned, and begins at the first', async () => {
    await open('order', 'history');
    type('search', 'table');
    // The search is still waiting, so this press applies it and reads page 1. The same press
    // further down finds nothing waiting and does turn to page 2.
    $('[data-report-page="2"]').click();
    await settled();
    assert.deepEqual([page.last('search'), page.last('page')], ['table', '1']);
    $('[data-report-page="2"]').click();
    await settled();
    assert.equal(page.last('page'), '2');
    choose('[data-report-size]', '50');
    await settled();
    // Page 2 of 20 rows isn't page 2 of 50, so a new size goes back to the first.
    assert.deepEqual([page.last('page'), page.last('page_size')], ['1', '50']);
  });

  it('sorts the other way round when it is sorted already', async () => {
    await open('transaction', 'summary');
    $('[data-report-sort="name"]').click();
    await settled();
    assert.equal(page.last('direction'), 'desc');
    // A column that wasn't sorted by before begins in ascending order.
    $('[data-report-sort="amount"]').click();
    await settled();
    assert.equal(page.last('direction'), 'asc');
  });

  it('says what failed, and tries again', async () => {
    page = reportPage({ userId: user, group: 'order', kind: 'history' });
    page.reply = () => Promise.reject(new Error('No line.'));
    await render(page.context);
    assert.match($('.report-status').textContent!, /Unable to load report\. No line\./);
    page.reply = () => reportOf({ warnings: ['Some are missing.'] });
    $('[data-report-retry]').click();
    await settled();
    assert.equal($('.report-status').textContent, 'Some are missing.');
    assert.match($('tbody').textContent!, /Tea/);
  });

  it('stays as it is when a change elsewhere can not be read, and while that is read', async () => {
    await open('order', 'history');
    // The same report on the same day, marked as a repeat: this takes the quiet way that keeps the
    // page as it stands.
    const again = { ...page.context, again: true };
    const [table, sorting] = [$('tbody').textContent!, $<HTMLButtonElement>('[data-report-sort="amount"]')];
    sorting.focus();
    page.reply = () => Promise.reject(new Error('No line.'));
    // Not awaited yet, so that the next line sees the page while the request is under way.
    const reading = render(again);
    assert.deepEqual([$('.report-status').textContent, $('.report-results').getAttribute('aria-busy')], ['', 'false']);
    await reading;
    // A failed repeat leaves the old rows and shows no message, unlike a failed first reading.
    assert.deepEqual([$('tbody').textContent, $('.report-status').textContent], [table, '']);
    page.reply = () => reportOf({ rows: [{ name: 'New' }] });
    await render(again);
    assert.match($('tbody').textContent!, /New/);
    // The table has been drawn anew, yet the focus is on the same sort button.
    assert.equal(document.activeElement, $('[data-report-sort="amount"]'));
  });

  it('follows to the new day while it stays open, but not from days that somebody chose', async t => {
    // Only the date is simulated here. It starts two hours before midnight at the outlet and is
    // later moved past it.
    t.mock.timers.enable({ apis: ['Date'], now: Date.parse('2026-12-31T22:00+07:00') });
    await open('order', 'history');
    const again = () => render({ ...page.context, again: true });
    t.mock.timers.setTime(Date.parse('2027-01-01T08:00+07:00'));
    $('[name="search"]').focus();
    // Set without an event, so the filter doesn't know of it: the text can only come from the
    // focused field itself.
    $<HTMLInputElement>('[name="search"]').value = 'SO-2';
    await again();
    assert.deepEqual([page.last('from'), page.last('to')], ['2027-01-01T00:00', '2027-01-01T23:59']);
    assert.equal(document.activeElement, $('[name="search"]'));
    assert.deepEqual([$<HTMLInputElement>('[name="search"]').value, page.last('search')], ['SO-2', 'SO-2']);
    assert.equal($<HTMLInputElement>('[name="from"]').value, '2027-01-01T00:00');
    choose('[name="from"]', '2026-12-30T00:00');
    t.mock.timers.setTime(Date.parse('2027-01-02T08:00+07:00'));
    await again();
    // Only the start was chosen, but the end stays on 1 January too: the range is kept as a whole
    // once somebody has changed it.
    assert.deepEqual([page.last('from'), page.last('to')], ['2026-12-30T00:00', '2027-01-01T23:59']);
  });

  it('shows the time that its address names, and today again without one', async () => {
    // The start of a range from the address is part of the key of the filter, so the opening
    // below, which has none, doesn't find these days again.
    await open('transaction', 'topups', { range: { from: '2026-03-01T02:00', to: '2026-04-01T01:59' } });
    assert.deepEqual([page.last('from'), page.last('to')], ['2026-03-01T02:00', '2026-04-01T01:59']);
    await open('transaction', 'topups');
    assert.notEqual(page.last('from'), '2026-03-01T02:00');
  });

  it('says why there is no file', async t => {
    await open('order', 'history');
    // A refusal with a message, a lost connection, and a failure with nothing to tell; the last
    // shows the bare sentence.
    for (const [reply, reason] of [
      [
        async () => Response.json({ error: { message: 'Sign in again.' } }, { status: 401 }),
        /failed\. Sign in again\./,
      ],
      [() => Promise.reject(new TypeError('Failed to fetch')), /failed\. Check your connection/],
      [async () => new Response('', { status: 500 }), /^Export failed\.$/],
    ] as const) {
      t.mock.method(globalThis, 'fetch', reply);
      $('[data-report-export]').click();
      await settled();
      assert.match($('.report-status').textContent!, reason);
      // The button has to be usable again after each failure, also for the next round of this
      // loop.
      assert.ok(!$<HTMLButtonElement>('[data-report-export]').disabled);
    }
  });

  it('opens orders, and offers the choices that the service knows', async () => {
    page = reportPage({ userId: user, group: 'order', kind: 'history' });
    const filters = { multi_menus: [{ id: 4, name: 'GoFood', sales_type_name: 'Delivery' }] };
    const columns = [{ key: 'order_number', label: 'Order Code', type: 'text' }];
    const rows = [{ order_number: 'SO-1', order_id: 12 }, { order_number: 'SO-2' }];
    page.reply = () => reportOf({ filters, columns, rows, total_top: false });
    await render(page.context);
    assert.equal($('[name="multi_menu"]').textContent, 'All multi-menusGoFood · Delivery');
    // The second row has no order_id, so its code stays plain text.
    assert.deepEqual(
      [...document.querySelectorAll('[data-view-order]')].map(({ textContent }) => textContent),
      ['SO-1'],
    );
    assert.equal($('[data-report-totals]'), null);
  });
});
