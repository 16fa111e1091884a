/*
 * Checks the wording of a migration's progress view by matching what status, stages, transfer and
 * entries return for made-up runs. The runs come from the defaults in run, with saved adding table
 * checkpoints, so a case names just the fields it is about. Markup goes through text before it is
 * matched, except where escaping itself is checked. Times count back from one fixed NOW, which
 * status takes as an argument, so the expected ages don't depend on the clock.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { MigrationRun, TableCheckpoint } from '../../../shared/requests/service/migration/runs';
import type { MigrationPollStatus } from '../../center/migration-state';
import { entries } from './activity';
import { elapsed } from './figures';
import { status } from './live-status';
import { stages, transfer } from './meters';

const NOW = Date.parse('2026-12-27T03:00:00Z');
const SECOND = 1000;
/**
 * The later spread wins, also with null, and replaces nested values whole. A run left as it is was
 * updated 5 seconds before NOW, hence the 0m 5s ago in the cases below.
 */
const run = (more: Partial<MigrationRun> = {}): MigrationRun => ({
  public_id: 'mig-1',
  create_time: NOW - 600 * SECOND,
  update_time: NOW - 5 * SECOND,
  status: 'running',
  start_time: NOW - 300 * SECOND,
  source_row_count: 200,
  table_count: 2,
  ...more,
});
const saved = (rows_read: number, status = 'completed'): TableCheckpoint => ({
  source_table: 'item',
  rows_read,
  status,
});
/**
 * Tags become spaces before whitespace is collapsed, so words of neighbouring elements stay apart,
 * and .* can reach across what were line breaks.
 */
const text = (markup: string) => markup.replace(/<[^>]+>/g, ' ').replace(/\s+/g, ' ');

