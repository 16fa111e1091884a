import { isRefusal } from '../../shared/requests/refusal';
import { offline, ticket } from '../../subsystems';
import { toast } from '../dialogs/notices';
import { $ } from '../dom';
import { removePosLock } from '../lock/pos-lock-record';
import { showPinError } from '../lock/pos-lock-screen';
import type { ApiError } from '../request/api-error';
import { api } from '../request/request';
import { beginCacheGeneration } from '../request/request-cache';
import { noteSilentFailure } from '../silent-failures';
import { page, state } from '../state';
import { tr } from '../texts/language';
import { requireOnlineAccountChange } from './account-checks';
import { showAuth } from './auth-screen';
import { leaveAddress, rememberSignOut } from './remembered-user';
import { confirmWorkAccountSignOut } from './sign-out-question';
import { finishPrinting } from './unprinted-jobs';

let signingOut = false;

/** Signs out; asks first unless told not to. Also takes the event of the button that it belongs to. */
export async function signOutWorkAccount(options: { confirmSignOut?: boolean } | Event = {}): Promise<void> {
  if (signingOut) return;
  signingOut = true;
  try {
    const { confirmSignOut = true } = options as { confirmSignOut?: boolean };
    if (await maySignOut(confirmSignOut)) await signOut();
  } catch (failure) {
    const { message } = failure as Error;
    if (!showPinError(message)) toast(message, 'error');
  } finally {
    signingOut = false;
  }
}

async function maySignOut(ask: boolean): Promise<boolean> {
  const onlyRefused = await offline.keepsOnlyRefusedOrders();
  if (!onlyRefused) await requireAllDelivered();
  if (ask && !(await confirmWorkAccountSignOut())) return false;
  await finishPrinting();
  if (onlyRefused) {
    // Refused orders stay for their employee, but must not tie the tablet to that person for good.
    void offline.workLive();
    await requireOnlineAccountChange('logout');
  }
  return ticket.saveCurrentTicketDraft();
}

async function requireAllDelivered(): Promise<void> {
  await refuseWhileRefused();
  await requireOnlineAccountChange('logout');
  if (offline.offlinePendingCount() > 0)
    throw new Error(tr('Synchronize all offline operations before signing out of this employee account.'));
}

/** The network is there: only somebody who sees to the refused change can go on. */
async function refuseWhileRefused(): Promise<void> {
  const { refusal, status } = state.offlineMode;
  if (!refusal || !Number(status?.failedMutations) || status?.networkAvailable === false) return;
  if (await offline.keepsOnlyWhatIsAside()) return;
  const { bill, message } = refusal;
  const what = bill ? `${offline.refusedBillText(bill)}: ${message}` : message;
  throw new Error(`${tr('A saved change was refused. See to it before you sign out.')} ${what}`);
}

async function signOut(): Promise<void> {
  await endSession();
  globalThis.NalvoPrint?.configure({});
  ticket.dropPosSettingsApproval();
  await forgetOnDevice();

  if (offline.offlinePendingCount() + offline.refusedCount() > 0)
    toast(tr('Refused orders stay on this POS. Their employee can see to them by signing in here again.'), 'notice');
  // Somebody may have gone on with it while the service ended the session.
  ticket.saveCurrentTicketDraft();
  ticket.beginTicket();
  offline.resetOfflineContext();
  offline.dropServedBills();
  removePosLock({ clearRecord: true });
  state.boot = null;
  leaveAddress();
  beginCacheGeneration();
  $<HTMLFormElement>('#temporary-password-form')?.reset();
  showAuth();
}

async function endSession(): Promise<void> {
  try {
    await api('/auth/logout', { method: 'POST' });
  } catch (failure) {
    // The service has ended it already, unless somebody in between says so.
    if ((failure as ApiError).status !== 401 || !isRefusal(failure)) throw failure;
  }
}

/** The device must not reopen this session by itself, nor go on selling for it. */
async function forgetOnDevice(): Promise<void> {
  const bridge = offline.offlineBridgeAvailable() ? globalThis.POSBridge! : undefined;
  if (!rememberSignOut()) await bridge?.configureOfflineMode({ enabled: false });
  state.apkResumePending = false;
  await page.offlineSnapshotWrites;
  try {
    await bridge?.clearPosSession();
  } catch (failure) {
    noteSilentFailure(failure);
  }
  await offline.disablePosPeerNetwork();
}
