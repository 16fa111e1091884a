import { isMenu, menuBase, menuConfig } from '../../../shared/prices/multi-menu';
import { isMenuOpen } from '../../../shared/prices/multi-menu-hours';
import type { CartMeta, Channel, Order, PosData, SalesType } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { currentTimeZone } from '../../../shell/current-outlet';
import { state } from '../../../shell/state';
import { tr, trName } from '../../../shell/texts/language';
import { channelName } from '../../../shell/texts/name-text';
import { offline } from '../../../subsystems';
import { extendedOrder } from '../ticket-state';

type SalesData = Pick<PosData, 'salesTypes'>;

const CHANNELS: readonly string[] = ['dine_in', 'pickup', 'delivery'] satisfies Channel[];

/**
 * What the cashier picked by hand. Only the channel outlives a guest: a price list that was chosen in the setup waits there for
 * the next one's first dish.
 */
let choice: Pick<CartMeta, 'channel' | 'sales_type_id'> | null = null;

export function cashierChoice(): Partial<CartMeta> {
  return { ...choice };
}

export function forgetChoice(): void {
  choice = null;
}

/** Somebody is served. Whether or not a price list waited for them, the next guests pay what is usual. */
export function endPriceWait(): void {
  if (choice) choice.sales_type_id = null;
}

/** The sales types that the register may use now: those in use, without menus that are closed or have no base. */
export function salesTypeRows(data: SalesData): SalesType[] {
  const now = offline.trustedClockNow();
  return typesInUse(data).filter(row => isMenuOpen(row, now, currentTimeZone()));
}

/** The same for a placed bill, which stays on its menu after that has closed unless somebody changes it. */
export function salesTypesForBill({ sales_type_id }: Order, data: SalesData): SalesType[] {
  const open = salesTypeRows(data);
  return typesInUse(data).filter(row => open.includes(row) || sameId(row.id, sales_type_id));
}

function typesInUse({ salesTypes }: SalesData): SalesType[] {
  const rows = salesTypes.filter(
    ({ id, active, status, delete_time }) =>
      Number(id) > 0 && Number(active) === 1 && status === 'active' && !delete_time,
  );
  return rows.filter(row => !menuConfig(row) || menuBase(row, rows));
}

/** Gives the ticket a sales type of its channel, unless it has one. */
export function ensureSalesTypeSelection(data: SalesData): void {
  const meta = state.cartMeta;
  const placed = extendedOrder();
  if (placed) {
    meta.sales_type_id = placed.sales_type_id ?? null;
    setChannel(placed.channel);
    return;
  }
  const current = salesTypesOfChannel(data).find(isSelected);
  // What is on the ticket was priced by its menu, which may open again.
  if (!current && state.cart.length && keepsClosedMenu(data)) return;
  const type = current ?? firstSalesType(data) ?? (isUndecided() ? soldOtherwise(data) : undefined);
  if (type) take(type);
  else meta.sales_type_id = null;
}

/** What a ticket of this channel begins with: its own sales type before those of platforms. */
export function firstSalesType(data: SalesData, channel: string = state.cartMeta.channel): SalesType | undefined {
  const candidates = salesTypesOfChannel(data, channel);
  return candidates.find(type => !isMenu(type)) ?? candidates[0];
}

/** What the next guest of the channel is sold by: the price list that waits for them, else what is usual. */
export function nextSalesType(data: SalesData): SalesType | undefined {
  return salesTypesOfChannel(data).find(({ id }) => sameId(id, choice?.sales_type_id)) ?? firstSalesType(data);
}

/** Whether this guest is sold to as everybody in the channel, and not from a price list that was chosen for them. */
export function isSoldAsUsual(): boolean {
  const { posData, cartMeta } = state;
  const { sales_type_id } = cartMeta;
  return !sales_type_id || !posData?.salesTypes || sameId(firstSalesType(posData)?.id, sales_type_id);
}

function salesTypesOfChannel(data: SalesData, wanted: string = state.cartMeta.channel): SalesType[] {
  return salesTypeRows(data).filter(({ channel }) => channel === wanted);
}

/** Nobody has said how the next guest is served: their ticket began with the usual channel. */
function isUndecided(): boolean {
  const { cart, cartMeta, cashierTableOrder } = state;
  return !choice && !cart.length && !cashierTableOrder && !cartMeta.table_id && cartMeta.channel === 'dine_in';
}

/** Some outlets only sell to take away. */
function soldOtherwise(data: SalesData): SalesType | undefined {
  for (const channel of CHANNELS) {
    const type = firstSalesType(data, channel);
    if (type) return type;
  }
  return undefined;
}

function keepsClosedMenu(data: SalesData): boolean {
  const previous = data.salesTypes.find(isSelected) ?? state.posData?.salesTypes.find(isSelected);
  return !!previous && isMenu(previous) && previous.channel === state.cartMeta.channel;
}

/** Sells to this guest by it, or to the next one, and later in its channel. False when the sales type can't be used now. */
export function selectPosSalesType(data: SalesData, id: number | string | null): boolean {
  const type = salesTypeRows(data).find(row => sameId(row.id, id));
  if (!type) return false;
  take(type);
  choice = { channel: type.channel, sales_type_id: Number(type.id) };
  return true;
}

/** The same with what is usual in a channel. False when there is no such one. */
export function selectPosOrderChannel(data: SalesData, channel: string): boolean {
  if (!CHANNELS.includes(channel)) return false;
  setChannel(channel as Channel);
  choice = { channel: channel as Channel, sales_type_id: null };
  ensureSalesTypeSelection(data);
  return true;
}

function take(type: SalesType): void {
  state.cartMeta.sales_type_id = Number(type.id);
  setChannel(type.channel);
}

/** Only guests who stay have a table. */
function setChannel(channel: Channel): void {
  state.cartMeta.channel = channel;
  if (channel !== 'dine_in') state.cartMeta.table_id = '';
}

export function selectedSalesTypeName(data: SalesData): string {
  const selected = data.salesTypes.find(isSelected);
  if (selected) return trName(selected.name);
  const placed = extendedOrder();
  return placed ? trName(placed.sales_type_name || channelName(placed.channel)) : tr('Choose sales type');
}

/** Where the ticket belongs, for its header: "A3 · Dine In", or "Delivery · GrabFood". */
export function cashierTicketSalesType(data: SalesData & Pick<PosData, 'tables'>): string {
  const { channel, table_id } = state.cartMeta;
  const table = channel === 'dine_in' ? data.tables.find(({ id }) => String(id) === String(table_id)) : undefined;
  const menu = data.salesTypes.find(type => isSelected(type) && isMenu(type));
  const base = menu && menuBase(menu, data.salesTypes);
  return [table?.name, base && trName(base.name), selectedSalesTypeName(data)].filter(Boolean).join(' · ');
}

function isSelected({ id }: SalesType): boolean {
  return sameId(id, state.cartMeta.sales_type_id);
}
