/*
 * Takes a migration run live from a dialog. Opening it reads the run's readiness and shows
 * blockers, a form with optional administrators, or the progress of a job already under way.
 * Pressing the button posts the choice; a queued or running job is then polled until it is
 * activated, fails or is no longer watched here. Success refreshes the runs and, if the dialog is
 * still open, moves on to the user passwords. An `Opening` travels through these steps so that
 * late answers can be told from current ones.
 */
import { number } from '../../consoles/shell/format';
import { $, $$ } from '../../consoles/shell/markup';
import { api } from '../../consoles/shell/request';
import { state } from '../../consoles/shell/state';
import { toast, toastFailure } from '../../consoles/shell/toast';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { failureSentence } from '../../shared/requests/failure-sentence';
import type { DataOf } from '../../shared/requests/module-request';
import type { SentTo } from '../../shared/requests/service';
import type { Administrator, GoLiveReadiness, IncompleteLaunch } from '../../shared/requests/service/migration/launch';
import { loadingNote, tell } from './areas';
import { merchantsOf } from './plan-markup';
import { isUnanswered, read, runPath, send } from './requests';
import { openMigrationAccounts } from './run-accounts';
import { refreshMigrationRuns } from './runs';
import { bindSheet, sheetOf, showSheet } from './sheets';

const SHEET = 'migration-go-live';
/**
 * Milliseconds between the end of one readiness check and the start of the next, both in the
 * dialog and after it was closed.
 */
const CHECK_EVERY = 2500;
const MAY_ADMINISTER = ['staff', 'admin_store'];
const GO_LIVE = 'Go live now';
/**
 * The `>` matters: it takes the company sections that `readyMarkup` draws directly in the details,
 * but not sections nested in the container for an incomplete launch.
 */
const OWN_SECTIONS = '#migration-go-live-details > section';

/** One opening of the dialog: what belongs to an earlier one changes nothing any more. */
let migrationGoLiveView = 0;

interface Opening {
  id: string;
  view: number;
}

const isNewest = ({ view }: Opening) => view === migrationGoLiveView;
/**
 * A closed dialog leaves its opening newest but not current. If opening 3 is closed and 4 opened,
 * 3 fails both tests although the sheet is open again.
 */
const isCurrent = (opening: Opening) => isNewest(opening) && sheetOf(SHEET).open;

function show(markup: Markup): void {
  draw($('#migration-go-live-details')!, markup);
}

/** `trouble` tells of a press before, as long as another one is possible. */
export async function openMigrationGoLive(id: string, trouble?: string): Promise<void> {
  // The counter rises before the first `await`, so answers still due for an earlier opening are
  // outdated at once.
  const opening = { id, view: ++migrationGoLiveView };
  const run = state.migration.runs.find(({ public_id }) => public_id === id);
  tell('migration-go-live-title', ['Go live', (run && merchantsOf(run)) || id].join(' · '));
  show(loadingNote('Checking captured data and selected outlets…'));
  showSheet(SHEET);
  try {
    const readiness = await read<DataOf<'GET /api/zorim/migrations/runs/{id}/go-live'>>(`${runPath(id)}/go-live`);
    if (!isCurrent(opening)) return;
    // `await` keeps a failure while following inside this `try`, where the catch below can show
    // it.
    if (isUnderWay(readiness)) return await followMigrationGoLive(opening);
    const content = readiness.status === 'ready' ? readyMarkup(readiness) : blockedMarkup(readiness);
    show(html`${raw(trouble && html`<p class="note warn">${trouble}</p>`)}${raw(content)}`);
    // The blocked view has no such button, hence the `?.`. Both views hold the container that the
    // next line mounts into, so they have to be drawn first.
    $('#migration-go-live-now')?.addEventListener('click', () => goLive(opening));
    mountIncompleteLaunch(opening, readiness.incomplete_launch);
  } catch (error) {
    if (!isCurrent(opening)) return;
    // A request without an answer gets a retry button; other errors show just their message.
    if (isUnanswered(error)) showFailure(opening, error as Error);
    else show(html`<p class="note warn">${(error as Error).message}</p>`);
  }
}

function isUnderWay({ activation_job: job }: GoLiveReadiness): boolean {
  return job?.status === 'queued' || job?.status === 'running';
}

const INCOMPLETE_LAUNCH = html`<div id="migration-incomplete-launch"></div>`;

