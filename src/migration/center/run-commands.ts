/*
 * Carries out the commands an operator gives for a run: pause, resume, cancel, cleaning its
 * staging rows and building a resync plan. Each goes through once, which marks the command as
 * pending in the shared migration state, draws the table so that the button shows it, and turns
 * errors into toasts. After a command has gone through, the list of runs is read again by force,
 * so that the table shows what the service made of it. Plans and replies that arrive late are
 * checked against the state of that moment before they take over the view.
 */
import { state } from '../../consoles/shell/state';
import { toast, toastFailure } from '../../consoles/shell/toast';
import type { DataOf } from '../../shared/requests/module-request';
import type { SentTo } from '../../shared/requests/service';
import type { CodedMessage } from '../../shared/requests/service/migration/runs';
import { closeMigrationActivation } from './activation';
import { inList, showNoPlan, takeNewPlan } from './plan';
import { renderMigrationPlan } from './plan-view';
import { IN_BACKGROUND, isUnanswered, read, runPath, send } from './requests';
import { refreshMigrationRuns, updateMigrationPolling } from './runs';
import { renderMigrationRuns } from './runs-table';

/** One command of a kind for a run at a time; commands for other runs go their own way. */
async function once(id: string, command: string, work: () => Promise<void>): Promise<void> {
  // The key is added before the first await, so a second press finds it and returns at once. A
  // failure ends here as a toast: callers can't tell from the promise whether the work succeeded.
  const { actionsPending } = state.migration;
  const key = `${id}/${command}`;
  if (actionsPending.has(key)) return;
  actionsPending.add(key);
  renderMigrationRuns();
  try {
    await work();
  } catch (error) {
    toastFailure(error);
    // It may have been done all the same: then the list has what came of it, and offers it no more.
    if (isUnanswered(error)) await refreshMigrationRuns(false, true);
  } finally {
    // Removed on success and failure alike; otherwise the button would stay disabled and the
    // command locked until the page is loaded again.
    actionsPending.delete(key);
    renderMigrationRuns();
  }
}

export async function migrationRunAction(id: string, action: 'pause' | 'resume' | 'cancel'): Promise<void> {
  // Turns true when the work begins, not when the service replies. It stays false only if once
  // turned the call away because the same command was pending, and then the refresh below is left
  // out.
  let isAnswered = false;
  await once(id, action, async () => {
    isAnswered = true;
    toast(
      action === 'resume'
        ? 'Checking saved data before resuming. This can take a few minutes…'
        : `Sending migration ${action} request…`,
    );
    try {
      await send(`${runPath(id)}/${action}`);
      toast(`Migration ${action} request recorded.`);
    } catch (error) {
      // Just this one refusal is looked into; every other error goes on to once, which shows it.
      if ((error as CodedMessage).code !== 'DODAVIV_RESUME_INVALID') throw error;
      await explainRefusedResume(id, error as Error);
    }
  });
  if (isAnswered) await refreshMigrationRuns(false, true);
}

/** Perhaps it goes on already: somebody else resumed it, or the first reply was lost. */
async function explainRefusedResume(id: string, refusal: Error): Promise<void> {
  const { migration } = state;
  const run = await read<DataOf<'GET /api/zorim/migrations/runs/{id}'>>(runPath(id));
  // The fresh run goes into the list, and into the plan if it is the one shown, before the refusal
  // is judged, so the view is up to date either way.
  migration.runs = migration.runs.map(listed => (listed.public_id === id ? run : listed));
  if (migration.plan?.public_id === id) renderMigrationPlan(run);
  updateMigrationPolling();
  // The refusal stands unless the run is moving already. Thrown from here it reaches the catch in
  // once and is shown there.
  if (run.status !== 'running' && run.status !== 'queued') throw refusal;
  toast(`Migration is already ${run.status}. Progress will continue updating.`);
}

export function resetMigrationRun(id: string): Promise<void> {
  return once(id, 'reset', async () => {
    const { eligible, blockers, confirmation_phrase } = await read<DataOf<'GET /api/zorim/migrations/runs/{id}/reset'>>(
      `${runPath(id)}/reset`,
    );
    // The service decides whether the run can be cleaned; only its first blocker is shown, and
    // nothing has been sent so far.
    if (!eligible) return toast(blockers?.[0]?.message || 'This run cannot be cleaned automatically.', 'error');
    const confirmation = prompt(
      `This removes only staging rows proven to belong to this run. Type ${confirmation_phrase} to continue.`,
      '',
    );
    // Null means that the prompt was dismissed. Any other answer is sent as typed, since the
    // phrase isn't compared here.
    if (confirmation === null) return;
    await send(`${runPath(id)}/reset`, {
      confirmation,
    } satisfies SentTo<'POST /api/zorim/migrations/runs/{id}/reset'>);
    // Read after the awaits, because the operator may have moved to another plan meanwhile. While
    // something is being opened, only the reference to the plan is dropped and no "No plan"
    // message is drawn over it.
    const { plan, opening, activation } = state.migration;
    if (plan?.public_id === id && opening) state.migration.plan = null;
    else if (plan?.public_id === id)
      showNoPlan('No plan', 'The staging run was cleaned. Build a fresh read-only plan before retrying.');
    if (activation?.id === id) closeMigrationActivation();
    toast('Verified staging rows cleaned. Build a new plan before retrying.');
    await refreshMigrationRuns(false, true);
  });
}

export function buildResyncPlan(parent: string, mode: 'full_refresh' | 'final_cutover'): Promise<void> {
  const isFinal = mode === 'final_cutover';
  return once(parent, mode, async () => {
    toast(isFinal ? 'Building the frozen final cutover plan…' : 'Scanning changes since the last completed cycle…');
    // Remembered before the long request, to notice afterwards whether the operator changed the
    // scope or opened something else.
    const { scopeRevision, openings } = state.migration;
    const plan = await send<DataOf<'POST /api/zorim/migrations/runs/{id}/resync'>>(
      `${runPath(parent)}/resync`,
      { mode } satisfies SentTo<'POST /api/zorim/migrations/runs/{id}/resync'>,
      // Scanning everything takes longer than a request may last.
      isFinal ? undefined : IN_BACKGROUND,
    );
    // With a changed scope takeNewPlan isn't even called: the plan is then only announced as being
    // in the list, and the current view stays.
    const isShown = scopeRevision === state.migration.scopeRevision && takeNewPlan(plan, openings);
    await refreshMigrationRuns(false, true);
    if (!isShown) return toast(inList(plan));
    toast(
      isFinal
        ? 'Final cutover plan built. Review and approve its exact hash before queueing.'
        : 'Resync plan built. Review its exact scope and queue it when ready.',
    );
  });
}
