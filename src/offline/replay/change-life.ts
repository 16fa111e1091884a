import { billIdIn, isOpenBill } from '../../shared/bills';
import { balanceDue, covers, money } from '../../shared/money/money';
import type { Order, PaymentType, StoredMutation, StoredOrder } from '../../shared/records';
import { isRefusal } from '../../shared/requests/refusal';
import type { ReplyTo } from '../../shared/requests/service';
import type { api } from '../../shell/request/request';
import { tr } from '../../shell/texts/language';
import { isMemo, laidOverBill } from './bill-conflict';

/*
 * The life of all that a tablet has saved, with a register database and without one:
 *
 * - It waits, and goes out by itself. Whatever is no answer of the service about it leaves it waiting, and all that came after it.
 *   What fails each time can be set aside by hand (`stuck-work.ts`).
 * - It is refused, when the service says no and `mend` finds nothing that can be done without asking. It stays on the device,
 *   and holds back only what needs it (`HeldBack`). The register's status tells of it and offers what helps (`remedies.ts`).
 * - It is settled, when the service has it, when nothing is left to do about it, or when somebody has given it up.
 */

/** Refusals that say nothing about the entry that was sent. */
const PASSING_CODES = ['LOCAL_DEPENDENCY_PENDING', 'OFFLINE_OPERATION_IN_PROGRESS', 'ZAZAVEVO_CASHIER_REQUIRED'];
const READ_MS = 6500;

export type Failure = Error & { status?: number; code?: string };

export function isPassing({ code = '' }: Failure): boolean {
  return PASSING_CODES.includes(code);
}

/** Only an answer of the service about the entry itself decides what becomes of it. */
export function isRefused(failure: Failure): boolean {
  return isRefusal(failure) && failure.status !== 401 && !isPassing(failure);
}

/** Why something was refused, and who can help where it is about the person and not about the work. */
export function reasonOf({ message, status, code = '' }: Failure): string {
  const isForbidden = status === 403 && !code.startsWith('ADMIN_APPROVAL');
  return isForbidden ? `${tr(message)} ${tr('Ask an admin to allow it in the office until this is sent.')}` : message;
}

/** A saved request as the service knows its records. */
type Addressed = Pick<StoredMutation['request'], 'path' | 'body'>;

/**
 * What can be done about a refused change without asking anybody: the change as it should go out again, or "moot" when
 * nothing is left to do about it. No refusal says what stands against the change: the bill does.
 */
export async function mend(
  change: StoredMutation,
  { path, body }: Addressed,
  { status }: Failure,
  request: typeof api,
): Promise<StoredMutation | 'moot' | undefined> {
  const id = billIdIn(path);
  const isMoneyless = isPayment(change) && !movesMoney(change);
  const mayBeOutdated = status === 409 && (isMove(change) || !!body['expected_update_time']);
  // Who may not take payments needs an admin, whatever the bill says.
  const isOfBill = isPayment(change) && status !== 403;
  if (!(id > 0) || !(isOfBill || mayBeOutdated)) return undefined;
  const bill = await readBill(request, id);
  // Nobody sits there any more, nothing is made for them, and nobody has to pay.
  if (!isOpenBill(bill)) return isMoneyless || isMove(change) || isMemo(body) ? 'moot' : undefined;
  if (isPayment(change)) return isMoneyless ? undefined : upToDue(change, bill);
  const carried = body['expected_update_time'] ? laidOverBill(change, body, bill) : undefined;
  return carried && { ...change, request: { method: change.request.method, path, body: carried } };
}

/**
 * The office has lowered a price since the guests paid and left: their money is booked up to what the bill costs now, and the
 * cashier hears of the rest. Where somebody has changed or paid the bill itself, a person has to look.
 */
function upToDue(change: StoredMutation, bill: Order): StoredMutation | undefined {
  const { request, optimistic } = change;
  const { body } = request;
  const told = optimistic?.data as Order | undefined;
  const amount = Number(body['amount']);
  // The office may have lowered it before.
  const given = optimistic?.given ?? amount;
  if (!told?.lines || dishesIn(told) !== dishesIn(bill) || Number(body['points_used'])) return undefined;
  const due = balanceDue(bill);
  const isPaidMore = !covers(Number(told.paid_total) - given, Number(bill.paid_total));
  if (isPaidMore || !(due > 0 && due < amount)) return undefined;
  const booked: Record<string, unknown> = { ...body, amount: due };
  // Only cash is handed over.
  if ('tendered_amount' in body) booked['tendered_amount'] = money(due + Number(body['tendered_amount']) - amount);
  return { ...change, optimistic: { ...optimistic, given }, request: { ...request, body: booked } };
}

