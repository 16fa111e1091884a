import { copyValue } from '../../shared/page/copy-value';
import { draw } from '../../shared/page/html';
import { failureSentence } from '../../shared/requests/failure-sentence';
import type { RequestError } from '../../shared/requests/module-request';
import { isRefusal } from '../../shared/requests/refusal';
import { listMarkup, summary, VIEW } from './accounts-markup';
import { type AccountChange, accountsRequest, type StaffAccount } from './accounts-request';

interface AccountsController {
  open(): void;
  clear(): void;
}

type Host = HTMLElement & { _extAccounts?: AccountsController };

interface Change {
  path: string;
  method: 'POST' | 'PATCH';
  body: object;
  done: string;
  /** The form goes on with the account that comes back. */
  follows?: boolean;
}

const MAY_BE_SAVED = 'It may have been saved all the same: the list shows what is. A password can be reset there.';

/** Staff who work at the workspace's own page, and nowhere else. */
export function mount(host: Host | null): void {
  if (!host || document.body.dataset['migrationTransferAllowed'] !== 'true') return;
  host._extAccounts ??= build(host);
  host._extAccounts.open();
}

function build(host: HTMLElement): AccountsController {
  draw(host, VIEW);
  const part = <Found extends HTMLElement = HTMLInputElement>(name: string) =>
    host.querySelector<Found>(`[data-${name}]`)!;
  let accounts: StaffAccount[] = [];
  let selected: StaffAccount | undefined;
  let busy = false;
  let visible = true;
  /** One visit of the view: what comes back to a later one is dropped. */
  let epoch = 0;
  let load = 0;
  /** A list that could not be read while a change was under way. */
  let owesList = false;

  const tell = (message: string) => {
    part('message').textContent = message;
  };
  const wipe = () => {
    for (const name of ['create-password', 'reset-password', 'one-time']) part(name).value = '';
    part('secret-user').textContent = '';
    part('secret').hidden = true;
  };
  const controls = () => {
    for (const control of host.querySelectorAll<HTMLInputElement>('button, input')) control.disabled = busy;
    part('username').readOnly = !!selected;
  };
  const showList = () => {
    part('summary').textContent = summary(accounts);
    draw(part('list'), listMarkup(accounts));
    controls();
  };
  const prepareForm = (account?: StaffAccount) => {
    selected = account;
    wipe();
    part('title').textContent = account ? `Edit ${account.username}` : 'Create an account';
    part('username').value = account?.username ?? '';
    part('name').value = account?.name ?? '';
    part('active').checked = account?.active ?? true;
    part('create-password-label').hidden = !!account;
    part('create-hint').hidden = !!account;
    part('password-section').hidden = !account;
    part('save').textContent = account ? 'Save account' : 'Create account';
    controls();
  };

  /** A password that was just made can be read nowhere else: what the page owes itself leaves it there. */
  const loadList = async (told = '', isOwed = false) => {
    if (busy) {
      owesList = true;
      return;
    }
    if (!isOwed) wipe();
    const visit = epoch;
    const mine = ++load;
    const isCurrent = () => visible && visit === epoch && mine === load;
    tell('Loading employee accounts…');
    try {
      const rows = await accountsRequest<StaffAccount[]>();
      if (!isCurrent()) return;
      accounts = rows;
      const now = rows.find(({ username }) => username === selected?.username);
      // What is typed into the form stays, unless somebody else has changed that account.
      if (now?.revision !== selected?.revision && part('secret').hidden) prepareForm(now);
      showList();
      tell(told);
    } catch (error) {
      if (isCurrent()) fail(error);
    }
  };
  const fail = (error: unknown) => {
    const { status, message } = error as RequestError;
    if (status === 401) wipe();
    tell(message);
  };

  const send = async ({ path, method, body, done, follows }: Change) => {
    if (busy) return;
    const visit = epoch;
    const isCurrent = () => visible && visit === epoch;
    let unheard = '';
    busy = true;
    load++;
    wipe();
    controls();
    tell('Saving…');
    try {
      const { account, revoked_session_count, one_time_password } = await accountsRequest<AccountChange>(path, body, {
        method,
      });
      if (!isCurrent()) return;
      const { username, name } = account;
      accounts = [...accounts.filter(other => other.username !== username), account].sort(
        (one, other) => one.name.localeCompare(other.name) || one.username.localeCompare(other.username),
      );
      if (follows || selected?.username === username) prepareForm(account);
      showList();
      tell(`${done} ${revoked_session_count} employee sessions signed out.`);
      if (!one_time_password) return;
      part('one-time').value = one_time_password;
      part('secret-user').textContent = `${name} · Sign in: ${username}`;
      part('secret').hidden = false;
    } catch (error) {
      if (isCurrent()) fail(error);
      if (!isRefusal(error)) unheard = `${failureSentence(error)} ${MAY_BE_SAVED}`;
    } finally {
      busy = false;
      controls();
      if ((owesList || unheard) && visible) loadList(unheard || part('message').textContent, true);
      owesList = false;
    }
  };
  const pathOf = ({ username }: StaffAccount, action = '') => `/${encodeURIComponent(username)}${action}`;

  part('form').addEventListener('submit', event => {
    event.preventDefault();
    const fields = { name: part('name').value, active: part('active').checked };
    if (selected) {
      const body = { ...fields, revision: selected.revision };
      send({ path: pathOf(selected), method: 'PATCH', body, done: 'Account updated.', follows: true });
    } else {
      const body = { ...fields, username: part('username').value, password: part('create-password').value };
      send({ path: '', method: 'POST', body, done: 'Account created.', follows: true });
    }
  });

  const toggle = (account: StaffAccount) => {
    const { username, name, active, revision } = account;
    const question = active
      ? `Disable ${username}? Their employee sessions will be signed out.`
      : `Enable ${username}?`;
    if (!confirm(question)) return;
    send({
      path: pathOf(account),
      method: 'PATCH',
      body: { name, active: !active, revision },
      done: 'Account updated.',
    });
  };
  const signOut = (account: StaffAccount) => {
    const { username, revision } = account;
    if (!confirm(`Sign out all /zorim/ext sessions for ${username}? Their password stays unchanged.`)) return;
    const done = 'Employee sessions signed out.';
    send({ path: pathOf(account, '/sign-out'), method: 'POST', body: { revision }, done });
  };
  part('list').addEventListener('click', event => {
    const { dataset } = (event.target as Element).closest('button') ?? { dataset: {} as DOMStringMap };
    for (const [name, work] of Object.entries({ edit: prepareForm, toggle, signout: signOut })) {
      const account = accounts.find(({ username }) => username === dataset[name]);
      if (account && !busy) work(account);
    }
  });
  part('reset').addEventListener('click', () => {
    if (!selected || busy) return;
    const { username, revision } = selected;
    if (!confirm(`Reset ${username}’s password and sign out their employee sessions?`)) return;
    const body = { revision, password: part('reset-password').value };
    send({ path: pathOf(selected, '/password'), method: 'POST', body, done: 'Password reset.', follows: true });
  });
  part('new').addEventListener('click', () => {
    prepareForm();
    tell('');
    part('username').focus();
  });
  part('refresh').addEventListener('click', () => loadList());
  part('copy').addEventListener('click', async () => {
    const field = part('one-time');
    if (!field.value) return;
    try {
      await copyValue(field.value);
      tell('Password copied. Share it privately with this employee.');
    } catch {
      field.select();
      tell('Select the generated password and copy it manually.');
    }
  });

  prepareForm();
  return {
    open: () => {
      // Nobody has left it: the change under way still has something to say.
      if (busy && visible) {
        owesList = true;
        return;
      }
      visible = true;
      epoch++;
      prepareForm(selected);
      loadList();
    },
    clear: () => {
      visible = false;
      epoch++;
      load++;
      wipe();
    },
  };
}
