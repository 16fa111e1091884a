/*
 * Signs in the staff of a separate workspace, and lets operators create, edit and sign out their
 * accounts. Both route families work on the same account records and the same stored sessions. A
 * sign-in stores a session under the digest of a random token and puts the token itself in a
 * cookie; later requests go from cookie to session to account. On the operators' side, changes to
 * an existing account must name the revision that was last read, and they raise it by one.
 * Deactivating an account, setting its password or signing it out also ends its open sessions.
 */
import type { Context } from 'hono';
import { deleteCookie, getCookie, setCookie } from 'hono/cookie';
import type { Row } from '../../demo/demo-business';
import { newPassword } from '../../issued-passwords';
import { bodyFields } from '../../request-body';
import { hashSecret, newToken, secretMatches, tokenDigest } from '../../secrets';
import { type Family, newRoutes, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import type { Fields } from '../../store/records';
import { qrStudioRoutes } from './qr-studio';

const ACCOUNTS = 'workspace-accounts';
const SESSIONS = 'workspace-session';
const WORKSPACE = '/api/zorim/ext';
/**
 * Setting and deleting the cookie must use the same name and path, because a browser only drops a
 * cookie whose path matches.
 */
const COOKIE = { name: 'kuvo_workspace', path: WORKSPACE };
/**
 * In milliseconds, counted from the sign-in: requests made in between do not lengthen a session.
 */
const HOURS_12 = 12 * 3_600_000;
const SHORTEST = 8;

interface AccountRow extends Row {
  username: string;
  name: string;
  active: boolean;
  /**
   * Begins at 1 and grows with each change made here, so a stale copy can be told from the current
   * one.
   */
  revision: number;
  password_hash: string;
}

interface Session {
  account_id: number;
  expires: number;
}

/**
 * Sessions are keyed by token digest, not by account, so finding an account's sessions means going
 * through all of them. Expired ones are left out and so neither show as active nor count as
 * revoked.
 */
const sessionsOf = ({ values, now }: Service, id: number) =>
  values.entries<Session>(SESSIONS).filter(([, { account_id, expires }]) => account_id === id && expires > now());

/**
 * Returns how many sessions were still running, which the routes pass on as revoked_session_count.
 */
function endSessions(service: Service, id: number): number {
  const open = sessionsOf(service, id);
  for (const [key] of open) service.values.remove(SESSIONS, key);
  return open.length;
}

/** The workspace of staff who only make artwork, with sign-ins of its own; it comes before the console's check. */
export const staffWorkspace: Family = service => {
  // Reads the account anew on each call, so a deactivated one is refused at once, even with a
  // session that has hours left. A missing cookie, an unknown token, an expired session and an
  // inactive account all end in the same 401.
  const employeeOf = (c: Context): AccountRow => {
    const token = getCookie(c, COOKIE.name);
    const session = token && service.values.get<Session>(SESSIONS, tokenDigest(token));
    const account =
      session && session.expires > service.now()
        ? service.records.get<AccountRow>(ACCOUNTS, session.account_id)
        : undefined;
    if (account?.active) return account;
    throw new ServiceError(401, 'EXT_AUTH_REQUIRED', 'Sign in to go on.');
  };
  const shown = ({ name, username }: AccountRow) => ({ name, username, resources: ['qr_studio'] });
  return newRoutes()
    .post(`${WORKSPACE}/login`, async c => {
      const { username, password } = await bodyFields(c);
      // Stored usernames are lowercase, so " Anna-1 " is brought to "anna-1" before the lookup.
      const where = {
        username: String(username ?? '')
          .trim()
          .toLowerCase(),
      };
      const account = service.records.first<AccountRow>(ACCOUNTS, { where });
      // An unknown username, an inactive account and a wrong password get one and the same reply.
      // The hash is only compared once an active account is found.
      if (!account?.active || !(await secretMatches(String(password ?? ''), account.password_hash)))
        throw new ServiceError(401, 'INVALID_CREDENTIALS', 'The username or password is not right.');
      const token = newToken();
      const session: Session = { account_id: account.id, expires: service.now() + HOURS_12 };
      // The store gets only the digest; the token itself leaves in the cookie and cannot be read
      // back from here.
      service.values.set(SESSIONS, tokenDigest(token), session);
      setCookie(c, COOKIE.name, token, { httpOnly: true, sameSite: 'Strict', path: COOKIE.path });
      return { data: shown(account) };
    })
    .post(`${WORKSPACE}/logout`, c => {
      const token = getCookie(c, COOKIE.name);
      // Ends this browser's session alone, and needs no valid one: signing out twice succeeds as
      // well.
      if (token) service.values.remove(SESSIONS, tokenDigest(token));
      deleteCookie(c, COOKIE.name, { path: COOKIE.path });
      return { data: null };
    })
    .get(`${WORKSPACE}/session`, c => ({ data: shown(employeeOf(c)) }))
    .use(`${WORKSPACE}/qr-studio/*`, async (c, next) => {
      // Throws for anybody not signed in, so next() is not reached. Hono runs handlers in the
      // order they are registered, so this check has to stay above the studio's routes.
      employeeOf(c);
      await next();
    })
    .route('/', qrStudioRoutes(service, `${WORKSPACE}/qr-studio`));
};

/** Their accounts, as operators keep them. */
export const staffAccounts: Family = service => {
  const { records } = service;
  const path = '/api/zorim/ext-accounts';
  const shown = ({ id, username, name, active, revision }: AccountRow) => ({
    username,
    name,
    active,
    revision,
    active_sessions: sessionsOf(service, id).length,
  });
  // Finds the account named in the path and checks that the caller saw its current state. The
  // comparison is strict: with revision 3 stored, 2, "3" and a missing value all give a conflict.
  const accountOf = (c: Context, { revision }: Fields): AccountRow => {
    const account = records.first<AccountRow>(ACCOUNTS, { where: { username: c.req.param('username')! } });
    if (!account) throw notFound('This account');
    if (revision !== account.revision)
      throw new ServiceError(409, 'VERSION_CONFLICT', 'Somebody else has changed this account. Refresh the accounts.');
    return account;
  };
  // Changes to existing accounts go through here, so that none leaves the revision as it was.
  const change = (account: AccountRow, fields: Partial<AccountRow>) =>
    records.change(ACCOUNTS, account, { ...fields, revision: account.revision + 1 }) as AccountRow;
  return newRoutes()
    .get(path, () => ({ data: records.list<AccountRow>(ACCOUNTS, { sort: 'name' }).map(shown) }))
    .post(path, async c => {
      const { username, name, active, password } = await bodyFields(c);
      const login = String(username ?? '');
      // One letter or digit, then 2 to 63 more signs, makes 3 to 64. Unlike at sign-in nothing is
      // lowercased here: "Anna" is refused.
      if (!/^[a-z0-9][a-z0-9-]{2,63}$/.test(login))
        throw new ServiceError(422, 'INVALID_USERNAME', 'Use 3 to 64 lowercase letters, numbers or hyphens.');
      // Hashing is awaited before the username is looked up. From the lookup to the creation
      // nothing is awaited, so two requests for one name cannot both find it free.
      const { password_hash, issued } = await passwordFrom(password);
      if (records.first(ACCOUNTS, { where: { username: login } }))
        throw new ServiceError(409, 'USERNAME_TAKEN', 'This username is taken.');
      const fields = { username: login, name: displayName(name), active: active !== false, revision: 1, password_hash };
      const account = records.create(ACCOUNTS, fields) as AccountRow;
      c.status(201);
      return { data: { account: shown(account), revoked_session_count: 0, ...issued } };
    })
    .patch(`${path}/:username`, async c => {
      const body = await bodyFields(c);
      // Only a literal true keeps an account active here, whereas creation takes anything but
      // false as active. A request that leaves the field out therefore deactivates the account and
      // ends its sessions.
      const account = change(accountOf(c, body), { name: displayName(body.name), active: body.active === true });
      const revoked_session_count = account.active ? 0 : endSessions(service, account.id);
      return { data: { account: shown(account), revoked_session_count } };
    })
    .post(`${path}/:username/password`, async c => {
      const body = await bodyFields(c);
      // Refuses a stale request before the slow hashing. The check is repeated afterwards because
      // another request may have changed the account meanwhile: if both came with revision 4, the
      // first to finish makes it 5 and the other gets the conflict.
      accountOf(c, body);
      const { password_hash, issued } = await passwordFrom(body.password);
      const account = change(accountOf(c, body), { password_hash });
      const revoked_session_count = endSessions(service, account.id);
      return { data: { account: shown(account), revoked_session_count, ...issued } };
    })
    .post(`${path}/:username/sign-out`, async c => {
      // Changes no field but the revision, so operators who still show the older state must
      // refresh before their next change.
      const account = change(accountOf(c, await bodyFields(c)), {});
      const revoked_session_count = endSessions(service, account.id);
      return { data: { account: shown(account), revoked_session_count } };
    });
};

function displayName(name: unknown): string {
  const text = String(name ?? '').trim();
  if (!text) throw new ServiceError(422, 'MISSING_FIELD', 'Fill in the display name.');
  // A longer name is cut, not refused.
  return text.slice(0, 120);
}

/** A typed one stays its writer's; one that is made here is told once. */
async function passwordFrom(typed: unknown) {
  // Nothing typed means that a password is made here; 1 to 7 characters are refused. Spaces count,
  // since the text is not trimmed.
  const text = String(typed ?? '');
  if (text && text.length < SHORTEST)
    throw new ServiceError(422, 'PASSWORD_TOO_SHORT', `Choose a password of at least ${SHORTEST} characters.`);
  const password = text || newPassword();
  return { password_hash: await hashSecret(password), issued: text ? {} : { one_time_password: password } };
}
