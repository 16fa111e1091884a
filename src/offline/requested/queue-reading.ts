/*
 * Reads the saved orders and changes through the bridge and returns trimmed copies, provided that
 * they match the status the caller started from. Orders come first, then changes, then the checks
 * on the whole, and at the end the status is read once more. Every fresh status passes through
 * `withRefused` before it is compared, because the first one did too. A mismatch gives undefined,
 * but a credential in a copy throws.
 */
import type { OfflineModeStatus, StoredMutation, StoredOrder } from '../../shared/records';
import { offlineMutationAllowed } from '../changes/change-rules';
import { isSavedOrderUuid } from '../device-ids';
import { refusedCount } from '../status/offline-status';
import type { Owner, QueueCapture } from './queue-capture';
import { holdsCredential, offlineCaptureSensitiveKey } from './sensitive-keys';

/**
 * 150 entries are asked for as 64, 64 and 22.
 */
const ROWS_A_PAGE = 64;

type Entry = StoredOrder | StoredMutation;

/** What was read has to stand for the queues as `status` counts them. */
export interface Reading {
  status: OfflineModeStatus;
  owner: Owner;
  /** Characters of all entries together. */
  limit: number;
  mayGoOn: () => boolean;
}

/** A register database doesn't count what the service has refused among what waits; it is to be kept all the same. */
export function withRefused(status: OfflineModeStatus): OfflineModeStatus {
  if (!countsApart(status)) return status;
  // With 2 orders waiting and 1 failed, and 4 changes waiting and none failed, this gives 3
  // orders, 4 changes and 7 operations.
  const pendingOrders = Number(status.pendingOrders) + Number(status.failedOrders);
  const pendingMutations = Number(status.pendingMutations) + Number(status.failedMutations);
  return { ...status, pendingOrders, pendingMutations, pendingOperations: pendingOrders + pendingMutations };
}

function countsApart(status: OfflineModeStatus): boolean {
  return Number(status.localDatabase) === 1 && refusedCount(status) > 0;
}

/**
 * The status comes with the rows, so `readAll` can tell for each page whether the queues still
 * stand as counted.
 */
interface Page<Row> {
  rows: Row[] | undefined;
  total: number | undefined;
  status: OfflineModeStatus | undefined;
}

/** Both queues, entry by entry; nothing as soon as one thing isn't as it must be. */
export async function readQueues(reading: Reading): Promise<Pick<QueueCapture, 'orders' | 'mutations'> | undefined> {
  const { status, owner, mayGoOn } = reading;
  const bridge = globalThis.POSBridge!;
  const orders = await readAll<StoredOrder>(reading, Number(status.pendingOrders), async page => {
    const reply = await bridge.getOfflineOrders(page);
    return { rows: reply.orders, total: reply.total, status: reply.status };
  });
  // An empty list of orders is truthy and lets the changes be read; only a failed reading of the
  // orders skips them.
  const mutations =
    orders &&
    (await readAll<StoredMutation>(reading, Number(status.pendingMutations), async page => {
      const reply = await bridge.getOfflineMutations(page);
      return { rows: reply.mutations, total: reply.total, status: reply.status };
    }));
  if (!mutations) return undefined;

  // Sequences have to rise strictly from above 0: 3, 5, 9 passes despite the gaps, 5, 5 doesn't.
  const isInOrder = mutations.every(({ sequence }, place) => sequence > (mutations[place - 1]?.sequence ?? 0));
  const isSendable =
    orders.every(order => isOrderOf(owner.storeId, order)) && isInOrder && mutations.every(isSendableChange);
  const ids = [...orders.map(({ clientId }) => clientId), ...mutations.map(({ mutationId }) => mutationId)];
  // One set holds the ids of both queues, so an order and a change can't share one either. This
  // also catches a row that came twice on different pages.
  const isKnown = ids.every(isSavedOrderUuid) && new Set(ids).size === ids.length;
  if (!isSendable || !isKnown || ![...orders, ...mutations].every(entry => isOwn(entry, reading))) return undefined;

  const copies = { orders: orders.map(orderCopy), mutations: mutations.map(mutationCopy) };
  const all = [...copies.orders, ...copies.mutations];
  // The copies are searched, not the entries, so this judges just what would leave the device. The
  // error ends the whole capture instead of giving false.
  if (all.some(holdsCredential)) throw new Error('Saved command contains a private credential');
  // Adds up the text length of the single entries; the brackets, commas and names around them
  // aren't counted.
  if (all.reduce((length, copy) => length + JSON.stringify(copy).length, 0) > reading.limit) return undefined;
  // Work saved or sent after the last page would show only in a status read now.
  const after = await bridge.getOfflineModeStatus();
  return mayGoOn() && isSame(withRefused(after), status) ? copies : undefined;
}

