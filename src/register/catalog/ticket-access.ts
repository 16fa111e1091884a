import { isMenuOpen } from '../../shared/prices/multi-menu-hours';
import type { Channel, Item, MenuAccess, Option, PosData, SalesType, Variant } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { currentTimeZone } from '../../shell/current-outlet';
import { state } from '../../shell/state';
import { offline } from '../../subsystems';
import { posSelectedMenuUnavailable } from '../ticket/channel/selected-menu';
import { posIndexedRows } from './catalog-index';

/** What the ticket's channel, menu, table and member mean for every product: found out once for a whole menu. */
export interface TicketAccess {
  channel: Channel;
  salesTypeId: number | null;
  menu: SalesType | undefined;
  /** Nothing can be sold from the ticket's menu now. */
  menuClosed: boolean;
  /** What guests at the ticket's table may order; null is everything. */
  tableItems: ReadonlySet<number> | null;
  hasMember: boolean;
  memberLevels: ReadonlySet<number>;
  /** The rules behind a product's JSON text; null when it holds none. */
  rulesOf(text: string | null | undefined): MenuAccess | null;
  /** An item's options and variants, whether on sale or not. */
  optionsOf(item: Item): readonly Option[];
  variantsOf(item: Item): readonly Variant[];
}

export function ticketAccess(): TicketAccess {
  const data = offline.offlineData();
  const { sales_type_id, member_id } = state.cartMeta;
  const salesTypeId = Number(sales_type_id) || null;
  const menu = data?.salesTypes?.find(({ id }) => Number(id) === salesTypeId);
  const member = data?.members?.find(({ id }) => sameId(id, member_id));
  const cards = member?.member_cards?.filter(card => !isOff(card.eligible) && !isOff(card.active));
  const levels = cards?.map(({ level }) => (level && !isOff(level.active) ? Number(level.id) : 0));
  const channel = ticketChannel();
  return {
    channel,
    salesTypeId,
    menu,
    menuClosed:
      (!!data && posSelectedMenuUnavailable(data)) || !isMenuOpen(menu, offline.trustedClockNow(), currentTimeZone()),
    tableItems: channel === 'dine_in' ? tableItems(data) : null,
    hasMember: !!member,
    memberLevels: new Set(levels?.filter(Boolean)),
    rulesOf: rulesReader(),
    optionsOf: rowsByItem(data?.options),
    variantsOf: rowsByItem(data?.variants),
  };
}

/** Only a plain no counts; what is missing is on. */
export function isOff(flag: unknown): boolean {
  return flag === false || flag === 0;
}

/** Older tickets and rules say "takeaway" for what guests pick up. */
export function asChannel(channel: string | null | undefined): Channel {
  return channel === 'takeaway' ? 'pickup' : ((channel || 'dine_in') as Channel);
}

export function ticketChannel(): Channel {
  return asChannel(state.cartMeta.channel);
}

function tableItems(data: PosData | undefined): ReadonlySet<number> | null {
  const tableId = Number(state.cartMeta.table_id);
  const table = tableId ? data?.tables?.find(({ id }) => Number(id) === tableId) : null;
  if (!table) return null;
  if (table.table_group_unavailable) return new Set();
  const group = data?.tableGroups?.find(({ id }) => sameId(id, table.table_group_id));
  return group?.menu_restricted ? new Set(group.item_ids?.map(Number)) : null;
}

function rowsByItem<Row extends object>(rows: readonly Row[] | undefined): (item: Item) => readonly Row[] {
  let index: ReadonlyMap<number, Row[]> | undefined;
  return ({ id }) => {
    index ??= posIndexedRows(rows, 'item_id', true);
    return index.get(id) ?? [];
  };
}

/** Most products share the same few rules. */
function rulesReader(): TicketAccess['rulesOf'] {
  const known = new Map<string, MenuAccess | null>();
  return text => {
    if (!text) return NO_RULES;
    const rules = known.get(text);
    if (rules !== undefined) return rules;
    const read = readRules(text);
    known.set(text, read);
    return read;
  };
}

const NO_RULES: MenuAccess = {};

/** Of no ticket: whether a product is on sale at all. */
export const anyTicket: TicketAccess = {
  channel: 'dine_in',
  salesTypeId: null,
  menu: undefined,
  menuClosed: false,
  tableItems: null,
  hasMember: true,
  memberLevels: new Set(),
  rulesOf: () => NO_RULES,
  optionsOf: () => [],
  variantsOf: () => [],
};

function readRules(text: string): MenuAccess | null {
  try {
    const rules: unknown = JSON.parse(text);
    return rules && typeof rules === 'object' ? rules : null;
  } catch {
    return null;
  }
}
