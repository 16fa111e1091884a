/*
 * Keeps JSON values in one SQLite table, each under a kind and a key, so that different kinds can
 * use the same key. Values are parsed anew on every read: changing one that was read stores
 * nothing until it is set again.
 */
import type Database from 'better-sqlite3';

/** Values found by a text of one's own: sign-ins, replies already given, settings of an outlet. */
export class KeyedValues {
  constructor(private readonly db: Database.Database) {
    // With the kind first in the primary key, all entries of a kind are found without reading the
    // others.
    db.exec(`CREATE TABLE IF NOT EXISTS keyed_values (
      kind TEXT NOT NULL,
      key TEXT NOT NULL,
      value TEXT NOT NULL,
      PRIMARY KEY (kind, key)
    ) WITHOUT ROWID`);
  }

  get<T>(kind: string, key: string | number): T | undefined {
    const select = this.db.prepare<[string, string], { value: string }>(
      'SELECT value FROM keyed_values WHERE kind = ? AND key = ?',
    );
    // Keys are compared as text: 12 and "12" are the same entry.
    const found = select.get(kind, String(key));
    return found && (JSON.parse(found.value) as T);
  }

  /** All of a kind, with their keys. */
  entries<T>(kind: string): [key: string, value: T][] {
    const select = this.db.prepare<[string], { key: string; value: string }>(
      'SELECT key, value FROM keyed_values WHERE kind = ?',
    );
    return select.all(kind).map(({ key, value }) => [key, JSON.parse(value) as T]);
  }

  /**
   * Replaces what the kind and key held before.
   */
  set(kind: string, key: string | number, value: unknown): void {
    this.db
      .prepare('INSERT OR REPLACE INTO keyed_values VALUES (?, ?, ?)')
      .run(kind, String(key), JSON.stringify(value));
  }

  remove(kind: string, key: string | number): void {
    this.db.prepare('DELETE FROM keyed_values WHERE kind = ? AND key = ?').run(kind, String(key));
  }
}
