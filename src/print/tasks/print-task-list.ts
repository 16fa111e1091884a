/*
 * Builds the list of print tasks with its filters, as markup only: it keeps no state and listens
 * to nothing. taskListMarkup narrows the tasks down and has taskMarkup draw each one left, with
 * remarks, details and a retry button where they apply. The key from taskKey ties the markup to
 * the screen, which uses it to find the task of a pressed button and to reopen details after a
 * redraw.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import {
  isFailed,
  orderName,
  type PrintTask,
  printersOf,
  type TaskFilter,
  type TaskOutput,
  visibleTasks,
} from './print-task-rows';

/** What the list needs beside its rows. */
export interface TaskListContext {
  t: (text: string) => string;
  dateTime: (time: number) => string;
  /** Print plans by id. */
  plans: Map<string, string>;
  /**
   * The user's right, apart from whether a task can be retried; the button needs both.
   */
  mayRetry: boolean;
  /** Rows whose details are open. */
  open: ReadonlySet<string | undefined>;
}

/**
 * A type that is not listed is shown by its own name. 'change' is also what typeOf picks for
 * kitchen tickets that hold changes.
 */
const TYPES: Readonly<Record<string, string>> = {
  label: 'Item labels',
  kitchen: 'Kitchen ticket',
  bill: 'Pre-payment bill',
  receipt: 'Post-payment receipt',
  finance: 'Finance copy',
  void: 'Void ticket',
  change: 'Change ticket',
};

/**
 * The tone becomes a class of the badge. A status that is not listed shows as it is, without a
 * tone.
 */
const STATUSES: Readonly<Record<string, readonly [label: string, tone: string]>> = {
  pending: ['Queued', 'accent'],
  printing: ['Printing', 'accent'],
  sent: ['Sent', 'good'],
  failed: ['Failed', 'bad'],
  interrupted: ['Interrupted', 'bad'],
  cancelled: ['Cancelled', ''],
};

/**
 * Gives 'server:1' or 'local:a'. The source is part of it because both sides number their own
 * jobs, so the same id could occur twice.
 */
export function taskKey({ source, id }: PrintTask): string {
  return `${source}:${id}`;
}

/** The jobs of a tab, with the fields that narrow them down. */
export function taskListMarkup(tasks: PrintTask[], filter: TaskFilter, context: TaskListContext): Markup {
  const { t, plans } = context;
  // Hands over the same printer names that the rows show, so a search can find a job by a name
  // that is not stored in the task.
  const rows = visibleTasks(tasks, filter, task => printersOf(task, plans, t)).map(task => taskMarkup(task, context));
  const printers = [...plans].map(
    ([id, name]) =>
      html`<option value="${id}" data-no-translate${raw(id === filter.printer && html` selected`)}>${name}</option>`,
  );
  return html`<div class="task-filters" id="task-filters">
      <label class="field"><select id="task-printer" aria-label="${t('Printer (View All)')}">
        <option value="all">${t('Printer (View All)')}</option>${raw(printers)}
      </select></label>
      <label class="field"><input type="search" id="task-search" value="${filter.search}" placeholder="${t('Search orders or printers')}" aria-label="${t('Search orders or printers')}"></label>
    </div>
    ${raw(rows.length ? html`<ul class="card task-list">${raw(rows)}</ul>` : html`<p class="empty">${t('No print tasks in this view.')}</p>`)}
    <p class="quiet">${t('Recent history: up to 200 server jobs and 100 jobs on this POS.')}<br>${t('Sent confirms delivery to the printer connection, not physical paper output.')}</p>`;
}

function taskMarkup(task: PrintTask, context: TaskListContext): Markup {
  const { t, dateTime, plans, mayRetry } = context;
  const [label, tone] = STATUSES[task.status] ?? [task.status, ''];
  // Only a pending job can wait for payment; once it moves on, its real status shows even if the
  // mark is still set.
  const waitsForPayment = task.status === 'pending' && task.awaiting_payment;
  const status = waitsForPayment
    ? html`<span class="badge warn">${t('Awaiting payment')}</span>`
    : html`<span class="badge ${tone}">${t(label)}</span>`;
  // These three build on each other and concern failed jobs of this POS only. Lost means it can no
  // longer be retried here. Plan gone means it could be, but its plan is not among the present
  // ones: with only 'bar' configured, a job for 'grill' is gone. An empty map of plans marks
  // nothing as gone. The last case also takes away the retry button, since the remark sends the
  // user to the order's print menu.
  const isOwn = isFailed(task) && task.source === 'local';
  const isLost = isOwn && !task.can_retry;
  const isPlanGone = isOwn && !isLost && !!task.route_id && plans.size > 0 && !plans.has(String(task.route_id));
  const remarks = [
    !!task.error && html`<p class="task-error">${task.error}</p>`,
    !!task.retriedBy && html`<p class="quiet">${t('Retry already requested')}</p>`,
    isLost && lost(task, t),
    isPlanGone &&
      html`<p class="quiet">${t('Its print plan has been removed. Open the order’s print menu, which prints by the plans of now.')}</p>`,
    !!task.outputs?.length && outputsMarkup(task, task.outputs, context),
  ];
  return html`<li class="print-task${isFailed(task) && ' failed'}">
    <div class="task-text">
      <h3><span data-no-translate>${orderName(task)}</span> · <span class="task-type">${t(typeOf(task))}</span></h3>
      <p class="quiet" data-no-translate>${printersOf(task, plans, t)} · ${t(task.source === 'server' ? 'Server LAN' : 'This POS')} · ${dateTime(task.create_time)}</p>
      ${raw(remarks)}
    </div>
    ${raw(!!task.can_retry && mayRetry && !isPlanGone && html`<button type="button" class="button" data-task-retry="${taskKey(task)}">${t('Retry')}</button>`)}
    ${raw(status)}
  </li>`;
}

/**
 * The ticket of a change is stored as a kitchen ticket; only its label differs. Other types keep
 * theirs even if they are of changes.
 */
function typeOf({ type, ofChanges }: PrintTask): string {
  return TYPES[ofChanges && type === 'kitchen' ? 'change' : type] ?? type;
}

/** What a restart has forgotten can be printed from its order. */
function lost({ offline, ofChanges }: PrintTask, t: TaskListContext['t']): Markup | false {
  // Changes go first, so a ticket that is also offline gets the text about changes. If neither
  // applies the text is false and no remark is drawn.
  const text = ofChanges
    ? 'Kitchen changes can’t be retried here after a restart. Open the order’s print menu.'
    : !!offline && 'Reloaded offline tickets cannot be retried here. Open the saved order’s print menu.';
  return text && html`<p class="quiet">${t(text)}</p>`;
}

function outputsMarkup(task: PrintTask, outputs: TaskOutput[], { t, open }: TaskListContext): Markup {
  // Outputs that are sent, failed and sent give '2/3' in the summary, so a partly printed job can
  // be told without opening it.
  const sent = outputs.filter(({ status }) => status === 'sent').length;
  const lines = outputs.map(
    ({ printer_name, segment_key, status, error }) =>
      html`<li data-no-translate>${printer_name} · ${segment_key} · ${t(STATUSES[status]?.[0] ?? status)}${error && ` · ${t(error)}`}</li>`,
  );
  // A redraw makes a new element, which would be closed; the key in `open` brings back what the
  // reader had opened.
  return html`<details data-task="${taskKey(task)}"${raw(open.has(taskKey(task)) && html` open`)}>
    <summary>${t('Details')} · ${sent}/${outputs.length} ${t('Sent')}</summary>
    <ul>${raw(lines)}</ul>
  </details>`;
}
