import type { Boot } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { sameId } from '../../shared/row-by-id';
import { signedOutOnPurpose } from '../../shell/account/remembered-user';
import { androidPosHost } from '../../shell/android-host';
import { api, type RequestOptions } from '../../shell/request/request';
import { state } from '../../shell/state';
import { offlineClone, saveDeviceSession } from '../copy/saved-outlet-copy';
import { localFirstEnabled } from '../device-support';
import { paintOfflineStatus } from '../status/offline-status-markup';

const GIVE_UP_AFTER_MS = 6000;

/** Renews the session in the background, so that saved work can go on; false when somebody has to sign in. */
export function recoverOfflineSyncSession(): Promise<boolean> {
  const { offlineMode } = state;
  const scope = sessionScope();
  if (!scope) return Promise.resolve(false);
  if (offlineMode.sessionRecovery?.scope === scope) return offlineMode.sessionRecovery.pending;
  const isCurrent = () => sessionScope() === scope;
  const recovery = { scope, pending: renew(isCurrent) };
  offlineMode.sessionRecovery = recovery;
  void recovery.pending.then(() => {
    if (offlineMode.sessionRecovery === recovery) offlineMode.sessionRecovery = null;
  });
  return recovery.pending;
}

/** Who works where; nothing while nobody may. */
function sessionScope(): string | undefined {
  const userId = state.boot?.user?.id;
  if (!androidPosHost() || signedOutOnPurpose() || !userId || !state.storeId) return undefined;
  return [userId, state.storeId, companyOf(state.boot!)].join(':');
}

function companyOf({ company, user }: Boot): number {
  return Number(company?.id || user.company_id || 0);
}

async function renew(isCurrent: () => boolean): Promise<boolean> {
  const company = companyOf(state.boot!);
  try {
    const options = { offlineReplay: true, backgroundRead: true, timeoutMs: GIVE_UP_AFTER_MS };
    const boot = await api<ReplyTo<'GET /api/bootstrap'>>('/api/bootstrap', options);
    if (!isCurrent() || !continuesSession(boot) || (company && companyOf(boot) !== company)) return false;
    state.boot = boot;
    noteSession(false);
    await saveSession(boot);
    return isCurrent();
  } catch (failure) {
    if (isCurrent() && (failure as { status?: number }).status === 401) noteSession(true);
    return false;
  }
}

/** Whether somebody has to sign in again; the register's status says so as long as it is true. */
export function noteSession(ended: boolean): void {
  if (!!state.offlineMode.sessionEnded === ended) return;
  state.offlineMode.sessionEnded = ended;
  paintOfflineStatus();
}

/** A register that works from the device never shows what a refused read would lead to: it asks once whether that is final. */
export function heedEndedSession(): void {
  const { active, sessionEnded } = state.offlineMode;
  if (!sessionEnded && (active || localFirstEnabled())) void recoverOfflineSyncSession();
}

/** Whether a new session record lets the same person go on in this outlet. */
export function continuesSession(boot: Boot | null | undefined): boot is Boot {
  return (
    sameId(boot?.user?.id, state.boot?.user.id) &&
    boot!.session?.offline_allowed !== false &&
    boot!.stores?.some(({ id }) => sameId(id, state.storeId))
  );
}

/** The next start goes on with what this person may do now. */
export async function saveSession(boot: Boot): Promise<void> {
  const { snapshot } = state.offlineMode;
  if (!snapshot?.posData) return;
  snapshot.boot = offlineClone(boot);
  try {
    await saveDeviceSession(snapshot);
  } catch {
    // The session before still opens the register at the next start.
  }
}

/** `api`, but the first request that needs a new session gets one and is sent again. */
export function withSessionRecovery(isCurrent: () => boolean): typeof api {
  let recovered = false;
  return async <Reply>(url: string, options?: RequestOptions): Promise<Reply> => {
    try {
      return await api<Reply>(url, options);
    } catch (failure) {
      if ((failure as { status?: number }).status !== 401 || recovered) throw failure;
      recovered = true;
      if (!(await recoverOfflineSyncSession()) || !isCurrent()) throw failure;
      return api<Reply>(url, options);
    }
  };
}
