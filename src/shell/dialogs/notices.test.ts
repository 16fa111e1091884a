/*
 * Checks the notices against a small page with a toast stack and a main area, reading back the
 * texts that are on show. Timeouts are mocked, so each test moves the clock itself to just before
 * or onto a limit. Actions under the loading notice are promises that the test settles by hand,
 * which fixes the order in which they end.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { state } from '../state';
import {
  endReadToasts,
  endUnsentToasts,
  loading,
  newsToast,
  toast,
  unsentToast,
  withBackofficeLoading,
} from './notices';

/** An action that the test ends itself. */
function openAction<Result>() {
  // The promise's executor runs synchronously, so both are assigned before the function returns.
  let resolve!: (result: Result) => void;
  let reject!: (reason: Error) => void;
  const promise = new Promise<Result>((...settle) => {
    [resolve, reject] = settle;
  });
  return { resolve, reject, run: () => promise };
}

describe('notices', () => {
  usePage('<div id="toast-stack"></div><main id="main-content"></main>');
  // The dismiss button's × is part of a toast's text content and is taken out before comparing.
  const texts = (selector: string) =>
    [...document.querySelectorAll(selector)].map(element => element.textContent?.replace('×', '').trim());

  beforeEach(() => mock.timers.enable({ apis: ['setTimeout'] }));
  // Running out the timers takes away toasts that are left, before the mock is reset; the route
  // goes back for tests that follow one on the register.
  afterEach(() => {
    mock.timers.runAll();
    mock.timers.reset();
    state.route = 'dashboard';
  });

  // The key joins tone and message: the second success is dropped, while the error with the same
  // words is a toast of its own. "Three" makes four, so the oldest goes.
  test('a toast shows once, as text, among the last three, until it is dismissed or its time is over', () => {
    toast('<b>Saved</b>');
    toast('<b>Saved</b>');
    toast('<b>Saved</b>', 'error');
    assert.deepEqual(texts('.toast'), ['<b>Saved</b>', '<b>Saved</b>']);
    toast('Two');
    toast('Three');
    assert.deepEqual(texts('.toast'), ['<b>Saved</b>', 'Two', 'Three']);
    document.querySelector<HTMLElement>('.toast button')!.click();
    // All were shown at time 0 and last 3600 ms: 3599 leaves them, one more ends them.
    mock.timers.tick(3599);
    assert.deepEqual(texts('.toast'), ['Two', 'Three']);
    mock.timers.tick(1);
    assert.deepEqual(texts('.toast'), []);
  });

  // Each news toast replaces the one before and stands first in the stack, so it is also the first
  // to go when "Three" makes four.
  test('news of others neither covers nor ends what answers a press', () => {
    newsToast('New Dine In order: 1');
    toast('Saved');
    newsToast('New Dine In order: 2');
    newsToast('New Dine In order: 3');
    assert.deepEqual(texts('.toast'), ['New Dine In order: 3', 'Saved']);
    toast('Two');
    toast('Three');
    assert.deepEqual(texts('.toast'), ['Saved', 'Two', 'Three']);
  });

  test('another view ends what has been read, not what came with it', () => {
    toast('Candle added');
    // At 1000 ms the first toast is marked as read; the second starts its own time only now.
    mock.timers.tick(1000);
    toast('A2 is now occupied');
    endReadToasts();
    assert.deepEqual(texts('.toast'), ['A2 is now occupied']);
  });

  test('what is no longer true of a ticket that was sent goes at once', () => {
    unsentToast('Candle: Not submitted yet.');
    toast('A2 is now occupied');
    endUnsentToasts();
    assert.deepEqual(texts('.toast'), ['A2 is now occupied']);
  });

  // On the register the error takes the tone of a notice, so both calls have the same key and the
  // second adds nothing.
  test('the register shows errors as notices', () => {
    state.route = 'pos';
    toast('Printer is out of paper', 'error');
    toast('Printer is out of paper', 'notice');
    assert.deepEqual(texts('.toast.notice'), ['Printer is out of paper']);
    assert.deepEqual(texts('.toast'), ['Printer is out of paper']);
  });

  // Both actions count on one record: pending goes from 2 to 1 when the first fails, and only 0
  // removes the notice. The failure still reaches its own caller.
  test('overlapping actions share one loading notice, which goes with the last of them', async () => {
    const [first, second] = [openAction<string>(), openAction<string>()];
    const results = [first, second].map(({ run }) => withBackofficeLoading(run));
    mock.timers.tick(139);
    assert.deepEqual(texts('.backoffice-loading-notice'), []);
    mock.timers.tick(1);
    assert.deepEqual(texts('.backoffice-loading-notice'), ['Loading…']);

    first.reject(new Error('No stock'));
    await assert.rejects(results[0]!, /No stock/);
    assert.deepEqual(texts('.backoffice-loading-notice'), ['Loading…']);
    second.resolve('done');
    assert.equal(await results[1], 'done');
    assert.deepEqual(texts('.backoffice-loading-notice'), []);
  });

  // `loading()` cancels the first record, so the second action gets a new one. When the first
  // ends, its record is no longer the current one and leaves the new notice alone. The placeholder
  // in the main area stays throughout, as it isn't tied to either action.
  test('a new screen ends the notice of an action that still runs, but not the next one', async () => {
    const [first, second] = [openAction<void>(), openAction<void>()];
    const firstResult = withBackofficeLoading(first.run);
    loading();
    const secondResult = withBackofficeLoading(second.run);
    mock.timers.tick(140);
    first.resolve();
    await firstResult;
    assert.deepEqual(texts('.backoffice-loading-notice'), ['Loading…']);
    second.resolve();
    await secondResult;
    assert.deepEqual(texts('.backoffice-loading-notice'), []);
    assert.deepEqual(texts('#main-content [role="status"]'), ['Loading…']);
  });
});
