/*
 * Takes the console from its boot screen to the sign-in form or the working shell, and back. boot
 * and signIn both hand the service's session to configureSession before they call showConsole,
 * because the timers and the view started there depend on state.session. The ways back to the form
 * meet in showLogin, which drops the session, leaves the views and stops the timers. signOut shows
 * the form without waiting for the service, so signIn waits for that answer first.
 */
import { refreshMigrationStatusDisplay } from '../../migration/center/runs';
import type { DataOf, RequestError } from '../../shared/requests/module-request';
import type { SentTo } from '../../shared/requests/service';
import type { OperatorSession } from '../../shared/requests/service/consoles/operator';
import { withinTime } from '../../shared/requests/time-limit';
import { stopFollowingExport } from '../database/database-exports';
import { forgetSqlResult } from '../database/sql-console';
import { loadHealth } from '../monitoring/health';
import { time } from './format';
import { $, $$ } from './markup';
import { showIdentity, showMigrationWorkspace } from './migration-workspace';
import { api } from './request';
import { startTimer, state, stopAllTimers, stopTimer } from './state';
import { toast } from './toast';
import { switchView } from './view-switch';
import { isMigrationPath, VIEWS, viewAfterSignIn } from './views';

/**
 * Milliseconds until the boot screen admits that the first reply is late; the request itself goes
 * on.
 */
const SLOW_START = 8000;
const CLOCK = 1000;
const HEALTH = 10_000;
const SIGN_OUT = 15_000;

type Screen = 'console-boot' | 'login-shell' | 'console-shell';

export async function boot(): Promise<void> {
  // A recovery link goes before a session: the service isn't even asked who is signed in.
  if (globalThis.KuvoZorimAccount?.hasRecoveryLink()) return showLogin();
  const slow = setTimeout(() => {
    tellStart(
      'Still connecting…',
      'The server is taking longer to respond. Any migration continues from its saved checkpoints; you can wait here or reload this page.',
    );
  }, SLOW_START);
  try {
    configureSession(await api<DataOf<'GET /api/zorim/session'>>('/api/zorim/session'));
    showConsole();
  } catch (error) {
    // The request has shown the sign-in screen already.
    if ((error as RequestError).status === 401) return;
    tellStart(
      'Could not connect to the command center',
      'Reload this page to try again. Reloading does not restart or delete a migration.',
    );
  } finally {
    // Otherwise the notice of a slow start could later replace the failure told above.
    clearTimeout(slow);
  }
}

function tellStart(title: string, message: string): void {
  $('#console-boot-title')!.textContent = title;
  $('#console-boot-message')!.textContent = message;
}

function configureSession(session: OperatorSession): void {
  state.session = session;
  const allowed = !session.migration_only;
  // Set before the event goes out, so a listener finds the page up to date. The staff accounts
  // view reads this text and mounts only on 'true'.
  document.body.dataset['migrationTransferAllowed'] = String(allowed);
  document.dispatchEvent(new CustomEvent('nalvo-transfer-session', { detail: { allowed } }));
  document.body.classList.toggle('migration-only', !allowed);
  if (allowed) {
    showIdentity(session.name ?? 'Operator', 'Platform operator');
    return;
  }
  // state.view is set by hand below, so switchView would take the migration view for the one
  // already open and would not leave the former one.
  leaveAllViews();
  state.view = 'migration';
  showMigrationWorkspace(session);
}

function showConsole(): void {
  // Asked again, since boot and signIn have waited for the service in the meantime.
  if (globalThis.KuvoZorimAccount?.hasRecoveryLink()) {
    showLogin();
    return;
  }
  globalThis.KuvoZorimAccount?.onConsoleShown();
  showScreen('console-shell');
  const tick = () => {
    $('#top-clock')!.textContent = time(Date.now());
    refreshMigrationStatusDisplay();
  };
  tick();
  startTimer('clock', CLOCK, tick);
  // A timer of an earlier session has to go even when no new one follows, as with a migration-only
  // session.
  stopTimer('health');
  if (!state.session?.migration_only) startTimer('health', HEALTH, readHealth);
  // state.view already has this name, so switchView leaves nothing and just enters the view.
  switchView(state.view);
}

