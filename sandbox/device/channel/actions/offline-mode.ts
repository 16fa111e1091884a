import { deviceRecord } from '../../device-record';
import { networkOn } from '../network';

const deviceId = deviceRecord('device-id', '');

export async function offlineStatus(): Promise<object> {
  await deviceId.change(id => id || `tablet-${crypto.randomUUID()}`);
  return {
    supported: true,
    enabled: false,
    deviceId: await deviceId.read(),
    trustedNow: Date.now(),
    networkAvailable: networkOn(),
    snapshotAvailable: false,
    sessionAvailable: false,
    offlineSessionActive: false,
    pendingOrders: 0,
    pendingMutations: 0,
    pendingOperations: 0,
  };
}

export const offlineMode = { getOfflineModeStatus: offlineStatus };
