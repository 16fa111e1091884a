/*
 * Describes each kind of record as data and reads its records for the current outlet. One
 * description serves two screens: `fields` shape the edit dialog and `columns` the list. The
 * records come through the request cache under a key of kind and outlet, and `force` asks for them
 * anew.
 */
import type { FeatureRecord } from '../../../shared/records';
import { currentStore } from '../../../shell/current-outlet';
import { api } from '../../../shell/request/request';
import { cachedPosRequest } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { dateTime } from '../../../shell/texts/store-time';

/** "select:" is followed by the values to choose from. */
export type FeatureField = readonly [name: string, label: string, kind: string];

export interface FeatureKind {
  /** One such record, as sentences call it. */
  title: string;
  /** Guests wrote them: none are made here. */
  readonly?: true;
  /**
   * In the order of the dialog. Each name is also the key in the record's `data`.
   */
  fields: readonly FeatureField[];
  /**
   * The text is plain and is escaped by the list; the last part is a class for the column.
   */
  columns: readonly (readonly [heading: string, text: (record: FeatureRecord) => string, className?: string])[];
}

/**
 * The key is also the part of the service's address that names the kind.
 */
const KINDS: Record<string, FeatureKind> = {
  evaluations: {
    title: 'evaluation',
    readonly: true,
    fields: [
      ['rating', 'Rating (1–5)', 'rating'],
      ['content', 'Feedback', 'textarea'],
      ['customer_name', 'Customer name', 'text'],
      ['phone', 'Phone', 'text'],
      ['email', 'Email', 'email'],
    ],
    columns: [
      ['Customer', record => textIn(record, 'customer_name') || record.name],
      ['Contact', record => textIn(record, 'email') || textIn(record, 'phone') || tr('Guest')],
      ['Rating', record => `${textIn(record, 'rating') || '—'} / 5`],
      ['Feedback', record => textIn(record, 'content') || '—'],
      ['Time', record => dateTime(record.create_time), 'date'],
    ],
  },
};

/**
 * Missing data and null both give '', which lets the columns fall back with `||`: a rating of 5
 * reads "5 / 5", none reads "— / 5".
 */
const textIn = ({ data }: FeatureRecord, field: string): string => String(data?.[field] ?? '');

/**
 * Looks at own keys only, so a word such as "constructor" is refused like any unknown kind.
 */
export function featureKind(kind: string): FeatureKind {
  const found = Object.hasOwn(KINDS, kind) && KINDS[kind];
  if (!found) throw new Error(`There are no records of the kind "${kind}".`);
  return found;
}

/** The records of a kind at the current outlet, read once in a cache generation. */
export function featureRecords(kind: string, force = false): Promise<FeatureRecord[]> {
  // Taken once, so that the cache key and the address name the same outlet even if another is
  // chosen before `load` runs.
  const { storeId } = state;
  const load = async () => {
    const company = currentStore()?.company_id ?? '';
    const { data } = await api<{ data: unknown }>(`/api/features/${kind}?store_id=${storeId}&company_id=${company}`);
    // A reply that holds no list counts as no records, so callers can search and draw it without a
    // check.
    return Array.isArray(data) ? (data as FeatureRecord[]) : [];
  };
  return cachedPosRequest(`features:${kind}:${storeId}`, force, load, Number.POSITIVE_INFINITY);
}
