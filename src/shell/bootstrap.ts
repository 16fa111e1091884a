/*
 * Reads the session from the server into `state.boot`, shows the shell and goes on to the outlet
 * choice or the first route. The state is set first because `showApp` reads it. A failure in one
 * of these steps ends in `showStartFailure`, which picks a sign-in form or the splash's failure.
 */
import type { Boot } from '../shared/records';
import { androidPosHost } from './android-host';
import { ApiError } from './api-error';
import { showApp, showAuth } from './app-shell';
import { toast } from './notices';
import { openOutletSelector, route } from './pending';
import { api, type RequestOptions } from './request';
import { state } from './state';

/** Turns a loaded page into a working session, or ends in the sign-in screen or the splash's failure. */
export async function bootstrap(): Promise<void> {
  try {
    globalThis.KuvoAppStartup?.stage('server');
    state.boot = await api<Boot>('/api/bootstrap', sessionRead());
    rememberUser(state.boot.user.id);
    showApp();
    const { session, stores } = state.boot;
    // With a single store there is nothing to choose. Both branches are awaited, or their failures
    // would slip past the `catch`.
    if (session.requires_outlet_selection && stores.length > 1) await openOutletSelector(route);
    else await route();
  } catch (failure) {
    showStartFailure(failure as Error);
  }
}

function sessionRead(): RequestOptions {
  // `no-store` keeps an answer from the browser's cache from passing for the current session.
  return androidPosHost() ? { timeoutMs: 4500, cache: 'no-store' } : { timeoutMs: 12_000 };
}

function rememberUser(id: number): void {
  try {
    localStorage.setItem('nalvo.pos.authenticated-user.v1', String(id));
    localStorage.removeItem('nalvo.pos.signed-out.v1');
  } catch {
    // Without storage the device only can't reopen this session by itself.
  }
}

function showStartFailure(failure: Error): void {
  // Other errors have neither status nor code and so end in the last branch. The code is looked at
  // before the status, so a 401 that carries it still leads to the password form.
  const { status, code } = failure instanceof ApiError ? failure : {};
  if (code === 'PASSWORD_CHANGE_REQUIRED') showAuth('temporary-password');
  else if (status === 401) showAuth();
  else {
    globalThis.KuvoAppStartup?.fail(failure.message);
    toast(failure.message, 'error');
  }
}
