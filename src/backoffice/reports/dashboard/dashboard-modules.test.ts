/*
 * Checks the two dashboard scripts through the objects they put on `globalThis`, as a page would
 * use them. The first group draws replies into an empty `main` and reads texts and elements back.
 * The second draws the filter bar and the summary, binds them, and collects in `applied` each
 * range that the form or the month button hands over. Both build on `reply`, whose fixed day and
 * hours keep the expected ranges independent of the real clock.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { draw, html, raw } from '../../../shared/page/html';
import type { DashboardCallbacks, DashboardData, DashboardRange } from './dashboard-options';
import './dashboard-summary.script';
import './dashboard-reference.script';
import { labelled } from './breakdown-chart';

/**
 * Importing the scripts fills these globals. The summary has to be imported first, because the
 * reference script sets its own global only if it finds the summary.
 */
const summary = globalThis.NalvoDashboardSummary!;
const main = globalThis.NalvoMainDashboard!;

/**
 * The changes are laid over the top level only: a test that passes `metrics` replaces all of them,
 * and one that passes `range` has to give both ends.
 */
const reply = (changes: Partial<DashboardData> = {}): DashboardData => ({
  range: { start_local: '2026-03-07T02:00', end_local: '2026-03-07T21:30' },
  timezone: 'Asia/Jakarta',
  business_day: '2026-03-07',
  metrics: {
    sales: -5000,
    order_count: 3,
    cancelled_count: 1,
    receipts: 80_000,
    excluded_receipts: 0,
    new_members: 2,
    cost_of_sales: 30_000,
    profit_loss_cost: 0,
    outstanding_debt: 0,
  },
  trend: [],
  payment_breakdown: [],
  channel_breakdown: [],
  top_categories: [],
  top_items: [],
  recent_orders: [],
  low_stock: [],
  ...changes,
});

