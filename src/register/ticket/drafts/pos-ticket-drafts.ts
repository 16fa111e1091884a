import { deepCopy } from '../../../shared/deep-copy';
import type { CartLine, CartMeta, Epoch, TicketDraft } from '../../../shared/records';
import { newUuid } from '../../../shared/uuid';

/** Where drafts are kept: usually the browser's local storage. */
export type TextStorage = Pick<Storage, 'getItem' | 'setItem'>;

export interface UnplacedTicket {
  cart: CartLine[];
  meta: CartMeta;
  editingOrderId?: number | null;
}

export interface SaveOptions {
  /** The draft to replace and the revision that the caller knows; none for a new draft. */
  id?: string | null;
  revision?: number | null;
  now?: Epoch;
  newId?: () => string;
}

export type DraftConflict = 'DRAFT_CHANGED' | 'TABLE_DRAFT_EXISTS';

const VERSION = 1;

/** The drafts under a key, the last saved one first. */
export function read(storage: TextStorage, key: string): TicketDraft[] {
  const text = storage.getItem(key);
  if (text === null) return [];
  const stored = JSON.parse(text) as { version?: unknown; drafts?: unknown } | null;
  if (stored?.version !== VERSION || !Array.isArray(stored.drafts)) throw new Error('Invalid draft storage');
  return stored.drafts;
}

/** Keeps a ticket as a new draft, or in place of the one that it came from. */
export function save(
  storage: TextStorage,
  key: string,
  { cart, meta, editingOrderId = null }: UnplacedTicket,
  { id = null, revision = null, now = Date.now(), newId = newUuid }: SaveOptions = {},
): TicketDraft {
  if (!cart.length) throw new Error('Empty draft');
  const drafts = read(storage, key);
  const previous = id === null ? undefined : drafts.find(draft => draft.id === id);
  if (id !== null && previous?.revision !== revision) throw conflict('DRAFT_CHANGED');

  const others = drafts.filter(draft => draft !== previous);
  const place = placeOf({ cart, meta, editingOrderId });
  if (place && others.some(draft => placeOf(draft) === place)) throw conflict('TABLE_DRAFT_EXISTS');

  const draft: TicketDraft = {
    id: previous?.id ?? newId(),
    revision: (previous?.revision ?? 0) + 1,
    created_at: previous?.created_at ?? now,
    updated_at: now,
    ...deepCopy({ cart, meta, editingOrderId }),
  };
  write(storage, key, [draft, ...others]);
  return draft;
}

/** Forgets a draft, unless another window saved it again in the meantime. */
export function remove(storage: TextStorage, key: string, id: string, revision: number | null): void {
  const drafts = read(storage, key);
  const position = drafts.findIndex(draft => draft.id === id);
  if (position < 0) return;
  if (drafts[position]!.revision !== revision) throw conflict('DRAFT_CHANGED');
  drafts.splice(position, 1);
  write(storage, key, drafts);
}

function write(storage: TextStorage, key: string, drafts: TicketDraft[]): void {
  storage.setItem(key, JSON.stringify({ version: VERSION, drafts }));
}

/**
 * A table takes one unplaced ticket from each menu. What adds to a bill belongs to that, wherever its guests sit; other
 * channels and guests without a table are free.
 */
function placeOf({ meta: { channel, table_id, sales_type_id }, editingOrderId }: UnplacedTicket): string {
  return channel === 'dine_in' && table_id && !editingOrderId ? `${table_id} ${sales_type_id}` : '';
}

function conflict(code: DraftConflict): Error {
  return Object.assign(new Error(code), { code });
}
