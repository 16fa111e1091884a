/*
 * Tells how fast the stage at hand moves and how long it still takes. `stageEstimate` first has
 * `notedPoints` store what is newly observed in `state.samples`, under the job's id, and then
 * takes the pace from the oldest and the newest point kept there. Noting comes before the checks,
 * so points gather even while the answer is still the waiting text.
 */
import type { ProductionProgress, TransferJob } from '../../shared/requests/service/migration/direct';
import { duration } from './format';
import { isSilent, observationOf } from './observation';
import { type ProgressSamples, state } from './view-state';

/**
 * In milliseconds, counted back from the newest point and not from the clock.
 */
const OLDEST = 120_000;
const MOST = 50;
/** Seconds; a shorter look says little about the pace. */
const SHORTEST = 15;
const WAITING = 'Waiting for measurable progress';

interface Measured {
  processed?: number | null | undefined;
  total?: number | null | undefined;
}

/** How long the stage at hand still takes, as far as what was seen of it says. Each new observation is noted. */
export function stageEstimate(job: TransferJob, production: ProductionProgress | null | undefined): string {
  const measured = measuredIn(production);
  const points = notedPoints(job, production, measured);
  if (production?.status === 'completed')
    return production.reconciliation === 'passed' ? 'Finished' : 'Finished with findings';
  const { isRetrying, isResponseOld, progressAge } = observationOf(job, production);
  const isMoving = production?.status === 'running' && !isRetrying && !isResponseOld && !isSilent(progressAge);
  if (!isMoving || !measured.total || points.length < 2) return WAITING;
  // With 1000 records at first and 1600 after 30 seconds, the rate is 600 / 30 = 20.0 records/s. A
  // total of 4600 leaves 3000, which makes 150 seconds.
  const [first, last] = [points[0]!, points.at(-1)!];
  const span = (last.at - first.at) / 1000;
  const rise = last.processed - first.processed;
  if (span < SHORTEST || rise <= 0) return WAITING;
  const rate = rise / span;
  // A count that has run past the total gives 0 seconds instead of a negative time.
  const remaining = Math.max(0, measured.total - last.processed) / rate;
  return `${rate.toFixed(1)} records/s · about ${duration(remaining)} remaining in this stage`;
}

function measuredIn(production: ProductionProgress | null | undefined): Measured {
  const { phase, detail, evidence } = production ?? {};
  if (phase === 'relationship_capture') return { processed: evidence?.processed_rows, total: evidence?.total_rows };
  if (phase === 'translation') return { processed: production?.processed_rows, total: production?.total_rows };
  return detail ?? {};
}

function notedPoints(
  job: TransferJob,
  production: ProductionProgress | null | undefined,
  { processed }: Measured,
): ProgressSamples['points'] {
  // Another run, phase or start time makes another key, and points under the old key are left
  // behind: a pace measured across two stages would mean nothing.
  const key = [
    production?.public_id ?? job.id,
    production?.phase ?? job.phase,
    production?.detail?.started_time ?? production?.started_time ?? 0,
  ].join(':');
  const known = state.samples.get(job.id);
  const points = known?.key === key ? known.points : [];
  const at = Number(observationOf(job, production).time);
  const last = points.at(-1);
  // Asking twice about the same observation adds no second point, since its time is not later than
  // the last. A time that is not a number fails `at > 0` too.
  if (!(at > 0) || typeof processed !== 'number' || (last && at <= last.at)) return points;
  // It began anew.
  const kept = last && processed < last.processed ? [] : points;
  const next = [...kept, { at, processed }].filter(point => point.at >= at - OLDEST).slice(-MOST);
  state.samples.set(job.id, { key, points: next });
  return next;
}
