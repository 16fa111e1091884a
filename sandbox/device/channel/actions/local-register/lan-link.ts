/*
 * Answers the page's operations for the link between registers: the device's grant, its readiness
 * to sell, and the copy and news it takes from the main register. The grant is the shared state.
 * What lan-authorize stores there decides in lan-ready whether a missing main register stops the
 * sale, and gives lan-proxy its proof.
 */
import type { LocalPosActions } from '../../../../../src/bridge/bridge-records';
import { syncOperation } from '../../../../../src/offline/database/sync-operation';
import { DeviceFault } from '../../device-fault';
import { mainRegister } from '../nearby-registers';
import { deviceId } from '../offline-mode';
import { readWork } from '../register-work';
import { findEntry } from '../work-queue';
import { requireMain } from './lan-letters';
import { takeCopy, takeNewsOfMain } from './lan-lite';
import { grant, lanNotice } from './lan-role';
import { committedCopy } from './saved-copy';

type Asked<Action extends keyof LocalPosActions> = LocalPosActions[Action][0];

/** The link between the registers of an outlet. */
export const lanLink = {
  'lan-identity': async () => ({ publicKey: `sandbox-${await deviceId()}` }),
  // Only the mode is carried over from the former grant. A former lan_proof is gone unless the new
  // authorization brings one.
  async 'lan-authorize'({ authorization }: Asked<'lan-authorize'>) {
    // A renewal says nothing of the mode.
    await grant.change(before => ({ ...(before?.mode && { mode: before.mode }), ...authorization }));
    return {};
  },
  async 'lan-authorization'() {
    const { user_id, store_id, expires } = (await grant.read()) ?? {};
    return { userId: user_id, storeId: store_id, expires };
  },
  /** As the service takes it. */
  async 'lan-forward'({ kind, id }: Asked<'lan-forward'>) {
    // An order goes out with its payload as it was queued. A change is first put through
    // syncOperation with the id mappings of this moment.
    const request = await readWork(async work => {
      if (kind === 'order') return (await findEntry(work, kind, id))?.payload;
      const entry = await findEntry(work, kind, id);
      return entry && syncOperation(entry, work.state.mappings);
    });
    if (!request) throw new DeviceFault('OFFLINE_ENTRY_MISSING', 'This entry is no longer on the device.');
    return { request };
  },
  /** Once prepared, a lite register sells on without its main register, but not under a role that needs a cashier. */
  async 'lan-ready'() {
    const main = mainRegister();
    const { lan_proof } = (await grant.read()) ?? {};
    // With a main register in reach it is ready at once. Without one, a committed copy is enough,
    // but only when the grant has no lan_proof.
    const ready = !!main || (!lan_proof && !!(await committedCopy()));
    const reason = 'POS utama tidak terjangkau. Data lokal tetap dapat digunakan.';
    return {
      ready,
      mainReachable: !!main,
      hostDeviceId: main?.deviceId,
      ...(!main && { reason }),
      proof: lan_proof ?? 'sandbox',
    };
  },
  'lan-prepare': async ({ boot }: Asked<'lan-prepare'>) => {
    await takeCopy(boot);
    return {};
  },
  'lan-pull': takeNewsOfMain,
  /** Here nothing stays half handed over. */
  'lan-retry': () => ({}),
  async 'lan-notice'({ id }: Asked<'lan-notice'>) {
    // localLanClaim shows this id to the other registers.
    await lanNotice.change(() => id);
    return {};
  },
  async 'lan-proxy'({ request }: Asked<'lan-proxy'>) {
    const { lan_proof } = (await grant.read()) ?? {};
    // The grant's proof comes last, so it replaces one that the request has under the same header
    // name.
    const headers = { ...request.headers, ...(lan_proof && { 'X-ZazaVevo-Local-Proof': lan_proof }) };
    return requireMain('request', { ...request, headers });
  },
};
