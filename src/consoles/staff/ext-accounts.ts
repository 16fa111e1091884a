/*
 * Runs the staff accounts view: it lists accounts, edits them through AccountForm and sends one
 * change at a time. mount keeps one AccountsView for each host and opens it again on later visits.
 * A change goes through send to take, which puts the returned account into the list; reads go
 * through loadList. Late replies are sorted out by two counters, epoch for the visit and load for
 * the newest read, while busy puts reads off until the change is answered.
 */
import { copyValue } from '../../shared/page/copy-value';
import { draw } from '../../shared/page/html';
import { failureSentence } from '../../shared/requests/failure-sentence';
import { type DataOf, moduleRequest, type RequestError } from '../../shared/requests/module-request';
import { isRefusal } from '../../shared/requests/refusal';
import type { SentTo } from '../../shared/requests/service';
import type { AccountChange, StaffAccount } from '../../shared/requests/service/consoles/staff';
import { AccountForm, type Part } from './account-form';
import { listMarkup, summary, VIEW } from './accounts-markup';

interface AccountsController {
  open(): void;
  clear(): void;
}

type Account = '/api/zorim/ext-accounts/{username}';
/**
 * The console's list of views looks for the controller under this very name to clear it on
 * leaving.
 */
type Host = HTMLElement & { _extAccounts?: AccountsController };

interface Change {
  path: string;
  method: 'POST' | 'PATCH';
  body: object;
  done: string;
  /** The form goes on with the account that comes back. */
  follows?: boolean;
}

const accountsRequest = moduleRequest('/api/zorim/ext-accounts', 'Unable to manage employee accounts.');
const PASSWORD_GOES = 'The password that you have typed will be emptied. Refresh the accounts?';
const MAY_BE_SAVED = 'It may have been saved all the same: the list shows what is. A password can be reset there.';

/** Staff who work at the workspace's own page, and nowhere else. */
export function mount(host: Host | null): void {
  // Only the exact text 'true' passes, so nothing is mounted before configureSession has allowed
  // it.
  if (!host || document.body.dataset['migrationTransferAllowed'] !== 'true') return;
  host._extAccounts ??= new AccountsView(host);
  host._extAccounts.open();
}

class AccountsView implements AccountsController {
  /**
   * An arrow function, so it keeps its this when handed to AccountForm or taken out by
   * destructuring.
   */
  private readonly part: Part = name => this.host.querySelector(`[data-${name}]`)!;
  private readonly form: AccountForm;
  private accounts: StaffAccount[] = [];
  private busy = false;
  private visible = true;
  /** One visit of the view: what comes back to a later one is dropped. */
  private epoch = 0;
  /**
   * Number of the newest read; a change and a leave raise it too, which drops the reads under way.
   */
  private load = 0;
  /** A list that could not be read while a change was under way. */
  private owesList = false;

  constructor(private readonly host: HTMLElement) {
    draw(host, VIEW);
    this.form = new AccountForm(this.part);
    this.bindList();
    this.bindForm();
    this.form.prepare();
  }

  open(): void {
    // Nobody has left it: the change under way still has something to say.
    if (this.busy && this.visible) {
      this.owesList = true;
      return;
    }
    this.visible = true;
    this.epoch++;
    // The same account stays selected over visits, but what was typed and any password are gone.
    this.form.prepare(this.form.selected);
    this.loadList();
  }

  /**
   * A change under way isn't called off: busy stays set, and its reply is not shown to a later
   * visit.
   */
  clear(): void {
    this.visible = false;
    this.epoch++;
    this.load++;
    this.form.wipe();
  }

