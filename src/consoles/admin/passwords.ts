/*
 * Lets an administrator choose a company, an outlet and a user, and issue that user a temporary
 * password or a one-time support login. Each choice reloads or redraws what hangs below it:
 * companies lead to outlets, outlets to users, and a user to the details and the buttons. A
 * revision number in the shared state rises with every load and issue, and a reply that finds
 * another number is dropped. Issued secrets live in the state and in their fields, and any step
 * that changes the person, the selection or the view clears them first.
 */
import { copyValue } from '../../shared/page/copy-value';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { failureSentence } from '../../shared/requests/failure-sentence';
import { isRefusal } from '../../shared/requests/refusal';
import {
  type CompanyRow,
  type IssuedPassword,
  passwordRequest,
  type SupportLogin,
  type UserRow,
} from './passwords-request';

/**
 * Stands among the company ids as an option value. No company has it as its id, so the lookup
 * gives undefined, and with it no outlets.
 */
const PLATFORM = 'platform';

const state = {
  companies: [] as CompanyRow[],
  users: [] as UserRow[],
  busy: false,
  /** Its reply holds a password that can't be read again: until then nothing else is asked for. */
  isIssuing: false,
  /** Replies to an earlier selection, or to a view that was left, have nothing to say any more. */
  revision: 0,
  secret: null as string | null,
  supportSecret: null as string | null,
  supportExpires: 0,
};

const element = <Found extends HTMLElement = HTMLElement>(id: string) => document.getElementById(id) as Found;
const select = (id: string) => element<HTMLSelectElement>(id);
const button = (id: string) => element<HTMLButtonElement>(id);
const input = (id: string) => element<HTMLInputElement>(id);
const write = (id: string, text: string) => {
  element(id).textContent = text;
};

const company = () => state.companies.find(({ id }) => String(id) === select('password-company').value);
const chosenUser = () => state.users.find(({ id }) => String(id) === select('password-user').value);
/**
 * Goes along with both the list of users and the issuing of a password. The empty value of "All
 * outlets" becomes null.
 */
const scope = () => ({
  company_id: select('password-company').value,
  store_id: select('password-outlet').value || null,
});

const option = (value: string | number, label: string): Markup => html`<option value="${value}">${label}</option>`;

/**
 * The secret stands in two places, the state and the visible field, and both have to be emptied
 * together. The message line is left alone, so a caller can still say why the login went.
 */
function clearSupport(): void {
  Object.assign(state, { supportSecret: null, supportExpires: 0 });
  input('support-login-value').value = '';
  write('support-login-result-user', '');
  write('support-login-expiry', '');
  element('support-login-result').hidden = true;
}

/** What was issued is for one person, and seen once. */
function clearSecret(): void {
  state.secret = null;
  input('password-value').value = '';
  write('password-result-user', '');
  element('password-result').hidden = true;
  clearSupport();
  write('support-login-message', '');
}

/**
 * Needs an active account as well as the right to issue, where a temporary password needs the
 * right alone. Platform accounts have no company, and that counts as an active one.
 */
function mayUseSupportLogin(): boolean {
  const user = chosenUser();
  return !!user?.can_issue_password && user.active && (company()?.status ?? 'active') === 'active';
}

/**
 * Must run after each change of the busy flag, the users or a choice. While busy, everything that
 * could start another request or change the selection is closed.
 */
function controls(): void {
  const { busy, users } = state;
  const chosen = select('password-company').value;
  const user = chosenUser();
  select('password-company').disabled = busy;
  button('passwords-refresh').disabled = busy;
  // Platform accounts belong to no company, so there are no outlets to narrow them by.
  select('password-outlet').disabled = busy || !chosen || chosen === PLATFORM;
  input('password-search').disabled = busy || !chosen;
  select('password-user').disabled = busy || !users.length;
  button('password-generate').disabled = busy || !user?.can_issue_password;
  button('support-login-generate').disabled = busy || !mayUseSupportLogin();
  const again = user?.temporary_password_version ? 'Reset temporary password' : 'Generate temporary password';
  write('password-generate', busy ? 'Working…' : again);
  write('support-login-generate', busy ? 'Working…' : 'Generate one-time login password');
}

