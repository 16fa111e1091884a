import { state } from '../../consoles/shell/state';
import { html, raw } from '../../shared/html';
import { drawArea, tell } from './areas';
import { updateMigrationEvidenceControls } from './evidence';
import { planCards, planDigests, planNotices, retainedErrors, schemaCoverage, tableList } from './plan-markup';
import { migrationProgressMarkup } from './progress-block';
import type { MigrationRun } from './records';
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
  const tables = plan.tables ?? [];
  // The same parts in the same places, whatever the plan holds: what didn't change isn't read again.
  drawArea('migration-plan-result', named =>
    isPreviewing
      ? progress
      : html`${raw([
          progress,
          planCards(plan),
          html`<div class="digests">${raw(planDigests(plan))}</div>`,
          named('coverage', html`<section class="plan-coverage">${raw(schemaCoverage(tables))}</section>`),
          planNotices(plan),
          named('tables', html`<section class="plan-tables scroll" tabindex="0">${raw(tableList(tables))}</section>`),
          retainedErrors(plan),
        ])}`,
  );
  if (isPreviewing || before === 'previewing') renderMigrationMappings();
  updateMigrationCommitControls();
  updateMigrationEvidenceControls();
}
