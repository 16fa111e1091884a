/*
 * Tells a signed-in person where they work and where they are a customer, and lets them switch
 * between these. Every route starts with `requireAccount`. Choosing an outlet is stored with the
 * session and acting as a member begins a visit, while unlocking the till only checks the PIN and
 * stores nothing. `membershipsOf` serves both the list and the switch to a member, so a person can
 * only act as a member they would be shown.
 */
import type { Company, Member } from '../../../../src/shared/records';
import type { Membership, WorkContext } from '../../../../src/shared/requests/service/accounts';
import { requireStore } from '../../access';
import type { UserRow } from '../../accounts';
import type { Row } from '../../demo/demo-business';
import type { MemberRow } from '../../member-book';
import { beginVisit } from '../../member-visits';
import { bodyFields } from '../../request-body';
import { secretMatches } from '../../secrets';
import { type Family, newRoutes, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import { requireAccount, sessionToken } from '../../session-cookie';

/** Where and as whom a person who is signed in works. */
export const contexts: Family = service =>
  newRoutes()
    .get('/auth/contexts', c => {
      const account = requireAccount(service, c);
      const { name, email } = account.user;
      return {
        person: { name, email },
        work: workOf(service, account.user),
        memberships: membershipsOf(service, email),
      };
    })
    .post('/auth/act-as-member', async c => {
      const { user } = requireAccount(service, c);
      const { member_public_id } = await bodyFields(c);
      // Searched among the person's own memberships, so the id of somebody else's member ends as
      // not found. So does a membership whose company has no store, because its menu address is
      // empty.
      const membership = membershipsOf(service, user.email).find(({ public_id }) => public_id === member_public_id);
      if (!membership?.menu_url) throw notFound('The customer menu');
      const member = service.records.first<MemberRow>('members', { where: { public_id: membership.public_id } })!;
      beginVisit(service, c, member, user.email);
      return { menu_url: membership.menu_url };
    })
    .post('/auth/select-outlet', async c => {
      const store = requireStore(requireAccount(service, c), (await bodyFields(c)).store_id);
      if (!store) throw new ServiceError(400, 'OUTLET_REQUIRED', 'Choose an outlet.');
      // Kept under the session token, so the choice belongs to this sign-in.
      service.accounts.signIns.selectStore(sessionToken(c)!, store);
      return c.body(null, 204);
    })
    .post('/auth/unlock-pos', async c => {
      const { user } = requireAccount(service, c);
      const { pin } = await bodyFields(c);
      // A person without a PIN gets the same answer as one who mistypes it.
      if (!user.pos_pin_hash || !(await secretMatches(String(pin ?? ''), user.pos_pin_hash)))
        throw new ServiceError(401, 'INVALID_POS_PIN', 'This PIN is not right. Try again.');
      return c.body(null, 204);
    })
    .get('/mobile-apk/download-session', c => {
      requireAccount(service, c);
      return { allowed: true };
    });

/** Where each way of working has its first screen. */
const VIEWS: Record<string, string> = {
  cashier: '/app#pos',
  kitchen: '/kitchen.html',
  delivery: '/delivery.html',
  backoffice: '/app#dashboard',
};

export function workOf(service: Service, user: UserRow): WorkContext {
  // Only staff have a work mode, and without one they count as cashiers. Everybody else is `auto`,
  // which is no key of `VIEWS` and so ends at the back office.
  const chosen = user.role === 'staff' ? String(user.work_mode ?? 'cashier') : 'auto';
  const { pos, dashboard } = service.accounts.permissionsOf(user);
  // Staff on `auto` go to the till only if they may read `pos` but not `dashboard`; with both
  // rights they get the back office.
  const mode = user.role === 'staff' && chosen === 'auto' && pos?.read && !dashboard?.read ? 'cashier' : chosen;
  const view = mode in VIEWS ? mode : 'backoffice';
  const company = service.records.get<Company & Row>('companies', user.company_id);
  return { company_name: company?.brand_name ?? 'Kuvo POS', role: user.role, view, url: VIEWS[view]! };
}

/** A person is a customer wherever a member has the same address. */
function membershipsOf({ records }: Service, email: string): Membership[] {
  // Searches across companies, so one address can bring several memberships; inactive members are
  // left out.
  const members = records.list<Member & Row>('members', { where: { active: true, email } });
  return members.map(member => {
    const store = records.first('stores', { company: Number(member.company_id) });
    return {
      public_id: String(member.public_id),
      company_name: records.get<Company & Row>('companies', Number(member.company_id))?.brand_name ?? '',
      level_name: member.member_card?.level?.name ?? '',
      points_balance: Number(member.points_balance ?? 0),
      menu_url: store ? `/menu/${store.public_id}` : '',
    };
  });
}
