/*
 * Connects the tabs, buttons and forms of the sign-in screen to the calls that carry them out.
 * Form submits and the listed button actions run through one wrapper that shows a failure as an
 * error toast, so their handlers may simply throw. A password sign-in and a verified code both end
 * in the same step, which asks for a new password or starts the application. The screen must be
 * drawn before the binding runs, because the elements are looked up at that moment.
 */
import type { ReplyTo } from '../../shared/requests/service';
import type { SignInReply } from '../../shared/requests/service/accounts';
import { MAIL_MS } from '../../shared/requests/time-limit';
import { androidPosHost } from '../android-host';
import { withButtonOff, withSubmitOff } from '../dialogs/busy-button';
import { toast } from '../dialogs/notices';
import { $, $$ } from '../dom';
import { ApiError } from '../request/api-error';
import { api } from '../request/request';
import { bootstrap } from '../start/bootstrap';
import { type AuthTab, showAuth } from './auth-screen';
import { beginOtp, requestOtp, verifyOtp } from './one-time-code';
import { openForgotPassword, requestPasswordReset, resendResetCode, resetPassword } from './password-reset';
import { submitPosLogin } from './sign-in';
import { configurePosLoginPassword } from './sign-in-password';
import { signOutWorkAccount } from './sign-out';
import { showKuvoSignup } from './sign-up-greeting';
import { setTemporaryPassword } from './temporary-password';
import { hintAfterUnheard } from './unheard-press';

export type Fields = Record<string, string>;

/** What each form of the sign-in screen does with its fields. */
const SUBMITS: Record<AuthTab, (fields: Fields, form: HTMLFormElement) => Promise<unknown>> = {
  login: signIn,
  signup: (fields, form) => withSubmitOff(form, () => createCompany(fields)),
  otp: ({ otp }) => verifyOtp(otp!, enterSession),
  'forgot-password': ({ email }, form) => withSubmitOff(form, () => requestPasswordReset(email!)),
  'reset-password': (fields, form) => withSubmitOff(form, () => resetPassword(fields, form)),
  'temporary-password': setTemporaryPassword,
};

/**
 * The keys are element ids: an entry without its button on the page makes the setup throw.
 */
const CLICKS: Record<string, () => unknown> = {
  'otp-request': requestOtp,
  'forgot-password-request': openForgotPassword,
  'resend-reset-code': resendResetCode,
  'sell-on': () => bootstrap(),
  'temporary-password-signout': () => signOutWorkAccount({ confirmSignOut: false }),
};

/** Binds the sign-in screen; once, at the start. */
export function setupSignIn(): void {
  for (const button of $$('[data-auth-tab]'))
    button.addEventListener('click', () => showAuth(button.dataset['authTab'] as AuthTab));
  for (const [id, action] of Object.entries(CLICKS)) {
    const button = $<HTMLButtonElement>(`#${id}`)!;
    // The async arrow turns an error thrown at once by a plain action into a rejection, so that it
    // reaches the toast as well.
    button.addEventListener('click', () => void report(() => withButtonOff(button, async () => action())));
  }
  for (const [tab, submit] of Object.entries(SUBMITS)) {
    const form = $<HTMLFormElement>(`#${tab}-form`)!;
    form.addEventListener('submit', event => {
      // Without this the browser would send the form itself and load a new page.
      event.preventDefault();
      void report(() => submit(Object.fromEntries(new FormData(form)) as Fields, form));
    });
  }
  addEventListener('zavpos-language-change', () => {
    if (!$('#signup-form')!.hidden && !$('#auth-screen')!.hidden) showKuvoSignup();
  });
}

async function report(action: () => Promise<unknown>): Promise<void> {
  try {
    await action();
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

async function signIn(fields: Fields): Promise<void> {
  try {
    // The password field is dealt with before the session opens, since opening may take long or
    // fail.
    await submitPosLogin('/auth/login', fields as Record<'email' | 'password', string>, async reply => {
      configurePosLoginPassword(true);
      await enterSession(reply);
    });
  } catch (failure) {
    // Just this one refusal leads on to the code form; the others go up to the toast. The field
    // may hold a phone number, so an address named in the reply comes before what was typed.
    if (!(failure instanceof ApiError) || failure.code !== 'EMAIL_NOT_VERIFIED') throw failure;
    beginOtp(String(failure.payload['email'] || fields['email']));
  }
}

async function enterSession({ password_change_required }: SignInReply): Promise<void> {
  if (password_change_required) showAuth('temporary-password');
  else await bootstrap(true);
}

async function createCompany(fields: Fields): Promise<void> {
  // On the Android host no company is created: the typed fields are not sent and the sign-in
  // screen shows instead.
  if (androidPosHost()) {
    showAuth();
    return;
  }
  const request = api<ReplyTo<'POST /auth/signup'>>('/auth/signup', {
    method: 'POST',
    timeoutMs: MAIL_MS,
    body: JSON.stringify(fields),
  });
  const { email } = await hintAfterUnheard(request, fields['email']!, 'Sign in, and we send you a new code.');
  beginOtp(email || fields['email']!);
}
