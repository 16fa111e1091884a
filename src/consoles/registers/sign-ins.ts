import { draw, html, type Markup, raw } from '../../shared/page/html';
import { failureSentence } from '../../shared/requests/failure-sentence';
import { type DataOf, moduleRequest } from '../../shared/requests/module-request';
import { isRefusal } from '../../shared/requests/refusal';
import type { SentTo } from '../../shared/requests/service';
import type { RegisterSession, SyncRequest, UpdateRequest } from '../../shared/requests/service/consoles/registers';

type Post = 'POST /api/zorim/pos-sessions';
type Host = HTMLElement & { _posSessions?: { refresh(): Promise<void> } };

const AT_ONCE = 200;
const MAY_HAVE_ENDED = ' Accounts that are no longer listed were signed out all the same.';
const UNKNOWN = ' Refresh sessions to see who is still signed in.';
const request = moduleRequest('/api/zorim/pos-sessions', 'Unable to manage POS sessions.');

function waitsUntil(time: number): string {
  const until = new Date(time);
  const isToday = until.toDateString() === new Date().toDateString();
  const day = isToday ? {} : ({ day: 'numeric', month: 'short' } as const);
  return `Waiting for tablet until ${until.toLocaleString([], { ...day, hour: '2-digit', minute: '2-digit' })}`;
}
const accounts = (count: number) => `${count} POS account${count === 1 ? '' : 's'}`;

/** Which accounts sell where, with what can be asked of their registers. */
export function mount(host: Host): void {
  if (host._posSessions) host._posSessions.refresh();
  else build(host);
}

function syncText(request?: SyncRequest | null): string {
  switch (request?.status) {
    case 'queued':
      return waitsUntil(request.expires_at);
    case 'synced':
      return `Synced · ${request.synced} uploaded`;
    case 'nothing_pending':
      return 'Tablet checked · nothing waiting';
    case 'needs_attention':
      return `Needs attention · ${request.remaining} still waiting`;
    case 'expired':
      return 'Sync request expired';
    default:
      return '';
  }
}

function updateText(request?: UpdateRequest | null): string {
  switch (request?.status) {
    case 'queued':
      return waitsUntil(request.expires_at);
    case 'waiting_for_approval':
      return 'Android approval needed';
    case 'applying':
      return `Installing build ${request.target_version_code}`;
    case 'applied':
      return `Updated to build ${request.installed_version_code}`;
    case 'up_to_date':
      return `Already up to date · build ${request.installed_version_code}`;
    case 'needs_attention':
      return 'Update needs attention';
    case 'expired':
      return 'Update request expired';
    default:
      return '';
  }
}

const maySync = ({ can_request_sync, sync_request }: RegisterSession) =>
  !!can_request_sync && sync_request?.status !== 'queued';
const mayUpdate = ({ can_request_app_update, app_update_request }: RegisterSession) =>
  !!can_request_app_update &&
  !['queued', 'waiting_for_approval', 'applying'].includes(app_update_request?.status ?? '');

