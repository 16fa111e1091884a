/*
 * Merges batches of records into the copy, shaping the tables after the data. For each batch it
 * derives column definitions from the rows, creates the table or adds the columns it lacks, then
 * writes the rows. All batches share one transaction, so a failure in one leaves none of them
 * behind.
 */
import type Database from 'better-sqlite3';
import { quotedSqlName as quoted } from '../../src/consoles/database/sql-text';
import type { SqlValue, Work } from './messages';

type Row = Record<string, unknown>;

/** Newer rows take the place of older ones; a field that is new gets a column. */
export function takeRows(db: Database.Database, { names, tables }: Work['take'][0]): null {
  db.pragma('foreign_keys = OFF');
  db.transaction(() => {
    for (const { table, rows } of tables) takeTable(db, names, table, rows);
  })();
  return null;
}

function takeTable(db: Database.Database, names: string[], table: string, rows: Row[]): void {
  const known = new Set(
    (db.prepare('SELECT name FROM pragma_table_info(?)').all(table) as { name: string }[]).map(({ name }) => name),
  );
  const definitions = definitionsOf(names, table, rows);
  // No known columns means no such table. An empty batch still creates one, with "id" alone.
  if (!known.size) db.exec(`CREATE TABLE ${quoted(table)} (\n  ${[...definitions.values()].join(',\n  ')}\n)`);
  else
    for (const [name, definition] of definitions)
      if (!known.has(name)) db.exec(`ALTER TABLE ${quoted(table)} ADD COLUMN ${definition}`);
  for (const row of rows) {
    const fields = Object.keys(row);
    const values = fields.map(() => '?').join();
    // A replaced row is written anew as a whole: a column that the newer row lacks becomes null
    // rather than keeping its old value.
    db.prepare(`INSERT OR REPLACE INTO ${quoted(table)} (${fields.map(quoted).join()}) VALUES (${values})`).run(
      fields.map(field => stored(row[field])),
    );
  }
}

function definitionsOf(names: string[], table: string, rows: Row[]): Map<string, string> {
  const definitions = new Map([['id', '"id" INTEGER PRIMARY KEY']]);
  for (const row of rows)
    for (const [name, value] of Object.entries(row)) {
      // The first value that isn't null settles the type of a column.
      if (definitions.has(name) || value === null || value === undefined) continue;
      // With "items" among the names, item_id: 7 becomes INTEGER REFERENCES "items" (id) ON DELETE
      // CASCADE. A text value gets no reference.
      const parent = typeof value === 'number' && parentOf(names, name);
      const reference = parent
        ? ` REFERENCES ${quoted(parent)} (id)${parent === 'companies' || parent === 'stores' ? '' : ' ON DELETE CASCADE'}`
        : '';
      definitions.set(name, `${quoted(name)} ${typeOf(value)}${table === parent ? '' : reference}`);
    }
  // A column that no row fills is still one.
  for (const name of rows.flatMap(Object.keys))
    if (!definitions.has(name)) definitions.set(name, `${quoted(name)} TEXT`);
  return definitions;
}

/** "item_id" names a row of "items", "category_id" one of "categories". */
function parentOf(names: string[], column: string): string | undefined {
  const one = /^(.+)_id$/.exec(column)?.[1];
  return one && names.find(name => [`${one}s`, `${one}es`, one.replace(/y$/, 'ies')].includes(name));
}

function typeOf(value: unknown): string {
  if (typeof value === 'boolean') return 'INTEGER';
  // A column that starts with 5 is INTEGER, yet SQLite still keeps a later 5.5 in it unchanged.
  if (typeof value === 'number') return Number.isInteger(value) ? 'INTEGER' : 'REAL';
  return 'TEXT';
}

function stored(value: unknown): SqlValue {
  if (value === undefined || value === null) return null;
  // The driver refuses to bind booleans, so they go in as 1 and 0.
  if (typeof value === 'boolean') return Number(value);
  return typeof value === 'object' ? JSON.stringify(value) : (value as SqlValue);
}
