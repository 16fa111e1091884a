import type { DataOf } from '../../shared/requests/module-request';
import { isRefusal } from '../../shared/requests/refusal';
import type { SentTo } from '../../shared/requests/service';
import type { MigrationPlanRequest, MigrationRun } from '../../shared/requests/service/migration/runs';
import { captureStatus } from './capture-status';
import { payload } from './source-payload';
import { drawPlan, drawPlanNote, isFailedPreview } from './source-plan-panel';
import { choiceOf, invalidate, untick } from './source-selection';
import { report, type SourceWidget, say, sayFailure, updateControls } from './source-widget';

export type CaptureAction = 'capture' | 'pause' | 'resume' | 'preview-retry';

const MOVING = ['queued', 'running', 'previewing'];
/** The rows are counted after the answer. */
const IN_BACKGROUND = { Prefer: 'respond-async' };

const runPath = (id: string) => `/runs/${encodeURIComponent(id)}`;

function showRun(widget: SourceWidget, run: MigrationRun): void {
  widget.plan = run;
  drawPlan(widget);
  updateControls(widget);
  report(widget);
}

/** Builds the plan of the choice, or takes up what an earlier one of the same has come to. */
export async function buildPlan(widget: SourceWidget): Promise<void> {
  if (widget.building || widget.plan?.status === 'previewing') return;
  let request: MigrationPlanRequest;
  try {
    request = payload(choiceOf(widget));
  } catch (error) {
    return sayFailure(widget, error);
  }
  invalidate(widget);
  const { revision } = widget;
  const isCurrent = () => revision === widget.revision;
  widget.building = true;
  updateControls(widget);
  drawPlanNote(widget, 'Counting and hashing the selected data. Large histories can take several minutes.', true);
  try {
    const [run, isReused] = await planFor(widget, request);
    if (!isCurrent()) return say(widget, 'Selection changed while the plan was building. Build a fresh plan.');
    // Somebody who has chosen another capture meanwhile is about to send that one.
    if (widget.selected)
      return say(widget, `The new plan ${run.public_id} is in the list of captures. Choose it there.`);
    widget.selected = run.public_id;
    showRun(widget, run);
    const next = isReused
      ? 'Existing source lineage loaded. Its saved work is retained.'
      : 'Plan ready. Review it, then preserve source data.';
    say(
      widget,
      run.status === 'previewing'
        ? 'Read-only plan is building. Saved progress will update below; source preservation has not started.'
        : next,
    );
  } catch (error) {
    if (!isCurrent()) return;
    if (widget.selected) return sayFailure(widget, error);
    drawPlanNote(widget, 'Plan preparation did not finish. Correct the reported problem and build again.');
    sayFailure(widget, error);
  } finally {
    widget.building = false;
    updateControls(widget);
  }
}

async function planFor(
  { request: send }: SourceWidget,
  request: MigrationPlanRequest,
): Promise<[run: MigrationRun, isReused: boolean]> {
  const body = JSON.stringify(request);
  const earlier = await send<DataOf<'POST /api/zorim/migrations/continuation'>>('/continuation', {
    method: 'POST',
    body,
  });
  if (!earlier.found || earlier.status === 'ready')
    return [
      await send<DataOf<'POST /api/zorim/migrations/plans'>>('/plans', {
        method: 'POST',
        body,
        headers: IN_BACKGROUND,
      }),
      false,
    ];
  const path = runPath(earlier.run_public_id!);
  if (earlier.action !== 'full_refresh') return [await send<DataOf<'GET /api/zorim/migrations/runs/{id}'>>(path), true];
  const refresh = {
    method: 'POST',
    body: JSON.stringify({ mode: 'full_refresh' } satisfies SentTo<'POST /api/zorim/migrations/runs/{id}/resync'>),
    headers: IN_BACKGROUND,
  } as const;
  return [await send<DataOf<'POST /api/zorim/migrations/runs/{id}/resync'>>(`${path}/resync`, refresh), true];
}

