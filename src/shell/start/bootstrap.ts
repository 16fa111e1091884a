import type { User, WorkMode } from '../../shared/records';
import { offline, ticket } from '../../subsystems';
import { posEntryAllowed } from '../account/account-checks';
import { openOutletSelector } from '../account/outlet-choice';
import { leaveAddress, rememberedUser, rememberUser } from '../account/remembered-user';
import { sendAwayOtherEmployee } from '../account/session-renewal';
import { androidPosHost } from '../android-host';
import { showPosLock } from '../lock/pos-lock';
import { posLockRequired, removePosLock } from '../lock/pos-lock-record';
import { showApp } from '../navigation/app-shell';
import { can } from '../permissions';
import { api } from '../request/request';
import { beginCacheGeneration } from '../request/request-cache';
import { page, state } from '../state';
import { readDevice, reopenOnDevice } from './device-start';
import { openFirstScreen } from './first-screen';
import { isUnsignedRegister, readSession } from './session-read';
import { type Start, showStartFailure } from './start-failure';

/**
 * Turns a loaded page into a working session, or shows why there is none. After a sign-in the person
 * chooses as whom to go on, and nothing that the device saved takes the place of the service.
 */
export async function bootstrap(chooseContext = false): Promise<void> {
  const start: Start = { chooseContext, unsignedRegister: false };
  await guard(start, () => startSession(start));
}

async function guard(start: Start, step: () => Promise<void>): Promise<void> {
  try {
    await step();
  } catch (failure) {
    await showStartFailure(failure, start);
  }
}

async function startSession(start: Start): Promise<void> {
  if (await openDownload()) return;
  const status = await readDevice();
  if (status && !start.chooseContext && (await reopenOnDevice(status))) return;

  const bindingBefore = offline.offlineSnapshotBinding();
  globalThis.KuvoAppStartup?.stage('server');
  start.unsignedRegister = !start.chooseContext && isUnsignedRegister(status);
  const boot = await readSession(status);
  start.unsignedRegister = false;
  if (await sendAwayOtherEmployee(boot.user.id)) return;
  // Who has just signed in needs no PIN. Whoever is sent away opens nobody's lock.
  if (start.chooseContext) removePosLock({ clearRecord: true });
  state.boot = boot;
  if (state.offlineMode.active) {
    await offline.finishOfflineBootstrap();
    return;
  }

  // Whose session has only ended goes on where they were; somebody else doesn't.
  const remembered = rememberedUser();
  const goesOn = remembered === String(boot.user.id);
  // Who has signed out in another tab is remembered by this page alone.
  const before = remembered ?? page.lastUserId;
  if (start.chooseContext && before && String(before) !== String(boot.user.id)) leaveAddress();
  rememberUser(boot.user.id);
  globalThis.KuvoAppStartup?.stage('offline');
  await offline.reportOfflineSessionState(false);
  const mode = workModeOf(boot.user);
  const board = BOARDS[mode];
  if (board) {
    location.assign(board);
    return;
  }

  // The outlet and the ticket of whoever worked here before are not this person's.
  if (page.lastUserId !== boot.user.id) {
    state.storeId = null;
    ticket.beginTicket(undefined, false);
  }
  showApp();
  if (!offline.offlineBindingsMatch(bindingBefore)) {
    offline.resetOfflineContext();
    beginCacheGeneration();
  }
  const goOn = () => chooseOutlet(() => openFirstScreen(start.chooseContext && !goesOn, mode));
  if (posEntryAllowed() && posLockRequired()) showPosLock(() => guard(start, goOn));
  else await goOn();
}

async function chooseOutlet(goOn: () => Promise<void>): Promise<void> {
  const { session, stores } = state.boot!;
  if (session.requires_outlet_selection && stores.length > 1) openOutletSelector(goOn);
  else await goOn();
}

/** Pages of their own for staff who don't sell. */
const BOARDS: Partial<Record<WorkMode, string>> = { kitchen: '/kitchen.html', delivery: '/delivery.html' };

/** Only staff are held to one way of working. By their role, the register is for those who have no dashboard. */
function workModeOf({ role, work_mode = 'cashier' }: User): WorkMode {
  if (role !== 'staff') return 'auto';
  return work_mode === 'auto' && can('pos') && !can('dashboard') ? 'cashier' : work_mode;
}

const APP_KINDS = ['pos', 'pos-legacy'];

/** Leads somebody who came for the Android app, and is signed in, to its download; true when it did. */
async function openDownload(): Promise<boolean> {
  if (androidPosHost() || location.pathname !== '/login') return false;
  const kind = new URLSearchParams(location.search).get('download') ?? '';
  if (!APP_KINDS.includes(kind)) return false;
  await api('/mobile-apk/download-session', { timeoutMs: 12_000 });
  location.replace(`/?download=${kind}`);
  return true;
}
