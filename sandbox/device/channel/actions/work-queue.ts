import type { LocalChange, StoredMutation, StoredOrder } from '../../../../src/shared/records';
import type { WorkRow } from '../../device-database';
import { deviceRecord } from '../../device-record';
import { DeviceFault } from '../device-fault';
import { type RegisterWork, readWork } from './register-work';

type Kind = WorkRow['kind'];
type Entry<Of extends Kind> = Of extends 'order' ? StoredOrder : StoredMutation;

/** Under which name an entry stands for a record that it changed. */
export const touchOf = ({ section, key }: Pick<LocalChange, 'section' | 'key'>): string => `${section} ${key}`;

export async function findEntry<Of extends Kind>(
  { work }: RegisterWork,
  kind: Of,
  id: string,
): Promise<Entry<Of> | undefined> {
  return (await work.index('id').get([kind, id]))?.entry as Entry<Of> | undefined;
}

export async function addEntry(
  { work }: RegisterWork,
  row: Pick<WorkRow, 'kind' | 'id' | 'entry' | 'touches'>,
): Promise<void> {
  await work.add({ ...row, state: 'waiting' });
}

export async function removeEntry({ work }: RegisterWork, kind: Kind, id: string): Promise<void> {
  const key = await work.index('id').getKey([kind, id]);
  if (key !== undefined) await work.delete(key);
}

export async function refuseEntry({ work }: RegisterWork, kind: Kind, id: string): Promise<void> {
  const key = await work.index('id').getKey([kind, id]);
  const row = key === undefined ? undefined : await work.get(key);
  if (!row) throw new DeviceFault('OFFLINE_ENTRY_MISSING', 'This entry is no longer on the device.');
  await work.put({ ...row, state: 'refused' }, key);
}

/** The app starts anew: what was refused may be welcome by now. */
export async function offerRefusedAgain({ work }: RegisterWork): Promise<void> {
  for (const key of await work.getAllKeys()) {
    const row = (await work.get(key))!;
    if (row.state === 'refused') await work.put({ ...row, state: 'waiting' }, key);
  }
}

/**
 * The oldest first. A register that works from its own database sets refused entries aside, and gets them only with all
 * others; one that works from the saved copy keeps them in line, so that nothing passes them.
 */
export async function waitingEntries<Of extends Kind>(
  { work }: RegisterWork,
  kind: Of,
  ownDatabase: boolean,
  { offset = 0, limit }: { offset?: number | undefined; limit?: number | undefined },
): Promise<{ entries: Entry<Of>[]; total: number }> {
  const count = limit === undefined ? undefined : offset + limit;
  const waiting: [string, string] = [kind, 'waiting'];
  const setsAside = ownDatabase && limit !== undefined;
  const rows = setsAside
    ? await work.index('state').getAll(waiting, count)
    : await work.index('kind').getAll(kind, count);
  const total = setsAside ? await work.index('state').count(waiting) : await work.index('kind').count(kind);
  return { entries: rows.slice(offset).map(({ entry }) => entry) as Entry<Of>[], total };
}

export interface QueueCounts {
  pendingOrders: number;
  pendingMutations: number;
  pendingOperations: number;
  failedOrders: number;
  failedMutations: number;
}

/** What the app said last, for the tray: it need not read the whole queue. */
export const reportedCounts = deviceRecord<QueueCounts | null>('reported-counts', null);
let reported = '';

export async function queueCounts(ownDatabase: boolean): Promise<QueueCounts> {
  const counts = await readWork(async ({ work }) => {
    const count = (kind: Kind, state: WorkRow['state']) => work.index('state').count([kind, state]);
    const [failedOrders, failedMutations] = [await count('order', 'refused'), await count('mutation', 'refused')];
    const inLine = (refused: number) => (ownDatabase ? 0 : refused);
    const pendingOrders = (await count('order', 'waiting')) + inLine(failedOrders);
    const pendingMutations = (await count('mutation', 'waiting')) + inLine(failedMutations);
    const pendingOperations = pendingOrders + pendingMutations;
    return { pendingOrders, pendingMutations, pendingOperations, failedOrders, failedMutations };
  });
  if (reported !== JSON.stringify(counts)) await reportedCounts.change(() => counts);
  reported = JSON.stringify(counts);
  return counts;
}
