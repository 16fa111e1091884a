/*
 * Draws the summaries on a test page that records each request, and checks what is asked, when,
 * and what is refused before asking. The chosen search is remembered between drawings for each
 * store, so the first test depends on the order of its steps.
 */
import assert from 'node:assert/strict';
import { describe, it } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { reportPage } from '../../../tools/testing/report-screen';
import { render } from './report-summaries';

/**
 * Goes through `setImmediate`, which keeps running while a test mocks `setTimeout`.
 */
const settled = () => new Promise(resolve => setImmediate(resolve));

describe('the screen of summaries', () => {
  usePage('<main id="main-content"></main>');
  const $ = <Found extends HTMLElement>(selector: string) => document.querySelector<Found>(selector)!;

  it('asks for today by name, and keeps what was chosen for the next visit', async t => {
    const page = reportPage({ kind: 'item-sales' });
    await render(page.context);
    const keys = [...page.asked[0]!.searchParams.keys()];
    assert.deepEqual(keys, ['store_id', 'from', 'to', 'search', 'page', 'page_size', 'sort', 'direction']);
    assert.deepEqual([page.last('sort'), page.last('page_size')], ['name', '25']);
    assert.equal($('[data-report-count]').textContent, 'Total rows: 45');
    assert.match($('.report-pages').textContent!, /1 \/ 3/);

    t.mock.timers.enable({ apis: ['setTimeout'] });
    // The second letter comes after 249 ms and starts the wait of 250 ms over. So 498 ms after the
    // first letter nothing more has been sent, and one further millisecond sends 'te'.
    for (const text of ['t', 'te']) {
      $<HTMLInputElement>('[name="search"]').value = text;
      $('[name="search"]').dispatchEvent(new Event('input', { bubbles: true }));
      t.mock.timers.tick(249);
    }
    assert.equal(page.asked.length, 1);
    t.mock.timers.tick(1);
    await settled();
    assert.equal(page.last('search'), 'te');
    await render(page.context);
    assert.equal(page.last('search'), 'te');
    await render({ ...page.context, store: { ...page.context.store, id: 8 } });
    assert.equal(page.last('search'), '');
  });

  it('shows members only to those who may read them', async () => {
    const { context } = reportPage({ kind: 'member-summary', can: () => false });
    await assert.rejects(render(context), /Member report access is required/);
  });

  it('refuses a range that ends before it begins', async () => {
    const page = reportPage({ kind: 'item-gifts' });
    await render(page.context);
    // The range starts from today, so this end lies before it; the count stays at the one request
    // of the first drawing.
    $<HTMLInputElement>('[name="to"]').value = '2020-01-01';
    $('form').dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    assert.equal(page.asked.length, 1);
  });
});