describe('the figures of the dashboard', () => {
  usePage('<main></main>');
  const host = () => document.querySelector('main')!;
  const texts = (selector: string) =>
    [...host().querySelectorAll(selector)].map(found => found.textContent!.replace(/\s+/g, ' ').trim());

  // Five amounts are expected in ten `.metric` elements, so a figure that is withheld loses its
  // amount but not its element. Negative sales keep their sign and are the only figure marked as
  // negative.
  test('keep their places when some may not be seen', () => {
    draw(host(), summary.summary(reply(), { showCosts: false, showMembers: false }));
    assert.deepEqual(texts('.metric > strong'), ['-Rp5.000', '3', '1', 'Rp80.000', 'Rp0']);
    assert.equal(host().querySelectorAll('.metric').length, 10);
    assert.deepEqual(texts('.negative'), ['-Rp5.000']);
    assert.deepEqual(texts('.metric-debt'), ['Outstanding debt nowRp0']);
    // A reply without `metrics` falls back on its `sales`: 7000 of revenue, 2 orders and 900 of
    // costs. Figures that `sales` doesn't have become zero, and costs and members show because no
    // option hides them.
    const { metrics: _none, ...older } = reply({ sales: { revenue: 7000, orders: 2, cogs_total: 900 } });
    draw(host(), summary.summary(older, { lang: 'zh-CN' }));
    assert.deepEqual(texts('.metric > strong'), ['Rp7.000', '2', '0', 'Rp0', 'Rp0', '0', 'Rp900', 'Rp0']);
    assert.equal(texts('h3')[0], '销售额');
  });

  test('a line runs between round numbers', () => {
    // Zero is part of each scale: 1,234,567 rises to 2,000,000 and -350 falls to -400 with zero on
    // top. A bound that is round already, like 1000, stays. Without any height, from zeros or an
    // empty list, the scale still runs from 0 to 1.
    const cases: [revenues: number[], minimum: number, maximum: number][] = [
      [[1_234_567, 5], 0, 2_000_000],
      [[999], 0, 1000],
      [[1000], 0, 1000],
      [[-350], -400, 0],
      [[0, 0], 0, 1],
      [[], 0, 1],
    ];
    for (const [revenues, minimum, maximum] of cases) {
      const drawn = main.chartGeometry(revenues.map(revenue => ({ label: '', revenue })));
      assert.deepEqual([drawn.minimum, drawn.maximum], [minimum, maximum], String(revenues));
    }
    // A single point has no neighbour to set a distance, so it gets a fixed x of 500.
    assert.equal(summary.chartGeometry([{ revenue: 4 }]).points[0]!.x, 500);
  });

  // The end takes the place of a step that comes too close to it: with 24 points and steps of 4,
  // 20 gives way to 23; with 8 points, 6 gives way to 7. With 31 the last step is the end itself.
  test('names some points of the line at equal distances, and its end', () => {
    assert.deepEqual(labelled(24), [0, 4, 8, 12, 16, 23]);
    assert.deepEqual(labelled(31), [0, 5, 10, 15, 20, 25, 30]);
    assert.deepEqual(labelled(8), [0, 2, 4, 7]);
    assert.deepEqual([labelled(0), labelled(1), labelled(2)], [[], [0], [0, 1]]);
  });

  // Shares are of the positive receipts: 60,000 of 90,000 is 66.67%. The negative row gets a dash
  // and no arc, yet lowers the sum in the middle to 80,000. Its label `<b>` must come out as text,
  // not as an element.
  test('a ring shows what came in; what went out only lowers its sum', () => {
    const row = (label: string, receipts: number) => ({ label, receipts, excluded: 0 });
    const mixed = reply({ payment_breakdown: [row('QRIS', 60_000), row('Cash', 30_000), row('<b>', -10_000)] });
    draw(host(), main.breakdown(mixed));
    assert.deepEqual(texts('li'), ['QRISRp60.00066.67%', 'CashRp30.00033.33%', '<b>-Rp10.000—']);
    assert.deepEqual(texts('strong'), ['Rp80.000']);
    assert.equal(host().querySelectorAll('circle[stroke-dasharray]').length, 2);
    // Each row has 0 excluded, so this kind shows the empty notice instead of three rows of
    // nothing.
    draw(host(), main.breakdown(mixed, {}, 'excluded'));
    assert.deepEqual([texts('strong'), texts('li')], [['Rp0'], ['No activity in this period']]);
  });

  test('ranks ten categories with all their parts, and shows pictures of this service only', () => {
    const sold = { quantity: 1, revenue: 1000 };
    // Twelve categories, of which ten may show; with one part each that makes 20 rows. `index ||
    // null` leaves the first without an id, and it must then be called uncategorised although it
    // has the name C0.
    const top_categories = Array.from({ length: 12 }, (_, index) => ({
      id: index || null,
      name: `C${index}`,
      ...sold,
      children: [{ name: 'Part', ...sold }],
    }));
    // Only the plain media path may become a picture. The same path with an extension and the one
    // on another host are left out.
    const images = ['/media/12', '/media/12.png', 'https://elsewhere.example/media/12'];
    const top_items = images.map(image_url => ({ name: 'tea', image_url, variants: ['Hot', 'Large'], ...sold }));
    draw(host(), main.rankings(reply({ top_categories, top_items })));
    const [categories, items] = [...host().querySelectorAll('tbody')].map(body => [...body.querySelectorAll('tr')]);
    assert.equal(categories!.length, 20);
    assert.match(categories![0]!.textContent!, /Uncategorised/);
    assert.equal(categories![1]!.className, 'sub-row');
    assert.deepEqual(
      [...host().querySelectorAll('img')].map(picture => picture.getAttribute('src')),
      ['/media/12'],
    );
    // Rank, first letter and name run together in the text. The letter is there even in this row,
    // which has a picture.
    assert.match(items![0]!.textContent!, /^1Ttea\s*Hot · Large/);
  });
});

