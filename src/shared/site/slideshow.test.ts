/*
 * Runs one slideshow of three slides through its timer, keys, swipes and picture loading. The
 * tests share that slideshow and depend on their order: the first sets isWanted to false and
 * leaves it so, and from then on only keys and swipes change the slide. Each helper waits for a
 * real setImmediate after its event or tick, because a change of slide finishes only after
 * awaiting the picture.
 */
import assert from 'node:assert/strict';
import { after, before, describe, mock, test } from 'node:test';
import { setImmediate as settled } from 'node:timers/promises';
import { usePage } from '../../../tools/testing/page-globals';
import { type Slideshow, startSlideshow } from './slideshow';

const slides = ['One', 'Two', 'Three'].map(name => `<figure><img alt="${name}"></figure>`).join('');

describe('a slideshow', () => {
  usePage(`<div id="show"><div id="viewport">${slides}</div><p id="status"></p></div>`);
  const byId = (id: string) => document.getElementById(id)!;
  let isWanted = true;
  let slideshow: Slideshow;
  /** What decodes only when it is told to. */
  const decoding: (() => void)[] = [];

  before(() => {
    // Enabled before the slideshow starts, so its first timer is already a mocked one. Only
    // setTimeout is replaced; settled needs a working setImmediate.
    mock.timers.enable({ apis: ['setTimeout'] });
    slideshow = startSlideshow({
      container: byId('show'),
      viewport: byId('viewport'),
      slides: [...document.querySelectorAll('figure')],
      status: byId('status'),
      stay: 2000,
      share: 0.15,
      nameOf: slide => slide.querySelector('img')!.alt,
      wanted: () => isWanted,
    });
    // Starting alone sets no timer here; update does.
    slideshow.update();
  });
  after(() => mock.timers.reset());

  const shown = () => document.querySelector<HTMLImageElement>('.is-active img')?.alt;
  const press = async (key: string) => {
    byId('show').dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    await settled();
  };
  const pass = async (ms: number) => {
    mock.timers.tick(ms);
    await settled();
  };

  test('goes on by itself without a word, and stops when it is no longer wanted', async () => {
    await pass(1999);
    // No slide carries is-active until the first change, so undefined means that the first slide
    // still stands.
    assert.equal(shown(), undefined);
    await pass(1);
    assert.equal(shown(), 'Two');
    assert.equal(byId('status').textContent, '');
    isWanted = false;
    slideshow.update();
    await pass(10_000);
    assert.equal(shown(), 'Two');
    assert.equal(byId('show').dataset.playing, 'false');
  });

  test('keys go round in both directions, and say what they chose', async () => {
    // Starting from Two: Home gives 0, left gives -1 + 3 = 2, right gives 3 % 3 = 0, and End gives
    // 2.
    for (const [key, name] of Object.entries({ Home: 'One', ArrowLeft: 'Three', ArrowRight: 'One', End: 'Three' })) {
      await press(key);
      assert.equal(shown(), name);
      assert.equal(byId('status').textContent, name);
    }
    assert.equal(document.querySelectorAll('figure[inert][aria-hidden="true"]').length, 2);
  });

  test('a finger has to move far enough, and more across than down', async () => {
    const swipe = async (pointerType: string, across: number, down: number) => {
      // Back to One, so that each swipe is judged from the same slide.
      await press('Home');
      const at = (clientX: number, clientY: number) => ({ pointerType, clientX, clientY, bubbles: true });
      byId('viewport').dispatchEvent(new PointerEvent('pointerdown', at(100, 100)));
      byId('viewport').dispatchEvent(new PointerEvent('pointerup', at(100 + across, 100 + down)));
      await settled();
      return shown();
    };
    assert.equal(await swipe('touch', -50, 0), 'One');
    // 51 is above the 50 needed and above 1.5 × 30 = 45. Below, 60 fails against 1.5 × 41 = 61.5.
    assert.equal(await swipe('touch', -51, 30), 'Two');
    assert.equal(await swipe('touch', -60, 41), 'One');
    assert.equal(await swipe('pen', 80, 0), 'Three');
    assert.equal(await swipe('mouse', -80, 0), 'One');
  });

  test('two presses while a picture still loads go one step, and one that never comes leaves the slide', async () => {
    const second = document.querySelectorAll('img')[1]!;
    // Until this resolves, current stays 0, so both presses ask for slide 1 and the later request
    // outdates the earlier.
    second.decode = () => new Promise(done => decoding.push(done));
    await press('Home');
    await press('ArrowRight');
    await press('ArrowRight');
    for (const done of decoding) done();
    await settled();
    assert.equal(shown(), 'Two');
    await press('Home');
    // A failed decode counts as ready only if the picture has a natural width, and this one has
    // none.
    second.decode = () => Promise.reject(new Error('broken'));
    await press('ArrowRight');
    assert.equal(shown(), 'One');
  });
});