function details(): void {
  const user = chosenUser();
  // Lines that are false, undefined or empty make no paragraph, so callers can pass conditions
  // straight in.
  const lines = (first: string, more: (string | false | undefined)[]): Markup =>
    html`<strong data-no-translate>${first}</strong>${raw(more.map(line => !!line && html`<p>${line}</p>`))}`;
  const signIn = `Sign in: ${user?.login_identifier || 'Unavailable'}`;
  draw(
    element('password-user-details'),
    user
      ? lines(user.name, [signIn, ...aboutUser(user)])
      : html`<p>Choose a user to generate or reset their temporary password.</p>`,
  );
  // Three cases: allowed, refused with the user's own blocker, or refused with the general rule
  // when no blocker is given.
  const support = mayUseSupportLogin()
    ? 'The owner’s password and sessions will stay unchanged.'
    : user?.blocker || 'Support login requires an already active account and company.';
  draw(
    element('support-login-details'),
    user ? lines(user.name, [signIn, support]) : html`<p>Choose a user above to generate a support login.</p>`,
  );
  // The buttons depend on the same user, so whoever redraws the details gets them brought up to
  // date as well.
  controls();
}

/**
 * Returns false or undefined in the place of a line that doesn't apply. A role such as
 * "store_manager" reads "store manager".
 */
function aboutUser(user: UserRow): (string | false | undefined)[] {
  const opens = user.enable_on_password_issue
    ? 'Resetting this password enables the migrated account for the open restaurant. History continues importing.'
    : 'Resetting this password keeps the account inactive.';
  const outlets = user.outlets.map(({ name }) => name).join(', ');
  return [
    `${user.role.replaceAll('_', ' ')} · ${user.active ? 'Active account' : 'Inactive account'}`,
    !!outlets && `Assigned outlets: ${outlets}. This password applies across this user’s outlets.`,
    !user.active && opens,
    user.blocker,
    !!user.password_change_required && 'The user must still replace their temporary password.',
  ];
}

/**
 * Draws the users that match the search and keeps the given one chosen only if it is among them.
 * An empty term is part of every text, so it finds all. Filtering works on the users already
 * loaded and sends no request.
 */
function renderUsers(kept: string): void {
  const term = input('password-search').value.trim().toLowerCase();
  const found = state.users.filter(({ name, email, phone }) =>
    [name, email, phone].some(text => (text ?? '').toLowerCase().includes(term)),
  );
  const options = found.map(user => {
    const login = user.login_identifier || user.email || user.phone || 'No login';
    return option(user.id, `${user.name} · ${login}${user.active ? '' : ' · inactive'}`);
  });
  draw(select('password-user'), html`${raw([option('', 'Choose a user'), ...options])}`);
  select('password-user').value = found.some(({ id }) => String(id) === kept) ? kept : '';
  details();
}

async function loadUsers(): Promise<void> {
  // Raised even when no company is chosen, so that a list still on its way for the former
  // selection can't fill this one.
  const mine = ++state.revision;
  const { company_id, store_id } = scope();
  clearSecret();
  state.users = [];
  draw(select('password-user'), option('', 'Loading users…'));
  controls();
  if (!company_id) {
    renderUsers('');
    write('password-message', '');
    return;
  }
  try {
    // Company 3 with outlet 5 gives "company_id=3&store_id=5". Without an outlet the key is left
    // out altogether, as URLSearchParams would write a null as the word "null".
    const query = new URLSearchParams({ company_id, ...(store_id && { store_id }) });
    const users = await passwordRequest<UserRow[]>(`/users?${query}`);
    if (mine !== state.revision) return;
    // Stored before the drawing, which reads the users from the state.
    state.users = users;
    renderUsers('');
    write(
      'password-message',
      users.length ? `${users.length} users available. Choose a user.` : 'No users are assigned to this selection.',
    );
  } catch (error) {
    if (mine !== state.revision) return;
    renderUsers('');
    write('password-message', (error as Error).message);
  }
}

