/*
 * Runs the dialog that lists a run's migrated accounts and issues temporary passwords for them.
 * Everything it shows is drawn from one context object in `state.migration.accounts`, which holds
 * the run's id, the rows, the last issued password and a busy flag. Opening sets a new object and
 * closing sets null, so code that has awaited a request compares its own object with the current
 * one before it draws. Clicks are caught on the details area, which has to be in the page when the
 * dialog is bound.
 */
import { $ } from '../../consoles/shell/markup';
import { state } from '../../consoles/shell/state';
import { toast, toastFailure } from '../../consoles/shell/toast';
import { html, type Markup, raw } from '../../shared/page/html';
import { failureSentence } from '../../shared/requests/failure-sentence';
import type { DataOf } from '../../shared/requests/module-request';
import { isRefusal } from '../../shared/requests/refusal';
import type { IssuedPassword, MigratedAccount } from '../../shared/requests/service/migration/launch';
import type { CodedMessage } from '../../shared/requests/service/migration/runs';
import { drawArea, emptyNote, loadingNote, tell } from './areas';
import type { MigrationState } from './migration-state';
import { read, runPath, send } from './requests';
import { bindSheet, sheetOf, showSheet } from './sheets';

const SHEET = 'migration-accounts';
const DETAILS = 'migration-accounts-details';

/** The people whom a run brought over, and a first password for each that asks for one. */
export async function openMigrationAccounts(id: string): Promise<void> {
  // Set before the first request, so that an answer still on its way to an earlier opening, even
  // of the same run, no longer matches.
  state.migration.accounts = { id, rows: [], secret: null };
  tell('migration-accounts-title', `Temporary passwords · ${id}`);
  drawArea(DETAILS, loadingNote('Loading migrated accounts…'));
  showSheet(SHEET);
  await refreshMigrationAccounts();
}

/** The context is replaced with each opening: what was asked for an earlier one is dropped with all that it holds. */
async function refreshMigrationAccounts(): Promise<void> {
  const { accounts: context } = state.migration;
  if (!context) return;
  try {
    const { accounts = [] } = await read<DataOf<'GET /api/zorim/migrations/runs/{id}/accounts'>>(
      `${runPath(context.id)}/accounts`,
    );
    if (context !== state.migration.accounts) return;
    // Only the rows are replaced; a password on display outlasts the refresh.
    context.rows = accounts;
    renderMigrationAccounts();
  } catch (error) {
    if (context !== state.migration.accounts) return;
    // A password that was just issued can be read nowhere else.
    if (!context.secret) drawArea(DETAILS, failureNote(error as Error, 'Migrated accounts could not be loaded.'));
    toastFailure(error);
  }
}

/**
 * The second line shows the error's code, or the sentence in `without` when there is none.
 */
export function failureNote(error: Error & CodedMessage, without: string): Markup {
  return html`<div class="empty"><b>${error.message}</b><p>${error.code || without}</p></div>`;
}

/**
 * An empty string falls through like a missing value: with a blank login and no phone, the email
 * is shown. No account at all gives an empty string.
 */
const loginOf = ({ login_identifier, phone, email }: Partial<MigratedAccount> = {}) =>
  login_identifier || phone || email || '';

function renderMigrationAccounts(): void {
  const { accounts } = state.migration;
  if (accounts) drawArea(DETAILS, accountsMarkup(accounts));
}

function accountsMarkup({ rows, secret, isIssuing }: NonNullable<MigrationState['accounts']>): Markup {
  const table = html`<table class="data-table accounts"><thead><tr><th>User</th><th>Login phone or email</th><th>Role</th><th>Credential</th><th>Action</th></tr></thead>
    <tbody>${raw(rows.map(row => accountRow(row, isIssuing)))}</tbody></table>`;
  const none = emptyNote('No migrated employee accounts have complete source ownership evidence for this run.');
  return html`<div class="issued">${raw(secret && secretMarkup(secret))}</div>
    <p class="quiet">Only accounts with exact migration identity and ownership evidence are listed. Generating again invalidates the prior temporary password and revokes every existing session.</p>
    <div>${raw(rows.length ? table : none)}</div>`;
}

function secretMarkup({ temporary_password, account }: IssuedPassword): Markup {
  return html`<section class="form-panel"><h3>Copy this password now</h3><p>Login: ${loginOf(account)}</p>
    <p><code id="issued-temporary-password">${temporary_password}</code>
      <button id="copy-temporary-password" class="button" type="button">Copy password</button></p>
    <small>It will not be shown again. The user must replace it immediately after signing in.</small></section>`;
}