describe('the progress of a migration', () => {
  test('a responding server is told apart from a worker that goes on', () => {
    const progress = { stage: 'order_history', total: 9, processed: 3, update_time: NOW - 3 * SECOND };
    // 200 seconds are the 3m 20s expected below.
    const silent = { ...progress, update_time: NOW - 200 * SECOND };
    // Without a poll, or with one for another run (mig-2 against mig-1), no response counts as
    // received. A success 14 seconds old still means responding, one of 16 seconds delayed. A
    // request pending for 9 seconds or an error outweighs even a success at NOW.
    const cases: [says: RegExp, run: Partial<MigrationRun>, poll?: MigrationPollStatus][] = [
      [/Waiting for a status response.*Not received yet/, {}],
      [/Waiting for a status response.*Not received yet/, {}, { runId: 'mig-2', lastSuccess: NOW }],
      [/Status server responding/, {}, { lastSuccess: NOW - 14 * SECOND }],
      [/Status connection delayed/, {}, { lastSuccess: NOW - 16 * SECOND }],
      [/Migration status Last successful/, { status: 'ready' }, { lastSuccess: NOW - 16 * SECOND }],
      [/Waiting for the status server/, {}, { lastSuccess: NOW, pending: true, startedTime: NOW - 9 * SECOND }],
      [/retrying automatically.*No network\. Last known results remain/, {}, { lastSuccess: NOW, error: 'No network' }],
      [/No new verification checkpoint for 3m 20s/, { summary: { finalization_progress: silent } }],
      [
        /Worker reported progress 0m 3s ago.*shown separately/,
        { summary: { finalization_progress: silent }, live_verification: { progress, worker_status: 'present' } },
      ],
      [/Worker process exited/, { live_verification: { progress, worker_status: 'exited' } }],
      [/0m 5s ago.*Saved run status: paused\./, { status: 'paused' }],
      [/import has not started\. Last preview worker update 0m 5s ago/, { status: 'previewing' }],
    ];
    for (const [says, more, poll] of cases) assert.match(text(status(run(more), { now: NOW, poll })), says);
    // 3661 seconds are 3600 + 60 + 1. Under an hour the hours are left out, but zero minutes stay.
    assert.deepEqual(
      [59, 3661].map(seconds => elapsed(seconds * SECOND)),
      ['0m 59s', '1h 1m 1s'],
    );
  });

  test('a check that begins anew calls the earlier result an earlier one', () => {
    const order_history_finalization = { orders: 9, failed: 1 };
    // The saved result is the same in all three checks, so only the stage and the run's status
    // decide how it is called.
    const shown = (stage: string, more = {}) => {
      const summary = { order_history_finalization, finalization_progress: { stage, update_time: NOW } };
      return text(status(run({ summary, ...more }), { now: NOW }));
    };
    // The failed order counts as a finding and isn't taken off the 9 checked.
    assert.match(shown('images'), /Previous order verification \(being rechecked\): 9 \/ 9; 1 findings\./);
    assert.match(shown('catalog'), /Historical orders checked: 9/);
    assert.match(shown('images', { status: 'completed' }), /Historical orders checked: 9/);
  });

  test('the meters count what was saved, and claim no share that nobody knows', () => {
    // 150 + 50 rows reach the default source_row_count of 200.
    const checkpoints = [saved(150), saved(50)];
    const reconciliation = { status: 'passed' };
    // 50 of 200 rows give 25%, and 0 of 2 tables while that checkpoint is running. Against a
    // source count of 20, the same 50 rows would be 250% and stop at 100%.
    const cases: [says: RegExp, run: Partial<MigrationRun>][] = [
      [/did not finish/, { status: 'failed', start_time: null }],
      [/Prepare read-only plan In progress/, { status: 'previewing' }],
      [/Translate into Kuvo 25% 50 \/ 200 rows · 0 \/ 2 tables/, { checkpoints: [saved(50, 'running')] }],
      [/Translate into Kuvo 100%.*totals In progress Checking saved data/, { checkpoints }],
      [/Translate into Kuvo 100%/, { source_row_count: 20, checkpoints: [saved(50, 'running')] }],
      [/totals 100% Verification passed/, { status: 'completed', checkpoints, summary: { reconciliation } }],
      [
        /Orders 33% 3 \/ 9 orders checked · Last saved checkpoint/,
        { summary: { finalization_progress: { label: 'Orders', stage: 'order_history', total: 9, processed: 3 } } },
      ],
    ];
    for (const [says, more] of cases) assert.match(text(stages(run(more))), says);
    assert.match(text(transfer('Upload', { status: 'queued' })), /In progress/);
    // A finished transfer is full even without a total to divide by, and a negative count shows as
    // 0.
    assert.match(text(transfer('Upload', { status: 'ready', done: -5 })), /100% 0 \/ 0 rows/);
    assert.match(stages(run({ summary: { finalization_progress: { label: '<b>' } } })), /&lt;b&gt;/);
  });

  test('the log has the newest hundred entries, and what has no time comes last', () => {
    // A higher place is newer, so E149 leads and the oldest errors fall to the limit.
    const errors = Array.from({ length: 150 }, (_, place) => ({ code: `E${place}`, create_time: NOW + place }));
    const rows = entries(run({ errors, checkpoints: [{ status: 'pending' }] }));
    assert.equal(rows.length, 100);
    assert.deepEqual(rows[0], { at: NOW + 149, message: 'E149 · Review this failure.', bad: true });
    // The checkpoint has no time and goes last, though its rows are known. The error at NOW comes
    // before the update, start and creation, 5, 300 and 600 seconds earlier; being resolved, it
    // isn't bad.
    const few = entries(run({ checkpoints: [saved(3)], errors: [{ code: 'OLD', resolved: true, create_time: NOW }] }));
    assert.deepEqual(
      few.map(({ message, bad }) => (bad ? `bad: ${message}` : message)),
      [
        'OLD · Review this failure. · resolved',
        'Run status: running.',
        'Migration started.',
        'Migration plan created.',
        'Translate · item · completed · 3 rows',
      ],
    );
  });
});
