/*
 * Narrows a page down to one person by company, outlet and search text, and tells a set of issuing
 * panels who that is. The selection itself lives in the page's selects; the module state holds the
 * lists read from the service, and choice() joins the two. A change runs downwards: companies,
 * outlets, users, then the panels. Requests take a number from state.revision as they start, and
 * their reply counts while that number is still the latest. bindPersonChoice has to run first,
 * since it stores the panels and attaches the listeners.
 */
import { drawChoices } from '../../shared/page/draw-choices';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { failureSentence } from '../../shared/requests/failure-sentence';
import { type DataOf, moduleRequest } from '../../shared/requests/module-request';
import { isRefusal } from '../../shared/requests/refusal';
import type { SentTo } from '../../shared/requests/service';
import type { PasswordCompany, PasswordUser } from '../../shared/requests/service/consoles/passwords';

/** The person for whom something can be issued. */
export interface Choice {
  user: PasswordUser | undefined;
  company: PasswordCompany | undefined;
  /** Something is being read or issued. */
  busy: boolean;
}

/** What can be issued for the chosen person. */
export interface Issued {
  bind(): void;
  show(choice: Choice): void;
  /** What was issued is for one person, and seen once. */
  clear(): void;
}

type Issue<Kind extends 'temporary-password' | 'support-login'> = `POST /api/zorim/passwords/users/{id}/${Kind}`;

/**
 * An option value that stands beside the company ids. No loaded company is looked up by it in a
 * special way, so choice().company is normally undefined here, yet users are still requested with
 * it as company_id.
 */
const PLATFORM = 'platform';
const passwordRequest = moduleRequest('/api/zorim/passwords', 'Password operation failed.');

const state = {
  issued: [] as readonly Issued[],
  companies: [] as PasswordCompany[],
  users: [] as PasswordUser[],
  busy: false,
  /** Its reply holds a password that can't be read again: until then nothing else is asked for. */
  isIssuing: false,
  /** Replies to an earlier selection, or to a view that was left, have nothing to say any more. */
  revision: 0,
};

/**
 * The cast hides that getElementById can return null, so a missing id shows up where the result is
 * first used, not here.
 */
export const element = <Found extends HTMLElement = HTMLElement>(id: string) => document.getElementById(id) as Found;
export const button = (id: string) => element<HTMLButtonElement>(id);
export const input = (id: string) => element<HTMLInputElement>(id);
const select = (id: string) => element<HTMLSelectElement>(id);
export const write = (id: string, text: string) => {
  element(id).textContent = text;
};

/**
 * Reads the selects afresh at each call, so it can't lag behind the page. Ids are compared as
 * strings because option values are strings: id 7 matches '7'.
 */
export function choice(): Choice {
  const { companies, users, busy } = state;
  return {
    user: users.find(({ id }) => String(id) === select('password-user').value),
    company: companies.find(({ id }) => String(id) === select('password-company').value),
    busy,
  };
}

/**
 * store_id is null when all outlets are meant. loadUsers then leaves it out of the query, while
 * issue passes the null on in its body.
 */
const scope = (): SentTo<Issue<'temporary-password' | 'support-login'>> => ({
  company_id: select('password-company').value,
  store_id: select('password-outlet').value || null,
});

const option = (value: string | number, label: string): Markup => html`<option value="${value}">${label}</option>`;

function clearIssued(): void {
  for (const issued of state.issued) issued.clear();
}

/**
 * The controls don't follow busy or the user list by themselves: they change when this runs, and
 * the panels get a fresh choice at the same time.
 */
function show(): void {
  const { busy, users, issued } = state;
  const company = select('password-company').value;
  select('password-company').disabled = busy;
  button('passwords-refresh').disabled = busy;
  select('password-outlet').disabled = busy || !company || company === PLATFORM;
  input('password-search').disabled = busy || !company;
  select('password-user').disabled = busy || !users.length;
  for (const each of issued) each.show(choice());
}

/**
 * Filters the users already loaded, without a request. `kept` is the id to select again if it
 * survives the filter; otherwise the selection falls back to the placeholder, so a person hidden
 * by the search doesn't remain chosen.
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
  show();
}

/**
 * Empties the list before asking, so nobody from the former selection can be chosen meanwhile.
 * Company and outlet stay usable, and changing them starts another call: if calls 5 and 6 overlap,
 * reply 5 finds revision 6 and is dropped.
 */
