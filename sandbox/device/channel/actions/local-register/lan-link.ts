import type { LocalPosActions } from '../../../../../src/bridge/bridge-records';
import { deviceRecord } from '../../../device-record';
import { DeviceFault } from '../../device-fault';
import { deviceId } from '../offline-mode';
import { readWork } from '../register-work';
import { findEntry } from '../work-queue';

type Asked<Action extends keyof LocalPosActions> = LocalPosActions[Action][0];

interface Grant {
  user_id?: number;
  store_id?: number;
  expires?: number;
  mode?: 'main' | 'lite';
}

const grant = deviceRecord<Grant | null>('lan-grant', null);

/** An admin made this tablet one that works beside the main register. */
export async function isLite(): Promise<boolean> {
  return (await grant.read())?.mode === 'lite';
}

const NO_MAIN = 'No main register answers on this network.';

function noMainRegister(): never {
  throw new DeviceFault('LOCAL_LAN_NO_MAIN', NO_MAIN);
}

/** The link between the registers of an outlet. This tablet is a main register and knows of no other. */
export const lanLink = {
  'lan-identity': async () => ({ publicKey: `sandbox-${await deviceId()}` }),
  async 'lan-authorize'({ authorization }: Asked<'lan-authorize'>) {
    // A renewal says nothing of the mode.
    await grant.change(before => ({ ...(before?.mode && { mode: before.mode }), ...(authorization as Grant) }));
    return {};
  },
  async 'lan-authorization'() {
    const { user_id, store_id, expires } = (await grant.read()) ?? {};
    return { userId: user_id, storeId: store_id, expires };
  },
  /** A main register sends its entries itself, as they are. */
  async 'lan-forward'({ kind, id }: Asked<'lan-forward'>) {
    const request = await readWork(async work =>
      kind === 'order' ? (await findEntry(work, kind, id))?.payload : (await findEntry(work, kind, id))?.request,
    );
    if (!request) throw new DeviceFault('OFFLINE_ENTRY_MISSING', 'This entry is no longer on the device.');
    return { request };
  },
  'lan-ready': () => ({ ready: false, mainReachable: false, reason: NO_MAIN }),
  'lan-retry': () => ({}),
  'lan-notice': () => ({}),
  'lan-prepare': noMainRegister,
  'lan-pull': noMainRegister,
  'lan-proxy': noMainRegister,
};
