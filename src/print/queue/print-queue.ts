import { printInFrame } from './print-frame';
import {
  canRetry,
  type DishPlace,
  type Found,
  type ListedPrintJob,
  type LiveJob,
  newestFirst,
  newJob,
  ownerKey,
  type PrintHelper,
  type PrintJob,
  type PrintJobOptions,
  type PrintJobStatus,
  type PrintNotice,
  type PrintOwner,
  placesAfter,
} from './print-job';
import { KEPT_JOBS, storedJobs, storeJobs } from './print-job-store';

const KEPT_HISTORY = 50;
const LONGEST_ERROR = 1000;
/** So long, printers are looked for; then somebody has to see to it. */
const SEARCHES = 12;
const SEARCH_AGAIN_MS = 5000;
/** By then, a page that could have gone away has stayed. */
const STAYS_AFTER_MS = 2000;
const OWNER_CHANGED = 'The signed-in user or outlet changed. Check the printer before retrying.';

/** Everything that the register prints by itself, one job at a time. */
export interface PrintQueue {
  /** Answers the job's id at once. */
  enqueue(orderId: number, type: string, notify?: PrintNotice, options?: PrintJobOptions): string;
  /** The newest jobs of the current owner, or of the one given. */
  list(owner?: PrintOwner): ListedPrintJob[];
  /** Says who works here now; what others left waiting won't print any more. `notify` hears of what a reload ended. */
  configure(owner?: PrintOwner, notify?: PrintNotice): void;
  /** Prints a job again once somebody has looked at the paper; false when that can't be. */
  retry(id: string, notify?: PrintNotice, options?: { paperChecked?: boolean }, owner?: PrintOwner): string | false;
  /** Lines have moved to other bills: what hasn't printed yet prints there. */
  follow?(movedTo: (orderId: number, lineId: number) => DishPlace[] | undefined): void;
  /** Says who finds the printers of a job, and its data after a reload. */
  init?(helper: PrintHelper): void;
  /** Prints what the current owner's last page hadn't begun to print. */
  resume?(notify: PrintNotice): void;
  /** The last jobs that ended in this page. */
  readonly history: readonly PrintJob[];
}

