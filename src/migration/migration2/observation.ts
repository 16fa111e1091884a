/*
 * Turns a job and production's last report into ages as of now, so that a report read late doesn't
 * look fresh. observationOf works out how old the answer is and adds that lag to the ages
 * production reported; isSilent then judges such an age.
 */
import type { ProductionProgress, TransferJob } from '../../shared/requests/service/migration/direct';

const FRESH = 45_000;
const SILENT = 90;

/** What production said, and how old that is by now. Ages are in seconds. */
export interface Observation {
  /** When production said it. */
  time: number | undefined;
  /** The seconds since. */
  lag: number;
  /** The last time that the receiver answered at all. */
  response: number | undefined;
  isResponseOld: boolean;
  isRetrying: boolean;
  heartbeatAge: number | undefined;
  progressAge: number | undefined;
  activityAge: number | undefined;
}

export function observationOf(job: TransferJob, production: ProductionProgress | null | undefined): Observation {
  const now = Date.now();
  const { receiver_progress: receiver, receiver_contact: contact } = job;
  const time = production?.observed_time ?? receiver?.observed_time;
  const lag = time ? Math.max(0, (now - time) / 1000) : 0;
  // A reported number wins over the timestamp and grows by the lag: 80 seconds reported in an
  // answer 15 seconds old makes 95. Without a number the age is counted from the timestamp, and
  // without either it stays undefined.
  const age = (reported: number | null | undefined, since: number | null | undefined) => {
    if (typeof reported === 'number' && !Number.isNaN(reported)) return Math.max(0, reported) + lag;
    return since ? Math.max(0, (now - since) / 1000) : undefined;
  };
  const response = receiver?.observed_time ?? production?.observed_time ?? contact?.last_success_time;
  return {
    time,
    lag,
    response,
    isRetrying: contact?.retrying === true,
    isResponseOld: !!response && now - response > FRESH,
    heartbeatAge: age(production?.heartbeat_age_seconds, production?.heartbeat_time),
    progressAge: age(production?.progress_age_seconds, production?.last_progress_time),
    activityAge: age(production?.activity_age_seconds, production?.last_activity_time),
  };
}

export function isSilent(age: number | undefined): boolean {
  // Exactly 90 seconds is not yet silent, and neither is an unknown age.
  return age !== undefined && age > SILENT;
}
