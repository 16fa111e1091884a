import { keepFocusedFieldVisible } from './focused-field';

/** The part of the page that isn't hidden by a keyboard, a cut-out or the zoom, in layout pixels. */
export interface VisibleArea {
  top: number;
  left: number;
  width: number;
  height: number;
  /** The height above the page's own keyboard. */
  usableHeight: number;
}

const COMPACT_BELOW = 420;
const SHORT_BELOW = 220;

/** On the Android host, keeps the styles told of what the cashier can see. Elsewhere it does nothing. */
export function followHostViewport(): void {
  const settings = document.querySelector<HTMLMetaElement>('meta[name="viewport"]');
  if (!settings || !isAndroidHost()) return;
  settings.content = 'width=1200, maximum-scale=2.5, user-scalable=yes, viewport-fit=cover';
  document.documentElement.setAttribute('data-pos-bridge-host', 'android');

  let pending = false;
  const fitSoon = () => {
    if (pending) return;
    pending = true;
    requestAnimationFrame(() => {
      pending = false;
      fitPosViewport();
    });
  };
  addEventListener('resize', fitSoon);
  globalThis.visualViewport?.addEventListener('resize', fitSoon);
  globalThis.visualViewport?.addEventListener('scroll', fitSoon);
  for (const trigger of ['focusin', 'focusout', 'DOMContentLoaded']) document.addEventListener(trigger, fitSoon);
  fitSoon();
}

/** It runs before the bridge's script, so it looks for what the app itself leaves in the page. */
function isAndroidHost(): boolean {
  return (
    document.documentElement.getAttribute('data-pos-bridge-host') === 'android' ||
    Boolean(globalThis.__POSNativeBridge) ||
    /\b(Kuvo|Nalvo)POSBridge\//i.test(navigator.userAgent)
  );
}

function fitPosViewport(): void {
  const area = visibleArea();
  if (area.height <= 0) return;
  const root = document.documentElement;
  const pixels = (name: string, value: number) => root.style.setProperty(name, `${value}px`);
  pixels('--pos-auth-viewport-height', area.height);
  pixels('--pos-dialog-viewport-height', area.height);
  pixels('--pos-dialog-viewport-top', area.top);
  if (area.width > 0) {
    pixels('--pos-dialog-viewport-width', area.width);
    pixels('--pos-dialog-viewport-left', area.left);
    // Zoomed in, the register keeps its height and only dialogs follow.
    if (innerWidth - area.width <= 2) pixels('--pos-register-viewport-height', area.height);
  }
  const compact = String(area.usableHeight < COMPACT_BELOW);
  root.setAttribute('data-pos-auth-compact', compact);
  root.setAttribute('data-pos-dialog-compact', compact);
  root.setAttribute('data-pos-dialog-short', String(area.usableHeight < SHORT_BELOW));
  keepFocusedFieldVisible(area);
}

function visibleArea(): VisibleArea {
  const view = globalThis.visualViewport;
  const height = Math.min(innerHeight, view?.height || innerHeight);
  const width = Math.min(innerWidth, view?.width || innerWidth);
  const covered = Number.parseFloat(document.documentElement.style.getPropertyValue('--pos-keyboard-inset')) || 0;
  return {
    top: between(0, view?.offsetTop ?? 0, innerHeight - height),
    left: between(0, view?.offsetLeft ?? 0, innerWidth - width),
    width,
    height,
    usableHeight: Math.max(0, height - covered),
  };
}

function between(least: number, value: number, most: number): number {
  return Math.max(least, Math.min(value, most));
}