/** `message` stays on its line when there is no company whose users could be read. */
function showOutlets(message?: string): void {
  const outlets = (company()?.outlets ?? []).map(({ id, name, active }) =>
    option(id, `${name}${active ? '' : ' · inactive'}`),
  );
  draw(select('password-outlet'), html`${raw([option('', 'All outlets'), ...outlets])}`);
  input('password-search').value = '';
  loadUsers();
  // With no company chosen, loadUsers reaches its return without awaiting anything, so it has
  // already emptied the line by now and the message stands. With a company, its users' own message
  // follows later.
  if (message && !select('password-company').value) write('password-message', message);
}

async function load(): Promise<void> {
  // Loading would raise the revision, and the password on its way would be dropped unseen although
  // it had already replaced the old one.
  if (state.isIssuing) return;
  const mine = ++state.revision;
  // Read before the list is drawn anew, which loses the choice.
  const kept = select('password-company').value;
  let failure: string | undefined;
  clearSecret();
  state.busy = true;
  controls();
  try {
    const companies = await passwordRequest<CompanyRow[]>('/companies');
    if (mine !== state.revision) return;
    state.companies = companies;
    const options = companies.map(({ id, name, status }) =>
      option(id, `${name}${status === 'active' ? '' : ` · ${status}`}`),
    );
    draw(
      select('password-company'),
      html`${raw([option('', 'Choose a company'), ...options, option(PLATFORM, 'Platform accounts')])}`,
    );
    select('password-company').value = kept;
    // One that is no longer listed leaves nothing chosen.
    if (select('password-company').selectedIndex < 0) select('password-company').value = '';
  } catch (error) {
    failure = (error as Error).message;
  }
  // If the view was left or loaded again meanwhile, the busy flag isn't this call's to clear. The
  // check has to stand before showOutlets, which raises the revision itself.
  if (mine !== state.revision) return;
  state.busy = false;
  showOutlets(failure);
  controls();
}

/** One at a time; a reply that comes after the selection changed is dropped, with its secret. */
async function issue<Reply>(
  kind: 'temporary-password' | 'support-login',
  line: string,
  texts: { begin: string; unheard: string },
  show: (reply: Reply, user: UserRow) => string,
): Promise<void> {
  // Both callers have checked that a user is chosen. The same object is handed to the show
  // function later, so the secret is tied to the person it was asked for.
  const user = chosenUser()!;
  const mine = ++state.revision;
  clearSecret();
  state.busy = true;
  state.isIssuing = true;
  controls();
  write(line, texts.begin);
  try {
    const reply = await passwordRequest<Reply>(`/users/${user.id}/${kind}`, scope());
    // The show function puts the secret on the page, so for an outdated reply it isn't even
    // called. What it returns becomes the message.
    if (mine === state.revision) write(line, show(reply, user));
  } catch (error) {
    // A refusal is a clear no. After another failure, such as a lost connection, the server may
    // have done the work, and the extra sentence says what to do then.
    const more = isRefusal(error) ? '' : ` ${texts.unheard}`;
    if (mine === state.revision) write(line, failureSentence(error) + more);
  } finally {
    // When the view was left, unloading has reset both flags already, and a later load may have
    // set busy for itself.
    if (mine === state.revision) {
      state.busy = false;
      state.isIssuing = false;
      controls();
    }
  }
}