  private bindList(): void {
    const { part, form } = this;
    part('refresh').addEventListener('click', () => {
      // Asks only when a password is typed, since loadList wipes the password fields.
      if (!form.isPasswordTyped() || confirm(PASSWORD_GOES)) this.loadList();
    });
    part('new').addEventListener('click', () => {
      form.prepare();
      this.tell('');
      part('username').focus();
    });
    const works = {
      edit: (account: StaffAccount) => form.prepare(account),
      toggle: (account: StaffAccount) => this.toggle(account),
      signout: (account: StaffAccount) => this.signOut(account),
    };
    // Listens on the list itself, because its rows are replaced at each drawing.
    part('list').addEventListener('click', event => {
      // A click beside the buttons gets an empty dataset, which matches no account.
      const { dataset } = (event.target as Element).closest('button') ?? { dataset: {} as DOMStringMap };
      for (const [name, work] of Object.entries(works)) {
        const account = this.accounts.find(({ username }) => username === dataset[name]);
        if (account && !this.busy) work(account);
      }
    });
  }

  private bindForm(): void {
    this.part('form').addEventListener('submit', event => {
      event.preventDefault();
      this.save();
    });
    this.part('reset').addEventListener('click', () => this.resetPassword());
    this.part('copy').addEventListener('click', () => this.copyPassword());
  }

  /** A password that was just made can be read nowhere else: what the page owes itself leaves it there. */
  private async loadList(told = '', isOwed = false): Promise<void> {
    // A read made now could still show the accounts as they were before the change; send makes up
    // for it at its end.
    if (this.busy) {
      this.owesList = true;
      return;
    }
    if (!isOwed) this.form.wipe();
    const isSameVisit = this.noteVisit();
    // With reads 4 and 5 under way, the reply to 4 finds load at 5 and is dropped, whichever comes
    // first.
    const mine = ++this.load;
    const isCurrent = () => isSameVisit() && mine === this.load;
    this.tell('Loading employee accounts…');
    try {
      const rows = await accountsRequest<DataOf<'GET /api/zorim/ext-accounts'>>();
      if (!isCurrent()) return;
      // Stored before renewForm, which looks for the selected account in it.
      this.accounts = rows;
      this.renewForm();
      this.showList();
      this.tell(told);
    } catch (error) {
      if (isCurrent()) this.fail(error);
    }
  }

  /** What is typed into the form stays, unless somebody else has changed that account. */
  private renewForm(): void {
    const { selected } = this.form;
    const now = this.accounts.find(({ username }) => username === selected?.username);
    // With nothing selected both revisions are undefined and the form stays. If the selected
    // account is no longer listed, now is undefined and the form turns to a new account.
    if (now?.revision !== selected?.revision && !this.form.tellsPassword()) this.form.prepare(now);
  }

  /**
   * The fields are read into the body before send, which wipes the passwords from the page.
   */
  private save(): void {
    const { part } = this;
    const { selected } = this.form;
    const fields = { name: part('name').value, active: part('active').checked };
    if (selected) {
      const body: SentTo<`PATCH ${Account}`> = { ...fields, revision: selected.revision };
      this.send({ path: pathOf(selected), method: 'PATCH', body, done: 'Account updated.', follows: true });
    } else {
      const body: SentTo<'POST /api/zorim/ext-accounts'> = {
        ...fields,
        username: part('username').value,
        password: part('create-password').value,
      };
      this.send({ path: '', method: 'POST', body, done: 'Account created.', follows: true });
    }
  }

  private toggle(account: StaffAccount): void {
    const { username, name, active, revision } = account;
    const question = active
      ? `Disable ${username}? Their employee sessions will be signed out.`
      : `Enable ${username}?`;
    if (!confirm(question)) return;
    // Sends the name as listed, not as it may stand half edited in the form.
    const body: SentTo<`PATCH ${Account}`> = { name, active: !active, revision };
    this.send({ path: pathOf(account), method: 'PATCH', body, done: 'Account updated.' });
  }

  private signOut(account: StaffAccount): void {
    const { username, revision } = account;
    if (!confirm(`Sign out all /zorim/ext sessions for ${username}? Their password stays unchanged.`)) return;
    const done = 'Employee sessions signed out.';
    this.send({
      path: pathOf(account, '/sign-out'),
      method: 'POST',
      body: { revision } satisfies SentTo<`POST ${Account}/sign-out`>,
      done,
    });
  }

