import { androidPosHost } from '../android-host';
import { $, $$ } from '../dom';

/** Whoever comes to the sign-in screen after a session must not find a password there. */
export function forgetPasswords(): void {
  for (const field of $$<HTMLInputElement>('#auth-screen [type="password"]')) field.value = '';
}

/** Prepares the password field; a shared register keeps no password in it. */
export function configurePosLoginPassword(clear = false): void {
  const password = $<HTMLInputElement>('#login-form [name="password"]');
  if (!password) return;
  password.type = 'password';
  password.setAttribute('autocapitalize', 'none');
  password.setAttribute('autocorrect', 'off');
  password.spellcheck = false;
  if (clear && androidPosHost()) password.value = '';
}
