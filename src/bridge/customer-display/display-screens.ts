/*
 * Brings the screens of a device into one shape and opens a customers' page on one of them.
 * `detectScreens` takes the app's displays when there is an app, else the browser's screen
 * details, else the one screen of the window, and each source ends in `describeScreen`.
 * `openDisplay` then turns such a description into an address, a window name and a place. Nothing
 * is remembered between calls; everything comes from the host that is passed in.
 */
import type { POSBridge } from '../android/pos-bridge';
import type { FoundDevice } from '../bridge-records';
import type { DisplayPurpose } from './display-assignment';

export interface ScreenDescription {
  /** Finds the same screen again on the next day. */
  key: string;
  label: string;
  left: number;
  top: number;
  width: number;
  height: number;
  availLeft: number;
  availTop: number;
  availWidth: number;
  availHeight: number;
  colorDepth: number;
  pixelDepth: number;
  isPrimary: boolean;
  /** It shows this page. */
  isCurrent: boolean;
  /** The app's number of an Android display. */
  displayId?: number;
}

/** A screen as the browser tells of it; older browsers leave most of it out. */
type BrowserScreen = Partial<Omit<ScreenDescription, 'key' | 'displayId'>> & { isExtended?: boolean };

interface ScreenDetails {
  screens?: BrowserScreen[];
  currentScreen?: BrowserScreen;
}

/** The window whose screens are meant. */
export interface ScreenHost {
  readonly screen?: BrowserScreen;
  readonly location: { readonly origin: string };
  readonly POSBridge?: Pick<POSBridge, 'isAvailable' | 'scanDevices'>;
  getScreenDetails?(): Promise<ScreenDetails>;
  open?(url: string, name: string, features: string): Window | null;
}

export interface DetectedScreens {
  screens: ScreenDescription[];
  /** Other screens can be told apart here. */
  multiScreenApi: boolean;
  /**
   * False only where the browser has no way to ask. When the person refuses, `detectScreens`
   * rejects instead.
   */
  permissionGranted: boolean;
  isExtended: boolean;
  native?: true;
}

const PAGES: Record<DisplayPurpose, string> = {
  customer_review: '/customer-display/',
  public_library: '/public-library/',
};

/**
 * Gives an empty text for an unknown purpose or a missing outlet. Looking in the list of keys
 * keeps inherited names such as `toString` from passing as a purpose.
 */
export function displayUrl(purpose: string, storePublicId: string | number, origin = ''): string {
  const page = Object.keys(PAGES).includes(purpose) && PAGES[purpose as DisplayPurpose];
  return page && storePublicId ? `${origin}${page}${encodeURIComponent(storePublicId)}` : '';
}

/**
 * Fills what a browser left out, so that no field is undefined. The key is made of name, place and
 * size: the label ` HDMI ` with a left of 1280 and nothing else gives `hdmi|1280|0|1|1`. A screen
 * that is moved or changes its resolution therefore gets another key.
 */
export function describeScreen(
  value: BrowserScreen | null | undefined,
  index: number,
  currentScreen?: BrowserScreen,
): ScreenDescription {
  const screen = value ?? {};
  const name = String(screen.label ?? '').trim();
  // When the browser doesn't say, the first screen in the list counts as the primary one.
  const isPrimary = screen.isPrimary ?? index === 0;
  const left = firstNumber(screen.left, screen.availLeft, 0);
  const top = firstNumber(screen.top, screen.availTop, 0);
  const width = Math.max(1, firstNumber(screen.width, screen.availWidth, 1));
  const height = Math.max(1, firstNumber(screen.height, screen.availHeight, 1));
  return {
    key: [name.toLowerCase(), left, top, width, height].join('|'),
    label: name || (isPrimary ? 'Primary display' : `Display ${index + 1}`),
    left,
    top,
    width,
    height,
    availLeft: firstNumber(screen.availLeft, left),
    availTop: firstNumber(screen.availTop, top),
    availWidth: Math.max(1, firstNumber(screen.availWidth, width)),
    availHeight: Math.max(1, firstNumber(screen.availHeight, height)),
    colorDepth: firstNumber(screen.colorDepth, 0),
    pixelDepth: firstNumber(screen.pixelDepth, 0),
    isPrimary,
    isCurrent: screen.isCurrent === true || (value !== undefined && value === currentScreen),
  };
}

export function screensFromDetails(
  details: ScreenDetails | null | undefined,
  fallbackScreen?: BrowserScreen,
): ScreenDescription[] {
  // An empty list is treated like a missing one, so the result has at least one screen.
  const screens = details?.screens?.length ? details.screens : undefined;
  if (!screens) return [{ ...describeScreen(fallbackScreen, 0), isCurrent: true }];
  return screens.map((screen, index) => describeScreen(screen, index, details?.currentScreen));
}

