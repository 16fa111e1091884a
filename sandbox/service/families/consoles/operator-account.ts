/*
 * Changes the console password, either with a link sent by mail or with the current password while
 * signed in. Recovery stores a reset under the digest of a token, mails the token, and takes it
 * back once within half an hour. Both ways run the same check of the new password and then the
 * same change, which ends the user's console sessions, so everyone has to sign in again.
 */
import type { Context } from 'hono';
import type { UserRow } from '../../accounts';
import { bodyFields } from '../../request-body';
import { hashSecret, newToken, tokenDigest } from '../../secrets';
import { type Family, newRoutes, type Service } from '../../service';
import { ServiceError } from '../../service-error';
import type { Fields } from '../../store/records';
import { endConsoleSessions, isConsolePassword, requireOperator } from './operator-session';

const RESETS = 'console-reset';
const HALF_AN_HOUR = 30 * 60_000;
const SHORTEST = 12;

/**
 * Stored under the digest of the token in the link, so the stored values never hold the token
 * itself.
 */
interface Reset {
  user_id: number;
  expires: number;
}

/** For an operator who can't sign in. The link goes to the console's own address, whoever asks. */
export const accountRecovery: Family = service =>
  newRoutes()
    .post('/api/zorim/account/forgot-password', c => {
      // Nothing in the request chooses the account: it is the first user with the provider's admin
      // role. The code counts on there being one.
      const user = service.records.first<UserRow>('users', { where: { role: 'admin_it_provider' } })!;
      const token = newToken();
      const reset: Reset = { user_id: user.id, expires: service.now() + HALF_AN_HOUR };
      service.values.set(RESETS, tokenDigest(token), reset);
      // The token stands after the #, a part that browsers don't send to the server. The host is
      // fixed and only the port comes from the request.
      const link = `http://localhost:${new URL(c.req.url).port}/zorim#reset-password=${token}`;
      service.sendMail({ to: user.email, text: `${link} lets you choose a new password for the console.` });
      return { data: { message: 'A recovery link is on its way to the console’s recovery address.' } };
    })
    .post('/api/zorim/account/reset-password', async c => {
      const { token, ...fields } = await bodyFields(c);
      const key = tokenDigest(String(token ?? ''));
      const reset = service.values.get<Reset>(RESETS, key);
      // A used link has no entry any more and gets the same answer as an expired one. At exactly
      // 30 minutes the link still works.
      if (!reset || reset.expires < service.now())
        throw new ServiceError(400, 'ZORIM_RESET_INVALID', 'This link was used or is too old. Ask for a new one.');
      // Checked before the link is used up, so after a typing mistake the same link can be tried
      // again.
      const password = newPassword(fields);
      // Removed before the first wait of the change, so a second request with the same token finds
      // nothing, even while the password is being hashed.
      service.values.remove(RESETS, key);
      await setPassword(service, service.records.get<UserRow>('users', reset.user_id)!, password);
      return { data: { message: 'Your console password is changed. Sign in with the new one.' } };
    });

/** The account of whoever is signed in to the console. */
export const operatorAccount: Family = service => {
  const userOf = (c: Context) => requireOperator(service, c).user;
  return newRoutes()
    .get('/api/zorim/account', c => {
      // The time is null as long as the console has no password of its own and goes by the
      // account's.
      const { email, console_password_time = null } = userOf(c);
      return { data: { recovery_email: email, password_changed_time: console_password_time } };
    })
    .post('/api/zorim/account/password', async c => {
      const user = userOf(c);
      const { current_password, ...fields } = await bodyFields(c);
      if (!(await isConsolePassword(user, current_password)))
        throw new ServiceError(400, 'ZORIM_PASSWORD_WRONG', 'The current password is not right.');
      // The new password is checked first; if that throws, the old one and the sessions stay as
      // they were.
      await setPassword(service, user, newPassword(fields));
      return { data: { message: 'Your console password is changed. Sign in with the new one.' } };
    });
};

/**
 * Compares the two entries exactly, without trimming, so a missing confirmation is a mismatch.
 * Twelve characters pass, eleven don't.
 */
function newPassword({ new_password, confirm_password }: Fields): string {
  const password = String(new_password ?? '');
  if (password !== confirm_password) throw new ServiceError(400, 'PASSWORD_MISMATCH', 'Passwords do not match.');
  if (password.length < SHORTEST)
    throw new ServiceError(400, 'PASSWORD_TOO_SHORT', `Choose a password of at least ${SHORTEST} characters.`);
  return password;
}

/**
 * Writes only the console's hash and time; the password of the account itself stays the same. The
 * sessions end after the new hash is stored, including the one that asked for the change.
 */
async function setPassword(service: Service, user: UserRow, password: string): Promise<void> {
  const console_password_hash = await hashSecret(password);
  service.records.change('users', user, { console_password_hash, console_password_time: service.now() });
  endConsoleSessions(service, user.id);
}
