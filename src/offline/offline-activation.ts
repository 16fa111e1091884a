import { showApp } from '../shell/app-shell';
import { toast } from '../shell/notices';
import { showPosLock } from '../shell/pos-lock';
import { posLockRequired } from '../shell/pos-lock-record';
import { route } from '../shell/router';
import { state } from '../shell/state';
import { registerCatalog } from '../subsystems';
import { checkForSavedOrderSync } from './pending';

/** Ends a start without the service: the register opens, behind its lock when there is one. */
export async function finishOfflineBootstrap(): Promise<void> {
  showApp();
  if (posLockRequired()) showPosLock(openRegister);
  else await openRegister();
}

async function openRegister(): Promise<void> {
  history.replaceState(history.state, '', `${location.pathname}${location.search}#pos`);
  await route();
  registerCatalog.afterPosPaint(() => void checkForSavedOrderSync());
}

/** Refuses what only the service can do while the register works without it; true when it was refused. */
export function offlineServerAction(action = 'This action'): boolean {
  if (!state.offlineMode.active) return false;
  toast(`${action} needs a live service. Saved offline operations remain safe on this device.`, 'error');
  return true;
}
