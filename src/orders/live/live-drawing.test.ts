/*
 * Checks how liveDrawing joins calls, gives up on an answer that never comes, and waits for a
 * hidden page. The drawings are made up, and their number is what counts.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { setImmediate as settled } from 'node:timers/promises';
import { usePage } from '../../../tools/testing/page-globals';
import { liveDrawing } from './live-drawing';

describe('what others change', () => {
  usePage();
  const see = (visibilityState: string) => {
    // Set on the document itself, where it hides the inherited value; configurable lets the next
    // call set it again.
    Object.defineProperty(document, 'visibilityState', { value: visibilityState, configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
  };

  test('is drawn whole in a rush, and once more with all that came meanwhile', async () => {
    const ends: (() => void)[] = [];
    const drawAgain = liveDrawing(() => new Promise(end => ends.push(() => end(undefined))));
    // The first call draws at once; the other four only mark that one more is due.
    for (let order = 0; order < 5; order++) drawAgain();
    assert.equal(ends.length, 1);
    ends[0]!();
    await settled();
    assert.equal(ends.length, 2);
    ends[1]!();
    await settled();
    assert.equal(ends.length, 2);
  });

  test('is drawn again although an answer stopped on its way', async t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    let drawings = 0;
    const drawAgain = liveDrawing(() => {
      drawings++;
      return new Promise(() => {});
    });
    drawAgain();
    drawAgain();
    // Beyond the 30 seconds that a drawing may take, so the second call gets its turn.
    t.mock.timers.tick(60_000);
    await settled();
    assert.equal(drawings, 2);
  });

  test('is drawn as soon as a hidden page is seen again', async () => {
    let drawings = 0;
    const drawAgain = liveDrawing(async () => drawings++);
    see('hidden');
    drawAgain();
    drawAgain();
    // An event while still hidden must not draw. The two calls before it share one listener and
    // end in one drawing.
    see('hidden');
    assert.equal(drawings, 0);
    see('visible');
    await settled();
    assert.equal(drawings, 1);
  });
});