/** Shows a run, and reads it anew while it moves. The newest selection wins. */
export async function selectRun(widget: SourceWidget, id: string | null | undefined, force = false): Promise<void> {
  if (!id) {
    if (widget.building) return;
    Object.assign(widget, { selected: null, plan: null });
    drawPlan(widget);
    updateControls(widget);
    return report(widget);
  }
  const isOther = id !== widget.selected;
  widget.selected = id;
  if (isOther) {
    widget.actionError = null;
    drawPlan(widget);
  }
  if (widget.reading) return;
  const { plan } = widget;
  const isSettled = plan?.public_id === id && !MOVING.includes(plan.status ?? '');
  if (!force && !isOther && isSettled) return;
  widget.reading = true;
  try {
    const run = await widget.request<DataOf<'GET /api/zorim/migrations/runs/{id}'>>(runPath(id));
    if (widget.selected !== id) return;
    const replacement = isFailedPreview(run) && run.summary?.preview_retry?.run_public_id;
    if (replacement && replacement !== id) widget.selected = replacement;
    else showRun(widget, run);
  } catch (error) {
    const reason = (error as Error).message;
    const isShown = widget.plan?.public_id === id;
    const trouble = `Source status could not refresh: ${reason.replace(/\.$/, '')}.`;
    say(widget, isShown ? `${trouble} Saved progress remains visible.` : trouble, true);
    if (!isShown && widget.selected === id) drawPlanNote(widget, 'The chosen source capture could not be read yet.');
  } finally {
    widget.reading = false;
    if (widget.selected && widget.selected !== id) await selectRun(widget, widget.selected, true);
  }
}

export async function captureAction(widget: SourceWidget, action: CaptureAction): Promise<void> {
  const { plan } = widget;
  if (!plan || widget.starting || plan.public_id !== widget.selected) return;
  Object.assign(widget, { starting: true, actionError: null });
  drawPlan(widget);
  updateControls(widget);
  try {
    if (action === 'preview-retry') await retryPreview(widget, plan);
    else await commandRun(widget, plan, action);
  } catch (error) {
    if (widget.selected === plan.public_id) widget.actionError = (error as Error).message;
    sayFailure(widget, error);
  } finally {
    widget.starting = false;
    drawPlan(widget);
    updateControls(widget);
  }
}

async function retryPreview(widget: SourceWidget, failed: MigrationRun): Promise<void> {
  const { scope, run_mode = 'live_staging', public_id } = failed;
  const { enterprise_ids, shop_ids, include_lifetime, range_start, range_end, timezone, target_mappings } = scope ?? {};
  const window = { include_lifetime, range_start, range_end, timezone };
  const body = JSON.stringify({
    enterprise_ids,
    shop_ids,
    ...window,
    target_mappings,
    run_mode,
  } as SentTo<'POST /api/zorim/migrations/plans'>);
  const run = await widget.request<DataOf<'POST /api/zorim/migrations/plans'>>('/plans', {
    method: 'POST',
    body,
    headers: IN_BACKGROUND,
  });
  if (widget.selected === public_id) {
    widget.selected = run.public_id;
    showRun(widget, run);
  }
  say(widget, 'Fresh read-only preview requested. Source preservation has not started.');
}

async function commandRun(
  widget: SourceWidget,
  plan: MigrationRun,
  action: 'capture' | 'pause' | 'resume',
): Promise<void> {
  const { public_id, plan_hash, status } = plan;
  const body = JSON.stringify(action === 'capture' ? { plan_hash } : {});
  await widget.request(`${runPath(public_id)}/${action}`, { method: 'POST', body }).catch(async error => {
    if (isRefusal(error)) throw error;
    // Without an answer, only the run tells whether it was done.
    const run = await widget
      .request<DataOf<'GET /api/zorim/migrations/runs/{id}'>>(runPath(public_id))
      .catch(() => null);
    if (!run || run.status === status) throw error;
  });
  if (action === 'capture') untick(widget, plan);
  say(
    widget,
    action === 'pause'
      ? 'Source capture paused at its saved checkpoint.'
      : 'Source capture queued. Keep this PC and its VPN connected.',
  );
  // Somebody who has gone on to another run stays there.
  if (widget.selected !== public_id) return;
  await selectRun(widget, public_id, true);
  if (widget.plan?.public_id === public_id && captureStatus(widget.plan).complete)
    say(widget, 'Source data preserved. Ready to send to production.');
}
