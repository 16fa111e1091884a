import { detect, type ScreenProfile } from './screen-profile';
import { SCREEN_QUERIES } from './screen-signs';

let applied: ScreenProfile | undefined;

export function current(): ScreenProfile {
  return applied ?? refresh();
}

/** Writes a fresh profile to the root element, for styles, and tells scripts when it differs. */
export function refresh(): ScreenProfile {
  const before = applied;
  const profile = detect();
  applied = profile;
  if (profile.screen === 'phone') takePhoneWidth();

  const root = document.documentElement;
  const { screen, platform, input, orientation, width, height } = profile;
  const webview = /MicroMessenger/i.test(navigator.userAgent) ? 'wechat' : 'browser';
  Object.assign(root.dataset, { screen, platform, input, orientation, webview });
  root.style.setProperty('--screen-width', `${width}px`);
  root.style.setProperty('--screen-height', `${height}px`);

  const fields = Object.keys(profile) as (keyof ScreenProfile)[];
  if (!before || fields.some(field => before[field] !== profile[field])) {
    dispatchEvent(new CustomEvent('Kuvo POS:screenprofilechange', { detail: profile }));
  }
  return profile;
}

/** Up to this width the layouts for phones hold. */
const PHONE_LAYOUT = 840;

/** The main page's head, which asks for the width of tablets: the app needs that. */
let head: HTMLMetaElement | null | undefined;

/** A phone's browser has layouts of its own. On its side it keeps them: beside a menu there would be no room. */
function takePhoneWidth(): void {
  head ??= document.querySelector<HTMLMetaElement>('meta[name="viewport"][content^="width=1200"]');
  if (!head) return;
  const { width, height, orientation } = window.screen;
  const isOnSide = orientation?.type.startsWith('landscape') ?? matchMedia('(orientation: landscape)').matches;
  const isTooWide = isOnSide && Math.max(width, height) > PHONE_LAYOUT;
  const asked = isTooWide ? `width=${PHONE_LAYOUT}` : 'width=device-width,initial-scale=1';
  if (!head.content.startsWith(asked)) head.content = `${asked},viewport-fit=cover`;
}

/** Keeps the profile current, at most once a frame. */
export function watchScreen(): void {
  let scheduled = false;
  const schedule = () => {
    if (scheduled) return;
    scheduled = true;
    requestAnimationFrame(() => {
      scheduled = false;
      refresh();
    });
  };
  addEventListener('resize', schedule);
  addEventListener('orientationchange', schedule);
  window.visualViewport?.addEventListener('resize', schedule);
  for (const query of Object.values(SCREEN_QUERIES)) matchMedia(query).addEventListener('change', schedule);
}
