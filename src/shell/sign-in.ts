/*
 * Sends what is typed on the sign-in screen to the service and leads on to what comes next. A
 * submitted login form goes through signIn to submitPosLogin, which shows the progress, sends the
 * request and then runs the caller's success step: the temporary password form or bootstrap. A
 * failure ends as a toast. The attempt under way is shared by the module, so a second submit sends
 * no second request. The screen's elements must be in the page before setupSignIn runs.
 */
import { androidPosHost } from './android-host';
import { type AuthTab, showAuth } from './app-shell';
import { bootstrap } from './bootstrap';
import { $, $$ } from './dom';
import { languageText } from './language';
import { toast } from './notices';
import { signOutWorkAccount } from './pending';
import { api, type RequestOptions } from './request';
import { configurePosLoginPassword } from './sign-in-password';

interface SignInReply {
  /** The account still has a temporary password. */
  password_change_required?: boolean;
}

type Fields = Record<string, string>;

const SIGNING_IN = {
  en: 'Signing in…',
  id: 'Sedang masuk…',
  'zh-CN': '正在登录…',
  ko: '로그인 중…',
  ja: 'サインイン中…',
};

const NOT_AVAILABLE = 'This is not available yet.';

/**
 * Stays set until the success step has settled too, so a running bootstrap still counts as signing
 * in.
 */
let signingIn: Promise<void> | undefined;

/** Binds the tabs and forms of the sign-in screen. */
export function setupSignIn(): void {
  for (const button of $$('[data-auth-tab]'))
    button.addEventListener('click', () => showAuth(button.dataset['authTab'] as AuthTab));
  $('#forgot-password-request')!.addEventListener('click', openForgotPassword);
  $('#temporary-password-signout')!.addEventListener('click', () => void signOutWorkAccount());
  for (const id of ['otp-request', 'resend-reset-code'])
    $(`#${id}`)!.addEventListener('click', () => toast(NOT_AVAILABLE, 'error'));
  for (const form of $$<HTMLFormElement>('.auth-form')) {
    form.addEventListener('submit', event => {
      event.preventDefault();
      // Forms other than the login form reject at once, so that one catch turns both cases into a
      // toast.
      const submit = form.id === 'login-form' ? signIn(form) : Promise.reject(new Error(NOT_AVAILABLE));
      submit.catch((failure: Error) => toast(failure.message, 'error'));
    });
  }
}

function openForgotPassword(): void {
  const address = $<HTMLInputElement>('#login-form [name="email"]')!.value.trim();
  // Text without an @ is not carried over: "cashier1" leaves the field empty.
  $<HTMLInputElement>('#forgot-password-form [name="email"]')!.value = address.includes('@') ? address : '';
  showAuth('forgot-password');
}

async function signIn(form: HTMLFormElement): Promise<void> {
  const fields = Object.fromEntries(new FormData(form)) as Fields;
  await submitPosLogin('/auth/login', fields, async ({ password_change_required }) => {
    configurePosLoginPassword(true);
    if (password_change_required) showAuth('temporary-password');
    else await bootstrap();
  });
}

/** Signs in; a second call while one runs joins it. */
export function submitPosLogin(
  path: '/auth/login' | '/auth/verify-otp',
  body: Fields,
  success: (reply: SignInReply) => Promise<void>,
): Promise<void> {
  // The path, body and success step of the joining call are dropped; it settles as the first one
  // does.
  if (signingIn) return signingIn;
  const endProgress = showPosLoginProgress(path);
  const attempt = api<SignInReply>(path, signInRequest(path, body))
    .then(success)
    .finally(() => {
      // Promise callbacks wait for the current code to end, so `attempt` and `signingIn` are both
      // set by now.
      if (signingIn !== attempt) return;
      signingIn = undefined;
      endProgress();
    });
  signingIn = attempt;
  return attempt;
}

function signInRequest(path: string, body: Fields): RequestOptions {
  const request = { method: 'POST', timeoutMs: 15_000 };
  // In the Android host a login goes out form-encoded, so { email: 'a b' } becomes email=a+b;
  // other requests carry JSON.
  if (!androidPosHost() || path !== '/auth/login') return { ...request, body: JSON.stringify(body) };
  return {
    ...request,
    cache: 'no-store',
    headers: { 'Content-Type': 'application/x-www-form-urlencoded;charset=UTF-8' },
    body: new URLSearchParams(body).toString(),
  };
}

/** Says that the sign-in is under way; the returned function takes it back. */
export function showPosLoginProgress(path: string): () => void {
  const form = $(path === '/auth/verify-otp' ? '#otp-form' : '#login-form');
  const button = form && $<HTMLButtonElement>('[type="submit"]', form);
  const line = form && $('[data-auth-progress]', form);
  if (!button || !line) return () => undefined;

  // A button that was disabled before the attempt is still disabled after it.
  const wasDisabled = button.disabled;
  // Without the focus, the on-screen keyboard closes.
  if (androidPosHost() && form.contains(document.activeElement)) (document.activeElement as HTMLElement).blur();
  button.disabled = true;
  button.dataset['authBusy'] = '';
  line.textContent = languageText(SIGNING_IN);
  line.hidden = false;
  return () => {
    button.disabled = wasDisabled;
    delete button.dataset['authBusy'];
    line.textContent = '';
    line.hidden = true;
  };
}
