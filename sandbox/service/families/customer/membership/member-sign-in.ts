/*
 * Signs guests in and up with a code sent by e-mail. Asking for a code may set aside what a
 * newcomer typed, kept per company, address and browser; returning the code creates the member
 * from it if the address has none, and then begins the visit. A member row therefore comes into
 * being only after the code has been accepted. A signed-in member can also switch to the work
 * account that has their address, and logging out ends the visit.
 */
import { randomUUID } from 'node:crypto';
import { PhoneError, validateStored } from '../../../../../src/customer/phone-field/phone-numbers';
import type { Store } from '../../../../../src/shared/records';
import { parseDate } from '../../../../../src/shared/time/calendar-days';
import { refuseBlocked } from '../../../blocked-contacts';
import { emailKey } from '../../../contact-keys';
import type { Row } from '../../../demo/demo-business';
import { guestOf } from '../../../guest-browser';
import { mailText } from '../../../mail-text';
import { type MemberRow, memberNumber } from '../../../member-book';
import { beginVisit, endVisit, requireMember, visitOf } from '../../../member-visits';
import { bodyFields } from '../../../request-body';
import { tokenDigest } from '../../../secrets';
import { type Family, newRoutes, type Service } from '../../../service';
import { notFound, ServiceError } from '../../../service-error';
import { keepSession, sessionToken } from '../../../session-cookie';
import type { Fields } from '../../../store/records';
import { workOf } from '../../accounts/contexts';
import { requireFreePhone } from '../../loyalty/member-rules';
import { publicStore } from '../menu/public-menu';
import { companyOf, publicMember, workAccount } from './member-part';

const DAY_MS = 24 * 3_600_000;

/** What somebody typed who isn't a member until the code is back. */
const SIGN_UP = 'member-sign-up';
/**
 * Holds the time of the last accepted answer, under a digest of company, address, browser and
 * code.
 */
const PROVEN = 'member-code-proven';
const PROVEN_FOR_MS = 120_000;
const NO_MEMBERSHIP = 'This address has no membership at {company} yet. You can create one on the menu page.';

/** Guests show with a code from an e-mail who they are; there are no passwords. */
export const memberSignIn: Family = service => {
  const { codes, values, sendMail, accounts } = service;
  return newRoutes()
    .post('/api/public/store/:publicId/members/request-code', async c => {
      const store = publicStore(service, c);
      const { mode, ...typed } = await bodyFields(c);
      // Both code routes put the address through `emailKey`, so that what is stored under it here
      // is found again when the code comes back.
      const email = emailKey(typed.email);
      if (!/^\S+@\S+$/.test(email)) throw new ServiceError(422, 'EMAIL', 'Enter your email address.');
      refuseBlocked(service, store.id, { email, phone: typed.phone });
      const known = memberWith(service, store, email);
      // What somebody else types for this address is not what its owner has typed.
      if (mode === 'signup' && !known)
        values.set(SIGN_UP, `${ownerOf(store, email)} ${guestOf(c)}`, newMember(store, { ...typed, email }));
      const company = companyOf(service, store);
      // The code belongs to company and address, not to one outlet, as `ownerOf` leaves the store
      // out.
      const code = codes.create('membership', ownerOf(store, email));
      // Whether the address has a membership stays with its owner.
      const text = known || mode === 'signup' ? '{code} is your code for {company}.' : NO_MEMBERSHIP;
      // When no code is made, no mail goes out, and the caller still gets the same empty answer.
      if (code) sendMail({ to: email, text: mailText(c, text, { code, company }) });
      return {};
    })
    .post('/api/public/store/:publicId/members/verify-code', async c => {
      const store = publicStore(service, c);
      const { email: typed, otp } = await bodyFields(c);
      const email = emailKey(typed);
      // Who never heard the answer presses again: the same code goes on holding for the same browser.
      const proof = tokenDigest(`${ownerOf(store, email)} ${guestOf(c)} ${otp}`);
      // Without an earlier proof the time reads as 0, so the difference is far above 120,000 and
      // the code has to be redeemed. A second press 90 seconds later gives 90,000 and skips that
      // step. The result of `redeem` isn't read, so a refusal has to come as an exception.
      if (service.now() - (values.get<number>(PROVEN, proof) ?? 0) > PROVEN_FOR_MS)
        codes.redeem('membership', ownerOf(store, email), String(otp ?? ''));
      values.set(PROVEN, proof, service.now());
      // An existing member wins over details set aside for sign-up, which are read only when the
      // address has no membership.
      const member =
        memberWith(service, store, email) ?? signUp(service, store, `${ownerOf(store, email)} ${guestOf(c)}`);
      // This comes before `beginVisit`, so an inactive member gets no visit even with a right
      // code.
      if (!member.active)
        throw new ServiceError(403, 'MEMBER_INACTIVE', 'This membership is inactive. Ask the cashier.');
      beginVisit(service, c, member, email);
      return { member: publicMember(service, member, store.id) };
    })
    .post('/api/public/store/:publicId/members/logout', c => {
      endVisit(service, c, publicStore(service, c));
      return {};
    })
    .post('/api/public/store/:publicId/members/act-as-work', c => {
      const store = publicStore(service, c);
      // Called for its refusal alone; the visit below supplies the address for the lookup.
      requireMember(service, c, store);
      const user = workAccount(service, visitOf(service, c, store));
      if (!user) throw notFound('The work account');
      // A browser that is already signed in to this very account keeps its session; for another
      // account or none a new one is opened.
      if (accounts.accountOf(sessionToken(c))?.user.id !== user.id) keepSession(c, accounts.signIn(user, null));
      return { work_url: workOf(service, user).url };
    });
};

