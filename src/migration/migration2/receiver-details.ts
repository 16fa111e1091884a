/*
 * Builds the panel that tells what production last reported and how current that is.
 * receiverDetails makes one observation of the job and decides on the warnings from it; factsOf
 * gets the same observation, so the ages in the list agree with the warnings above them. A
 * finished run gets a result line instead of the stale and retrying warnings.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type {
  ProductionProgress,
  StageDetail,
  TransferJob,
  WorkerStatus,
} from '../../shared/requests/service/migration/direct';
import { duration, number, stamp, UNREPORTED, words } from './format';
import { isSilent, type Observation, observationOf } from './observation';
import { stageEstimate } from './stage-estimate';

/** What is known of production, and how well. */
export function receiverDetails(
  job: TransferJob,
  production: ProductionProgress | null | undefined,
): Markup | undefined {
  const { receiver_progress: receiver } = job;
  // Without receiver progress there is nothing to tell, and the caller gets undefined instead of
  // an empty section.
  if (!receiver) return undefined;
  const observation = observationOf(job, production);
  const isFinished = production?.status === 'completed';
  // The last answer of a finished run may be of any age; only an unfinished run can go stale.
  const isStale = !isFinished && observation.isResponseOld;
  const { activityAge, heartbeatAge } = observation;
  // Either age past 90 seconds is enough, and an unknown age doesn't count. Only the status
  // "running" is judged, so a paused or finished run isn't reported as quiet.
  const isQuiet = production?.status === 'running' && (isSilent(activityAge) || isSilent(heartbeatAge));
  const facts = factsOf(job, production, observation, isStale);
  return html`<section class="mig2-live"><h4>${isFinished ? 'Production result' : 'Live production details'}</h4>
    ${raw(isFinished && html`<p>${resultLine(production, observation)}</p>`)}
    ${raw(
      (isStale || (!isFinished && observation.isRetrying)) &&
        html`<p class="note warn">Receiver status is retrying or has not refreshed recently. Displayed production progress is the last successful response; saved chunks are retained.</p>`,
    )}
    ${raw(
      isQuiet &&
        html`<p class="note warn">Worker activity is stale. Last heartbeat: ${duration(heartbeatAge)} ago. This can mean a database wait or an interrupted worker; a running label alone does not confirm progress.</p>`,
    )}
    <dl class="pairs">${raw(facts.map(([label, value]) => html`<div><dt>${label}</dt><dd>${value}</dd></div>`))}</dl>
    ${raw(
      !isFinished &&
        html`<p class="quiet">Estimated time covers the current stage only. Later tables and final checks may take longer.</p>`,
    )}</section>`;
}

/**
 * Any reconciliation other than "passed", a missing one included, is told as findings to review.
 */
function resultLine({ reconciliation }: ProductionProgress, { response }: Observation): string {
  const outcome =
    reconciliation === 'passed'
      ? 'Production processing and verification finished.'
      : 'Production processing finished; verification findings need review.';
  return `${outcome} Status was saved at ${stamp(response)}. No active worker heartbeat is expected for this finished run.`;
}

type Fact = [label: string, value: string];

