import { applyLocalChanges } from '../../shared/local-changes';
import type { Order } from '../../shared/records';
import { noteOwner } from '../../shell/late-replies';
import type { LitePresenceStatus } from '../../shell/page-fields';
import { noteSilentFailure } from '../../shell/silent-failures';
import { page, state } from '../../shell/state';
import { orders } from '../../subsystems';
import { localFirstEnabled } from '../device-support';
import { authorizeLocalLan } from '../local-register/lan-grant';
import { reloadLocalWorkingOrders } from '../local-register/reload-orders';
import { offlineData, offlineFindOrder } from '../offline-data';
import { rememberLegacyOrderMappings } from '../replay/saved-order-delivery';
import { presenceBinding, zazavevoLog, zazavevoRequired } from './lite-presence';
import type { PresenceOptions } from './presence-check';
import { runCheck } from './run-check';

const FRESH_MS = 10_000;
const PATIENCE_MS = 3000;

/** Asks the device whether its main register answers on the local network, and takes over what changed there. */
export async function checkMainRegister(options: PresenceOptions): Promise<LitePresenceStatus | undefined> {
  if (!zazavevoRequired()) return { required: false, ready: true };
  const { status, binding, checkedAt, pending } = page.zazavevoPresence;
  const isFresh = !options.force && binding === presenceBinding() && Date.now() - checkedAt < FRESH_MS;
  if (options.reuseVerifiedConnection && isFresh && status?.ready && status.mainReachable) return status;
  if (pending) return pending;
  if (isFresh) return status ?? undefined;
  return runCheck(check, ({ message }) => {
    note({ required: true, ready: false });
    zazavevoLog(message);
  });
}

function note(status: LitePresenceStatus): void {
  Object.assign(page.zazavevoPresence, { status, binding: presenceBinding(), checkedAt: Date.now() });
}

async function check(isCurrent: () => boolean): Promise<LitePresenceStatus | undefined> {
  await authorizeLocalLan();
  const answer = await globalThis.POSBridge!.localPosData({ action: 'lan-ready' });
  if (!isCurrent()) return undefined;
  note(answer);
  page.zazavevoPresence.serverReached = false;
  // Orders from elsewhere come through the main register while it is there, else from the service.
  const listens = page.orderPushConnection.status !== 'stopped';
  if (listens === (answer.mainReachable === true) && localFirstEnabled()) orders.connectOrderPush();
  if (answer.mainReachable) followMainRegister(answer, isCurrent);
  return answer;
}

/** Nothing here may be waited for: each request waits for the check that this belongs to. */
function followMainRegister({ ready, hostDeviceId }: LitePresenceStatus, isCurrent: () => boolean): void {
  const { offlineMode } = state;
  if (offlineMode.status?.lanPending) retryHandOver().catch(noteSilentFailure);
  const main = state.posPeers?.peers?.find(({ deviceId }) => deviceId === hostDeviceId);
  const { notice, revision } = main?.state?.localLan?.claim ?? {};
  if (notice && notice !== offlineMode.lanNotice) {
    offlineMode.lanNotice = notice;
    void orders.catchUpQrOrders();
  }
  if (ready && localFirstEnabled() && revision !== offlineMode.lanSeenRevision && !offlineMode.pullingLan)
    pull(isCurrent).catch(noteSilentFailure);
}

async function retryHandOver(): Promise<void> {
  await globalThis.POSBridge!.localPosData({ action: 'lan-retry' });
  await reloadLocalWorkingOrders();
}

/**
 * A bill as the main register has it now, if there is one that answers. The regular checks tell of changes there only seconds
 * later. Never fails.
 */
export async function readBillOfMain(id: number): Promise<Order | undefined> {
  if (!localFirstEnabled() || !zazavevoRequired() || !page.zazavevoPresence.status?.mainReachable) return undefined;
  const isCurrent = noteOwner();
  const patience = new Promise<undefined>(done => setTimeout(done, PATIENCE_MS));
  const read = async () => {
    await pull(isCurrent);
    return globalThis.POSBridge!.localPosData({ action: 'order', id: String(id) });
  };
  const reply = await Promise.race([read().catch(noteSilentFailure), patience]);
  const data = offlineData();
  if (!reply?.order || !data || !isCurrent()) return undefined;
  applyLocalChanges(data, [{ section: 'data.orders', key: String(id), value: reply.order }]);
  return offlineFindOrder(id);
}

async function pull(isCurrent: () => boolean): Promise<void> {
  const { offlineMode } = state;
  offlineMode.pullingLan = true;
  try {
    const bridge = globalThis.POSBridge!;
    const { retry, revision, catalogChanged } = await bridge.localPosData({ action: 'lan-pull' });
    const { mappings } = await bridge.localPosData({ action: 'mappings' });
    if (!isCurrent()) return;
    // A bill that the service has by now can be paid here without the main register, too.
    rememberLegacyOrderMappings(mappings);
    if (!retry) offlineMode.lanSeenRevision = revision;
    if (catalogChanged) await reloadLocalWorkingOrders({ catalog: true });
  } finally {
    offlineMode.pullingLan = false;
  }
}
