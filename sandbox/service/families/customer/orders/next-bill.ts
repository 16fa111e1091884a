import { isOncePerBill } from '../../../../../src/shared/prices/charges/once-per-bill';
import { isMenuOpen } from '../../../../../src/shared/prices/multi-menu-hours';
import { seasonalWindowStatus } from '../../../../../src/shared/prices/seasonal-price';
import type { AppliedFee, Channel, SalesType, SeasonalPrice, Store, Table } from '../../../../../src/shared/records';
import { DEFAULT_TIME_ZONE } from '../../../../../src/shared/time/wall-clock';
import type { OrderRow } from '../../../bills';
import type { Row } from '../../../demo/demo-business';
import type { MemberRow } from '../../../member-book';
import { benefitAt } from '../../../outlet-members';
import { tokenDigest } from '../../../secrets';
import type { Service } from '../../../service';
import { guestSalesType } from '../menu/public-menu';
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

/** Whose prices and rules hold for what guests order now: their bill's, unless its menu has closed since. */
export function salesTypeNow(service: Service, store: number, channel: Channel, bill?: OrderRow): number | null {
  const own = service.records.get<SalesType & Row>('sales-types', bill?.sales_type_id ?? 0);
  const { timezone = DEFAULT_TIME_ZONE } = service.records.get<Store & Row>('stores', store)!;
  if (own && isMenuOpen(own, service.now(), timezone)) return own.id;
  return guestSalesType(service, store, channel)?.id ?? null;
}

/** Changes with what decides about this guest's prices: those of the dishes, the menu of their bill, and the card of its member. */
export function pricesMark(
  service: Service,
  store: Row,
  bill: OrderRow | undefined,
  guest: number | undefined,
): string {
  const benefit = benefitAt(service, billMember(bill, guest), bill?.store_id);
  const usual = bill && guestSalesType(service, bill.store_id, bill.channel)?.id;
  const now = bill && salesTypeNow(service, bill.store_id, bill.channel, bill);
  const menu = now === usual ? null : now;
  const decisive = [menu, benefit, ...chargedOnce(bill), ...dishesNow(service, store)];
  return tokenDigest(JSON.stringify(decisive)).slice(0, 12);
}

const PRICED = [
  ...['items', 'options', 'variants', 'toppings', 'item-toppings', 'combos', 'seasonal-prices'],
  ...['fees', 'item-fees', 'sales-types', 'sales-settings'],
];

/** The last change of the menu, and which seasonal prices hold: they begin and end by themselves. */
function dishesNow({ records, changes, now }: Service, { id: store, company_id }: Row): number[] {
  const windows = records.list<SeasonalPrice & Row>('seasonal-prices', { store });
  const active = windows.filter(window => seasonalWindowStatus(window, now())[0] === 'active');
  // Each sale moves a stock: that alone is no reason to read a menu again.
  const last = changes.revision({ company: company_id!, store, types: PRICED, without: 'counted' });
  return [last, ...active.map(({ id }) => id)];
}

/** What a bill carries by now and more dishes don't bring again: fixed fees, and the surcharge of where it stands. */
function chargedOnce(bill: OrderRow | undefined): unknown[] {
  const isSurcharge = ({ fee_id }: AppliedFee) => !fee_id;
  const once = (bill?.fees ?? []).filter(fee => !fee.item_bound && (isSurcharge(fee) || isOncePerBill(fee)));
  return once.map(({ fee_id, fee_name, value }) => [fee_id ?? fee_name, value]);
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
