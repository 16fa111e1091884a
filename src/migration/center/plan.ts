import { $ } from '../../consoles/shell/markup';
import { state } from '../../consoles/shell/state';
import { toast, toastFailure } from '../../consoles/shell/toast';
import { drawArea, emptyNote, loadingNote, tell } from './areas';
import { loadMigrationEvidenceAudits, renderMigrationEvidence, updateMigrationEvidenceControls } from './evidence';
import { historyOptions } from './history-options';
import type { MigrationState } from './migration-state';
import { renderMigrationPlan } from './plan-view';
import type { ContinuationResult, MigrationConfig, MigrationPlanRequest, MigrationRun } from './records';
import { IN_BACKGROUND, read, runPath, send } from './requests';
import { refreshMigrationRuns, updateMigrationPolling } from './runs';
import { renderMigrationMappings } from './scope';
import { mappingRows, shopsOfChosen, targetMappings } from './scope-rules';
import { updateMigrationCommitControls } from './start';

const RESULT = 'migration-plan-result';

/** Whatever a plan was built from has changed: nobody may start it by mistake. */
export function invalidateMigrationPlan(): void {
  const { migration } = state;
  migration.scopeRevision++;
  if (migration.plan?.status === 'previewing') migration.abandonedPlans.add(migration.plan.public_id);
  showNoPlan(
    'Build a fresh plan',
    'Build a fresh plan for the companies, outlets and transfer options currently selected.',
  );
}

export function showNoPlan(status: string, text: string): void {
  const { migration } = state;
  migration.plan = null;
  migration.evidenceAudits = [];
  tell('migration-plan-status', status);
  drawArea(RESULT, emptyNote(text));
  renderMigrationEvidence();
  updateMigrationCommitControls();
  updateMigrationEvidenceControls();
}

/** Fails with a sentence for the operator. */
function migrationPlanPayload(choice: MigrationState = state.migration): MigrationPlanRequest {
  const { selectedEnterprises, selectedShops } = choice;
  if (!selectedEnterprises.size || !selectedShops.size) throw new Error('Choose a company and at least one outlet.');
  const shops = shopsOfChosen(choice).filter(({ id }) => selectedShops.has(String(id)));
  if (shops.length < selectedShops.size)
    throw new Error('An outlet is outside the selected companies. Select the outlets again.');
  const served = new Set(shops.map(({ enterprise_id }) => String(enterprise_id)));
  if (served.size < selectedEnterprises.size) throw new Error('Choose at least one outlet for each selected company.');
  const target_mappings = targetMappings(choice, mappingRows(choice));
  return {
    ...{ enterprise_ids: [...selectedEnterprises], shop_ids: [...selectedShops] },
    ...historyOptions(),
    target_mappings,
  };
}

export async function buildMigrationPlan(): Promise<void> {
  const { migration } = state;
  if (migration.buildPending || migration.plan?.status === 'previewing') return;
  invalidateMigrationPlan();
  const revision = migration.scopeRevision;
  migration.buildPending = true;
  const button = $<HTMLButtonElement>('#migration-build-plan')!;
  button.disabled = true;
  button.textContent = 'Hashing every source row…';
  drawArea(
    RESULT,
    loadingNote(
      'Building exact read-only counts and ordered redacted row digests in one consistent snapshot. Large histories can take several minutes…',
    ),
  );
  try {
    const request = migrationPlanPayload();
    scrollToPlan();
    const earlier = await send<ContinuationResult>('continuation', request);
    const plan = await planFrom(request, earlier);
    if (revision === migration.scopeRevision) await takePlan(plan, earlier);
    else {
      migration.abandonedPlans.add(plan.public_id);
      toast('Selection changed while the plan was building. Build a fresh plan for the current selection.');
    }
  } catch (error) {
    toastFailure(error);
    if (revision === migration.scopeRevision) drawArea(RESULT, emptyNote((error as Error).message));
  } finally {
    migration.buildPending = false;
    button.textContent = 'Build read-only plan';
    renderMigrationMappings();
  }
}

/** A migration of the same companies and outlets goes on instead of beginning anew. */
function planFrom(request: MigrationPlanRequest, earlier: ContinuationResult): Promise<MigrationRun> {
  if (!earlier.found) return send('plans', request, IN_BACKGROUND);
  const path = runPath(earlier.run_public_id!);
  return earlier.action === 'full_refresh'
    ? send(`${path}/resync`, { mode: 'full_refresh' }, IN_BACKGROUND)
    : read(path);
}

async function takePlan(plan: MigrationRun, { found, action }: ContinuationResult): Promise<void> {
  takeNewPlan(plan);
  scrollToPlan();
  if (plan.status === 'previewing') updateMigrationPolling();
  await refreshMigrationRuns(false, true);
  if (plan.status === 'previewing')
    toast('Read-only plan is building. Saved progress will update below; import has not started.');
  else if (found && action === 'full_refresh')
    toast('Previous local capture found. Preparing updates with the same companies, outlets and record IDs.');
  else if (found) toast('Previous migration loaded. Continue it using the existing run controls.');
  else toast('Read-only migration plan built.');
}

/** Shows a plan that was just made; nobody has looked for evidence yet. */
export function takeNewPlan(plan: MigrationRun): void {
  const { migration } = state;
  migration.evidenceAudits = [];
  migration.runs = [plan, ...migration.runs.filter(({ public_id }) => public_id !== plan.public_id)];
  renderMigrationPlan(plan);
  renderMigrationEvidence();
}

let opened = 0;

/** The run that was pressed last wins, unless the operator has gone on to a new plan. */
export async function openMigrationRun(id: string): Promise<void> {
  const opening = ++opened;
  const { scopeRevision } = state.migration;
  try {
    const run = await read<MigrationRun>(runPath(id));
    if (opening !== opened || scopeRevision !== state.migration.scopeRevision) return;
    if (state.migration.plan?.public_id !== id) state.migration.evidenceAudits = [];
    renderMigrationPlan(run);
    scrollToPlan();
    await loadMigrationEvidenceAudits();
  } catch (error) {
    if (opening === opened) toastFailure(error);
  }
}

export function scrollToPlan(): void {
  $('#migration-plan-panel')!.scrollIntoView({ behavior: 'smooth', block: 'start' });
}

/** A package was installed: its run is there to be reviewed. */
export async function reviewInstalledRun(event: Event): Promise<void> {
  const { public_id } = (event as CustomEvent<{ public_id: string }>).detail;
  try {
    state.migration.config = await read<MigrationConfig>('config');
    await refreshMigrationRuns(false, true);
    await openMigrationRun(public_id);
  } catch (error) {
    toastFailure(error);
  }
}
