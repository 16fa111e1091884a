import type Database from 'better-sqlite3';
import type { Parameters, SqlRow, SqlValue, Work } from './messages';

/** A wide result must not fill the memory of whoever reads it. */
const MOST_CHARACTERS = 20_000_000;

/** One statement that returns rows and changes nothing. */
export function readRows(db: Database.Database, { sql, parameters, limit }: Work['read'][0]): Work['read'][1] {
  const statement = db.prepare(sql);
  // The plan of a change changes nothing, though SQLite takes it for a write.
  const isPlan = /^\s*explain\b/i.test(sql);
  if (!statement.reader || !(statement.readonly || isPlan))
    throw new Error('Only a statement that reads rows can run here.');
  const columns = statement.columns().map(({ name }) => name);
  const rows: SqlRow[] = [];
  let size = 0;
  for (const row of statement.iterate(...bound(parameters)) as Iterable<Record<string, unknown>>) {
    if (rows.length === limit || size > MOST_CHARACTERS) return { columns, rows, truncated: true };
    const read = Object.fromEntries(Object.entries(row).map(([name, value]) => [name, plain(value)]));
    for (const value of Object.values(read)) size += typeof value === 'string' ? value.length : 8;
    rows.push(read);
  }
  return { columns, rows, truncated: false };
}

export function bound(parameters: Parameters): [Parameters] | [] {
  const isEmpty = Array.isArray(parameters) ? !parameters.length : !Object.keys(parameters).length;
  return isEmpty ? [] : [parameters];
}

export function plain(value: unknown): SqlValue {
  return Buffer.isBuffer(value) ? `x'${value.toString('hex')}'` : (value as SqlValue);
}
