/*
 * Checks the metric help in two halves: the worked text as plain values, then the popovers in a
 * page with simulated events. The second half draws two signs afresh before each test, so that one
 * opening can be seen to close the other. Time is mocked where the closing delay matters.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, it } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { draw, html, raw } from '../../../shared/page/html';
import { details, markup } from './sales-metric-help';
import { mount } from './sales-metric-popovers';
import { copy } from './sales-metric-texts';

describe('what a figure of the sales means', () => {
  // Chosen to divide evenly: 50.000 over 2 orders gives 25.000, and 40.000 less 10.000 leaves
  // 30.000.
  const summary = {
    order_count: 2,
    ordered_total: 50_000,
    average_order: 25_000,
    net_sales: 40_000,
    cogs_total: 10_000,
  };
  // The empty summary covers a missing order count, which must not lead to a division; the refund
  // has no worked formula and so gives an empty text.
  const cases: [key: string, given: object, current: string][] = [
    ['ordered_total', summary, '2 orders = Rp50.000'],
    ['average_order', summary, 'Rp50.000 ÷ 2 = Rp25.000'],
    ['average_order', {}, 'No sales orders → Rp0'],
    ['gross_profit', { ...summary, gross_profit: 30_000 }, 'Rp40.000 − Rp10.000 = Rp30.000'],
    ['refund_amount', summary, ''],
  ];
  for (const [key, given, current] of cases)
    it(`${key} is worked out as "${current}"`, () => assert.equal(details(key, { summary: given })?.current, current));

  it('says so when there is no margin to speak of', () => {
    assert.equal(details('gross_profit', { lang: 'id' })?.margin, copy['id']!.zeroMargin);
    assert.match(
      details('gross_profit', { summary: { ...summary, gross_profit: 30_000, gross_margin_percent: 75 } })!.margin,
      /Rp30\.000 ÷ Rp40\.000 × 100 = 75%/,
    );
  });

  it('knows no other figures', () => {
    // Three ways to be no figure: a label that is a plain string, a name inherited from Object,
    // and one that does not exist.
    for (const key of ['explain', 'constructor', 'turnover']) assert.equal(details(key), null);
    assert.equal(markup('turnover'), '');
  });
});

describe('the sign that explains a figure', () => {
  usePage('<main></main>');
  const button = (key: string) => document.querySelector<HTMLElement>(`[aria-describedby="sales-metric-help-${key}"]`)!;
  const isOpen = (key: string) => !document.getElementById(`sales-metric-help-${key}`)!.hidden;
  // The event goes to the wrapper, where the pointer listeners are, and not to the button.
  const point = (key: string, type: string) => button(key).parentElement!.dispatchEvent(new Event(type));
  const press = (key: string) => button(key).dispatchEvent(new MouseEvent('click', { bubbles: true }));

  beforeEach(() => {
    const host = document.querySelector('main')!;
    draw(host, html`${raw([markup('net_sales'), markup('refund_amount')])}`);
    mount(host);
    // The second call goes through the path that removes the listeners of the first.
    mount(host);
  });

  it('opens while somebody points at it, and stays when pressed', t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    point('net_sales', 'pointerenter');
    point('net_sales', 'pointerleave');
    // 179 ms is one short of the 180 ms delay, so the next tick must close it.
    t.mock.timers.tick(179);
    assert.ok(isOpen('net_sales'));
    t.mock.timers.tick(1);
    assert.ok(!isOpen('net_sales'));
    press('net_sales');
    point('net_sales', 'pointerleave');
    t.mock.timers.tick(500);
    assert.ok(isOpen('net_sales'));
    point('refund_amount', 'pointerenter');
    assert.deepEqual([isOpen('net_sales'), isOpen('refund_amount')], [false, true]);
    // The pointer has already opened this one, so the first press pins it and the second closes
    // it.
    press('refund_amount');
    press('refund_amount');
    assert.ok(!isOpen('refund_amount'));
  });

  it('keeps the Escape that closes it to itself', () => {
    let heard = 0;
    // The body stands for the rest of the page: it must miss the Escape that closes a popover and
    // hear the next, when none is open.
    document.body.onkeydown = () => heard++;
    const pressEscape = () =>
      button('net_sales').dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    press('net_sales');
    pressEscape();
    assert.deepEqual([isOpen('net_sales'), heard], [false, 0]);
    pressEscape();
    assert.equal(heard, 1);
  });
});
