/*
 * Sends a sign-in by password or by code and sees to it that one attempt runs at a time. The
 * running attempt is kept in module state together with the function that takes back its progress
 * display; both are released when it settles, or earlier when endSignIn is called. A refusal
 * because the account is in use can lead to a second attempt that names the session to replace.
 */
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import type { SignInReply } from '../../shared/requests/service/accounts';
import { androidPosHost } from '../android-host';
import { toast } from '../dialogs/notices';
import { $ } from '../dom';
import { api, type RequestOptions } from '../request/request';
import { languageText } from '../texts/language';
import { showPosAccountInUse } from './account-in-use';

export type SignInPath = '/auth/login' | '/auth/verify-otp';
type Fields = SentTo<`POST ${SignInPath}`>;

/** A slow service opens as well. */
export const SIGN_IN_MS = 15_000;

const SIGNING_IN = {
  en: 'Signing in…',
  id: 'Sedang masuk…',
  'zh-CN': '正在登录…',
  ko: '로그인 중…',
  ja: 'サインイン中…',
};

let signingIn: Promise<void> | undefined;
let endProgress = (): void => undefined;

export const isSigningIn = (): boolean => !!signingIn;

/** The application is open. What it still loads must not keep the next person from signing in. */
export function endSignIn(): void {
  signingIn = undefined;
  endProgress();
}

/** Signs in; a second call while one runs joins it. */
export function submitPosLogin(
  path: SignInPath,
  body: Fields,
  success: (reply: SignInReply) => Promise<void>,
): Promise<void> {
  // The path, fields and callback of a joining call are dropped; those of the first one count.
  if (signingIn) return signingIn;
  endProgress = showPosLoginProgress(path);
  const attempt = signIn(path, body, success).finally(() => {
    // An attempt ended early may settle while a newer one runs, and must not clear that one's
    // state.
    if (signingIn === attempt) endSignIn();
  });
  signingIn = attempt;
  return attempt;
}

async function signIn(path: SignInPath, body: Fields, success: (reply: SignInReply) => Promise<void>): Promise<void> {
  let reply: SignInReply;
  try {
    reply = await api<ReplyTo<`POST ${SignInPath}`>>(path, signInRequest(path, body));
  } catch (failure) {
    // Runs when a register is chosen. The first promise no longer reports to anyone, so this
    // attempt catches its own failure.
    const releaseOther = (session: number) => {
      submitPosLogin(path, { ...body, replace_pos_session_id: session }, success).catch((failure: Error) =>
        toast(failure.message, 'notice'),
      );
    };
    if (showPosAccountInUse(failure, releaseOther)) return;
    throw failure;
  }
  // Stands outside the try, so an error while opening is not taken for a refused sign-in.
  await success(reply);
}

function signInRequest(path: SignInPath, body: Fields): RequestOptions {
  const request = { method: 'POST', timeoutMs: SIGN_IN_MS };
  // Just the password login on the Android host is form-encoded; codes go as JSON there too.
  if (!androidPosHost() || path !== '/auth/login') return { ...request, body: JSON.stringify(body) };
  return {
    ...request,
    cache: 'no-store',
    headers: { 'Content-Type': 'application/x-www-form-urlencoded;charset=UTF-8' },
    body: new URLSearchParams(Object.entries(body).map(([name, value]) => [name, String(value)])).toString(),
  };
}

/** Says that the sign-in is under way; the returned function takes it back. */
function showPosLoginProgress(path: string): () => void {
  const form = $(path === '/auth/verify-otp' ? '#otp-form' : '#login-form');
  const button = form && $<HTMLButtonElement>('[type="submit"]', form);
  const line = form && $('[data-auth-progress]', form);
  if (!button || !line) return () => undefined;

  // Remembered so that the end restores the earlier state and does not simply enable the button.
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
