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
  const matches = (query: string) => matchMedia(query).matches;
  return {
    ...visibleSize(),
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

/** What a keyboard leaves of the window. Whoever zooms in sees only a part of that, on the same screen. */
function visibleSize(): Pick<ScreenSigns, 'width' | 'height'> {
  const { clientWidth, clientHeight } = document.documentElement;
  const view = window.visualViewport;
  if (!view?.width) return { width: clientWidth || window.innerWidth, height: clientHeight || window.innerHeight };
  const zoom = Math.max(1, clientWidth / view.width);
  return { width: view.width * zoom, height: view.height * zoom };
}
