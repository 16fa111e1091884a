import { offline, ticket } from '../../subsystems';
import { toast } from '../dialogs/notices';
import { $ } from '../dom';
import { readPosLock } from '../lock/pos-lock-record';
import { onSignInScreen } from '../navigation/visible-screen';
import { api } from '../request/request';
import { state } from '../state';
import type { AccountChange, AccountRequest } from './account-checks';
import { type AuthTab, showAuth } from './auth-screen';
import { rememberedUser } from './remembered-user';

/*
 * The service can end a session while sales still wait on the register. They get there only once their
 * employee has signed in again, so the steps that lead back pass although work waits. Somebody else is
 * sent away: the sales must not go out in their name.
 */

const WAYS_BACK = ['/auth/forgot-password', '/auth/reset-password', '/auth/change-temporary-password'];

let renewing = false;
let sendingAway = false;

/** The service has ended the session: shows the sign-in screen. The ticket waits, as somebody else may sign in. */
export function signInAgain(tab?: AuthTab): void {
  renewing = true;
  ticket.preservePendingTicketOnPageHide();
  showAuth(tab);
  // Nobody goes on behind a lock whose PIN can't be checked any more.
  const isLocked = !!readPosLock();
  $('#sell-on')?.toggleAttribute('hidden', isLocked);
  tellUnsent(isLocked && !offline.offlinePendingCount() ? '' : offline.waitsForSignIn());
}

/** Whose work waits, and that the register can still be opened without the service. */
function tellUnsent(text: string): void {
  const note = $('#auth-unsent');
  if (!note) return;
  note.hidden = !text;
  $('p', note)!.textContent = text;
}

/** How often the service has asked for a sign-in. */
let refusals = 0;

export function noteSessionEnd(): void {
  refusals += 1;
}

/**
 * Does what the cashier pressed. Where the session turns out to have ended, the sign-in follows at once: by then the
 * ticket is in hand again, and is kept.
 */
export async function orSignIn(press: () => Promise<unknown>): Promise<void> {
  const before = refusals;
  await press();
  const worksWithout = state.offlineMode.active || offline.localFirstEnabled();
  if (refusals > before && state.route === 'pos' && !worksWithout && !onSignInScreen()) signInAgain();
}

export function sessionRenewed(): void {
  // What was saved needn't wait for the pause after the last refusal.
  if (renewing) offline.endSyncPause();
  renewing = false;
  offline.noteSession(false);
  tellUnsent('');
}

/** Whether an account change leads back to the work that waits. */
export function renewsSession(action: AccountChange, { url = '', body }: AccountRequest): boolean {
  if (action === 'logout') return sendingAway;
  if (!renewing) return false;
  if (url === '/auth/select-outlet') return outletIn(body) === waitingOutlet();
  return action === 'login' || WAYS_BACK.includes(url);
}

/** Ends a new session when the work that waits is another employee's; true when it did. */
export async function sendAwayOtherEmployee(userId: number): Promise<boolean> {
  const owner = rememberedUser();
  if (offline.offlinePendingCount() === 0) return false;
  if (!owner || owner === String(userId)) return false;
  sendingAway = true;
  // Without an answer the session stays, and the next start comes by here again.
  await api('/auth/logout', { method: 'POST' }).catch(() => undefined);
  sendingAway = false;
  signInAgain();
  toast('Another employee has to sign in here first.', 'error');
  return true;
}

function waitingOutlet(): number {
  return Number(state.offlineMode.status?.storeId || state.storeId);
}

function outletIn(body: unknown): number {
  return Number((JSON.parse(String(body)) as { store_id?: unknown }).store_id);
}
