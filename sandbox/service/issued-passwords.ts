import { randomInt } from 'node:crypto';
import type { UserRow } from './accounts';
import { hashSecret, secretMatches } from './secrets';
import type { Service } from './service';

/** Read out over a telephone, no two of them are taken for each other. */
const LETTERS = 'abcdefghjkmnpqrstuvwxyz23456789';
const SUPPORT = 'support-login';
const SUPPORT_HOLDS = 15 * 60_000;

export function newPassword(length = 12): string {
  return Array.from({ length }, () => LETTERS[randomInt(LETTERS.length)]).join('');
}

/** Takes the place of the person's own, until they have chosen a new one; whoever is signed in has to sign in again. */
export async function issueTemporaryPassword(service: Service, user: UserRow, more: Partial<UserRow> = {}) {
  const password = newPassword();
  const revoked = service.accounts.signIns.endAllOf(user.id);
  const account = service.records.change('users', user, {
    password_hash: await hashSecret(password),
    password_change_required: true,
    temporary_password_version: Number(user.temporary_password_version ?? 0) + 1,
    ...more,
  }) as UserRow;
  return { password, account, revoked };
}

interface SupportLogin {
  hash: string;
  expires: number;
}

/** Lets the platform's support in as this person, once; their password and sign-ins stay. */
export async function issueSupportLogin({ values, now }: Service, user: UserRow) {
  const password = newPassword(16);
  const expires = now() + SUPPORT_HOLDS;
  values.set(SUPPORT, user.id, { hash: await hashSecret(password), expires } satisfies SupportLogin);
  return { password, expires };
}

export async function redeemSupportLogin(
  { values, now, accounts }: Service,
  login: string,
  password: string,
): Promise<UserRow | undefined> {
  const user = accounts.find(login);
  const issued = user && values.get<SupportLogin>(SUPPORT, user.id);
  if (!issued || issued.expires <= now() || !(await secretMatches(password, issued.hash))) return undefined;
  // Two tries at the same moment: the second finds it gone.
  if (!values.get(SUPPORT, user.id)) return undefined;
  values.remove(SUPPORT, user.id);
  return user;
}
