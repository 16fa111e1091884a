/*
 * Follows an upload on the service until it becomes a run, and shows the outcome.
 * `pollVerification` reads the state and passes it to `show`, whose answer decides whether another
 * reading is timed. Once the state holds an `import`, `handOver` draws the result, announces the
 * run by a document event and drops the receipt; an upload that finds its package already
 * installed calls it directly. The timer and the count of readings belong to the module, so one
 * upload is followed at a time.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { DataOf } from '../../shared/requests/module-request';
import type { TransferImport, TransferUpload } from '../../shared/requests/service/migration/transfer';
import { sessionPath } from './attempt';
import { element, mergeLog, panel, report, request, showLogLink, tell } from './panel';
import { forgetReceipt } from './receipt';

/**
 * Milliseconds from one answer to the next request, so slow answers never pile up.
 */
const PAUSE = 2500;
const LABEL = 'Verify package';

/**
 * A stage that isn't listed is shown under `LABEL`.
 */
const STAGES: Record<string, string | undefined> = {
  verify_chunks: 'Verify upload chunks',
  decrypt_package: 'Decrypt and authenticate package',
  save_rows: 'Save source rows to database',
  save_images: 'Save images to database',
  compare_database: 'Compare existing database',
};

let timer: ReturnType<typeof setTimeout> | undefined;
/** Only the newest reading has something to say: two at a time would hand the same run over twice. */
let latest = 0;

/** Follows an upload until the service has made a run of it, or refuses it. */
export async function pollVerification(uploadId: string): Promise<void> {
  // Clearing the timer stops a reading that is still to come, but not one already sent. If a
  // second call makes `latest` 2, the answer to the first finds its own 1 outdated and is dropped.
  const mine = ++latest;
  clearTimeout(timer);
  try {
    const upload = await request<DataOf<'GET /api/zorim/migrations/transfers/uploads/{id}'>>(sessionPath(uploadId));
    if (mine !== latest) return;
    showLogLink(uploadId);
    if (show(upload)) timer = setTimeout(() => pollVerification(uploadId), PAUSE);
  } catch (error) {
    if (mine !== latest) return;
    const { message } = error as Error;
    // No further reading is timed after a failure. The receipt stays, so loading the panel again
    // or choosing the same file goes on from here.
    tell(message, true);
    report({ label: LABEL, status: 'failed', note: 'Status unavailable; saved upload is retained.', event: message });
  }
}

/** Whether it goes on. */
function show({ upload_id, import: installed, preparing, verification }: TransferUpload): boolean {
  const { status = '', progress = {}, logs = [], error } = verification ?? {};
  // Merged ahead of the branches, because `report` draws the log and puts its own row on top.
  mergeLog(logs);
  // An installed run settles it, whatever `status` says.
  if (installed) {
    handOver(upload_id, installed);
    return false;
  }
  // The receipt is left in place, so the same file finds its saved upload again.
  if (status === 'failed') {
    tell(`${error?.code || 'Verification failed'}. Select the same file and retry to resume.`, true);
    const event = error?.code || 'Verification failed.';
    report({ label: LABEL, status: 'failed', note: 'Verification stopped.', event });
    return false;
  }
  if (preparing || status === 'queued' || status === 'running') {
    const { stage = '', message, done, total } = progress;
    tell(message || 'Upload complete. Verifying encryption, mappings, source rows and images on the server…');
    report({
      label: STAGES[stage] ?? LABEL,
      status: 'running',
      done,
      total,
      note: message || 'Checking encryption, source rows, mappings and images.',
      event: message || 'Upload complete; server verification is running.',
    });
    return true;
  }
  // Neither installed, failed nor being verified: pieces are still missing. While an upload is
  // busy, the line is left to its messages.
  if (!panel.busy) tell('An unfinished upload is saved. Select the same file to resume.');
  return false;
}

/** The package has become a run, which the migration centre takes over. */
export function handOver(uploadId: string, installed: TransferImport): void {
  const { rows, images, public_id } = installed;
  report({
    label: LABEL,
    status: 'completed',
    note: `${rows} source rows and ${images} images verified.`,
    event: 'Package verified and saved in this server’s database.',
  });
  draw(element('transfer-result'), resultMarkup(installed));
  /** False when the panel for it is in use. */
  const review = (isAsked: boolean) =>
    document.dispatchEvent(
      new CustomEvent('nalvo-transfer-ready', { detail: { public_id, isAsked }, cancelable: true }),
    );
  // The button is part of the markup drawn just above, so it can't be looked up any earlier.
  element('transfer-review').addEventListener('click', () => review(true));
  // `dispatchEvent` runs the listeners at once and returns false if one of them prevented the
  // default. In that case the hint is left out and only 'The package is ready.' remains.
  const next = review(false) ? 'Review the exact plan below and click Start migration to load it.' : '';
  tell(`The package is ready. ${next}`.trim());
  // Comes last, so an error in the steps above leaves the receipt for another try.
  forgetReceipt(uploadId);
}

export function resultMarkup(installed: TransferImport): Markup {
  const { public_id, rows, images, companies, outlets, purpose, readiness } = installed;
  const report = `/api/zorim/migrations/runs/${encodeURIComponent(public_id)}/errors.txt`;
  // An empty list joins to an empty string, which `??` would let through; `||` gives the fallback
  // for that as well as for a missing list.
  const groups = readiness?.incomplete_groups?.join(', ') || 'see migration reconciliation';
  return html`<p><b>Package verified · ${rows} source rows · ${images} images.</b>
      ${companies.map(({ name }) => name).join(', ')} · ${outlets.length} outlets.</p>
    ${raw(comparisonMarkup(installed))}
    <p>Start the import below, then choose Go live to enable the captured companies and outlets.</p>
    <p>During import, recoverable record errors are logged and skipped. Source data is retained for retry; skipped records remain marked as unfinished. <a href="${report}" download>Download record error report (.txt)</a></p>
    ${raw(
      purpose === 'data_transfer' &&
        html`<p class="transfer-error">Source records and images are verified. Native workflows still need attention: ${groups}. After importing, Zorim can use Go live with these retained warnings. This does not certify every native workflow.</p>`,
    )}
    <button id="transfer-review" class="button primary" type="button">Review imported plan</button>`;
}

function comparisonMarkup({ database_comparison: comparison }: TransferImport): Markup | undefined {
  if (!comparison) return undefined;
  const { matched_existing_database, new_records, changed_records, unchanged_records, missing_from_package } =
    comparison;
  // False and 0 are filtered out below, so a package that lacks no earlier records has no sentence
  // about them, while the counts are shown even when they are 0.
  const parts = [
    matched_existing_database && 'Existing migration found in this server’s database.',
    `${new_records} new · ${changed_records} changed · ${unchanged_records} unchanged records.`,
    missing_from_package &&
      `${missing_from_package} previously imported records are absent from this package; reconciliation must resolve them.`,
  ];
  return html`<p>${parts.filter(Boolean).join(' ')}</p>`;
}
