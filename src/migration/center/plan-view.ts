import { $ } from '../../consoles/shell/markup';
import { state } from '../../consoles/shell/state';
import { html, type Markup, raw } from '../../shared/page/html';
import type { MigrationRun, PlanTable } from '../../shared/requests/service/migration/runs';
import { drawArea, tell } from './areas';
import { renderMigrationEvidence, updateMigrationEvidenceControls } from './evidence';
import {
  merchantsOf,
  planCards,
  planDigests,
  planNotices,
  retainedErrors,
  schemaCoverage,
  tableList,
} from './plan-markup';
import { migrationProgressMarkup } from './progress-block';
import { renderMigrationMappings } from './scope';
import { updateMigrationCommitControls } from './start';

/** Shows a run as the one that the operator works with. While another one is read, it only waits to be shown again. */
export function renderMigrationPlan(plan: MigrationRun | null): void {
  if (!plan) return;
  const { migration } = state;
  const before = migration.plan?.status;
  const isOther = migration.plan?.public_id !== plan.public_id;
  migration.plan = plan;
  if (isOther) migration.evidenceAudits = [];
  if (migration.opening) return;
  tell('migration-plan-status', (plan.status || 'unknown').toUpperCase());
  const progress = migrationProgressMarkup(plan, migration.pollStatus);
  const name = html`<p class="plan-name"><b data-no-translate>${merchantsOf(plan)}</b> <code>${plan.public_id}</code></p>`;
  const isPreviewing = plan.status === 'previewing';
  const { coverage, list } = tablesMarkup(plan.tables ?? []);
  // The same parts in the same places, whatever the plan holds: what didn't change isn't read again.
  drawArea('migration-plan-result', named =>
    isPreviewing
      ? html`${raw([name, progress])}`
      : html`${raw([
          name,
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
  if (isOther) renderMigrationEvidence();
  markCurrentRun();
}

/** The list shows which of its runs the panel holds, or is about to. */
export function markCurrentRun(): void {
  const { plan, opening } = state.migration;
  const id = opening?.id ?? plan?.public_id;
  const shown = $('#migration-runs .current');
  const current = id ? $(`#migration-runs tr[data-key="${id}"]`) : null;
  if (shown === current) return;
  shown?.classList.remove('current');
  current?.classList.add('current');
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
