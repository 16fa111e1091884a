import { isNumberOnTicket } from '../../shared/bills';
import type { Order, OutletPrinters } from '../../shared/records';
import type { ListedPrintJob } from '../queue/print-job';

export const TASK_TABS = ['waiting', 'failed', 'history', 'routing'] as const;

export type TaskTab = (typeof TASK_TABS)[number];

/** A print job of this register or of the service, as the screen lists both. */
export interface PrintTask {
  source: 'server' | 'local';
  id: string | number;
  order_id: number;
  order_number?: string | null;
  type: string;
  /** Those of `PrintJobStatus`, and "cancelled". */
  status: string;
  /** The service prints it once the order is paid. */
  awaiting_payment?: boolean;
  error?: string | null;
  /** The print plan. */
  route_id?: string | null;
  printerName?: string;
  create_time: number;
  can_retry?: boolean;
  /** The job that repeats this one. */
  retriedBy?: string | null;
  /** It printed data that the register gave along. */
  offline?: boolean;
  /** It printed kitchen changes. */
  ofChanges?: boolean;
  outputs?: TaskOutput[];
}

/** One ticket of a job that the service printed. */
export interface TaskOutput {
  printer_name: string;
  segment_key: string;
  status: string;
  error?: string | null;
  route_id?: string | null;
}

export interface TaskFilter {
  tab: TaskTab;
  /** A print plan, or "all". */
  printer: string;
  search: string;
}

export function localTask(job: ListedPrintJob): PrintTask {
  const { id, orderId, orderNumber, type, status, error, routeId, printerName, time, canRetry, retriedBy } = job;
  return {
    source: 'local',
    id,
    type,
    status,
    error,
    printerName,
    retriedBy,
    offline: job.offline,
    ofChanges: job.requiresSelection,
    order_id: orderId,
    order_number: orderNumber,
    route_id: routeId,
    create_time: time,
    can_retry: canRetry,
  };
}

/** What printed before the service knew its order goes by the number that this has now. */
export function nowCalled(task: PrintTask, orders: readonly Order[]): PrintTask {
  const order = orders.find(bill => isNumberOnTicket(bill, task.order_number ?? ''));
  if (!order || order.order_number === task.order_number) return task;
  const table = order.table_names?.join(' + ') || order.table_name;
  return { ...task, order_number: [order.order_number, table, task.order_number].filter(Boolean).join(' · ') };
}

export function isWaiting({ status }: PrintTask): boolean {
  return status === 'pending' || status === 'printing';
}

/** A job that was repeated has had its attention. */
export function isFailed({ status, retriedBy }: PrintTask): boolean {
  return (status === 'failed' || status === 'interrupted') && !retriedBy;
}

export function orderName({ order_number, order_id }: PrintTask): string {
  return order_number || `#${order_id}`;
}

/** The outlet's print plans by id, with the names that people know them by. */
export function planNames(printers: Partial<OutletPrinters> | undefined): Map<string, string> {
  const { lobby = [], kitchen = [], kitchen_option_routes = [], label = [] } = printers ?? {};
  const plans = [...lobby, ...kitchen, ...kitchen_option_routes, ...label];
  return new Map(plans.map(({ id, plan_name, name }) => [String(id), plan_name || name]));
}

/** Where a job printed. `translate` is for what has no name of its own. */
export function printersOf(task: PrintTask, plans: Map<string, string>, translate: (text: string) => string): string {
  const { printerName, route_id, outputs = [], source } = task;
  if (printerName) return printerName;
  if (route_id) return plans.get(String(route_id)) || String(route_id);
  const names = outputs.map(({ printer_name }) => printer_name).filter(Boolean);
  return names.join(', ') || translate(source === 'server' ? 'Server LAN' : 'All printers');
}

const IN_TAB: Partial<Record<TaskTab, (task: PrintTask) => boolean>> = {
  waiting: isWaiting,
  failed: isFailed,
  history: task => !isWaiting(task),
};

/** The jobs that a tab lists, through its filters. */
export function visibleTasks(
  tasks: PrintTask[],
  { tab, printer, search }: TaskFilter,
  namesOf: (task: PrintTask) => string,
): PrintTask[] {
  const isOnPrinter = ({ route_id, outputs = [] }: PrintTask) =>
    printer === 'all' || [route_id, ...outputs.map(output => output.route_id)].some(id => String(id) === printer);
  const wanted = search.trim().toLowerCase();
  return tasks.filter(task => {
    const text = [task.order_number || task.order_id, namesOf(task), task.error ?? ''].join(' ').toLowerCase();
    return !!IN_TAB[tab]?.(task) && isOnPrinter(task) && text.includes(wanted);
  });
}
