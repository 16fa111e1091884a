import { money } from '../../../../src/shared/money';
import type { Write } from '../../rows/collections';
import { ServiceError } from '../../service-error';

/** A phone number belongs to one member, and points that are set by hand have a row that says so. */
export function keepMemberRules({ service: { records }, account, row, before }: Write): void {
  if (!row) return;
  const digits = digitsOf(row.phone);
  const isTaken = records
    .list('members', { company: Number(row.company_id) })
    .some(({ id, phone }) => id !== row.id && digitsOf(phone) === digits);
  if (isTaken && digits !== digitsOf(before?.phone))
    throw new ServiceError(422, 'PHONE_TAKEN', 'Another member has this phone number.');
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
  records.change('members', row, { points_balance, available_points: points_balance });
}

function digitsOf(phone: unknown): string {
  return String(phone ?? '').replace(/\D/g, '');
}