  private resetPassword(): void {
    const { selected } = this.form;
    // Asks busy here as well, so that nobody confirms a reset that send would drop.
    if (!selected || this.busy) return;
    const { username, revision } = selected;
    if (!confirm(`Reset ${username}’s password and sign out their employee sessions?`)) return;
    const body: SentTo<`POST ${Account}/password`> = { revision, password: this.part('reset-password').value };
    this.send({ path: pathOf(selected, '/password'), method: 'POST', body, done: 'Password reset.', follows: true });
  }

  private async send(change: Change): Promise<void> {
    // A second change is dropped, not queued.
    if (this.busy) return;
    const isCurrent = this.noteVisit();
    let unheard = '';
    this.busy = true;
    // Reads already under way may bring the state before this change, so their replies no longer
    // count.
    this.load++;
    this.form.wipe();
    this.lockWhileBusy();
    this.tell('Saving…');
    try {
      const { path, method, body } = change;
      const reply = await accountsRequest<AccountChange>(path, body, { method });
      if (isCurrent()) this.take(reply, change);
    } catch (error) {
      if (isCurrent()) this.fail(error);
      // Without a clear refusal the change may have gone through. This is noted even when the
      // visit has changed, so that whoever has come back is told.
      if (!isRefusal(error)) unheard = `${failureSentence(error)} ${MAY_BE_SAVED}`;
    } finally {
      // Must fall before loadList is called below, which would otherwise only note the list as
      // owed again.
      this.busy = false;
      this.lockWhileBusy();
      // Whoever has come back meanwhile would read "Saving…" for good.
      const told = isCurrent() ? this.part('message').textContent : '';
      // Reading the list overwrites the message, so it is passed along and told again afterwards.
      if ((this.owesList || unheard) && this.visible) this.loadList(unheard || told, true);
      this.owesList = false;
    }
  }

  private take(reply: AccountChange, { done, follows }: Change): void {
    const { account, revoked_session_count, one_time_password } = reply;
    const { username } = account;
    // Replaces the old entry or adds a new one, then sorts by name and, for equal names, by
    // username.
    this.accounts = [...this.accounts.filter(other => other.username !== username), account].sort(
      (one, other) => one.name.localeCompare(other.name) || one.username.localeCompare(other.username),
    );
    // A toggle or sign-out from the list leaves the form alone unless it shows that same account.
    if (follows || this.form.selected?.username === username) this.form.prepare(account);
    this.showList();
    this.tell(`${done} ${revoked_session_count} employee sessions signed out.`);
    // Comes last, because prepare would wipe the password again.
    if (one_time_password) this.form.tellPassword(account, one_time_password);
  }

  private async copyPassword(): Promise<void> {
    const field = this.part('one-time');
    if (!field.value) return;
    try {
      await copyValue(field.value);
      this.tell('Password copied. Share it privately with this employee.');
    } catch {
      // When copying fails, the password is at least selected for copying by hand.
      field.select();
      this.tell('Select the generated password and copy it manually.');
    }
  }

  /** Whether it is still the same visit. */
  private noteVisit(): () => boolean {
    // Leaving and coming back raises epoch twice, so a check made in visit 3 fails in visit 5
    // although the view is visible again.
    const visit = this.epoch;
    return () => this.visible && visit === this.epoch;
  }

  private showList(): void {
    this.part('summary').textContent = summary(this.accounts);
    draw(this.part('list'), listMarkup(this.accounts));
    // Freshly drawn buttons are enabled, so the lock has to be put on them again.
    this.lockWhileBusy();
  }

  private lockWhileBusy(): void {
    // Covers all buttons and inputs of the view, so none of them can keep a disabled state of its
    // own.
    for (const control of this.host.querySelectorAll<HTMLInputElement>('button, input')) control.disabled = this.busy;
  }

  private fail(error: unknown): void {
    const { status, message } = error as RequestError;
    // Nobody is signed in any more, so a generated password goes as well.
    if (status === 401) this.form.wipe();
    this.tell(message);
  }

  private tell(message: string): void {
    this.part('message').textContent = message;
  }
}

function pathOf({ username }: StaffAccount, action = ''): string {
  // Encoding keeps a slash in a name from changing the path; rani with '/password' gives
  // /rani/password.
  return `/${encodeURIComponent(username)}${action}`;
}
