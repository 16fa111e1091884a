/*
 * Opens and closes sessions. A password or a mailed code leads to a user, and beginSession turns
 * that user into a session with its cookie. A right password for an unconfirmed address opens
 * nothing: it mails a code, and redeeming that code both confirms the address and signs in.
 * Sign-up uses the same mail to start its confirmation.
 */
import type { Context } from 'hono';
import type { SignInReply } from '../../../../src/shared/requests/service/accounts';
import type { UserRow } from '../../accounts';
import { redeemSupportLogin } from '../../issued-passwords';
import { mailText } from '../../mail-text';
import { bodyFields } from '../../request-body';
import type { Received } from '../../routes';
import { type Family, newRoutes, type RequestContext, type Service } from '../../service';
import { ServiceError } from '../../service-error';
import { forgetSession, keepSession, sessionToken } from '../../session-cookie';

/** Signing in, with a password or with a code by e-mail, and out. */
export const signIn: Family = service => {
  const { accounts } = service;
  return newRoutes()
    .post('/auth/login', async c => {
      const { email, password, ...more } = await bodyFields(c);
      const [login, secret] = [String(email ?? ''), String(password ?? '')];
      // A support login is tried first, and the user's own password only when that gives nobody.
      // The result is used unchecked, so withPassword has to throw on a mismatch.
      const user = (await redeemSupportLogin(service, login, secret)) ?? (await accounts.withPassword(login, secret));
      // Comes after the password check, so that a wrong password causes no mail.
      if (user.email_unverified) return refuseUnverified(service, c, user);
      return beginSession(service, c, user, more);
    })
    .post('/auth/request-otp', async c => {
      const { email } = await bodyFields(c);
      const user = accounts.find(String(email ?? ''));
      if (user) sendSignInCode(service, c, user);
      // Whether the address has an account stays with its owner.
      return {};
    })
    .post('/auth/verify-otp', async c => signInByCode(service, c, await bodyFields(c)))
    .post('/auth/verify-email', async c => signInByCode(service, c, await bodyFields(c)))
    .post('/auth/logout', c => {
      // The session ends in the store as well as in the browser. Without a token there is only the
      // cookie to clear, and the reply is the same.
      const token = sessionToken(c);
      if (token) accounts.signIns.end(token);
      forgetSession(c);
      return c.body(null, 204);
    });
};

function signInByCode(
  service: Service,
  c: Context<RequestContext>,
  { email, otp, ...more }: Received<'POST /auth/verify-otp'>,
): SignInReply {
  const user = service.accounts.find(String(email ?? ''));
  // Must throw when there is no account, because user! is used from here on.
  service.codes.redeem('sign-in', user?.id ?? String(email), String(otp ?? ''));
  // The code went to this address, so whoever has it can read the mail there.
  if (user!.email_unverified) service.records.change('users', user!, { email_unverified: false });
  return beginSession(service, c, user!, more);
}

function beginSession(
  { accounts }: Service,
  c: Context<RequestContext>,
  user: UserRow,
  { replace_pos_session_id }: Pick<Received<'POST /auth/login'>, 'replace_pos_session_id'>,
): SignInReply {
  const device = c.req.header('X-POS-Device-Id') ?? null;
  // The sign-in runs before the cookie is set: if the account is in use on another register, it
  // throws and the browser keeps no new session. Without an id to replace, Number gives NaN.
  keepSession(c, accounts.signIn(user, device, Number(replace_pos_session_id)));
  return { password_change_required: user.password_change_required === true };
}

/** The page goes on to the code form, for the address that the reply names. */
function refuseUnverified(service: Service, c: Context, user: UserRow): Response {
  sendSignInCode(service, c, user);
  // Built for its body and not thrown, because the reply has to carry the address beside the
  // error.
  const { body } = new ServiceError(403, 'EMAIL_NOT_VERIFIED', 'Confirm your email address first.');
  return Response.json({ ...body, email: user.email }, { status: 403 });
}

export function sendSignInCode({ codes, sendMail }: Service, c: Context, { id, email }: UserRow): void {
  const code = codes.create('sign-in', id);
  if (code) sendMail({ to: email, text: mailText(c, '{code} is your code to sign in to Kuvo POS.', { code }) });
}
