/*
 * Draws the table of migration runs and starts the commands pressed in it. Every draw compares
 * what each row would be made from with what it was made from last time, and replaces only the
 * rows that differ, or the whole table when the set or order of runs has changed. The buttons come
 * from RUN_ACTIONS, filtered by the flags of the run, and one click listener on the host looks up
 * the effect by the button's key. bindMigrationRuns must run before the first renderMigrationRuns,
 * because it creates the steady list that drawing goes through.
 */
import { number, time } from '../../consoles/shell/format';
import { $ } from '../../consoles/shell/markup';
import { state } from '../../consoles/shell/state';
import { html, type Markup, raw } from '../../shared/page/html';
import { redraw } from '../../shared/page/redraw';
import { type SteadyList, steadyList } from '../../shared/page/steady-list';
import type { MigrationRun } from '../../shared/requests/service/migration/runs';
import { openMigrationActivation } from './activation';
import { drawArea, emptyNote } from './areas';
import { openMigrationGoLive } from './go-live';
import { openMigrationRun } from './plan';
import { merchantsOf, modeOf } from './plan-markup';
import { markCurrentRun } from './plan-view';
import { openMigrationAccounts } from './run-accounts';
import { flagsOf, RUN_ACTIONS, type RunAction, type RunContext, statusOf, toneOf } from './run-actions';
import { buildResyncPlan, migrationRunAction, resetMigrationRun } from './run-commands';

const COLUMNS = html`<tr><th>Created</th><th>Run</th><th>Mode</th><th>Interval</th><th class="figure">Rows</th><th class="figure">Coverage</th><th>Status</th><th>Actions</th></tr>`;

const HOST = 'migration-runs';
/** What each row was drawn from: of fifty runs one or two move. */
let drawn: Map<string, string> | undefined;

let steady: SteadyList;

/** Other operators add runs: rows never move under a finger. */
export function renderMigrationRuns(): void {
  // The function is handed over, not called here. It takes no arguments and reads the state when
  // it runs, so it draws the runs of that moment and not those of the request.
  steady.change(drawRuns);
}

function drawRuns(): void {
  const { runs, actionsPending: pending } = state.migration;
  // Runs without a parent put null or undefined into the set, which does no harm: it is only asked
  // about public ids.
  const continued = new Set(runs.map(({ parent_public_id }) => parent_public_id));
  const context = { continued, pending, isMigrationOnly: !!state.session?.migration_only };
  const sources = new Map(
    runs.map(run => {
      const id = run.public_id;
      // The slash belongs to the prefix: without it, run "12" would also pick up the commands of
      // run "123".
      const commands = [...pending].filter(command => command.startsWith(`${id}/`));
      // Stands for everything a row is drawn from. Whatever else runCells comes to depend on must
      // be added here, or a change in it won't redraw the row.
      return [id, JSON.stringify([run, continued.has(id), commands, context.isMigrationOnly])];
    }),
  );
  const before = drawn;
  // Same ids in the same order: rows can be patched one by one. With "a,b" before and "c,a,b" now,
  // the strings differ and the table is drawn anew. On the first call there is nothing to compare
  // with, so the area is drawn in any case, even if only with the note for an empty list.
  if (before && [...sources.keys()].join() === [...before.keys()].join()) {
    const changed = runs.filter(({ public_id: id }) => sources.get(id) !== before.get(id));
    for (const run of changed) redraw($(`#${HOST} [data-key="${run.public_id}"]`)!, runCells(run, context));
  } else drawArea(HOST, runs.length ? tableMarkup(runs, context) : emptyNote('No DodaVIV migration plans yet.'));
  // Stored after the drawing, so that a draw that throws is tried again in full next time.
  drawn = sources;
  markCurrentRun();
  // Sent after every draw, including one in which no row changed.
  document.dispatchEvent(new CustomEvent('nalvo-transfer-runs'));
}

/**
 * The data-key on the row is what drawRuns looks for when it replaces the cells of a single run.
 */
function tableMarkup(runs: MigrationRun[], context: RunContext): Markup {
  const rows = runs.map(run => html`<tr data-key="${run.public_id}">${raw(runCells(run, context))}</tr>`);
  return html`<table class="data-table runs"><thead>${raw(COLUMNS)}</thead><tbody data-items="runs">${raw(rows)}</tbody></table>`;
}

