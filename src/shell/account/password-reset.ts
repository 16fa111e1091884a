/*
 * Leads somebody without a password from the sign-in form to a mailed code and on to a new
 * password. The address travels in state.resetEmail: requesting a code sets it, resending and
 * resetting read it, and a successful reset clears it and hands the address back to the sign-in
 * form.
 */
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import { MAIL_MS } from '../../shared/requests/time-limit';
import { toast } from '../dialogs/notices';
import { $ } from '../dom';
import { api } from '../request/request';
import { state } from '../state';
import { tr } from '../texts/language';
import { type AddressTexts, showAddressNotice } from './address-notice';
import { awaitsSignIn, showAuth } from './auth-screen';
import { forgetCode, typedAddress } from './one-time-code';
import { hintAfterUnheard } from './unheard-press';

/**
 * The address stands between the two halves; Korean and Japanese open with it, so their first half
 * is empty.
 */
const CODE_SENT: AddressTexts = {
  en: ['If ', ' belongs to an active account, we sent a six-digit reset code.'],
  id: ['Jika ', ' digunakan akun aktif, kami telah mengirim kode reset enam digit.'],
  'zh-CN': ['如果 ', ' 对应有效账户，我们已发送六位重置验证码。'],
  ko: ['', '이(가) 활성 계정이면 6자리 재설정 코드를 보냈습니다.'],
  ja: ['', 'が有効なアカウントの場合、6桁のリセットコードを送信しました。'],
};

export function openForgotPassword(): void {
  const typed = typedAddress();
  // The sign-in field may hold a phone number, which can't receive the mail: only text with an @
  // is carried over.
  $<HTMLInputElement>('#forgot-password-form [name="email"]')!.value = typed.includes('@') ? typed : '';
  showAuth('forgot-password');
}

/** Has a code sent with which the account gets a new password. */
export async function requestPasswordReset(email: string): Promise<ReplyTo<'POST /auth/forgot-password'>> {
  const body = JSON.stringify({ email } satisfies SentTo<'POST /auth/forgot-password'>);
  const request = { method: 'POST', timeoutMs: MAIL_MS, body };
  const reply = await api<ReplyTo<'POST /auth/forgot-password'>>('/auth/forgot-password', request);
  // The person may have left the sign-in while the mail was being sent; then neither the screen
  // nor the state is touched.
  if (!awaitsSignIn()) return reply;
  state.resetEmail = reply.email;
  // A new code leaves the focus to whoever types the password already.
  if (!document.activeElement?.matches('#reset-password-form input')) showAuth('reset-password');
  forgetCode('reset-password-form');
  showAddressNotice($('#reset-password-message')!, CODE_SENT, reply.email);
  return reply;
}

export async function resendResetCode(): Promise<void> {
  // Without a remembered address, as after a finished reset, the person has to enter one first.
  if (!state.resetEmail) {
    showAuth('forgot-password');
    return;
  }
  await requestPasswordReset(state.resetEmail);
  toast(tr('A new reset code has been sent.'));
}

export async function resetPassword(fields: Record<string, string>, form: HTMLFormElement): Promise<void> {
  // Checked before anything is sent, so a typing slip doesn't use up the code.
  requireSamePasswords(fields);
  const email = state.resetEmail;
  const body = JSON.stringify({ email, ...fields });
  const request = api<ReplyTo<'POST /auth/reset-password'>>('/auth/reset-password', { method: 'POST', body });
  // A code works once.
  const hint = 'Your password may be the new one already: try to sign in with it.';
  const { message } = await hintAfterUnheard(request, `${email} ${fields['otp']}`, hint);
  $<HTMLInputElement>('#login-form [name="email"]')!.value = email ?? '';
  $<HTMLInputElement>('#login-form [name="password"]')!.value = '';
  form.reset();
  // Cleared only after success: a failed attempt throws earlier and keeps the address for another
  // try or a new code.
  state.resetEmail = null;
  if (awaitsSignIn()) showAuth();
  toast(message);
}

/**
 * Only compares the two entries; how long or strong the password is plays no part here.
 */
export function requireSamePasswords({ password, confirm_password }: Record<string, string>): void {
  if (password !== confirm_password) throw new Error(tr('Passwords do not match.'));
}