function dishesIn({ lines }: Pick<Order, 'lines'>): string {
  const dishes = lines.map(({ item_id, combo_id, item_name, quantity }) => {
    const product = combo_id ? `combo ${combo_id}` : item_id ? `item ${item_id}` : item_name;
    return `${product} ${Number(quantity)}`;
  });
  return dishes.sort().join();
}

export async function readBill(request: typeof api, id: number): Promise<Order> {
  const options = { offlineReplay: true, backgroundRead: true, cache: 'no-store', timeoutMs: READ_MS } as const;
  return (await request<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${id}`, options)).data;
}

export function isAddition({ request: { method, path } }: StoredMutation): boolean {
  return method === 'POST' && /\/lines$/.test(path);
}

export function isPayment({ request }: StoredMutation): boolean {
  return /^\/api\/orders\/-?\d+\/payments$/.test(request.path);
}

/** Paid without a guest giving anything to the cashier: whoever is refused has lost nothing. */
const MONEYLESS: readonly (PaymentType | undefined)[] = ['member_card', 'points', 'credit', 'free'];

/** Whether the cashier has taken money that would be missing. */
export function movesMoney({ request: { path }, optimistic }: StoredMutation): boolean {
  if (/\/topups$/.test(path)) return true;
  if (!/\/payments$/.test(path)) return false;
  return !MONEYLESS.includes((optimistic?.data as Partial<Order> | undefined)?.payments?.at(-1)?.payment_method_type);
}

/** What later changes of a record lack, the least first: its place among the tables, a change, dishes, or all of it. */
const LACKS = ['place', 'change', 'dishes', 'record'] as const;
type Lack = (typeof LACKS)[number];

/**
 * The records that refused work is about: later changes of the same one wait, so that it keeps their order. Payments go as soon
 * as the service has their bill, and guests order and pay at whichever table they sit. What they order goes behind refused
 * dishes only: the kitchen cooks it, and nobody may pay the bill without it.
 */
export class HeldBack {
  readonly #records = new Map<string, Lack>();

  addOrder({ localOrder }: StoredOrder): void {
    this.#records.set(`orders ${localOrder?.id}`, 'record');
  }

  add(change: StoredMutation): void {
    const record = recordOf(change);
    if (record && !isPayment(change)) {
      const lack = isMove(change) ? 'place' : isAddition(change) ? 'dishes' : 'change';
      const known = this.#records.get(record);
      if (!known || LACKS.indexOf(known) < LACKS.indexOf(lack)) this.#records.set(record, lack);
    }
    // An answer about a bill that was made here names it too: that one is no news.
    for (const made of madeBy(change)) if (made !== record) this.#records.set(made, 'record');
  }

  /** The service has taken the record of this change after all. */
  release(change: StoredMutation): void {
    this.#records.delete(recordOf(change) ?? '');
  }

  holds(change: StoredMutation): boolean {
    const lack = this.#records.get(recordOf(change) ?? '');
    if (lack === 'place') return isMove(change);
    if (lack === 'change') return !isPayment(change) && !isAddition(change);
    return lack === 'record' || (lack === 'dishes' && !isPayment(change));
  }
}

function isMove({ request: { method, path, body } }: StoredMutation): boolean {
  return method === 'PATCH' && /^\/api\/orders\/-?\d+$/.test(path) && Object.hasOwn(body ?? {}, 'table_id');
}

const KIND = '^/api/(?:kitchen/|resources/|pos/)?([a-z-]+)';

/** The record that a change is about; nothing when it makes one. A cashier's shifts follow each other. */
function recordOf({ request }: StoredMutation): string | undefined {
  if (request.path.startsWith('/api/register-shifts')) return 'register-shifts';
  const [, kind, id] = new RegExp(`${KIND}/(-?\\d+)(?=[/?]|$)`).exec(request.path) ?? [];
  return id && `${kind} ${id}`;
}

function madeBy({ request, optimistic }: StoredMutation): string[] {
  const [, kind] = new RegExp(KIND).exec(request.path) ?? [];
  const { id, separated } = (optimistic?.data ?? {}) as { id?: number; separated?: { id: number } };
  return [id, separated?.id].filter(made => Number(made) < 0).map(made => `${kind} ${made}`);
}