function build(host: Host): void {
  draw(host, VIEW);
  const part = <Found extends HTMLElement = HTMLElement>(name: string) => host.querySelector<Found>(`[data-${name}]`)!;
  const choice = host.querySelector('select')!;
  let sessions: RegisterSession[] = [];
  let company: DataOf<'GET /api/zorim/pos-sessions'>['company'] | null = null;
  let busy = false;
  let revision = 0;

  const tell = (message: string) => {
    part('status').textContent = message;
  };
  const controls = () => {
    choice.disabled = busy;
    part<HTMLButtonElement>('refresh').disabled = busy;
    part<HTMLButtonElement>('release-all').disabled = busy || !sessions.length;
    for (const button of part('sessions').querySelectorAll('button'))
      button.disabled = busy || button.dataset['off'] === 'true';
  };
  const show = () => {
    part('count').textContent = company
      ? `${accounts(sessions.length)} · ${company.name}`
      : 'Choose a company to view its POS logins.';
    const none = company && html`<div class="empty">No POS accounts are signed in for this company.</div>`;
    draw(part('sessions'), sessions.length ? tableMarkup(sessions) : html`${raw(none)}`);
    controls();
  };

  let isReading = false;
  /** One list at a time: a second one would forget what was chosen in the first. */
  const readCompanies = async () => {
    if (isReading) return;
    isReading = true;
    try {
      const options = (await request<DataOf<'GET /api/zorim/pos-sessions/companies'>>('/companies')).map(
        ({ id, name }) => html`<option value="${id}">${name}</option>`,
      );
      draw(choice, html`<option value="">Choose a company</option>${raw(options)}`);
      tell('');
    } catch (error) {
      tell((error as Error).message);
    } finally {
      isReading = false;
    }
  };
  const refresh = async () => {
    const mine = ++revision;
    sessions = [];
    company = null;
    show();
    if (choice.length < 2) return readCompanies();
    if (!choice.value) return;
    tell('Loading POS sessions…');
    try {
      const reply = await request<DataOf<'GET /api/zorim/pos-sessions'>>(
        `?company_id=${encodeURIComponent(choice.value)}`,
      );
      if (mine !== revision) return;
      ({ company, sessions } = reply);
      tell('');
      show();
    } catch (error) {
      if (mine === revision) tell((error as Error).message);
    }
  };

  const signOut = async (rows: readonly RegisterSession[]) => {
    if (busy || !rows.length || !company) return;
    const { id: company_id, name } = company;
    const chosen = rows.map(({ user_id, session_id }) => ({ user_id, session_id }));
    const question = `Sign out ${accounts(chosen.length)} for ${name}? They can sign in again with their existing passwords.`;
    if (!confirm(question)) return;
    busy = true;
    controls();
    tell('Signing out selected POS accounts…');
    let ended = 0;
    try {
      for (let from = 0; from < chosen.length; from += AT_ONCE) {
        const batch: SentTo<`${Post}/release`> = { company_id, sessions: chosen.slice(from, from + AT_ONCE) };
        ended += (await request<DataOf<`${Post}/release`>>('/release', batch)).revoked_session_count;
      }
      await refresh();
      tell(`Signed out ${accounts(ended)}. Passwords are unchanged.`);
    } catch (error) {
      const before = ended ? `Signed out ${ended} accounts. ` : '';
      const isOpen = !isRefusal(error);
      if (isOpen || ended) await refresh();
      tell(before + failureSentence(error) + (isOpen ? (company ? MAY_HAVE_ENDED : UNKNOWN) : ''));
    } finally {
      busy = false;
      controls();
    }
  };

  const ask = async <Reply extends { status: string }>(
    session: RegisterSession,
    path: string,
    begin: string,
    take: (reply: Reply) => string,
    queued: string,
  ) => {
    busy = true;
    controls();
    tell(begin);
    try {
      const { selected_store_id: store_id, user_id, session_id } = session;
      const reply = await request<Reply>(path, {
        company_id: company!.id,
        store_id,
        user_id,
        session_id,
      } satisfies SentTo<`${Post}/${'sync' | 'app-update'}`>);
      const text = take(reply);
      tell(reply.status === 'queued' ? queued : text);
      show();
    } catch (error) {
      tell((error as Error).message);
    } finally {
      busy = false;
      controls();
    }
  };
  const requestSync = (session: RegisterSession) =>
    ask<DataOf<`${Post}/sync`>>(
      session,
      '/sync',
      'Requesting sync…',
      reply => {
        session.sync_request = reply;
        return syncText(reply);
      },
      'Request queued. The POS needs to be open and able to reach KuvoPOS. Refresh sessions to check the result.',
    );
  const requestAppUpdate = (session: RegisterSession) =>
    ask<DataOf<`${Post}/app-update`>>(
      session,
      '/app-update',
      'Requesting app update…',
      reply => {
        session.app_update_request = reply;
        return updateText(reply);
      },
      'Update requested. The tablet checks for a verified update when idle and may need Android approval. Refresh sessions to check the result.',
    );

  part('sessions').addEventListener('click', event => {
    const button = (event.target as Element).closest<HTMLElement>('[data-action]');
    const id = Number(button?.dataset['session']);
    const session = sessions.find(({ session_id }) => session_id === id);
    if (!button || !session || busy || !company) return;
    const { action } = button.dataset;
    if (action === 'release') signOut(sessions.filter(({ session_id }) => session_id === id));
    if (action === 'sync' && maySync(session)) requestSync(session);
    if (action === 'update' && mayUpdate(session)) requestAppUpdate(session);
  });
  part('release-all').addEventListener('click', () => signOut([...sessions]));
  part('refresh').addEventListener('click', refresh);
  choice.addEventListener('change', refresh);
  host._posSessions = { refresh };
  refresh();
}

function tableMarkup(sessions: readonly RegisterSession[]): Markup {
  const heads = ['Account', 'Outlet', 'POS session', 'Signed in', 'Sync status', 'App update', 'Actions'];
  return html`<table class="data-table register-table"><thead><tr>${raw(heads.map(head => html`<th>${head}</th>`))}</tr></thead>
    <tbody>${raw(sessions.map(rowMarkup))}</tbody></table>`;
}

function rowMarkup(row: RegisterSession): Markup {
  const button = (action: string, label: string, isOff = false) =>
    html`<button type="button" class="button${action === 'release' && ' danger'}" data-action="${action}" data-session="${row.session_id}" data-off="${String(isOff)}">${label}</button>`;
  return html`<tr><td><strong>${row.name}</strong><small>${row.phone || row.email}</small></td>
    <td data-title="Outlet">${row.outlet_name || 'Not selected'}</td>
    <td data-title="POS session">#${row.session_id}${!!row.expired && ' · expired reservation'}</td>
    <td data-title="Signed in">${new Date(row.create_time).toLocaleString()}</td>
    <td data-title="Sync status">${syncText(row.sync_request) || '—'}</td>
    <td data-title="App update">${updateText(row.app_update_request) || '—'}</td>
    <td><div class="button-row">${raw([
      button('sync', 'Request sync', !maySync(row)),
      button('update', 'Request app update', !mayUpdate(row)),
      button('release', 'Sign out'),
    ])}</div></td></tr>`;
}

const VIEW = html`<header class="view-head"><div><span class="eyebrow">Zorim only</span><h1>POS devices</h1>
      <p class="quiet">Sync, update, or sign out a specific POS device.</p></div>
    <button class="button" type="button" data-refresh>Refresh sessions</button></header>
  <section class="card register-panel"><div class="view-head">
      <label class="field"><span>Company</span><select><option value="">Choose a company</option></select></label>
      <span class="quiet" data-count></span>
      <button class="button danger" type="button" data-release-all disabled>Sign out all listed POS accounts</button></div>
    <p data-status role="status" aria-live="polite"></p>
    <div class="scroll" data-sessions></div></section>`;
