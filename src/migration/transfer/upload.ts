/*
 * Sends the chosen file in pieces and starts its verification. `uploadPackage` prepares the shared
 * `panel` state and turns a failure of `sendPackage` into a message. `sendPackage` opens or
 * resumes a session, lets an `UploadAttempt` send what is missing, retries what was put off and
 * then asks for completion. The receipt is kept before the first piece goes out, so an upload can
 * be resumed from any later point.
 */
import { draw, html } from '../../shared/page/html';
import type { DataOf, RequestError } from '../../shared/requests/module-request';
import type { SentTo } from '../../shared/requests/service';
import type { TransferUpload } from '../../shared/requests/service/migration/transfer';
import { savedNote, sessionPath, UploadAttempt } from './attempt';
import { element, gibibytes, panel, reportUpload, request, showBar, showLogLink, tell, updateControls } from './panel';
import { isReceiptOf, keepReceipt, readReceipt } from './receipt';
import { handOver, pollVerification } from './verification';

const RETRY_PASSES = 2;
/** Refusals that say nothing about the upload itself. */
const PASSING_REFUSALS = [401, 403, 408, 429];

/** Sends the chosen package, or what the service still lacks of it. */
export async function uploadPackage(): Promise<void> {
  const file = element<HTMLInputElement>('transfer-file').files?.[0];
  // Nothing is awaited between this check and setting `busy`, so two quick clicks can't start two
  // uploads.
  if (!file || panel.busy) return;
  const { maxBytes } = panel;
  // Without a limit, null or 0, the size isn't checked here.
  if (maxBytes && file.size > maxBytes) {
    tell(
      `This package exceeds this server’s ${gibibytes(maxBytes)} GiB limit. Increase NALVO_MIGRATION_TRANSFER_MAX_PACKAGE_BYTES and its content limit on the server, then reload.`,
      true,
    );
    return;
  }
  Object.assign(panel, { busy: true, paused: false, uploadLog: [], uploadDone: 0, uploadTotal: file.size });
  updateControls();
  draw(element('transfer-result'), html``);
  showBar(0);
  reportUpload('running', 'Starting or resuming the saved upload.', 'Upload requested.');
  try {
    await sendPackage(file);
  } catch (error) {
    const { message } = error as Error;
    tell(`${message} Select Upload and verify to resume.`, true);
    reportUpload('failed', 'Select the same file to resume.', message);
  } finally {
    // Also reached after a pause, which returns without an error.
    panel.busy = false;
    updateControls();
  }
}

async function sendPackage(file: File): Promise<void> {
  const session = await openSession(file);
  keepReceipt(session.upload_id, file);
  showLogLink(session.upload_id);
  // The service has made a run of it already, so there is nothing to send or to verify.
  if (session.import) return handOver(session.upload_id, session.import);
  const attempt = new UploadAttempt(file, session);
  reportUpload(
    'running',
    savedNote(),
    session.received_bytes ? 'Resuming from saved chunks.' : 'Upload session created.',
  );
  if (!(await attempt.sendMissing())) return tellPaused(attempt);
  const { deferred, events } = attempt;
  // Ends before the second pass if nothing is left over or the upload was stopped.
  for (let pass = 0; pass < RETRY_PASSES && deferred.size && !panel.paused; pass++) await attempt.retryDeferred();
  // Goes ahead of the check below, so the events are sent even when pieces are still missing.
  await events.send();
  // Completion is asked for only with every piece in place and no stop requested.
  if (deferred.size || panel.paused) {
    tell(
      `${deferred.size} chunks still need retry. Other chunks and detailed error logs are saved. Select Upload and verify to resume.`,
      true,
    );
    reportUpload('paused', 'Verification waits for every required chunk.', 'Pending chunks retained for retry.');
    return;
  }
  await request(`${attempt.path}/complete`, {});
  showBar(100);
  // Waits for the first reading only. Later ones run on a timer, so the controls are released
  // while the service still verifies.
  await pollVerification(session.upload_id);
}

/** The saved one goes on. Only when the service no longer knows it, all is sent anew. */
async function openSession(file: File): Promise<TransferUpload> {
  const receipt = readReceipt();
  if (receipt && isReceiptOf(receipt, file)) {
    try {
      return await request<DataOf<'GET /api/zorim/migrations/transfers/uploads/{id}'>>(sessionPath(receipt.upload_id));
    } catch (error) {
      const { status = 0 } = error as Partial<RequestError>;
      // A 404 or 410 means the upload is gone and a new one is opened. A 401, a 500 or no answer
      // (0) is thrown instead, which keeps the receipt for another try.
      const isForgotten = status >= 400 && status < 500 && !PASSING_REFUSALS.includes(status);
      if (!isForgotten) throw error;
    }
  }
  return request<DataOf<'POST /api/zorim/migrations/transfers/uploads'>>('/uploads', {
    bytes: file.size,
    filename: file.name,
  } satisfies SentTo<'POST /api/zorim/migrations/transfers/uploads'>);
}

function tellPaused(attempt: UploadAttempt): void {
  reportUpload('paused', 'Saved chunks are kept for resume.', 'Upload paused.');
  // After a failure the line already says why, and this text would cover it.
  if (!attempt.hasFailed) tell('Upload paused. Select Upload and verify to resume from the saved chunks.');
}
