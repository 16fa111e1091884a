/*
 * Draws a card for each listed run, from which its outlets can be opened while history is still
 * loading, and carries out the operator's choices. renderOperational keeps the last list, so a
 * call without one redraws it with the present pending actions and chosen administrators. A change
 * in a select goes into the administrators map, which both the cards and the opening request read.
 * bindOperationalImports has to run before the first render, because it creates the steady list
 * that every render goes through.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import { redraw } from '../../shared/page/redraw';
import { type SteadyList, steadyList } from '../../shared/page/steady-list';
import { moduleRequest } from '../../shared/requests/module-request';
import type { SentTo } from '../../shared/requests/service';
import type { OperationalImport, OperationalUser } from '../../shared/requests/service/migration/direct';
import { number, stamp } from './format';
import { meter } from './job-progress';
import { element, message, once, state } from './view-state';

/** Straight to the run, and as long as it takes. */
const requestRun = moduleRequest('/api/zorim/migrations/runs', 'Unable to prepare the outlets.');

let imports: OperationalImport[] = [];
let steady: SteadyList;
/** Who was chosen, by run and company. */
const administrators = new Map<string, string>();

/**
 * The change listener writes the same form of key, so the two must stay alike. An empty string
 * means that nobody is chosen, and equals the value of the select's first option.
 */
const chosenFor = (run: string, company: number) => administrators.get(`${run}/${company}`) ?? '';

export function renderOperational(listed = imports): void {
  imports = listed;
  steady.change(() => {
    const cards = html`<div class="mig2-cards" data-items="imports">${raw(imports.map(operationalCard))}</div>`;
    // An empty list clears the host instead of leaving an empty card container in it.
    redraw(element('operational-imports'), imports.length ? cards : html``);
  });
}

function operationalCard(run: OperationalImport): Markup {
  const { public_id, status, companies, stores = [], blockers = [] } = run;
  const names = (places: { name: string }[]) => places.map(({ name }) => name).join(', ');
  // Dropping empty names keeps the separator out when a run lists no stores: two companies alone
  // give "A, B".
  const places = [names(companies), names(stores)].filter(Boolean).join(' · ');
  const content =
    status === 'open'
      ? openMarkup(run)
      : status === 'blocked'
        ? html`<p class="mig2-error">${blockers.map(blocker => blocker.message).join(' ')}</p>`
        : readyMarkup(run);
  // Any status not named here offers the open button, an unfamiliar one included.
  const mayOpen = !['open', 'blocked', 'preparing'].includes(status);
  // The pending key has to equal the one given to once. openWhileImporting uses the run's ID plus
  // "/open", so that button is disabled for as long as that key is pending.
  const button = (action: string, look: string, label: string) =>
    html`<button class="button ${look}" type="button" data-key="${action}" data-import="${public_id}" data-import-action="${action}"${raw(
      state.pending.has(`${public_id}/${action}`) && html` disabled`,
    )}>${label}</button>`;
  return html`<article class="card mig2-panel" data-key="${public_id}">
    <header><h3>${status === 'open' ? 'Open for new Kuvo sales' : 'Open while importing'}</h3><small>${public_id}</small><p>${places}</p></header>
    ${raw(content)}
    <div class="button-row" data-items="actions of ${public_id}">${raw([
      mayOpen && button('open', 'primary', 'Open while importing'),
      status !== 'open' && button('go-live', '', 'Go live with incomplete migration…'),
    ])}</div>
    <small>Opening for business does not certify a complete migration. Source records and audit findings remain available.</small>
  </article>`;
}

function openMarkup({ incomplete_launch, run_status }: OperationalImport): Markup {
  // A halt is told only for an incomplete launch; otherwise even a paused or failed run gets the
  // ordinary sentence.
  const isHalted = !!incomplete_launch && ['paused', 'failed'].includes(run_status);
  const history = isHalted
    ? `The history import is ${run_status}. Use Resume / retry on the existing migration to continue from saved checkpoints.`
    : 'Captured history continues from saved checkpoints.';
  return html`<p>New orders can be taken now. ${history} Reports are incomplete until that history finishes; imported orders stay read-only while loading.</p>
    <p><a href="/zorim#passwords" target="_blank" rel="noopener">User passwords · generate or reset temporary passwords</a></p>
    <p>Users must replace the temporary password after login. Set their POS PIN in Back Office → Employees before using POS.</p>`;
}

