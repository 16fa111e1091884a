import type { CashierProfile, MemberWallet, Order } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { LONGEST_ANSWER_MS } from '../../../shared/requests/time-limit';
import { rowById } from '../../../shared/row-by-id';
import { api, type RequestOptions } from '../../../shell/request/request';
import { page, state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import type { PayingMember, PaymentTerms, SalesOptions } from './payment-terms';

const SAVED_BILL_MS = 4500;

type Outcome<Value> = { value: Value } | { failure: Error };

/** A read that somebody waits for later, and whose failure is told only then. */
function settled<Value>(read: Promise<Value>): Promise<Outcome<Value>> {
  return read.then(
    value => ({ value }),
    (failure: Error) => ({ failure }),
  );
}

export interface PaymentReads {
  store: number;
  read: <Data>(url: string) => Promise<Data>;
  profile: Promise<Outcome<CashierProfile>>;
  options: Promise<Outcome<SalesOptions>>;
  /** How often the outlet's payment settings had been refreshed when these reads began. */
  settingsRevision: number;
}

/**
 * Begins what every payment at the outlet needs, whatever the bill. For one that the service has only just got, saved data
 * must not stand in.
 */
export function startReads(order: Order, savedBill: boolean): PaymentReads {
  const store = Number(order.store_id || state.storeId);
  // At the register, no request waits for good. The office has others that may.
  const usual = state.route === 'pos' ? {} : { timeoutMs: LONGEST_ANSWER_MS };
  const options: RequestOptions = savedBill ? { timeoutMs: SAVED_BILL_MS, backgroundRead: true } : usual;
  const read = async <Data>(url: string) => (await api<{ data: Data }>(url, options)).data;
  return {
    store,
    read,
    options: settled(read<ReplyTo<'GET /api/cashier-options'>['data']>(`/api/cashier-options?store_id=${store}`)),
    profile: settled(read<ReplyTo<'GET /api/cashier-profile'>['data']>(`/api/cashier-profile?store_id=${store}`)),
    settingsRevision: page.paymentSettingsSyncRevision,
  };
}

/** Which copies print, and when the drawer opens, has to be known for sure. */
export async function currentProfile({ profile, store }: PaymentReads, knownWillDo: boolean): Promise<CashierProfile> {
  const outcome = await profile;
  const read = 'value' in outcome ? outcome.value : undefined;
  const known = state.cashierProfile;
  const isOwn = Number(known?.store_id ?? state.storeId) === store;
  const found = read ?? (knownWillDo && isOwn ? known : null);
  if (found) return found;
  const reason = ('failure' in outcome && outcome.failure.message) || tr('Try checkout again.');
  throw new Error(`${tr('Cannot refresh print settings:')} ${reason}`);
}

/** The outlet's options, and whether they are fresh: else the register's own, except for a saved bill. */
export async function currentOptions(
  { options }: PaymentReads,
  savedBill: boolean,
): Promise<SalesOptions & { isFresh: boolean }> {
  const outcome = await options;
  if ('value' in outcome) return { ...outcome.value, isFresh: true };
  const { paymentMethods, salesSettings } = state.posData ?? {};
  if (savedBill || !paymentMethods?.methods?.length) throw outcome.failure;
  return { paymentMethods, salesSettings: salesSettings ?? null, isFresh: false };
}

type Accounts = ReplyTo<'GET /api/receivables'>['data'];

const accountsAt = (store: number): string => `/api/receivables?store_id=${store}&status=active`;

/** Takes over what customers may owe by now, while a payment is open. Where that can't be read, they stay as they are. */
export async function renewAccounts({ order, accounts }: Pick<PaymentTerms, 'order' | 'accounts'>): Promise<void> {
  const url = accountsAt(Number(order.store_id || state.storeId));
  const options = { cache: 'no-store', backgroundRead: true } as const;
  const now = (await api<{ data: Accounts }>(url, options).catch(() => undefined))?.data?.accounts ?? [];
  for (const account of accounts) Object.assign(account, rowById(now, account.id));
}

/** Customers who may still put something on their account. None where they can't be read. */
export async function openAccounts({ read, options, store }: PaymentReads, isCurrent: () => boolean) {
  const begin = () => read<Accounts>(accountsAt(store)).catch(() => undefined);
  // Mostly the register knows already that they are needed: a slow line then answers once, not twice.
  const early = sellsOnCredit(state.posData) ? begin() : undefined;
  const outcome = await options;
  if (!sellsOnCredit('value' in outcome ? outcome.value : state.posData) || !isCurrent()) return [];
  const reply = await (early ?? begin());
  return (reply?.accounts ?? []).filter(
    ({ status, available_credit: credit }) => status === 'active' && (credit == null || Number(credit) > 0),
  );
}

function sellsOnCredit(settings: Partial<SalesOptions> | null | undefined): boolean {
  return !!settings?.paymentMethods?.methods?.some(({ enabled, type }) => enabled && type === 'credit');
}

export async function readWallets(
  { read, store }: PaymentReads,
  members: readonly PayingMember[],
): Promise<Map<number, MemberWallet | null>> {
  const wallets = members.map(async ({ id }) => {
    const wallet = await read<ReplyTo<'GET /api/members/{id}/wallet'>['data']>(
      `/api/members/${id}/wallet?store_id=${store}`,
    ).catch(() => null);
    return [id, wallet] as const;
  });
  return new Map(await Promise.all(wallets));
}