/** The top bar tells of trouble on every view, but the two that must not be slowed down. */
function readHealth(): void {
  if (state.view !== 'migration' && state.view !== 'migration2') loadHealth();
}

/** The service knows the session no more. Whoever types a password already isn't disturbed. */
export function sessionEnded(): void {
  if ($('#login-shell')!.hidden) showLogin();
}

/** Nothing of the session that ended runs on, stays to be read or lies over the form. */
function showLogin(): void {
  const isMigration = state.session?.migration_only || isMigrationPath(location.pathname);
  // From here on a late 401 to a request made under the old session no longer matches in api, and
  // doesn't bring up the form a second time.
  state.session = null;
  leaveAllViews();
  stopFollowingExport();
  for (const dialog of $$<HTMLDialogElement>('dialog[open]')) dialog.close();
  showScreen('login-shell');
  globalThis.KuvoZorimAccount?.onLoginShown();
  stopAllTimers();
  // replace takes the workspace's entry out of the history, so the Back button doesn't return to
  // it.
  if (isMigration) location.replace('/login');
  else requestAnimationFrame(() => $('#login-username')?.focus());
}

function leaveAllViews(): void {
  // Runs for views that were never opened as well, so a view's leave must bear being called
  // without an enter.
  for (const view of VIEWS) view.leave?.();
}

function showScreen(shown: Screen): void {
  for (const screen of ['console-boot', 'login-shell', 'console-shell'] satisfies Screen[])
    $(`#${screen}`)!.hidden = screen !== shown;
}

/** The session ended elsewhere: by a new password, or for a recovery link. */
export function forgetSession(message?: string): void {
  state.session = null;
  showLogin();
  if (message) toast(message);
}

export async function signIn(): Promise<void> {
  const button = $<HTMLButtonElement>('#login-button')!;
  const username = $<HTMLInputElement>('#login-username')!;
  const password = $<HTMLInputElement>('#login-password')!;
  const complaint = $('#login-error')!;
  button.disabled = true;
  button.textContent = 'Authenticating…';
  complaint.textContent = '';
  try {
    // Its reply would take the new session's cookie away.
    await leaving;
    const body = JSON.stringify({
      username: username.value,
      password: password.value,
    } satisfies SentTo<'POST /api/zorim/login'>);
    const session = await api<DataOf<'POST /api/zorim/login'>>('/api/zorim/login', {
      method: 'POST',
      body,
    });
    configureSession(session);
    // Emptied only after success: a refused sign-in leaves the password typed.
    password.value = '';
    // configureSession has already chosen the view of a migration-only session. For others the
    // address decides: #server opens server, an unknown hash overview.
    if (!session.migration_only) state.view = viewAfterSignIn(location.hash);
    showConsole();
    toast('Secure Zorim session started.');
  } catch (error) {
    // api doesn't call showLogin for a 401 from the sign-in address, so a wrong password ends here
    // as a message.
    complaint.textContent = (error as Error).message;
  } finally {
    button.disabled = false;
    button.textContent = 'Enter command center';
  }
}

/** The last sign-out, until it is answered. */
let leaving: Promise<void> | undefined;

/** Whoever walks away sees nothing of the console left, whatever the service does. */
export function signOut(): void {
  // Such a session isn't ended here; the button, relabelled "Back to provider", just leads away.
  if (state.session?.migration_only) {
    location.assign('/provider-operations.html');
    return;
  }
  forgetSqlResult();
  leaving = endSession();
  showLogin();
  toast('Signing out…');
}

async function endSession(): Promise<void> {
  const ask = (signal: AbortSignal) => api('/api/zorim/logout', { method: 'POST', body: '{}', signal });
  // Both outcomes become a boolean, so a failed sign-out doesn't reject the promise that signIn
  // awaits. A 401 counts as ended, because there is no session left to end.
  const hasEnded = await withinTime(SIGN_OUT, ask).then(
    () => true,
    error => (error as RequestError).status === 401,
  );
  if (hasEnded) return toast('Signed out.');
  const failure = 'The session could not be ended. Sign in and sign out again, or close the browser.';
  $('#login-error')!.textContent = failure;
  toast(failure, 'error');
}