function readyMarkup(run: OperationalImport): Markup {
  // A run without progress yields two undefined counts, which number and meter are handed as they
  // are.
  const { completed_tables, total_tables } = run.progress ?? {};
  const note = `${number(completed_tables)} / ${number(total_tables)} tables ready`;
  return html`<p>Prepare menus, ingredients, balances, taxes, staff, access and printers first, then open these outlets automatically between saved chunks. Continue entering new sales in Kuvo after handover. This does not include DodaVIV changes after the captured cutoff: ${stamp(run.source_cutoff_time)}.</p>
    ${raw(meter('Operational prerequisites', completed_tables, total_tables, note))}
    <div class="mig2-choices">${raw(run.companies.map(company => administratorChoice(run, company)))}</div>
    ${raw(run.status === 'preparing' && preparingLine(run))}`;
}

function administratorChoice(run: OperationalImport, { id, name }: OperationalImport['companies'][number]): Markup {
  const { public_id, users, status } = run;
  // Read from the map at each drawing, so that a redraw doesn't lose what the operator picked.
  const chosen = chosenFor(public_id, id);
  // The comparison is strict, so company_id and the company's id must be of the same type for a
  // user to be listed.
  const people = users.filter(({ company_id }) => company_id === id).map(user => userOption(user, chosen));
  return html`<label class="labelled-field"><span>Administrator · ${name}</span><span class="field"><select
    data-administrator="${public_id}" data-company="${id}"${raw(status === 'preparing' && html` disabled`)}><option value="">Choose a migrated user</option>${raw(people)}</select></span></label>`;
}

function userOption(user: OperationalUser, chosen: string): Markup {
  // Only an explicit false bars a user; a missing flag leaves the option open.
  const mayChoose = user.can_issue_password !== false;
  // An empty string is passed over like a missing value, so a blank login gives way to the phone,
  // then to the email.
  const login = user.login_identifier || user.phone || user.email;
  // The choice is kept as the select's text, hence the comparison as strings: user 17 matches
  // "17".
  return html`<option value="${user.id}"${raw([
    !mayChoose && html` disabled`,
    String(user.id) === chosen && html` selected`,
  ])}>${user.name} · ${login}${!mayChoose && ' · login needs review'}</option>`;
}

function preparingLine({ run_status, run_error }: OperationalImport): Markup {
  // Every status other than failed and paused ends in the last text, a missing one included.
  if (run_status === 'failed')
    return html`<p class="mig2-error">Opening stopped: ${run_error?.code || 'migration failed'}. After the fix is deployed, resume the existing migration job. Completed tables are retained; this outlet has not opened yet.</p>`;
  return run_status === 'paused'
    ? html`<p>Migration is paused. Resume the existing job to finish opening the outlets.</p>`
    : html`<p>Preparing operational data. The outlets will open automatically when those checks finish. History resumes afterward.</p>`;
}

function openWhileImporting(id: string, reload: () => void): Promise<void> {
  return once(`${id}/open`, renderOperational, async () => {
    const { companies } = imports.find(({ public_id }) => public_id === id)!;
    // Number turns an unset choice, "", into 0, which the check below refuses along with NaN; "17"
    // becomes 17.
    const chosen = companies.map(company => ({
      company_id: Number(company.id),
      user_id: Number(chosenFor(id, company.id)),
    }));
    // One company without an administrator stops the whole request before anything is sent.
    if (chosen.some(({ user_id }) => !user_id)) throw new Error('Choose an administrator for each company.');
    // Encoding keeps the ID within one segment of the path, whatever characters it holds.
    await requestRun(`/${encodeURIComponent(id)}/parallel-open`, {
      administrators: chosen,
    } satisfies SentTo<'POST /api/zorim/migrations/runs/{id}/parallel-open'>);
    message('Operational preparation requested. When it opens, use User passwords to enable the selected accounts.');
    // Reached only when the request succeeded; a refusal or a failure skips both the message and
    // the reload.
    reload();
  });
}

export function bindOperationalImports(reload: () => void): void {
  const host = element('operational-imports');
  steady = steadyList(host, '[data-import]');
  // Listening on the host keeps working when a redraw replaces the selects inside it.
  host.addEventListener('change', event => {
    const { value, dataset } = event.target as HTMLSelectElement;
    administrators.set(`${dataset['administrator']}/${dataset['company']}`, value);
  });
  host.addEventListener('click', event => {
    // A click on something inside a button still finds the button. Only the buttons carry
    // data-import, so clicks elsewhere on a card find nothing.
    const button = (event.target as Element).closest<HTMLElement>('[data-import]');
    if (!button || !steady.takes(button)) return;
    const public_id = button.dataset['import']!;
    // Going live sends no request from here: the run's ID is announced in an event on the
    // document.
    if (button.dataset['importAction'] === 'open') openWhileImporting(public_id, reload);
    else document.dispatchEvent(new CustomEvent('nalvo-migration-go-live', { detail: { public_id } }));
  });
}
