import { addedLines, hasDishes } from '../../shared/added-dishes';
import { billIdIn, clientIdOf } from '../../shared/bills';
import type { LocalPlacement, Order, OrderPayload, Payment, SavedRequest, StoredMutation } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { sameId } from '../../shared/row-by-id';
import { namedToast } from '../../shell/dialogs/notices';
import { keepRows, keptRows } from '../../shell/kept-rows';
import { state } from '../../shell/state';
import { trAbout } from '../../shell/texts/language';
import { isSameChange } from '../device-ids';
import { isKnownAgain, isRetryUnheard, isUnheard, noteUndone } from '../refusal-notes';
import { type Entry, toldBill } from '../saved-entries';
import { dishesOf } from '../status/served-dishes';
import { isAddition, isPayment } from './change-life';
import type { ReplayRun } from './replay-run';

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

/** The bill that has what a saved change brings already. It fails when the bill can't be read: then the change waits. */
export async function billWithIt(
  change: StoredMutation,
  { path }: SavedRequest,
  { request }: Pick<ReplayRun, 'request'>,
): Promise<Order | undefined> {
  const { mutationId } = change;
  const sent = keptRows<LocalPlacement>(KEY).find(({ clientId }) => isSameChange(clientId, mutationId));
  const isOnBill = isPayment(change) || isAddition(change);
  // The service tells it from others by its name: guests who share a bill pay alike, also at another register.
  const isKnown = isKnownAgain(mutationId);
  const fails = state.offlineMode.firstInLine?.id === mutationId;
  const isOpen = isRetryUnheard(mutationId) || (isUnheard(mutationId) && (fails || !isKnown));
  if (!sent && !(isOnBill && isOpen)) return undefined;
  const id = await billIdAtService(path, change, request);
  if (!id) return undefined;
  const options = { offlineReplay: true };
  const { data: bill } = await request<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${id}`, options);
  if (isPayment(change) && hasPayment(bill, change)) return isKnown ? undefined : bill;
  if (sent && hasDishes(addedLines(bill.lines, sent), (JSON.parse(sent.key) as OrderPayload).lines)) {
    const text =
      'The items that you added had arrived before the connection was lost. They stand on the bill once: {x}';
    namedToast(trAbout(bill.order_number, text), 'notice');
    return bill;
  }
  if (isPayment(change) || !mayHaveDishes(bill, change)) noteUndone(mutationId);
  return undefined;
}

/** Another register may have ordered the same since: only a person can tell these from each other. */
function mayHaveDishes(bill: Order, change: StoredMutation): boolean {
  const entry: Entry = { kind: 'mutation', id: change.mutationId, change };
  const known = state.offlineMode.mappings?.order_lines;
  const { order_lines: there } = globalThis.KuvoLocalPos?.acknowledgements(toldBill(entry), bill, known) ?? {};
  return dishesOf(entry).some(({ made }) => !there || !made || there[made.id]);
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

/** Guests who share a bill pay alike: as many such payments have to be there as the register had with this one. */
function hasPayment(bill: Order, { userId, optimistic }: StoredMutation): boolean {
  const told = (optimistic?.data as Partial<Order> | undefined)?.payments ?? [];
  const own = told.at(-1);
  const methodOf = ({ method_key, payment_method_key }: Payment) => method_key ?? payment_method_key;
  const countIn = (payments: Payment[] = []) =>
    payments.filter(
      payment =>
        Number(payment.amount) === Number(own?.amount) &&
        methodOf(payment) === methodOf(own!) &&
        sameId(payment.operator_id ?? payment.created_by ?? userId, userId),
    ).length;
  return !!own && countIn(bill.payments) >= countIn(told);
}
