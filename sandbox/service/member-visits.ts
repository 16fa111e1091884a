import type { Context } from 'hono';
import { deleteCookie, getCookie, setCookie } from 'hono/cookie';
import type { Row } from './demo/demo-business';
import type { MemberRow } from './member-book';
import { newToken, tokenDigest } from './secrets';
import type { Service } from './service';
import { ServiceError } from './service-error';

/** A guest who has shown that an address is theirs. The staff's sign-in is another, and each ends by itself. */
export interface MemberVisit {
  member_id: number;
  email: string;
}

const VISITS = 'member-visit';
const DAYS_30 = 30 * 24 * 3600;

/** Each company has members of its own. */
function cookieOf(company: Row['company_id']): string {
  return `kuvo_member_${company}`;
}

export function beginVisit({ values }: Service, c: Context, { id, company_id }: MemberRow, email: string): void {
  const token = newToken();
  values.set(VISITS, tokenDigest(token), { member_id: id, email } satisfies MemberVisit);
  setCookie(c, cookieOf(company_id), token, { httpOnly: true, sameSite: 'Lax', path: '/', maxAge: DAYS_30 });
}

export function endVisit({ values }: Service, c: Context, store: Row): void {
  const token = getCookie(c, cookieOf(store.company_id));
  if (token) values.remove(VISITS, tokenDigest(token));
  deleteCookie(c, cookieOf(store.company_id));
}

export function visitOf({ values }: Service, c: Context, store: Row): MemberVisit | undefined {
  const token = getCookie(c, cookieOf(store.company_id));
  return token ? values.get<MemberVisit>(VISITS, tokenDigest(token)) : undefined;
}

/** The member who sends a request to that outlet; nobody for a guest. */
export function visitingMember(service: Service, c: Context, store: Row): MemberRow | undefined {
  const member = service.records.get<MemberRow>('members', visitOf(service, c, store)?.member_id ?? 0);
  return member?.active && member.company_id === store.company_id ? member : undefined;
}

export function requireMember(service: Service, c: Context, store: Row): MemberRow {
  const member = visitingMember(service, c, store);
  if (!member) throw new ServiceError(401, 'MEMBER_AUTH_REQUIRED', 'Please sign in to view your membership.');
  return member;
}
