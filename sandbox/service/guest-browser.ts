import type { Context } from 'hono';
import { getCookie, setCookie } from 'hono/cookie';
import { newToken, tokenDigest } from './secrets';

const NAME = 'kuvo_guest';
const YEAR = 365 * 24 * 3600;

/** Which browser a guest orders with. It has nothing to do with the staff's sign-in: owners try their own menu. */
export function guestOf(c: Context): string {
  return tokenDigest(getCookie(c, NAME) ?? nameGuest(c));
}

/** The browser is somebody new, who has ordered nothing. */
export function forgetGuest(c: Context): void {
  nameGuest(c);
}

function nameGuest(c: Context): string {
  const token = newToken();
  setCookie(c, NAME, token, { httpOnly: true, sameSite: 'Lax', path: '/', maxAge: YEAR });
  return token;
}
