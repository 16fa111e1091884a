import type { Table } from '../../../../../src/shared/records';
import type { OrderRow } from '../../../bills';
import type { Row } from '../../../demo/demo-business';
import type { MemberRow } from '../../../member-book';
import type { Service } from '../../../service';
import { followedOrders } from './followed-orders';

/** The open bill that a guest's next dishes go to: their own, else the one that stands at their table. */
export function nextBill(service: Service, store: number, guest: string, table?: Row): OrderRow | undefined {
  const own = followedOrders(service, store, guest).unpaid_order;
  if (own) return service.records.first<OrderRow>('orders', { store, where: { public_id: own.public_id } });
  return table && billAtTable(service, store, table.id);
}

/** Whoever has a paid bill opened again may have left long ago: others sit there by now. */
export function billAtTable({ records }: Service, store: number, table: number): OrderRow | undefined {
  const bills = records.list<OrderRow>('orders', { store, where: { closed_time: null, 'table_ids[]': table } });
  return bills.find(({ payments }) => payments.every(({ status }) => status !== 'refunded')) ?? bills[0];
}

/** The surcharge on what guests order now: that of their bill's table, once, else that of their own. */
export function surchargeNow(
  { records }: Service,
  bill: OrderRow | undefined,
  own?: Table,
): Pick<Table, 'surcharge_enabled' | 'surcharge_calculation' | 'surcharge_value'> | undefined {
  const charged = records.get<Table & Row>('tables', Number(bill?.table_id ?? 0));
  const table = charged ?? own;
  if (!table) return undefined;
  const { surcharge_enabled = false, surcharge_calculation = 'fixed', surcharge_value = 0 } = table;
  const isThere = !!charged && surcharge_calculation !== 'percentage';
  return { surcharge_enabled, surcharge_calculation, surcharge_value: isThere ? 0 : surcharge_value };
}

/** Whose prices hold on a bill. A guest joins one that has no member, as long as nobody has paid towards it. */
export function billMember(bill: Partial<OrderRow> | undefined, guest: number | null | undefined): number | null {
  return Number(bill?.member_id || (bill?.paid_total ? 0 : guest)) || null;
}

/** A bill as it is once this member orders on it. */
export function joinedBill(service: Service, bill: OrderRow, guest: number | null | undefined): OrderRow {
  const member = service.records.get<MemberRow>('members', billMember(bill, guest) ?? 0);
  return member ? { ...bill, member_id: member.id, member_name: member.name } : bill;
}
