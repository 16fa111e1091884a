/*
 * Reads the layout of an open database from SQLite's own catalogue: the tables come first, then
 * the row count, columns, foreign keys and indexes of one after the other. The row count is a real
 * count over each table, so the time taken grows with the data.
 */
import type Database from 'better-sqlite3';
import { quotedSqlName as quoted } from '../../src/consoles/database/sql-text';
import type { TableSchema, Work } from './messages';

/** The service's own records of what happened. */
export const PROTECTED = ['system_request_logs', 'sql_audits'];

export function readSchema(db: Database.Database): Work['schema'][1] {
  // The escaped underscore stands for itself. Unescaped, LIKE would take it for any character and
  // also hide a table called "sqlitex".
  const tables = db
    .prepare(
      "SELECT name, sql FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite\\_%' ESCAPE '\\' ORDER BY name",
    )
    .all() as Pick<TableSchema, 'name' | 'sql'>[];
  const rowsOf = <Row>(pragma: string, columns: string, table: string) =>
    db.prepare(`SELECT ${columns} FROM ${pragma}(?)`).all(table) as Row[];
  return {
    sqlite_version: db.prepare('SELECT sqlite_version()').pluck().get() as string,
    journal_mode: db.pragma('journal_mode', { simple: true }) as string,
    tables: tables.map(({ name, sql }) => ({
      name,
      sql,
      row_count: db
        .prepare(`SELECT count(*) FROM ${quoted(name)}`)
        .pluck()
        .get() as number,
      protected: PROTECTED.includes(name),
      columns: rowsOf('pragma_table_xinfo', 'name, type, "notnull", dflt_value, pk, hidden', name),
      foreign_keys: rowsOf('pragma_foreign_key_list', 'id, "table", "from", "to", on_update, on_delete', name),
      indexes: rowsOf('pragma_index_list', 'name, "unique", origin, partial', name),
    })),
  };
}
