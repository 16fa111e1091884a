import { Copy, RefreshCw, Search } from 'lucide';
import { html, type Markup, raw } from '../../../src/shared/page/html';
import { icon } from '../../../src/shared/page/icon';

const choice = (id: string, label: string, first: string): Markup =>
  html`<label class="labelled-field"><span>${label}</span><span class="field"><select id="${id}" disabled><option value="">${first}</option></select></span></label>`;

/** The value is for its reader's eyes: shown once, selected with one press. */
const issued = (name: string, more?: Markup): Markup =>
  html`<div id="${name}-result" class="note issued" hidden><p id="${name}-result-user" data-no-translate></p>${raw(more)}
    <div class="button-row"><label class="field"><input id="${name}-value" readonly autocomplete="off" aria-label="Password"></label>
    <button id="${name}-copy" class="button" type="button">${raw(icon(Copy))}Copy</button></div></div>`;

/** Whose password, then what for. */
export const passwords = html`
  <header class="view-head"><div><h1>Temporary passwords</h1><p class="quiet">Help somebody in. Each password is shown once.</p></div>
    <button id="passwords-refresh" class="button" type="button" data-refresh>${raw(icon(RefreshCw))}Refresh</button></header>
  <section class="card console-form"><div class="field-pair">${raw([
    choice('password-company', 'Company', 'Choose a company'),
    choice('password-outlet', 'Outlet', 'All outlets'),
  ])}</div>
    <div class="field-pair"><label class="labelled-field"><span>Find a user</span><span class="field">${raw(icon(Search))}<input id="password-search" type="search" placeholder="Name, email or phone" disabled></span></label>
    ${raw(choice('password-user', 'User', 'Choose a user'))}</div>
  </section>
  <section class="card console-form"><h2>Temporary password</h2>
    <p class="quiet">Replaces the user’s password and signs them out everywhere. They choose their own at the next sign-in.</p>
    <div id="password-user-details"></div>
    <button id="password-generate" class="button primary" type="button" disabled>Generate temporary password</button>
    <p id="password-message" role="status"></p>${raw(issued('password'))}</section>
  <section class="card console-form"><h2>One-time support login</h2>
    <p class="quiet">Signs our support in as the user, once. The user notices nothing.</p>
    <div id="support-login-details"></div>
    <button id="support-login-generate" class="button" type="button" disabled>Generate one-time login password</button>
    <p id="support-login-message" role="status"></p>${raw(issued('support-login', html`<p id="support-login-expiry"></p>`))}</section>`;
