import type { Service } from '../service/service';
import type { TakenTable } from './messages';

/** Rows at a time: others ask the service meanwhile. */
const SLICE = 200;
const NAMES: Record<string, string> = { request_log: 'system_request_logs' };
const HIDDEN = '[REDACTED]';
const SECRET = /(^|_)(password|secret|token|otp|pin|api_key|credential)s?(_|$)|hash$/i;
/** Tell of a secret, and aren't one. */
const NO_SECRET = /_(id|time|count|required|enabled|configured|name|prefix)$|^cash_drawer/;

/** The tables that the service keeps records in, by the name that the copy gives them. */
export function tableNames({ records }: Service): Map<string, string> {
  const tables = records.types().map(type => type.replaceAll('-', '_'));
  return new Map(tables.map(name => [name, NAMES[name] ?? name]));
}

/** All rows that were written after `since`, a slice at a time. */
export function* takenRows({ records }: Service, names: Map<string, string>, since: number): Generator<TakenTable> {
  for (const [source, table] of names) {
    let last = Number.MIN_SAFE_INTEGER;
    for (;;) {
      const sql = `SELECT id, update_time, delete_time, body FROM "${source}"
        WHERE id > @last AND update_time >= @since ORDER BY id LIMIT ${SLICE}`;
      const rows = records.query<{ id: number; update_time: number; delete_time: number | null; body: string }>(sql, {
        last,
        since,
      });
      if (rows.length || !since) {
        const taken = rows.map(({ body, ...row }) => shown({ ...JSON.parse(body), ...row }));
        yield { table, rows: taken };
      }
      if (rows.length < SLICE) break;
      last = rows.at(-1)!.id;
    }
  }
}

/** Hiding a column of a result would not be enough: a query can rename it or cut it up. */
export function shown(row: Record<string, unknown>): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(row).map(([name, value]) => [
      name,
      SECRET.test(name) && !NO_SECRET.test(name) ? hidden(value) : part(value),
    ]),
  );
}

function hidden(value: unknown): unknown {
  return value === null || value === undefined || typeof value === 'boolean' ? value : HIDDEN;
}

function part(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(part);
  return value && typeof value === 'object' ? shown(value as Record<string, unknown>) : value;
}
