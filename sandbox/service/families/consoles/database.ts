/*
 * Lets operators read the database, run statements, change data and fetch exports. A change takes
 * two requests: preview rehearses the statement and returns a token and a phrase, and commit takes
 * both back with an acknowledgement and the password. Queries, previews and commits run through
 * audited, which records success and failure alike. An export is a job that the client asks about
 * until its file is ready.
 */
import { createReadStream } from 'node:fs';
import { Readable } from 'node:stream';
import type { Context } from 'hono';
import { sqlKeyword } from '../../../../src/consoles/database/sql-text';
import type { DatabaseAuditEntry, DatabaseExportJob } from '../../../../src/shared/requests/service/consoles/database';
import type { ExportJob, RowsAsked } from '../../../database/console-database';
import type { Parameters, Statement } from '../../../database/messages';
import type { Row } from '../../demo/demo-business';
import { bodyFields, queryOf } from '../../request-body';
import { type Family, newRoutes, type Service } from '../../service';
import { ServiceError } from '../../service-error';
import { requireOperator, requirePasswordAgain } from './operator-session';

const AUDIT = 'sql-audits';
const SHOWN_AUDITS = 200;
const MOST_ROWS = 1000;

type AuditRow = DatabaseAuditEntry & Row;

/** The console's look into the database, and the changes that operators make there. */
export const database: Family = service => {
  const path = '/api/zorim/database';
  const copy = () => service.database();
  // Gives the id that previews are made and looked up with, so a token goes together with the
  // operator who asked for it.
  const user = (c: Context) => requireOperator(service, c).user.id;
  const statementOf = async (c: Context): Promise<Statement> => {
    const { sql, parameters } = await bodyFields(c);
    return { sql: String(sql ?? ''), parameters: parametersOf(parameters) };
  };
  return newRoutes()
    .use(`${path}/*`, async (c, next) => {
      // No other page can send this header.
      if (c.req.method === 'POST' && c.req.header('X-Nalvo-SQL-Console') !== '1')
        throw new ServiceError(403, 'ZORIM_FORBIDDEN', 'Only the console sends these requests.');
      await next();
    })
    .get(`${path}/schema`, async () => ({ data: await schemaReply(service) }))
    .get(`${path}/tables/:table`, async c => ({
      data: await copy().rows(c.req.param('table'), rowsAsked(queryOf(c))),
    }))
    .get(`${path}/audit`, () => ({ data: service.records.list<AuditRow>(AUDIT, { sort: '-id', limit: SHOWN_AUDITS }) }))
    .post(`${path}/query`, async c => {
      const statement = await statementOf(c);
      const data = await audited(service, c, 'query', statement.sql, async () => {
        const started = performance.now();
        // At most MOST_ROWS are asked for; truncated tells the client when there was more.
        const { columns, rows, truncated } = await copy().query(statement, MOST_ROWS);
        const duration_ms = performance.now() - started;
        const statement_type = sqlKeyword(statement.sql);
        return { statement_type, columns, rows, row_count: rows.length, duration_ms, truncated };
      });
      return { data };
    })
    .post(`${path}/preview`, async c => {
      const statement = await statementOf(c);
      // The token and the phrase go back to the client, which needs both for the commit.
      const { token, expires, confirmation, changes, total_changes, ...rehearsed } = await audited(
        service,
        c,
        'preview',
        statement.sql,
        () => copy().preview(statement, user(c)),
      );
      const { affected_tables, impact, schema_before, schema_after } = rehearsed;
      return {
        data: {
          preview_token: token,
          confirmation,
          expires_time: expires,
          database: copy().file,
          changes,
          total_changes,
          warnings: ['Registers work on their own records and do not see this change.'],
          affected_tables,
          impact,
          schema_before,
          schema_after,
        },
      };
    })
    .post(`${path}/commit`, async c => {
      const { preview_token, confirmation, password, acknowledged } = await bodyFields(c);
      // The statement to run comes from the kept preview and not from this request, so what is
      // committed is what was rehearsed. The checks that follow throw before audited starts, so a
      // commit stopped by them leaves no audit line.
      const preview = copy().previewOf(preview_token, user(c));
      if (acknowledged !== true)
        throw new ServiceError(422, 'ZORIM_SQL_ACK_REQUIRED', 'Confirm that you have read the preview.');
      if (confirmation !== preview.confirmation)
        throw new ServiceError(422, 'ZORIM_SQL_CONFIRMATION_REQUIRED', 'Type the phrase exactly as shown.');
      await requirePasswordAgain(service, c, password);
      return { data: await audited(service, c, 'commit', preview.sql, () => copy().commit(preview)) };
    })
    .post(`${path}/status`, async c => {
      const { preview_token } = await bodyFields(c);
      // Asks how a commit ended without starting one. It waits for an outcome that is still
      // pending; a failed outcome, or none at all, is answered as not committed.
      const outcome = await copy()
        .previewOf(preview_token, user(c))
        .outcome?.catch(() => undefined);
      return { data: outcome ? { committed: true as const, ...outcome } : { committed: false as const } };
    })
    .post(`${path}/exports`, async c => {
      const { format } = await bodyFields(c);
      if (format !== 'sqlite' && format !== 'sql')
        throw new ServiceError(400, 'INVALID_FORMAT', 'Choose a SQLite file or an SQL dump.');
      // Accepted, not finished: the reply describes a job, and its status has to become "ready"
      // before the file can be fetched.
      c.status(202);
      return { data: jobReply(await copy().export(format)) };
    })
    .get(`${path}/exports/:id`, c => ({ data: jobReply(copy().exportOf(c.req.param('id'))) }))
    .get(`${path}/exports/:id/file`, c => {
      const { status, file, filename, bytes } = copy().exportOf(c.req.param('id'));
      if (status !== 'ready') throw new ServiceError(409, 'EXPORT_NOT_READY', 'The export is not ready yet.');
      // Streams the file from disk, so a large export is not held in memory as a whole.
      return c.body(Readable.toWeb(createReadStream(file)) as ReadableStream, 200, {
        'Content-Type': 'application/octet-stream',
        'Content-Length': String(bytes),
        'Content-Disposition': `attachment; filename="${filename}"`,
      });
    });
};

