import type { EnqueuedMutation, EnqueuedOrder } from '../../../../../src/bridge/bridge-records';
import type { Boot, QueuedMutation, QueuedOrder } from '../../../../../src/shared/records';
import { deviceRecord } from '../../../device-record';
import { sendEvent } from '../../connected-pages';
import { deviceId } from '../offline-mode';
import { editWork, readWork } from '../register-work';
import { hasUnsentWork, ORDERS, writeChange, writeOrder } from './database';
import { askMain, requireMain } from './lan-letters';
import { isLite } from './lan-role';
import { savedCopy } from './saved-copy';

/** What stood in its copy from the first has the number 0. */
const BEFORE_ALL = -1;
/** The main register's number of the last change that this one took over. */
const taken = deviceRecord('lan-taken', BEFORE_ALL);

/** The main register takes the order of a lite one; nothing when this one has to keep it. */
export async function handOverOrder(queued: QueuedOrder): Promise<EnqueuedOrder | undefined> {
  if (!(await isLite())) return undefined;
  const reply = await askMain('order', queued);
  if (reply?.entry) await editWork(work => writeOrder(work, queued.localOrder));
  return reply;
}

/** The same for a change. What was sold here alone goes to the service from here, and its changes after it. */
export async function handOverChange(queued: QueuedMutation): Promise<EnqueuedMutation | undefined> {
  const { projection = [] } = queued;
  if (!(await isLite())) return undefined;
  const waitsHere = await readWork(async work => {
    for (const change of projection) if (await hasUnsentWork(work, change)) return true;
    return false;
  });
  // An order that was made here is known to the service by this device's name.
  const lan = { command: { deviceId: await deviceId() } };
  const reply = waitsHere ? undefined : await askMain('change', { ...queued, lan });
  if (!reply?.entry) return reply;
  await editWork(async work => {
    for (const change of projection) await writeChange(work, change);
  });
  return { ...reply, lanAccepted: true, changes: projection };
}

/** Takes over the whole outlet, for the person who is signed in here. */
export async function takeCopy(boot: Boot): Promise<void> {
  const { header, sections, parts } = await requireMain('copy', {});
  const binding = { ...header.binding, userId: boot.user.id };
  // What this one heard of before, the main register tells anew, under the numbers that it made.
  const _local_watermark = await readWork(async ({ state }) => state.watermark);
  const { generation } = await savedCopy.begin({ header: { ...header, binding, boot, _local_watermark }, sections });
  for (const part of parts) await savedCopy.part({ generation, ...part });
  await savedCopy.commit({ generation });
  await taken.change(() => BEFORE_ALL);
  await takeNewsOfMain();
}

/** What has changed there since the last time, other than what still waits here. */
export async function takeNewsOfMain(): Promise<{ revision: number; catalogChanged: boolean }> {
  const { revision, orders, changes, mappings } = await requireMain('news', { since: await taken.read() });
  await editWork(async work => {
    for (const change of changes) if (!(await hasUnsentWork(work, change))) await writeChange(work, change);
    for (const order of orders)
      if (!(await hasUnsentWork(work, { section: ORDERS, key: String(order.id) }))) await writeOrder(work, order);
    for (const [group, ids] of Object.entries(mappings)) {
      const name = group as keyof typeof mappings;
      work.state.mappings[name] = { ...work.state.mappings[name], ...ids };
    }
  });
  await taken.change(() => revision);
  if (orders.length && !changes.length) sendEvent('local-register-changed', {});
  return { revision, catalogChanged: changes.length > 0 };
}
