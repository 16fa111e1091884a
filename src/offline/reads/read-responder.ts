/*
 * Stands in for the service by answering its read addresses from the saved register data. A read
 * first passes the check on sales totals, then its path is held against the patterns in `ANSWERS`,
 * and the handler of the first match builds the reply from a `SavedRead`. Handlers look at the
 * query themselves, as it plays no part in the matching. Undefined means that the device has no
 * answer, while a refusal is thrown as an error with a status and a code.
 */
import type { ReceiptProfile } from '../../print/document/receipt-data';
import type { CashierProfile, Combo, OfflineViews, PosData } from '../../shared/records';
import type { ReplyAt, ReplyTo } from '../../shared/requests/service';
import type { RecordTypes } from '../../shared/requests/service/records';
import type { BrandLogo } from '../../shared/requests/service/settings';
import { sameId } from '../../shared/row-by-id';
import { SHOWS_TOTALS } from '../../shared/sales-totals';
import { currentStore } from '../../shell/current-outlet';
import { state } from '../../shell/state';
import { reports, ticket } from '../../subsystems';
import { missingIn } from '../copy/booked-here';
import { offlineData, offlineFindOrder } from '../offline-data';
import { emptyLedger, withEntry } from '../saved-views';
import { offlineGiftCoupons, offlineMemberWallet } from './member-wallet';
import { offlineSalesReport } from './sales-report';
import { offlineShiftSummary } from './shift-summary';

/** What a read asks of the register data. */
interface SavedRead {
  data: PosData;
  /**
   * An empty object when no views were saved, so handlers can read from it without a check.
   */
  views: OfflineViews;
  programs: NonNullable<OfflineViews['memberPrograms']>;
  /** The part of the path that the answer's pattern leaves open. */
  name: string;
  query: URLSearchParams;
}

/** The answer in the form of the service's; nothing when the device can't give it. */
type Answer = (read: SavedRead) => object | undefined;

/**
 * Answers a read from the register data, or nothing. The answer shares its records with that data, so callers get
 * copies. With `accessOnly`, only whether this person may read it.
 */
export function offlineReadResponse(url: string, accessOnly = false): unknown {
  // Comes before the data is looked up, so a closed address is refused even when nothing is saved
  // or only access is asked. A missing permission doesn't close anything; only `false` does.
  if (state.boot?.permissions?.sales_totals?.read === false && SHOWS_TOTALS.test(url))
    throw forbidden('SALES_TOTALS_FORBIDDEN', 'Your role cannot view turnover or register totals.');
  const data = offlineData();
  // Becomes falsy for an access check, for missing data and for an unreadable URL alike, and all
  // three end in undefined.
  const address = !accessOnly && data && addressOf(url);
  if (!address) return undefined;
  const views = data.offlineViews ?? {};
  const { pathname, searchParams: query } = address;
  for (const { path, answer } of ANSWERS) {
    // Patterns cover the whole path, so `orders` doesn't catch `/api/orders/101`. A pattern
    // without an open part has no first group, and `name` is then empty.
    const match = path.exec(pathname);
    if (match) return answer({ data, views, programs: views.memberPrograms ?? {}, name: match[1] ?? '', query });
  }
  return undefined;
}

function addressOf(url: string): URL | undefined {
  try {
    return new URL(url, location.origin);
  } catch {
    return undefined;
  }
}

function forbidden(code: string, message: string): Error {
  // Callers can tell one refusal from another by `code`, as both have status 403.
  return Object.assign(new Error(message), { status: 403, code });
}

/**
 * This list is built while the module loads. It can name `read`, `shiftSummary`, `ledger` and
 * `salesReport` before they appear because function declarations are hoisted; as `const` functions
 * further down they would fail here.
 */
