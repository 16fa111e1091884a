/*
 * Keeps, for each outlet, the work that its register is asked to do and the reports that come
 * back. askRegister and takeReport both read the outlet's record, change it and store it whole
 * through keep. A capture arrives as numbered chunks, each answered with a receipt, and a last
 * message whose hash must match before the document is accepted. Other reports are added to the
 * results and settle the waiting sync or update.
 */
import { createHash, randomUUID } from 'node:crypto';
import type { AppUpdateRequest, CapturePermit, CaptureReceipt } from '../../src/shared/requests/service/registers';
import type { Service } from './service';
import type { Fields } from './store/records';

/**
 * Ten minutes for a capture permit; an update request below gets an hour.
 */
const PERMIT_MS = 600_000;
const UPDATE_MS = 3_600_000;

interface Capture {
  permit: CapturePermit;
  chunks: string[];
  /** What the register handed in, once it is whole. */
  document?: { orders: unknown[]; mutations: unknown[] };
}

/** What an outlet's register shall do, and what came of it. */
export interface RequestedWork {
  sync?: { request_id: string };
  capture?: Capture;
  update?: AppUpdateRequest;
  /** What the register reported, the oldest first. */
  results: Fields[];
}

const KIND = 'requested-work';

export function requestedWork({ values }: Service, store: number): RequestedWork {
  // The empty record for a new outlet is stored only once keep is called.
  return values.get<RequestedWork>(KIND, store) ?? { results: [] };
}

function keep({ values }: Service, store: number, work: RequestedWork): void {
  values.set(KIND, store, work);
}

/** {"sync": true}, {"capture": true}, {"update": true} or {"update": 200} for one version. */
export function askRegister(service: Service, { store_id = 1, sync, capture, update }: Fields): RequestedWork {
  const store = Number(store_id);
  const now = service.now();
  const work = requestedWork(service, store);
  if (sync) work.sync = { request_id: randomUUID() };
  const bounds = { max_chunk_bytes: 2048, max_chunks: 32, max_entries: 128 };
  // A new permit starts with no chunks and replaces an earlier capture, along with its document.
  if (capture) work.capture = { permit: { id: randomUUID(), expires_at: now + PERMIT_MS, ...bounds }, chunks: [] };
  // With true there is no particular version, so the target is null until a report names one.
  const target_version_code = typeof update === 'number' ? update : null;
  if (update)
    work.update = { request_id: randomUUID(), status: 'queued', expires_at: now + UPDATE_MS, target_version_code };
  keep(service, store, work);
  return work;
}

/** Answers what an upload is answered; nothing for a report. */
export function takeReport(service: Service, store: number, report: Fields): CaptureReceipt | undefined {
  const work = requestedWork(service, store);
  // takeCapture returns an object even for an unknown permit, so reply is truthy for each capture
  // message. Such messages thus never reach the results or end a sync.
  const reply = report.kind === 'offline_capture' ? takeCapture(work, report) : undefined;
  if (!reply) work.results.push(report);
  if (report.kind === 'app_update') followUpdate(work, report);
  else if (!reply) delete work.sync;
  keep(service, store, work);
  return reply;
}

/** Which version a register installs is known from then on. */
function followUpdate(work: RequestedWork, { status, target_version_code }: Fields): void {
  // These two states keep the update waiting; any other status removes it. A report without a
  // version leaves the known one in place.
  const goesOn = status === 'applying' || status === 'waiting_for_approval';
  if (work.update && goesOn)
    Object.assign(work.update, { status, target_version_code: target_version_code ?? work.update.target_version_code });
  else delete work.update;
}

function takeCapture({ capture }: RequestedWork, message: Fields): CaptureReceipt {
  // A message for a replaced permit gets an empty receipt and changes nothing.
  if (!capture || capture.permit.id !== message.capture_id) return {};
  if (message.action === 'chunk') {
    const bytes = Buffer.from(String(message.content_base64), 'base64');
    // Stored by index, so chunks may arrive in any order, and one that is sent again replaces its
    // predecessor.
    capture.chunks[Number(message.chunk_index)] = String(message.content_base64);
    // Hash and length are those of the decoded bytes, not of the Base64 text.
    return { index: Number(message.chunk_index), sha256: digest(bytes), bytes: bytes.length };
  }
  const whole = Buffer.concat(capture.chunks.map(chunk => Buffer.from(chunk, 'base64')));
  // The chunks stay after a mismatch, so the register can send them again under the same permit.
  if (digest(whole) !== message.snapshot_sha256) return { secured: false };
  capture.document = JSON.parse(whole.toString()) as NonNullable<Capture['document']>;
  const { orders, mutations } = capture.document;
  return { secured: true, orders: orders.length, mutations: mutations.length };
}

function digest(bytes: Buffer): string {
  return createHash('sha256').update(bytes).digest('hex');
}
