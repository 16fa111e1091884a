import Database from 'better-sqlite3';

export function openCopy(file: string, readonly = false): Database.Database {
  const db = new Database(file, { readonly, timeout: 4000 });
  // Not a log beside the file: a copy or a backup is then the file alone.
  if (!readonly) db.pragma('journal_mode = DELETE');
  db.pragma('foreign_keys = ON');
  return db;
}