function factsOf(
  job: TransferJob,
  production: ProductionProgress | null | undefined,
  observation: Observation,
  isStale: boolean,
): Fact[] {
  const { receiver_progress: receiver, receiver_contact: contact } = job;
  // Production's detail replaces the receiver's as a whole; the two are not merged. The empty
  // object lets the rows below read their fields without a check.
  const detail = production?.detail ?? receiver?.verification_progress ?? {};
  const worker = production?.worker ?? receiver?.worker;
  const { evidence, heartbeat_time, last_progress_time } = production ?? {};
  // The timestamp is required: an age reported without one still shows as UNREPORTED.
  const ago = (time: number | undefined, age: number | undefined) =>
    time ? `${stamp(time)} · ${duration(age)} ago` : UNREPORTED;
  // Names fall back with ||, so an empty string counts as missing. The total of rows uses ??, so a
  // reported 0 stays 0 and doesn't give way to the job's total. The last two rows are optional and
  // come to false when there is nothing to report.
  const facts: (Fact | undefined | false)[] = [
    ['Current production step', detail.label || words(production?.phase) || words(receiver?.phase) || UNREPORTED],
    ['Current table / file', production?.current_table || detail.current_table || detail.current_file || UNREPORTED],
    ['Stage elapsed', stageElapsed(detail, observation)],
    ['Current table checkpoint', tableCheckpoint(detail)],
    [
      'Native translation',
      `${number(production?.processed_rows)} / ${number(production?.total_rows ?? job.total_rows)} rows · ${number(production?.completed_tables)} / ${number(production?.total_tables)} tables`,
    ],
    [
      'Relationship evidence',
      evidence ? `${number(evidence.processed_rows)} / ${number(evidence.total_rows)} rows` : UNREPORTED,
    ],
    ['Last worker heartbeat', ago(heartbeat_time, observation.heartbeatAge)],
    ['Last measured progress', ago(last_progress_time, observation.progressAge)],
    ['Worker on this server instance', worker ? workerLine(worker, isStale) : UNREPORTED],
    ['Saved worker lease', leaseLine(production, isStale)],
    ['Last successful receiver request', stamp(contact?.last_success_time ?? receiver?.observed_time)],
    ['Current stage estimate', stageEstimate(job, production)],
    !!detail.operation && ['Reported activity', operationLine(detail)],
    typeof detail.last_read_ms === 'number' && ['Last source page read', `${detail.last_read_ms} ms`],
  ];
  // Takes out the optional rows that came to false.
  return facts.filter(fact => !!fact);
}

function stageElapsed({ started_time }: StageDetail, { time, lag }: Observation): string {
  // The answer's time plus its lag is the present, so the stage keeps ageing between answers: a
  // stage begun 100 seconds before an answer that is 15 seconds old has run for 115. If the
  // answer's time lies ahead of this clock, the lag is 0 and the count runs up to that time.
  return started_time ? duration(((time ?? Date.now()) + lag * 1000 - started_time) / 1000) : UNREPORTED;
}

function tableCheckpoint({ table_processed, table_total, table_status }: StageDetail): string {
  // Testing the type and not the truth of the total lets a table of 0 rows be shown.
  if (typeof table_total !== 'number') return UNREPORTED;
  return `${number(table_processed)} / ${number(table_total)} rows · ${table_status || 'working'}`;
}

function workerLine({ state, mode, thread_id, phase, signal, error }: WorkerStatus, isStale: boolean): string {
  // Thread 0 has to be named too, hence the comparison with undefined. Parts that are missing or
  // empty are filtered out before the joining, so they leave no stray separators.
  const parts = [
    mode || 'process',
    thread_id !== undefined && `thread ${thread_id}`,
    words(phase),
    signal,
    error?.code,
  ];
  return [`${state ?? ''}${isStale ? ' (last reported)' : ''}`, ...parts.filter(Boolean)].join(' · ');
}

function leaseLine(production: ProductionProgress | null | undefined, isStale: boolean): string {
  const { lease_expires_time: expires, lease_active } = production ?? {};
  if (!expires) return UNREPORTED;
  // Both must hold for an active lease: the reported flag, and an expiry still ahead by this
  // clock.
  const standing = lease_active && expires > Date.now() ? 'active until' : 'expired at';
  // A stale answer can't tell how the lease stands now, so its wording replaces either standing.
  return `${isStale ? 'last reported until' : standing} ${stamp(expires)}`;
}

function operationLine({ operation, operation_started_time: started }: StageDetail): string {
  // The start is told for a database read alone, and only if it was reported.
  const since = operation === 'database_read' && started ? ` · started ${stamp(started)}` : '';
  return words(operation) + since;
}
