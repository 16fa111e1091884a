/*
 * Runs the staff page: it reads the session, switches between the login form and the workspace,
 * and mounts the QR studio for an employee whose resources include it. The employee variable is
 * the state that the functions share; it is set on sign-in, dropped on sign-out, and decides how a
 * failed request is shown. Calls to the server go through request, which turns a 401 into the
 * signed-out page while somebody is signed in.
 */
import { every } from '../../shared/page/every';
import { type DataOf, moduleRequest, type RequestError } from '../../shared/requests/module-request';
import type { SentTo } from '../../shared/requests/service';
import type { Employee } from '../../shared/requests/service/consoles/staff';

const BASE = '/api/zorim/ext';
const STUDIO = 'qr-studio';
const CHECK = 120_000;

let employee: Employee | undefined;

const element = <Found extends HTMLElement = HTMLElement>(id: string) => document.getElementById(id) as Found;

/** The studio keeps its controller on its host. */
type StudioHost = Parameters<NonNullable<typeof globalThis.KuvoQrStudio>['mount']>[0];
const studioHost = () => element<StudioHost>('ext-qr-studio-host');

function writeLine(id: string, text: string, isFailure = false): void {
  const line = element(id);
  line.textContent = text;
  line.hidden = !text;
  line.classList.toggle('error', isFailure);
}

const ask = moduleRequest(BASE, 'The request could not be completed.');

async function request<Data>(route: string, body?: object): Promise<Data> {
  try {
    return await ask<Data>(route, body);
  } catch (error) {
    // A 401 ends a session only if there is one. Without an employee, as with a refused sign-in,
    // the caller alone decides what to show. The error is thrown on in both cases.
    if ((error as RequestError).status === 401 && employee) showSignedOut('Your session expired. Sign in again.');
    throw error;
  }
}

function showSignedIn(who: Employee): void {
  // Set before anything is drawn, because mayUseStudio reads it for the buttons and again in
  // chooseView.
  employee = who;
  element('ext-loading').hidden = true;
  element('ext-login').hidden = true;
  element('ext-workspace').hidden = false;
  for (const button of navigation()) if (button.dataset['extView'] === STUDIO) button.hidden = !mayUseStudio();
  element('ext-username').textContent = `${who.name} · ${who.username}`;
  element<HTMLFormElement>('ext-login-form')['password'].value = '';
  writeLine('ext-message', '');
  // An address without a view would show an empty page.
  chooseView(location.hash.slice(1) || STUDIO);
}

function showSignedOut(message = ''): void {
  studioHost()._qrStudio?.clear();
  employee = undefined;
  element('ext-loading').hidden = true;
  element('ext-workspace').hidden = true;
  element('ext-login').hidden = false;
  element('ext-username').textContent = '';
  element<HTMLFormElement>('ext-login-form')['password'].value = '';
  writeLine('ext-login-error', message);
}

const navigation = () => document.querySelectorAll<HTMLElement>('[data-ext-view]');
const mayUseStudio = () => employee?.resources?.includes('qr_studio') === true;

/** Chosen again, the studio reads its data anew. */
function chooseView(name: string): void {
  // Any other name, or an employee without the resource, hides the studio and clears its
  // controller.
  const isStudio = name === STUDIO && mayUseStudio();
  element('ext-qr-studio').hidden = !isStudio;
  if (isStudio) globalThis.KuvoQrStudio!.mount(studioHost(), { base: `${BASE}/qr-studio` });
  else studioHost()._qrStudio?.clear();
  // When the studio is not shown, only its own button loses the mark; the buttons of other views
  // keep what they have.
  for (const button of navigation())
    if (isStudio && button.dataset['extView'] === STUDIO) button.setAttribute('aria-current', 'page');
    else if (isStudio || button.dataset['extView'] === STUDIO) button.removeAttribute('aria-current');
  // Replacing the entry adds no step to the history and fires no hashchange.
  if (isStudio) history.replaceState(history.state, '', `#${STUDIO}`);
}

async function signIn(form: HTMLFormElement): Promise<void> {
  const button = form.querySelector('button')!;
  button.disabled = true;
  writeLine('ext-login-error', '');
  const { username, password } = Object.fromEntries(new FormData(form)) as SentTo<'POST /api/zorim/ext/login'>;
  try {
    showSignedIn(await request<DataOf<'POST /api/zorim/ext/login'>>('/login', { username, password }));
  } catch (error) {
    writeLine('ext-login-error', (error as Error).message);
  } finally {
    button.disabled = false;
  }
}

async function signOut(): Promise<void> {
  try {
    await request('/logout', {});
    showSignedOut();
  } catch (error) {
    // After a 401, request has already shown the login form with its message and dropped the
    // employee, so nothing is left to say here.
    if (employee) writeLine('ext-message', (error as Error).message, true);
  }
}

export function startWorkspace(): void {
  element('ext-login-form').addEventListener('submit', event => {
    event.preventDefault();
    signIn(event.currentTarget as HTMLFormElement);
  });
  element('ext-logout').addEventListener('click', signOut);
  for (const button of navigation()) button.addEventListener('click', () => chooseView(button.dataset['extView']!));
  // Any failure of this first read leads to the login form without a message, since no employee is
  // known yet.
  request<DataOf<'GET /api/zorim/ext/session'>>('/session').then(showSignedIn, () => showSignedOut());
  every(CHECK, null, () => {
    // The answer is not used: the call is made for the 401 that request acts on. Other failures
    // are dropped, and the employee stays signed in.
    if (employee) request('/session').catch(() => {});
  });
}
