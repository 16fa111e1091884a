/*
 * Checks how the visible viewport becomes style properties, dialog flags and scrolling. A fake
 * viewport sends the events, and animation frames are collected in a list so that each test
 * decides when a fit runs. The tests share one page and run in order: the second attaches the
 * listeners on which the later ones depend.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { followHostViewport } from './host-viewport';

/** Of Node's own kind, as the view is: the page has another. */
const RESIZE = new Event('resize');

interface Box {
  top: number;
  bottom: number;
}

describe('fitting the register to what can be seen', () => {
  usePage('<main id="auth-screen"></main>');
  const root = () => document.documentElement;
  const size = (name: string) => root().style.getPropertyValue(`--pos-${name}`);
  const flags = () => ['dialog-compact', 'dialog-short'].map(name => root().getAttribute(`data-pos-${name}`));
  const whole = { width: 1200, height: 700, offsetTop: 0, offsetLeft: 0 };
  const view = Object.assign(new EventTarget(), whole);
  const frames: (() => void)[] = [];

  // The window is 50 pixels taller than the view, so an unzoomed fit has to yield the view's 700,
  // not 750.
  before(() => {
    Object.assign(globalThis, { innerWidth: 1200, innerHeight: 750, visualViewport: view });
    globalThis.requestAnimationFrame = work => frames.push(work as () => void);
  });
  after(() => {
    for (const name of ['innerWidth', 'innerHeight', 'visualViewport']) Reflect.deleteProperty(globalThis, name);
  });

  function fit(seen: Partial<typeof whole> = {}, keyboard = 0): void {
    // Measures that aren't named keep their values from the fit before.
    Object.assign(view, seen);
    root().style.setProperty('--pos-keyboard-inset', `${keyboard}px`);
    for (let burst = 0; burst < 10; burst++) view.dispatchEvent(RESIZE);
    assert.equal(frames.length, 1, 'ten events cause one fit');
    // Taking the frame out leaves the list empty for the next count, and running it lets new
    // events queue another.
    frames.pop()!();
  }

  // The first call finds no viewport settings, the second finds them but no sign of the Android
  // host; neither may queue a frame.
  test('a browser and a page without settings stay as they are', () => {
    followHostViewport();
    document.head.innerHTML = '<meta name="viewport" content="width=device-width">';
    followHostViewport();
    assert.deepEqual([frames, size('dialog-viewport-height')], [[], '']);
  });

  test('dialogs follow the visible area, and the register only while nobody zooms', () => {
    root().setAttribute('data-pos-bridge-host', 'android');
    followHostViewport();
    frames.pop()!();
    assert.match(document.querySelector('meta')!.content, /^width=1200, maximum-scale=2.5/);
    assert.deepEqual([size('dialog-viewport-height'), size('register-viewport-height')], ['700px', '700px']);
    // The offset of 500 is past the end: 750 less a height of 350 leaves at most 400. The left
    // offset of 90 is within its limit of 600.
    fit({ width: 600, height: 350, offsetTop: 500, offsetLeft: 90 });
    assert.deepEqual(
      ['top', 'left', 'width', 'height'].map(side => size(`dialog-viewport-${side}`)),
      ['400px', '90px', '600px', '350px'],
    );
    // The view is 600 pixels narrower than the window, which counts as zoomed, so the register
    // keeps its earlier height.
    assert.equal(size('register-viewport-height'), '700px');
  });

  test('the page keyboard makes dialogs compact, then short', () => {
    fit(whole);
    assert.deepEqual(flags(), ['false', 'false']);
    // 700 less 300 leaves 400, below the compact limit of 420 but not the short one of 220. With
    // 500 covered, 200 is below both.
    fit(whole, 300);
    assert.deepEqual(flags(), ['true', 'false']);
    fit(whole, 500);
    assert.deepEqual(flags(), ['true', 'true']);
  });

  test('a field that the keyboard hides moves up by as much as is hidden', () => {
    document.body.innerHTML =
      '<div class="pos-dialog-frame pos-visible-viewport"><div class="modal"><div class="modal-body"><input></div></div></div>';
    const [area, field] = [document.querySelector('.modal-body')!, document.querySelector('input')!];
    // The box is fixed and doesn't move when the area scrolls, so both fits below measure the same
    // field position.
    const place = (element: Element, box: Box) =>
      Object.assign(element, { getBoundingClientRect: () => ({ ...box, height: box.bottom - box.top }) });
    let shown = 0;
    field.scrollIntoView = () => {
      shown++;
    };
    field.focus();
    const contentHeight = (scrollHeight: number) =>
      Object.defineProperties(area, {
        scrollHeight: { value: scrollHeight, configurable: true },
        clientHeight: { value: 500, configurable: true },
      });
    place(area, { top: 60, bottom: 560 });
    place(field, { top: 430, bottom: 470 });
    contentHeight(900);
    // 700 less 250 puts the end at 450, and the field reaches 470, so the area scrolls by 20.
    fit({}, 250);
    assert.deepEqual([area.scrollTop, shown], [20, 0]);
    // With content no taller than the area there is nothing to scroll, so the field's own
    // scrollIntoView is called instead.
    contentHeight(500);
    fit({}, 250);
    assert.deepEqual([area.scrollTop, shown], [20, 1]);
  });
});
