import type Database from 'better-sqlite3';
import type { Row } from '../demo/demo-business';
import type { ChangeLog } from './change-log';
import { conditionsOf, fieldOf, type Listing, orderOf, type RecordFilter } from './record-filter';

export type Fields = Record<string, unknown>;

interface Page<T> {
  data: T[];
  meta: { page: number; page_count: number; total: number };
}

/** Fields of a row whose type names them can't be called otherwise. */
type FieldsOf<T> = Row extends T ? Fields : { [Field in keyof T as string extends Field ? never : Field]?: T[Field] };

/**
 * Records with a number for an id. Each type has a table of its own, made when it is first asked for, with a JSON
 * document a row: a new type or field needs nothing here. In SQL, "item-fees" is `item_fees`.
 */
export class Records {
  private readonly tables = new Map<string, string>();
  private readonly statements = new Map<string, Database.Statement<unknown[]>>();

  constructor(
    private readonly db: Database.Database,
    private readonly now: () => number,
    private readonly changes: ChangeLog,
  ) {
    // Whoever asks for an outlet's rows looks there, too.
    this.table('stores');
  }

  get<T extends Row = Row>(type: string, id: number): T | undefined {
    return this.first<T>(type, { ids: [id] });
  }

  first<T extends Row = Row>(type: string, listing: Listing): T | undefined {
    return this.list<T>(type, { ...listing, limit: 1 })[0];
  }

  list<T extends Row = Row>(type: string, listing: Listing = {}): T[] {
    const [conditions, values] = conditionsOf(listing);
    const { limit = -1, offset = 0 } = listing;
    const sql = `SELECT body FROM ${this.table(type)} WHERE ${conditions} ORDER BY ${orderOf(listing)} LIMIT ? OFFSET ?`;
    const rows = this.prepared(sql).all(...values, limit, offset) as { body: string }[];
    return rows.map(({ body }) => JSON.parse(body) as T);
  }

  count(type: string, filter: RecordFilter = {}): number {
    const [conditions, values] = conditionsOf(filter);
    const row = this.prepared(`SELECT count(*) AS count FROM ${this.table(type)} WHERE ${conditions}`).get(...values);
    return (row as { count: number }).count;
  }

  /** How many rows there are of each value of a field, and what another field adds up to. The most come first. */
  groups(
    type: string,
    filter: RecordFilter,
    by: string,
    summed: string,
  ): { label: string; count: number; sum: number }[] {
    const [conditions, values] = conditionsOf(filter);
    const columns = `${fieldOf(by)} AS label, count(*) AS count, sum(${fieldOf(summed)}) AS sum`;
    const sql = `SELECT ${columns} FROM ${this.table(type)} WHERE ${conditions} GROUP BY label ORDER BY count DESC`;
    return this.prepared(sql).all(...values) as { label: string; count: number; sum: number }[];
  }

  /** One page of a list, and what a pager shows of the whole. */
  page<T extends Row = Row>(type: string, listing: Listing, page: number, size: number): Page<T> {
    const total = this.count(type, listing);
    const data = this.list<T>(type, { ...listing, limit: size, offset: (page - 1) * size });
    return { data, meta: { page, page_count: Math.max(1, Math.ceil(total / size)), total } };
  }

  /** Ids of deleted rows are never given again. */
  create<T extends Row = Row>(type: string, fields: FieldsOf<T>): T {
    const last = this.prepared(`SELECT max(id) AS id FROM ${this.table(type)}`).get() as { id: number | null };
    const time = this.now();
    const id = Math.max(last.id ?? 0, 0) + 1;
    return this.noted(
      'created',
      type,
      this.write('INSERT', type, { ...fields, id, create_time: time, update_time: time } as Row as T),
    );
  }

  /** The new version is always later than the one before, even within a millisecond. */
  change<T extends Row>(type: string, row: T, fields: FieldsOf<T>, action = 'changed'): T {
    const update_time = Math.max(this.now(), Number(row.update_time) + 1);
    const changed = this.write('REPLACE', type, { ...row, ...fields, id: row.id, update_time });
    return this.noted(changed.delete_time ? 'removed' : action, type, changed);
  }

  /** Keeps something beside what the row says: it stays the same version, and nobody hears of it. */
  annotate<T extends Row>(type: string, row: T, fields: FieldsOf<T>): T {
    return this.write('REPLACE', type, { ...row, ...fields });
  }

  remove(type: string, row: Row): void {
    this.change(type, row, { delete_time: this.now() });
  }

