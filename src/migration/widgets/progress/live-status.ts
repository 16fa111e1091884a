/*
 * Draws how a run stands: how fresh the server's answers are, how fresh the worker's reports and
 * checkpoints are, and which checks have results. `standingOf` first boils the run, the time and
 * the poll down to one `Standing`. The other functions choose their words from it, so they all
 * judge by the same `now`. `updateStatus` draws the section again and patches it into the one on
 * the page, which `status` must have drawn before.
 */
import { html, type Markup, nodesOf, raw } from '../../../shared/page/html';
import { patchElement } from '../../../shared/page/patch';
import type { MigrationRun, ProgressReport } from '../../../shared/requests/service/migration/runs';
import type { MigrationPollStatus } from '../../center/migration-state';
import { clock, count, elapsed, number, sum } from './figures';
import { isTranslated } from './meters';

export interface StatusOptions {
  /**
   * Epoch milliseconds; the current time when left out.
   */
  now?: number;
  poll?: MigrationPollStatus | null;
}

/**
 * Milliseconds, like the two below. A status request that is pending for longer is shown as
 * waiting.
 */
const SLOW_ANSWER = 8000;
/**
 * Serves for the server's last answer as well as for the worker's last live report.
 */
const RECENT = 15_000;
/**
 * How old the saved checkpoint has to be before an active run can be called stale.
 */
const STALE = 120_000;

/** In the order in which the worker verifies. */
const PHASES = ['capture_proof', 'images', 'order_history', 'catalog', 'promotions'];

interface Standing {
  run: MigrationRun;
  now: number;
  poll: MigrationPollStatus;
  isPreparing: boolean;
  isActive: boolean;
  /** What the worker said last, live or as it was saved. */
  newest: ProgressReport | undefined;
  /** When something was saved last. */
  checkpoint: number;
  hasRecentReport: boolean;
  isStale: boolean;
}

function standingOf(run: MigrationRun, { now = Date.now(), poll }: StatusOptions): Standing {
  const { status = '', summary, live_verification: live } = run;
  const isPreparing = status === 'previewing';
  const isActive = isPreparing || status === 'running' || status === 'queued';
  // A preview and a verification save their progress in separate places, so the status decides
  // which of the two is read.
  const saved = isPreparing ? summary?.preview_progress : summary?.finalization_progress;
  const newest = live?.progress ?? saved;
  // Comes from saved records and never from the live report, because it is shown as the last saved
  // checkpoint.
  const checkpoint = count(saved?.update_time) || count(run.update_time);
  const reported = count(live?.progress?.update_time);
  // Takes both a worker that is present and a report less than 15 seconds old. A fresh report from
  // a worker that has exited doesn't count.
  const hasRecentReport = live?.worker_status === 'present' && now - reported < RECENT;
  // All of these have to hold together. A checkpoint 130 seconds old makes a running verification
  // stale, but not if the worker reported live 5 seconds ago, and not if its progress is marked
  // finished.
  const isStale = isActive && !!newest && !newest.finished && !hasRecentReport && now - checkpoint >= STALE;
  // A poll that names another run is dropped, so that its errors and times don't appear under this
  // one. A poll without a `runId` is taken to be this run's.
  const isOfThisRun = !poll?.runId || poll.runId === run.public_id;
  return {
    run,
    now,
    isPreparing,
    isActive,
    newest,
    checkpoint,
    hasRecentReport,
    isStale,
    poll: (isOfThisRun && poll) || {},
  };
}

/** How the run and the connection to it stand. A server that answers doesn't prove that the worker goes on. */
export function status(run: MigrationRun, options: StatusOptions = {}): Markup {
  const standing = standingOf(run, options);
  const { now, poll, isActive, newest, checkpoint, isStale } = standing;
  const { progress, last_interruption: interruption } = run.live_verification ?? {};
  // A time ahead of `now`, as when two clocks differ, reads '0m 0s ago', since `elapsed` takes
  // negatives as 0.
  const ago = (epoch: number) => `${clock(epoch)} (${elapsed(now - epoch)} ago)`;
  // Without a start time, the phase is timed from its last update.
  const phaseStart = count(newest?.started_time) || count(newest?.update_time);
  const pairs: [label: string, value: string][] = [];
  if (isActive && newest) pairs.push(['Time in this phase', elapsed(now - phaseStart)]);
  if (progress) pairs.push(['Worker progress report', workerReport(standing)]);
  pairs.push(
    ['Last successful status check', poll.lastSuccess ? ago(poll.lastSuccess) : 'Not received yet'],
    ['Last saved worker checkpoint', checkpoint ? ago(checkpoint) : 'Not saved yet'],
    [
      'Finish time / overall verification percentage',
      isActive ? 'Not available until verification reports more progress' : 'See the saved result below',
    ],
  );
  const checks = completedChecks(standing);
  return html`<section class="migration-live-status ${poll.error && 'delayed'}" data-migration-live-status>
    <header><b>${newest?.label || 'Migration status'}</b><span class="${isResponding(standing) && 'good'}">${connection(standing)}</span></header>
    <dl class="pairs">${raw(pairs.map(([label, value]) => html`<div><dt>${label}</dt><dd>${value}</dd></div>`))}</dl>
    ${raw(checks.length > 0 && html`<ul>${raw(checks.map(check => html`<li>${check}</li>`))}</ul>`)}
    ${raw(
      interruption &&
        html`<p class="notice">Previous worker interruption at ${clock(interruption.time)}: ${interruption.message} Imported row checkpoints remain saved.</p>`,
    )}
    <p class="${isStale && 'notice'}">${explanation(standing)}</p>
    ${raw(
      poll.error &&
        html`<p class="error">${poll.error}. Last known results remain visible; retrying the status request does not restart the migration.</p>`,
    )}
    <small>Reloading this page does not restart the migration or remove saved rows.</small>
  </section>`;
}