const ANSWERS = [
  // the session and the register's settings
  read('bootstrap', () => state.boot ?? undefined),
  read('pos-access', (): object => ({ data: { allowed: true, offline: true } })),
  read('cashier-profile', ({ data }) => ({ data: data.cashierProfile })),
  read('cashier-options', ({ data, programs }) => {
    const { salesSettings, paymentMethods } = data;
    return { data: { salesSettings, paymentMethods, cards: programs.cards ?? [] } };
  }),
  read('sales-settings', ({ data }) => found(data.salesSettings)),
  read('payment-methods', ({ data }) => found(data.paymentMethods)),
  read('features/operation_reasons', ({ data }) => ({ data: data.operationReasons ?? [] })),
  read('temporary-guest-qr/config', ({ data }) => ({ data: data.guestQrConfig ?? NO_GUEST_CODES })),
  read('receipt-profile', ({ data, views }) => ({ data: views.receiptProfile ?? receiptProfileOf(data) })),
  read('branding', ({ views }) => ({ data: views.branding ?? ownBranding() })),

  // orders and the floor
  read('orders', ({ data }) => ({ data: data.orders ?? [] })),
  read('orders/:id', ({ name }) => found(offlineFindOrder(name))),
  read('pos-tables', ({ data }) => {
    // The count falls back on the number of saved tables, so `tables` has to be unpacked before
    // it.
    const { tables = [], tableGroups = [], tableCount = tables.length } = data;
    return { data: { tables, table_groups: tableGroups, table_count: tableCount } };
  }),
  read('reservation-availability', ({ views }) => found(views.reservationConfig)),

  // the menu and its prices
  read('sales-types', ({ data }) => ({ data: data.salesTypes ?? [] })),
  read('catalog/item-barcodes', ({ data }) => ({ data: data.itemBarcodes ?? [] })),
  read('catalog/item-fees', ({ data }) => ({ data: data.itemFees?.data ?? [] })),
  read('catalog/item-toppings', ({ data }) => ({ data: data.toppings ?? [] })),
  read('seasonal-prices', ({ data }) => {
    // A missing or zero epoch is replaced by the present time.
    const { seasonalPrices = [], items = [], seasonalEpoch } = data;
    return { data: seasonalPrices, items, epoch_time: seasonalEpoch || Date.now() };
  }),
  read('menu-access', ({ data }) => {
    // An item without the flag stays on the menu; just an explicit `false` takes it off.
    const allowed = (data.items ?? []).filter(item => item.menu_access_allowed !== false);
    return { data: allowed.map(({ id }) => Number(id)) };
  }),
  read('combos/:id/items', read => ofCombo(read, combo => combo.items)),
  read('combos/:id/barcodes', read => ofCombo(read, combo => combo.barcodes)),
  read('combos/:id/fees', read => ofCombo(read, combo => combo.fee_ids?.map(feeOf))),

  // members and offers
  read('member-points-settings', ({ programs }) => ({ data: programs.pointRules ?? {} })),
  read('member-cards', ({ programs }) => ({ data: programs.cards ?? [], stores: state.boot?.stores ?? [] })),
  read('member-topup-plans', ({ programs }) => ({ data: programs.topupPlans ?? [], cards: programs.cards ?? [] })),
  read('coupons', ({ programs }) => ({ data: programs.coupons ?? [] })),
  read('members/:id/wallet', ({ name }) => found(offlineMemberWallet(name))),
  read('members/:id/gifts', ({ programs }) => ({
    data: { coupons: offlineGiftCoupons(programs.coupons ?? []), claims: [] },
  })),
  read('promotions', ({ views }) => ({ data: views.promotions ?? [] })),

  // the cashier's day, and what it came to
  read('attendance/me', ({ data }) => ({ data: data.attendance ?? null })),
  read('attendance/history', ({ views }) => ({ data: views.attendanceHistory ?? [] })),
  read('register-shifts', ({ views }) => ({ data: views.registerShifts ?? [] })),
  read('register-shift-summary', shiftSummary),
  read('bookkeeping', ledger),
  read('pos/bookkeeping', ledger),
  read('reports/sales', salesReport),
  read('pos/reports/sales', salesReport),
  read('receivables', ({ views }) => ({ data: views.receivables ?? { accounts: [], summary: {} } })),

  read('resources/:name', ({ data, name }) => {
    // Turns the address's spelling into the data's: `table-groups` becomes `tableGroups`.
    const member = name.replace(/-([a-z])/g, (_dash, letter: string) => letter.toUpperCase());
    // Inherited names such as `constructor` also fit the pattern, so the key must be the data's
    // own. A key that is there without a value gives an empty list, an absent one no answer.
    return Object.hasOwn(data, member) ? { data: data[member as keyof PosData] ?? [] } : undefined;
  }),
];

