import { applyLocalChanges } from '../../shared/local-changes';
import type { LocalChange, StoredMutation } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { rememberBill, serviceBillId } from '../../shell/known-bills';
import { api } from '../../shell/request/request';
import { beginCacheGeneration } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { orders } from '../../subsystems';
import { keepInCopy } from '../copy/lagging-copy';
import { offlineQueuedMutations } from '../device-queues';
import { localFirstEnabled } from '../device-support';
import { provisionLocalRegister } from '../local-register/provisioning';
import type { Entry } from '../local-register/sync-entry';
import { offlineData } from '../offline-data';
import { takeStatus } from '../status/offline-status';
import { readBill } from './change-life';

/** Takes refused work off the device for good. The register then shows what it was about as the service has it. */
export async function giveUp(entry: Entry): Promise<void> {
  const bridge = globalThis.POSBridge!;
  if (entry.kind === 'mutation') {
    const projection = madeHere(entry.change);
    takeStatus((await bridge.resolveOfflineMutation(entry.id, { projection })).status);
    await forget(projection);
    await showAsServed(entry.change);
    return;
  }
  const { id } = entry.order.localOrder;
  for (const { mutationId, request } of await offlineQueuedMutations())
    if (/^\/api\/(kitchen\/)?orders\//.test(request.path) && sameId(/-?\d+/.exec(request.path)?.[0], id))
      await bridge.resolveOfflineMutation(mutationId);
  const projection = [{ section: 'data.orders', key: String(id), value: null }];
  takeStatus((await bridge.resolveOfflineOrder(entry.id, { projection })).status);
  await forget(projection);
}

/** Records that only this change has made. */
function madeHere({ projection = [] }: StoredMutation): LocalChange[] {
  const isNew = ({ section, key, value }: LocalChange) => section !== 'data.orders' && Number(key) < 0 && !!value;
  return projection.filter(isNew).map(({ section, key }) => ({ section, key, value: null }));
}

async function forget(projection: LocalChange[]): Promise<void> {
  const data = offlineData();
  if (data && projection.length) applyLocalChanges(data, projection);
  beginCacheGeneration();
  if (projection.length && !localFirstEnabled()) await keepInCopy();
}

async function showAsServed({ request }: StoredMutation): Promise<void> {
  const [, named] = /^\/api\/(?:kitchen\/)?orders\/(-?\d+)/.exec(request.path) ?? [];
  const id = serviceBillId({ id: Number(named) });
  const onDatabase = localFirstEnabled();
  if (id && onDatabase) orders.storePushedOrder(id);
  else if (onDatabase && !named) void provisionLocalRegister(null, { manual: true });
  if (!id || onDatabase || !state.offlineMode.active) return;
  rememberBill(await readBill(api, id));
  await keepInCopy();
}