/** One password at a time: the next would take its place before anybody has read it. */
function accountRow(account: MigratedAccount, isIssuing = false): Markup {
  const { id, name, role, identity_blocker, password_change_required: isOutstanding } = account;
  const credential = isOutstanding
    ? `Temporary v${account.temporary_password_version} · change required`
    : 'Not issued or replaced';
  // Anything but an explicit true disables the button, a missing flag included. The leading space
  // in each fragment matters, because it is placed directly after the closing quote of
  // `data-issue`.
  const blocked =
    account.can_issue_password !== true
      ? html` disabled title="Legacy login identity must be resolved first"`
      : isIssuing && html` disabled`;
  return html`<tr><td><b>${name}</b></td>
    <td>${loginOf(account)}${raw(identity_blocker && html`<small>${identity_blocker.message}</small>`)}</td>
    <td>${role}</td><td>${credential}</td>
    <td><button class="button" type="button" data-issue="${id}"${raw(blocked)}>${isOutstanding ? 'Generate again' : 'Generate temporary password'}</button></td></tr>`;
}

/**
 * Issues a password, shows it, then reloads the rows so that their credential column follows. A
 * refusal leaves the displayed password alone; any other failure leaves the outcome open, so the
 * user is told that the old password may have ended.
 */
export async function issueMigrationPassword(userId: string): Promise<void> {
  const { accounts: context } = state.migration;
  if (!context || context.isIssuing) return;
  const isCurrent = () => context === state.migration.accounts;
  // Set before anything is awaited, so a second click during the request returns at the guard
  // above.
  context.isIssuing = true;
  renderMigrationAccounts();
  try {
    const path = `${runPath(context.id)}/accounts/${encodeURIComponent(userId)}/temporary-password`;
    const secret = await send<DataOf<'POST /api/zorim/migrations/runs/{id}/accounts/{user}/temporary-password'>>(path);
    // The dialog was closed, or shows another run: a password that nobody waits for isn't kept.
    if (!isCurrent()) return;
    // The user's id is kept with the password so that a later failure can tell whose password is
    // on display.
    context.secret = { ...secret, userId };
    // Drawn before the refresh, so the password can be read while the rows load and even if
    // loading fails. The refresh handles its own errors, so they don't reach the catch below.
    renderMigrationAccounts();
    await refreshMigrationAccounts();
    toast('Temporary password generated and prior sessions revoked.');
  } catch (error) {
    if (isRefusal(error)) return toastFailure(error);
    const reason = failureSentence(error);
    toast(`${reason} The old password may have ended all the same: generate another one.`, 'error');
    // If user 7's password is on display and another attempt for 7 fails, it may no longer work
    // and is dropped. A failed attempt for user 9 leaves it in place.
    if (context.secret?.userId === userId) context.secret = null;
    if (isCurrent()) await refreshMigrationAccounts();
  } finally {
    // Runs after the early returns too. The flag is cleared on the object that set it, but only a
    // context still on display is redrawn, which enables the buttons again.
    context.isIssuing = false;
    if (isCurrent()) renderMigrationAccounts();
  }
}

/**
 * Reads the password from the page. A browser that denies clipboard access, or offers none, ends
 * in the catch, and the text stays there to be selected by hand.
 */
async function copyPassword(): Promise<void> {
  try {
    await navigator.clipboard.writeText($('#issued-temporary-password')!.textContent);
    toast('Temporary password copied.');
  } catch {
    toast('Copy failed. Select the password manually.', 'error');
  }
}

function closeMigrationAccounts(): void {
  // Cleared first, so that requests still running find their context gone and draw nothing.
  state.migration.accounts = null;
  sheetOf(SHEET).close();
  // Overwrites the accounts and any issued password, which would otherwise stay in the closed
  // dialog's markup.
  drawArea(DETAILS, loadingNote('Loading migrated accounts…'));
}

export function bindMigrationAccounts(): void {
  bindSheet(SHEET, closeMigrationAccounts);
  // Listening on the area instead of on each button covers the buttons that later redraws put
  // there.
  $(`#${DETAILS}`)!.addEventListener('click', event => {
    const pressed = (event.target as Element).closest<HTMLElement>('[data-issue], #copy-temporary-password');
    const user = pressed?.dataset['issue'];
    // The copy button carries no `data-issue`, so a match without a user id means copying.
    if (user) issueMigrationPassword(user);
    else if (pressed) copyPassword();
  });
}
