/*
 * Turns a run into a log of dated entries, and draws such a log as a list that can be folded.
 * `entries` gathers happenings from the run's own times, its two sets of checkpoints, its errors
 * and its verification, then sorts them and keeps the newest. Each happening carries a function
 * for its words, which is called only after that cut. `activity` takes finished rows, so it can
 * also draw a log that doesn't come from a run.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { MigrationRun, RunError, TableCheckpoint } from '../../../shared/requests/service/migration/runs';
import { clock, count, number, tableName } from './figures';

export interface ActivityRow {
  /**
   * In epoch milliseconds. Without it the row shows 'Saved checkpoint' in place of a time.
   */
  at?: number | null;
  message: string;
  bad?: boolean;
}

const MOST = 100;

/** An entry whose words are only put together when it is among the newest. */
interface Happening {
  at?: number | null | undefined;
  words: () => unknown[];
  bad?: boolean;
}

/** What happened in a run, the newest first. */
export function entries(run: MigrationRun): ActivityRow[] {
  const { create_time, start_time, update_time, completion_time, status, summary = {}, error } = run;
  const { finalization_progress: final, reconciliation } = summary;
  const happenings: (Happening | false | 0 | null | undefined)[] = [
    create_time && { at: create_time, words: () => ['Migration plan created.'] },
    start_time && { at: start_time, words: () => ['Migration started.'] },
    ...checkpointsOf('Capture', run.source_evidence_checkpoints),
    ...checkpointsOf('Translate', run.checkpoints),
    ...(run.errors ?? []).map(errorOf),
    error && {
      at: update_time,
      words: () => [error.code || 'MIGRATION_ERROR', error.message || 'The worker stopped.'],
      bad: true,
    },
    final && {
      at: final.update_time,
      // A total of 0 drops the 'checked' part, while `Number.isFinite` lets a failed count of 0
      // through, so '0 findings' is still said.
      words: () => [
        final.label || 'Final verification',
        final.total && `${number(final.processed)} / ${number(final.total)} checked`,
        Number.isFinite(final.failed) && `${number(final.failed)} findings`,
      ],
    },
    reconciliation && {
      at: completion_time || update_time,
      // Anything but 'passed' is marked bad, a missing status included, though its words then say
      // 'finished'.
      words: () => [`Verification ${reconciliation.status || 'finished'}.`],
      bad: reconciliation.status !== 'passed',
    },
    { at: update_time, words: () => [`Run status: ${status || 'ready'}.`] },
  ];
  // Parts the run doesn't have are falsy and must go first, since the sort reads `at` from each
  // entry. An entry without a time counts as 0 and sinks to the end, where the cut takes it first.
  // Equal times keep the order in which they were gathered.
  return happenings
    .filter(happening => !!happening)
    .sort((one, other) => count(other.at) - count(one.at))
    .slice(0, MOST)
    .map(({ at, words, bad = false }) => ({ at, message: words().filter(Boolean).join(' · '), bad }));
}

function checkpointsOf(work: string, checkpoints: TableCheckpoint[] = []): Happening[] {
  // A time, a row read or a status past 'pending' and 'ready' each show that work has begun.
  // Tables still waiting would otherwise crowd real events out of the log.
  const hasBegun = ({ update_time, rows_read, status = 'pending' }: TableCheckpoint) =>
    update_time || count(rows_read) || !['pending', 'ready'].includes(status);
  return checkpoints.filter(hasBegun).map(checkpoint => {
    const { status, rows_read, update_time } = checkpoint;
    const failed = count(checkpoint.rows_failed);
    return {
      at: update_time,
      // With 1200 rows read and 3 failed, a completed table `shop.orders` reads 'Translate ·
      // shop.orders · completed · 1,200 rows · 3 skipped/failed'.
      words: () => [
        work,
        tableName(checkpoint) || 'Source table',
        status || 'pending',
        `${number(rows_read)} rows`,
        failed > 0 && `${number(failed)} skipped/failed`,
      ],
      bad: failed > 0 || status === 'failed',
    };
  });
}

function errorOf(error: RunError): Happening {
  const { code, message, resolved, create_time } = error;
  return {
    at: create_time,
    // A resolved error stays in the log and says so at its end, but is no longer marked bad.
    words: () => [
      code || 'MIGRATION_ERROR',
      tableName(error),
      message || 'Review this failure.',
      resolved && 'resolved',
    ],
    bad: !resolved,
  };
}

/** A log that can be folded; it is too busy to be read out as it grows. */
export function activity(rows: readonly ActivityRow[], settings: { summary?: string; note?: string } = {}): Markup {
  const {
    summary = 'Activity log',
    note = 'Latest saved table checkpoints and errors. Reloading the page keeps server checkpoints.',
  } = settings;
  const items = rows.map(
    ({ at, message, bad }) => html`<li class="${bad && 'bad'}"><time>${clock(at)}</time><span>${message}</span></li>`,
  );
  return html`<details class="migration-activity" data-section="activity" open>
    <summary><b>${summary}</b><span>${rows.length} entries</span></summary>
    <p>${note}</p>
    <ol role="log" aria-live="off" data-items="activity">${raw(items.length ? items : html`<li>Waiting for activity…</li>`)}</ol>
  </details>`;
}
