import type { PublicMenuReply } from '../../shared/records';

/** Nothing about the guest is kept: the next one may use the same phone. */
const PUBLIC_FIELDS = [
  'store',
  'company',
  'terminology',
  'branding',
  'customer_menu',
  'checkout',
  'ordering_rules',
  'table',
  'table_group',
  'categories',
  'items',
  'combos',
  'promotions',
  'fees',
  'fee_bindings',
  'combo_fee_bindings',
  'reviews',
  'language',
] as const satisfies (keyof PublicMenuReply)[];

const LONGEST_TEXT = 1_048_576;
const KEPT_MS = 86_400_000;

interface SavedCatalogEntry {
  at: number;
  value: Partial<PublicMenuReply>;
}

/** Keeps a menu for a time when the service can't be reached. True when it was written. */
export function rememberCatalog(storage: Storage, key: string, reply: PublicMenuReply, now = Date.now()): boolean {
  try {
    if (reply.member || reply.work_context || reply.guest_qr_session) {
      storage.removeItem(key);
      return false;
    }
    const held = PUBLIC_FIELDS.filter(name => Object.hasOwn(reply, name)).map(name => [name, reply[name]]);
    const text = JSON.stringify({ at: now, value: Object.fromEntries(held) } satisfies SavedCatalogEntry);
    if (text.length > LONGEST_TEXT) return false;
    storage.setItem(key, text);
    return true;
  } catch {
    return false;
  }
}

/** The kept menu, while it is no more than a day old. */
export function savedCatalog(storage: Storage, key: string, now = Date.now()): PublicMenuReply | null {
  try {
    const entry: SavedCatalogEntry | null = JSON.parse(storage.getItem(key) ?? 'null');
    return entry && entry.at <= now && now - entry.at <= KEPT_MS ? (entry.value as PublicMenuReply) : null;
  } catch {
    return null;
  }
}
