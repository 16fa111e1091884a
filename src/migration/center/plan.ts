/*
 * Builds a plan from the operator's choice, opens existing runs, and sees to it that a late answer
 * doesn't take the panel from something newer. All of it works on state.migration: scopeRevision
 * tells whether the choice has changed, openings whether a run was opened, and opening which run
 * is being read. These are noted before a request and compared after it. A build first asks
 * whether an earlier migration can be continued, then makes, resyncs or reads a run, puts it in
 * the list and shows it if the panel is still free for it.
 */
import { $ } from '../../consoles/shell/markup';
import { state } from '../../consoles/shell/state';
import { toast, toastFailure } from '../../consoles/shell/toast';
import type { DataOf } from '../../shared/requests/module-request';
import type { SentTo } from '../../shared/requests/service';
import type {
  ContinuationResult,
  MigrationPlanRequest,
  MigrationRun,
} from '../../shared/requests/service/migration/runs';
import { drawArea, emptyNote, loadingNote, tell } from './areas';
import { loadMigrationEvidenceAudits, renderMigrationEvidence, updateMigrationEvidenceControls } from './evidence';
import { historyOptions, renewRangeEnd } from './history-options';
import type { MigrationState } from './migration-state';
import { markCurrentRun, renderMigrationPlan } from './plan-view';
import { IN_BACKGROUND, read, runPath, send } from './requests';
import { refreshMigrationRuns, updateMigrationPolling } from './runs';
import { renderMigrationMappings } from './scope';
import { mappingRows, shopsOfChosen, targetMappings } from './scope-rules';
import { updateMigrationCommitControls } from './start';

/**
 * The same area that renderMigrationPlan fills, so a note drawn here replaces the shown plan, and
 * the other way round.
 */
const RESULT = 'migration-plan-result';

/** Whatever a plan was built from has changed: nobody may start it by mistake. */
export function invalidateMigrationPlan(): void {
  const { migration } = state;
  // A build on its way compares this number when its answer arrives, and sets its plan aside if it
  // has risen.
  migration.scopeRevision++;
  // Has to come before showNoPlan, which clears the plan and with it the id to remember.
  if (migration.plan?.status === 'previewing') migration.abandonedPlans.add(migration.plan.public_id);
  showNoPlan(
    'Build a fresh plan',
    'Build a fresh plan for the companies, outlets and transfer options currently selected.',
  );
}

/**
 * The state is cleared before anything is drawn, because the updates below work from it. Clearing
 * the opening also makes a run that is still being read drop its answer.
 */
export function showNoPlan(status: string, text: string): void {
  const { migration } = state;
  migration.plan = null;
  migration.opening = null;
  migration.evidenceAudits = [];
  tell('migration-plan-status', status);
  drawArea(RESULT, emptyNote(text));
  renderMigrationEvidence();
  updateMigrationCommitControls();
  updateMigrationEvidenceControls();
  markCurrentRun();
}

/** Fails with a sentence for the operator. */
function migrationPlanPayload(choice: MigrationState = state.migration): MigrationPlanRequest {
  const { selectedEnterprises, selectedShops } = choice;
  if (!selectedEnterprises.size || !selectedShops.size) throw new Error('Choose a company and at least one outlet.');
  // The selection holds ids as strings, so those of the records are converted before they are
  // compared.
  const shops = shopsOfChosen(choice).filter(({ id }) => selectedShops.has(String(id)));
  // Fewer matches than selected ids means that some id belongs to none of the chosen companies:
  // three selected and two found is refused.
  if (shops.length < selectedShops.size)
    throw new Error('An outlet is outside the selected companies. Select the outlets again.');
  // The distinct companies that the chosen outlets belong to. If companies 1 and 2 are chosen but
  // both outlets belong to 1, this holds one entry against two, and the plan is refused.
  const served = new Set(shops.map(({ enterprise_id }) => String(enterprise_id)));
  if (served.size < selectedEnterprises.size) throw new Error('Choose at least one outlet for each selected company.');
  const target_mappings = targetMappings(choice, mappingRows(choice));
  return {
    enterprise_ids: [...selectedEnterprises],
    shop_ids: [...selectedShops],
    ...historyOptions(),
    target_mappings,
  };
}

const BUILDING =
  'Building exact read-only counts and ordered redacted row digests in one consistent snapshot. Large histories can take several minutes…';

