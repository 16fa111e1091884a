import { state } from '../../consoles/shell/state';
import { html, type Markup, raw } from '../../shared/html';
import { drawArea, tell } from './areas';
import { updateMigrationEvidenceControls } from './evidence';
import { planCards, planDigests, planNotices, retainedErrors, schemaCoverage, tableList } from './plan-markup';
import { migrationProgressMarkup } from './progress-block';
import type { MigrationRun, PlanTable } from './records';
import { renderMigrationMappings } from './scope';
import { updateMigrationCommitControls } from './start';

/** Shows a run as the one that the operator works with. */
export function renderMigrationPlan(plan: MigrationRun | null): void {
  if (!plan) return;
  const { migration } = state;
  const before = migration.plan?.status;
  migration.plan = plan;
  tell('migration-plan-status', (plan.status || 'unknown').toUpperCase());
  const progress = migrationProgressMarkup(plan, migration.pollStatus);
  const isPreviewing = plan.status === 'previewing';
  const { coverage, list } = tablesMarkup(plan.tables ?? []);
  // The same parts in the same places, whatever the plan holds: what didn't change isn't read again.
  drawArea('migration-plan-result', named =>
    isPreviewing
      ? progress
      : html`${raw([
          progress,
          planCards(plan),
          html`<div class="digests">${raw(planDigests(plan))}</div>`,
          named('coverage', coverage),
          planNotices(plan),
          named('tables', list),
          retainedErrors(plan),
        ])}`,
  );
  if (isPreviewing || before === 'previewing') renderMigrationMappings();
  updateMigrationCommitControls();
  updateMigrationEvidenceControls();
}

interface TablesMarkup {
  of: string;
  coverage: Markup;
  list: Markup;
}

let known: TablesMarkup | undefined;

/** A plan's tables seldom change, and writing them takes longer than all the rest. */
function tablesMarkup(tables: PlanTable[]): TablesMarkup {
  const of = JSON.stringify(tables);
  if (known?.of !== of)
    known = {
      of,
      coverage: html`<section class="plan-coverage">${raw(schemaCoverage(tables))}</section>`,
      list: html`<section class="plan-tables scroll" tabindex="0">${raw(tableList(tables))}</section>`,
    };
  return known;
}
