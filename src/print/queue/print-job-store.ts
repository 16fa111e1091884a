import { isPrintJob, type LiveJob, ownerKey, type PrintJob, tabId } from './print-job';

/** Jobs of one owner that are kept once they have ended. */
export const KEPT_JOBS = 100;

const KEY = 'nalvo.print-jobs.';

/** Guests who have waited that long were served, or have gone. */
const STILL_WANTED_MS = 3_600_000;

/** Keeps an owner's jobs, given newest first, for the next start of the page; those of nobody are only in memory. */
export function storeJobs(owner: string, jobs: LiveJob[]): void {
  if (!owner) return;
  const records = jobs.slice(0, KEPT_JOBS).map(({ record }) => record);
  try {
    localStorage.setItem(KEY + owner, JSON.stringify(records));
  } catch {
    // The list is a convenience; printing goes on without it.
  }
}

/**
 * An owner's jobs from before this page, oldest first. None of them can still be printing: some may have been. What this tab
 * hadn't begun to print still waits.
 */
export function storedJobs(owner: string): { stored: LiveJob[]; interrupted: boolean } {
  if (!owner) return { stored: [], interrupted: false };
  let entries: unknown;
  try {
    entries = JSON.parse(localStorage.getItem(KEY + owner) ?? '[]');
  } catch {}
  if (!Array.isArray(entries)) return { stored: [], interrupted: false };
  const own = entries.slice(0, KEPT_JOBS).filter(entry => isPrintJob(entry) && ownerKey(entry) === owner);
  const stored = own.reverse().map(entry => ({ record: ended(entry), data: null, selection: null, notify: () => {} }));
  return { stored, interrupted: own.some(entry => isUnderWay(entry) && !stillWaits(entry)) };
}

function isUnderWay({ status }: PrintJob): boolean {
  return status === 'pending' || status === 'printing';
}

/** Kitchen changes aren't kept. */
function stillWaits({ status, requiresSelection, tab, time }: PrintJob): boolean {
  return status === 'pending' && !requiresSelection && tab === tabId() && Date.now() - time < STILL_WANTED_MS;
}

function ended(record: PrintJob): PrintJob {
  if (!isUnderWay(record) || stillWaits(record)) return record;
  return {
    ...record,
    status: 'interrupted',
    updatedTime: Date.now(),
    error: 'Printing was interrupted. Check the printer before retrying.',
  };
}
