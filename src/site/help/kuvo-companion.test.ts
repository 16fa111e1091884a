/*
 * Tests the typing with time under control: timers are mocked, and animation frames wait in a list
 * until a test runs them with a time of its choosing. The tests follow a text from its first
 * character to the restored element, then the ways it can end early, and finally the cases where
 * nothing is typed. A shared list of completed ids shows which endings report and in what order.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { animate, finishOnChanges, reducedMotion, type TypingOptions } from './kuvo-companion';

describe('Kuvo types a text', () => {
  usePage();
  let frames: FrameRequestCallback[];
  let completed: string[];
  let prefersStill: boolean;
  let motionChanged: (event: { matches: boolean }) => void;
  const frameAt = (now: number) => {
    // Empties the list before running it, so a frame requested meanwhile waits for the next call.
    for (const frame of frames.splice(0)) frame(now);
  };

  beforeEach(() => {
    frames = [];
    completed = [];
    prefersStill = false;
    globalThis.requestAnimationFrame = callback => frames.push(callback);
    // Ignores the handle and drops every waiting frame, which is enough while one text at a time
    // has reached its frames.
    globalThis.cancelAnimationFrame = () => {
      frames = [];
    };
    globalThis.matchMedia = (() => ({
      matches: prefersStill,
      // Keeps the latest listener, so a test can announce a change of the motion setting itself.
      addEventListener: (_type: string, listener: typeof motionChanged) => (motionChanged = listener),
    })) as unknown as typeof matchMedia;
    document.body.innerHTML = '<p id="one">Halo <b>👋🏽 Kopi</b></p><div id="two">Second</div>';
  });
  const element = (id: string) => document.getElementById(id)!;
  const speak = (id: string, options: TypingOptions = {}) =>
    animate(element(id), { onComplete: () => completed.push(id), ...options });
  const shown = (id: string) => element(id).querySelector('.kuvo-reply-visual')?.textContent;

  test('character by character, while others hear it whole', t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    const before = element('one').innerHTML;
    speak('one', { delay: 100, duration: 1000, reserveSpace: true });
    const paragraph = element('one');
    assert.equal(paragraph.querySelector('.kuvo-sr-only')!.textContent, 'Halo 👋🏽 Kopi');
    assert.deepEqual([shown('one'), paragraph.getAttribute('aria-busy')], ['', 'true']);
    assert.equal(paragraph.querySelector('.kuvo-reply-visual')!.localName, 'span');
    assert.ok(paragraph.style.minHeight);
    t.mock.timers.tick(100);
    // The first frame sets the starting time and shows nothing yet; the delay before it doesn't
    // count towards the duration.
    frameAt(5000);
    frameAt(5500);
    // Half of 12 code points is 6: "Halo " takes five and the bare hand the sixth. Its skin tone
    // is a code point of its own and comes next.
    assert.equal(shown('one'), 'Halo 👋');
    frameAt(6000);
    assert.deepEqual([paragraph.innerHTML, completed, frames.length], [before, ['one'], 0]);
    assert.deepEqual([paragraph.hasAttribute('aria-busy'), paragraph.style.minHeight], [false, '']);
    // This mark stays after the text is complete, unlike the busy state and the height.
    assert.ok(paragraph.hasAttribute('data-no-translate'));
  });

  test('until somebody ends it', t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    const first = speak('one');
    element('one').querySelector('button')!.click();
    // The button has already finished this text, so finishing again reports nothing.
    first.finish();
    assert.deepEqual(completed, ['one']);

    const cancelled = speak('two');
    cancelled.cancel();
    // Cancelling ends the typing for good, so a later finish can't report it.
    cancelled.finish();
    assert.deepEqual([element('two').innerHTML, completed], ['Second', ['one']]);

    speak('two');
    speak('two');
    assert.deepEqual(completed, ['one', 'two'], 'a second text completes the first');
    finishOnChanges();
    // Ends the second run of "two", which is still waiting for its delay.
    dispatchEvent(new Event('zavpos-language-change'));
    speak('one');
    motionChanged({ matches: true });
    assert.deepEqual(completed, ['one', 'two', 'two', 'one']);

    speak('two');
    element('two').remove();
    // The default delay passes, and the first frame then finds the element gone and cancels.
    t.mock.timers.tick(420);
    frameAt(1);
    assert.equal(completed.length, 4, 'what has left the page completes nothing');
  });

  test('not at all without an element, and at once for those who want no motion', () => {
    // Without an element the callback is never called, so "none" must not show up below.
    animate(null, { onComplete: () => completed.push('none') }).finish();
    prefersStill = true;
    const before = document.body.innerHTML;
    assert.ok(reducedMotion());
    // Completes at once, and the later finish does nothing, so the id is listed once and the
    // markup is unchanged.
    speak('one').finish();
    assert.deepEqual([completed, document.body.innerHTML], [['one'], before]);
  });
});
