/*
 * Opens the dialogs for one company, its details or its change of access, and sends that change.
 * Both dialogs find the company by the id from the clicked button and do nothing if it is not
 * loaded. The status form carries all that saveStatus needs, so no choice is remembered between
 * opening and saving.
 */
import { html, raw } from '../../shared/page/html';
import type { SentTo } from '../../shared/requests/service';
import type { ProviderCompany } from '../../shared/requests/service/consoles/provider';
import { businessFormat, companyName, companyState, companyStores, STATE_LABELS } from './companies';
import { state } from './console-state';
import { openModal } from './provider-dialog';
import { formFields } from './provider-helpers';
import { api } from './provider-request';

/**
 * The id arrives as text and is made a number, because the strict comparison would never match
 * otherwise.
 */
function loaded(id: string): ProviderCompany | undefined {
  return state.companies.find(company => company.id === Number(id));
}

export function showCompanyDetails(id: string): void {
  const company = loaded(id);
  if (!company) return;
  const pairs = {
    'Legal company': company.legal_name || '—',
    'Provider code': company.public_id,
    'Business format': businessFormat(company.business_type),
    Status: STATE_LABELS[companyState(company)],
  };
  // An outlet without a city shows its time zone in that place.
  const stores = companyStores(company).map(
    ({ name, public_id, city, timezone }) =>
      html`<li><strong>${name}</strong><small>${public_id} · ${city || timezone}</small></li>`,
  );
  openModal(
    companyName(company),
    html`<dl class="pairs">${raw(
      Object.entries(pairs).map(([label, value]) => html`<div><dt>${label}</dt><dd>${value}</dd></div>`),
    )}</dl>
    <h3>Stores</h3>
    ${raw(stores.length ? html`<ul class="rows">${raw(stores)}</ul>` : html`<p class="quiet">No stores registered.</p>`)}`,
  );
}

/** A company that was shut down can be suspended as well. */
export function showStatus(id: string): void {
  const company = loaded(id);
  if (!company) return;
  // Decides the whole dialog: a suspended company is offered "active", any other one "suspended".
  // Heading, question, hidden status and button must all follow this one value, or the dialog
  // would announce one thing and send another.
  const isSuspended = company.status === 'suspended';
  const question = isSuspended
    ? html`<p>Reactivate tenant access after the provider issue is resolved.</p>`
    : html`<p>Suspending a tenant ends its active work sessions. Enter the reason; the company's owner can ask for it.</p>
      <label class="labelled-field"><span class="required">Reason</span>
        <span class="field"><textarea name="reason" rows="4" maxlength="500" required autofocus></textarea></span></label>`;
  // The id and the new status travel as hidden fields, fixed when the dialog opens; a later reload
  // of the companies does not alter them.
  openModal(
    `${isSuspended ? 'Reactivate' : 'Suspend'} · ${companyName(company)}`,
    html`<form id="companyStatusForm" class="form">
      <input type="hidden" name="company_id" value="${company.id}">
      <input type="hidden" name="status" value="${isSuspended ? 'active' : 'suspended'}">
      ${raw(question)}
      <footer>
        <button type="button" class="button" data-close-modal>Cancel</button>
        <button type="submit" class="button ${isSuspended ? 'primary' : 'danger'}">${isSuspended ? 'Reactivate tenant' : 'Suspend tenant'}</button>
      </footer>
    </form>`,
    'TENANT ACCESS',
  );
}

export function saveStatus(form: HTMLFormElement): Promise<unknown> {
  // The form for reactivating has no reason field, so an empty text is sent in its place.
  const { company_id, status, reason = '' } = formFields(form);
  const body = JSON.stringify({ status, reason } as SentTo<'PATCH /api/provider/companies/{id}/status'>);
  // The promise is handed back unhandled, so the caller has to deal with a failure.
  return api(`/api/provider/companies/${company_id}/status`, { method: 'PATCH', body });
}
