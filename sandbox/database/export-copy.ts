import { createWriteStream, renameSync } from 'node:fs';
import type { Writable } from 'node:stream';
import type Database from 'better-sqlite3';
import { quotedSqlName as quoted } from '../../src/consoles/database/sql-text';
import type { ExportProgress } from './messages';
import { openCopy } from './open-copy';

type Tell = (progress: ExportProgress) => void;

/** A consistent copy, while others go on reading and writing. */
export async function backUp(db: Database.Database, file: string, tell: Tell): Promise<void> {
  await db.backup(file, {
    progress: ({ totalPages, remainingPages }) => {
      tell({ phase: 'snapshot', pages_copied: totalPages - remainingPages, total_pages: totalPages });
      return 200;
    },
  });
  tell({ phase: 'verifying' });
  const copy = openCopy(file, true);
  const state = copy.pragma('quick_check', { simple: true });
  copy.close();
  if (state !== 'ok') throw new Error('The copy is damaged. Start the export again.');
}

/** Turns the copy into the statements that make it. */
export async function dump(file: string, tell: Tell): Promise<void> {
  const db = openCopy(file, true);
  const out = createWriteStream(`${file}.dump`);
  const failure = new Promise<never>((_done, fail) => out.on('error', fail));
  try {
    await Promise.race([writeDump(db, out, tell), failure]);
  } finally {
    db.close();
  }
  renameSync(`${file}.dump`, file);
}

async function writeDump(db: Database.Database, out: Writable, tell: Tell): Promise<void> {
  const write = async (text: string) => {
    if (!out.write(text)) await new Promise(done => out.once('drain', done));
  };
  const definitions = db
    .prepare(
      "SELECT type, name, sql FROM sqlite_schema WHERE sql IS NOT NULL AND name NOT LIKE 'sqlite\\_%' ESCAPE '\\' ORDER BY type <> 'table', name",
    )
    .all() as { type: string; name: string; sql: string }[];
  await write('PRAGMA foreign_keys=OFF;\nBEGIN TRANSACTION;\n');
  let rows = 0;
  for (const { type, name, sql } of definitions) {
    await write(`${sql};\n`);
    if (type !== 'table') continue;
    tell({ phase: 'dumping', rows, table: name });
    const columns = db.prepare('SELECT name FROM pragma_table_info(?)').pluck().all(name) as string[];
    const values = columns.map(column => `quote(${quoted(column)})`).join(" || ',' || ");
    for (const line of db
      .prepare(`SELECT ${values} FROM ${quoted(name)}`)
      .pluck()
      .iterate()) {
      await write(`INSERT INTO ${quoted(name)} VALUES(${line});\n`);
      if (++rows % 2000 === 0) tell({ phase: 'dumping', rows, table: name });
    }
  }
  await new Promise<void>(done => out.end('COMMIT;\n', done));
}
