import type { Row } from '../../shared/local-changes';
import type { LocalChange, LocalRevision, Order } from '../../shared/records';
import type { ChangePage } from '../../shared/requests/service/local-register';

/** How the register reads what changed, and where it puts it. */
export interface Refresh {
  storeId: number;
  /** Where the register's data stands, and where the service's does. */
  seen: LocalRevision;
  revision: LocalRevision;
  read: (url: string) => Promise<{ data?: unknown }>;
  apply: (changes: LocalChange[]) => Promise<unknown>;
  /** The outlet's settings, which change as a whole. */
  configuration: () => Promise<LocalChange[]>;
  /** Orders under the ids that the register knows them by; an order that is gone comes as its id alone. */
  normalizeOrders: (orders: Order[], deletedId?: number) => LocalChange[] | Promise<LocalChange[]>;
  /** Completes a combo with its details. */
  combo: (row: Row) => unknown;
  /** The session is still the same. */
  current?: () => boolean;
  allowed?: (section: string) => boolean;
}

/** How it ended; after a reset only a whole new copy helps. */
export type Refreshed = { updated: true } | { reset: true } | { cancelled: true };

const AT_ONCE = 40;
const COLLECTIONS = [
  'items',
  'categories',
  'options',
  'variants',
  'toppings',
  'members',
  'combos',
  'fees',
  'reservations',
];

/** Reads only what changed between two revisions. */
export async function refreshRecords(refresh: Refresh): Promise<Refreshed> {
  const { seen, revision, current = () => true, allowed = () => true } = refresh;
  for (const scope of ['catalog', 'orders'] as const) {
    let more = Number(seen[scope]) !== Number(revision[scope]);
    let cursor: object | null | undefined;
    while (more) {
      const page = await readPage(refresh, scope, cursor);
      if (page.reset) return { reset: true };
      for (const [section, keys] of keysBySection(page)) {
        if (!current()) return { cancelled: true };
        if (!allowed(section)) continue;
        const changes = await changesOf(refresh, section, [...keys]);
        for (let row = 0; row < changes.length; row += AT_ONCE) {
          if (!current()) return { cancelled: true };
          await refresh.apply(changes.slice(row, row + AT_ONCE));
          // Whoever stands at the register comes first.
          await new Promise(done => setTimeout(done, 0));
        }
      }
      cursor = page.next;
      more = !!cursor;
    }
  }
  return current() ? { updated: true } : { cancelled: true };
}

async function readPage(
  { storeId, seen, revision, read }: Refresh,
  scope: keyof LocalRevision,
  cursor: object | null | undefined,
): Promise<ChangePage> {
  const span = `store_id=${storeId}&scope=${scope}&since=${seen[scope]}&until=${revision[scope]}`;
  const place = cursor ? `&cursor=${encodeURIComponent(JSON.stringify(cursor))}` : '';
  return ((await read(`/api/pos/local-changes?${span}${place}`)).data ?? {}) as ChangePage;
}

/** Each record once, however often it changed. */
function keysBySection({ changes = [] }: ChangePage): Map<string, Set<string>> {
  const sections = new Map<string, Set<string>>();
  for (const { section, record_key } of changes) {
    const keys = sections.get(section) ?? new Set();
    sections.set(section, keys.add(String(record_key)));
  }
  return sections;
}

async function changesOf(refresh: Refresh, section: string, keys: string[]): Promise<LocalChange[]> {
  const { storeId, read, configuration } = refresh;
  if (section === 'configuration') return configuration();
  if (section === 'orders') return changedOrders(refresh, keys);
  if (section === 'registerShifts') {
    const { data } = await read(`/api/register-shifts?store_id=${storeId}&limit=50`);
    return [{ section: 'views.registerShifts', key: '$', value: data }];
  }
  if (COLLECTIONS.includes(section)) return changedRows(refresh, section, keys);
  throw new Error('Update this POS to read the new saved data section');
}

async function changedOrders({ read, normalizeOrders }: Refresh, ids: string[]): Promise<LocalChange[]> {
  const changes: LocalChange[] = [];
  for (const id of ids) {
    const order = await read(`/api/orders/${encodeURIComponent(id)}`).catch((failure: { status?: number }) => {
      if (failure?.status === 404) return undefined;
      throw failure;
    });
    changes.push(...(await (order ? normalizeOrders([order.data as Order]) : normalizeOrders([], Number(id)))));
  }
  return changes;
}

/** What the service no longer lists is gone. */
async function changedRows({ storeId, read, combo }: Refresh, name: string, keys: string[]): Promise<LocalChange[]> {
  const ids = keys.map(Number);
  if (!ids.every(id => Number.isSafeInteger(id) && id > 0)) throw new Error('Invalid saved catalog identity');
  const view = name === 'items' ? '&view=pos-menu' : '';
  const { data: rows } = await read(`/api/resources/${name}?store_id=${storeId}&ids=${ids.join(',')}${view}`);
  if (!Array.isArray(rows)) throw new Error('Invalid catalog update');
  if (name === 'combos') for (const row of rows) await combo(row);
  const found = new Map(rows.map(row => [Number(row.id), row]));
  return ids.map(id => ({ section: `data.${name}`, key: String(id), value: found.get(id) ?? null }));
}
