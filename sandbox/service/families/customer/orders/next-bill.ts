import type { OrderRow } from '../../../bills';
import type { MemberRow } from '../../../member-book';
import type { Service } from '../../../service';

/** Whoever has a paid bill opened again may have left long ago: others sit there by now. */
export function billAtTable({ records }: Service, store: number, table: number): OrderRow | undefined {
  const bills = records.list<OrderRow>('orders', { store, where: { closed_time: null, 'table_ids[]': table } });
  return bills.find(({ payments }) => payments.every(({ status }) => status !== 'refunded')) ?? bills[0];
}

/** A bill as it is once this member orders on it: theirs if it has no other, and nobody has paid towards it. */
export function joinedBill(service: Service, bill: OrderRow, guest: number | null | undefined): OrderRow {
  const id = bill.member_id || (bill.paid_total ? 0 : guest);
  const member = service.records.get<MemberRow>('members', Number(id ?? 0));
  return member ? { ...bill, member_id: member.id, member_name: member.name } : bill;
}
