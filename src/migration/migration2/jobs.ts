/*
 * Draws the list of transfer jobs and carries out the actions pressed on it. bindJobs has to run
 * before the first renderJobs, because it creates the steady list that each redraw goes through. A
 * click on a card, or a chosen failure report, leads to jobAction, which posts the action and then
 * asks for a reload so that the cards follow the service. The jobs drawn last stay in the shared
 * state, where a redraw without arguments and the resync lookup find them.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import { redraw } from '../../shared/page/redraw';
import { type SteadyList, steadyList } from '../../shared/page/steady-list';
import type { DataOf } from '../../shared/requests/module-request';
import type { SentTo } from '../../shared/requests/service';
import type { JobAction, JobEvent, TransferJob } from '../../shared/requests/service/migration/direct';
import { verificationFindings } from './findings';
import { stamp, words } from './format';
import { currentActivity, progressMeters } from './job-progress';
import { receiverDetails } from './receiver-details';
import { api } from './request';
import { element, message, once, state } from './view-state';

/**
 * The m flag lets this line follow others, but it must start its own line and carry a lower-case
 * id of 36 hex digits or hyphens.
 */
const RETRY_LINE = /^KUVO-MIGRATION2-RETRY: ([0-9a-f-]{36})/m;
const RETRY_WITHIN = 4096;

let steady: SteadyList;

/** `jobs` are those of the last reading, unless a newer one brings others. */
export function renderJobs(jobs = state.jobs): void {
  // This is stored before drawing, so a later call without an argument, such as the one handed to
  // once, repeats the same list.
  state.jobs = jobs;
  const none = html`<p class="card empty">No Migration 2.0 transfers have been started on this installation.</p>`;
  steady.change(() => {
    const cards = html`<div class="mig2-cards" data-items="jobs">${raw(state.jobs.map(jobCard))}</div>`;
    redraw(element('jobs'), state.jobs.length ? cards : none);
  });
}

function jobCard(job: TransferJob): Markup {
  const { id, source_run_id, receiver, mode, status, next_retry_time, phase, updated, error, events } = job;
  const production = job.receiver_progress?.native;
  // A queued job with a retry time is waiting for its connection and is shown that way. Other
  // states are only made readable: completed_with_errors becomes "completed with errors".
  const standing = status === 'queued' && next_retry_time ? 'reconnecting' : words(status);
  const bad = (text: string) => html`<p class="mig2-error">${text}</p>`;
  return html`<article class="card mig2-panel" data-key="${id}">
    <header><h3>${mode === 'resync' && 'Resync · '}${source_run_id}</h3><p><b>${standing}</b> · ${words(phase) || 'queued'}</p>
      <small>Job ${id} · ${receiver} · updated ${stamp(updated)}</small></header>
    <div class="mig2-progress"><div class="mig2-meters">${raw(progressMeters(job, production))}<p>${currentActivity(job)}</p></div>
      ${raw(receiverDetails(job, production))}${raw(verificationFindings(id, production))}</div>
    ${raw([
      !!next_retry_time &&
        html`<p>Connection retry scheduled for ${stamp(next_retry_time)}. Saved chunks and imported rows are retained.</p>`,
      !!error && bad([error.code, error.message].filter(Boolean).join(' · ')),
      status === 'completed_with_errors' &&
        bad(
          'Processing finished with findings. Skipped records are retained for retry; this is not a fully verified native migration.',
        ),
    ])}
    <div class="button-row" data-items="actions of ${id}">${raw(actionsOf(job))}</div>
    <details data-section="log of ${id}"><summary>Detailed activity · ${events.length} recent entries</summary>
      <ol class="mig2-log" data-items="events of ${id}">${raw(events.map(eventLine))}</ol></details>
  </article>`;
}

function eventLine({ level, created, code, message: text, detail }: JobEvent): Markup {
  // Testing for undefined and null, not for truth, keeps a detail of 0 or false visible as JSON.
  const more = detail !== undefined && detail !== null && html`<small>${JSON.stringify(detail)}</small>`;
  return html`<li class="${level === 'error' && 'mig2-error'}">${stamp(created)} · ${code} ${text}${raw(more)}</li>`;
}

/**
 * One entry describes one button. label and isShown take the job because wording and visibility
 * depend on it; done is the message shown after the request has succeeded.
 */
interface Action {
  action: JobAction;
  label: (job: TransferJob) => string;
  hint?: string;
  isShown: (job: TransferJob) => boolean;
  done: string;
}

/**
 * Pause is offered exactly while this holds, and refresh only while it does not, so a card never
 * shows both.
 */
const isActive = ({ status }: TransferJob) => status === 'queued' || status === 'running';

