import type { DeviceGrant } from '../../../../../src/shared/requests/service/registers';
import { deviceRecord } from '../../../device-record';
import { appFeatures } from '../app';
import { readWork } from '../register-work';

type Grant = DeviceGrant & {
  /** For a role that needs a cashier nearby: the tablet sees to it that one is. */
  lan_proof?: string;
};

/** The service's word for this device, and what an admin made of it. */
export const grant = deviceRecord<Grant | null>('lan-grant', null);
/** The last customer's order that the main register told of. */
export const lanNotice = deviceRecord('lan-notice', '');

/** An admin made it one, or whoever is signed in may only work beside a cashier. */
export async function isLite(): Promise<boolean> {
  const { mode, lan_proof } = (await grant.read()) ?? {};
  return mode === 'lite' || !!lan_proof;
}

/** What a main register shows the others: they come for its changes when the number is another. */
export async function localLanClaim(): Promise<{ revision: number; notice: string } | undefined> {
  const { linksRegisters, ownDatabase } = await appFeatures.read();
  if (!linksRegisters || !ownDatabase || (await isLite())) return undefined;
  return { revision: await readWork(async ({ state }) => state.watermark), notice: await lanNotice.read() };
}
