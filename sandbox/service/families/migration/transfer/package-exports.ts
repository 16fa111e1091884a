/*
 * Packs a captured run into a sealed file and reports the job as if it took a while to build.
 * `start` does the real work at once and stores the job with its file; `standing` then derives the
 * status from the time passed and from whether there is an artifact. The status itself is never
 * stored, so a reader has to ask `standing` before using the file.
 */
import { randomUUID } from 'node:crypto';
import type { TransferExport } from '../../../../../src/shared/requests/service/migration/transfer';
import type { Service } from '../../../service';
import { notFound, ServiceError } from '../../../service-error';
import { RunBook } from '../runs/run-book';
import { figuresOf } from './installed-runs';
import { sealPackage } from './package-file';
import { transferKey } from './transfer-key';

const KIND = 'transfer-export';
const QUEUED = 1000;
/**
 * Counted from the beginning too, not from the end of the queue: a job is queued up to 1000
 * milliseconds, building up to 4000, and then ready or failed.
 */
const BUILT = 4000;

interface ExportJob {
  export_job_id: string;
  run_public_id: string;
  began: number;
  /** The sealed file; nothing when the run can't be packed yet. */
  file?: string;
  artifact?: { rows: number; bytes: number; purpose: string };
}

/** Packages that are made of captured runs. */
export class PackageExports {
  constructor(private readonly service: Service) {}

  /** A second press while it is being built follows the first. */
  async start(run_public_id: string): Promise<ExportJob> {
    const { values } = this.service;
    // Jobs are stored under their own id, so the one for this run has to be searched for. Once its
    // 4000 milliseconds are over, a new press makes a new job.
    const underWay = values
      .entries<ExportJob>(KIND)
      .map(([, job]) => job)
      .find(job => job.run_public_id === run_public_id && this.service.now() < job.began + BUILT);
    if (underWay) return underWay;
    // When `pack` throws, nothing has been stored and the request itself fails.
    const job = { export_job_id: randomUUID(), began: this.service.now(), ...(await this.pack(run_public_id)) };
    values.set(KIND, job.export_job_id, job);
    return job;
  }

  find(id: string): ExportJob {
    const job = this.service.values.get<ExportJob>(KIND, id);
    if (job) return job;
    throw notFound('This export');
  }

  standing({ export_job_id, began, artifact }: ExportJob): TransferExport {
    const passed = this.service.now() - began;
    if (passed < BUILT) return { export_job_id, status: passed < QUEUED ? 'queued' : 'building' };
    // A missing artifact means that the source wasn't captured when the job began. The job stays
    // failed even if the capture completes later; a new export is needed.
    if (artifact) return { export_job_id, status: 'ready', artifact };
    const message = 'Resume the run until its source is preserved, then export it again.';
    return { export_job_id, status: 'failed', error: { code: 'SOURCE_NOT_CAPTURED', message } };
  }

  private async pack(run_public_id: string): Promise<Pick<ExportJob, 'run_public_id' | 'file' | 'artifact'>> {
    const secret = transferKey();
    if (!secret) throw new ServiceError(409, 'TRANSFER_KEY_REQUIRED', 'Set the transfer key first.');
    const runs = new RunBook(this.service);
    const run = runs.find(run_public_id);
    if (run.marks.offline_transfer)
      throw new ServiceError(409, 'TRANSFER_RUN_INSTALLED', 'This run came from a package itself.');
    const { summary } = runs.read(run);
    // No error here: the job is stored without file and artifact, and `standing` reports it as
    // failed after the building time.
    if (!summary?.source_capture?.complete) return { run_public_id };
    // The run's creation time travels with the package, so that the rows are counted for the same
    // moment on the other side.
    const { root_public_id, scope, create_time: count_time } = run;
    const content = { run_public_id, root_public_id, scope, count_time };
    const file = await sealPackage(content, secret);
    const purpose = summary.cutover_readiness?.blockers?.length ? 'data_transfer' : 'ready';
    // `bytes` is the size of the download; the base64 text that is stored is about a third longer.
    const artifact = { rows: figuresOf(content).rows, bytes: file.length, purpose };
    return { run_public_id, file: file.toString('base64'), artifact };
  }
}
