/*
 * Copies the orders and changes saved on a device and uploads them in hashed chunks, as far as a
 * permit allows. The permit and the device's status are checked first, then the queues are read
 * twice as text, and only two equal readings go on to `hand`. The permit's end and the caller's
 * `isReady` are asked again between the steps, since either may change during a wait. Whatever
 * doesn't fit gives false, while errors from the bridge, the reading or the upload reach the
 * caller.
 */
import type { OfflineModeStatus, RequestedWork, StoredOrder } from '../../shared/records';
import type { CapturePermit } from '../../shared/requests/service/registers';
import { isSavedOrderUuid } from '../device-ids';
import { type Reading, readQueues, withRefused } from './queue-reading';
import type { ServiceLine } from './service-line';

/**
 * Upper bounds for what a permit may ask, whatever it says itself: 32 chunks of 98,304 bytes make
 * 3,145,728 bytes at most.
 */
const MOST_CHUNK_BYTES = 98_304;
const MOST_CHUNKS = 32;
const MOST_ENTRIES = 128;

/** What waits on a device, as it hands it in. */
export interface QueueCapture {
  version: 1;
  store_id: number;
  user_id: number;
  orders: Partial<StoredOrder>[];
  mutations: object[];
}

export type Owner = Pick<RequestedWork, 'storeId' | 'userId'>;

/** Hands in a copy of what waits here, so that it isn't lost with the tablet. True once the service has all of it. */
export async function captureRequestedOfflineQueue(
  permit: CapturePermit,
  owner: Owner,
  isReady: () => boolean,
  line: Pick<ServiceLine, 'upload'>,
): Promise<boolean> {
  const bridge = globalThis.POSBridge;
  const mayGoOn = () => Date.now() < permit.expires_at && isReady();
  // Browsers offer `crypto.subtle` only in secure contexts, and without it no chunk could be
  // hashed.
  const canRead = !!bridge && 'getOfflineMutations' in bridge && !!globalThis.crypto?.subtle;
  if (!isSound(permit) || !canRead || !mayGoOn()) return false;

  const status = withRefused(await bridge.getOfflineModeStatus());
  if (!mayGoOn() || !isCapturable(status, owner, permit.max_entries)) return false;
  const limit = permit.max_chunk_bytes * permit.max_chunks;
  // A refused reading is undefined, and `JSON.stringify` leaves it so; the test for empty text
  // below catches that.
  const read = async () => JSON.stringify(await readOfflineCaptureSnapshot({ status, owner, limit, mayGoOn }));
  const text = await read();
  // The queues may have moved while they were read.
  if (!text || !mayGoOn() || text !== (await read()) || !mayGoOn()) return false;
  return hand(new TextEncoder().encode(text), { permit, owner, status, mayGoOn, line });
}

/**
 * Checks only the form of the permit. Whether `expires_at` has passed is for `mayGoOn` to tell.
 */
function isSound({ id, expires_at, max_chunk_bytes, max_chunks, max_entries }: CapturePermit): boolean {
  const isWithin = (value: number, most: number) => Number.isSafeInteger(value) && value >= 1 && value <= most;
  return (
    isSavedOrderUuid(id) &&
    Number.isSafeInteger(expires_at) &&
    isWithin(max_chunk_bytes, MOST_CHUNK_BYTES) &&
    isWithin(max_chunks, MOST_CHUNKS) &&
    isWithin(max_entries, MOST_ENTRIES)
  );
}

/**
 * The three counts have to agree: 2 orders and 3 changes need 5 operations. A missing count
 * becomes NaN and fails, and an empty device has nothing to hand in.
 */
function isCapturable(status: OfflineModeStatus, { storeId, userId }: Owner, mostEntries: number): boolean {
  const { pendingOrders, pendingMutations, pendingOperations } = status;
  const counts = [pendingOrders, pendingMutations].map(Number);
  const total = counts[0]! + counts[1]!;
  return (
    !status.storageError &&
    !status.lanPending &&
    isSavedOrderUuid(status.deviceId) &&
    Number(status.storeId) === storeId &&
    Number(status.userId) === userId &&
    counts.every(count => Number.isSafeInteger(count) && count >= 0) &&
    total >= 1 &&
    total <= mostEntries &&
    total === Number(pendingOperations)
  );
}

/** Nothing when the queues moved, or hold what is none of the service's business in this form. */
async function readOfflineCaptureSnapshot(reading: Reading): Promise<QueueCapture | undefined> {
  const { storeId, userId } = reading.owner;
  const queues = await readQueues(reading);
  return queues && { version: 1, store_id: storeId, user_id: userId, ...queues };
}

interface Handing {
  permit: CapturePermit;
  owner: Owner;
  status: OfflineModeStatus;
  mayGoOn: () => boolean;
  line: Pick<ServiceLine, 'upload'>;
}

async function hand(bytes: Uint8Array<ArrayBuffer>, handing: Handing): Promise<boolean> {
  const { permit, owner, status, mayGoOn, line } = handing;
  const { id, max_chunk_bytes: size, max_chunks } = permit;
  // 200,000 bytes at 98,304 a chunk make 3 chunks, the last with 3,392 bytes. The count is checked
  // here again because the reading's limit is in characters, and one character may take several
  // bytes.
  const count = Math.ceil(bytes.length / size);
  if (count < 1 || count > max_chunks) return false;
  const start = { store_id: owner.storeId, kind: 'offline_capture', capture_id: id } as const;
  const whole = { ...start, snapshot_sha256: await digest(bytes), chunk_count: count };
  for (let index = 0; index < count; index++) {
    if (!mayGoOn()) return false;
    const chunk = bytes.slice(index * size, (index + 1) * size);
    const sha256 = await digest(chunk);
    const content = { action: 'chunk', chunk_index: index, content_base64: base64(chunk) } as const;
    const { data } = (await line.upload({ ...whole, ...content })) ?? {};
    // The next chunk goes out only when the reply names the same place, hash and length as the one
    // just sent.
    if (data?.index !== index || data.sha256 !== sha256 || data.bytes !== chunk.length) return false;
  }
  if (!mayGoOn()) return false;
  const { data } = (await line.upload({ ...whole, action: 'finish' })) ?? {};
  // The status counts include refused work where `withRefused` added it, so the reply must count
  // that too.
  const isWhole = data?.orders === Number(status.pendingOrders) && data.mutations === Number(status.pendingMutations);
  return data?.secured === true && isWhole;
}

async function digest(bytes: Uint8Array<ArrayBuffer>): Promise<string> {
  const hash = new Uint8Array(await crypto.subtle.digest('SHA-256', bytes));
  return Array.from(hash, byte => byte.toString(16).padStart(2, '0')).join('');
}

function base64(bytes: Uint8Array): string {
  // `btoa` takes only characters up to 255, so each byte becomes one character first.
  return btoa(Array.from(bytes, byte => String.fromCharCode(byte)).join(''));
}
