import type { Write } from '../../rows/collections';
import { ServiceError } from '../../service-error';

/** A phone number belongs to one member, and points that are set by hand can be spent. */
export function keepMemberRules({ service: { records }, row, before }: Write): void {
  if (!row) return;
  const digits = digitsOf(row.phone);
  const isTaken = records
    .list('members', { company: Number(row.company_id) })
    .some(({ id, phone }) => id !== row.id && digitsOf(phone) === digits);
  if (isTaken && digits !== digitsOf(before?.phone))
    throw new ServiceError(422, 'PHONE_TAKEN', 'Another member has this phone number.');
  if (row.points_balance !== before?.points_balance)
    records.change('members', row, { available_points: row.points_balance ?? 0 });
}

function digitsOf(phone: unknown): string {
  return String(phone ?? '').replace(/\D/g, '');
}
