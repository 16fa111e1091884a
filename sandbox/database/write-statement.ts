/*
 * Tries a change out to learn which rows and definitions it touches, and either stops there or
 * makes it for good. Rehearsal and commit share one trial: temporary triggers note the touched
 * rowids, the rows are read after the change, a savepoint takes it back, and the same rows are
 * read as they were before. A digest over both states ties the two calls together, since a commit
 * goes through only when its own trial gives the digest it was handed.
 */
import { createHash } from 'node:crypto';
import type Database from 'better-sqlite3';
import { quotedSqlName as quoted } from '../../src/consoles/database/sql-text';
import type { Impact, Rehearsal, SqlRow, Statement, Work } from './messages';
import { PROTECTED } from './read-schema';
import { bound, plain } from './read-statement';

/**
 * Caps the rows shown for each table; counts and digest still cover all of them.
 */
const SAMPLE = 10;

interface Definition {
  name: string;
  tbl_name: string;
  type: string;
  sql: string;
}

/** Runs the change, sees what it does, and takes it back. */
export function rehearse(db: Database.Database, statement: Statement): Rehearsal {
  // Takes the write lock at once, so no other connection can write between the two readings.
  db.exec('BEGIN IMMEDIATE');
  try {
    return tryOut(db, statement);
  } finally {
    db.exec('ROLLBACK');
  }
}

/** Only while it would do what the rehearsal did; the copy from before is kept. */
export function commit(db: Database.Database, { digest, backup, ...statement }: Work['commit'][0]): Work['commit'][1] {
  // SQLite refuses VACUUM inside a transaction, so the backup comes before BEGIN. It is therefore
  // written even when the digest then turns the commit down.
  db.prepare('VACUUM INTO ?').run(backup);
  db.exec('BEGIN IMMEDIATE');
  try {
    const { total_changes, ...now } = tryOut(db, statement);
    if (now.digest !== digest) throw new Error('These rows have changed since the preview. Preview the change again.');
    // The trial has undone its own run, triggers included, so the statement runs a second time
    // here.
    const changes = run(db, statement);
    db.exec('COMMIT');
    return { changes, total_changes };
  } catch (error) {
    // Some errors make SQLite end the transaction by itself; a ROLLBACK would then fail and hide
    // the real error.
    if (db.inTransaction) db.exec('ROLLBACK');
    throw error;
  }
}

function run(db: Database.Database, { sql, parameters }: Statement): number {
  const statement = db.prepare(sql);
  // The driver won't use run() for a statement that returns rows, such as one with RETURNING, so
  // the returned rows are counted.
  if (statement.reader) return statement.all(...bound(parameters)).length;
  return statement.run(...bound(parameters)).changes;
}

