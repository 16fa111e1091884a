import type { CashierProfile } from '../shared/records';
import { androidPosHost } from '../shell/android-host';
import { state } from '../shell/state';

/** The app can tell about offline work. */
export function offlineBridgeAvailable(): boolean {
  return androidPosHost() && !!globalThis.POSBridge?.isAvailable && 'getOfflineModeStatus' in globalThis.POSBridge;
}

/** The device has a register database that the register could work from. */
export function localFirstSupported(): boolean {
  return offersLocalData() && !!globalThis.KuvoLocalPos && Number(state.offlineMode.status?.localDatabase) === 1;
}

/** The outlet and this device let the register work from the database, as far as both are known. */
export function localFirstAllowed(profile: CashierProfile | null | undefined): boolean {
  return profile?.behavior?.offline_mode_allowed === true && state.offlineMode.status?.enabled !== false;
}

/** The register works from the device's database, online too. */
export function localFirstEnabled(): boolean {
  return state.offlineMode.localFirst === true && localFirstSupported();
}

/** The registers of an outlet can serve each other on the local network. */
export function nativeLanSupported(): boolean {
  if (!offersLocalData()) return false;
  return state.nativeLocalLanCap === 1 || Number(state.offlineMode.status?.localLan) === 1;
}

function offersLocalData(): boolean {
  return androidPosHost() && !!globalThis.POSBridge && 'localPosData' in globalThis.POSBridge;
}
