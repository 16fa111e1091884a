import type { SentTo } from '../../shared/requests/service';
import { devices, offline, ticket } from '../../subsystems';
import { signInAgain } from '../account/session-renewal';
import { signOutWorkAccount } from '../account/sign-out';
import { currentStore } from '../current-outlet';
import { toast } from '../dialogs/notices';
import { $ } from '../dom';
import { onSignInScreen } from '../navigation/visible-screen';
import type { ApiError } from '../request/api-error';
import { api } from '../request/request';
import { noteSilentFailure } from '../silent-failures';
import { page, state } from '../state';
import { tr } from '../texts/language';
import { deviceKnowsPin, noteDevicePin } from './device-pin';
import { PIN_DIGITS } from './pin-pad';
import { LOCK_KEY, OPENED, readPosLock, removePosLock, storePosLock, tellOpened } from './pos-lock-record';
import { coverWithLock, showPinError } from './pos-lock-screen';

/** So long the service may take over a PIN; then the app checks it, if it can. */
const SERVICE_MS = 6000;

/** Locks the register until its employee's PIN opens it again. */
export function lockPos(): void {
  if (onSignInScreen()) return;
  const user = state.boot?.user;
  if (!user?.has_pos_pin) {
    toast(
      'This employee does not have a POS PIN yet. Ask an authorized manager to set one in Backoffice → Employees.',
      'error',
    );
    return;
  }
  if (state.offlineMode.active && !deviceKnowsPin()) {
    toast(tr('This device can’t check your PIN without a network yet. The register stays open.'), 'error');
    return;
  }
  try {
    storePosLock({
      user_public_id: user.public_id,
      name: user.name,
      store_id: state.storeId,
      store_name: currentStore()?.name ?? '',
      locked_at: Date.now(),
    });
  } catch {
    toast('This device could not remember the locked employee.', 'error');
    return;
  }
  cover();
}

/** The tabs of a browser are one register: what locks one of them locks all, and a PIN opens all. */
export function lockWithOtherTabs(): void {
  addEventListener('storage', ({ key, newValue }) => {
    if (key !== LOCK_KEY || onSignInScreen()) return;
    const isLocked = !!$('#pos-lock-screen');
    if (newValue === OPENED && isLocked) void open();
    // Without a PIN, as at a sign-out, the lock goes and opens nothing.
    if (!newValue || isLocked) return;
    if (readPosLock()?.user_public_id === state.boot?.user.public_id) cover();
  });
}

function cover(): void {
  // Whoever comes to a locked register must ask for the leave again.
  ticket.revokePosSettingsApproval();
  if (state.route === 'pos' && state.posView === 'settings') void devices.renderCashierSettings();
  showPosLock();
}

/** What waits for the PIN. */
let goOn: (() => Promise<void>) | undefined;

/** Covers the page until the PIN is right, then goes on; false when this employee locked nothing. */
export function showPosLock(afterUnlock?: () => Promise<void>): boolean {
  const lock = readPosLock();
  const user = state.boot?.user;
  if (!lock || !user || lock.user_public_id !== user.public_id) return false;
  removePosLock();
  goOn = afterUnlock;
  const screen = coverWithLock(lock);
  $('#pos-unlock-form', screen)!.addEventListener('submit', event => {
    event.preventDefault();
    void unlock(screen);
  });
  $('#pos-lock-sign-out', screen)!.addEventListener('click', () => void signOutWorkAccount({ confirmSignOut: false }));
  setTimeout(() => $('#pos-unlock-pin', screen)!.focus(), 0);
  return true;
}

async function unlock(screen: Element): Promise<void> {
  const field = $<HTMLInputElement>('#pos-unlock-pin', screen)!;
  const button = $<HTMLButtonElement>('[type="submit"]', screen)!;
  const pin = field.value;
  if (pin.length !== PIN_DIGITS) {
    showPinError(tr('Enter all four digits.'));
    return;
  }
  button.disabled = true;
  button.textContent = tr('Unlocking…');
  try {
    await checkPin(pin);
  } catch (failure) {
    field.value = '';
    refuse(failure as ApiError);
    field.focus();
    return;
  } finally {
    button.disabled = false;
    button.textContent = tr('Unlock POS');
  }
  tellOpened();
  removePosLock({ clearRecord: true });
  await open();
}

async function open(): Promise<void> {
  removePosLock();
  page.registerLastActivity = Date.now();
  const next = goOn;
  goOn = undefined;
  await next?.();
}

function refuse({ status, code, message }: ApiError): void {
  if (status === 401 && code !== 'INVALID_POS_PIN') {
    signInAgain();
    state.boot = null;
  } else showPinError(message);
}

async function checkPin(pin: string): Promise<void> {
  if (state.offlineMode.active) return checkPinOnDevice(pin);
  try {
    await unlockPosRegister(pin);
  } catch (failure) {
    if (!offline.offlineNetworkFailure(failure) || !(await offline.activateOfflineMode(failure))) throw failure;
    await checkPinOnDevice(pin);
  }
}

async function checkPinOnDevice(pin: string): Promise<void> {
  await globalThis.POSBridge!.verifyOfflinePin({ pin, userId: state.boot!.user.id, storeId: Number(state.storeId) });
  noteDevicePin();
}

/** Checks the PIN with the service; the app learns it too, to check it when the service is away. */
async function unlockPosRegister(pin: string): Promise<void> {
  await api('/auth/unlock-pos', {
    method: 'POST',
    body: JSON.stringify({ pin } satisfies SentTo<'POST /auth/unlock-pos'>),
    timeoutMs: SERVICE_MS,
  });

  const { offlineMode, cashierProfile } = state;
  const { snapshot, status } = offlineMode;
  const worksOffline = offline.offlineBridgeAvailable() && status?.enabled && snapshot;
  if (!worksOffline || cashierProfile?.behavior.offline_mode_allowed !== true) return;
  try {
    const reply = await globalThis.POSBridge!.configureOfflineMode({ enabled: true, snapshot, pin });
    offline.takeStatus(reply.status ?? reply);
    noteDevicePin();
  } catch (failure) {
    noteSilentFailure(failure);
  }
}
