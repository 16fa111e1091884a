/*
 * Fills the shared `state.migration` with the configuration, the targets and the runs, and draws
 * the centre from it. `loadMigration` reads the three side by side, stores them and then redraws
 * each section from that state. Testing the source and inspecting it are separate actions that
 * draw into one result area, so the later one replaces what the earlier one showed. An inspection
 * also empties the operator's choices and invalidates the plan, because both rest on the tables
 * and tenants that were found before.
 */
import { number } from '../../consoles/shell/format';
import { $, renderDataTable } from '../../consoles/shell/markup';
import { state } from '../../consoles/shell/state';
import { toast, toastFailure } from '../../consoles/shell/toast';
import { html, type Markup, raw } from '../../shared/page/html';
import type { DataOf } from '../../shared/requests/module-request';
import type { MigrationConfig, SourceTestResult } from '../../shared/requests/service/migration/source';
import { cards, digest, drawArea, emptyNote, loadingNote, tell } from './areas';
import { initializeMigrationRange } from './history-options';
import { invalidateMigrationPlan } from './plan';
import { renderMigrationPlan } from './plan-view';
import { read, send, whileBusy } from './requests';
import { isActive, readCurrentRun, updateMigrationPolling } from './runs';
import { renderMigrationRuns } from './runs-table';
import { renderMigrationScope } from './scope';
import { updateMigrationCommitControls } from './start';

const RESULT = 'migration-source-result';

/** Opens the migration centre, or reads it anew. */
export async function loadMigration(): Promise<void> {
  initializeMigrationRange();
  const { migration } = state;
  // Taken before the reads begin. If the counter has moved by the time they answer, another
  // refresh has started and `isNewest` turns false.
  const generation = migration.refreshGeneration;
  const isNewest = () => generation === migration.refreshGeneration;
  try {
    // One failed read rejects all three, so nothing is stored by halves and the state of an
    // earlier load stays as it was.
    const [config, targets, runs] = await Promise.all([
      read<DataOf<'GET /api/zorim/migrations/config'>>('config'),
      read<DataOf<'GET /api/zorim/migrations/targets'>>('targets'),
      read<DataOf<'GET /api/zorim/migrations/runs'>>('runs'),
    ]);
    // The configuration and the targets are stored whatever the generation; the list of runs alone
    // gives way to a newer refresh.
    Object.assign(migration, { config, targets });
    // A refresh that began meanwhile has a newer list.
    if (isNewest()) migration.runs = runs;
  } catch (error) {
    toastFailure(error);
    // Before the first successful load there is nothing to show, so the message takes the place of
    // the runs. Later failures leave the drawn list alone and show just the toast.
    if (!migration.config) drawArea('migration-runs', emptyNote((error as Error).message));
    return;
  }
  // Listeners run before this call returns, so they find the new configuration in the state, but
  // the sections below aren't redrawn yet.
  document.dispatchEvent(new CustomEvent('nalvo-transfer-load'));
  renderMigrationStatus();
  renderMigrationRuns();
  renderMigrationInspection();
  renderMigrationPlan(migration.plan);
  updateMigrationPolling();
  foldPreparation(migration.runs.some(isActive));
  // What is under way shows at once, not only after the first wait.
  readCurrentRun(undefined, isNewest).catch(toastFailure);
}

/**
 * Set by the first load that succeeds. A failed load returns before `foldPreparation`, so the next
 * one still decides whether the section is open.
 */
let isSettled = false;

/** Who comes to watch finds the run without scrolling; from then on the section is the operator's. */
function foldPreparation(isWorking: boolean): void {
  if (!isSettled) $<HTMLDetailsElement>('#migration-preparation')!.open = !isWorking;
  isSettled = true;
}

/**
 * Runs after each load and after a passed connection test. The start button is updated along with
 * the gates, since `startState` reads the same configuration.
 */
function renderMigrationStatus(): void {
  const { config } = state.migration;
  tell('migration-adapter', `Adapter ${config?.adapter_version || '—'}`);
  drawArea('migration-status', html`${raw(gates(config ?? {}).map(gate))}`);
  updateMigrationCommitControls();
}

/**
 * Without `isOpen` an entry is plain information: `gate` takes it as open and doesn't mark it as
 * closed.
 */
type Gate = [label: string, value: string, isOpen?: boolean];

/** Where the migration stands before anything is read or written. */
function gates(config: MigrationConfig): Gate[] {
  const { cutover_fence: fence } = config;
  // The `!!` matters: a flag that is missing must become `false`, because `undefined` would take
  // the default `true` in `gate` and the entry would look open beside the text for no.
  const either = (label: string, isOpen: boolean | undefined, yes: string, no: string): Gate => [
    label,
    isOpen ? yes : no,
    !!isOpen,
  ];
  // Applies when the fence isn't capable: a status of `blocked` reads "Blocked", while any other
  // status, or no fence at all, reads "Unchecked".
  const unproven = fence?.status === 'blocked' ? 'Blocked' : 'Unchecked';
  return [
    either('Source credentials', config.source_configured, 'Configured', 'Not configured'),
    either('Preview', config.enabled, 'Available', 'Disabled'),
    either('Commit', config.commit_enabled, 'Enabled', 'Disabled'),
    ['Selected old outlets', config.source_frozen ? 'Stopped for switch' : 'Still in use'],
    ['Plan approval', config.approved_plan_hash_configured ? 'Environment hash' : 'At Start'],
    either('Money scale', config.money_scale_verified, 'Verified', 'Unverified'),
    either('Time semantics', config.timestamp_semantics_verified, 'Verified', 'Unverified'),
    either('Read-only verification', fence?.capable === true, 'Verified', unproven),
    ['TLS policy', config.ssl_mode || '—'],
    ['Money divisor', String(config.money_divisor || '—')],
  ];
}

