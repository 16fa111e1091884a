import type { BlockedContact } from '../../src/shared/records';
import { emailKey, phoneKey } from './contact-keys';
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
