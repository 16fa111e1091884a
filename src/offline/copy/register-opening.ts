import { showPosLock } from '../../shell/lock/pos-lock';
import { posLockRequired } from '../../shell/lock/pos-lock-record';
import { showApp } from '../../shell/navigation/app-shell';
import { route } from '../../shell/navigation/router';
import { registerCatalog } from '../../subsystems';
import { checkForSavedOrderSync } from '../replay/saved-work-check';

/** Ends a start without the service. */
export async function finishOfflineBootstrap(): Promise<void> {
  await openRegister(() => registerCatalog.afterPosPaint(() => void checkForSavedOrderSync()));
}

/** Shows the application on the register, behind its lock when there is one; `opened` runs once it is drawn. */
export async function openRegister(opened: () => void): Promise<void> {
  const open = async () => {
    history.replaceState(history.state, '', `${location.pathname}${location.search}#pos`);
    await route();
    opened();
  };
  showApp();
  if (posLockRequired()) showPosLock(open);
  else await open();
}
