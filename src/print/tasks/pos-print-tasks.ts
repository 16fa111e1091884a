/*
 * Draws the print tasks screen into its host element and reacts to presses and typing there.
 * `mount` belongs after each drawing of the host: it settles owner, filters and tab, draws what is
 * known locally and starts a load. A load stores the service's reply and asks for a redraw, and
 * every redraw builds the markup anew from the filters, the last reply and the local jobs of that
 * moment. The owner, which is user and outlet together, guards replies, redraws and retries, so
 * that nothing passes from one owner to the next.
 */
import { every } from '../../shared/page/every';
import { draw, html, type Markup, nodesOf, raw } from '../../shared/page/html';
import { type SteadyList, steadyList } from '../../shared/page/steady-list';
import type { SentTo } from '../../shared/requests/service';
import { coverageMarkup } from './kitchen-coverage';
import { askBeforeRetry } from './print-retry';
import { taskKey, taskListMarkup } from './print-task-list';
import { NO_TASKS, readServiceTasks, type ServiceTasks } from './print-task-reads';
import {
  isFailed,
  isWaiting,
  localTask,
  nowCalled,
  type PrintTask,
  planNames,
  TASK_TABS,
  type TaskTab,
} from './print-task-rows';
import type { PrintTasksContext } from './print-tasks-context';
import { taskText } from './print-tasks-texts';

/**
 * Ties the element that printTasksHost writes to the one that `mount` looks up.
 */
const HOST_ID = 'pos-print-tasks';
const RELOAD_EVERY = 10_000;

/** What was printed and what failed, at this register and by the service. */
export class PrintTasksScreen {
  private filter = { tab: 'waiting' as TaskTab, printer: 'all', search: '' };
  private coverageFilter = 'all';
  private loaded = NO_TASKS;
  /**
   * Number of the latest load; a reply that belongs to a lower number is dropped.
   */
  private loads = 0;
  private host: HTMLElement | null = null;
  private steady: SteadyList | undefined;
  /**
   * The owner at the last mount. It starts empty, which no real owner is, so the first mount
   * counts as a change.
   */
  private owner = '';
  /**
   * An arrow function, so it can be handed on by itself without losing `this`. It reads the
   * context only when it is called.
   */
  private readonly t = (text: string) => taskText(text, this.context.tr);

  constructor(private readonly context: PrintTasksContext) {}

  /** Keeps the screen up to date as long as the page lives. */
  follow(): void {
    // While a dialog is open the redraw is skipped, not saved up. Nothing is lost, as the next
    // redraw lists the local jobs again.
    addEventListener('nalvo-print-jobs-changed', () => {
      if (!this.dialogOpen()) this.steady?.change(() => this.draw());
    });
    every(
      RELOAD_EVERY,
      () => (this.isInFront() && !this.dialogOpen() ? this.host : null),
      () => void this.load(),
    );
  }

  mount(): void {
    const host = document.getElementById(HOST_ID);
    // Mounting the same element twice must not add the listeners twice, or one press would act
    // twice.
    if (host && host !== this.host) this.listen(host);
    this.host = host;
    if (!host) return;
    const owner = this.currentOwner();
    // The same owner finds the filters as they were. For another one they are cleared, since a
    // printer or a search of the former outlet could hide all jobs.
    if (owner !== this.owner) {
      this.filter = { tab: 'waiting', printer: 'all', search: '' };
      this.coverageFilter = 'all';
    }
    // Has to be set before drawing, because isInFront compares it with the current owner.
    this.owner = owner;
    // '#pos/print-tasks/failed' splits into '#pos', 'print-tasks' and 'failed', so the third part
    // names the tab. If it is missing or unknown, the tab stays as it was.
    const asked = location.hash.split('/')[2];
    this.filter.tab = TASK_TABS.find(tab => tab === asked) ?? this.filter.tab;
    this.loaded = NO_TASKS;
    this.draw();
    void this.load();
  }

  /**
   * Listens on the host and not on the buttons, because a redraw replaces the buttons while the
   * host stays.
   */
  private listen(host: HTMLElement): void {
    this.steady = steadyList(host, '[data-task-retry]');
    host.addEventListener('click', event => this.press(event.target as Element));
    host.addEventListener('input', event => this.enter(event.target as HTMLInputElement));
  }

  /** A way from the printer settings to the routing. */
  mountSettings(): void {
    const settings = document.querySelector('.cashier-settings-page');
    const { can } = this.context;
    if (!settings || !can('orders') || !can('items')) return;
    // Takes out the link of an earlier call, so that repeated calls leave just one.
    document.getElementById('pos-print-routing-shortcut')?.remove();
    settings.append(
      nodesOf(
        html`<a class="button" id="pos-print-routing-shortcut" href="#pos/print-tasks/routing">${this.t('Kitchen routing')}</a>`,
      ),
    );
  }