function blockedMarkup({ status, blockers = [] }: GoLiveReadiness): Markup {
  // The line break goes before every message except the first, so none trails at the end. An
  // activated run shows its own sentence instead of these lines.
  const lines = blockers.map(({ message }, place) => html`${raw(place > 0 && html`<br>`)}${message}`);
  const why = status === 'activated' ? html`This migration is already live.` : html`${raw(lines)}`;
  return html`<p>${raw(why)}</p>${raw(INCOMPLETE_LAUNCH)}`;
}

function readyMarkup(readiness: GoLiveReadiness): Markup {
  const { companies = [], stores = [], users = [], warnings = [] } = readiness;
  const sections = companies.map(({ id, name }) => {
    const outlets = stores.filter(({ company_id }) => company_id === id).map(store => store.name);
    // Offers only people of this very company with one of the listed roles; a user without a role
    // is left out.
    const people = users.filter(({ company_id, role = '' }) => company_id === id && MAY_ADMINISTER.includes(role));
    const options = people.map(user => html`<option value="${user.id}">${user.name} · ${user.email}</option>`);
    return html`<section><h3>${name}</h3><p>${outlets.join(', ')}</p>
      <label class="labelled-field"><span>Company administrator (optional)</span><span class="field"><select data-company="${id}"><option value="">Keep existing Nalvo roles</option>${raw(options)}</select></span></label></section>`;
  });
  const lines = warnings.map(({ table, code, message }) => html`<li><b>${table || code}</b> · ${message}</li>`);
  return html`<p>Enable these imported companies and outlets now. Native workflow gaps remain recorded as warnings. Users sign in with a temporary password from <b>User passwords</b> and must replace it.</p>
    ${raw(sections)}
    <details><summary>${number(warnings.length)} retained warnings</summary><ul class="findings">${raw(lines)}</ul></details>
    <p>Switch these outlets to Nalvo when going live. This action uses the captured data and does not stop DodaVIV or include changes made there afterward.</p>
    <button id="migration-go-live-now" class="button primary" type="button">${GO_LIVE}</button>
    ${raw(INCOMPLETE_LAUNCH)}`;
}

async function goLive(opening: Opening): Promise<void> {
  const button = $<HTMLButtonElement>('#migration-go-live-now')!;
  button.disabled = true;
  button.textContent = 'Checking data and enabling outlets…';
  // The form below, which opens an unfinished migration, has administrators of its own.
  const chosen = $$<HTMLSelectElement>(`${OWN_SECTIONS} select[data-company]`).filter(({ value }) => value);
  // Companies left on the empty option were filtered out above and aren't sent. Data attributes
  // and option values are texts, so "12" has to become the number 12 for the request.
  const administrators = chosen.map(
    ({ dataset, value }): Administrator => ({ company_id: Number(dataset['company']), user_id: Number(value) }),
  );
  try {
    const { status } = await send<DataOf<'POST /api/zorim/migrations/runs/{id}/go-live'>>(
      `${runPath(opening.id)}/go-live`,
      {
        administrators,
      } satisfies SentTo<'POST /api/zorim/migrations/runs/{id}/go-live'>,
    );
    // Any status other than queued or running counts as finished. Failures from following or
    // finishing also reach the catch below.
    if (status === 'queued' || status === 'running') await followMigrationGoLive(opening);
    else await finishMigrationGoLive(opening);
  } catch (error) {
    // Without an answer, the service may have received the request. The button therefore stays
    // disabled and the readiness is read again before another press is offered.
    if (isUnanswered(error)) return await showWhatBegan(opening, failureSentence(error));
    button.disabled = false;
    button.textContent = GO_LIVE;
    // An outdated opening ends silently. One that is newest but closed gets only the toast, as its
    // dialog can't show the failure.
    if (!isNewest(opening)) return;
    if (isCurrent(opening)) showFailure(opening, error as Error);
    toastFailure(error);
  }
}

async function showWhatBegan(opening: Opening, reason: string): Promise<void> {
  toast(`${reason} Going live may have begun all the same.`, 'error');
  // Reopening reads the real state: a job under way is followed, and otherwise the reason is shown
  // above the form or the blockers.
  if (isCurrent(opening)) await openMigrationGoLive(opening.id, reason);
  else await refreshWhenLive(opening.id);
}

async function followMigrationGoLive(opening: Opening): Promise<void> {
  // False means that the dialog was closed or opened anew, so the polling goes on without it, just
  // to refresh the list. A failed job throws instead.
  if (await waitForMigrationGoLive(opening)) await finishMigrationGoLive(opening);
  else await refreshWhenLive(opening.id);
}

