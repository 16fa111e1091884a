/*
 * Asks the service whether a cashier near this register can vouch for it, and records the answer
 * in page.zazavevoPresence, from which the order lock and the status screen are worked out.
 * checkCashier decides whether a request is due; startCheck then hands check to runCheck, together
 * with lock for a check that fails. A check keeps to one order: hear the neighbours, send their
 * proofs, store the answer, tell the neighbours. isCurrent is asked after the request and again at
 * the end, so an answer that came too late is dropped.
 */
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import { androidPosHost } from '../../shell/android-host';
import { $ } from '../../shell/dom';
import type { LitePresenceStatus } from '../../shell/page-fields';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { page, state } from '../../shell/state';
import { localFirstEnabled } from '../device-support';
import { checkForSavedOrderSync } from '../replay/saved-work-check';
import { presenceBinding, zazavevoCashierProofs, zazavevoLog, zazavevoRequired } from './lite-presence';
import { paintZazaVevoStatus } from './lite-status-dialog';
import type { PageReport } from './pos-page-report';
import {
  configurePosPeerNetwork,
  disablePosPeerNetwork,
  peerServiceOffered,
  refreshPosPeerStatus,
} from './pos-peer-network';
import type { PresenceOptions } from './presence-check';
import { runCheck } from './run-check';

const FRESH_MS = 8000;
/** Where the service doesn't need to hear of registers so often. */
const FRESH_WHEN_DISABLED_MS = 60_000;
const GIVE_UP_AFTER_MS = 5000;

/** Reports this register to the service, which says whether a cashier of the outlet is near who can take payments. */
export async function checkCashier({ force, visible }: PresenceOptions): Promise<LitePresenceStatus | undefined> {
  const presence = page.zazavevoPresence;
  if (localFirstEnabled() && !zazavevoRequired()) return presence.status ?? undefined;
  if (!state.boot?.user || !state.storeId || !can('pos')) return undefined;
  // A running check is shared, even by a forced call, so two calls at the same moment make one
  // request.
  if (presence.pending) return presence.pending;
  const isOurs = presence.binding === presenceBinding();
  const freshFor = presence.status?.enabled === false ? FRESH_WHEN_DISABLED_MS : FRESH_MS;
  // An answer for another person or outlet is stale at any age. For the same binding, one that is
  // 7000 ms old is handed back and one of 8000 ms is asked for anew.
  if (!force && isOurs && Date.now() - presence.checkedAt < freshFor) return presence.status ?? undefined;
  const isLive = visible ?? isInUse();
  // A register out of use reports only to take back what it said under this same binding;
  // otherwise there is nothing to withdraw.
  if (!isLive && !isOurs) return undefined;

  return startCheck(isLive);
}

function isInUse(): boolean {
  const isOpen = state.route === 'pos' || zazavevoRequired();
  return isOpen && document.visibilityState !== 'hidden' && !state.offlineMode.active;
}

function startCheck(isLive: boolean): Promise<LitePresenceStatus | undefined> {
  zazavevoLog('Checking the POS server and nearby cashier availability…');
  paintZazaVevoStatus();
  return runCheck(isCurrent => check(isLive, isCurrent), lock);
}

async function check(isLive: boolean, isCurrent: () => boolean): Promise<LitePresenceStatus | undefined> {
  // The proofs in the report are read from state.posPeers, so the list is brought up to date
  // before the report is built.
  if (androidPosHost() && isLive) await refreshPosPeerStatus(true);
  const status = await reportPresence(isLive);
  if (!isCurrent()) return undefined;
  // checkedAt is the moment of the answer, not of the request: the 8 seconds of freshness and the
  // 30 seconds of vouching both count from here.
  const answer = { serverReached: true, status, binding: presenceBinding(), checkedAt: Date.now() };
  Object.assign(page.zazavevoPresence, answer);
  // zazavevoRequired falls back on this role policy when the device doesn't decide, so a change of
  // role takes effect with the next answer. A missing required counts as false.
  state.boot!.pos_role_policy = { zazavevo_dependency: status.required === true };
  zazavevoLog(
    status.ready
      ? 'Cashier verified. Access is available.'
      : 'No independent cashier has been verified on this outlet’s LAN. Access remains locked.',
  );
  await tellNeighbours(status, isLive);
  // Waiters nearby stay locked until this cashier's saved work has arrived: it doesn't wait while the service answers.
  if (isCurrent() && state.offlineMode.active) void checkForSavedOrderSync({ wake: true });
  // Telling the neighbours takes time too, in which the person or outlet may have changed.
  return isCurrent() ? status : undefined;
}

async function reportPresence(isLive: boolean): Promise<LitePresenceStatus> {
  const report: SentTo<'POST /api/pos/presence'> = {
    store_id: Number(state.storeId),
    visible: isLive,
    cashier_proofs: zazavevoCashierProofs(),
    pos_page: shownPage(),
  };
  const { data } = await api<ReplyTo<'POST /api/pos/presence'>>('/api/pos/presence', {
    method: 'POST',
    body: JSON.stringify(report),
    offlineReplay: true,
    backgroundRead: true,
    timeoutMs: GIVE_UP_AFTER_MS,
  });
  return data;
}

/** The service can do without it. */
function shownPage(): PageReport | undefined {
  // A report that fails must not stop the check. With undefined, JSON.stringify leaves pos_page
  // out of the body.
  try {
    const { route: at, posView, cashierSettingsTab, cashierShiftView, offlineMode } = state;
    return globalThis.KuvoPosPageReport?.capture({
      route: at,
      view: posView,
      settingsTab: cashierSettingsTab,
      shiftView: cashierShiftView,
      visible: document.visibilityState !== 'hidden',
      offline: offlineMode.active,
      locked: !!$('#pos-lock-screen'),
      error: !!$('#retry-current-view'),
      loading: !!$('#main-content[aria-busy="true"], #main-content .pos-loading-layout'),
    });
  } catch {
    return undefined;
  }
}

/** Registers in use show themselves to those nearby, and look for a cashier while they miss one. */
async function tellNeighbours({ required, ready }: LitePresenceStatus, isLive: boolean): Promise<void> {
  if (!peerServiceOffered()) return;
  const misses = required === true && !ready;
  if (isLive) await configurePosPeerNetwork({ requestPermission: false, discover: misses });
  else await disablePosPeerNetwork();
  // Looser than verifiedNeighbours, which also wants authentication and a sign of life within 40
  // seconds. The gap between the two is what the message below explains: somebody is near, but
  // shows no usable proof.
  const isNear = (state.posPeers?.peers ?? []).some(({ sameOutlet, available }) => sameOutlet && available);
  if (misses && isNear && !zazavevoCashierProofs().length)
    zazavevoLog(
      'Nearby POS found, but no valid cashier session proof was received. Check the cashier role and update all POS tablets if needed.',
    );
}

/** Whoever can't be asked vouches for nobody. */
function lock(): void {
  // With no answer to go by, required comes from what is already known. checkedAt 0 makes the next
  // unforced check ask again at once, and ready false blocks orders wherever a cashier is
  // required.
  const status = { required: zazavevoRequired(), ready: false };
  Object.assign(page.zazavevoPresence, { status, checkedAt: 0, serverReached: false });
  zazavevoLog(
    'The check could not be completed. Check Wi-Fi, the POS server connection, and LAN permissions. Access remains locked.',
  );
}
