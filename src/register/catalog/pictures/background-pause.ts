import { isInHand } from '../../../shared/page/in-hand';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';

const AFTER_INPUT_MS = 2500;
const SLOW_READ_MS = 1200;
const SLOW_FOR_MS = 30_000;
const RECENT_READS = 30;

/** Page time until which the last touch or key holds background work back. */
let busyUntil = 0;
let watching = false;

/** Whether downloads in the background must wait: the cashier is at work, or the network has enough to do. */
export function posImagePrefetchDeferred(): boolean {
  return isRegisterBusy() || isNetworkPoor() || wasServiceSlow();
}

/** The same where a poor network is no reason to wait. */
export function isRegisterBusy(): boolean {
  watchInput();
  return (
    document.hidden ||
    (state.offlineMode.active && !offline.localFirstEnabled()) ||
    !!state.submittingOrder ||
    !!state.checkoutOpening ||
    performance.now() < busyUntil ||
    isInHand(document.getElementById('app-shell') ?? document.body) ||
    document.querySelector('.modal-backdrop, .pos-checkout-screen, .pos-loading-layout') !== null ||
    navigator.onLine === false
  );
}

function watchInput(): void {
  if (watching) return;
  watching = true;
  const note = () => {
    busyUntil = performance.now() + AFTER_INPUT_MS;
  };
  for (const type of ['pointerdown', 'keydown', 'input'])
    document.addEventListener(type, note, { capture: true, passive: true });
  // A full list takes no more entries, and a register runs all day.
  performance.addEventListener?.('resourcetimingbufferfull', () => performance.clearResourceTimings());
}

/** What some browsers tell of the connection. */
interface NetworkInformation {
  saveData?: boolean;
  effectiveType?: string;
  rtt?: number;
  downlink?: number;
}

function isNetworkPoor(): boolean {
  const { connection } = navigator as { connection?: NetworkInformation };
  if (!connection) return false;
  const { saveData, effectiveType = '', rtt = 0, downlink = 0 } = connection;
  return (
    saveData === true ||
    ['slow-2g', '2g', '3g'].includes(effectiveType) ||
    rtt >= 400 ||
    (downlink > 0 && downlink < 1.5)
  );
}

function wasServiceSlow(): boolean {
  try {
    const now = performance.now();
    const reads = performance.getEntriesByType('resource').slice(-RECENT_READS) as PerformanceResourceTiming[];
    return reads.some(({ initiatorType, name, responseEnd, duration }) => {
      const age = now - responseEnd;
      const isRead = ['fetch', 'xmlhttprequest'].includes(initiatorType) && name.includes('/api/') && !isStream(name);
      return isRead && age >= 0 && age < SLOW_FOR_MS && duration >= SLOW_READ_MS;
    });
  } catch {
    return false;
  }
}

/** Streams stay open as long as they can. */
function isStream(url: string): boolean {
  return url.includes('/order-events') || url.includes('/order-stream') || /\/events(\?|$)/.test(url);
}