/** `print` answers what went wrong, or null. */
export function createPrintQueue(print: (job: LiveJob) => Promise<string | null> = printInFrame): PrintQueue {
  const jobs = new Map<string, LiveJob>();
  const history: PrintJob[] = [];
  const ownersRead = new Set<string>();
  /** Those whose jobs a reload has ended, and who haven't heard of it. */
  const untold = new Set<string>();
  /** From before this page, and not begun. */
  const left = new Set<LiveJob>();
  let waiting: LiveJob[] = [];
  let printing = false;
  let leaving = false;
  let helper: PrintHelper | undefined;
  let count = 0;
  let current: PrintOwner | undefined;

  // What begins to print now would be cut. The next page prints it.
  addEventListener('beforeunload', () => {
    leaving = true;
    setTimeout(() => {
      leaving = false;
      startNext();
    }, STAYS_AFTER_MS);
  });

  const jobsOf = (owner: string) => newestFirst(jobs.values()).filter(({ record }) => ownerKey(record) === owner);

  /** Brings back an owner's jobs from before this page, once. */
  function read(owner: string): void {
    if (ownersRead.has(owner)) return;
    ownersRead.add(owner);
    const { stored, interrupted } = storedJobs(owner);
    for (const job of stored) {
      jobs.set(job.record.id, job);
      if (job.record.status === 'pending') left.add(job);
    }
    if (interrupted) untold.add(owner);
    storeJobs(owner, jobsOf(owner));
  }

  function changed(job: LiveJob): void {
    const owner = ownerKey(job.record);
    const ended = jobsOf(owner).filter(({ record }) => record.status !== 'pending' && record.status !== 'printing');
    for (const { record } of ended.slice(KEPT_JOBS)) jobs.delete(record.id);
    storeJobs(owner, jobsOf(owner));
    dispatchEvent(new Event('nalvo-print-jobs-changed'));
  }

  function become(job: LiveJob, status: PrintJobStatus, error: string | null = null): void {
    const shortError = error?.slice(0, LONGEST_ERROR) ?? null;
    Object.assign(job.record, { status, error: shortError, updatedTime: Date.now() });
    if (status === 'sent' || status === 'failed') {
      history.unshift({ ...job.record });
      history.splice(KEPT_HISTORY);
    }
    changed(job);
  }

  function lineUp(job: LiveJob): void {
    if (job.record.search && !job.record.places) job.found = search(job);
    waiting.push(job);
    startNext();
  }

  function startNext(): void {
    while (!printing && !leaving && waiting.length) {
      const job = waiting.shift()!;
      if (current && ownerKey(job.record) !== ownerKey(current)) become(job, 'interrupted', OWNER_CHANGED);
      else void run(job);
    }
  }

  async function run(job: LiveJob): Promise<void> {
    printing = true;
    const found = job.found && (await job.found);
    if (job.record.places) takePlace(job, { print: () => enqueueWhereMoved(job) });
    else if (found) takePlace(job, found);
    else await printNow(job);
    printing = false;
    startNext();
  }

  function enqueueWhereMoved({ record, notify }: LiveJob): void {
    for (const place of record.places!) {
      const moved = { ...record, ...place, places: undefined };
      const data = record.search ? null : helper?.renew(moved);
      enqueue(place.orderId, record.type, notify, { ...moved, data });
    }
  }

  async function printNow(job: LiveJob): Promise<void> {
    become(job, 'printing');
    const error = await print(job).catch((failure: Error) => failure.message);
    if (error !== null) return fail(job, error);
    become(job, 'sent');
    Object.assign(job, { data: null, selection: null });
  }

  function fail(job: LiveJob, error: string): void {
    become(job, 'failed', error);
    job.notify(`${job.record.type} print failed: ${error} Open Print tasks to check and retry.`, 'error', error);
  }

  /** Begins at once: the printers may still be busy with what came before. */
  async function search(job: LiveJob): Promise<Found | Error> {
    const { record, order, searches = 0 } = job;
    job.searches = searches + 1;
    try {
      return (await helper?.find(record, order)) ?? { reason: '' };
    } catch (failure) {
      return failure as Error;
    }
  }

  /** The tickets of a job whose printers are known print in its place. Without them, what waits behind it goes first. */
  function takePlace(job: LiveJob, found: Found | Error): void {
    if ('print' in found) {
      const behind = waiting;
      waiting = [];
      try {
        found.print();
        jobs.delete(job.record.id);
        changed(job);
      } catch (failure) {
        fail(job, (failure as Error).message);
      }
      waiting.push(...behind);
    } else if (!('reason' in found)) fail(job, found.message);
    else if (job.searches === SEARCHES) fail(job, found.reason);
    else {
      become(job, 'pending', found.reason);
      setTimeout(() => lineUp(job), SEARCH_AGAIN_MS);
    }
  }

  function enqueue(orderId: number, type: string, notify: PrintNotice = () => {}, options: PrintJobOptions = {}) {
    const owner = { userId: options.userId ?? current?.userId, storeId: options.storeId ?? current?.storeId };
    read(ownerKey(owner));
    count += 1;
    const random = Math.random().toString(16).slice(2);
    const job = newJob(`local-${Date.now()}-${count}-${random}`, orderId, type, notify, { ...options, ...owner });
    jobs.set(job.record.id, job);
    changed(job);
    lineUp(job);
    return job.record.id;
  }

  return Object.freeze({
    enqueue,
    history,
    init(given) {
      helper = given;
    },
    follow(movedTo) {
      for (const job of [...jobs.values()]) {
        const { record, data, selection } = job;
        // What a job has with it says what was ordered.
        if (record.status === 'sent' || record.retriedBy || data || selection) continue;
        const places = placesAfter(record, movedTo);
        if (!places) continue;
        record.places = places;
        changed(job);
      }
    },
    resume(notify) {
      for (const job of left) {
        if (ownerKey(job.record) !== ownerKey(current ?? {})) continue;
        left.delete(job);
        job.notify = notify;
        try {
          job.data = (!job.record.search && helper?.renew(job.record)) || null;
          lineUp(job);
        } catch (failure) {
          fail(job, (failure as Error).message);
        }
      }
    },
    list(owner = current ?? {}) {
      const key = ownerKey(owner);
      read(key);
      return jobsOf(key)
        .slice(0, KEPT_JOBS)
        .map(job => ({ ...job.record, canRetry: canRetry(job) }));
    },
    configure(owner = {}, notify) {
      const before = ownerKey(current ?? {});
      const now = ownerKey(owner);
      current = owner;
      read(now);
      if (notify && untold.delete(now))
        notify('Printing was interrupted. Open Print tasks to check and retry.', 'error');
      if (!before || before === now) return;
      const others = waiting.filter(({ record }) => ownerKey(record) !== now);
      waiting = waiting.filter(job => !others.includes(job));
      for (const job of others) become(job, 'interrupted', OWNER_CHANGED);
    },
    retry(id, notify = () => {}, { paperChecked } = {}, owner = current ?? {}) {
      read(ownerKey(owner));
      const job = jobs.get(id);
      if (!job || ownerKey(job.record) !== ownerKey(owner) || !paperChecked || !canRetry(job)) return false;
      const { record, selection, renewData } = job;
      const data = (job.data && renewData?.()) ?? job.data;
      // Whoever redraws while the new job is being made already sees this one as repeated.
      record.retriedBy = 'requested';
      changed(job);
      record.retriedBy = enqueue(record.orderId, record.type, notify, {
        ...record,
        data,
        renewData,
        selection,
        order: job.order,
      });
      job.data = null;
      changed(job);
      return record.retriedBy;
    },
  } satisfies PrintQueue);
}