/**
 * Drops displays without a whole number from 0 up, such as -1 or 1.5. The key comes from that
 * number instead of name and size, as in `android:2`. `isDefault` falls back to false, because an
 * undefined value would make the first display the primary one.
 */
export function screensFromNative(devices: readonly Partial<FoundDevice>[]): ScreenDescription[] {
  return devices
    .filter(({ displayId }) => Number.isInteger(displayId) && displayId! >= 0)
    .map(({ displayId, name, width, height, isDefault = false }, index) => ({
      ...describeScreen({ label: name, width, height, isPrimary: isDefault, isCurrent: isDefault }, index),
      key: `android:${displayId}`,
      displayId,
    }));
}

/** Asks the app for its displays, or the browser for its screens, which may ask the person first. */
export async function detectScreens(host: ScreenHost, timeoutMs = 8_000): Promise<DetectedScreens> {
  // The app comes first, even where its web view could tell of screens itself. Its answer may be a
  // plain list or an object with `devices`.
  if (host.POSBridge?.isAvailable) {
    const found = await host.POSBridge.scanDevices({ transports: ['display'] });
    const screens = screensFromNative(Array.isArray(found) ? found : (found.devices ?? []));
    return { screens, multiScreenApi: true, native: true, permissionGranted: true, isExtended: screens.length > 1 };
  }
  const isExtended = host.screen?.isExtended === true;
  // Without the screen details just the window's own screen can be described, though `isExtended`
  // may still tell that there are more.
  if (!host.getScreenDetails) {
    const screens = screensFromDetails(null, host.screen);
    return { screens, multiScreenApi: false, permissionGranted: false, isExtended };
  }
  // A limit that is 0 or not a number becomes 8 seconds, and a smaller one than 10 milliseconds is
  // raised to 10.
  const details = await withinTime(host.getScreenDetails(), Math.max(10, Number(timeoutMs) || 8_000));
  const screens = screensFromDetails(details, host.screen);
  return { screens, multiScreenApi: true, permissionGranted: true, isExtended: screens.length > 1 || isExtended };
}

interface DisplayWindow {
  purpose: string;
  storePublicId: string | number;
  screen?: ScreenDescription | null;
  origin?: string;
}

/** Opens the customers' page in a window that fills the screen; null when the browser blocks it. */
export function openDisplay(
  host: ScreenHost,
  { purpose, storePublicId, screen, origin }: DisplayWindow,
): Window | null {
  const address = displayUrl(purpose, storePublicId, origin || host.location.origin);
  if (!address || !host.open) return null;
  // Without a chosen screen the window opens on the one that the host is on.
  const target = screen ?? describeScreen(host.screen, 0, host.screen);
  const left = Math.round(target.availLeft || target.left || 0);
  const top = Math.round(target.availTop || target.top || 0);
  // The window is at least 640 by 480: a screen of 1024 by 400 gives 1024 by 480, and an
  // undescribed one of 1 by 1 gives 640 by 480.
  const width = Math.max(640, Math.round(target.availWidth || target.width || 1280));
  const height = Math.max(480, Math.round(target.availHeight || target.height || 720));
  // Opening it again finds the same window by its name.
  const name = `nalvo-${purpose === 'public_library' ? 'public' : 'customer'}-${storePublicId}`;
  const features = `popup=yes,left=${left},top=${top},width=${width},height=${height}`;
  const opened = host.open(address, name, features);
  // A window found again by its name ignores the features, so it is moved and sized here as well.
  // Each step has its own try, so a refused move doesn't prevent the focus. With a blocked window
  // all three do nothing.
  for (const place of [() => opened?.moveTo(left, top), () => opened?.resizeTo(width, height), () => opened?.focus()]) {
    try {
      place();
    } catch {
      // Browsers may keep a page from placing its windows.
    }
  }
  return opened;
}

/**
 * Skips undefined, NaN and infinite values. At least one value must be a finite number, so callers
 * end with a constant or a number already worked out.
 */
function firstNumber(...values: (number | undefined)[]): number {
  return values.find(value => Number.isFinite(value))!;
}

/**
 * Rejects when the limit passes first. The work itself is not stopped, but its late answer has no
 * effect, since a promise settles once.
 */
function withinTime<Result>(work: Promise<Result>, limit: number): Promise<Result> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      const late = new Error(
        'Screen detection timed out. Check the browser Window management permission, then try again.',
      );
      late.name = 'TimeoutError';
      reject(late);
    }, limit);
    work.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
