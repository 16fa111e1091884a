/*
 * Settles an entry of the device's queues for good and clears what it had put on the screen. Both
 * kinds of entry end in `setSettled` with a projection of null values, which `forget` then lays
 * over the data in memory. A change is followed by a fresh look at its bill; an order takes the
 * queued changes of its bills along.
 */
import { billIdIn } from '../../shared/bills';
import { applyLocalChanges } from '../../shared/local-changes';
import type { LocalChange, StoredMutation } from '../../shared/records';
import { rememberBill, serviceBillId } from '../../shell/known-bills';
import { api } from '../../shell/request/request';
import { beginCacheGeneration } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { orders } from '../../subsystems';
import { keepInCopy } from '../copy/lagging-copy';
import { offlineQueuedMutations, setSettled } from '../device-queues';
import { localFirstEnabled } from '../device-support';
import { provisionLocalRegister } from '../local-register/provisioning';
import { offlineData } from '../offline-data';
import { billsOfOrder, type Entry } from '../saved-entries';
import { readBill } from './change-life';
import { goOnWithout } from './stuck-work';

/** Takes work off the device for good. The register then shows what it was about as the service has it. */
export async function giveUp(entry: Entry): Promise<void> {
  goOnWithout(entry);
  if (entry.kind === 'mutation') {
    const projection = madeHere(entry.change);
    await setSettled('mutation', entry.id, { projection });
    await forget(projection);
    await showAsServed(entry.change);
    return;
  }
  // The order is settled last: if this stops halfway, it has not been settled yet and still leads
  // to its bills.
  const changes = await offlineQueuedMutations();
  const ids = billsOfOrder(entry.order, changes);
  for (const change of changes) if (ids.includes(billIdOf(change))) await setSettled('mutation', change.mutationId);
  const projection = ids.map(id => ({ section: 'data.orders' as const, key: String(id), value: null }));
  await setSettled('order', entry.id, { projection });
  await forget(projection);
}

/** Records that only this change has made. */
function madeHere({ projection = [] }: StoredMutation): LocalChange[] {
  // A negative key with a value was made on the device: "-5" is cleared, "7" stays. Bills are left
  // out, as giving up one change must not remove the whole bill.
  const isNew = ({ section, key, value }: LocalChange) => section !== 'data.orders' && Number(key) < 0 && !!value;
  return projection.filter(isNew).map(({ section, key }) => ({ section, key, value: null }));
}

async function forget(projection: LocalChange[]): Promise<void> {
  const data = offlineData();
  if (data && projection.length) applyLocalChanges(data, projection);
  beginCacheGeneration();
  if (projection.length && !localFirstEnabled()) await keepInCopy();
}

/** The kitchen tells of bills under an address of its own. */
function billIdOf({ request }: StoredMutation): number {
  // So "/api/kitchen/orders/7" is looked up as "/api/orders/7".
  return billIdIn(request.path.replace('/kitchen/', '/'));
}

async function showAsServed(change: StoredMutation): Promise<void> {
  const named = billIdOf(change);
  const id = serviceBillId({ id: named });
  const onDatabase = localFirstEnabled();
  // A named bill without a service id takes neither branch. Only a change that names no bill has
  // the register provisioned again, and nobody waits for that.
  if (id && onDatabase) orders.storePushedOrder(id);
  else if (onDatabase && !named) void provisionLocalRegister(null, { manual: true });
  // A read that fails here rejects `giveUp`, though the entry is settled by then.
  if (!id || onDatabase || !state.offlineMode.active) return;
  rememberBill(await readBill(api, id));
  await keepInCopy();
}