function gate([label, value, isOpen = true]: Gate): Markup {
  return html`<div class="${!isOpen && 'closed'}"><dt>${label}</dt><dd title="${value}">${value}</dd></div>`;
}

export function testMigrationSource(): Promise<void> {
  return whileBusy('migration-test-source', 'Testing…', async () => {
    try {
      drawArea(RESULT, testResult(await send<DataOf<'POST /api/zorim/migrations/source/test'>>('source/test')));
      toast('Legacy source connection verified.');
      // The gates are drawn from the configuration, so it is read again after the test instead of
      // showing what the last load found.
      state.migration.config = await read<DataOf<'GET /api/zorim/migrations/config'>>('config');
      renderMigrationStatus();
    } catch (error) {
      // The message stays in the result area, and the error is thrown on so that `whileBusy`
      // doesn't take the action for a success.
      drawArea(RESULT, emptyNote((error as Error).message));
      throw error;
    }
  });
}

function testResult(test: SourceTestResult): Markup {
  // The fence is worded in steps: capable gives "READY", otherwise its own status is shown, and
  // "UNVERIFIED" stands in when there is none. With `capable: false` and `status: 'blocked'` the
  // card reads "blocked".
  const { cutover_fence: fence, tls } = test;
  const blocker = fence?.blocker;
  return html`${raw(
    cards(
      ['MySQL', test.server_version],
      ['Session', test.session_read_only ? 'READ ONLY' : 'Review'],
      ['Account grants', test.account_read_only ? 'Read only' : 'Session guarded'],
      ['Read-only verification', fence?.capable ? 'READY' : fence?.status || 'UNVERIFIED'],
      ['TLS', tls?.encrypted ? tls.version || 'Encrypted' : 'Not encrypted'],
      ['Latency', `${number(test.latency_ms)} ms`],
    ),
  )}${raw(
    blocker &&
      html`<p class="note warn"><b>${blocker.code || 'SOURCE SNAPSHOT'}</b> · ${blocker.message || 'Read-only source verification is not ready.'}</p>`,
  )}`;
}

export function inspectMigrationSource(): Promise<void> {
  // Invalidated before the request, so the old plan is given up even when the inspection fails.
  invalidateMigrationPlan();
  return whileBusy('migration-inspect-source', 'Inspecting 220 tables…', async () => {
    drawArea(RESULT, loadingNote('Reading schemas, columns, keys, row estimates, tenants, and mapping coverage…'));
    const { migration } = state;
    try {
      migration.inspection = await send<DataOf<'POST /api/zorim/migrations/source/inspect'>>('source/inspect');
    } catch (error) {
      drawArea(RESULT, emptyNote((error as Error).message));
      throw error;
    }
    // The choices are cleared after a successful answer; a failed inspection keeps them, together
    // with the inspection they were made from.
    for (const choices of [migration.selectedEnterprises, migration.selectedShops, migration.excludedShops])
      choices.clear();
    migration.mappingChoices.clear();
    // Invalidated a second time, for a plan that may have been built from the old choices while
    // the inspection was under way.
    invalidateMigrationPlan();
    renderMigrationInspection();
    toast('Every accessible DodaVIV application table was classified.');
  });
}

function renderMigrationInspection(): void {
  const { inspection } = state.migration;
  // `loadMigration` comes here on each load. Without an inspection the result area is left alone,
  // so the result of a connection test isn't wiped.
  if (!inspection) return;
  const { object_counts: counts, modes, fingerprint, tables } = inspection;
  // The keys of a row are the same words as the column names given to `renderDataTable` below;
  // rename both together. A table without a date column is labelled "master snapshot".
  const rows = tables.map(table => ({
    schema: table.schema_name,
    table: table.table_name,
    mode: table.migration_mode,
    target: table.target_tables.join(', '),
    date: table.date_column || 'master snapshot',
    'estimated rows': table.estimated_rows,
  }));
  drawArea(
    RESULT,
    html`${raw(
      cards(
        ['Schemas', number(counts.schemas)],
        ['Tables', number(counts.tables)],
        ['Columns', number(counts.columns)],
        ['Native tables', number(modes.native)],
        ['Archived / excluded', `${number(modes.archive)} / ${number(modes.excluded)}`],
      ),
    )}${raw(digest('Schema fingerprint', fingerprint))}<div class="scroll" tabindex="0">${raw(
      renderDataTable(['schema', 'table', 'mode', 'target', 'date', 'estimated rows'], rows),
    )}</div>`,
  );
  renderMigrationScope();
}
