import type { BlockedContact } from '../../src/shared/records';
import { emailKey, phoneKey } from './contact-keys';
import type { Row } from './demo/demo-business';
import type { Service } from './service';
import { ServiceError } from './service-error';

/** Refuses somebody whom the outlet serves only in person, however they write their number. */
export function refuseBlocked({ records }: Service, store: number, { phone, email }: Contact): void {
  const given = keysOf({ phone, email });
  const blocked = records.list<BlockedRow>('blacklist', { store, where: { active: [true, 1] } });
  if (blocked.some(({ data }) => keysOf(data).some(key => given.includes(key))))
    throw new ServiceError(
      403,
      'CONTACT_BLOCKED',
      'Online services are not available for this contact. Ask at the outlet.',
    );
}

export type BlockedRow = BlockedContact & Row;

/** A contact, however it is written. */
export function keysOf(contact: Contact | null | undefined): string[] {
  const { phone, email } = contact ?? {};
  return [phoneKey(phone), emailKey(email)].filter(Boolean);
}

interface Contact {
  phone?: unknown;
  email?: unknown;
}
