/*
 * Turns POS sessions into the rows of the device table and holds the frame of the page around it.
 * Each row joins the account's details with texts about its latest sync and update requests and
 * three buttons. The buttons carry the action, the session id and whether the action is off, and
 * the page acts on those attributes. The two rules for what may be asked serve the drawing here
 * and the check after a click.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { RegisterSession, SyncRequest, UpdateRequest } from '../../shared/requests/service/consoles/registers';

/**
 * An empty list would give headings without rows; the page shows a message of its own in that
 * case.
 */
export function tableMarkup(sessions: readonly RegisterSession[]): Markup {
  const heads = ['Account', 'Outlet', 'POS session', 'Signed in', 'Sync status', 'App update', 'Actions'];
  return html`<table class="data-table register-table"><thead><tr>${raw(heads.map(head => html`<th>${head}</th>`))}</tr></thead>
    <tbody>${raw(sessions.map(rowMarkup))}</tbody></table>`;
}

function rowMarkup(row: RegisterSession): Markup {
  // Whether an action is off is kept in data-off and not in disabled, because the page switches
  // disabled on all buttons while it is busy and needs to know afterwards which ones stay off.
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

/**
 * No request and an unknown status both give an empty text, which the row turns into a dash.
 */
export function syncText(request?: SyncRequest | null): string {
  switch (request?.status) {
    case 'queued':
      return waitsUntil(request.expires_at);
    case 'synced':
      // With three uploads this reads "Synced · 3 uploaded".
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

/**
 * While a build is being installed its target version is named; afterwards, or if nothing was
 * needed, the installed one.
 */
export function updateText(request?: UpdateRequest | null): string {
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

/**
 * Only a queued request stands in the way; one that has expired, finished or needs attention may
 * be followed by another.
 */
export const maySync = ({ can_request_sync, sync_request }: RegisterSession) =>
  !!can_request_sync && sync_request?.status !== 'queued';
/**
 * All three unfinished states block a new request. A missing request counts as an empty status,
 * which is not among them.
 */
export const mayUpdate = ({ can_request_app_update, app_update_request }: RegisterSession) =>
  !!can_request_app_update &&
  !['queued', 'waiting_for_approval', 'applying'].includes(app_update_request?.status ?? '');

/**
 * Days are compared in the browser's zone. A wait until 14:05 today shows the time alone, while
 * one begun at 23:50 that ends at 00:10 shows the day and month as well.
 */
function waitsUntil(time: number): string {
  const until = new Date(time);
  const isToday = until.toDateString() === new Date().toDateString();
  const day = isToday ? {} : ({ day: 'numeric', month: 'short' } as const);
  return `Waiting for tablet until ${until.toLocaleString([], { ...day, hour: '2-digit', minute: '2-digit' })}`;
}

/**
 * The button for signing out everyone starts disabled and is enabled once sessions are listed.
 */
export const VIEW = html`<header class="view-head"><div><span class="eyebrow">Zorim only</span><h1>POS devices</h1>
      <p class="quiet">Sync, update, or sign out a specific POS device.</p></div>
    <button class="button" type="button" data-refresh>Refresh sessions</button></header>
  <section class="card register-panel"><div class="view-head">
      <label class="field"><span>Company</span><select><option value="">Choose a company</option></select></label>
      <span class="quiet" data-count></span>
      <button class="button danger" type="button" data-release-all disabled>Sign out all listed POS accounts</button></div>
    <p data-status role="status" aria-live="polite"></p>
    <div class="scroll" data-sessions></div></section>`;
