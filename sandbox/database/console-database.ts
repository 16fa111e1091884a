import { randomUUID } from 'node:crypto';
import { mkdirSync, mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { quotedSqlName as quoted, sqlKeyword, WRITES } from '../../src/consoles/database/sql-text';
import type { Service } from '../service/service';
import { notFound, ServiceError } from '../service/service-error';
import { DatabaseProcesses } from './database-processes';
import type { ExportProgress, Parameters, QueryResult, Rehearsal, Statement, TableSchema } from './messages';
import { tableNames, takenRows } from './taken-rows';

const PATIENCE = 5000;
const WRITE_PATIENCE = 20_000;
const PREVIEW_HOLDS = 5 * 60_000;

export interface Schema {
  tables: TableSchema[];
  sqlite_version: string;
  journal_mode: string;
}

export interface RowsAsked {
  page: number;
  limit: number;
  q: string;
  sort?: string;
  direction: 'asc' | 'desc';
}

interface Preview extends Statement {
  user: number;
  confirmation: string;
  expires: number;
  digest: string;
  /** Set once the commit has begun: it happens once. */
  outcome?: Promise<Committed>;
}

export interface Committed {
  statement_type: string;
  changes: number;
  total_changes: number;
  backup_name: string;
}

export interface ExportJob {
  id: string;
  status: 'working' | 'ready' | 'failed';
  progress: ExportProgress;
  filename: string;
  file: string;
  bytes?: number;
  error?: { code: string; message: string };
}

/**
 * What operators see of the service's data: a second file with real tables, made from its records. It takes over newer
 * ones whenever the schema is read. Registers work on the records themselves, and nothing comes back from here.
 */
export class ConsoleDatabase {
  private readonly folder = mkdtempSync(join(tmpdir(), 'kuvo-database-'));
  readonly file = join(this.folder, 'kuvo-pos.sqlite');
  private readonly processes = new DatabaseProcesses(this.file);
  private readonly previews = new Map<string, Preview>();
  private readonly exports = new Map<string, ExportJob>();
  private taken = 0;
  private taking: Promise<void> | undefined;

  constructor(private readonly service: Service) {}

  async schema(): Promise<Schema> {
    await this.takeOver();
    return this.processes.do('schema', null);
  }

  /** The names of tables and columns are looked up, never pasted from an address. */
  async rows(table: string, { page, limit, q, sort, direction }: RowsAsked) {
    const { tables } = await this.known();
    const found = tables.find(({ name }) => name === table);
    if (!found) throw notFound('This table');
    const columns = found.columns.map(({ name }) => name);
    const text = q ? `%${q.replace(/[\\%_]/g, '\\$&')}%` : '';
    const where = text ? `WHERE ${columns.map(name => `${quoted(name)} LIKE @text ESCAPE '\\'`).join(' OR ')}` : '';
    const parameters: Parameters = text ? { text } : [];
    const count = await this.read({ sql: `SELECT count(*) AS total FROM ${quoted(table)} ${where}`, parameters }, 1);
    const total = Number(count.rows[0]!['total']);
    const pages = Math.max(1, Math.ceil(total / limit));
    const shown = Math.min(Math.max(1, page), pages);
    const sorted = columns.find(name => name === sort);
    const order = sorted ? `ORDER BY ${quoted(sorted)} ${direction === 'desc' ? 'DESC' : 'ASC'}` : '';
    const sql = `SELECT * FROM ${quoted(table)} ${where} ${order} LIMIT ${limit} OFFSET ${(shown - 1) * limit}`;
    const { rows, truncated } = await this.read({ sql, parameters }, limit);
    return {
      table,
      page: shown,
      pages,
      total,
      sort: sorted ?? null,
      direction: direction === 'desc' ? ('desc' as const) : ('asc' as const),
      columns: columns.map(name => ({ name })),
      rows,
      truncated,
    };
  }

  async query(statement: Statement, limit: number): Promise<QueryResult> {
    await this.known();
    return this.read(statement, limit);
  }

  async preview(statement: Statement, user: number): Promise<Rehearsal & { token: string } & Preview> {
    await this.known();
    const keyword = sqlKeyword(statement.sql);
    if (!WRITES.includes(keyword))
      throw refused('Only INSERT, UPDATE, DELETE, CREATE, ALTER and DROP can be previewed.');
    const rehearsal = await this.processes
      .do('rehearse', statement, { limit: WRITE_PATIENCE })
      .catch(error => Promise.reject(refused(error.message)));
    const token = randomUUID();
    const preview: Preview = {
      ...statement,
      user,
      digest: rehearsal.digest,
      confirmation: `${keyword} ${rehearsal.affected_tables[0] ?? 'nothing'}`,
      expires: this.service.now() + PREVIEW_HOLDS,
    };
    this.previews.set(token, preview);
    return { ...rehearsal, ...preview, token };
  }

  /** The preview of this person, whether or not it was committed. */
  previewOf(token: unknown, user: number): Preview {
    const preview = this.previews.get(String(token));
    if (preview?.user === user) return preview;
    throw new ServiceError(409, 'ZORIM_SQL_PREVIEW_EXPIRED', 'Preview the change again.');
  }

  /** Runs the statement that was previewed, once, however often it is asked for. */
  commit(preview: Preview): Promise<Committed> {
    if (!preview.outcome && preview.expires < this.service.now())
      throw new ServiceError(409, 'ZORIM_SQL_PREVIEW_EXPIRED', 'Preview expired. Preview the change again.');
    preview.outcome ??= this.commitOnce(preview);
    return preview.outcome;
  }

  /** A copy of everything as it is, for whoever is about to delete. */
  async backUp(): Promise<string> {
    await this.takeOver();
    const [backup_name, file] = this.newBackup();
    await this.processes.do('export', { format: 'sqlite', file });
    return backup_name;
  }

  private newBackup(): [name: string, file: string] {
    const folder = join(this.folder, 'backups');
    mkdirSync(folder, { recursive: true });
    const name = `before-${new Date(this.service.now()).toISOString().replaceAll(/[:.]/g, '-')}.sqlite`;
    return [name, join(folder, name)];
  }

  private async commitOnce({ sql, parameters, digest }: Preview): Promise<Committed> {
    const [backup_name, backup] = this.newBackup();
    const changed = await this.processes
      .do('commit', { sql, parameters, digest, backup }, { limit: WRITE_PATIENCE })
      .catch(error => Promise.reject(refused(error.message)));
    return { statement_type: sqlKeyword(sql), ...changed, backup_name };
  }

  async export(format: 'sqlite' | 'sql'): Promise<ExportJob> {
    const id = randomUUID();
    const job: ExportJob = {
      id,
      status: 'working',
      progress: { phase: 'queued' },
      filename: `kuvo-pos-database.${format}`,
      file: join(this.folder, id),
    };
    // A copy takes as much room as the database.
    for (const old of this.exports.values()) if (old.status !== 'working') this.forget(old);
    this.exports.set(id, job);
    this.takeOver()
      .then(() =>
        this.processes.do('export', { format, file: job.file }, { tell: progress => Object.assign(job, { progress }) }),
      )
      .then(
        () => Object.assign(job, { status: 'ready', progress: { phase: 'ready' }, bytes: statSync(job.file).size }),
        error => Object.assign(job, { status: 'failed', error: { code: 'EXPORT_FAILED', message: error.message } }),
      );
    return job;
  }

  exportOf(id: string): ExportJob {
    const job = this.exports.get(id);
    if (job) return job;
    throw notFound('This export');
  }

  close(): void {
    this.processes.close();
    rmSync(this.folder, { recursive: true, force: true });
  }

  private forget({ id, file }: ExportJob): void {
    rmSync(file, { force: true });
    this.exports.delete(id);
  }

  /** The schema as it is; the first reader makes the copy. */
  private async known(): Promise<Schema> {
    if (!this.taken) await this.takeOver();
    return this.processes.do('schema', null);
  }

  private async read(statement: Statement, limit: number): Promise<QueryResult> {
    return this.processes
      .do('read', { ...statement, limit }, { limit: PATIENCE })
      .catch(error => Promise.reject(refused(error.message)));
  }

  private takeOver(): Promise<void> {
    this.taking ??= this.takeNewer().finally(() => {
      this.taking = undefined;
    });
    return this.taking;
  }

  private async takeNewer(): Promise<void> {
    const now = this.service.now();
    const tables = tableNames(this.service);
    const names = [...tables.values()];
    for (const slice of takenRows(this.service, tables, this.taken))
      await this.processes.do('take', { names, tables: [slice] });
    this.taken = now;
  }
}

function refused(message: string): ServiceError {
  return new ServiceError(422, 'ZORIM_SQL_REJECTED', message);
}