/**
 * Gives the cells without their row, since redraw puts them into a row that stands already. Counts
 * are held back while the run is being prepared and a word stands in their place.
 */
function runCells(run: MigrationRun, context: RunContext): Markup {
  const flags = flagsOf(run, context);
  const { public_id, create_time, include_lifetime, range_start, range_end } = run;
  const actions = RUN_ACTIONS.filter(action => action.isShown(flags, run)).map(action =>
    actionMarkup(action, run, context.pending.has(`${public_id}/${action.key}`)),
  );
  const interval = include_lifetime ? html`Lifetime` : html`${time(range_start)} → <br>${time(range_end)}`;
  return html`<td>${time(create_time)}</td>
    <td><button class="link-button" type="button" data-run="${public_id}" data-run-action="open"><code>${public_id}</code></button><small class="merchants" title="${merchantsOf(run)}" data-no-translate>${merchantsOf(run)}</small></td>
    <td>${modeOf(run)}<small>cycle ${number(run.cycle_number)}</small></td>
    <td class="interval">${raw(interval)}</td>
    <td class="figure">${flags.preparing ? 'Counting…' : number(run.source_row_count)}</td>
    <td class="figure">${flags.preparing ? 'Checking…' : `${number(run.table_count)} tables`}</td>
    <td><span class="badge ${toneOf(flags)}">${statusOf(run, flags)}</span></td>
    <td><div class="run-actions" data-items="actions of ${public_id}">${raw(actions)}</div></td>`;
}

/**
 * Most actions become a button with data-run-action, which the listener below answers. The note is
 * plain text, the passwords view a link and the export a button with an attribute of its own, so
 * none of these three needs an entry in EFFECTS.
 */
function actionMarkup({ key, label, look, waiting }: RunAction, run: MigrationRun, isPending: boolean): Markup {
  const id = run.public_id;
  if (key === 'note') return html`<span class="quiet" data-key="note">${label}</span>`;
  const style = `button ${look ?? ''}`.trim();
  if (key === 'passwords-view')
    return html`<a class="${style}" data-key="${key}" href="/zorim#passwords" target="_blank" rel="noopener">${label}</a>`;
  // The offline packages bind this one themselves.
  if (key === 'export')
    return html`<button class="${style}" type="button" data-key="${key}" data-transfer-export="${id}" data-merchants="${merchantsOf(run)}">${label}</button>`;
  // A pending command disables its own button only. Resume then reads "Checking saved data…",
  // while Pause, which has no waiting text, keeps its label.
  return html`<button class="${style}" type="button" data-key="${key}" data-run="${id}" data-run-action="${key}"${raw(
    isPending && html` disabled aria-busy="true"`,
  )}>${(isPending && waiting) || label}</button>`;
}

/**
 * Every key that actionMarkup writes as data-run-action needs an entry here, plus "open" from the
 * run's id. The string index hides a missing one from the type check, and the click would then
 * throw.
 */
const EFFECTS: Record<string, (id: string) => unknown> = {
  open: openMigrationRun,
  pause: id => migrationRunAction(id, 'pause'),
  resume: id => migrationRunAction(id, 'resume'),
  cancel: id => migrationRunAction(id, 'cancel'),
  reset: resetMigrationRun,
  full_refresh: id => buildResyncPlan(id, 'full_refresh'),
  final_cutover: id => buildResyncPlan(id, 'final_cutover'),
  'go-live': openMigrationGoLive,
  accounts: openMigrationAccounts,
  'remaining-accounts': openMigrationAccounts,
  activation: openMigrationActivation,
};

export function bindMigrationRuns(): void {
  const host = $(`#${HOST}`)!;
  steady = steadyList(host, '[data-run-action]');
  host.addEventListener('click', event => {
    // The press may land on an element inside the button, such as the code with the id, hence
    // closest. Listening on the host keeps working when rows are replaced, and steady.takes has
    // the last word on whether a press counts.
    const pressed = (event.target as Element).closest<HTMLElement>('[data-run-action]');
    if (pressed && steady.takes(pressed)) EFFECTS[pressed.dataset['runAction']!]!(pressed.dataset['run']!);
  });
}
