import { languageOf, STAGE_TEXTS, STARTUP_TEXTS } from './startup-texts';

export interface AppStartup {
  /** The page has something to show: the splash goes and doesn't come back. */
  finish(): void;
  fail(message: string): void;
  /** Says what the start is doing; unknown names are ignored. */
  stage(name: string): void;
}

const SLOW_AFTER = 12_000;

/** Runs the splash until the page has something to show; without a splash in the page there is nothing to run. */
export function startSplash(): AppStartup | undefined {
  const splash = document.getElementById('session-startup');
  if (!splash) return undefined;
  const part = (name: string) => splash.querySelector<HTMLElement>(`[data-startup-${name}]`)!;
  const [title, status, detail] = [part('title'), part('status'), part('detail')];
  const [environment, retry] = [part('environment'), part('retry')];
  const language = languageOf(globalThis.VezERIR18a?.lang ?? storedLanguage());
  const texts = STARTUP_TEXTS[language];
  let failed = false;

  title.textContent = texts.loading;
  status.textContent = texts.checking;
  retry.textContent = texts.retry;
  retry.addEventListener('click', () => location.reload());
  const slowNotice = setTimeout(() => {
    if (!splash.hidden) offerRetry(texts.slow);
  }, SLOW_AFTER);

  function offerRetry(message: string): void {
    status.textContent = message;
    retry.hidden = false;
    environment.textContent = environmentLine(navigator.userAgent);
    environment.hidden = !environment.textContent;
  }

  // What failed stays readable: the page behind may work only in part.
  function finish(): void {
    clearTimeout(slowNotice);
    if (failed) return;
    splash!.hidden = true;
    splash!.setAttribute('aria-busy', 'false');
  }

  function fail(message: string): void {
    if (splash!.hidden) return;
    failed = true;
    clearTimeout(slowNotice);
    splash!.setAttribute('aria-busy', 'false');
    offerRetry(texts.failed);
    detail.textContent = message;
    detail.hidden = !message;
  }

  function stage(name: string): void {
    const message = STAGE_TEXTS[name]?.[language];
    if (!message || failed || splash!.hidden) return;
    const line = retry.hidden ? status : detail;
    line.textContent = message;
    line.hidden = false;
  }

  // Scripts and pictures that fail to load don't bubble, so this listens on the way down.
  addEventListener('error', event => reportError(event, fail), true);
  addEventListener('unhandledrejection', event =>
    fail((event.reason as Error | undefined)?.message || 'Interface startup failed. Please try again.'),
  );
  return { finish, fail, stage };
}

function storedLanguage(): string | null {
  try {
    return localStorage.getItem('zavpos_language');
  } catch {
    return null;
  }
}

/** A picture that doesn't load is no reason to stop; a script is. */
function reportError(event: ErrorEvent, fail: (message: string) => void): void {
  const failed = event.target as HTMLElement | Window | null;
  if (failed && 'tagName' in failed && failed.tagName === 'SCRIPT')
    fail(`Could not load ${fileName((failed as HTMLScriptElement).src)}`);
  else if (event.message) fail(event.message + (event.filename ? ` (${fileName(event.filename)})` : ''));
}

function fileName(address: string): string {
  return address
    .replace(/[?#].*/, '')
    .split('/')
    .pop()!;
}

/** Which app and web view this is, for whoever helps. */
export function environmentLine(userAgent: string): string {
  const found = (pattern: RegExp, name: string) => {
    const version = pattern.exec(userAgent)?.[1];
    return version && `${name} ${version}`;
  };
  return [
    found(/(?:KuvoPOSBridge|NalvoPOSBridge)\/(\S+)/, 'Kuvo POS'),
    found(/Android ([\d.]+)/, 'Android'),
    found(/(?:Chrome|Chromium)\/([\d.]+)/, 'WebView'),
  ]
    .filter(Boolean)
    .join(' · ');
}
