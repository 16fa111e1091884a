/*
 * Compares contacts by keys made from their phone and email, not by what was typed.
 * `refuseBlocked` guards online services and `refuseBlockedTwice` guards the list itself. One
 * shared key is enough for both, so a known phone with a new email still matches.
 */
import type { BlockedContact } from '../../src/shared/records';
import { emailKey, phoneKey } from './contact-keys';
import type { Row } from './demo/demo-business';
import type { Write } from './rows/collections';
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

/** One row for each contact: whoever removes it from the list lets it in again. */
export function refuseBlockedTwice({ service: { records }, row }: Write): void {
  if (!row) return;
  const own = keysOf((row as BlockedRow).data);
  // Inactive rows count here too, unlike above. The row itself is left out, or it could not be
  // saved again.
  const others = records
    .list<BlockedRow>('blacklist', { store: Number(row.store_id) })
    .filter(({ id }) => id !== row.id);
  if (others.some(({ data }) => keysOf(data).some(key => own.includes(key))))
    throw new ServiceError(409, 'CONTACT_BLOCKED', 'This contact is blocked already.');
}

type BlockedRow = BlockedContact & Row;

function keysOf(contact: Contact | null | undefined): string[] {
  const { phone, email } = contact ?? {};
  // Empty keys are dropped; otherwise two contacts that both lack an email could match on that.
  return [phoneKey(phone), emailKey(email)].filter(Boolean);
}

interface Contact {
  phone?: unknown;
  email?: unknown;
}
