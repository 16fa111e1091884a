/*
 * Shows who is using the service now, read again every three seconds. `openLive` starts a reading
 * and the timer for the next ones; each reply goes into the shared state and is drawn as figures,
 * tables and a list of recent requests. Readings may overlap, so two counters decide which reply
 * may still be drawn. The functions below `renderLive` only shape rows for their tables.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { DataOf } from '../../shared/requests/module-request';
import type { LiveReply } from '../../shared/requests/service/consoles/traffic';
import { number, shortTime, time } from '../shell/format';
import { drawChanged, renderDataTable, statusClass } from '../shell/markup';
import { api } from '../shell/request';
import { startTimer, state } from '../shell/state';
import { toastFailure } from '../shell/toast';
import { figures } from './figures';

const EVERY = 3000;

/**
 * Readings asked for so far; each takes its number from here.
 */
let reads = 0;
/**
 * Number of the latest reading shown. It stays 0 until the first success, which is how a failure
 * knows that the page has nothing to show yet.
 */
let shownRead = 0;

export function openLive(): void {
  // Asked for directly, so the page needn't wait for the timer. The promise can be left alone
  // because failures are caught inside.
  loadLive();
  startTimer('live', EVERY, loadLive);
}

/** A slow read doesn't hold up the next one, and never covers what a later one has shown. */
async function loadLive(): Promise<void> {
  const read = ++reads;
  try {
    const reply = await api<DataOf<'GET /api/zorim/live'>>('/api/zorim/live');
    // If reading 5 is shown before reading 4 arrives, 4 is dropped. Reading 4 is shown if it comes
    // first, even though 5 is already under way; waiting for the newest could leave a slow
    // server's page without any update.
    if (read < shownRead) return;
    shownRead = read;
    state.live = reply;
    renderLive(reply);
  } catch (error) {
    // What was read before stays, and the next reading is near.
    if (!shownRead) toastFailure(error);
  }
}

function renderLive({ active, ips, users, sessions, recent }: LiveReply): void {
  // One row can stand for several sessions of a user, so the counts are added up; rows with 2 and
  // 3 sessions give 5, not 2.
  const sessionCount = sessions.reduce((sum, { session_count }) => sum + session_count, 0);
  drawChanged(
    'live-figures',
    figures({
      'In-flight requests': number(active.length),
      'IPs · 15 min': number(ips.length),
      'Users · 15 min': number(users.length),
      'Open POS sessions': number(sessionCount),
    }),
  );
  // The property names are the column names given to the table below, so a rename must be made in
  // both places.
  const inFlight = active.map(({ method, path, elapsed_ms, ip_address: IP, user_name }) => {
    return { method, path, elapsed: `${number(elapsed_ms)} ms`, IP, user: user_name || 'Guest' };
  });
  const empty = 'No long-running requests are in flight right now.';
  drawChanged('live-active', renderDataTable(['method', 'path', 'elapsed', 'IP', 'user'], inFlight, { empty }));
  drawChanged('live-ips', addressTable(ips));
  drawChanged('live-users', userTable(users));
  drawChanged('live-sessions', sessionTable(sessions));
  drawChanged('live-recent', recentRows(recent));
}

function addressTable(ips: LiveReply['ips']): Markup {
  // The short region code comes before the name; with neither, the cell gets undefined, not an
  // empty text.
  const rows = ips.map(address => ({
    IP: address.ip_address,
    region: address.region_code || address.region_name || undefined,
    requests: address.request_count,
    endpoints: address.endpoint_count,
    failures: address.failures,
    'last seen': time(address.last_seen_time),
  }));
  return renderDataTable(['IP', 'region', 'requests', 'endpoints', 'failures', 'last seen'], rows);
}

function userTable(users: LiveReply['users']): Markup {
  // Someone without a company is listed under System. Only null and undefined lead there, so an id
  // of 0 would still be shown as a number.
  const rows = users.map(user => ({
    user: user.user_name,
    company: String(user.company_id ?? 'System'),
    requests: user.request_count,
    failures: user.failures,
    'last path': user.latest_path,
    'last seen': time(user.last_seen_time),
  }));
  return renderDataTable(['user', 'company', 'requests', 'failures', 'last path', 'last seen'], rows);
}

function sessionTable(sessions: LiveReply['sessions']): Markup {
  // Built from its own list in the reply, so these rows need not match the users table, which
  // covers recent requests.
  const rows = sessions.map(session => ({
    user: session.user_name,
    email: session.email,
    role: session.role,
    company: String(session.company_id ?? 'System'),
    sessions: session.session_count,
    'first session': time(session.first_session_time),
    'latest expiry': time(session.latest_expiry),
  }));
  return renderDataTable(['user', 'email', 'role', 'company', 'sessions', 'first session', 'latest expiry'], rows);
}

function recentRows(recent: LiveReply['recent']): Markup {
  if (!recent.length) return html`<li class="empty">No recent access.</li>`;
  // The last part names the user if known, else the address, and Guest when both are empty. The
  // order is that of the reply.
  const rows = recent.map(
    ({ start_time, status_code, method, path, user_name, ip_address }) => html`<li>
      <time>${shortTime(start_time)}</time><span class="badge status ${statusClass(status_code)}">${status_code}</span>
      <b title="${path}">${method} ${path}</b><span>${user_name || ip_address || 'Guest'}</span></li>`,
  );
  return html`${raw(rows)}`;
}
