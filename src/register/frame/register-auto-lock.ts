import { every } from '../../shared/page/every';
import { lockPos } from '../../shell/lock/pos-lock';
import { posLockRequired } from '../../shell/lock/pos-lock-record';
import { page, state } from '../../shell/state';

const CHECK_EVERY_MS = 10_000;
const IDLE_MS = 300_000;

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
  if (!state.boot || state.route !== 'pos' || !state.cashierProfile?.behavior.auto_lock) return;
  if (Date.now() - page.registerLastActivity < IDLE_MS || posLockRequired()) return;
  lockPos();
  // Without a PIN the register stays open; the notice comes back only after the next idle while.
  page.registerLastActivity = Date.now();
}
