import type Database from 'better-sqlite3';
import type { Row } from '../demo/demo-business';

export interface RecordFilter {
  company?: number | undefined;
  /** An outlet's own rows and those of its whole company. */
  store?: number | undefined;
  ids?: number[] | undefined;
}

export type Fields = Record<string, unknown>;

/** Records with a number for an id: one JSON document each, so that a new type needs no new table. */
export class Records {
  constructor(
    private readonly db: Database.Database,
    private readonly now: () => number,
  ) {
    db.exec(`CREATE TABLE IF NOT EXISTS records (
      type TEXT NOT NULL,
      id INTEGER NOT NULL,
      company_id INTEGER,
      store_id INTEGER,
      update_time INTEGER NOT NULL,
      delete_time INTEGER,
      body TEXT NOT NULL,
      PRIMARY KEY (type, id)
    ) WITHOUT ROWID`);
  }

  list<T extends Row = Row>(type: string, { company, store, ids }: RecordFilter = {}): T[] {
    const conditions = ['type = ?', 'delete_time IS NULL'];
    const values: unknown[] = [type];
    if (company !== undefined) {
      conditions.push('company_id = ?');
      values.push(company);
    }
    if (store !== undefined) {
      conditions.push('(store_id IS NULL OR store_id = ?)');
      values.push(store);
    }
    if (ids) {
      conditions.push('id IN (SELECT value FROM json_each(?))');
      values.push(JSON.stringify(ids));
    }
    const select = this.db.prepare<unknown[], { body: string }>(
      `SELECT body FROM records WHERE ${conditions.join(' AND ')} ORDER BY id`,
    );
    return select.all(...values).map(({ body }) => JSON.parse(body) as T);
  }

  get<T extends Row = Row>(type: string, id: number): T | undefined {
    return this.list<T>(type, { ids: [id] })[0];
  }

  /** Ids of deleted rows are never given again. */
  create(type: string, fields: Fields): Row {
    const last = this.db.prepare<[string], { id: number | null }>('SELECT max(id) AS id FROM records WHERE type = ?');
    const time = this.now();
    const id = Math.max(last.get(type)?.id ?? 0, 0) + 1;
    return this.write('INSERT', type, { ...fields, id, create_time: time, update_time: time });
  }

  /** The new version is always later than the one before, even within a millisecond. */
  change(type: string, row: Row, fields: Fields): Row {
    const update_time = Math.max(this.now(), Number(row.update_time) + 1);
    return this.write('REPLACE', type, { ...row, ...fields, id: row.id, update_time });
  }

  remove(type: string, row: Row): void {
    this.change(type, row, { delete_time: this.now() });
  }

  /** Adds the rows that aren't there yet, deleted ones included. */
  addMissing(type: string, rows: Row[]): void {
    for (const row of rows) this.write('INSERT OR IGNORE', type, { update_time: this.now(), ...row });
  }

  /** Whether the row, or any of the type, was ever there. */
  has(type: string, id?: number): boolean {
    const row = this.db.prepare('SELECT 1 FROM records WHERE type = ? AND id = coalesce(?, id) LIMIT 1');
    return row.get(type, id ?? null) !== undefined;
  }

  /** All of it is stored, or nothing. */
  together<T>(work: () => T): T {
    return this.db.transaction(work)();
  }

  private write(how: 'INSERT' | 'INSERT OR IGNORE' | 'REPLACE', type: string, row: Row): Row {
    const { id, company_id = null, store_id = null, update_time, delete_time = null } = row;
    this.db
      .prepare(`${how} INTO records VALUES (?, ?, ?, ?, ?, ?, ?)`)
      .run(type, id, company_id, store_id, update_time, delete_time, JSON.stringify(row));
    return row;
  }
}
