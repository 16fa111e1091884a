/*
 * Keeps transfers of captured runs to a receiver as small rows and works out their state anew on
 * each read. A read goes through recordOf to progressOf, which picks one of three phases: the
 * capture, the sending as transferAt counts it from the stored commands, or the import, which is a
 * run of its own. Reading has an effect: the first read after the sending is done creates the
 * import run. Pause and resume therefore read first and fetch the stored row afterwards, then
 * steer either the working run or the transfer's own commands.
 */
import { randomUUID } from 'node:crypto';
import type { TransferJob } from '../../../../../src/shared/requests/service/migration/direct';
import type { MigrationRun } from '../../../../../src/shared/requests/service/migration/runs';
import type { Row } from '../../../demo/demo-business';
import { tokenDigest } from '../../../secrets';
import type { Service } from '../../../service';
import { notFound, ServiceError } from '../../../service-error';
import { RunBook } from '../runs/run-book';
import type { StoredRun } from '../runs/run-record';
import { rowsIn } from '../runs/run-work';
import { shopsOf } from '../runs/source-tables';
import { importing, lostImport } from './imported-capture';
import { PairingCodes } from './pairing-codes';
import {
  capturing,
  type JobProgress,
  preservedTables,
  sending,
  sendingEvents,
  sentBytes,
  sourceProgress,
} from './sent-capture';
import { stepsOf, type TransferCommand, transferAt } from './transfer-clock';

const JOBS = 'capture-transfers';

/** All that is kept of a transfer; the rest follows from its capture and the time. */
interface StoredTransfer extends Row {
  job_id: string;
  source_run_id: string;
  receiver: string;
  mode: 'transfer' | 'resync';
  /**
   * This class only appends here. The first entry is the start that add writes, so codeOf can take
   * the last one without checking for an empty list.
   */
  commands: TransferCommand[];
  /**
   * Null until a read finds the sending done; from then on the run with this id decides the
   * progress.
   */
  imported_run_id: string | null;
  asked_time: number;
  checked_time: number;
}

export interface NewTransfer {
  source_run_id: string;
  receiver: string;
  pairing_code: string;
}

/** Captures on their way from this PC to production, which is the same installation here. */
export class TransferBook {
  private readonly runs: RunBook;
  private readonly codes: PairingCodes;

  constructor(private readonly service: Service) {
    this.runs = new RunBook(service);
    this.codes = new PairingCodes(service);
  }

  /** The newest first. Those whose capture was cleaned have nothing left to tell. */
  list(): TransferJob[] {
    const jobs = this.service.records.list<StoredTransfer>(JOBS, { sort: '-create_time' });
    return jobs.filter(job => this.runs.lookUp(job.source_run_id)).map(job => this.recordOf(job));
  }

  read(id: string): TransferJob {
    return this.recordOf(this.find(id));
  }

  start({ source_run_id, receiver, pairing_code }: NewTransfer): void {
    const capture = this.runs.read(this.runs.find(source_run_id));
    // Only a complete capture can be sent from here, whereas resync adds its transfer before the
    // new capture is done and lets progressOf wait for it.
    if (!capture.summary?.source_capture?.complete)
      throw new ServiceError(409, 'MIGRATION2_CAPTURE_INCOMPLETE', 'Preserve the source data first.');
    this.add({ source_run_id, receiver, mode: 'transfer' }, tokenDigest(pairing_code));
  }

  pause(id: string): void {
    const { status } = this.read(id);
    if (status !== 'queued' && status !== 'running') throw invalid(status, 'paused');
    // Fetched after the read above, which may just have stored an imported_run_id. A row from
    // before it could send the pause to a sending that is already over.
    const job = this.find(id);
    const run = this.workingRun(job);
    if (run) this.runs.pause(run);
    else this.command(job, 'pause');
  }

  /** A fresh code lets it go on where it was refused. */
  resume(id: string, pairing_code?: string): void {
    const { status } = this.read(id);
    if (!['paused', 'failed', 'completed_with_errors'].includes(status)) throw invalid(status, 'resumed');
    const job = this.find(id);
    const run = this.workingRun(job);
    // Nothing is started here, as the import has ended; only the time of the check is kept.
    if (status === 'completed_with_errors') this.change(job, { checked_time: this.service.now() });
    else if (run && this.runs.read(run).status !== 'cancelled') this.runs.resume(run);
    else if (job.imported_run_id) this.receive(job, this.service.now());
    else this.command(job, 'resume', pairing_code);
  }

  /** Asks production, and starts nothing. */
  refresh(id: string): void {
    this.change(this.find(id), { asked_time: this.service.now() });
  }

  /** The outlet as it is now; one resync of it at a time. */
  resync(id: string, pairing_code?: string): { reused_pending: boolean } {
    const { status, resync_outlet: outlet } = this.read(id);
    if (!outlet || !isFinished(status)) throw invalid(status, 'brought up to date');
    // A paused or failed resync counts as pending too, since isFinished knows only the two
    // completed states. It has to be resumed rather than doubled.
    const isPending = this.list().some(
      other =>
        other.mode === 'resync' &&
        other.resync_outlet?.source_shop_id === outlet.source_shop_id &&
        !isFinished(other.status),
    );
    if (isPending) return { reused_pending: true };
    const { source_run_id, receiver, commands } = this.find(id);
    const capture = this.runs.captureAgain(this.runs.find(source_run_id));
    this.add({ source_run_id: capture.public_id, receiver, mode: 'resync' }, codeOf(pairing_code, commands));
    return { reused_pending: false };
  }