export async function buildMigrationPlan(): Promise<void> {
  const { migration } = state;
  if (migration.buildPending || migration.plan?.status === 'previewing') return;
  invalidateMigrationPlan();
  // Noted after the invalidation, which raises the revision itself: if it goes from 4 to 5, 5 is
  // kept. Noted earlier, it would never match again and every plan would be dropped.
  const { scopeRevision: revision, openings } = migration;
  migration.buildPending = true;
  const button = $<HTMLButtonElement>('#migration-build-plan')!;
  button.disabled = true;
  button.textContent = 'Hashing every source row…';
  drawArea(RESULT, loadingNote(BUILDING));
  try {
    // Has to come before the payload, which takes in the history options.
    renewRangeEnd();
    // A choice that can't be planned throws here, before anything is sent; the catch below shows
    // its sentence in the toast and in the panel.
    const request = migrationPlanPayload();
    scrollToPlan();
    const earlier = await send<DataOf<'POST /api/zorim/migrations/continuation'>>('continuation', request);
    const plan = await planFrom(request, earlier);
    if (revision === migration.scopeRevision) await takePlan(plan, earlier, openings);
    else {
      // The service has made the plan all the same, so its id is remembered as abandoned.
      migration.abandonedPlans.add(plan.public_id);
      toast('Selection changed while the plan was building. Build a fresh plan for the current selection.');
    }
  } catch (error) {
    toastFailure(error);
    // The panel gets the error only if it still belongs to this build: neither the choice has
    // changed nor a run been opened. The toast comes either way.
    if (revision === migration.scopeRevision && openings === migration.openings)
      drawArea(RESULT, emptyNote((error as Error).message));
  } finally {
    // Cleared on every way out, and before the mappings are drawn, so that they see the build as
    // over.
    migration.buildPending = false;
    button.textContent = 'Build read-only plan';
    renderMigrationMappings();
  }
}

/** A migration of the same companies and outlets goes on instead of beginning anew. */
function planFrom(request: MigrationPlanRequest, earlier: ContinuationResult): Promise<MigrationRun> {
  if (!earlier.found) return send<DataOf<'POST /api/zorim/migrations/plans'>>('plans', request, IN_BACKGROUND);
  // The id is relied on only because the answer said that a run was found.
  const path = runPath(earlier.run_public_id!);
  // Only a full refresh makes the service prepare new work; for any other action the earlier run
  // is just read.
  return earlier.action === 'full_refresh'
    ? send<DataOf<'POST /api/zorim/migrations/runs/{id}/resync'>>(
        `${path}/resync`,
        { mode: 'full_refresh' } satisfies SentTo<'POST /api/zorim/migrations/runs/{id}/resync'>,
        IN_BACKGROUND,
      )
    : read<DataOf<'GET /api/zorim/migrations/runs/{id}'>>(path);
}

async function takePlan(plan: MigrationRun, { found, action }: ContinuationResult, openings: number): Promise<void> {
  // Shown and listed before the list is read again, so the operator doesn't wait for that second
  // request.
  const isShown = takeNewPlan(plan, openings);
  if (plan.status === 'previewing') updateMigrationPolling();
  await refreshMigrationRuns(false, true);
  // The order of these cases matters: a plan that didn't get the panel is announced as listed, and
  // a full refresh that is still previewing gets the text about building.
  if (!isShown) toast(inList(plan));
  else if (plan.status === 'previewing')
    toast('Read-only plan is building. Saved progress will update below; import has not started.');
  else if (found && action === 'full_refresh')
    toast('Previous local capture found. Preparing updates with the same companies, outlets and record IDs.');
  else if (found) toast('Previous migration loaded. Continue it using the existing run controls.');
  else toast('Read-only migration plan built.');
}

/** Shows a plan that was just made, unless the operator has opened a run since it was asked for. */
export function takeNewPlan(plan: MigrationRun, openings: number): boolean {
  const { migration } = state;
  // An older entry with the same id is replaced, not doubled. This happens even if the panel is
  // taken, so the plan can be found in the list.
  migration.runs = [plan, ...migration.runs.filter(({ public_id }) => public_id !== plan.public_id)];
  // With openings at 3 when the plan was asked for and 4 now, a run was opened in between and
  // keeps the panel.
  if (openings !== migration.openings) return false;
  renderMigrationPlan(plan);
  scrollToPlan();
  return true;
}

