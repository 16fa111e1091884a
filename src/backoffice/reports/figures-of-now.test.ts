/*
 * Tests showFigures with replies that are given by hand, so that each test decides when and in
 * what order they arrive. Before each test a first opening is answered with 1, which puts 1 on the
 * page and into the cache. That uses up answers[0], so the tests count on from answers[1].
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { answerRequests, drawMainPage, MAIN_PAGE, toasts } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import { until } from '../../../tools/testing/until';
import { draw, html } from '../../shared/page/html';
import { connectSubsystems } from '../../shell/connect-subsystems';
import { $ } from '../../shell/dom';
import { cachedPosRequest } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { showFigures } from './figures-of-now';

describe('a page that adds up money', () => {
  usePage(MAIN_PAGE);
  /** What the service would say, a read at a time. */
  let answers: { give: (sum: number) => void; fail: (failure: Error) => void }[] = [];
  const shown = () => $('#main-content b')?.textContent;
  const field = (type: string) => $<HTMLInputElement>(`#main-content [type="${type}"]`)!;
  // Each request adds one entry in the order asked, and stays pending until the test calls give or
  // fail.
  const load = () => new Promise<number>((give, fail) => answers.push({ give, fail }));
  const open = (force = false) =>
    showFigures<number>(
      {
        key: 'sum',
        read: anew => cachedPosRequest('sum', anew, load, Number.POSITIVE_INFINITY),
        show: sum =>
          draw($('#main-content')!, html`<b>${sum}</b><details></details><input type="date"><input type="search">`),
      },
      force,
    );
  // Long enough for the promises to settle, yet shorter than the 250 ms after which held-back
  // figures are tried again.
  const answered = () => new Promise(done => setTimeout(done, 20));

  beforeEach(async t => {
    connectSubsystems();
    drawMainPage();
    answerRequests(t as never, {});
    state.boot = sessionOf({});
    Object.assign(state, { storeId: 7, route: 'finance', cache: {} });
    answers = [];
    const first = open();
    answers[0]!.give(1);
    await first;
  });
  after(() => void Object.assign(state, { boot: null, storeId: null, route: 'dashboard', cache: {} }));

  test('shows at once what it read before, then what the service has now, and leaves people where they are', async () => {
    // The page is emptied, so the 1 seen next can only come from the kept figures.
    draw($('#main-content')!, html``);
    await open();
    assert.deepEqual([shown(), answers.length], ['1', 2]);
    $<HTMLDetailsElement>('#main-content details')!.open = true;
    field('search').value = 'gas';
    field('search').focus();
    // The caret stands inside the word, because writing a value back could leave it at the end
    // unnoticed.
    field('search').setSelectionRange(1, 1);
    answers[1]!.give(2);
    await answered();
    assert.equal(shown(), '2');
    assert.ok($<HTMLDetailsElement>('#main-content details')!.open);
    assert.equal(document.activeElement, field('search'));
    assert.deepEqual([field('search').value, field('search').selectionStart], ['gas', 1]);
  });

  test('waits for a date that is being typed, and never goes back to older figures', async () => {
    await open();
    field('date').focus();
    answers[1]!.give(2);
    await answered();
    assert.equal(shown(), '1');
    const refreshed = open(true);
    answers[2]!.give(3);
    await refreshed;
    // Outlasts the 250 ms retry: the held-back 2 gets its turn and must be dropped, as a newer
    // opening has taken over.
    await new Promise(done => setTimeout(done, 300));
    assert.equal(shown(), '3');

    await open();
    const newest = open(true);
    // The later request is answered first, so the 4 arrives after the 5 and must not replace it.
    answers[4]!.give(5);
    await newest;
    answers[3]!.give(4);
    await answered();
    assert.equal(shown(), '5');
  });

  test('says so when the figures are not those of now', async () => {
    await open();
    answers[1]!.fail(new Error('No line.'));
    await until(() => toasts().includes('No line.'));
    assert.equal(shown(), '1');
  });
});