/** Nobody waits in the dialog any more, but the list still offers what is for a merchant who isn't live. */
async function refreshWhenLive(id: string): Promise<void> {
  // Kept for comparison: once the session in state is another one, the polling stops and the list
  // isn't refreshed.
  const { session } = state;
  const isPending = async () => {
    const readiness = await read<DataOf<'GET /api/zorim/migrations/runs/{id}/go-live'>>(`${runPath(id)}/go-live`).catch(
      () => null,
    );
    // A failed read counts as pending, so a broken connection leads to another try. A job that
    // failed does end the waiting, and the list is refreshed then too.
    return !readiness || isUnderWay(readiness);
  };
  while (session === state.session && (await isPending())) await new Promise(done => setTimeout(done, CHECK_EVERY));
  if (session === state.session) await refreshMigrationRuns(false, true);
}

function showFailure({ id }: Opening, error: Error): void {
  show(html`<p class="note warn">${failureSentence(error)}</p>
    <button id="migration-go-live-retry" class="button primary" type="button">Review and retry</button>`);
  // Retrying sends no new go-live request. It opens the dialog afresh, which reads the readiness
  // and leaves the next press to the user.
  $('#migration-go-live-retry')!.addEventListener('click', () => {
    sheetOf(SHEET).close();
    openMigrationGoLive(id);
  });
}

/** A broken connection doesn't end the waiting. */
async function readAgain(opening: Opening): Promise<GoLiveReadiness> {
  try {
    return await read<DataOf<'GET /api/zorim/migrations/runs/{id}/go-live'>>(`${runPath(opening.id)}/go-live`);
  } catch (error) {
    // Only a missing answer in a dialog still open is passed over; an error that the service did
    // answer with ends the waiting.
    if (!isUnanswered(error) || !isCurrent(opening)) throw error;
    // Reports a running job so that the loop waits one more interval and asks again.
    return { activation_job: { status: 'running' } };
  }
}

/** True once the run is live; false when nobody waits here any more. The service goes on either way. */
async function waitForMigrationGoLive(opening: Opening): Promise<boolean> {
  if (!isCurrent(opening)) return false;
  show(
    loadingNote('Checking data and enabling outlets in the background. You can close this window and return later.'),
  );
  while (isCurrent(opening)) {
    const { status, activation_job: job } = await readAgain(opening);
    // The dialog may have closed during the read, so this comes before the answer is used.
    if (!isCurrent(opening)) return false;
    if (status === 'activated') return true;
    // This is tested after `activated`, so a live run counts as live whatever its job says. A job
    // without error details gives "Activation stopped. Retry Go live."
    if (job?.status === 'failed') {
      const { code = 'Activation stopped', message = 'Retry Go live.' } = job.error ?? {};
      throw new Error(`${code}. ${message}`);
    }
    // Covers a missing job or an unexpected status, which would otherwise be polled for as long as
    // the dialog stays open.
    if (!isUnderWay({ activation_job: job })) throw new Error('Activation is not running. Reopen Go live to retry.');
    await new Promise(done => setTimeout(done, CHECK_EVERY));
  }
  return false;
}

/** The passwords open at once: later, they would take the place of another run's, of which one may just have been made. */
async function finishMigrationGoLive(opening: Opening): Promise<void> {
  // Started but not awaited yet, so the passwords needn't wait for the list. With the dialog
  // closed, this refresh is all that happens.
  const refreshed = refreshMigrationRuns(false, true);
  if (isCurrent(opening)) {
    sheetOf(SHEET).close();
    const opened = openMigrationAccounts(opening.id);
    // Told before, it would lie behind them.
    toast('Imported companies and outlets are live. Generate user passwords to sign in.');
    await opened;
  }
  await refreshed;
}

function mountIncompleteLaunch(opening: Opening, data: IncompleteLaunch | null | undefined): void {
  // If the global isn't there, the `?.` skips the mount and the rest of the dialog works without
  // it. An unfinished launch opened through it ends in the same steps as the normal button.
  globalThis.KuvoIncompleteLaunch?.mount($('#migration-incomplete-launch'), {
    id: opening.id,
    data,
    api,
    readOffer: async () =>
      (await read<DataOf<'GET /api/zorim/migrations/runs/{id}/go-live'>>(`${runPath(opening.id)}/go-live`))
        .incomplete_launch,
    onOpened: () => finishMigrationGoLive(opening),
    onError: toastFailure,
  });
}

export function bindMigrationGoLive(): void {
  bindSheet(SHEET, () => show(html``), false);
  // Other code opens the dialog by dispatching this event on the document, with the run's id as
  // `detail.public_id`.
  document.addEventListener('nalvo-migration-go-live', event =>
    openMigrationGoLive((event as CustomEvent<{ public_id: string }>).detail.public_id),
  );
}