async function loadUsers(): Promise<void> {
  const mine = ++state.revision;
  const { company_id, store_id } = scope();
  clearIssued();
  state.users = [];
  draw(select('password-user'), option('', 'Loading users…'));
  show();
  if (!company_id) {
    renderUsers('');
    write('password-message', '');
    return;
  }
  try {
    const query = new URLSearchParams({ company_id, ...(store_id && { store_id }) });
    const users = await passwordRequest<DataOf<'GET /api/zorim/passwords/users'>>(`/users?${query}`);
    if (mine !== state.revision) return;
    state.users = users;
    renderUsers('');
    write(
      'password-message',
      users.length ? `${users.length} users available. Choose a user.` : 'No users are assigned to this selection.',
    );
  } catch (error) {
    // An outdated failure is dropped too, or it would overwrite the message of the newer
    // selection.
    if (mine !== state.revision) return;
    renderUsers('');
    write('password-message', (error as Error).message);
  }
}

/** `message` stays on its line when there is no company whose users could be read. */
function showOutlets(message?: string): void {
  const outlets = (choice().company?.outlets ?? []).map(({ id, name, active }) =>
    option(id, `${name}${active ? '' : ' · inactive'}`),
  );
  draw(select('password-outlet'), html`${raw([option('', 'All outlets'), ...outlets])}`);
  input('password-search').value = '';
  // Not awaited. Without a company loadUsers reaches its end before it returns, so the message
  // below is written after it has emptied the line.
  loadUsers();
  if (message && !select('password-company').value) write('password-message', message);
}

async function load(): Promise<void> {
  if (state.isIssuing) return;
  const mine = ++state.revision;
  let failure: string | undefined;
  clearIssued();
  state.busy = true;
  show();
  try {
    const companies = await passwordRequest<DataOf<'GET /api/zorim/passwords/companies'>>('/companies');
    if (mine !== state.revision) return;
    state.companies = companies;
    const options = companies.map(({ id, name, status }) =>
      option(id, `${name}${status === 'active' ? '' : ` · ${status}`}`),
    );
    drawChoices(
      select('password-company'),
      html`${raw([option('', 'Choose a company'), ...options, option(PLATFORM, 'Platform accounts')])}`,
    );
  } catch (error) {
    failure = (error as Error).message;
  }
  // Whoever raised the revision now answers for busy: a newer run has set it for itself, and an
  // unload has already reset it.
  if (mine !== state.revision) return;
  state.busy = false;
  showOutlets(failure);
}

/** One at a time; a reply that comes after the selection changed is dropped, with its secret. */
export async function issue<Kind extends 'temporary-password' | 'support-login'>(
  kind: Kind,
  line: string,
  texts: { begin: string; unheard: string },
  take: (reply: DataOf<Issue<Kind>>, user: PasswordUser) => string,
): Promise<void> {
  // A user must be chosen before this is called; the assertion checks nothing. The person is kept
  // here so that `take` gets the one the request was for.
  const user = choice().user!;
  const mine = ++state.revision;
  clearIssued();
  state.busy = true;
  state.isIssuing = true;
  show();
  write(line, texts.begin);
  try {
    const reply = await passwordRequest<DataOf<Issue<Kind>>>(`/users/${user.id}/${kind}`, scope());
    if (mine === state.revision) write(line, take(reply, user));
  } catch (error) {
    const more = isRefusal(error) ? '' : ` ${texts.unheard}`;
    if (mine === state.revision) write(line, failureSentence(error) + more);
  } finally {
    if (mine === state.revision) {
      state.busy = false;
      state.isIssuing = false;
      show();
    }
  }
}

/** Brings the panel to life in which people are chosen, and `issued` for them. */
export function bindPersonChoice(issued: readonly Issued[]): void {
  if (!element('password-company')) return;
  state.issued = issued;
  document.addEventListener('nalvo-passwords-load', () => {
    if (document.body.dataset['migrationTransferAllowed'] === 'true') load();
  });
  document.addEventListener('nalvo-passwords-unload', () => {
    // Replies still under way become outdated by this. The runs they belong to then no longer
    // reset the flags, so that has to happen here.
    state.revision++;
    state.busy = false;
    state.isIssuing = false;
    clearIssued();
  });
  // The wrapper keeps the event from being passed as `message`.
  select('password-company').addEventListener('change', () => showOutlets());
  select('password-outlet').addEventListener('change', loadUsers);
  select('password-user').addEventListener('change', () => {
    clearIssued();
    show();
  });
  input('password-search').addEventListener('input', () => {
    clearIssued();
    renderUsers(select('password-user').value);
  });
  button('passwords-refresh').addEventListener('click', load);
  for (const each of issued) each.bind();
}
