/*
 * Checks what people read about a transfer: estimates, warnings, meters, findings and units, with
 * the markup reduced to plain text. job builds a transfer around production's report, and observed
 * also moves the mocked clock to the moment of that report. Estimates depend on samples left by
 * earlier renderings, so observations are rendered in order and state.samples is cleared before an
 * unrelated sequence.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, mock, test } from 'node:test';
import type { ProductionProgress, ReceiverProgress, TransferJob } from '../../shared/requests/service/migration/direct';
import { verificationFindings } from './findings';
import { bytes, duration } from './format';
import { meter, productionMeter } from './job-progress';
import { receiverDetails } from './receiver-details';
import { state } from './view-state';

/**
 * A fixed present, so that the ages below can be worked out by hand.
 */
const NOW = 1_800_000_000_000;

/**
 * The receiver's time follows production's unless the receiver argument sets it, and native comes
 * from the first argument whatever the receiver holds. The fields of more are laid over the result
 * last, so a receiver_progress given there would replace the whole object.
 */
function job(
  native?: ProductionProgress,
  more: Partial<TransferJob> = {},
  receiver: ReceiverProgress = {},
): TransferJob {
  return {
    id: 'job',
    source_run_id: 'mig-1',
    receiver: 'https://pos.example',
    report_url: '',
    events: [],
    status: 'running',
    phase: 'production_import',
    updated: NOW,
    receiver_progress: { observed_time: native?.observed_time ?? NOW, ...receiver, native: native ?? null },
    ...more,
  };
}

/** What people read, with a bar between its lines. */
const text = (markup = '') =>
  markup
    .replace(/<\/?(b|span)[^>]*>/g, '')
    .replace(/<[^>]*>/g, '|')
    .replace(/\s*\|[|\s]*/g, '|');
/**
 * Production is passed just as the job carries it, null included. The assertion holds because job
 * fills in receiver_progress.
 */
const details = (shown: TransferJob) => text(receiverDetails(shown, shown.receiver_progress!.native));
/**
 * Takes the text after the label up to the next bar. Without an estimate row the match is null,
 * and the test fails by throwing.
 */
const estimateIn = (shown: TransferJob) => /Current stage estimate\|([^|]*)/.exec(details(shown))![1];

