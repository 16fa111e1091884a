/** What the browser tells of the device that it runs on. */
export interface ScreenSigns {
  width: number;
  height: number;
  userAgent: string;
  /** The browser's own name for its platform. */
  platform: string;
  maxTouchPoints: number;
  coarse: boolean;
  fine: boolean;
  hover: boolean;
  /** The page runs in the Android register app. */
  posBridgeHost: boolean;
  pixelRatio: number;
  reducedMotion: boolean;
  standalone: boolean;
}

export const SCREEN_QUERIES = {
  coarse: '(pointer:coarse)',
  fine: '(pointer:fine)',
  hover: '(hover:hover)',
  reducedMotion: '(prefers-reduced-motion:reduce)',
};

interface PlatformNavigator extends Navigator {
  userAgentData?: { platform?: string };
  standalone?: boolean;
}

export function readScreenSigns(): ScreenSigns {
  const browser: PlatformNavigator = navigator;
  const root = document.documentElement;
  const matches = (query: string) => matchMedia(query).matches;
  return {
    width: window.visualViewport?.width || root.clientWidth || window.innerWidth,
    height: window.visualViewport?.height || root.clientHeight || window.innerHeight,
    userAgent: browser.userAgent,
    platform: browser.userAgentData?.platform || browser.platform,
    maxTouchPoints: browser.maxTouchPoints,
    coarse: matches(SCREEN_QUERIES.coarse),
    fine: matches(SCREEN_QUERIES.fine),
    hover: matches(SCREEN_QUERIES.hover),
    posBridgeHost: '__POSNativeBridge' in globalThis || '__KuvoPosCompatibility' in globalThis,
    pixelRatio: window.devicePixelRatio,
    reducedMotion: matches(SCREEN_QUERIES.reducedMotion),
    standalone: !!browser.standalone || matches('(display-mode:standalone)'),
  };
}