function tryOut(db: Database.Database, statement: Statement): Rehearsal {
  const before = definitionsOf(db);
  db.exec('SAVEPOINT tried');
  try {
    followChanges(db, before);
    const changes = run(db, statement);
    const after = definitionsOf(db);
    const isNew = (one: Definition, others: Definition[]) =>
      !others.some(({ name, sql }) => name === one.name && sql === one.sql);
    // An altered table has the same name but other SQL, so it lands in both lists. An index or
    // trigger counts towards its table through tbl_name.
    const gone = before.filter(one => isNew(one, after));
    const made = after.filter(one => isNew(one, before));
    const redefined = [...new Set([...gone, ...made].map(({ tbl_name }) => tbl_name))];
    const touched = db.prepare('SELECT DISTINCT "table" FROM temp.touched').pluck().all() as string[];
    const tables = [...new Set([...touched, ...redefined])].sort();
    const locked = tables.find(table => PROTECTED.includes(table));
    if (locked) throw new Error(`"${locked}" is written by the service alone.`);
    const rowsNow = tables.map(table => rowsOf(db, table, after, redefined));
    // Rows and keys must be in memory before the rollback, which removes the table of notes as
    // well.
    const keys = new Map(tables.map(table => [table, keysOf(db, table)]));
    db.exec('ROLLBACK TO tried');
    const hash = createHash('sha256');
    const impact = tables.map((table, index): Impact => {
      // The saved keys are passed in because the default would query the notes, which are gone by
      // now.
      const old = rowsOf(db, table, before, redefined, keys.get(table));
      const fresh = rowsNow[index]!;
      hash.update(JSON.stringify([table, old, fresh]));
      return {
        table,
        removed_or_updated: old.length,
        added_or_updated: fresh.length,
        before: old.slice(0, SAMPLE),
        after: fresh.slice(0, SAMPLE),
      };
    });
    hash.update(JSON.stringify([gone, made]));
    const schema = {
      schema_before: gone.map(({ sql }) => sql),
      schema_after: made.map(({ sql }) => sql),
    };
    // SQLite's own count leaves out cascades. Deleting one parent with three children gives
    // changes 1, but the impact adds up to 1 + 3, so total_changes is 4.
    return {
      changes,
      total_changes: Math.max(
        changes,
        impact.reduce((sum, row) => sum + Math.max(row.removed_or_updated, row.added_or_updated), 0),
      ),
      affected_tables: tables,
      impact,
      ...((gone.length || made.length) && schema),
      digest: hash.digest('hex'),
    };
  } finally {
    // After an error this is the step that undoes the change; RELEASE alone would hand it on to
    // the outer transaction.
    db.exec('ROLLBACK TO tried');
    db.exec('RELEASE tried');
  }
}

function definitionsOf(db: Database.Database): Definition[] {
  const sql = 'SELECT name, tbl_name, type, sql FROM main.sqlite_schema WHERE sql IS NOT NULL ORDER BY name';
  return db.prepare(sql).all() as Definition[];
}

/** Notes every row that changes, those that change with it included. */
function followChanges(db: Database.Database, definitions: Definition[]): void {
  // Without this, rows that a REPLACE pushes out fire no delete trigger and would go unnoticed.
  db.pragma('recursive_triggers = ON');
  db.exec('CREATE TEMP TABLE touched ("table" TEXT, key INTEGER, PRIMARY KEY ("table", key)) WITHOUT ROWID');
  const events = { INSERT: ['new'], UPDATE: ['old', 'new'], DELETE: ['old'] };
  const tables = definitions.filter(({ type, sql }) => type === 'table' && !/WITHOUT\s+ROWID/i.test(sql));
  for (const [index, { name }] of tables.entries())
    for (const [event, states] of Object.entries(events)) {
      // An update can change the rowid itself, so both the old and the new one are noted.
      const notes = states.map(
        state => `INSERT OR IGNORE INTO touched VALUES ('${name.replaceAll("'", "''")}', ${state}.rowid);`,
      );
      db.exec(
        `CREATE TEMP TRIGGER touched_${index}_${event} AFTER ${event} ON main.${quoted(name)} BEGIN ${notes.join(' ')} END`,
      );
    }
}

const keysOf = (db: Database.Database, table: string) =>
  db.prepare('SELECT key FROM temp.touched WHERE "table" = ?').pluck().all(table) as number[];

/** The rows that the change touches, as they stand now; of a table that is made, remade or removed, all. */
function rowsOf(
  db: Database.Database,
  table: string,
  definitions: Definition[],
  redefined: string[],
  keys = keysOf(db, table),
): SqlRow[] {
  // A table that is created has no rows before, and one that is dropped has none after.
  if (!definitions.some(({ name, type }) => name === table && type === 'table')) return [];
  // Dropping or altering a table fires no triggers, so its keys would be incomplete and all rows
  // are read. Otherwise the keys travel as one JSON parameter, which keeps clear of the limit on
  // bound values.
  const wanted = redefined.includes(table) ? '' : 'WHERE rowid IN (SELECT value FROM json_each(?))';
  const rows = db.prepare(`SELECT * FROM main.${quoted(table)} ${wanted}`);
  const found = wanted ? rows.all(JSON.stringify(keys)) : rows.all();
  return (found as Record<string, unknown>[]).map(row =>
    Object.fromEntries(Object.entries(row).map(([name, value]) => [name, plain(value)])),
  );
}
