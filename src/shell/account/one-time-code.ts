import type { SentTo } from '../../shared/requests/service';
import type { SignInReply } from '../../shared/requests/service/accounts';
import { MAIL_MS } from '../../shared/requests/time-limit';
import { $ } from '../dom';
import { api } from '../request/request';
import { state } from '../state';
import { tr } from '../texts/language';
import { type AddressTexts, showAddressNotice } from './address-notice';
import { awaitsSignIn, showAuth } from './auth-screen';
import { submitPosLogin } from './sign-in';
import { hintAfterUnheard } from './unheard-press';

const CODE_SENT: AddressTexts = {
  en: ['We sent a six-digit code to ', '.'],
  id: ['Kami mengirim kode enam digit ke ', '.'],
  'zh-CN': ['我们已向 ', ' 发送六位验证码。'],
  ko: ['', '로 6자리 코드를 보냈습니다.'],
  ja: ['', 'に6桁のコードを送信しました。'],
};

/** Asks for the code that was sent to the address. */
export function beginOtp(email: string): void {
  if (!awaitsSignIn()) return;
  state.otpEmail = email;
  showAuth('otp');
  forgetCode('otp-form');
  showAddressNotice($('#otp-message')!, CODE_SENT, email);
}

/** A new code is on its way: the last one would only fill its field. */
export function forgetCode(form: string): void {
  $<HTMLInputElement>(`#${form} [name="otp"]`)!.value = '';
}

/** Has a code sent to the address in the sign-in form. */
export async function requestOtp(): Promise<void> {
  const email = typedAddress();
  if (!email.includes('@')) throw new Error(tr('Enter your email address to use an email code.'));
  // Some browsers leave the focus where it was: from now on, it tells who types a password after all.
  (document.activeElement as HTMLElement | null)?.blur();
  await api('/auth/request-otp', {
    method: 'POST',
    timeoutMs: MAIL_MS,
    body: JSON.stringify({ email } satisfies SentTo<'POST /auth/request-otp'>),
  });
  // What is being typed would go on in the field of the code, which shows it.
  const password = $<HTMLInputElement>('#login-form [name="password"]')!;
  if (document.activeElement !== password || !password.value) beginOtp(email);
}

export function verifyOtp(otp: string, success: (reply: SignInReply) => Promise<void>): Promise<void> {
  const email = state.otpEmail ?? '';
  const hint = 'Your address may be confirmed by now. Then sign in with your password.';
  return hintAfterUnheard(submitPosLogin('/auth/verify-otp', { email, otp }, success), `${email} ${otp}`, hint);
}

/** What stands in the sign-in form: an address or a phone number. */
export function typedAddress(): string {
  return $<HTMLInputElement>('#login-form [name="email"]')!.value.trim();
}