  private async load(): Promise<void> {
    const { host, owner } = this;
    // Counts up before the offline check, so that going offline also outdates a request still on
    // its way. If a tab is pressed while load 1 runs, load 2 starts and the reply to 1 no longer
    // matches.
    const load = ++this.loads;
    if (this.context.state.offlineMode.active) return this.show(NO_TASKS);
    host!.setAttribute('aria-busy', 'true');
    const loaded = await readServiceTasks(this.filter.tab, this.context);
    // Host and owner are compared with those from the start of the load, as the page, the user or
    // the outlet may have changed during the wait.
    if (load === this.loads && host === this.host && owner === this.owner && this.isInFront()) this.show(loaded);
  }

  private show(loaded: ServiceTasks): void {
    this.loaded = loaded;
    this.host?.removeAttribute('aria-busy');
    // Nobody pressed anything for this redraw, so it goes through the steady list, which holds it
    // back while a retry button is being pressed.
    this.steady?.change(() => this.draw());
  }

  /** Draws anew without disturbing whoever reads or types. */
  private draw(): void {
    if (!this.isInFront()) return;
    const host = this.host!;
    // Focus, scroll position and open details exist only in the page, so they have to be read
    // before the redraw and put back after it. Focus returns by id, so an element without one
    // loses it.
    const focused = host.contains(document.activeElement) ? document.activeElement!.id : '';
    const { scrollTop } = host;
    const open = new Set(
      [...host.querySelectorAll<HTMLElement>('details[open]')].map(({ dataset }) => dataset['task']),
    );
    drawAroundFilters(host, this.markup(open));
    host.scrollTop = scrollTop;
    if (focused) document.getElementById(focused)?.focus({ preventScroll: true });
  }

  private markup(open: ReadonlySet<string | undefined>): Markup {
    const { t, filter, loaded } = this;
    const tasks = this.allTasks();
    const local = tasks.filter(({ source }) => source === 'local');
    const { pending = 0, printing = 0, failed = 0 } = loaded.counts;
    // The service's counts cover its own jobs, so only local rows are added; counting the loaded
    // server rows too would count them twice. With 2 pending, 1 printing and 1 local job waiting,
    // the tab says 4. An undefined count shows no number, whereas 0 is shown.
    const counts = {
      waiting: pending + printing + local.filter(isWaiting).length,
      failed: failed + local.filter(isFailed).length,
      history: undefined,
      routing: loaded.coverage?.meta.unassigned,
    };
    const labels = { waiting: 'Waiting', failed: 'Failed', history: 'History', routing: 'Kitchen routing' };
    // Without the right to items the routing tab has no button, but the address can still lead
    // there; `routing` then gives the reason.
    const tabs = TASK_TABS.filter(tab => tab !== 'routing' || this.context.can('items')).map(
      tab =>
        html`<button type="button" id="task-tab-${tab}" data-task-tab="${tab}" aria-pressed="${String(tab === filter.tab)}"${raw(tab === filter.tab && html` class="active"`)}>${t(labels[tab])}${raw(counts[tab] !== undefined && html` <b>${counts[tab]}</b>`)}</button>`,
    );
    return html`<header class="task-head">
        <h2 class="unseen">${t('Print tasks')}</h2>
        <div class="tabs">${raw(tabs)}</div>
        <button type="button" class="button" id="task-settings">${t('Printer settings')}</button>
        <button type="button" class="button" id="task-refresh">${t('Refresh')}</button>
        <p class="quiet">${t('Local history belongs to this user, outlet and POS. Server history includes other registers.')}</p>
      </header>
      ${raw(!!loaded.error && html`<p class="note warn" role="alert">${loaded.error}</p>`)}
      ${raw(filter.tab === 'routing' ? this.routing() : this.list(tasks, open))}`;
  }

  private list(tasks: PrintTask[], open: ReadonlySet<string | undefined>): Markup {
    const { can, dateTime, state } = this.context;
    const plans = planNames(state.cashierProfile?.printers);
    return taskListMarkup(tasks, this.filter, { t: this.t, dateTime, plans, mayRetry: can('orders', 'update'), open });
  }

  private routing(): Markup {
    const { t, loaded, filter, context } = this;
    if (loaded.coverage) return coverageMarkup(loaded.coverage, this.coverageFilter, filter.search, t);
    // The missing right comes first, since being online would not help such a user. 'Loading…' is
    // left for when nothing stands in the way and the reply is still to come.
    const reason = !context.can('items')
      ? 'Routing access unavailable'
      : context.state.offlineMode.active
        ? 'Kitchen coverage is unavailable offline.'
        : loaded.error
          ? 'Routing access unavailable'
          : 'Loading…';
    return html`<p class="empty">${t(reason)}</p>`;
  }

