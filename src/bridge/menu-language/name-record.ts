/** A catalog row or a line of a ticket: whatever may carry names. */
export interface NamedRow {
  original_name?: unknown;
  name?: unknown;
  item_name?: unknown;
  name_en?: unknown;
  name_id?: unknown;
  name_zh?: unknown;
  name_ko?: unknown;
  name_ja?: unknown;
  bilingual_name?: unknown;
  item_bilingual_name?: unknown;
}

const NAME_FIELDS: readonly (keyof NamedRow)[] = [
  'original_name',
  'name',
  'item_name',
  'name_en',
  'name_id',
  'name_zh',
  'name_ko',
  'name_ja',
  'bilingual_name',
  'item_bilingual_name',
];

/** The names of one row. The same record comes back as long as none of them changes. */
export interface NameRecord {
  readonly values: readonly unknown[];
  /** Without blanks around them and without repeats. */
  readonly names: readonly string[];
  readonly signature: string;
}

const NO_NAMES: NameRecord = { values: [], names: [], signature: '' };
const records = new WeakMap<object, NameRecord>();

export function nameRecord(row: NamedRow | null | undefined): NameRecord {
  if (typeof row !== 'object' || row === null) return NO_NAMES;
  const known = records.get(row);
  if (known && NAME_FIELDS.every((field, index) => known.values[index] === row[field])) return known;
  const values = NAME_FIELDS.map(field => row[field]);
  const names = [...new Set(values.map(cleanName).filter(Boolean))];
  const record = { values, names, signature: names.join('\0') };
  records.set(row, record);
  return record;
}

/** Empty for anything but text. */
export function cleanName(value: unknown): string {
  return typeof value === 'string' ? value.trim() : '';
}