/** Lets the times go on; the meters and the log beside them stay as they were drawn. */
export function updateStatus(container: Element | null | undefined, run: MigrationRun, options: StatusOptions): void {
  // Finds the section by the attribute that `status` puts on it, so the two must keep the same
  // name. Nothing happens when it isn't on the page.
  const shown = container?.querySelector('[data-migration-live-status]');
  if (shown) patchElement(shown, nodesOf(status(run, options)).firstElementChild!);
}

/**
 * Takes an answer less than 15 seconds old, no error, and no request that has been pending for too
 * long.
 */
function isResponding({ now, poll }: Standing): boolean {
  const isSlow = poll.pending && now - count(poll.startedTime) > SLOW_ANSWER;
  return !poll.error && !isSlow && !!poll.lastSuccess && now - poll.lastSuccess < RECENT;
}

/**
 * The order of the tests ranks the messages: an error comes before a slow request, and a slow
 * request before a recent answer. With a request pending for 9 seconds and the last answer 10
 * seconds old, it says 'Waiting for the status server'.
 */
function connection(standing: Standing): string {
  const { now, poll, isActive } = standing;
  if (poll.error) return 'Status request failed — retrying automatically';
  if (poll.pending && now - count(poll.startedTime) > SLOW_ANSWER) return 'Waiting for the status server';
  if (isResponding(standing)) return 'Status server responding';
  // Nobody asks any more once nothing goes on.
  if (!isActive) return '';
  // Reached only by an active run whose last answer is at least 15 seconds old or never came.
  return poll.lastSuccess ? 'Status connection delayed' : 'Waiting for a status response';
}

/**
 * Called only when the live verification holds progress, which both assertions below rely on.
 */
function workerReport({ run, now, hasRecentReport }: Standing): string {
  const { progress, worker_status } = run.live_verification!;
  const without =
    worker_status === 'exited' ? 'Worker process exited; waiting for recovery' : 'No recent worker progress report';
  const report = hasRecentReport
    ? `Worker reported progress ${elapsed(now - count(progress!.update_time))} ago`
    : without;
  return progress!.current_table ? `${report} · ${progress!.current_table}` : report;
}

function completedChecks({ run, isActive, newest }: Standing): string[] {
  const { summary = {}, checkpoints } = run;
  const { order_history_finalization: orders, catalog_finalization: catalog } = summary;
  const promotions = summary.promotion_scope_finalization;
  const place = PHASES.indexOf(newest?.stage ?? '');
  // A missing or unknown stage is placed behind all the phases, so saved results read as done.
  // With an active worker at 'catalog', place 3, the results for catalog and promotions are called
  // previous ones, while order history, place 2, reads as checked.
  const phase = place < 0 ? PHASES.length : place;
  /** A worker that began anew checks again what an earlier one had checked. */
  const heading = (stage: string, done: string, again: string) =>
    isActive && phase <= PHASES.indexOf(stage) ? again : done;
  const findings = (failed: unknown) => `${number(failed)} findings.`;
  const checks: string[] = [];
  // Being translated implies at least one checkpoint, which is why `checkpoints` can be asserted
  // below.
  if (isTranslated(run)) {
    const read = number(sum(checkpoints, ({ rows_read }) => rows_read));
    checks.push(
      `Row processing complete: ${read} / ${number(run.source_row_count)} rows across ${number(checkpoints!.length)} tables.`,
    );
  }
  if (orders) {
    const label = heading(
      'order_history',
      'Historical orders checked',
      'Previous order verification (being rechecked)',
    );
    // Without a completed figure the total stands in for it. A completed figure of 0 is kept as it
    // is.
    const checked = number(orders.completed ?? orders.orders);
    checks.push(`${label}: ${checked} / ${number(orders.orders)}; ${findings(orders.failed)}`);
  }
  if (catalog) {
    const label = heading('catalog', 'Catalog checks', 'Previous catalog verification (awaiting recheck)');
    const checked = `${number(catalog.completed ?? catalog.items)} items; ${number(catalog.categories)} categories`;
    checks.push(`${label}: ${checked}; ${findings(catalog.failed)}`);
  }
  if (promotions) {
    const again = 'Previous promotion verification (awaiting recheck)';
    const label = heading('promotions', 'Promotion scopes checked', again);
    checks.push(`${label}: ${number(promotions.completed)}; ${findings(promotions.failed)}`);
  }
  return checks;
}

/**
 * The preview is asked about first because it counts as active and can be stale too, and the later
 * texts speak of verification, which a preview hasn't reached.
 */
function explanation({ run, now, isPreparing, isActive, isStale, checkpoint }: Standing): string {
  const since = elapsed(now - checkpoint);
  if (isPreparing)
    return `Read-only preview; import has not started. ${checkpoint ? `Last preview worker update ${since} ago. ` : ''}Source counts are provisional until the complete snapshot is checked. A responding status server alone does not prove the preview is advancing.`;
  if (isStale)
    return `No new verification checkpoint for ${since}. A long database transaction can delay saved checkpoints. This page cannot confirm worker activity from an unchanged checkpoint; a responding status server alone does not prove the worker is advancing.`;
  return isActive
    ? 'Status responses and saved worker checkpoints are shown separately. A responding server alone does not prove the worker is advancing.'
    : `Saved run status: ${run.status || 'unknown'}.`;
}
