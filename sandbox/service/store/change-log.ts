import { AsyncLocalStorage } from 'node:async_hooks';
import type Database from 'better-sqlite3';
import type { Row } from '../demo/demo-business';
import type { Fields } from './records';

/** Who changes something; nothing is known of what the service does by itself. */
export interface Author {
  user_id: number | null;
  /** The Android register that it was done on. */
  device_id: string | null;
}

export interface Change extends Author {
  /** Rises with every change of any record. */
  revision: number;
  type: string;
  record_id: number;
  company_id: number | null;
  /** None for what all outlets of a company share. */
  store_id: number | null;
  /** "created", "changed", "removed", or what happened beside: "items-added". */
  action: string;
  /** What the record itself doesn't tell. */
  detail: Fields;
  time: number;
}

export interface ChangeFilter {
  company: number;
  store?: number;
  types?: readonly string[];
  /** The last revision that is asked for. */
  until?: number;
  /** What happened so doesn't count. */
  without?: string;
}

/** Older changes are forgotten: who saw none of them since has to read everything again. */
const KEPT = 20_000;

/**
 * What changed, in which order, by whom and on which device. Every write of a record notes itself here; streams and
 * copies of an outlet read on from the last revision that they saw.
 */
export class ChangeLog {
  private readonly authors = new AsyncLocalStorage<Author>();
  private readonly listeners = new Set<() => void>();
  private isTelling = false;

  constructor(
    private readonly db: Database.Database,
    private readonly now: () => number,
  ) {
    db.exec(`CREATE TABLE IF NOT EXISTS change_log (
      revision INTEGER PRIMARY KEY AUTOINCREMENT,
      type TEXT NOT NULL,
      record_id INTEGER NOT NULL,
      company_id INTEGER,
      store_id INTEGER,
      action TEXT NOT NULL,
      detail TEXT NOT NULL,
      user_id INTEGER,
      device_id TEXT,
      time INTEGER NOT NULL
    )`);
  }

  /** Everything that this work changes is this author's. */
  by<Result>(author: Author, work: () => Result): Result {
    return this.authors.run(author, work);
  }

  /** For what follows from somebody's work: registers skip what they did themselves, and don't know this either. */
  byItself<Result>(work: () => Result): Result {
    return this.by({ user_id: null, device_id: null }, work);
  }

  /** Notes a change and tells whoever follows the log, once its transaction is over. */
  announce(type: string, row: Row, action: string, detail: Fields = {}): void {
    const { user_id, device_id } = this.authors.getStore() ?? { user_id: null, device_id: null };
    const store = type === 'stores' ? row.id : row.store_id;
    const { lastInsertRowid: revision } = this.db
      .prepare('INSERT INTO change_log VALUES (NULL, ?, ?, ?, ?, ?, ?, ?, ?, ?)')
      .run(
        ...[type, row.id, row.company_id ?? null, store ?? null, action, JSON.stringify(detail)],
        ...[user_id, device_id, this.now()],
      );
    this.forget(Number(revision) - KEPT);
    if (this.isTelling) return;
    this.isTelling = true;
    queueMicrotask(() => {
      this.isTelling = false;
      for (const listener of this.listeners) listener();
    });
  }

  /** Calls back after changes, also after those that were undone. Returns how to stop. */
  follow(listener: () => void): () => void {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  }

  /** Oldest first. */
  after(revision: number, { company, store, types, until }: ChangeFilter): Change[] {
    const rows = this.db
      .prepare(`SELECT * FROM change_log WHERE revision > @revision AND revision <= coalesce(@until, revision)
        AND ${OF_OUTLET} ORDER BY revision`)
      .all({ revision, until: until ?? null, ...scopeOf(company, store, types) }) as (Change & { detail: string })[];
    return rows.map(row => ({ ...row, detail: JSON.parse(row.detail) as Fields }));
  }

  /** The last change; 0 for none. */
  revision({ company, store, types, without = '' }: ChangeFilter): number {
    const last = this.db.prepare(`SELECT max(revision) AS revision FROM change_log
      WHERE ${OF_OUTLET} AND action <> @without`);
    const scope = { ...scopeOf(company, store, types), without };
    return (last.get(scope) as { revision: number | null }).revision ?? 0;
  }

  /** Whether everything since is still known. */
  reaches(revision: number): boolean {
    const { first, last } = this.db
      .prepare(`SELECT coalesce(min(revision), (SELECT seq + 1 FROM sqlite_sequence WHERE name = 'change_log'), 1) AS first,
        coalesce((SELECT seq FROM sqlite_sequence WHERE name = 'change_log'), 0) AS last FROM change_log`)
      .get() as { first: number; last: number };
    return revision >= first - 1 && revision <= last;
  }

  /** Up to this revision. */
  forget(revision: number): void {
    this.db.prepare('DELETE FROM change_log WHERE revision <= ?').run(revision);
  }
}

const OF_OUTLET = `(company_id IS NULL OR company_id = @company)
  AND (store_id IS NULL OR @store IS NULL OR store_id = @store)
  AND (@types IS NULL OR type IN (SELECT value FROM json_each(@types)))`;

function scopeOf(company: number, store: number | undefined, types: readonly string[] | undefined): Fields {
  return { company, store: store ?? null, types: types ? JSON.stringify(types) : null };
}