export const inList = ({ public_id }: MigrationRun) =>
  `The new plan ${public_id} is in the list of runs. Open it there.`;

/** The run that was pressed last wins, unless the operator has gone on to a new plan. Until it is read, it takes the panel. */
export async function openMigrationRun(id: string): Promise<void> {
  const { migration } = state;
  // Each press makes its own object, and the checks below compare identity, so two presses on the
  // same run are still told apart.
  const opening = { id };
  migration.opening = opening;
  // From here on, a plan that was asked for earlier goes only to the list.
  migration.openings++;
  tell('migration-plan-status', 'READING');
  drawArea(RESULT, loadingNote(`Reading ${id}…`));
  updateMigrationCommitControls();
  updateMigrationEvidenceControls();
  markCurrentRun();
  scrollToPlan();
  // The first sign of the operator's hand aborts this, which records the move and also removes all
  // four listeners.
  const moved = new AbortController();
  for (const sign of ['wheel', 'touchmove', 'keydown', 'pointerdown'])
    addEventListener(sign, () => moved.abort(), { signal: moved.signal, passive: true });
  try {
    const run = await read<DataOf<'GET /api/zorim/migrations/runs/{id}'>>(runPath(id));
    // Another run was pressed, or the panel was cleared, while this one was read.
    if (migration.opening !== opening) return;
    // Has to be cleared first: renderMigrationPlan stores the run but draws nothing while an
    // opening is set.
    migration.opening = null;
    migration.pollStatus = { runId: id, lastSuccess: Date.now(), pending: false, error: null };
    renderMigrationPlan(run);
    // Until now, the page may have been too short for it.
    if (!moved.signal.aborted) scrollToPlan();
    // Comes after the check above, which would otherwise take it for a move by the operator. The
    // listeners are gone before the audits load.
    moved.abort();
    await loadMigrationEvidenceAudits();
  } catch (error) {
    // Also true once the run has been shown, since the opening is null by then: an error from the
    // audits ends here and the run stays on screen.
    if (migration.opening !== opening) return;
    migration.opening = null;
    showRunBefore();
    toastFailure(error);
  } finally {
    moved.abort();
  }
}

/**
 * Opening a run leaves the earlier plan in the state, so after a failed read it can be drawn again
 * without a request.
 */
function showRunBefore(): void {
  const { plan, buildPending } = state.migration;
  if (plan) renderMigrationPlan(plan);
  else showNoPlan('No plan', 'Build a plan, or open a run from the list above.');
  // Replaces the note that showNoPlan has just drawn, because a build is still on its way.
  if (!plan && buildPending) drawArea(RESULT, loadingNote(BUILDING));
}

export function scrollToPlan(): void {
  $('#migration-plan-panel')!.scrollIntoView({ behavior: 'smooth', block: 'start' });
}

/** The operator has a run, or a choice for a new one, in hand. */
function isAtWork({ plan, opening, buildPending, selectedEnterprises }: MigrationState): boolean {
  // Chosen companies are enough to count as work, even before a plan is built.
  return !!plan || !!opening || buildPending || selectedEnterprises.size > 0;
}

/** A package was installed: its run is there to be reviewed. Unasked, it takes nobody's panel, and the event is refused. */
export async function reviewInstalledRun(event: Event): Promise<void> {
  const { public_id, isAsked } = (event as CustomEvent<{ public_id: string; isAsked?: boolean }>).detail;
  const { migration } = state;
  // Both are noted before the first await, so that anything the operator does during the requests
  // can be noticed.
  const { openings, scopeRevision } = migration;
  const isLeft = !isAsked && isAtWork(migration);
  // Has to happen before the first await: whoever dispatched the event can read the refusal only
  // once the handler has returned, which it does at that point.
  if (isLeft) event.preventDefault();
  try {
    migration.config = await read<DataOf<'GET /api/zorim/migrations/config'>>('config');
    await refreshMigrationRuns(false, true);
    // The configuration and the list are refreshed in any case; only the opening is given up if a
    // run was opened or the choice changed meanwhile.
    const isFirst = openings === migration.openings && scopeRevision === migration.scopeRevision;
    if (!isLeft && isFirst) await openMigrationRun(public_id);
  } catch (error) {
    toastFailure(error);
  }
}