async function readAll<Row extends Entry>(
  { status, mayGoOn }: Reading,
  expected: number,
  read: (page?: { offset: number; limit: number }) => Promise<Page<Row>>,
): Promise<Row[] | undefined> {
  const all: Row[] = [];
  // Each round adds at least one row or gives up, so the loop ends. With nothing expected it
  // returns an empty list without asking the bridge.
  while (all.length < expected) {
    const missing = expected - all.length;
    // What was refused comes only with all others.
    const page = await (countsApart(status)
      ? read()
      : read({ offset: all.length, limit: Math.min(missing, ROWS_A_PAGE) }));
    const { rows = [], total = expected } = page;
    // A reply without a total is taken to agree, but one without a status isn't. More rows than
    // are missing also end the reading, since the count no longer holds.
    const isSteady = mayGoOn() && !!page.status && isSame(withRefused(page.status), status) && total === expected;
    if (!isSteady || !rows.length || rows.length > missing) return undefined;
    all.push(...rows);
  }
  return all;
}

const SAME = ['deviceId', 'storeId', 'userId', 'pendingOrders', 'pendingMutations'] as const;

function isSame(now: OfflineModeStatus, before: OfflineModeStatus): boolean {
  // Compared as text, so that 5 and '5' are the same.
  return !now.storageError && !now.lanPending && SAME.every(name => String(now[name]) === String(before[name]));
}

/** Made on this device by this person, and not on its way through another register. */
function isOwn(entry: Entry & { lan?: unknown }, { status, owner }: Reading): boolean {
  const { deviceId, storeId, userId, capturedAt, lan } = entry;
  const isOfOwner = Number(storeId) === owner.storeId && Number(userId) === owner.userId;
  return isOfOwner && deviceId === status.deviceId && Number.isSafeInteger(capturedAt) && capturedAt >= 1 && !lan;
}

/**
 * `typeof` says 'object' for null and for arrays as well, so both are ruled out by themselves.
 */
function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

function isOrderOf(storeId: number, { payload }: StoredOrder): boolean {
  return isRecord(payload) && Number(payload['store_id']) === storeId;
}

/** Only what the register itself would send, to the service and nobody else. */
function isSendableChange({ sequence, request }: StoredMutation): boolean {
  // A change without a body, or with a list as its body, fails here, and then the whole reading is
  // refused, not just this entry.
  if (!Number.isSafeInteger(sequence) || !isRecord(request) || !isRecord(request.body)) return false;
  const { method, path } = request;
  if (typeof path !== 'string' || !path.startsWith('/api/') || !offlineMutationAllowed(String(method), path))
    return false;
  // The path is resolved against the page's own origin to get at its query: one sensitive
  // parameter name is enough to refuse it.
  const { origin, hash, searchParams } = new URL(path, location.origin);
  return origin === location.origin && !hash && ![...searchParams.keys()].some(offlineCaptureSensitiveKey);
}

/**
 * Fields are picked by name, so whatever else an entry carries stays on the device. A new field
 * has to be added here to be handed in.
 */
function orderCopy(entry: StoredOrder): Partial<StoredOrder> {
  const { clientId, deviceId, storeId, userId, capturedAt, payload, localOrder } = entry;
  return { clientId, deviceId, storeId, userId, capturedAt, payload, localOrder };
}

/** What has no value is left out when it becomes text. */
function mutationCopy(entry: StoredMutation): object {
  const { mutationId, deviceId, storeId, userId, capturedAt, sequence } = entry;
  // The request is rebuilt from these three for the same reason: other properties of it aren't
  // copied.
  const { method, path, body } = entry.request;
  const { baseVersion, optimistic, tablePlacement } = entry;
  return {
    mutationId,
    deviceId,
    storeId,
    userId,
    capturedAt,
    sequence,
    request: { method, path, body },
    baseVersion,
    optimistic,
    tablePlacement,
  };
}
