import { addedLines, hasDishes } from '../../shared/added-dishes';
import { billIdIn, clientIdOf, serviceIdOf } from '../../shared/bills';
import type { LocalPlacement, Order, OrderPayload, SavedRequest, StoredMutation } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { namedToast } from '../../shell/dialogs/notices';
import { keepRows, keptRows } from '../../shell/kept-rows';
import { state } from '../../shell/state';
import { trAbout } from '../../shell/texts/language';
import { isSameChange } from '../device-ids';
import { noteUndone, noteUnheard } from '../refusal-notes';
import { isAddition, isPayment } from './change-life';
import type { ReplayRun } from './replay-run';
import { goOnWithout } from './stuck-work';

/*
 * Dishes and money that were sent for a bill and got no answer, and which the device keeps since: they may stand there already.
 * Before they go out, the bill is looked at.
 */

const KEY = 'kuvo.unsure-additions';
const MOST = 50;

/** The device keeps them as the change with this `clientId`. */
export function noteUnheardAddition(placement: LocalPlacement): void {
  keepRows(KEY, [placement, ...keptRows<LocalPlacement>(KEY)].slice(0, MOST));
}

/** What a saved change has brought to the bill that answers is the newest there, and no news for those behind it. */
export function noteBrought(change: StoredMutation, bill: Partial<Order> = {}): void {
  if (!isPayment(change) && !isAddition(change)) return;
  const ids = rowsOf(change, bill).map(({ id }) => Number(id));
  const own = ids.sort((one, other) => other - one).slice(0, countOf(change));
  keepRows(broughtBy(change), [...own, ...keptRows<number>(broughtBy(change))].slice(0, MOST));
}

const broughtBy = (change: StoredMutation) => `kuvo.brought-${isPayment(change) ? 'payments' : 'dishes'}`;

const rowsOf = (change: StoredMutation, { payments = [], lines = [] }: Partial<Order>) =>
  isPayment(change) ? payments : lines;

const countOf = ({ request }: StoredMutation) => (request.body as { lines?: object[] }).lines?.length || 1;

/** The bill that has the dishes of a saved change already. It fails when the bill can't be read: then the change waits. */
export async function billWithIt(
  change: StoredMutation,
  { path }: SavedRequest,
  { request }: Pick<ReplayRun, 'request'>,
): Promise<Order | undefined> {
  const { mutationId } = change;
  const sent = keptRows<LocalPlacement>(KEY).find(({ clientId }) => isSameChange(clientId, mutationId));
  // The service knows again by its name what it has done before, and only what it fails at may get another one.
  const { id: first, silentAt } = state.offlineMode.firstInLine ?? {};
  const fails = first === mutationId && !silentAt && (isPayment(change) || isAddition(change));
  if (!sent && !fails) return undefined;
  const id = await billIdAtService(path, change, request);
  if (!id) return undefined;
  const options = { offlineReplay: true };
  const { data: bill } = await request<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${id}`, options);
  if (sent && hasDishes(addedLines(bill.lines, sent), (JSON.parse(sent.key) as OrderPayload).lines)) {
    const text =
      'The items that you added had arrived before the connection was lost. They stand on the bill once: {x}';
    namedToast(trAbout(bill.order_number, text), 'notice');
    goOnWithout({ kind: 'mutation', id: mutationId, change });
    return bill;
  }
  if (fails && hasNews(bill, change)) noteUnheard(mutationId);
  else if (fails) noteUndone(mutationId);
  return undefined;
}

/**
 * Whether there are payments, or dishes, that weren't there when the register saved its own, and aren't from it. Guests who share a bill pay and order
 * alike, also at another register: only a person can tell these from each other.
 */
function hasNews(bill: Order, change: StoredMutation): boolean {
  // Its own stand last.
  const before = rowsOf(change, (change.optimistic?.data ?? {}) as Partial<Order>).slice(0, -countOf(change));
  const known = before.map(row => serviceIdOf(row, state.offlineMode.mappings?.order_lines));
  known.push(...keptRows<number>(broughtBy(change)));
  return rowsOf(change, bill).some(({ id }) => !known.includes(Number(id)));
}

/** After a restart, a register without a database no longer knows what the service calls a bill that was made here. */
async function billIdAtService(
  path: string,
  { storeId, deviceId, optimistic }: StoredMutation,
  request: ReplayRun['request'],
): Promise<number | undefined> {
  const id = billIdIn(path);
  if (id > 0) return id;
  const client_id = clientIdOf(optimistic?.data as Order | undefined);
  if (!client_id) return undefined;
  const names = new URLSearchParams({ store_id: String(storeId), device_id: deviceId, client_id });
  const address = `/api/pos/local-identity?${names}`;
  return (await request<ReplyTo<'GET /api/pos/local-identity'>>(address, { offlineReplay: true })).data?.id;
}
