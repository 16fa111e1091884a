/*
 * Delivers one saved order or change to the service and records the outcome on the device.
 * `sendEntry` builds the body, posts it unless the change is already found on its bill, and turns
 * the reply into id mappings and orders in their new form. The bridge receives these in the same
 * call that resolves the entry; the state in memory and the screen follow afterwards. A failure
 * before that call is thrown to the caller with the entry unresolved, whereas a failed `readBack`
 * is merely noted.
 */
import type { Resolution, StatusReply } from '../../bridge/bridge-records';
import { applyLocalChanges } from '../../shared/local-changes';
import type { LocalChange, LocalIdMappings, Order, SavedRequest } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { isPaymentOpen } from '../../shell/dialogs/dialogs';
import type { api } from '../../shell/request/request';
import { noteSilentFailure } from '../../shell/silent-failures';
import { state } from '../../shell/state';
import { orders, ticket } from '../../subsystems';
import { queueMutationSave } from '../changes/save-queue';
import { nativeLanSupported } from '../device-support';
import { offlineData } from '../offline-data';
import { noteTaken } from '../refusal-notes';
import { isPayment } from '../replay/change-life';
import { overNewest } from '../replay/document-change';
import { withLinesPutRight } from '../replay/lines-put-right';
import { noteNewTotal, orderBody, rememberLegacyOrderMappings } from '../replay/saved-order-delivery';
import { untilHeard } from '../replay/stuck-work';
import { billWithIt, noteBrought } from '../replay/unheard-changes';
import type { Entry } from '../saved-entries';
import { noteBooked } from '../status/changed-bills';
import { takeStatus } from '../status/offline-status';
import { authorizeLocalLan } from './lan-grant';
import { trimLocalWorkingOrders } from './working-orders';

const GIVE_UP_AFTER_MS = 12_000;

export interface Sender {
  /** As `api`. */
  request: typeof api;
  isCurrent: () => boolean;
}

type Reply = ReplyTo<'POST /api/orders' | 'POST /api/pos/local-command'>;
type Made = ReplyTo<'POST /api/pos/local-command'>['data'];

/** Sends one entry and takes it off the device; false when the register changed meanwhile. */
export async function sendEntry(entry: Entry, { request, isCurrent }: Sender): Promise<boolean> {
  const { kind, id } = entry;
  const bridge = globalThis.POSBridge!;
  // Comes before the authorization and the sending, so an attempt that fails at either is still on
  // record.
  await bridge.localPosData({ action: 'mark-attempt', kind, id });
  // Without a grant nobody has answered about the entry yet.
  if (nativeLanSupported() && !(await authorizeLocalLan().catch(noteSilentFailure)))
    throw Object.assign(new TypeError('Device authorization will retry in the background. Saved work is retained.'), {
      code: 'LOCAL_LAN_NOT_READY',
    });
  const body = await bodyOf(entry, request);
  // A value here is the service's own bill with the change already on it: then nothing is posted,
  // and that bill serves as the reply.
  const there =
    entry.kind === 'mutation' && 'path' in body
      ? await billWithIt(entry.change, body as SavedRequest, { request })
      : undefined;
  const send = () =>
    request<Partial<Reply>>(kind === 'order' ? '/api/orders' : '/api/pos/local-command', {
      method: 'POST',
      body: JSON.stringify(body),
      headers: { 'X-POS-Background-Sync': '1' },
      offlineReplay: true,
      timeoutMs: GIVE_UP_AFTER_MS,
    });
  const { data } = there ? { data: there } : await untilHeard(entry, send);
  if (entry.kind === 'mutation' && !there) {
    noteTaken(entry.change);
    noteBrought(entry.change, data as Partial<Order> | undefined);
    if (isPayment(entry.change)) noteBooked(entry.change, data as Partial<Order> | undefined);
  }
  // Returning here leaves the entry unresolved. The same check after the bridge call comes too
  // late for that and merely keeps the result out of the state.
  if (!isCurrent()) return false;
  // A change may be answered with any truthy data, while an order needs a positive id and a list
  // of lines, which may be empty.
  if (!data || (kind === 'order' && !isOrder(data)))
    throw new TypeError('The synchronization reply was incomplete. The saved command will retry.');

  const { resolution, unmatched } = resolutionOf(entry, data);
  const { status }: StatusReply = await (kind === 'order'
    ? bridge.resolveOfflineOrder(id, resolution)
    : bridge.resolveOfflineMutation(id, resolution));
  if (!isCurrent()) return false;
  takeStatus(status);
  rememberLegacyOrderMappings(resolution.mappings);
  if (kind === 'order') noteNewTotal(entry.order, data as Order);
  trimLocalWorkingOrders();
  // The entry is resolved by now, so a failure to refresh the screen must not look like a failure
  // to send.
  await readBack(resolution.projection, isCurrent).catch(noteSilentFailure);
  for (const bill of unmatched) orders.storePushedOrder(bill.id);
  // The answer only names what was booked here, and nobody tells this register of its own work: it reads the record itself.
  if (RECORDS.some(group => resolution.mappings[group])) orders.catchUpSoon();
  return true;
}

/**
 * On linked registers the bridge says what goes out, except for an entry with `isMended`, which is
 * built here like those of an unlinked register. A forwarded change has its lines inside `body`, a
 * forwarded order has them at the top, hence the two calls of `withLinesPutRight`.
 */
