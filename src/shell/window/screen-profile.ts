/*
 * Turns raw browser signs into one frozen description of the device. detect fills in missing signs
 * from the page, cleans the numbers, and settles the screen kind first, because the input kind
 * depends on it. The helpers are chains of tests in which the first match wins, so their order is
 * part of the rules.
 */
import { readScreenSigns, type ScreenSigns } from './screen-signs';

export interface ScreenProfile {
  readonly screen: 'phone' | 'tablet' | 'desktop' | 'tv';
  readonly platform: 'ios' | 'android' | 'windows' | 'chromeos' | 'macos' | 'linux' | 'other';
  readonly input: 'mouse' | 'touch' | 'hybrid' | 'keyboard' | 'remote';
  readonly orientation: 'landscape' | 'portrait' | 'square';
  readonly width: number;
  readonly height: number;
  readonly pixelRatio: number;
  readonly touchPoints: number;
  readonly reducedMotion: boolean;
  readonly standalone: boolean;
}

const PHONE = /iPhone|iPod|Windows Phone|IEMobile|Opera Mini|Android.*Mobile/i;
const TABLET = /iPad|Tablet|PlayBook|Silk/i;
const TELEVISION =
  /Smart-?TV|GoogleTV|Android TV|AppleTV|HbbTV|NetCast|Web0S|webOS\.TV|Tizen|BRAVIA|\bAFT[a-z0-9]|Roku|CrKey/i;

/** Sorts a device by its signs; what isn't given is read from the page. */
export function detect(given: Partial<ScreenSigns> = {}): ScreenProfile {
  const signs = { ...readScreenSigns(), ...given };
  // Zero, NaN and negative sizes all end as 1, so later comparisons have a real number.
  const width = Math.max(1, Math.round(signs.width) || 1);
  const height = Math.max(1, Math.round(signs.height) || 1);
  const device = { ...signs, width, height, touchPoints: Math.max(0, signs.maxTouchPoints || 0) };
  const screen = screenOf(device);
  return Object.freeze({
    screen,
    platform: platformOf(device),
    input: inputOf(device, screen),
    orientation: width === height ? 'square' : width > height ? 'landscape' : 'portrait',
    width,
    height,
    pixelRatio: Math.max(1, signs.pixelRatio || 1),
    touchPoints: device.touchPoints,
    reducedMotion: signs.reducedMotion,
    standalone: signs.standalone,
  });
}

type Device = ScreenSigns & { touchPoints: number };

/** iPads call themselves Macs, but Macs have no touch screen. */
function isTouchMac({ platform, touchPoints }: Device): boolean {
  return /Mac/i.test(platform) && touchPoints > 1;
}

/**
 * Narrower names come first: Android browsers also say Linux, and iPhones mention Mac OS X.
 */
function platformOf(device: Device): ScreenProfile['platform'] {
  const { userAgent, platform } = device;
  if (/iPhone|iPad|iPod/i.test(userAgent) || isTouchMac(device)) return 'ios';
  if (/Android/i.test(userAgent)) return 'android';
  if (/Windows/i.test(userAgent) || /^Win/i.test(platform)) return 'windows';
  if (/CrOS/i.test(userAgent) || /Chrome OS/i.test(platform)) return 'chromeos';
  if (/Mac/i.test(userAgent + platform)) return 'macos';
  if (/Linux/i.test(userAgent + platform)) return 'linux';
  return 'other';
}

function screenOf(device: Device): ScreenProfile['screen'] {
  const { userAgent, width, height, coarse, fine, hover, posBridgeHost } = device;
  const long = Math.max(width, height);
  const short = Math.min(width, height);
  const pointerless = !coarse && !fine && !hover;

  // Only a landscape screen counts. 1920 × 1080 without any pointer is a television; with a mouse
  // it goes on to the tests below.
  const wide = width > height && (long >= 2560 || (long >= 1600 && pointerless));
  if (TELEVISION.test(userAgent) || wide) return 'tv';
  // The register app is never a phone, even at 390 × 844 with a phone's user agent; it falls
  // through to the width test and becomes a tablet.
  if (!posBridgeHost && (PHONE.test(userAgent) || (short <= 600 && long <= 1024))) return 'phone';
  const androidTablet = /Android/i.test(userAgent) && !/Mobile/i.test(userAgent);
  if (TABLET.test(userAgent) || androidTablet || isTouchMac(device)) return 'tablet';
  // What no name has settled goes by size: a touch screen of 1366 × 768 is a tablet, the same size
  // with only a mouse a desktop.
  return width <= 1024 || (coarse && long <= 1600) ? 'tablet' : 'desktop';
}

function inputOf({ coarse, fine, touchPoints }: Device, screen: ScreenProfile['screen']): ScreenProfile['input'] {
  if (screen === 'tv' && !coarse && !fine) return 'remote';
  // Has to come before the touch test, which would also accept a device with both pointers.
  if (coarse && fine) return 'hybrid';
  if (coarse || touchPoints > 0) return 'touch';
  return fine ? 'mouse' : 'keyboard';
}
