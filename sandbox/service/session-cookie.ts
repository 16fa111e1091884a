import type { Context } from 'hono';
import { deleteCookie, getCookie, setCookie } from 'hono/cookie';
import type { Account } from './accounts';
import type { RequestContext, Service } from './service';
import { SIGN_IN_LASTS } from './sign-ins';

const NAME = 'kuvo_session';

/** The token of the sign-in that a request belongs to. */
export function sessionToken(c: Context): string | undefined {
  return getCookie(c, NAME);
}

export function keepSession(c: Context, token: string): void {
  setCookie(c, NAME, token, { httpOnly: true, sameSite: 'Lax', path: '/', maxAge: SIGN_IN_LASTS / 1000 });
}

export function forgetSession(c: Context): void {
  deleteCookie(c, NAME);
}

/** For requests outside the families of people who are signed in. */
export function requireAccount({ accounts }: Service, c: Context<RequestContext>): Account {
  return accounts.requireAccount(sessionToken(c));
}