async function bodyOf(entry: Entry, request: typeof api): Promise<object> {
  const { kind, id } = entry;
  if (nativeLanSupported() && !('isMended' in entry)) {
    const { request: forwarded } = await globalThis.POSBridge!.localPosData({ action: 'lan-forward', kind, id });
    const { body } = (forwarded ?? {}) as Partial<SavedRequest>;
    return body ? { ...forwarded, body: withLinesPutRight(body) } : withLinesPutRight(forwarded ?? {});
  }
  if (kind === 'order') return orderBody(entry.order);
  const operation = globalThis.KuvoLocalPos!.prepare(
    await overNewest(entry.change, request),
    state.offlineMode.mappings,
  );
  return { ...operation, body: withLinesPutRight(operation.body) };
}

function isOrder({ id, lines }: Made): boolean {
  return Number.isSafeInteger(id) && id! > 0 && Array.isArray(lines);
}

/**
 * New ids in these groups make the register catch up; those of shifts and card accounts don't.
 */
const RECORDS = ['reservations', 'seasonalPrices', 'promotions'] as const;

interface Outcome {
  resolution: Required<Resolution>;
  /** Bills that can't be told from the reply: the service's own take their place. */
  unmatched: Order[];
}

/** Which ids the service gave to what the device made, and the orders in their new form. */
function resolutionOf(entry: Entry, reply: Made): Outcome {
  // What the device made, to be paired with the reply. Where a bill was split, `source` and
  // `separated` form two pairs; otherwise the record itself is the only one.
  const made = entry.kind === 'order' ? entry.order.localOrder : (entry.change.optimistic?.data as Made | undefined);
  const local = (made as Made | undefined)?.source ?? made;
  const pairs = [[local, reply.source ?? reply]];
  const { separated } = (made ?? {}) as Made;
  if (separated?.lines && reply.separated?.lines) pairs.push([separated, reply.separated]);

  const store = globalThis.KuvoLocalPos!;
  const known = state.offlineMode.mappings?.order_lines;
  const mappings: LocalIdMappings = {};
  const projection: LocalChange[] = [];
  const unmatched: Order[] = [];
  for (const [own, service] of pairs as [Order | undefined, Order][])
    if (own?.lines && service.lines) {
      try {
        projection.push(...store.acknowledgedOrder(own, service, known));
        merge(mappings, store.acknowledgements(own, service, known));
      } catch (failure) {
        // The service has it all the same.
        noteSilentFailure(failure);
        // The lines can't be paired, but the order's id still can: -6 answered with 806 gives {
        // orders: { '-6': 806 } }, so later changes of that order find their bill.
        if (own.id < 0) merge(mappings, { orders: { [own.id]: Number(service.id) } });
        unmatched.push(service);
      }
    } else if (entry.kind === 'mutation' && Number(own?.id) < 0 && Number(service.id) > 0) {
      // A record without lines is mapped by its path: a reservation made as -3 and answered with
      // 41 gives { reservations: { '-3': 41 } }. A path outside `GROUPS` yields no mapping.
      const group = groupOf(entry.change.request.path);
      if (group) merge(mappings, { [group]: { [own!.id]: Number(service.id) } });
    }
  return { resolution: { mappings, projection }, unmatched };
}

/**
 * Adds to `all` in place. Ids already in a group stay, and for the same id the later one wins.
 */
function merge(all: LocalIdMappings, more: LocalIdMappings): void {
  for (const [name, ids] of Object.entries(more)) {
    const group = name as keyof LocalIdMappings;
    all[group] = { ...all[group], ...ids };
  }
}

const GROUPS: [path: RegExp, group: keyof LocalIdMappings][] = [
  [/register-shifts/, 'register_shifts'],
  [/reservations/, 'reservations'],
  [/seasonal-prices/, 'seasonalPrices'],
  [/promotions/, 'promotions'],
  [/\/card$/, 'member_card_accounts'],
];

function groupOf(path: string): keyof LocalIdMappings | undefined {
  return GROUPS.find(([pattern]) => pattern.test(path))?.[1];
}

/** The register shows the orders as the database now has them: with what was done here since and still waits. */
async function readBack(projection: LocalChange[], isCurrent: () => boolean): Promise<void> {
  if (!projection.length) return;
  await queueMutationSave(async () => {
    // Taken before the reads: if the register writes meanwhile, the numbers differ and what was
    // read is dropped as outdated.
    const { posWriteRevision } = state;
    const changes: LocalChange[] = [];
    for (const { section, key } of projection) {
      const { order } = await globalThis.POSBridge!.localPosData({ action: 'order', id: key });
      if (order) changes.push({ section, key, value: order });
    }
    const data = offlineData();
    if (!isCurrent() || !data || state.posWriteRevision !== posWriteRevision) return;
    applyLocalChanges(data, changes);
    orders.invalidatePosTransactionData();
    // A payment is for the bill as the cashier sees it.
    if (isPaymentOpen()) return;
    const bills = changes.map(({ value }) => value as Order);
    // `filter` calls `replaceBill` for each bill, where `some` would stop at the first success;
    // the repaint follows once.
    if (bills.filter(bill => ticket.replaceBill(bill)).length) ticket.repaintCashierFloor();
  });
}
