import { billIdIn } from '../../shared/bills';
import { sum } from '../../shared/money/money';
import type { Order, OrderPayloadLine, Refusal, RemedyName, StoredMutation } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { sameId } from '../../shared/row-by-id';
import { ask } from '../../shared/screen/layer';
import { toast } from '../../shell/dialogs/notices';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
import { ticket } from '../../subsystems';
import { isSameChange } from '../device-ids';
import { idOf, offlineQueuedMutations, offlineQueuedOrders, setRefused } from '../device-queues';
import { workLive } from '../offline-mode';
import { isRetryUnheard, isUnheard } from '../refusal-notes';
import { isPayment, movesMoney } from '../replay/change-life';
import { giveUp } from '../replay/give-up';
import { renewApproval, wantsApproval } from '../replay/lines-put-right';
import { findSavedOrder } from '../replay/saved-bill-check';
import { syncOfflineOrders } from '../replay/saved-order-replay';
import { goOnWithout, maySetAside, stuckReason } from '../replay/stuck-work';
import { NO_ANSWER, syncSavedWorkNow } from '../replay/sync-now';
import { billNow, billsOfOrder, type Entry, toldBill, troubledEntries } from '../saved-entries';
import { amountOf, isRefusedMoney } from './refused-money';
import { dishesOnBill, hasDishes, isOffMenu, sellAsCustomItems } from './served-dishes';

interface Remedy {
  label: string;
  /** Whether it helps; `changes` are all that the device keeps. */
  helps(entry: Entry, changes: readonly StoredMutation[]): boolean;
  /** What comes of it, where that can't be taken back; the person is asked first. */
  question?(entry: Entry, changes: readonly StoredMutation[]): string;
  /** False when nothing came of it. */
  run(entry: Entry): Promise<boolean>;
}

/** What somebody at the register can do about refused work, beside sending it again. */
export const REMEDIES: Record<RemedyName, Remedy> = {
  aside: {
    label: 'Set aside',
    helps: maySetAside,
    run: setAside,
  },
  approve: {
    label: 'Ask an admin',
    helps: entry => wantsApproval(entry.id),
    run: askForPrices,
  },
  custom: {
    label: 'Sell it as a custom item',
    helps: (entry, changes) => isOffMenu(entry) && isPaid(entry, changes),
    run: sellAsCustomItems,
  },
  ticket: {
    label: 'Back to a ticket',
    // What was paid for would be due again.
    helps: (entry, changes) => hasDishes(entry) && !isPaid(entry, changes),
    run: backToTicket,
  },
  drop: {
    label: 'Drop this payment',
    helps: ({ kind, ...entry }) => 'change' in entry && isPayment(entry.change) && !movesMoney(entry.change),
    question: () => tr('No money has moved. The bill is due again, and can be paid in another way.'),
    run: leave,
  },
  'give-back': {
    label: 'Give the money back',
    helps: (entry, changes) => moneyOf(entry, changes).length > 0,
    question: (entry, changes) =>
      tr(whatOfMoney(entry)).replace('{amount}', idr(sum(moneyOf(entry, changes).map(amountOf)))),
    run: giveBack,
  },
  'give-up': {
    label: 'Give up this change',
    helps: entry => entry.kind === 'mutation' && !isPayment(entry.change) && !movesMoney(entry.change),
    question: entry =>
      [
        tr(isUnheard(entry.id) ? MAY_BE_MADE : 'This change will not be made. Everything stays as the service has it.'),
        kitchenHint(entry),
      ]
        .join(' ')
        .trim(),
    run: leave,
  },
};

function whatOfMoney(entry: Entry): string {
  return entry.kind === 'mutation' && !isPayment(entry.change)
    ? '{amount} goes back to the guest, and is not booked.'
    : '{amount} goes back to the guest, and is not booked. What is still due on the bill can then be paid anew.';
}

const MAY_BE_MADE = 'It may have been made already. If it was not, enter it anew afterwards.';

