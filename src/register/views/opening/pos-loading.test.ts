/*
 * Checks the loading state that begin puts on a register view, and the outlines that markup draws.
 * Before each test the host gets a new frame with a rail, a main part and a footer that is already
 * inert. The timeouts are mocked, so a wait passes only when a test ticks the clock. What begin
 * returns ends that loading.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { draw, html, raw } from '../../../shared/page/html';
import { begin } from './pos-loading';
import { markup } from './pos-loading-skeleton';

describe('loading a register view', () => {
  usePage('<main></main>');
  let host: HTMLElement;
  const frame = (view: string) => html`<section class="register-shell">
    <aside class="cashier-rail"></aside><main>${view}</main><footer inert></footer></section>`;
  const status = () => host.querySelector<HTMLElement>('.pos-loading-status');
  const locked = () => [...host.querySelectorAll('[inert]')].map(part => part.tagName);

  before(() => mock.timers.enable({ apis: ['setTimeout'] }));
  after(() => mock.timers.reset());
  beforeEach(() => {
    host = document.querySelector('main')!;
    draw(host, frame('Orders'));
  });

  test('locks the painted view except its rail, and leaves no trace', () => {
    const before = host.innerHTML;
    const finish = begin(host, { initialMarkup: frame('Skeleton') });
    assert.match(host.textContent!, /Orders/);
    assert.deepEqual(locked(), ['MAIN', 'FOOTER']);
    assert.equal(status()!.hidden, true);
    // One millisecond short of the 140 after which the status shows. Ending twice, and letting the
    // clock run on afterwards, must leave the page as it was.
    mock.timers.tick(139);
    finish();
    finish();
    mock.timers.tick(10_000);
    assert.equal(host.innerHTML, before);
    assert.equal(host.className, '');
  });

  test('another view, or none yet, starts with its skeleton', () => {
    // Ended at once, and the skeleton is still there: ending lifts the lock but doesn't bring the
    // former view back.
    begin(host, { initialMarkup: () => frame('Skeleton'), changeView: true })();
    assert.match(host.textContent!, /Skeleton/);
    draw(host, html``);
    begin(host, { initialMarkup: frame('First') })();
    assert.match(host.textContent!, /First/);
  });

  test('says that it takes a while, and later that it still does', () => {
    const finish = begin(host, { label: 'Memuat <b>…', slowLabel: 'Masih memuat…' });
    mock.timers.tick(140);
    assert.equal(status()!.hidden, false);
    // The label must be shown as text; read as markup, its tag would be missing here.
    assert.equal(status()!.textContent!.trim(), 'Memuat <b>…');
    // 140 + 7,860 makes 8,000 ms since the start, by which the slow label has taken over.
    mock.timers.tick(7_860);
    assert.equal(status()!.textContent!.trim(), 'Masih memuat…');
    assert.ok(status()!.classList.contains('is-slow'));
    finish();
  });

  test('a new loading ends the one before, whose late end changes nothing', () => {
    const first = begin(host);
    const second = begin(host);
    first();
    assert.equal(host.querySelectorAll('.pos-loading-status').length, 1);
    assert.deepEqual(locked(), ['MAIN', 'FOOTER']);
    assert.equal(host.className, 'pos-loading-active');
    second();
    // The footer was inert before any loading began, so the end has to leave it that way.
    assert.deepEqual(locked(), ['FOOTER']);
  });

  test('each view has the outline of what will be there', () => {
    const views = { sale: 6, tables: 6, messages: 0, settings: 3 };
    for (const [view, cards] of Object.entries(views)) {
      draw(host, html`${raw(markup(view))}`);
      assert.equal(host.querySelectorAll('.pos-loading-card').length, cards, view);
      // The side panel has five rows of its own, so the selector counts those of the list alone.
      assert.equal(host.querySelectorAll('.pos-loading-list .pos-loading-row').length, cards === 6 ? 0 : 5, view);
    }
    assert.equal(markup(), markup('catalog'));
  });
});
