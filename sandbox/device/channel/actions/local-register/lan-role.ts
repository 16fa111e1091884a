import type { DeviceGrant } from '../../../../../src/shared/requests/service/registers';
import { deviceRecord } from '../../../device-record';
import { appFeatures } from '../app';
import { readWork } from '../register-work';

/** The service's word for this device, and what an admin made of it. */
export const grant = deviceRecord<DeviceGrant | null>('lan-grant', null);
/** The last customer's order that the main register told of. */
export const lanNotice = deviceRecord('lan-notice', '');

export async function isLite(): Promise<boolean> {
  return (await grant.read())?.mode === 'lite';
}

/** What a main register shows the others: they come for its changes when the number is another. */
export async function localLanClaim(): Promise<{ revision: number; notice: string } | undefined> {
  const { linksRegisters, ownDatabase } = await appFeatures.read();
  if (!linksRegisters || !ownDatabase || (await isLite())) return undefined;
  return { revision: await readWork(async ({ state }) => state.watermark), notice: await lanNotice.read() };
}