/** What this device has printed for the kitchen goes on there. */
function kitchenHint(entry: Entry): string {
  const { method, path, body } = (entry as Extract<Entry, { kind: 'mutation' }>).change.request;
  const isTold = method === 'PATCH' && (path.endsWith('/lines') || body['status'] === 'cancelled');
  if (!isTold && !hasDishes(entry)) return '';
  if (isUnheard(entry.id)) return tr('The kitchen may have its ticket already: tell it when another one comes.');
  return tr(
    isTold
      ? 'The kitchen may have its ticket already: tell it that this change is off.'
      : 'The kitchen may have its items already: tell it that nobody will get them.',
  );
}

const NAMES = Object.keys(REMEDIES) as RemedyName[];

export function remediesFor(entry: Entry, changes: readonly StoredMutation[]): RemedyName[] {
  // What the rest waits for has to be out of its way before anything else can be done about it.
  if (stuckReason(entry.id)) return [maySetAside(entry) ? 'aside' : 'give-up'];
  return NAMES.filter(name => REMEDIES[name].helps(entry, changes));
}

/** Does what the person has chosen for a refused entry, and then sends what waited for that. */
export async function seeToRefusal(name: RemedyName, button: HTMLButtonElement): Promise<void> {
  const { entryId } = button.dataset;
  const { question, label, run } = REMEDIES[name];
  const refusal = state.offlineMode.refusals?.find(other => other.entryId === entryId);
  button.disabled = true;
  try {
    const asked = question && (await findRefused(entryId));
    const about = asked && question(asked, await offlineQueuedMutations());
    if (about && !(await confirms({ label, question: about, refusal }))) return;
    await state.offlineMode.syncPromise?.catch(() => undefined);
    // Meanwhile it may have gone out again by itself.
    const entry = await findRefused(entryId);
    if (!entry && name === 'give-back') toast(tr(BOOKED), 'notice');
    if (!entry || (await run(entry))) await syncSavedWorkNow(button, entry && 'remedy');
  } catch (failure) {
    if (!ticket.approvalCancelled(failure)) toast((failure as Error).message, 'error');
  } finally {
    button.disabled = false;
  }
}

const BOOKED = 'The service has booked this money after all. Do not give it back.';

/**
 * A refused entry, under whatever name it goes out by now; nothing when the service has taken it. Sent again without an answer,
 * it may have been taken: money that stands on a bill must not go back to the guest.
 */
async function findRefused(entryId = ''): Promise<Entry | undefined> {
  const isIt = (id: string) => isSameChange(id, entryId);
  const isSure = (id: string) => !isRetryUnheard(id) || !!stuckReason(id);
  const find = async () => (await troubledEntries()).find(({ id }) => isIt(id) && isSure(id));
  const entry = await find();
  if (entry && (!isUnheard(entry.id) || stuckReason(entry.id))) return entry;
  await syncOfflineOrders({ force: true });
  const refused = await find();
  const kept = [...(await offlineQueuedOrders()), ...(await offlineQueuedMutations())];
  if (!refused && kept.some(left => isIt(idOf(left)))) throw new Error(tr(NO_ANSWER));
  return refused;
}

interface Question {
  label: string;
  question: string;
  refusal: Refusal | undefined;
}

function confirms({ label, question, refusal }: Question): Promise<boolean> {
  const { bill, what } = refusal ?? {};
  const named = [bill?.number, what, bill?.isPayment && idr(bill.amount)].filter(Boolean).join(' · ');
  const text = [named, question].filter(Boolean).join('. ');
  return ask({ host: document.body, tr, title: `${tr(label)}?`, text, yes: tr(label), danger: true });
}

/** The rest goes on without it. Meanwhile the service may have given another answer. */
async function setAside(entry: Entry): Promise<boolean> {
  const reason = stuckReason(entry.id);
  if (reason && maySetAside(entry)) await setRefused(entry.kind, entry.id, reason);
  goOnWithout(entry);
  return true;
}

