/*
 * Opens the SQLite file, sets how it writes, and gives its queries a business_date function.
 */
import { mkdirSync, rmSync } from 'node:fs';
import { dirname } from 'node:path';
import Database from 'better-sqlite3';
import type { Store } from '../../../src/shared/records';
import { businessDate } from '../../../src/shared/time/business-date';

/** Opens the data file; `fresh` begins with an empty one. */
export function openDatabase(file: string, fresh = false): Database.Database {
  if (file !== ':memory:') {
    // The side files of WAL mode go as well, since they belong to the old data.
    if (fresh) for (const part of ['', '-wal', '-shm']) rmSync(file + part, { force: true });
    mkdirSync(dirname(file), { recursive: true });
  }
  try {
    const db = new Database(file);
    // SQLite may read the file only now, so a damaged one can fail here rather than on opening;
    // both end in the message below.
    db.pragma('journal_mode = WAL');
    db.pragma('synchronous = NORMAL');
    db.function('business_date', { deterministic: true }, (time, timezone, daily_closing_time) =>
      businessDate(Number(time), { timezone, daily_closing_time } as Store),
    );
    return db;
  } catch (error) {
    throw new Error(
      `The sandbox can't read its data in ${file} (${(error as Error).message}). Start it with --fresh to make the file anew.`,
    );
  }
}
