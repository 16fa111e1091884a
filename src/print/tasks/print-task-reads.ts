/*
 * Loads what the print tasks screen shows for one tab. It sends up to two requests at once, for
 * the print jobs and for the kitchen coverage, and waits until both have settled. A read that
 * fails turns into its default plus a message in `error`, so the returned promise still brings the
 * other part.
 */
import type { ReplyTo } from '../../shared/requests/service';
import type { KitchenCoverage } from './kitchen-coverage';
import type { PrintTask, TaskTab } from './print-task-rows';
import type { PrintTasksContext } from './print-tasks-context';

/** What the service knows about printing. */
export interface ServiceTasks {
  tasks: PrintTask[];
  counts: { pending?: number; printing?: number; failed?: number };
  coverage: KitchenCoverage | null;
  /** What could not be read, and why. */
  error: string;
}

export const NO_TASKS: ServiceTasks = { tasks: [], counts: {}, coverage: null, error: '' };

/** Reads what a tab shows. A part that fails leaves the other one as it is. */
export async function readServiceTasks(tab: TaskTab, { api, can, state }: PrintTasksContext): Promise<ServiceTasks> {
  const read = <Reply>(name: string, query = '') =>
    api<Reply>(`/api/qr-approvals/${name}?store_id=${state.storeId}${query}`);
  // The service is asked for "waiting" on the routing tab, which still brings the counts.
  // `visibleTasks` has no rule for that tab and lists none of those jobs.
  const status = tab === 'routing' ? 'waiting' : tab;
  const [jobs, routing] = await Promise.allSettled([
    read<Partial<ReplyTo<'GET /api/qr-approvals/print-jobs'>>>('print-jobs', `&history=1&status=${status}&limit=200`),
    tab === 'routing' && can('items')
      ? read<ReplyTo<'GET /api/qr-approvals/print-routing'>>('print-routing')
      : undefined,
  ]);
  const { data = [], meta } = (jobs.status === 'fulfilled' && jobs.value) || {};
  const coverage = routing.status === 'fulfilled' ? routing.value : undefined;
  // If only the second read fails with "B", the list is ['', 'B'], and the filter below keeps a
  // leading blank out of `error`.
  const failures = [jobs, routing].map(result => (result.status === 'rejected' ? result.reason.message : ''));
  return {
    tasks: data.map(task => ({ ...task, source: 'server' })),
    counts: meta?.counts ?? {},
    coverage: coverage?.data ? coverage : null,
    error: failures.filter(Boolean).join(' '),
  };
}
