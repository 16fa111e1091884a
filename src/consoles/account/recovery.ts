/*
 * Runs the recovery of a forgotten console password next to the sign-in form. One record holds the
 * link's token, whether a link was opened, and which panel shows; opening a panel and going back
 * to sign-in keep that record and the page in step. The link has to be read before the sign-in
 * form is shown, since onLoginShown picks the panel from it. A reset sends the kept token along
 * with the typed passwords.
 */
import type { DataOf, RequestError } from '../../shared/requests/module-request';
import { isRefusal } from '../../shared/requests/refusal';
import type { SentTo } from '../../shared/requests/service';
import { accountRequest } from './account-request';

const LINK = '#reset-password=';
const MAY_BE_CHANGED =
  'The connection was lost. Your password may have been changed all the same: try to sign in with it, or send it again.';
const INVALID_LINK = 'This reset link is invalid. Request a new recovery email.';

/** Where the recovery of a forgotten password stands. */
const recovery = { token: '', hasLink: false, mode: '' as '' | 'forgot' | 'reset' };

/**
 * The cast hides a missing element, so the page must contain each id used here.
 */
const element = <Found extends HTMLElement = HTMLElement>(id: string) => document.getElementById(id) as Found;

export function hasRecoveryLink(): boolean {
  return recovery.hasLink;
}

/** The token stays neither in the address nor in the history. */
export function readRecoveryLink(): boolean {
  const { hash, pathname, search } = location;
  if (!hash.startsWith(LINK)) return false;
  const token = hash.slice(LINK.length);
  recovery.hasLink = true;
  // A malformed token becomes empty while hasLink stays true. That pair is what later opens the
  // "forgot" panel with the invalid-link message.
  recovery.token = /^[\w-]{43}$/.test(token) ? token : '';
  history.replaceState(history.state, '', pathname + search);
  return true;
}

function openPanel(mode: 'forgot' | 'reset'): void {
  recovery.mode = mode;
  element('zorim-login').hidden = true;
  element('zorim-recovery').hidden = false;
  element('zorim-reset-form').hidden = mode !== 'reset';
  element('zorim-recovery-send').hidden = mode !== 'forgot';
  element('zorim-recovery-title').textContent =
    mode === 'reset' ? 'Choose a new password' : 'Recover your console password';
  // Opening a panel overwrites the message line, so a message meant to stay has to be written
  // afterwards.
  tell(recovery.hasLink && !recovery.token ? INVALID_LINK : '');
  element<HTMLInputElement>('login-password').value = '';
}

export function backToSignIn(message = ''): void {
  // The token is forgotten here too, so after going back a reset needs a newly opened link.
  Object.assign(recovery, { token: '', hasLink: false, mode: '' });
  element<HTMLFormElement>('zorim-reset-form').reset();
  element('zorim-recovery').hidden = true;
  element('zorim-login').hidden = false;
  element('login-error').textContent = message;
  element<HTMLInputElement>('login-password').value = '';
}

/** A message that was just written to the sign-in form stays. */
export function onLoginShown(): void {
  // A usable token opens the reset form, a bad one the request for a new email. Without a link, a
  // panel that somebody already opened stays as it is.
  if (recovery.hasLink) openPanel(recovery.token ? 'reset' : 'forgot');
  else if (!recovery.mode) backToSignIn(element('login-error').textContent ?? '');
}

export function bindRecovery(): void {
  element('zorim-forgot-password').addEventListener('click', () => openPanel('forgot'));
  element('zorim-recovery-back').addEventListener('click', () => backToSignIn());
  element('zorim-recovery-send').addEventListener('click', sendLink);
  element('zorim-reset-form').addEventListener('submit', event => {
    event.preventDefault();
    resetPassword(event.currentTarget as HTMLFormElement);
  });
}

async function sendLink(): Promise<void> {
  const button = element<HTMLButtonElement>('zorim-recovery-send');
  // Off until the reply is in, so a second press can't send another email meanwhile.
  button.disabled = true;
  tell('Sending recovery email…');
  try {
    tell((await accountRequest<DataOf<'POST /api/zorim/account/forgot-password'>>('/forgot-password', {})).message);
  } catch (error) {
    tell((error as Error).message);
  } finally {
    button.disabled = false;
  }
}

async function resetPassword(form: HTMLFormElement): Promise<void> {
  const button = form.querySelector('button')!;
  const passwords = Object.fromEntries(new FormData(form)) as Record<'new_password' | 'confirm_password', string>;
  button.disabled = true;
  tell('Saving your new password…');
  try {
    const { message } = await accountRequest<DataOf<'POST /api/zorim/account/reset-password'>>('/reset-password', {
      token: recovery.token,
      ...passwords,
    } satisfies SentTo<'POST /api/zorim/account/reset-password'>);
    backToSignIn(message);
  } catch (error) {
    const { code, message } = error as RequestError;
    if (code === 'ZORIM_RESET_INVALID') {
      // The rejected token is dropped, and hasLink with it, so that openPanel doesn't put its own
      // invalid-link text up.
      Object.assign(recovery, { token: '', hasLink: false });
      openPanel('forgot');
    }
    // Comes after openPanel, which would otherwise clear it. Without a clear refusal the password
    // may have been saved, so the text says so; the token is kept for sending it again.
    tell(isRefusal(error) ? message : MAY_BE_CHANGED);
  } finally {
    // Both passwords are emptied whatever the outcome, so another try means typing them again.
    form.reset();
    button.disabled = false;
  }
}

function tell(message: string): void {
  element('zorim-recovery-message').textContent = message;
}
