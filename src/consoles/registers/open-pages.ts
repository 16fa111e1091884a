/*
 * Shows the POS page each session of a chosen company, or of one of its outlets, last reported,
 * and keeps the table current. The first mount builds the view and later ones renew it. The
 * company list fills the two selects, a change in either starts a read, and a timer repeats the
 * read quietly while the view is visible. These paths share a counter and an abort controller: a
 * new read stops the one before it, and only the newest may draw or speak.
 */
import { drawChoices } from '../../shared/page/draw-choices';
import { every } from '../../shared/page/every';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { type DataOf, moduleRequest } from '../../shared/requests/module-request';
import type { CompanyChoice } from '../../shared/requests/service/consoles/companies';
import type { ActivityReply, RegisterActivity } from '../../shared/requests/service/consoles/registers';
import { withinTime } from '../../shared/requests/time-limit';
import { jakartaTime } from '../../shared/time/jakarta-time';

type Host = HTMLElement & { _posActivity?: { refresh(): Promise<void> } };

const EVERY = 15_000;
/**
 * Shorter than EVERY, so that a read begun on one tick is over before the next.
 */
const PATIENCE = 12_000;
const request = moduleRequest('/api/zorim/pos-activity', 'Unable to refresh POS activity.');

/**
 * A state without an entry here is shown as 'Unknown' by rowMarkup.
 */
const STATES: Record<string, string> = {
  recent: 'Recent report',
  background: 'In background',
  stale: 'Not recently reported',
  unreported: 'Not reported',
  'login-expired': 'Login expired',
  'account-inactive': 'Account unavailable',
  'outside-pos': 'Outside POS',
};

/**
 * Jakarta time whatever zone the browser is in, which is why the texts around it say WIB.
 */
function moment(epoch: number): string {
  const { day, year, clock } = jakartaTime(epoch);
  return `${day} ${year}, ${clock}`;
}

/** What each register last showed; it says nothing of whether the device is still there. */
export function mount(host: Host): void {
  // Building again would attach a second set of listeners and another timer.
  if (host._posActivity) host._posActivity.refresh();
  else build(host);
}

function build(host: Host): void {
  draw(host, VIEW);
  const part = <Found extends HTMLElement = HTMLElement>(selector: string) => host.querySelector<Found>(selector)!;
  const company = part<HTMLSelectElement>('[name="company"]');
  const outlet = part<HTMLSelectElement>('[name="outlet"]');
  const table = part('[data-activity]');
  const tell = (message: string) => {
    part('[data-status]').textContent = message;
  };
  let companies: CompanyChoice[] = [];
  let revision = 0;
  let pending: AbortController | undefined;
  // The last reply for the present selection. Whether there is one tells a failed read if older
  // rows still stand in the table.
  let data: ActivityReply | undefined;

  // Needed whenever the selection changes: otherwise rows of the former company would stand under
  // the new one, and a failure would call them the previous report.
  const forget = () => {
    data = undefined;
    draw(table, html``);
  };
  // A quiet read leaves out only the progress message; its result or failure is still told.
  const refresh = async (isQuiet = false) => {
    // Raised before the abort, so that the stopped read finds itself outdated and ends without a
    // message.
    const mine = ++revision;
    pending?.abort();
    pending = undefined;
    // The first option has an empty value, which stands for no company. Any running read has
    // already been stopped above.
    if (!company.value) {
      forget();
      tell('Choose a company to view POS activity.');
      return;
    }
    const stop = new AbortController();
    pending = stop;
    if (!isQuiet) tell('Refreshing POS activity…');
    try {
      // Spreading an empty string adds no key: company 7 alone gives company_id=7, and with outlet
      // 3 it becomes company_id=7&store_id=3.
      const query = new URLSearchParams({ company_id: company.value, ...(outlet.value && { store_id: outlet.value }) });
      const read = (signal: AbortSignal) =>
        request<DataOf<'GET /api/zorim/pos-activity'>>(`?${query}`, undefined, { signal });
      const reply = await withinTime(PATIENCE, read, stop);
      // The selection may have changed during the wait, so an outdated reply must not replace the
      // table.
      if (mine !== revision) return;
      data = reply;
      draw(table, tableMarkup(reply.sessions));
      const { length } = reply.sessions;
      const more = reply.truncated ? ' · Filter by outlet to see more sessions.' : '';
      // One session reads "1 session", none reads "0 sessions".
      tell(`${length} session${length === 1 ? '' : 's'} · Updated ${moment(reply.observed_time)} WIB${more}`);
    } catch (error) {
      if (mine !== revision) return;
      // A read stopped by a newer one has returned on the line above, so an aborted signal here
      // means that the time ran out.
      const reason = stop.signal.aborted ? 'Refresh timed out. Try again.' : (error as Error).message;
      tell((data ? 'Showing the previous report. ' : '') + reason);
    } finally {
      // An outdated read must not clear the controller of its successor, or the timer would take
      // that one for finished and start another over it.
      if (mine === revision) pending = undefined;
    }
  };

  const options = (none: string, rows: { id: number; name: string }[]) =>
    html`<option value="">${none}</option>${raw(rows.map(({ id, name }) => html`<option value="${id}">${name}</option>`))}`;
  const showOutlets = () => {
    // The select holds text and the ids are numbers, so they are compared as text.
    const chosen = companies.find(({ id }) => String(id) === company.value);
    // With no company found the list shrinks to 'All outlets' and the select is disabled.
    drawChoices(outlet, options('All outlets', chosen?.outlets ?? []));
    outlet.disabled = !chosen;
  };
  let isReading = false;
  /** Companies come and go while the console stands open; the one chosen stays. */
  const readCompanies = async () => {
    // A second call during a read returns at once; the running one will fill both selects.
    if (isReading) return;
    isReading = true;
    try {
      companies = await request<DataOf<'GET /api/zorim/pos-activity/companies'>>('/companies');
      drawChoices(company, options('Choose a company', companies));
      showOutlets();
    } catch (error) {
      // Once a company is chosen the status line belongs to its activity, so a failed company list
      // stays silent.
      if (!company.value) tell((error as Error).message);
    } finally {
      isReading = false;
    }
  };
  company.addEventListener('change', () => {
    // The outlets come first because refresh reads the outlet's value along with the company's.
    showOutlets();
    forget();
    refresh();
  });
  outlet.addEventListener('change', () => {
    forget();
    refresh();
  });
  // Both reads start side by side; the caller waits for the activity only.
  const renew = () => {
    readCompanies();
    return refresh();
  };
  part('[data-refresh]').addEventListener('click', renew);
  host._posActivity = { refresh: renew };
  // It has no place on the page while another view or the sign-in screen shows.
  every(
    EVERY,
    () => (host.offsetParent ? table : null),
    () => {
      // refresh would abort a read under way, so a tick leaves it alone and lets it reach its
      // answer or its time limit.
      if (company.value && !pending) refresh(true);
    },
  );
  renew();
}

