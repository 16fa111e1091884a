/*
 * Fills the choice of company, outlet and period for a sales cleanup. The fields in the page hold
 * the choice itself; the module remembers only the times it last suggested, to tell them from
 * times somebody entered. A change of company redraws the outlets, and a change of either suggests
 * the times anew.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { companyName, companyStores } from './companies';
import { isIT, state } from './console-state';
import { $, localDateTimeInput } from './provider-helpers';

/** Which outlet's orders, and from when to when. */

interface Choice {
  value: number;
  label: string;
}

const choiceOf = (id: string) => $<HTMLSelectElement>(`#${id}`);
const timeOf = (id: string) => $<HTMLInputElement>(`#${id}`);

function optionsMarkup(none: string, choices: Choice[], chosen: number | undefined): Markup {
  const rows = choices.map(
    ({ value, label }) => html`<option value="${value}"${value === chosen && ' selected'}>${label}</option>`,
  );
  return html`<option value="">${none}</option>${raw(rows)}`;
}

/** After each load; what was chosen stays. */
export function renderCleanupScope(): void {
  if (!isIT()) return;
  // Read before the options are redrawn, as drawing replaces them. An empty choice becomes 0 and
  // so falls through to the defaults below.
  const [company, store] = ['cleanupCompany', 'cleanupStore'].map(id => Number(choiceOf(id).value));
  const selected = state.boot?.session.selected_store_id;
  const session = state.stores.find(({ id }) => id === selected) ?? state.stores[0];
  // What is chosen wins, then the company of the session's outlet, then the first company loaded.
  const chosen = company || session?.company_id || state.companies[0]?.id;
  const companies = state.companies.map(row => ({ value: row.id, label: `${companyName(row)} · ${row.public_id}` }));
  draw(choiceOf('cleanupCompany'), optionsMarkup('Choose company…', companies, chosen));
  // The session's outlet is offered only under its own company; otherwise no outlet is
  // preselected.
  renderCleanupStores(chosen, store || (session?.company_id === chosen ? session?.id : undefined));
  // What is counted already, or chosen, stays.
  if (times() === suggested && !document.getElementById('cleanupConfirmation')) suggestTimes();
}

function renderCleanupStores(company: number | undefined, requested?: number): void {
  const stores = companyStores({ id: company ?? 0 });
  const choice = choiceOf('cleanupStore');
  const choices = stores.map(({ id, name, public_id }) => ({ value: id, label: `${name} · ${public_id}` }));
  draw(choice, optionsMarkup('Choose outlet…', choices, requested));
  choice.disabled = !stores.length;
  tellTimeZone(stores.length ? undefined : 'This company has no active outlets.');
}

function chosenStore() {
  return state.stores.find(({ id }) => id === Number(choiceOf('cleanupStore').value));
}

function tellTimeZone(instead = 'Choose the outlet to set its local date and time.'): void {
  const store = chosenStore();
  $('#cleanupTimezone').textContent = store ? `Outlet time zone: ${store.timezone ?? 'Asia/Jakarta'}` : instead;
}

/**
 * Both values joined, so that a change to either field makes them differ from the suggestion.
 */
const times = () => timeOf('cleanupFrom').value + timeOf('cleanupTo').value;
let suggested = '';

/** From the start of today until now, by the outlet's clock. */
function suggestTimes(): void {
  const store = chosenStore();
  const now = store ? localDateTimeInput(Date.now(), store.timezone) : '';
  // With now at 2027-01-01T12:00 the first ten characters give 2027-01-01T00:00:00. Without an
  // outlet both fields are emptied.
  timeOf('cleanupFrom').value = now && `${now.slice(0, 10)}T00:00:00`;
  timeOf('cleanupTo').value = now;
  suggested = times();
}

export function changeCompany(): void {
  // No outlet is requested here, so the list returns to "Choose outlet…" and the times are cleared
  // until one is chosen.
  renderCleanupStores(Number(choiceOf('cleanupCompany').value));
  suggestTimes();
}

export function changeOutlet(): void {
  tellTimeZone();
  suggestTimes();
}
