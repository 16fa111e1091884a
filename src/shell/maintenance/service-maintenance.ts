/*
 * Keeps one flag for whether the service is under maintenance and shows a notice while it is set.
 * The flag starts from a copy in localStorage; after that, refused replies and the status request
 * change it through setActive, which updates the copy and the notice together. Each check sets the
 * timer for the next one when it ends, whatever came of it.
 */
import type { ReplyTo } from '../../shared/requests/service';
import { withinTime } from '../../shared/requests/time-limit';
import { startAnew } from '../../shared/screen/leaving';
import { guardInput, MAINTENANCE_MESSAGE, removeNotice, showNotice } from './maintenance-notice';

const VERSION = 'kuvo-service-maintenance/v1';
const STORAGE_KEY = VERSION;
const CODE = 'KUVO_MAINTENANCE';
const CHECK_EVERY_MS = 300_000;
const GIVE_UP_AFTER_MS = 5000;

let active = false;
let nextCheck: ReturnType<typeof setTimeout> | undefined;

export function isActive(): boolean {
  return active;
}

/** Refuses a request before it is sent, as the service itself would. */
export function assertAvailable(): void {
  if (active) throw Object.assign(new Error(MAINTENANCE_MESSAGE), { code: CODE, status: 503 });
}

/** Learns of maintenance from a refused request. */
export function observe(reply: unknown): void {
  const { error } = (reply ?? {}) as { error?: { code?: unknown } | null };
  if (error?.code === CODE) setActive(true);
}

/** Asks the service now, and again later. What isn't a clear answer changes nothing. */
export async function check(): Promise<void> {
  clearTimeout(nextCheck);
  try {
    const answer = await readStatus();
    if (answer !== undefined) {
      // Must be worked out before setActive overwrites the flag. Only the change from active to
      // inactive begins the page anew, not every inactive answer.
      const ended = active && !answer;
      setActive(answer);
      if (ended) startAnew();
    }
  } catch {
    // Unreachable is not under maintenance.
  } finally {
    // Checks can overlap, as when one is asked for while another still waits. Clearing again here
    // leaves a single timer.
    clearTimeout(nextCheck);
    nextCheck = setTimeout(check, CHECK_EVERY_MS);
  }
}

function readStatus(): Promise<boolean | undefined> {
  return withinTime(GIVE_UP_AFTER_MS, async signal => {
    const reply = await fetch('/maintenance/status', { cache: 'no-store', credentials: 'same-origin', signal });
    if (!reply.ok) return undefined;
    const status: Partial<ReplyTo<'GET /maintenance/status'>> | null = await reply.json();
    // Another version, or an active that isn't a boolean, gives undefined: 'no' neither starts nor
    // ends maintenance.
    return status?.version === VERSION && typeof status.active === 'boolean' ? status.active : undefined;
  });
}

function setActive(now: boolean): void {
  active = now;
  try {
    if (now) localStorage.setItem(STORAGE_KEY, '1');
    else localStorage.removeItem(STORAGE_KEY);
  } catch {
    // Without storage the notice follows the service's replies alone.
  }
  if (now) showNotice(check);
  else removeNotice();
}

function wasActive(): boolean {
  try {
    return localStorage.getItem(STORAGE_KEY) === '1';
  } catch {
    return false;
  }
}

export function startServiceMaintenance(): void {
  // Set at once, so that assertAvailable refuses requests even while the document is still loading
  // and no notice is drawn.
  active = wasActive();
  guardInput();
  const begin = () => {
    setActive(active);
    void check();
  };
  if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', begin, { once: true });
  else begin();
}