  private press(target: Element): void {
    // The press may land on the count inside a button, so the button is looked for from there
    // upwards.
    const button = target.closest<HTMLButtonElement>('button');
    const { taskTab, taskRetry } = button?.dataset ?? {};
    // Draws before loading, so the tab changes at once with the rows at hand; the load then
    // fetches what belongs to the new tab.
    if (taskTab) {
      this.filter.tab = taskTab as TaskTab;
      this.draw();
    }
    if (taskTab || button?.id === 'task-refresh') void this.load();
    if (button?.id === 'task-settings') {
      this.context.state.cashierSettingsTab = 'printers';
      location.hash = 'pos/settings';
    }
    // Looks the task up by its key in the list of now and checks the rights again, because the
    // button may have been drawn some time ago.
    const task = taskRetry ? this.allTasks().find(row => taskKey(row) === taskRetry) : undefined;
    if (task?.can_retry && this.context.can('orders', 'update')) this.retry(task);
  }

  /**
   * Filters only change what is shown of the loaded rows, so typing asks the service for nothing.
   */
  private enter({ id, value }: HTMLInputElement): void {
    if (id === 'task-search') this.filter.search = value;
    if (id === 'task-printer') this.filter.printer = value;
    if (id === 'task-coverage') this.coverageFilter = value;
    this.draw();
  }

  private retry(task: PrintTask): void {
    const { state, api, toast } = this.context;
    // Owner and ids are noted when the question opens, not when it is confirmed, so a retry stays
    // with the user and outlet it was meant for.
    const owner = this.currentOwner();
    const of = { userId: state.boot?.user.id, storeId: state.storeId };
    askBeforeRetry(task, this.context, this.t, async () => {
      // Errors thrown in this callback are shown by the dialog, which then stays open.
      if (owner !== this.currentOwner()) throw new Error(this.t('The signed-in user or outlet changed.'));
      // A server job goes back to the service and needs a connection. A local job is repeated by
      // this register, also offline; if it does not take the job, that is reported as already
      // requested.
      if (task.source === 'server') {
        if (state.offlineMode.active) throw new Error(this.t('Reconnect to Wi-Fi'));
        const body = JSON.stringify({
          paper_checked: true,
        } satisfies SentTo<'POST /api/qr-approvals/print-jobs/{id}/retry'>);
        await api(`/api/qr-approvals/print-jobs/${task.id}/retry`, { method: 'POST', body });
      } else if (!globalThis.NalvoPrint?.retry(String(task.id), toast, { paperChecked: true }, of)) {
        throw new Error(this.t('Retry already requested'));
      }
      void this.load();
    });
  }

  private allTasks(): PrintTask[] {
    const { boot, storeId, posData } = this.context.state;
    const jobs = globalThis.NalvoPrint?.list({ userId: boot?.user.id, storeId }) ?? [];
    const known = posData?.orders ?? [];
    // Sorts a new array, so the loaded reply keeps its order. With equal times the server jobs
    // stay ahead, because the sort is stable.
    return [...this.loaded.tasks, ...jobs.map(job => nowCalled(localTask(job), known))].sort(
      (one, other) => other.create_time - one.create_time,
    );
  }

  /**
   * Also false once the user or outlet has changed since the last mount, which stops all drawing
   * until the next one. When true, the host is certain to exist.
   */
  private isInFront(): boolean {
    const { route, posView } = this.context.state;
    return (
      !!this.host?.isConnected && route === 'pos' && posView === 'print-tasks' && this.owner === this.currentOwner()
    );
  }

  private currentOwner(): string {
    const { boot, storeId } = this.context.state;
    // User 3 at outlet 7 gives '3.7'. Without a session the first part is 'undefined', which is an
    // owner of its own.
    return `${boot?.user.id}.${storeId}`;
  }

  private dialogOpen(): boolean {
    return !!document.getElementById('modal-root')?.firstElementChild;
  }
}

/** Leaves the filters where they are while one is in use: keyboards lose the word they are at when its field goes. */
function drawAroundFilters(host: Element, markup: Markup): void {
  // Compares the new top-level parts with the filter block in use, by id. With header, filters,
  // list and note the place is 1: the header goes before the kept block, list and note after it.
  // The kept block is not updated from the new markup, so it holds on to the text and the cursor.
  const used = document.activeElement?.closest('.task-filters');
  const parts = used ? [...nodesOf(markup).children] : [];
  // Gives -1 if the new tab has another filter block or none, and then everything is drawn anew.
  const place = parts.findIndex(({ id }) => id && id === used?.id);
  if (!used || place < 0) {
    draw(host, markup);
    return;
  }
  for (const part of [...host.children]) if (part !== used) part.remove();
  used.before(...parts.slice(0, place));
  used.after(...parts.slice(place + 1));
}

/** The empty place that the screen draws into. */
export function printTasksHost(): Markup {
  return html`<section id="${HOST_ID}" aria-live="polite"></section>`;
}