  private find(job_id: string): StoredTransfer {
    const job = this.service.records.first<StoredTransfer>(JOBS, { where: { job_id } });
    if (job) return job;
    throw notFound('This transfer');
  }

  private recordOf(job: StoredTransfer): TransferJob {
    const { job_id: id, source_run_id, receiver, mode } = job;
    const source = this.runs.find(source_run_id);
    const capture = this.runs.read(source);
    const [outlet, ...others] = shopsOf(source.scope);
    const about = {
      id,
      source_run_id,
      receiver,
      mode,
      report_url: `/api/zorim/migration2/jobs/${id}/report.txt`,
      // A capture of several outlets has none that could be brought up to date alone.
      ...(outlet && !others.length && { resync_outlet: { source_shop_id: outlet.id, name: outlet.name } }),
      ...(mode === 'resync' && { source_progress: sourceProgress(capture) }),
    };
    return { ...about, ...this.progressOf(job, capture) };
  }

  private progressOf(job: StoredTransfer, capture: MigrationRun): JobProgress {
    const now = this.service.now();
    if (!capture.summary?.source_capture?.complete) return capturing(capture, now);
    const tables = preservedTables(capture);
    const steps = stepsOf(tables);
    const captured = capture.completion_time ?? 0;
    // The start command of a resync is older than the end of its capture. Raising each time to
    // that end keeps the capture from counting as sending: a start at 1,000 with a capture done at
    // 61,000 counts from 61,000.
    const commands = job.commands.map(command => ({ ...command, time: Math.max(command.time, captured) }));
    const standing = transferAt(now, commands, steps, code => this.codes.refusalOf(code));
    // With 6,000 rows, stepsOf puts the snapshot at 2,100 ms of work, the upload at 5,600 and the
    // verification at 7,660, so below 7,660 the transfer is still sending.
    if (standing.worked < steps.verification) return sending(capture, standing);
    // The import begins when the verification ended and not when somebody happened to look, so
    // late reads show the same course. The steps have fractions, hence the rounding down.
    if (!job.imported_run_id) this.receive(job, Math.floor(standing.timeOf(steps.verification)));
    const { source_schema, source_table } = tables.at(-1)!;
    const last = { total_rows: rowsIn(tables), current_table: `${source_schema}.${source_table}` };
    const sent = { ...last, ...sentBytes(rowsIn(tables), 1) };
    // The row is fetched again because receive may just have given it its import.
    const run = this.workingRun(this.find(job.job_id));
    const progress = run ? importing(run, job, now) : lostImport(now);
    // The fields of the import win over those of the sending. The events are joined by hand, as
    // the spread alone would keep just the import's.
    return { ...sent, ...progress, events: [...progress.events, ...sendingEvents(standing, tables)] };
  }

  /** The run that does its work just now: this PC's capture, or production's import. */
  private workingRun({ source_run_id, imported_run_id }: StoredTransfer): StoredRun | undefined {
    if (imported_run_id) return this.runs.lookUp(imported_run_id);
    const capture = this.runs.find(source_run_id);
    return this.runs.read(capture).summary?.source_capture?.complete ? undefined : capture;
  }

  private receive(job: StoredTransfer, time: number): void {
    const { public_id } = this.runs.receive(this.runs.find(job.source_run_id), time);
    this.change(job, { imported_run_id: public_id });
  }

  private command(job: StoredTransfer, action: 'pause' | 'resume', pairing_code?: string): void {
    // A pause repeats the last code, so a later resume without a fresh one still finds it in the
    // last command.
    const command = { action, time: this.service.now(), code: codeOf(pairing_code, job.commands) };
    this.change(job, { commands: [...job.commands, command] });
  }

  private change(job: StoredTransfer, fields: Partial<StoredTransfer>): void {
    this.service.records.change(JOBS, job, fields);
  }

  private add(job: Pick<StoredTransfer, 'source_run_id' | 'receiver' | 'mode'>, code: string): void {
    const commands: TransferCommand[] = [{ action: 'start', time: this.service.now(), code }];
    const nothing = { imported_run_id: null, asked_time: 0, checked_time: 0 };
    this.service.records.create(JOBS, { ...job, ...nothing, job_id: randomUUID(), commands });
  }
}

/** Without a fresh one, the code of before. */
function codeOf(pairing_code: string | undefined, commands: readonly TransferCommand[]): string {
  return pairing_code ? tokenDigest(pairing_code.trim()) : commands.at(-1)!.code;
}

function isFinished(status: TransferJob['status']): boolean {
  return status === 'completed' || status === 'completed_with_errors';
}

function invalid(status: string, wanted: string): ServiceError {
  return new ServiceError(409, 'MIGRATION2_ACTION_INVALID', `A transfer that is ${status} cannot be ${wanted}.`);
}