function generatePassword(): void {
  if (state.busy || !chosenUser()?.can_issue_password) return;
  issue<IssuedPassword>(
    'temporary-password',
    'password-message',
    {
      begin: 'Generating a temporary password and signing out existing sessions…',
      unheard: 'The old password may have ended all the same: generate another one.',
    },
    ({ temporary_password, account, revoked_session_count }, user) => {
      state.secret = temporary_password;
      // Updates the row inside the loaded list, so the details drawn below show the account as it
      // is now. Fields that the reply leaves out keep their former values.
      Object.assign(user, account);
      input('password-value').value = temporary_password;
      write('password-result-user', `${account.name} · Sign in: ${account.login_identifier}`);
      element('password-result').hidden = false;
      details();
      const inactive = account.active ? '' : ' Account remains inactive.';
      return `Temporary password generated. ${revoked_session_count} existing sessions signed out.${inactive}`;
    },
  );
}

function generateSupportLogin(): void {
  if (state.busy || !mayUseSupportLogin()) return;
  // Unlike a new password this changes nothing about the user, so the row and the details stay as
  // they are.
  issue<SupportLogin>(
    'support-login',
    'support-login-message',
    { begin: 'Generating a one-time support login…', unheard: 'Generate another one.' },
    ({ one_time_password, expires_time, account }) => {
      // The expiry is in milliseconds, as it is compared with Date.now() when the login is copied.
      Object.assign(state, { supportSecret: one_time_password, supportExpires: expires_time });
      input('support-login-value').value = one_time_password;
      write('support-login-result-user', `${account.name} · Sign in: ${account.login_identifier}`);
      write('support-login-expiry', `Use once, before ${new Date(expires_time).toLocaleString()}.`);
      element('support-login-result').hidden = false;
      return 'Support login generated. The owner’s password and sessions are unchanged.';
    },
  );
}

/**
 * Browsers may refuse the clipboard. The text is then left selected, so that it can be copied by
 * hand, and the message says so.
 */
async function copy(field: HTMLInputElement, line: string, done: string, byHand: string): Promise<void> {
  try {
    await copyValue(field.value);
    write(line, done);
  } catch {
    field.select();
    write(line, byHand);
  }
}

function copySupportLogin(): void {
  if (!state.supportSecret) return;
  // The exact moment of expiry already counts as expired. The login is cleared before the message
  // is written, and a temporary password on show isn't touched.
  if (Date.now() >= state.supportExpires) {
    clearSupport();
    write('support-login-message', 'This code has expired. Generate a new one-time login password.');
    return;
  }
  copy(
    input('support-login-value'),
    'support-login-message',
    'One-time password copied. Use it in the normal login password field.',
    'Select and copy the one-time password manually.',
  );
}

/**
 * To be called once per page; where the panel is absent it does nothing.
 */
export function bindPasswords(): void {
  if (!element('password-company')) return;
  document.addEventListener('nalvo-passwords-load', () => {
    if (document.body.dataset['migrationTransferAllowed'] === 'true') load();
  });
  document.addEventListener('nalvo-passwords-unload', () => {
    // Makes each pending reply outdated. Those requests then leave the flags alone, which is why
    // both are reset here; otherwise the view would open again as busy and locked.
    state.revision++;
    state.busy = false;
    state.isIssuing = false;
    clearSecret();
  });
  // Wrapped, because the listener's event would otherwise arrive as the message.
  select('password-company').addEventListener('change', () => showOutlets());
  select('password-outlet').addEventListener('change', loadUsers);
  select('password-user').addEventListener('change', () => {
    clearSecret();
    details();
  });
  // The choice is read before the redraw and survives if the user still matches, but an issued
  // secret goes in either case.
  input('password-search').addEventListener('input', () => {
    clearSecret();
    renderUsers(select('password-user').value);
  });
  button('passwords-refresh').addEventListener('click', load);
  button('password-generate').addEventListener('click', generatePassword);
  button('support-login-generate').addEventListener('click', generateSupportLogin);
  button('password-copy').addEventListener('click', () => {
    if (!state.secret) return;
    copy(
      input('password-value'),
      'password-message',
      'Temporary password copied. Share it privately with the selected user.',
      'Select and copy the temporary password manually.',
    );
  });
  button('support-login-copy').addEventListener('click', copySupportLogin);
}
