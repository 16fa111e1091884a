import type { LocalChange, Order, PosData, StoredMutation } from '../../shared/records';
import { rowById, sameId } from '../../shared/row-by-id';
import type { ApiError } from '../../shell/request/api-error';
import { state } from '../../shell/state';
import { queueMutationSave } from '../changes/save-queue';
import { offlineQueuedMutations, offlineQueuedOrders, setSettled } from '../device-queues';
import { offlineData } from '../offline-data';
import { isPassed, isRetryUnheard } from '../refusal-notes';
import { takeStatus } from '../status/offline-status';
import { HeldBack } from './change-life';
import { keepPauseFor } from './sync-pause';

/**
 * The service takes the changes of a device in their order. What was refused, or waited for that, goes out as a new change once
 * others have passed it: at the end of the queue, with a name and a number of its own. `again` says whether it goes out at all.
 * Answers whether any did.
 */
export function renewPassed(again: boolean): Promise<boolean> {
  return queueMutationSave(async () => {
    const changes = await dropReplaced(await offlineQueuedMutations());
    // The device books what is new for the person whose copy it has: that may still be the cashier before.
    const owner = state.offlineMode.status?.userId;
    if (!again || (owner && !sameId(owner, state.boot?.user.id))) return false;
    const held = new HeldBack();
    for (const order of await offlineQueuedOrders()) if (order.refused !== undefined) held.addOrder(order);
    const names = new Map<string, string>();
    for (const change of changes) {
      // What the service may have got without a word of it keeps its name: under another one it would be done twice.
      if (change.refused === undefined && !held.holds(change)) continue;
      held.add(change);
      // What a lite register did, the service may know by that one's name only, until it has told the bill's own.
      const mayGoAnew = (!change.lan || isPrepared(change)) && !isRetryUnheard(change.mutationId);
      if (mayGoAnew && (names.size || isPassed(change))) await renew(change, names);
    }
    return names.size > 0;
  });
}

/** A payment that was refused and put right goes out as a new change. A shift that ended after it counts its cash. */
export function renewPayment(mended: StoredMutation): Promise<void> {
  return queueMutationSave(async () => {
    const isShiftAfter = ({ sequence, refused, request }: StoredMutation) =>
      sequence > mended.sequence && refused === undefined && request.path.startsWith('/api/register-shifts');
    const shifts = (await offlineQueuedMutations()).filter(isShiftAfter);
    const names = new Map<string, string>();
    for (const change of [mended, ...shifts]) await renew(change, names);
  });
}

/** Whether the service has told how it calls all that the change names. */
export function isPrepared(change: StoredMutation): boolean {
  try {
    globalThis.KuvoLocalPos!.prepare(change, state.offlineMode.mappings);
    return true;
  } catch (failure) {
    if ((failure as ApiError).code === 'LOCAL_DEPENDENCY_PENDING') return false;
    throw failure;
  }
}

/** The register may have stopped between the new one and the end of the old one. */
async function dropReplaced(changes: StoredMutation[]): Promise<StoredMutation[]> {
  const ids = new Set(changes.map(({ mutationId }) => mutationId));
  const isReplaced = ({ mutationId }: StoredMutation) => ids.has(nextName(mutationId));
  for (const { mutationId } of changes.filter(isReplaced)) await setSettled('mutation', mutationId);
  return changes.filter(change => !isReplaced(change));
}

async function renew(
  {
    deviceId: _by,
    userId: _for,
    sequence: _at,
    refused: _why,
    lan: _to,
    tablePlacement: _on,
    ...change
  }: StoredMutation,
  names: Map<string, string>,
): Promise<void> {
  const { mutationId: former, request, projection } = change;
  const mutationId = nextName(former);
  names.set(former, mutationId);
  const before = names.get(String(request.body?.['expected_offline_operation_id']));
  const body = before ? { ...request.body, expected_offline_operation_id: before } : request.body;
  const { status } = await globalThis.POSBridge!.enqueueOfflineMutation({
    ...change,
    mutationId,
    request: { ...request, body },
    ...(projection && { projection: await asTheyStand(projection) }),
  });
  takeStatus(status);
  keepPauseFor(former, mutationId);
  await setSettled('mutation', former);
}

/** Its records have changed since: the device's database is to keep them as they are. */
async function asTheyStand(projection: LocalChange[]): Promise<LocalChange[]> {
  const data = offlineData();
  const standing = await Promise.all(
    projection.map(async ({ section, key }): Promise<LocalChange> => {
      if (section === 'data.orders') {
        const { order } = await globalThis.POSBridge!.localPosData({ action: 'order', id: key });
        return { section, key, value: order };
      }
      const [place, name = ''] = section.split('.');
      const whole = (place === 'views' ? data?.offlineViews : data)?.[
        name as keyof (PosData | PosData['offlineViews'])
      ];
      return { section, key, value: key === '$' ? whole : rowById(whole as Order[] | undefined, key) };
    }),
  );
  return standing.filter(({ value }) => value);
}

/** Always the same for the same change, so that its follower is known by it. */
export function nextName(mutationId: string): string {
  const number = (Number.parseInt(mutationId.slice(-12), 16) + 1) % 2 ** 48;
  return mutationId.slice(0, -12) + number.toString(16).padStart(12, '0');
}
