type Value = string | number | boolean;

/** A value, one of several, none (null), or one in a range without its end. Undefined asks nothing. */
export type Wanted = Value | null | undefined | readonly Value[] | { from?: number; below?: number };

export interface RecordFilter {
  company?: number | undefined;
  /** The rows of an outlet, or of several, and those of the whole company. */
  store?: number | number[] | undefined;
  ids?: number[] | undefined;
  /** Rows that were deleted only after this time are still there. */
  at?: number | undefined;
  /** By field. "table_ids[]" is any entry of a list, "payments[].id" that field of any entry. */
  where?: Record<string, Wanted>;
  /** A text that one of these fields has within it, in capitals or not. */
  search?: { text: string; in: string[] };
}

export interface Listing extends RecordFilter {
  /** The field to sort by, with a "-" before it for the last ones first; by id without it. */
  sort?: string;
  limit?: number;
  offset?: number;
}

/** The filter as SQL, and the values that belong into it. */
export function conditionsOf({ company, store, ids, at, where = {}, search }: RecordFilter): [sql: string, unknown[]] {
  const conditions = [at === undefined ? 'delete_time IS NULL' : '(delete_time IS NULL OR delete_time > ?)'];
  const values: unknown[] = at === undefined ? [] : [at];
  const add = (condition: string, value: unknown) => {
    conditions.push(condition);
    values.push(value);
  };
  if (company !== undefined) add('company_id = ?', company);
  if (store !== undefined) {
    // What belongs to no outlet is shared by those of its company.
    const outlets = 'IN (SELECT value FROM json_each(?))';
    const shared = `coalesce(company_id IN (SELECT company_id FROM stores WHERE id ${outlets}), TRUE)`;
    conditions.push(`(store_id ${outlets} OR store_id IS NULL AND ${shared})`);
    values.push(...Array(2).fill(JSON.stringify([store].flat())));
  }
  if (ids) add('id IN (SELECT value FROM json_each(?))', JSON.stringify(ids));
  for (const [field, wanted] of Object.entries(where))
    if (wanted !== undefined) conditions.push(ofField(field, found => comparison(found, wanted, values)));
  if (search?.text) {
    const within = search.in.map(field => ofField(field, found => `instr(lower(${found}), ?)`));
    conditions.push(`(${within.join(' OR ')})`);
    values.push(...within.map(() => search.text.toLowerCase()));
  }
  return [conditions.join(' AND '), values];
}

export function orderOf({ sort = 'id' }: Listing): string {
  const field = sort.replace(/^-/, '');
  const direction = sort === field ? '' : ' DESC';
  return field === 'id' ? `id${direction}` : `${fieldOf(field)}${direction}, id${direction}`;
}

/** Indexes are found only by the very words that they were made with. */
export function fieldOf(name: string): string {
  if (!/^\w+$/.test(name)) throw new Error(`"${name}" is no field.`);
  return `body ->> '${name}'`;
}

function ofField(path: string, condition: (found: string) => string): string {
  const [list, field] = path.split(/\[\]\.?/) as [string, string?];
  if (field === undefined) return condition(fieldOf(list));
  fieldOf(list);
  const entry = field ? fieldOf(field).replace('body', 'value') : 'value';
  return `EXISTS (SELECT 1 FROM json_each(body, '$.${list}') WHERE ${condition(entry)})`;
}

function comparison(found: string, wanted: Exclude<Wanted, undefined>, values: unknown[]): string {
  if (wanted === null) return `${found} IS NULL`;
  if (typeof wanted !== 'object') {
    // SQLite reads true as 1.
    values.push(typeof wanted === 'boolean' ? Number(wanted) : wanted);
    return `${found} = ?`;
  }
  if ('from' in wanted || 'below' in wanted) {
    values.push(wanted.from ?? 0, wanted.below ?? Number.MAX_SAFE_INTEGER);
    return `${found} >= ? AND ${found} < ?`;
  }
  values.push(JSON.stringify(wanted));
  return `${found} IN (SELECT value FROM json_each(?))`;
}
