/*
 * Puts someone who has just signed in back to work on the register database that the device
 * already holds. The checks on the session come first, then the device's status, then the saved
 * copy, so a refusal changes neither of the two. After them the database is bound to the new
 * session and the copy saved with it, before the register is entered. Catching up waits until the
 * register is painted, and its failure is noted without undoing the entry.
 */
import { androidPosHost } from '../../shell/android-host';
import { noteSilentFailure } from '../../shell/silent-failures';
import { page, state } from '../../shell/state';
import { registerCatalog } from '../../subsystems';
import { localFirstSupported, nativeLanSupported } from '../device-support';
import { zazavevoRequired } from '../lite/lite-presence';
import { refreshZazaVevoPresence } from '../lite/presence-check';
import { catchUpLocalRegister } from '../local-register/catch-up';
import { enterLocalRegister } from '../local-register/register-entry';
import { reloadLocalWorkingOrders } from '../local-register/reload-orders';
import { refreshOfflineModeStatus } from '../status/offline-status';
import { readDeviceSnapshot, saveDeviceSession } from './saved-outlet-copy';
import { belongsHere } from './snapshot-document';

/** After a sign-in, goes on with the device's own register database; false when it has none for this person. */
export async function reuseLocalRegister(): Promise<boolean> {
  const { boot, storeId } = state;
  if (!androidPosHost() || !boot || !storeId || boot.session.offline_allowed === false) return false;
  const status = await refreshOfflineModeStatus(true);
  if (!localFirstSupported() || !status.snapshotAvailable) return false;
  const { snapshot } = await readDeviceSnapshot();
  // A missing localDeltas becomes NaN and refuses as well, so a device that doesn't report it goes
  // without reuse.
  if (snapshot?.localPricingProtocol !== 1 || !belongsHere(snapshot) || Number(status.localDeltas) !== 1) return false;

  // A failure here or in saving the session rejects to the caller; it isn't turned into false.
  await globalThis.POSBridge!.localPosData({ action: 'rebind-session', boot });
  snapshot.boot = boot;
  await saveDeviceSession(snapshot);
  if (!(await enterLocalRegister(snapshot))) return false;
  registerCatalog.afterPosPaint(() => {
    catchUp().catch(noteSilentFailure);
  });
  return true;
}

/** A lite register follows its main register, every other one the service. */
async function catchUp(): Promise<void> {
  if (zazavevoRequired() && nativeLanSupported()) {
    await refreshZazaVevoPresence({ force: true });
    // When the main register can't be reached, control falls through to the catch-up that other
    // registers use.
    if (page.zazavevoPresence.status?.mainReachable) {
      await globalThis.POSBridge!.localPosData({ action: 'lan-pull' });
      await reloadLocalWorkingOrders({ catalog: true });
      return;
    }
  }
  await catchUpLocalRegister();
}