const ACTIONS: Action[] = [
  { action: 'pause', label: () => 'Pause', isShown: isActive, done: 'Transfer paused at saved checkpoints.' },
  {
    action: 'refresh',
    label: () => 'Refresh production status',
    isShown: job => !isActive(job) && !!job.imported_run_id,
    done: 'Production status refreshed. No upload or translation was restarted.',
  },
  {
    action: 'resume',
    label: () => 'Resume / retry',
    // A job that completed with errors can offer resume here and resync below at the same time.
    isShown: ({ status }) => ['failed', 'paused', 'completed_with_errors'].includes(status),
    done: 'Retry queued from saved checkpoints.',
  },
  {
    action: 'resync',
    // isShown requires resync_outlet, and actionsOf applies that filter before it asks for a
    // label, so a name is read only from an outlet that exists.
    label: ({ resync_outlet }) => `Resync · ${resync_outlet?.name}`,
    hint: 'Local PC only: capture, upload and apply DodaVIV changes with conflict checks',
    isShown: ({ status, resync_outlet }) =>
      state.canResyncLocal && !!resync_outlet && ['completed', 'completed_with_errors'].includes(status),
    done: 'Outlet resync queued: keep the VPN connected. This PC captures DodaVIV and uploads automatically; production adds missing records and applies source changes with conflict checks.',
  },
];

function actionsOf(job: TransferJob): Markup[] {
  const { id, report_url, imported_run_id, receiver } = job;
  // The key looked up in state.pending must have the same form as the one jobAction gives to once;
  // otherwise a button would stay enabled while its request is under way.
  const buttons = ACTIONS.filter(({ isShown }) => isShown(job)).map(
    ({ action, label, hint }) =>
      html`<button class="button" type="button" data-key="${action}" data-job="${id}" data-job-action="${action}"${raw([
        !!hint && html` title="${hint}"`,
        state.pending.has(`${id}/${action}`) && html` disabled`,
      ])}>${label(job)}</button>`,
  );
  // This link is added only when there is an imported run and the receiver begins with http: or
  // https:, so no other scheme becomes its target.
  const production = html`<a class="button" data-key="production" href="${receiver}/zorim#migration" target="_blank" rel="noopener noreferrer">Open production migration</a>`;
  return [
    ...buttons,
    html`<a class="button" data-key="report" href="${report_url}" download>Download local failure TXT</a>`,
    ...(imported_run_id && /^https?:/.test(receiver) ? [production] : []),
  ];
}

/** A fresh pairing code that stands in the form reaches the receiver with any of them. */
async function jobAction(id: string, action: JobAction, reload: () => void): Promise<void> {
  await once(`${id}/${action}`, renderJobs, async () => {
    const code = element<HTMLInputElement>('code');
    // For a resync, resyncOf may throw here, before anything is posted. For any other action this
    // is false, and spreading false into the body adds nothing.
    const resync = action === 'resync' && resyncOf(id);
    const body: SentTo<'POST /api/zorim/migration2/jobs/{id}/{action}'> = {
      ...(code.value && { pairing_code: code.value }),
      ...resync,
    };
    const path = `/jobs/${encodeURIComponent(id)}/${action}`;
    const reply = await api<DataOf<'POST /api/zorim/migration2/jobs/{id}/{action}'> | undefined>(path, {
      method: 'POST',
      body,
    });
    // reused_pending means that the service went on with a resync it already had, so the message
    // must not say that a new one was queued.
    const isOld = resync && reply?.reused_pending === true;
    message(
      isOld
        ? 'Continuing the existing outlet resync from saved checkpoints.'
        : ACTIONS.find(known => known.action === action)!.done,
    );
    // This comes after the awaited reply, so a failed resync leaves the code in the form for
    // another try. Other actions leave it there too.
    if (resync) code.value = '';
    reload();
  });
}

/**
 * Gives the extra body fields of a resync. It checks the conditions again at the time of the
 * press, because the state may have changed since the button was drawn.
 */
function resyncOf(id: string): object {
  const outlet = state.jobs.find(job => job.id === id)?.resync_outlet;
  if (!state.canResyncLocal || !outlet)
    throw new Error('Resync requires this outlet’s original capture on the local DodaVIV PC.');
  return { source_shop_id: outlet.source_shop_id, policy: 'upsert_conflicts' };
}

/** The job that a failure report belongs to; its line stands at the beginning. */
export async function jobOfReport(file: Blob): Promise<string | undefined> {
  // slice counts bytes, so at most the first 4096 are read however large the report is. A file
  // without the line gives undefined.
  return RETRY_LINE.exec(await file.slice(0, RETRY_WITHIN).text())?.[1];
}

export function bindJobs(reload: () => void): void {
  steady = steadyList(element('jobs'), '[data-job]');
  // One listener on the container serves every card, including those drawn later; closest finds
  // the button even when the click lands on something inside it.
  element('jobs').addEventListener('click', event => {
    const pressed = (event.target as Element).closest<HTMLElement>('[data-job]');
    const { job, jobAction: action } = pressed?.dataset ?? {};
    if (job && steady.takes(pressed!)) jobAction(job, action as JobAction, reload);
  });
  const picker = element<HTMLInputElement>('retry-file');
  picker.addEventListener('change', async () => {
    const file = picker.files?.[0];
    if (!file) return;
    try {
      const job = await jobOfReport(file);
      if (job) await jobAction(job, 'resume', reload);
      else message('Choose a Migration 2.0 failure TXT from the original giver PC.', true);
    } catch (error) {
      message((error as Error).message, true);
    } finally {
      // A file input fires change only when its selection differs, so clearing it lets the same
      // report be chosen again, also after an error.
      picker.value = '';
    }
  });
}
