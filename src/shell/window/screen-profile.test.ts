/*
 * Checks how device signs become a profile, and how that profile reaches the page. The first and
 * third tests call detect directly, with signs that replace what the test page would report. The
 * others go through refresh and watchScreen, which keep the last profile in module state, so they
 * look at the viewport tag, the root element and the change event.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { detect, type ScreenProfile } from './screen-profile';
import type { ScreenSigns } from './screen-signs';
import { refresh, watchScreen } from './screen-updates';

const MOUSE = { fine: true, hover: true };
const TOUCH = { coarse: true, maxTouchPoints: 5 };
const WINDOWS = 'Mozilla/5.0 (Windows NT 10.0; Win64; x64) Chrome/120';
const ANDROID_PHONE = 'Mozilla/5.0 (Linux; Android 13; Pixel 7) Chrome/120 Mobile';
const ANDROID_TABLET = 'Mozilla/5.0 (Linux; Android 11; T2s) Chrome/84';
const MAC = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) Safari/605';

/**
 * Spread before each case's own signs, so that pointers and touch points of the test page can't
 * leak in. Pixel ratio and reduced motion are still read from the page.
 */
const NO_SIGNS = {
  platform: '',
  maxTouchPoints: 0,
  coarse: false,
  fine: false,
  hover: false,
  posBridgeHost: false,
};

type Case = [name: string, size: [number, number], signs: Partial<ScreenSigns>, expected: Partial<ScreenProfile>];

const CASES: Case[] = [
  [
    'desktop',
    [1920, 1080],
    { ...MOUSE, userAgent: WINDOWS },
    { screen: 'desktop', input: 'mouse', platform: 'windows' },
  ],
  ['no pointer at all', [1920, 1080], { userAgent: WINDOWS }, { screen: 'tv', input: 'remote' }],
  [
    'phone',
    [390, 844],
    { ...TOUCH, userAgent: ANDROID_PHONE },
    { screen: 'phone', input: 'touch', orientation: 'portrait' },
  ],
  ['register app', [390, 844], { ...TOUCH, userAgent: ANDROID_PHONE, posBridgeHost: true }, { screen: 'tablet' }],
  [
    'tablet with a mouse',
    [1280, 800],
    { ...TOUCH, ...MOUSE, userAgent: ANDROID_TABLET },
    { screen: 'tablet', input: 'hybrid' },
  ],
  ['iPad', [1180, 820], { ...TOUCH, userAgent: MAC, platform: 'MacIntel' }, { screen: 'tablet', platform: 'ios' }],
  ['Mac', [1440, 900], { ...MOUSE, userAgent: MAC, platform: 'MacIntel' }, { screen: 'desktop', platform: 'macos' }],
];

describe('the screen profile', () => {
  usePage();

  test('tells devices apart', () => {
    for (const [name, [width, height], signs, expected] of CASES) {
      const profile = detect({ ...NO_SIGNS, width, height, ...signs });
      // Laying the expected fields over the profile changes nothing if they agree, so only the
      // fields that a case names are compared.
      assert.deepEqual({ ...profile, ...expected }, { ...profile }, name);
    }
  });

  test('gives the main page the width of a phone, and on its side no more than its layouts hold', () => {
    // The content has to begin with width=1200, since takePhoneWidth finds the tag by that prefix.
    // It then keeps the element, because its own rewrite removes the prefix.
    document.head.innerHTML = '<meta name="viewport" content="width=1200">';
    const head = document.querySelector('meta')!;
    const turn = (width: number, height: number, type: string) => {
      Object.defineProperty(window, 'screen', { value: { width, height, orientation: { type } }, configurable: true });
      Object.defineProperty(navigator, 'userAgent', { value: ANDROID_PHONE, configurable: true });
      refresh();
      return head.content.split(',')[0];
    };
    assert.equal(turn(390, 844, 'portrait-primary'), 'width=device-width');
    // The longer side, 844, is above the limit of 840, so the width is fixed there; 667 in the
    // next turn is below it and gets the device width.
    assert.equal(turn(844, 390, 'landscape-primary'), 'width=840');
    assert.equal(turn(667, 375, 'landscape-primary'), 'width=device-width');
    assert.equal(turn(390, 844, 'portrait-primary'), 'width=device-width');
  });

  test('a tablet stays one while somebody zooms in', () => {
    const size = { clientWidth: { value: 1200, configurable: true }, clientHeight: { value: 750, configurable: true } };
    Object.defineProperties(document.documentElement, size);
    // The page is 1200 wide and 800 of it are visible, a zoom of 1.5, which turns 800 × 500 back
    // into 1200 × 750. Taken as it is, 800 × 500 would fall within the limits for a phone.
    Object.defineProperty(globalThis, 'visualViewport', { value: { width: 800, height: 500 }, configurable: true });
    const { screen, width, height } = detect({ ...NO_SIGNS, ...TOUCH, userAgent: ANDROID_TABLET });
    for (const name of Object.keys(size)) Reflect.deleteProperty(document.documentElement, name);
    Reflect.deleteProperty(globalThis, 'visualViewport');
    assert.deepEqual([screen, width, height], ['tablet', 1200, 750]);
  });

  test('follows the window once a frame and tells of a change once', async () => {
    // Sets a starting profile, so that the first resize is compared with it and counts as a
    // change.
    refresh();
    watchScreen();
    const changes: ScreenProfile[] = [];
    addEventListener('Kuvo POS:screenprofilechange', event => changes.push((event as CustomEvent).detail));
    const resize = async (width: number) => {
      Object.defineProperty(globalThis, 'visualViewport', { value: { width, height: 500 }, configurable: true });
      for (let i = 0; i < 3; i++) dispatchEvent(new Event('resize'));
      // The watcher asked for its frame during the dispatch, before this one, so its refresh has
      // run when the promise resolves.
      await new Promise(resolve => requestAnimationFrame(resolve));
    };
    await resize(500);
    await resize(500);
    Reflect.deleteProperty(globalThis, 'visualViewport');
    // Six resize events in two frames leave one change, because the second frame finds the same
    // profile.
    assert.deepEqual(
      changes.map(({ width, orientation }) => [width, orientation]),
      [[500, 'square']],
    );
    assert.equal(document.documentElement.dataset['orientation'], 'square');
    assert.equal(document.documentElement.style.getPropertyValue('--screen-width'), '500px');
  });
});
