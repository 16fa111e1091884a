/*
 * Trades an e-mail and a password for a session token, and ends that session on logout. The token
 * reaches the browser only in an http-only cookie; the JSON reply tells no more than whether the
 * password has to be changed.
 */
import { deleteCookie, getCookie, setCookie } from 'hono/cookie';
import { bodyFields } from '../request-body';
import { type Family, newRoutes } from '../service';
import { SESSION_COOKIE } from '../session-cookie';

/** Password sign-in and sign-out. */
export const signIn: Family = service =>
  newRoutes()
    .post('/auth/login', async c => {
      const { email, password } = await bodyFields(c);
      const device = c.req.header('X-POS-Device-Id') ?? null;
      const { token, user } = await service.accounts.signIn(String(email ?? ''), String(password ?? ''), device);
      // maxAge counts seconds: 30 * 24 * 3600 = 2,592,000, which is thirty days.
      setCookie(c, SESSION_COOKIE, token, { httpOnly: true, sameSite: 'Lax', path: '/', maxAge: 30 * 24 * 3600 });
      return c.json({ password_change_required: user.password_change_required === true });
    })
    .post('/auth/logout', c => {
      const token = getCookie(c, SESSION_COOKIE);
      if (token) service.accounts.signOut(token);
      deleteCookie(c, SESSION_COOKIE);
      return c.body(null, 204);
    });