export function tableMarkup(sessions: readonly RegisterActivity[]): Markup {
  if (!sessions.length) return html`<div class="empty">No POS sessions found for this selection.</div>`;
  const heads = ['Account', 'Outlet', 'Last reported POS page', 'Report status', 'Last report · WIB'];
  return html`<table class="data-table register-table"><thead><tr>${raw(heads.map(head => html`<th>${head}</th>`))}</tr></thead>
    <tbody>${raw(sessions.map(rowMarkup))}</tbody></table>`;
}

/**
 * A session without a page still gets its row, with 'No page report yet', a waiting note and a
 * dash for the time.
 */
function rowMarkup({ name, login, client_kind, session_id, outlet_name, page, state }: RegisterActivity): Markup {
  const client = client_kind === 'app' ? 'POS app' : 'Browser';
  const atReport = page ? `At report: ${page.state_label}` : 'Waiting for the next report or app update.';
  return html`<tr><td><strong>${name}</strong><small>${login} · ${client} · #${session_id}</small></td>
    <td data-title="Outlet">${outlet_name || 'Not yet selected'}</td>
    <td data-title="Last reported POS page"><strong>${page?.label ?? 'No page report yet'}</strong><small>${atReport}</small></td>
    <td data-title="Report status"><span class="badge${state === 'recent' && ' good'}">${STATES[state] ?? 'Unknown'}</span></td>
    <td data-title="Last report · WIB">${page ? moment(page.reported_at) : '—'}</td></tr>`;
}

/**
 * Declared last yet ready in time, as build reads it only once mount is called. The names and data
 * attributes in it are what build looks its parts up by, so they have to change together.
 */
const VIEW = html`<header class="view-head"><div><span class="eyebrow">Zorim only</span><h1>POS activity</h1>
      <p class="quiet">See the last page reported by each signed-in POS account.</p></div>
    <button class="button" type="button" data-refresh>Refresh activity</button></header>
  <section class="card register-panel"><div class="view-head">
      <label class="field"><span>Company</span><select name="company"><option value="">Choose a company</option></select></label>
      <label class="field"><span>Outlet</span><select name="outlet" disabled><option value="">All outlets</option></select></label></div>
    <p class="quiet">Reports arrive every 10–60 seconds. Background, old and missing reports are labelled; a page report does not confirm the device is still online.</p>
    <p data-status role="status" aria-live="polite">Choose a company to view POS activity.</p>
    <div class="scroll" data-activity></div></section>`;