async function leave(entry: Entry): Promise<boolean> {
  await giveUp(entry);
  return true;
}

/** What the guests gave for it. The payments of a refused order wait behind that, and nobody sees to them otherwise. */
function moneyOf(entry: Entry, changes: readonly StoredMutation[]): StoredMutation[] {
  const own = entry.kind === 'order' ? changesOf(entry, changes) : [entry.change];
  return own.filter(movesMoney);
}

async function giveBack(entry: Entry): Promise<boolean> {
  for (const change of moneyOf(entry, await offlineQueuedMutations()))
    await giveUp({ kind: 'mutation', id: change.mutationId, change });
  return true;
}

async function backToTicket(entry: Entry): Promise<boolean> {
  if (entry.kind === 'order') {
    const { payload } = entry.order;
    const { device_id, client_id } = payload._offline!;
    const identity = {
      storeId: payload.store_id,
      deviceId: device_id.toLowerCase(),
      clientId: client_id.toLowerCase(),
    };
    // Ordered again, it would be there twice.
    if (await findSavedOrder(identity)) return true;
    const { lines: _first, ...placed } = payload;
    const now = billNow(entry.order);
    const header = { ...placed, ...headOf(now), notes: now.notes ?? '', delivery: now.delivery };
    const dishes = await dishesOnBill(entry);
    const lines = dishes.map(({ asked }) => asked);
    const made = dishes.map(dish => dish.made);
    if (!ticket.takeBackToTicket({ header, lines, made })) return false;
  } else {
    const { body, path } = entry.change.request;
    const lines = body['lines'] as OrderPayloadLine[];
    const made = toldBill(entry)?.lines.slice(-lines.length) ?? [];
    const { data: now } = await api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${billIdIn(path)}`);
    if (!ticket.takeBackToTicket({ header: headOf(now), lines, made })) return false;
  }
  await giveUp(entry);
  toast(
    tr(
      'The items are on a ticket again. Ordering them prints new kitchen tickets: tell the kitchen what it has already.',
    ),
    'notice',
  );
  return true;
}

/** Guests have paid for these dishes, and nothing at the register gets them booked. */
export function needsOffice(entry: Entry, changes: readonly StoredMutation[]): boolean {
  return hasDishes(entry) && isPaid(entry, changes) && !isOffMenu(entry) && !wantsApproval(entry.id);
}

/** Whether money was taken here for the bill of these dishes. */
function isPaid(entry: Entry, changes: readonly StoredMutation[]): boolean {
  return changesOf(entry, changes).some(isRefusedMoney);
}

/** What else waits for the bill of an entry, or for one that was split off it. */
function changesOf(entry: Entry, changes: readonly StoredMutation[]): StoredMutation[] {
  const bills = entry.kind === 'order' ? billsOfOrder(entry.order, changes) : [billIdIn(entry.change.request.path)];
  return changes.filter(({ request }) => bills.includes(billIdIn(request.path)));
}

/** Where the guests of a bill are by now, and who they are. */
function headOf({ channel, sales_type_id = null, table_id, member_id, guest_count }: Order) {
  const idText = (id: number | string | null | undefined) => (id ? String(id) : null);
  return { channel, sales_type_id, table_id: idText(table_id), member_id: idText(member_id), guest_count };
}

async function askForPrices(entry: Entry): Promise<boolean> {
  const { lines = [] } = entry.kind === 'order' ? entry.order.payload : (entry.change.request.body as { lines?: [] });
  const bill = toldBill(entry);
  // The service answers: only what it refused keeps the register offline.
  if (state.offlineMode.active) void workLive();
  const priced = (lines as OrderPayloadLine[]).filter(line => line.price_approval_token);
  for (const line of priced) {
    const made = bill?.lines.find(other => sameId(other.item_id ?? 0, line.item_id ?? 0));
    renewApproval(line.price_approval_token!, await ticket.approveLinePrice(line, made));
  }
  return priced.length > 0;
}
