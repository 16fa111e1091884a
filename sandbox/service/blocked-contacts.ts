import { countries, digitsOf, internationalDigits } from '../../src/customer/phone-field/phone-numbers';
import type { BlockedContact } from '../../src/shared/records';
import type { Row } from './demo/demo-business';
import type { Service } from './service';
import { ServiceError } from './service-error';

/** Refuses somebody whom the outlet serves only in person, however they write their number. */
export function refuseBlocked({ records }: Service, store: number, { phone, email }: Contact): void {
  const given = [phoneKey(phone), emailKey(email)].filter(Boolean);
  const isBlocked = records
    .list<BlockedContact & Row>('blacklist', { store, where: { active: [true, 1] } })
    .some(({ data }) => [phoneKey(data?.phone), emailKey(data?.email)].some(key => key && given.includes(key)));
  if (isBlocked)
    throw new ServiceError(
      403,
      'CONTACT_BLOCKED',
      'Online services are not available for this contact. Ask at the outlet.',
    );
}

interface Contact {
  phone?: unknown;
  email?: unknown;
}

const HOME = countries[0]!;

/** 0812…, 62812…, 812… and +62 812-… are one number. */
function phoneKey(phone: unknown): string {
  const text = String(phone ?? '');
  const abroad = internationalDigits(text);
  if (abroad !== null) return abroad.replace(new RegExp(`^${HOME.code}0`), HOME.code);
  const digits = digitsOf(text);
  if (!digits) return '';
  return digits.startsWith(HOME.code) && digits.length > 10 ? digits : HOME.code + digits.replace(/^0/, '');
}

function emailKey(email: unknown): string {
  return String(email ?? '')
    .trim()
    .toLowerCase();
}