/** `:id` may be negative, of a record that the device made. */
function read<Address extends string>(
  address: Address,
  answer: (read: SavedRead) => ReplyAt<'GET', `/api/${Address}`> | undefined,
): { path: RegExp; answer: Answer } {
  // An address has at most one open part, which becomes the first group and thus `name`:
  // `orders/:id` matches `/api/orders/-5` and yields `-5`. A second placeholder would need changes
  // here and in `SavedRead`.
  const pattern = address.replace(':id', '(-?\\d+)').replace(':name', '([a-z-]+)');
  return { path: new RegExp(`^/api/${pattern}$`), answer: answer as Answer };
}

/**
 * The same object goes out in each answer that falls back on it, so changing such an answer in
 * place would change the fallback.
 */
const NO_GUEST_CODES = { enabled: false, default_hours: 0, allowed_hours: [0, 1, 2, 3, 4, 5, 6], recent: [] };

/**
 * For single records, where a missing one means no answer. Lists are answered as empty instead.
 */
function found<Row extends object>(record: Row | null | undefined): { data: Row } | undefined {
  return record ? { data: record } : undefined;
}

function receiptProfileOf({ cashierProfile }: PosData): ReceiptProfile {
  type WithReceipts = CashierProfile & { receipt_profile?: ReceiptProfile };
  // The declared type of the cashier profile lacks `receipt_profile`, hence the cast. Without one,
  // the print rules are still passed on in an otherwise empty profile.
  const { receipt_profile, print_rules = {} } = (cashierProfile ?? {}) as WithReceipts;
  return receipt_profile ?? { layout: {}, printer: {}, print_rules };
}

/** Registers only ask which fees there are. */
function feeOf(id: number): RecordTypes['fees'] {
  // The cast hides that the other fields are absent, so code that reads more than `id` from these
  // fees gets undefined.
  return { id } as RecordTypes['fees'];
}

function ownBranding(): ReplyTo<'GET /api/branding'>['data'] {
  const url = currentStore()?.logo_url;
  // Receipts need no more of it.
  return { company: null, store: url ? ({ url } as BrandLogo) : null };
}

/**
 * A combo that isn't saved gives no answer, while a saved one without the list gives an empty
 * list. The id from the path is text, hence `sameId`.
 */
function ofCombo<Row>(
  { data, name }: SavedRead,
  listOf: (combo: Combo) => Row[] | undefined,
): { data: Row[] } | undefined {
  const combo = data.combos?.find(({ id }) => sameId(id, name));
  return combo && { data: listOf(combo) ?? [] };
}

function shiftSummary({ data, views, query }: SavedRead): ReplyTo<'GET /api/register-shift-summary'> {
  // An empty parameter counts as missing, so the signed-in person is taken. With nobody signed in
  // this is `NaN`, which equals no operator.
  const operator = Number(query.get('operator_id') || state.boot?.user.id);
  const start = Number(query.get('start_time') || 0);
  // Operator and start must both fit, because one person can have several shifts. When none does,
  // the summary is made without a shift.
  const shift = views.registerShifts?.find(
    ({ operator_id, start_time }) => Number(operator_id) === operator && Number(start_time) === start,
  );
  return { data: offlineShiftSummary(shift, data) };
}

function ledger({ data, views }: SavedRead): ReplyTo<'GET /api/pos/bookkeeping'> {
  const saved = views.bookkeeping ?? emptyLedger(data);
  // Starts from the saved ledger and adds the missing entries one by one. If there are none,
  // `books` is the saved ledger itself, which is why the next line marks a copy as offline.
  const books = missingIn(saved.entries).reduce(withEntry, saved);
  return { data: { ...books, offline: true } };
}

/** The one that was saved for this day or month, else what its saved orders come to. */
function salesReport({ data, views, query }: SavedRead): ReplyTo<'GET /api/pos/reports/sales'> {
  if (!ticket.cashierViewAllowed('reports'))
    throw forbidden('POS_REPORT_ADMIN_REQUIRED', 'Sales reports require an admin login.');
  const period = query.get('period') || 'daily';
  // An anchor is a day or a month, such as `2026-03-06`, and makes the key `daily:2026-03-06` with
  // its period.
  const anchor = query.get('anchor') || reports.defaultReportAnchor(period);
  const report = views.salesReports?.[`${period}:${anchor}`] ?? offlineSalesReport(data, period, anchor);
  return { data: { ...report, offline: true } };
}
