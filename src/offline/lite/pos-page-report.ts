/** Every page of the register that the service may hear of, and how people call it. */
const PAGES = {
  'pos/sale': 'Cashier',
  'pos/tables': 'Tables',
  'pos/catalog': 'Item menu',
  'pos/orders': 'Orders',
  'pos/messages': 'Messages',
  'pos/shift': 'Shift',
  'pos/shift/current': 'Shift / Current',
  'pos/shift/history': 'Shift / History',
  'pos/reports': 'Sales reports',
  'pos/bookkeeping': 'Bookkeeping',
  'pos/attendance': 'Attendance',
  'pos/settings': 'Settings',
  'pos/settings/behavior': 'Settings / Cashier',
  'pos/settings/notifications': 'Settings / Notifications',
  'pos/settings/network': 'Settings / Network',
  'pos/settings/printers': 'Settings / Printer',
  'pos/settings/print-rules': 'Settings / Print settings',
  'pos/settings/templates': 'Settings / Print template',
  'pos/settings/scanner': 'Settings / Barcode scanner',
  'pos/settings/offline': 'Settings / Offline mode',
  'pos/settings/peers': 'Settings / Nearby POS',
  'pos/settings/diagnostics': 'Settings / Hardware diagnostics',
  'pos/settings/about': 'Settings / About',
  'pos/settings/promotions': 'Settings / Promotions',
  'pos/sold-out': 'Sold out',
  'pos/seasonal': 'Seasonal prices',
  'pos/members': 'Members',
  'pos/reservations': 'Reservations',
  'pos/print-tasks': 'Print tasks',
  'pos/delivery': 'Delivery',
  'pos/refresh': 'Data update',
  'pos/checkout': 'Checkout',
  'outside-pos': 'Outside POS',
} as const;

const STATES = {
  ready: 'Viewing',
  loading: 'Loading',
  error: 'Page error',
  locked: 'Screen locked',
  offline: 'Offline mode',
} as const;

/**
 * Both types come from the keys of the tables, which `normalize` also checks at run time, so a new
 * row extends type and check together. Renaming or removing a key makes stored reports that carry
 * it unreadable.
 */
type PageKey = keyof typeof PAGES;
type PageState = keyof typeof STATES;

/** Which page a register shows, and how it fares there. */
export interface PageReport {
  key: PageKey;
  state: PageState;
  visible: boolean;
}

export interface PageInput {
  route: string;
  view: string;
  settingsTab?: string;
  shiftView?: string;
  visible: boolean;
  offline: boolean;
  locked: boolean;
  error: boolean;
  loading: boolean;
}

const LONGEST_REPORT = 256;
const CLOCKS_DIFFER_BY_MS = 5000;
const RECENT_MS = 90_000;

/** The report in what came from elsewhere; nothing when it isn't one. */
export function normalize(value: unknown): PageReport | undefined {
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return undefined;
  const { key, state, visible } = value as Record<string, unknown>;
  if (!isOneOf(PAGES, key) || !isOneOf(STATES, state) || typeof visible !== 'boolean') return undefined;
  // A new object, so that other fields of the input get neither into a stored report nor out of
  // one; `decode` adds `at` back itself.
  return { key, state, visible };
}

/**
 * Looks at own keys only: with `in`, inherited names such as `toString` would pass as a page.
 */
function isOneOf<Names extends object>(names: Names, name: unknown): name is keyof Names {
  return typeof name === 'string' && Object.hasOwn(names, name);
}

/** What this register shows now; nothing for a page that has no name here. */
export function capture(input: PageInput): PageReport | undefined {
  // `normalize` turns a key without a row in the table into undefined, so a new view goes
  // unreported until it has one.
  return normalize({ key: pageKey(input), state: stateOf(input), visible: input.visible === true });
}

function pageKey({ route, view, settingsTab, shiftView }: PageInput): string {
  if (route !== 'pos') return 'outside-pos';
  const detail = { settings: settingsTab, shift: shiftView }[view];
  // Views without a detail rely on the fallback: `sale` gives `pos/sale/undefined`, which isn't in
  // the table, and so becomes `pos/sale`. An unknown settings tab ends up as `pos/settings` the
  // same way.
  const whole = `pos/${view}/${detail}`;
  return isOneOf(PAGES, whole) ? whole : `pos/${view}`;
}

/**
 * A report carries just one state, so the order ranks them: a locked register that is also loading
 * tells `locked`.
 */
function stateOf({ offline, locked, error, loading }: PageInput): PageState {
  if (offline) return 'offline';
  if (locked) return 'locked';
  if (error) return 'error';
  return loading ? 'loading' : 'ready';
}

/**
 * Gives the text that `decode` reads, or nothing for a bad report or time. The version written
 * here must match the one checked there, or no report is read back.
 */
export function encode(value: unknown, time: number): string | undefined {
  const report = normalize(value);
  return report && isTime(time) ? JSON.stringify({ ...report, version: 1, at: time }) : undefined;
}

export function decode(value: unknown): (PageReport & { at: number }) | undefined {
  // Checked before parsing, so that long input costs no JSON work; 256 characters still pass.
  if (typeof value !== 'string' || value.length > LONGEST_REPORT) return undefined;
  try {
    const parsed = JSON.parse(value) as { version?: unknown; at?: unknown } | null;
    const report = normalize(parsed);
    return report && parsed?.version === 1 && isTime(parsed.at) ? { ...report, at: parsed.at } : undefined;
  } catch {
    return undefined;
  }
}

/**
 * A whole number above 0; NaN, Infinity, fractions and strings fail.
 */
function isTime(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) > 0;
}

/** A stored report in words, as of `time`. */
export function describe(
  value: unknown,
  time: number,
): (PageReport & { at: number; label: string; state_label: string; recent: boolean }) | undefined {
  const report = decode(value);
  // The writer's clock may run ahead by up to 5 seconds: with `time` 200000, an `at` of 205000
  // passes and 205001 doesn't.
  if (!report || report.at > time + CLOCKS_DIFFER_BY_MS) return undefined;
  // An `at` slightly ahead gives a negative age, which counts as recent, as does an age of exactly
  // 90000.
  const recent = time - report.at <= RECENT_MS;
  return { ...report, label: PAGES[report.key], state_label: STATES[report.state], recent };
}
