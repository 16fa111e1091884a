/*
 * Wires up the migration page: a table ties button ids to the work they start, and one call
 * attaches those click listeners and then lets the other areas bind their own. What the work
 * returns is dropped, so a failed promise has to be handled inside the function that was started.
 */
import { $ } from '../../consoles/shell/markup';
import { bindMigrationActivation } from './activation';
import { runMigrationEvidence } from './evidence';
import { bindMigrationGoLive } from './go-live';
import { bindHistoryOptions } from './history-options';
import { buildMigrationPlan, invalidateMigrationPlan, reviewInstalledRun } from './plan';
import { bindMigrationAccounts } from './run-accounts';
import { refreshMigrationRuns } from './runs';
import { bindMigrationRuns } from './runs-table';
import { bindMigrationScope } from './scope';
import { inspectMigrationSource, testMigrationSource } from './source';
import { commitMigrationPlan } from './start';

const BUTTONS: Record<string, () => unknown> = {
  'migration-test-source': testMigrationSource,
  'migration-inspect-source': inspectMigrationSource,
  'migration-build-plan': buildMigrationPlan,
  'migration-evidence-sample': () => runMigrationEvidence('sample'),
  'migration-evidence-full': () => runMigrationEvidence('full'),
  'migration-commit': commitMigrationPlan,
  'migration-refresh-runs': () => refreshMigrationRuns(true),
};

/** Moving merchants from the earlier system: test, choose, plan, start, follow, go live. */
export function bindMigrationCenter(): void {
  // The arrow keeps the click event from reaching the work as an argument. An id that is missing
  // from the page throws here, before the areas below are bound.
  for (const [id, work] of Object.entries(BUTTONS)) $(`#${id}`)!.addEventListener('click', () => work());
  bindMigrationScope();
  bindHistoryOptions(invalidateMigrationPlan);
  bindMigrationRuns();
  bindMigrationGoLive();
  bindMigrationAccounts();
  bindMigrationActivation();
  document.addEventListener('nalvo-transfer-ready', reviewInstalledRun);
}