/** Both viewers of the database show it. */
export async function schemaReply(service: Service) {
  const { tables, sqlite_version, journal_mode } = await service.database().schema();
  return {
    database: service.database().file,
    table_count: tables.length,
    total_rows: tables.reduce((sum, { row_count }) => sum + row_count, 0),
    sqlite_version,
    journal_mode,
    tables,
  };
}

type PageAsked = Partial<Record<'page' | 'limit' | 'q' | 'sort' | 'direction', string>>;

export function rowsAsked({ page, limit, q = '', sort, direction }: PageAsked): RowsAsked {
  // Text that is no number gives NaN, which falls back like 0 does: to page 1 and to 50 rows. The
  // limit then stays within 1 and 200, so "500" gives 200, "-5" gives 1 and "2.7" gives 2.
  return {
    page: Math.floor(Number(page)) || 1,
    limit: Math.min(200, Math.max(1, Math.floor(Number(limit)) || 50)),
    q,
    ...(sort && { sort }),
    direction: direction === 'desc' ? 'desc' : 'asc',
  };
}

function jobReply({ id, status, progress, bytes, filename, error }: ExportJob): DatabaseExportJob {
  // The address is given in every status, but the file route answers 409 until the job is ready.
  return { id, status, progress, bytes, filename, error, download_url: `/api/zorim/database/exports/${id}/file` };
}

function parametersOf(value: unknown): Parameters {
  // No parameters is the same as an empty list. Arrays and records both pass as objects; a bare
  // text or number is refused.
  if (value === undefined || value === null) return [];
  if (typeof value === 'object') return value as Parameters;
  throw new ServiceError(400, 'INVALID_PARAMETERS', 'Parameters are a list or a record.');
}

/** Whoever runs a statement leaves a line, whether or not it worked. */
async function audited<Result extends object>(
  { records }: Service,
  c: Context,
  action: string,
  sql_text: string,
  work: () => Promise<Result>,
): Promise<Result> {
  // Adds one line to the audit. The kind of statement is worked out from its text, so it is known
  // for a refused one too.
  const note = (outcome: string, result: object) =>
    records.create(AUDIT, {
      action: outcome,
      statement_type: sqlKeyword(sql_text),
      sql_text,
      result_json: JSON.stringify(result),
      ip_address: c.env?.incoming?.socket.remoteAddress ?? '',
      request_id: crypto.randomUUID(),
    });
  try {
    const result = await work();
    // Keeps the counts and the name of the backup, not the rows themselves. Fields that a result
    // lacks are undefined and drop out of the JSON, so a query with three rows leaves
    // {"row_count":3}.
    const { row_count, changes, total_changes, backup_name } = result as Record<string, unknown>;
    note(action, { row_count, changes, total_changes, backup_name });
    return result;
  } catch (error) {
    // Notes the failure under its own action, such as "commit refused", and passes the error on so
    // that the client still gets it.
    note(`${action} refused`, { message: (error as Error).message });
    throw error;
  }
}
