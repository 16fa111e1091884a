import { RefreshCw } from 'lucide';
import { html, type Markup, raw } from '../../../src/shared/page/html';
import { icon } from '../../../src/shared/page/icon';

const choice = (id: string, label: string, first: string, action: string, act: string): Markup =>
  html`<div class="tenant-choice"><label class="labelled-field"><span>${label}</span><span class="field"><select id="${id}"><option value="">${first}</option></select></span></label>
    <button id="${action}" class="button" type="button" disabled>${act}</button></div>`;

/** Count first, then delete exactly that. */
export const tenants = html`
  <header class="view-head"><div><h1>Tenant deletion</h1><p class="quiet">Permanently deletes a company with all its outlets, or one outlet.</p></div>
    <button id="tenants-refresh" class="button" type="button" data-refresh>${raw(icon(RefreshCw))}Refresh</button></header>
  <section class="card console-form">${raw([
    choice('tenant-company', 'Company', 'Choose a company', 'tenant-company-preview', 'Preview company deletion'),
    choice('tenant-outlet', 'Outlet', 'Choose an outlet', 'tenant-outlet-preview', 'Preview outlet deletion'),
  ])}<p id="tenant-message" role="status"></p></section>
  <section id="tenant-preview" class="card console-form"></section>
  <form id="tenant-delete-form" class="card console-form" hidden>
    <p>Type <code id="tenant-confirmation-phrase"></code> to confirm.</p>
    <label class="labelled-field"><span>Confirmation</span><span class="field"><input id="tenant-confirmation" autocomplete="off" spellcheck="false"></span></label>
    <label class="labelled-field"><span>Console password</span><span class="field"><input id="tenant-password" type="password" autocomplete="current-password"></span></label>
    <button id="tenant-delete" class="button danger" disabled>Delete permanently</button>
  </form>`;