describe('how a transfer stands', () => {
  // Only Date is mocked, and this runs while the suite is being set up, before its first test.
  mock.timers.enable({ apis: ['Date'], now: NOW });
  beforeEach(() => {
    mock.timers.setTime(NOW);
    // Samples outlast a test, and a pace seen in one could otherwise count in the next.
    state.samples.clear();
  });
  const WAITING = 'Waiting for measurable progress';
  const RETRYING = /Displayed production progress is the last successful response/;

  /** Seconds after the start, and the rows that production had then. */
  const observed = (second: number, processed_rows: number, more: Partial<ProductionProgress> = {}) => {
    // The clock is set to the report's own time, so its lag is zero until a test moves the clock
    // on.
    const observed_time = NOW + second * 1000;
    mock.timers.setTime(observed_time);
    const progress = { status: 'running', phase: 'translation', processed_rows, total_rows: 13_000, observed_time };
    return job({ ...progress, ...more });
  };

  test('time left is told only for a stage whose pace was seen', () => {
    // In the first case 2000 rows in 20 seconds make 100 a second, and the 10000 rows left of
    // 13000 take 100 seconds, or 1m 40s. Each other case takes away something that this reckoning
    // needs: only ten seconds, no gain, a fall in rows, a new phase, progress 91 seconds old, or a
    // run that has finished.
    const cases: [string, [second: number, rows: number, more?: Partial<ProductionProgress>][], string][] = [
      [
        'twenty seconds',
        [
          [0, 1000],
          [20, 3000],
        ],
        '100.0 records/s · about 1m 40s remaining in this stage',
      ],
      [
        'too short',
        [
          [0, 1000],
          [10, 3000],
        ],
        WAITING,
      ],
      [
        'no progress',
        [
          [0, 1000],
          [20, 1000],
        ],
        WAITING,
      ],
      [
        'begun anew',
        [
          [0, 5000],
          [20, 1000],
        ],
        WAITING,
      ],
      [
        'another phase',
        [
          [0, 1000],
          [20, 3000, { phase: 'capture_proof', detail: { processed: 9, total: 10 } }],
        ],
        WAITING,
      ],
      [
        'no longer moving',
        [
          [0, 1000],
          [20, 3000, { progress_age_seconds: 91 }],
        ],
        WAITING,
      ],
      [
        'findings',
        [
          [0, 1000],
          [20, 3000, { status: 'completed', reconciliation: 'failed' }],
        ],
        'Finished with findings',
      ],
    ];
    for (const [name, observations, expected] of cases) {
      // beforeEach runs once for the whole test, so the cases need a clearing of their own.
      state.samples.clear();
      // Every observation is rendered, in order, because the rendering leaves the sample that the
      // next one is measured against. Only the last estimate is asserted.
      const estimates = observations.map(observation => estimateIn(observed(...observation)));
      assert.equal(estimates.at(-1), expected, name);
    }
  });

  test('an old answer is called one, and gives no time left', () => {
    observed(0, 1000);
    estimateIn(observed(0, 1000));
    const shown = observed(20, 3000);
    assert.doesNotMatch(details(shown), RETRYING);
    // The answer dates from second 20, so it is now 46 seconds old, just past the 45 that still
    // count as fresh.
    mock.timers.setTime(NOW + 66_000);
    assert.match(details(shown), RETRYING);
    assert.equal(estimateIn(shown), WAITING);
    // This answer is fresh, so the retrying flag alone must bring the warning.
    const lost = { ...observed(70, 4000), receiver_contact: { retrying: true } };
    assert.match(details(lost), RETRYING);
    // With the clock at second 70 this answer is 169 seconds old, yet a completed run must not be
    // called stale.
    const finished = job({ status: 'completed', reconciliation: 'passed', observed_time: NOW - 99_000 });
    assert.doesNotMatch(details(finished), RETRYING);
  });

  test('a silent worker is told of, counting the time since the answer', () => {
    // 80 seconds is under the limit of 90. The reported age must win over heartbeat_time, which
    // would put the last heartbeat decades back.
    const shown = job({ status: 'running', heartbeat_time: 1, heartbeat_age_seconds: 80, observed_time: NOW });
    assert.doesNotMatch(details(shown), /Worker activity is stale/);
    // 15 seconds more make 95, which is past the limit and reads as 1m 35s.
    mock.timers.setTime(NOW + 15_000);
    assert.match(details(shown), /Worker activity is stale. Last heartbeat: 1m 35s ago/);
  });

  test('each stage of production has its own meter', () => {
    const counts = { processed: 5, total: 10 };
    const verifying = { phase: 'receiver_verification', chunks_sent: 7 };
    const worker = { state: 'exited', phase: 'reading_chunks', exit_code: 0 };
    // The percentages follow from the counts: 5 of 10 is 50%, 1 of 4 is 25%, 1 of 3 is 33%. The
    // images case has no total and so shows a bare count, while the translation case takes its
    // total from the job.
    const cases: [TransferJob, RegExp][] = [
      [job(undefined, { phase: 'snapshot' }), /^\|Production translation · 0%\|Waiting for local/],
      [
        job(undefined, verifying, { verification_progress: { ...counts, stage: 'hashes' } }),
        /· 50%\|5 \/ 10 checks · hashes\./,
      ],
      [
        job(undefined, verifying, { worker }),
        /7 chunks received · waiting · worker: exited \/ reading chunks \/ exit 0\./,
      ],
      [job({ phase: 'preparing' }), /Production preparation\|Waiting for detailed/],
      [job({ phase: 'capture_proof', detail: counts }), /checking saved capture · 50%/],
      [job({ phase: 'relationship_capture', evidence: { processed_rows: 1, total_rows: 4 } }), /evidence · 25%/],
      [
        job({ phase: 'images', detail: { processed: 3, pages_checked: 2 } }),
        /3 records checked · total is still being counted · 2 archive pages/,
      ],
      [
        job({ phase: 'translation', processed_rows: 1 }, { total_rows: 3 }),
        /translation · 33%\|1 \/ 3 records .* pending/,
      ],
    ];
    for (const [shown, expected] of cases)
      assert.match(text(productionMeter(shown, shown.receiver_progress!.native)), expected);
    // A count beyond the total stops at 100%, a negative or missing one counts as 0%, and a total
    // of zero gives no percentage at all.
    const percents = [
      [9, 4],
      [-1, 4],
      [undefined, 200],
      [1, 0],
    ] as const;
    const shown = percents.map(([done, total]) => /· (\d+%)/.exec(meter('Rows', done, total, ''))?.[1]);
    assert.deepEqual(shown, ['100%', '0%', '0%', undefined]);
  });

  test('findings say where they are, and how many need somebody', () => {
    // The source_id of 0 must appear in the text; a plain truthiness test would lose it.
    const findings = [
      { code: 'A', source_table: 'order' },
      { code: 'B', group: 'cash', source_id: 0 },
    ];
    // All five failures are accepted exceptions, so the text must say 0 findings next to 5
    // reviewed ones.
    const report = { findings, actionable_failure_count: 0, failure_count: 5, accepted_historical_exception_count: 5 };
    const shown = text(verificationFindings('job', { reconciliation: 'failed', reconciliation_findings: report }));
    assert.match(shown, /needs attention · 0 findings.*5 owner-reviewed.*A · order\|.*B · cash · source 0\|/s);
    // With a passed reconciliation and no report there is nothing to draw.
    assert.equal(verificationFindings('job', { reconciliation: 'passed' }), undefined);
  });

  test('sizes and times change their unit where people expect it', () => {
    // One byte short of a GiB is still told in MiB and rounds to 1024.0; the unit changes at
    // exactly 1024 ** 3.
    assert.deepEqual([0, 1024 ** 3 - 1, 1024 ** 3].map(bytes), ['0.0 MiB', '1024.0 MiB', '1.00 GiB']);
    // Seconds are cut, not rounded: 59.9 stays 59s instead of becoming a minute.
    assert.deepEqual([59.9, 3599, 3600].map(duration), ['59s', '59m 59s', '1h 0m']);
  });
});