function ownerOf({ company_id }: Row, email: string): string {
  return `${company_id} ${email}`;
}

function memberWith({ records }: Service, { company_id }: Row, email: string): MemberRow | undefined {
  const search = { text: email, in: ['email'] };
  const found = records.list<MemberRow>('members', { company: company_id!, search });
  // The search narrows the rows by text, and this comparison of normalised addresses decides, so a
  // longer address that contains this one isn't taken for it.
  return found.find(member => emailKey(member.email) === email);
}

function newMember({ company_id }: Store & Row, typed: Fields): Fields {
  const name = String(typed.name ?? '').trim();
  if (!name || name.length > 80) throw new ServiceError(422, 'NAME', 'Enter your name.');
  const { phone, email, date_of_birth } = typed;
  // An unreadable date becomes NaN, and NaN is never smaller than anything, so the negated test
  // refuses it; a plain `>=` would let it pass. The extra day lets through a date that is already
  // today in a zone ahead of the server.
  if (date_of_birth && !(Number(parseDate(date_of_birth) ?? Number.NaN) < Date.now() + DAY_MS))
    throw new ServiceError(422, 'BIRTHDAY', 'Choose another date.');
  return { company_id, name, phone: checkedPhone(phone), email, date_of_birth: date_of_birth || null };
}

export function checkedPhone(phone: unknown): string {
  try {
    return validateStored(String(phone ?? ''));
  } catch (failure) {
    // Only the phone rules' own error turns into an answer for the guest. Anything else is passed
    // on unchanged.
    if (failure instanceof PhoneError) throw new ServiceError(422, 'PHONE', failure.message);
    throw failure;
  }
}

function signUp(service: Service, store: Row, asked: string): MemberRow {
  const { records, values } = service;
  const typed = values.get<MemberRow>(SIGN_UP, asked);
  if (!typed) throw notFound('This membership');
  // Only whoever has shown an address hears whose number that is.
  requireFreePhone(service, typed);
  // Removed only after the phone check, so a number that is taken leaves the typed details in
  // place for another attempt.
  values.remove(SIGN_UP, asked);
  const member = records.create('members', {
    ...typed,
    store_id: null,
    registered_store_id: store.id,
    public_id: randomUUID(),
    active: true,
    level_id: null,
    member_cards: [],
    member_card: null,
    points_balance: 0,
    available_points: 0,
    stored_value_balance: 0,
    total_spend: 0,
  });
  // The member number is derived from the id, which exists only once the row has been created,
  // hence the second write.
  return records.change('members', member, { member_number: memberNumber(member.id) }) as MemberRow;
}
