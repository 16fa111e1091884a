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

/** The main page's head asks for the width of tablets, which the app needs. A phone's browser has layouts of its own. */
function takePhoneWidth(): void {
  const settings = document.querySelector<HTMLMetaElement>('meta[name="viewport"][content^="width=1200"]');
  if (settings) settings.content = 'width=device-width,initial-scale=1,viewport-fit=cover';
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