  /** Leaves nothing of the row but its id, which is never given again. */
  erase(type: string, { id, company_id = null, store_id = null }: Row): void {
    const time = this.now();
    const row = { id, company_id, store_id, update_time: time, delete_time: time };
    this.noted('removed', type, this.write('REPLACE', type, row));
  }

  /** The same for all of a company's rows, or of an outlet's. Nobody who would hear of it is left. */
  eraseAll(type: string, filter: RecordFilter): number {
    const [conditions, values] = conditionsOf(filter);
    const time = this.now();
    const rest = `json_object('id', id, 'company_id', company_id, 'store_id', store_id, 'update_time', ${time}, 'delete_time', ${time})`;
    const sql = `UPDATE ${this.table(type)} SET update_time = ${time}, delete_time = ${time}, body = ${rest} WHERE ${conditions}`;
    return this.prepared(sql).run(...values).changes;
  }

  /** Every type that has a table so far. */
  types(): string[] {
    const sql = `SELECT name FROM sqlite_schema WHERE type = 'table' AND EXISTS (
      SELECT 1 FROM pragma_table_info(sqlite_schema.name) WHERE name = 'body') ORDER BY name`;
    return this.query<{ name: string }>(sql, {}).map(({ name }) => name.replaceAll('_', '-'));
  }

  /** Adds the rows that aren't there yet, deleted ones included. They were always there: nobody hears of it. */
  addMissing(type: string, rows: Row[]): void {
    for (const row of rows) this.write('INSERT OR IGNORE', type, { update_time: this.now(), ...row });
  }

  /** Whether the row, or any of the type, was ever there. */
  has(type: string, id?: number): boolean {
    const row = this.prepared(`SELECT 1 FROM ${this.table(type)} WHERE id = coalesce(?, id) LIMIT 1`);
    return row.get(id ?? null) !== undefined;
  }

  /** All of it is stored, or nothing. */
  together<T>(work: () => T): T {
    return this.db.transaction(work)();
  }

  /** The same for work that waits on its way, with what others store meanwhile. A failure takes nothing back. */
  async togetherWith(work: () => Promise<void>): Promise<void> {
    if (this.db.inTransaction) return work();
    this.db.exec('BEGIN');
    try {
      await work();
    } finally {
      if (this.db.inTransaction) this.db.exec('COMMIT');
    }
  }

  /** Finds rows by these fields without reading all of them. */
  index(type: string, fields: string[]): void {
    const table = this.table(type);
    for (const field of fields)
      this.db.exec(`CREATE INDEX IF NOT EXISTS "${type} by ${field}" ON ${table} (${fieldOf(field)})`);
  }

  /** Names a query for others to stand on. */
  view(name: string, sql: string): void {
    this.db.exec(`CREATE TEMP VIEW IF NOT EXISTS ${name} AS ${sql}`);
  }

  /** The rows of a query of one's own, which names its values: `@store`. */
  query<T = Fields>(sql: string, values: Fields): T[] {
    return this.prepared(sql).all(values) as T[];
  }

  private noted<T extends Row>(action: string, type: string, row: T): T {
    this.changes.announce(type, row, action);
    return row;
  }

  private write<T extends Row>(how: 'INSERT' | 'INSERT OR IGNORE' | 'REPLACE', type: string, row: T): T {
    const { id, company_id = null, store_id = null, update_time, delete_time = null } = row;
    this.prepared(`${how} INTO ${this.table(type)} VALUES (?, ?, ?, ?, ?, ?)`).run(
      ...[id, company_id, store_id, update_time, delete_time, JSON.stringify(row)],
    );
    return row;
  }

  private table(type: string): string {
    const known = this.tables.get(type);
    if (known) return known;
    if (!/^[a-z][a-z-]*$/.test(type)) throw new Error(`"${type}" is no type of records.`);
    const name = `"${type.replaceAll('-', '_')}"`;
    this.db.exec(`CREATE TABLE IF NOT EXISTS ${name} (
      id INTEGER PRIMARY KEY,
      company_id INTEGER,
      store_id INTEGER,
      update_time INTEGER NOT NULL,
      delete_time INTEGER,
      body TEXT NOT NULL
    )`);
    this.tables.set(type, name);
    return name;
  }

  private prepared(sql: string): Database.Statement<unknown[]> {
    const known = this.statements.get(sql);
    if (known) return known;
    const statement = this.db.prepare<unknown[]>(sql);
    this.statements.set(sql, statement);
    return statement;
  }
}
