import { money } from '../../../../src/shared/money/money';
import { phoneKey } from '../../contact-keys';
import type { Row } from '../../demo/demo-business';
import { memberNumber } from '../../member-book';
import type { KeptRow, Write } from '../../rows/collections';
import type { Service } from '../../service';
import { ServiceError } from '../../service-error';

/** A phone number belongs to one member, who has joined at an outlet; points set by hand have a row that says so. */
export function keepMemberRules({ service, account, row, before }: Write<KeptRow<'members'>>): void {
  const { records } = service;
  if (!row) return;
  if (phoneKey(row.phone) !== phoneKey(before?.phone)) requireFreePhone(service, row);
  const registered_store_id = row.store_id ?? account.signIn.selected_store_id ?? account.stores[0]?.id;
  const joined = before ? {} : { registered_store_id, member_number: memberNumber(row.id) };
  if (!before) records.change<Row>('members', row, joined);
  const [points_balance, had] = [Number(row.points_balance ?? 0), Number(before?.points_balance ?? 0)];
  if (points_balance === had) return;
  records.create('point-transactions', {
    company_id: row.company_id,
    member_id: row.id,
    transaction_type: 'adjustment',
    points: money(points_balance - had),
    balance_after: points_balance,
    created_by: account.user.id,
  });
  records.change<Row>('members', row, { ...joined, points_balance, available_points: points_balance });
}

/** Refuses a number that another member of the company has, however it is written. */
export function requireFreePhone({ records }: Service, row: Partial<Row>): void {
  const phone = phoneKey(row.phone);
  const isTaken = records
    .list('members', { company: Number(row.company_id) })
    .some(other => other.id !== row.id && phoneKey(other.phone) === phone);
  if (isTaken) throw new ServiceError(422, 'PHONE_TAKEN', 'Another member has this phone number.');
}
