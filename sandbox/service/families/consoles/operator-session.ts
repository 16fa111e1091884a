/*
 * Signs operators in to the console and guards its other routes. A sign-in stores a session under
 * the digest of a random token and puts the token in a cookie; each later request goes back from
 * cookie to session to user, and the user's rights are judged afresh. Provider staff with access
 * to migrations can also come in with their ordinary sign-in, but get no further than the
 * migration routes. The guard is registered after the sign-in routes and has to come before those
 * it protects.
 */
import type { Context } from 'hono';
import { deleteCookie, getCookie, setCookie } from 'hono/cookie';
import type { OperatorSession } from '../../../../src/shared/requests/service/consoles/operator';
import { isActive, isOperator, type UserRow } from '../../accounts';
import { bodyFields } from '../../request-body';
import { newToken, secretMatches, tokenDigest } from '../../secrets';
import { type Family, newRoutes, type Service } from '../../service';
import { ServiceError } from '../../service-error';
import { sessionToken } from '../../session-cookie';

/**
 * The browser sends the cookie only below this path. Deleting it must name the same path, or the
 * browser keeps it.
 */
const COOKIE = { name: 'kuvo_console', path: '/api/zorim' };
const SESSIONS = 'console-session';
const HOURS_12 = 12 * 3_600_000;

/**
 * Holds no role or rights, only whose session it is, so a user who is made inactive loses the
 * console at the next request.
 */
interface ConsoleSession {
  user_id: number;
  expires: number;
}

/**
 * A user together with how far they get: with migration_only, the guard lets them reach only the
 * migration routes.
 */
interface Operator {
  user: UserRow;
  migration_only: boolean;
}

/** The console has sign-ins of its own. All its other requests come after these and need one. */
export const operatorSession: Family = service =>
  newRoutes()
    .post('/api/zorim/login', async c => {
      const { username, password } = await bodyFields(c);
      const user = service.accounts.find(String(username ?? ''));
      // An unknown name and a wrong password get the same answer, so the reply doesn't tell which
      // accounts exist. Only someone with the right password learns that an account may not open
      // the console.
      if (!user || !(await isConsolePassword(user, password)))
        throw new ServiceError(401, 'INVALID_CREDENTIALS', 'The email, phone number or password is not right.');
      const operator = operatorOf(user);
      if (!operator) throw new ServiceError(403, 'ZORIM_FORBIDDEN', 'This account does not open the console.');
      const token = newToken();
      const session: ConsoleSession = { user_id: user.id, expires: service.now() + HOURS_12 };
      service.values.set(SESSIONS, tokenDigest(token), session);
      // The cookie has no end of its own, so it goes when the browser ends its session; the limit
      // of 12 hours stands in the stored session.
      setCookie(c, COOKIE.name, token, { httpOnly: true, sameSite: 'Strict', path: COOKIE.path });
      return { data: sessionRecord(operator) };
    })
    .post('/api/zorim/logout', c => {
      const token = getCookie(c, COOKIE.name);
      // Signing out without a cookie also ends in 204, so a repeated sign-out does no harm.
      if (token) service.values.remove(SESSIONS, tokenDigest(token));
      deleteCookie(c, COOKIE.name, { path: COOKIE.path });
      return c.body(null, 204);
    })
    .get('/api/zorim/session', c => ({ data: sessionRecord(requireOperator(service, c)) }))
    .use('/api/zorim/*', async (c, next) => {
      const { migration_only } = requireOperator(service, c);
      // Lets /api/zorim/migration and /api/zorim/migrations/5 through, but not
      // /api/zorim/migrationsx: after the word there must be a slash or the end.
      if (migration_only && !/^\/api\/zorim\/migrations?(\/|$)/.test(c.req.path))
        throw new ServiceError(403, 'ZORIM_FORBIDDEN', 'This session may only move merchants’ data.');
      await next();
    });

/** Other requests than the console's own bring no cookie of it. */
export function operatorIn(service: Service, c: Context): UserRow | undefined {
  return consoleOperator(service, c)?.user;
}

/**
 * Each step needs the one before: cookie, stored session, time left, user, rights. A gap at any of
 * them gives undefined rather than an error, and the callers decide what that means.
 */
function consoleOperator(service: Service, c: Context): Operator | undefined {
  const token = getCookie(c, COOKIE.name);
  const session = token && service.values.get<ConsoleSession>(SESSIONS, tokenDigest(token));
  // A session is over at the very millisecond in which it expires.
  const user = session && session.expires > service.now() && service.records.get<UserRow>('users', session.user_id);
  return user ? operatorOf(user) : undefined;
}

/** Whoever signed in to the console; or provider staff, from their own pages, for the migration alone. */
export function requireOperator(service: Service, c: Context): Operator {
  // The console's own session goes first, so someone with full rights isn't cut down to the
  // migration by also being signed in elsewhere.
  const operator = consoleOperator(service, c);
  if (operator) return operator;
  const staff = service.accounts.accountOf(sessionToken(c))?.user;
  if (staff && mayMigrate(staff)) return { user: staff, migration_only: true };
  throw new ServiceError(401, 'ZORIM_AUTH_REQUIRED', 'Sign in to the console to go on.');
}

/** Before what can't be undone: a wrong password doesn't end the session. */
export async function requirePasswordAgain(
  service: Service,
  c: Context,
  password: unknown,
  code: 'ZORIM_SQL_REAUTH_REQUIRED' | 'ZORIM_RESTART_REAUTH_REQUIRED' = 'ZORIM_SQL_REAUTH_REQUIRED',
): Promise<void> {
  // Without any session this already throws ZORIM_AUTH_REQUIRED; the code passed in stands only
  // for a wrong password.
  const { user } = requireOperator(service, c);
  if (!(await isConsolePassword(user, password)))
    throw new ServiceError(401, code, 'Enter your console password again.');
}

/** The console's password is the account's own until it gets one for itself. */
export async function isConsolePassword(user: UserRow, password: unknown): Promise<boolean> {
  const hash = String(user.console_password_hash ?? user.password_hash);
  // An empty or missing password fails at once, without a comparison of hashes.
  return !!password && (await secretMatches(String(password), hash));
}

/** How many there were. */
export function endConsoleSessions({ values }: Service, userId: number): number {
  // The keys are digests of tokens and don't show the user, so all sessions are searched by user
  // id.
  const own = values.entries<ConsoleSession>(SESSIONS).filter(([, session]) => session.user_id === userId);
  for (const [key] of own) values.remove(SESSIONS, key);
  return own.length;
}

/**
 * Being inactive outweighs every role. After that the admin role opens everything, migration
 * access opens the migration, and all others get undefined.
 */
function operatorOf(user: UserRow): Operator | undefined {
  if (!isActive(user)) return undefined;
  if (user.role === 'admin_it_provider') return { user, migration_only: false };
  return mayMigrate(user) ? { user, migration_only: true } : undefined;
}

function mayMigrate(user: UserRow): boolean {
  // Only a stored true counts; a missing field or any other value gives no access.
  return isOperator(user) && user.migration_access === true;
}

function sessionRecord({ user, migration_only }: Operator): OperatorSession {
  return { name: user.name, migration_only };
}
