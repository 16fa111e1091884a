/*
 * Writes the staff accounts view as markup: VIEW is the fixed frame, and listMarkup makes the rows
 * that go into its list. The data attributes tie both to the code that runs the view, which finds
 * the parts of the frame by them and learns from a clicked row button what to do and for whom.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { StaffAccount } from '../../shared/requests/service/consoles/staff';

/**
 * Three accounts with one disabled give "3 accounts · 2 enabled".
 */
export function summary(accounts: readonly StaffAccount[]): string {
  return `${accounts.length} accounts · ${accounts.filter(({ active }) => active).length} enabled`;
}

export function listMarkup(accounts: readonly StaffAccount[]): Markup {
  if (!accounts.length) return html`<div class="empty">There are no employee accounts yet.</div>`;
  return html`${raw(accounts.map(rowMarkup))}`;
}

/**
 * Each button carries the username under one attribute, data-edit, data-toggle or data-signout,
 * and the click handler of the list tells the work by which one is there.
 */
function rowMarkup({ username, name, active, active_sessions }: StaffAccount): Markup {
  // A missing or unreadable count becomes 0, which also takes the sign-out button away.
  const sessions = Number(active_sessions) || 0;
  const signOut = html`<button class="button" type="button" data-signout="${username}">Sign out sessions</button>`;
  return html`<div class="ext-account-row"><div><strong>${name}</strong>
      <small>${username} · ${active ? 'Enabled' : 'Disabled'} · ${sessions} signed in</small></div>
    <div class="ext-account-row-actions"><button class="button" type="button" data-edit="${username}">Edit / password</button>
      <button class="button${active && ' danger'}" type="button" data-toggle="${username}">${active ? 'Disable' : 'Enable'}</button>${raw(!!sessions && signOut)}</div></div>`;
}

/**
 * Shared by both password fields. Neither is required, because a blank one asks for a generated
 * password.
 */
const PASSWORD = html`type="password" maxlength="72" autocomplete="new-password"`;

/**
 * Drawn once for each AccountsView; later changes go to the elements inside. A part named "save"
 * is looked up as data-save, so an attribute and its name in the scripts must change together, and
 * the compiler doesn't notice when they differ. The pattern asks for one letter or digit and 2 to
 * 63 further characters, which makes the same 3 to 64 as minlength and maxlength. The password
 * reset stands outside the form element, so Enter in its field doesn't save the account.
 */
export const VIEW = html`<header class="view-head"><div><span class="eyebrow">Zorim only</span><h1>Ext accounts</h1>
      <p class="quiet">Manage staff who sign in at <a href="/zorim/ext" target="_blank" rel="noopener noreferrer">/zorim/ext</a>.</p></div>
    <button class="button" type="button" data-refresh>Refresh accounts</button></header>
  <p data-message role="status" aria-live="polite"></p>
  <div class="staff-desk">
    <section class="card staff-list"><header><div><h2>Workspace staff</h2><span class="quiet" data-summary></span></div>
      <button class="button" type="button" data-new>New account</button></header><div data-list></div></section>
    <section class="card console-form"><h2 data-title></h2>
      <form data-form>
        <label class="labelled-field"><span>Username</span><span class="field"><input data-username required minlength="3" maxlength="64"
          pattern="[a-z0-9][a-z0-9\\-]{2,63}" autocomplete="off" spellcheck="false"></span>
          <small>3–64 lowercase letters, numbers or hyphens. The username stays fixed after creation.</small></label>
        <label class="labelled-field"><span>Display name</span><span class="field"><input data-name required maxlength="120" autocomplete="off"></span></label>
        <label class="tick-line"><input data-active type="checkbox" class="tick-box"><span>Account enabled</span></label>
        <label class="labelled-field" data-create-password-label><span>Password</span><span class="field"><input data-create-password ${raw(PASSWORD)}></span></label>
        <p class="quiet" data-create-hint>Leave the password blank to generate one and display it once.</p>
        <button class="button primary" data-save></button></form>
      <div class="console-form-part" data-password-section hidden><h3>Reset password</h3>
        <p class="quiet">Existing employee sessions will be signed out. Leave blank to generate a password displayed once.</p>
        <label class="labelled-field"><span>New password</span><span class="field"><input data-reset-password ${raw(PASSWORD)}></span></label>
        <button class="button" type="button" data-reset>Reset password</button></div>
      <div class="note issued" data-secret hidden><strong>Copy this password now</strong><p data-secret-user></p>
        <div class="button-row"><label class="field"><input data-one-time readonly autocomplete="off" spellcheck="false" aria-label="Generated password"></label>
          <button class="button" type="button" data-copy>Copy password</button></div>
        <p>Shown once. Share it privately with this employee.</p></div></section>
  </div>`;
