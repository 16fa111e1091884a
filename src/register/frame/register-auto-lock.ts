import { every } from '../../shared/page/every';
import { $ } from '../../shell/dom';
import { lockPos } from '../../shell/lock/pos-lock';
import { page, state } from '../../shell/state';

const CHECK_EVERY_MS = 10_000;
const IDLE_MS = 300_000;
const TOUCHED = 'kuvo.register-touched';

/** Locks the register when nobody has touched it for a while, where the outlet wants that. */
export function watchRegisterActivity(): void {
  page.registerLastActivity = Date.now();
  const touched = () => {
    page.registerLastActivity = Date.now();
  };
  for (const input of ['pointerdown', 'keydown', 'input']) document.addEventListener(input, touched, { passive: true });
  every(CHECK_EVERY_MS, null, lockWhenIdle);
  // While the device slept no timer ran: it must not wake up open.
  document.addEventListener('visibilitychange', lockWhenIdle);
}

function lockWhenIdle(): void {
  const touched = lastTouch();
  if (!state.boot || state.route !== 'pos' || !state.cashierProfile?.behavior.auto_lock) return;
  if (Date.now() - touched < IDLE_MS || $('#pos-lock-screen')) return;
  lockPos();
  // Without a PIN the register stays open; the notice comes back only after the next idle while.
  page.registerLastActivity = Date.now();
}

/** In any tab of this browser: one that was forgotten must not lock the one in use. */
function lastTouch(): number {
  const here = page.registerLastActivity;
  try {
    const elsewhere = Number(localStorage.getItem(TOUCHED));
    if (elsewhere > here && elsewhere <= Date.now()) return elsewhere;
    if (elsewhere !== here) localStorage.setItem(TOUCHED, String(here));
  } catch {
    // Without the others' word, this tab goes by its own.
  }
  return here;
}