describe('the range of the dashboard', () => {
  usePage('<main></main>');
  const $ = <Found extends HTMLElement>(selector: string) => document.querySelector<Found>(selector)!;
  const applied: DashboardRange[] = [];

  // Draws before it binds, so that the controls exist when `bind` gets the host. `applied` is
  // emptied in place because the tests hold on to the same array. Callbacks of a test come last
  // and replace the defaults.
  function open(callbacks: Partial<DashboardCallbacks> = {}, data = reply(), daily_closing_time = '23:59'): void {
    applied.length = 0;
    const outlets = { storeId: 7, stores: [7, 8].map(id => ({ id, name: `Outlet ${id}`, daily_closing_time })) };
    draw($('main'), html`${raw(main.filters(data, outlets))}${raw(main.summary(data))}`);
    const apply = (range: DashboardRange) => applied.push(range);
    main.bind($('main'), data, outlets, { apply, today: () => undefined, ...callbacks });
  }
  // Sends the event straight to the form, without pressing a button. It is cancelable so that a
  // handler can prevent the default.
  const submit = () => $('form').dispatchEvent(new Event('submit', { cancelable: true }));

  test('has real minutes, and sixty days at most', () => {
    // From 1 January to the last minute of 1 March is 31 + 28 + 1 = 60 days; one minute more is
    // refused. A start equal to its end is valid. The year 2200 passes, 1999 and 2201 don't, and
    // neither do 30 February, 24:00 or a placeholder in place of a date.
    const cases: [start: string, end: string, isValid: boolean][] = [
      ['2026-01-01T00:00', '2026-03-01T23:59', true],
      ['2026-01-01T00:00', '2026-03-02T00:00', false],
      ['2026-01-01T08:00', '2026-01-01T08:00', true],
      ['2026-01-01T08:00', '2026-01-01T07:59', false],
      ['2200-12-31T08:00', '2200-12-31T08:00', true],
      ['2201-01-01T08:00', '2201-01-01T08:00', false],
      ['1999-12-31T08:00', '1999-12-31T08:00', false],
      ['2026-02-01T00:00', '2026-02-30T00:00', false],
      ['2026-01-01T00:00', '2026-01-01T24:00', false],
      ['Choose dateT00:00', 'Choose dateT00:00', false],
    ];
    for (const [start, end, isValid] of cases) assert.equal(main.validRange(start, end), isValid, `${start} ${end}`);
  });

  test('takes what the calendar says once it is applied', () => {
    let choose = (_range: { start: string; end: string }): void => undefined;
    const openRange = (options: { onSelect: typeof choose }) => {
      choose = options.onSelect;
    };
    Object.assign(globalThis, { NalvoOrderCalendar: { openRange } });
    open({ calendar: {} as NonNullable<DashboardCallbacks['calendar']> });
    $('[data-dashboard-day="end"]').click();
    choose({ start: '2026-01-01', end: '2026-03-30' });
    submit();
    // January to 30 March is too long: nothing is applied and the error shows. Choosing days that
    // fit clears the error at once, before the form is submitted.
    assert.deepEqual([applied.length, $('.range-error').textContent], [0, main.words['en']!.invalid]);
    choose({ start: '2026-03-01', end: '2026-03-30' });
    assert.equal($('.range-error').textContent, '');
    submit();
    assert.deepEqual(applied, [{ start: '2026-03-01T02:00', end: '2026-03-30T21:30' }]);
    // The month runs from its first day to the reply's business day, 7 March. With closing at
    // 23:59 a day starts at 00:00, whatever hours were in the form before.
    $('[data-dashboard-month]').click();
    assert.deepEqual(applied[1], { start: '2026-03-01T00:00', end: '2026-03-07T23:59' });
    // Yesterday is over, whatever time it is now.
    choose({ start: '2026-03-06', end: '2026-03-06' });
    submit();
    assert.deepEqual(applied[2], { start: '2026-03-06T02:00', end: '2026-03-06T23:59' });
  });

  test('its month ends with the night that follows the last day, where an outlet closes after midnight', () => {
    open({}, reply(), '05:00');
    // Closing at 05:00 puts the start of 1 March at 05:00, and 7 March lasts until 04:59 on the
    // 8th.
    $('[data-dashboard-month]').click();
    assert.deepEqual(applied, [{ start: '2026-03-01T05:00', end: '2026-03-08T04:59' }]);
  });

  test('a chosen day ends when the outlet closes after midnight, also while that night lasts', () => {
    let choose = (_range: { start: string; end: string }): void => undefined;
    const openRange = (options: { onSelect: typeof choose }) => {
      choose = options.onSelect;
    };
    Object.assign(globalThis, { NalvoOrderCalendar: { openRange } });
    // With closing at 02:00, 6 March ends at 01:59 on the 7th, both in the evening and at 01:30 in
    // the night. Closing at midnight, or no closing time, ends it at 23:59 on the same date.
    const cases: [closing: string, now: string, start: string, end: string][] = [
      ['02:00', '2026-03-07T21:30', '2026-03-06T02:00', '2026-03-07T01:59'],
      ['02:00', '2026-03-08T01:30', '2026-03-06T02:00', '2026-03-07T01:59'],
      ['00:00', '2026-03-07T21:30', '2026-03-06T00:00', '2026-03-06T23:59'],
      ['', '2026-03-07T21:30', '2026-03-06T00:00', '2026-03-06T23:59'],
    ];
    for (const [closing, end_local, start, end] of cases) {
      // The hours of the start are cut from the expected value, `2026-03-06T02:00` giving `02:00`,
      // so the form opens with the hours that the case expects back.
      const range = { start_local: `2026-03-07T${start.slice(11)}`, end_local };
      open({ calendar: {} as NonNullable<DashboardCallbacks['calendar']> }, reply({ range }), closing);
      $('[data-dashboard-day="end"]').click();
      // Somebody who looks at another day first.
      choose({ start: '2026-03-04', end: '2026-03-05' });
      choose({ start: '2026-03-06', end: '2026-03-06' });
      submit();
      assert.deepEqual(applied, [{ start, end }]);
    }
  });

  test('hours that are typed after a day that ends at night are those of this day', () => {
    const range = { start_local: '2026-03-06T02:00', end_local: '2026-03-07T01:59' };
    open({}, reply({ range }), '02:00');
    // The cases build on each other in one form. Noon as the start leaves the end in the night of
    // the 7th; 18:00 as the end then has to move back to the 6th, not to the evening of the 7th.
    const cases: [end: 'start' | 'end', time: string, applied: string][] = [
      ['start', '12:00', '2026-03-06T12:00 2026-03-07T01:59'],
      ['end', '18:00', '2026-03-06T12:00 2026-03-06T18:00'],
    ];
    for (const [end, time] of cases) {
      $<HTMLInputElement>(`[name="${end}_time"]`).value = time;
      // Setting `value` from code fires no event, so one is sent by hand. It bubbles, to reach
      // listeners above the field too.
      $(`[name="${end}_time"]`).dispatchEvent(new Event('input', { bubbles: true }));
      submit();
    }
    assert.deepEqual(
      applied.map(({ start, end }) => `${start} ${end}`),
      cases.map(([, , applied]) => applied),
    );
  });

  test('the days of an outlet that closes at night can be followed by one of an outlet that closes at midnight', () => {
    // This calendar chooses as soon as it is opened. The outlet closes at 23:59 by default, but
    // the range on show ends at 01:59, and the chosen day must keep those hours.
    const openRange = ({ onSelect }: { onSelect: (range: DashboardRange) => void }) =>
      onSelect({ start: '2026-03-04', end: '2026-03-04' });
    Object.assign(globalThis, { NalvoOrderCalendar: { openRange } });
    const range = { start_local: '2026-03-06T02:00', end_local: '2026-03-07T01:59' };
    open({ calendar: {} as NonNullable<DashboardCallbacks['calendar']> }, reply({ range }));
    $('[data-dashboard-day="start"]').click();
    submit();
    assert.deepEqual(applied, [{ start: '2026-03-04T02:00', end: '2026-03-05T01:59' }]);
  });

  test('a refused outlet gives its place back', async () => {
    // A plain no and a failed request must end alike: the select goes back to outlet 7 and can be
    // used again.
    for (const switchOutlet of [async () => false, () => Promise.reject(new Error('offline'))]) {
      open({ switchOutlet });
      const outlet = $<HTMLSelectElement>('[data-dashboard-outlet]');
      outlet.value = '8';
      outlet.dispatchEvent(new Event('change'));
      assert.ok(outlet.disabled);
      // Lets the handlers of the settled promise run first; until then the select is still
      // disabled.
      await new Promise(resolve => setImmediate(resolve));
      assert.deepEqual([outlet.value, outlet.disabled], ['7', false]);
    }
  });

  test('a definition stays when pressed, until somebody presses elsewhere', () => {
    // Opened twice on the same host, so that a second binding must not undo what a press does.
    open();
    open();
    const [sales, orders] = document.querySelectorAll<HTMLElement>('[data-definition] button');
    const shown = () => [...document.querySelectorAll<HTMLElement>('[role="tooltip"]')].filter(({ hidden }) => !hidden);
    sales!.click();
    // Leaving with the pointer must not hide a definition that was pressed. Pointing at another
    // one still leaves just one on show.
    sales!.dispatchEvent(new Event('pointerleave'));
    assert.match(shown()[0]!.textContent!, /not profit/);
    orders!.dispatchEvent(new Event('pointerenter'));
    assert.equal(shown().length, 1);
    $('.metrics').click();
    assert.equal(shown().length, 0);
  });
});
