import { isOff } from '../../../../shared/flags';
import type { Channel, Item, Member, MemberCardAccount, MenuAccess, Order, PosData } from '../../../../shared/records';
import { sameId } from '../../../../shared/row-by-id';
import { isEnabled } from '../split-model';
import { asChannel } from './destination';
import { refuseIf, strictNumber } from './strict-values';

/** What the menu knows of something sold, as far as it decides about a split. */
export type MenuRecord = Partial<
  Pick<
    Item,
    | 'name'
    | 'tax_mode'
    | 'min_order'
    | 'is_weighing_item'
    | 'menu_access_json'
    | 'sale_schedules'
    | 'sale_start_time'
    | 'sale_end_time'
  >
>;

/** How and to whom a line is sold. */
export interface Sale {
  channel: Channel;
  salesTypeId: number;
  /** The levels of the bill's member; none for a walk-in. */
  levels: number[] | null;
  time: number;
}

/** The levels of the bill's member. Cards that take a percentage off are for the service to price. */
export function memberLevels(order: Order, { members = [] }: PosData): number[] | null {
  if (!Number(order.member_id)) return null;
  const member = members.find(row => isEnabled(row as Member & { status?: string }) && sameId(row.id, order.member_id));
  refuseIf(!Array.isArray(member?.member_cards));
  const cards = member!.member_cards!;
  const usable = cards.filter(card => isUsable(card) && !isOff(card.card_type_active));
  const byPercentage = usable.some(
    card => card.discount_type === 'percentage' && strictNumber(card.discount_percent) > 0,
  );
  refuseIf(byPercentage && !usable.some(card => card.discount_type === 'member_price'));
  return cards
    .filter(card => isUsable(card) && !isOff(card.level?.active))
    .flatMap(card => Number(card.level?.id ?? card.level_id) || []);
}

function isUsable({ eligible, active, frozen }: MemberCardAccount): boolean {
  return !isOff(eligible) && !isOff(active) && !frozen;
}

/** Fails where something may not be sold in this way. */
export function refuseOffMenu(record: MenuRecord, { channel, salesTypeId, levels, time }: Sale): void {
  const access = readAccess(record.menu_access_json);
  const allows = (list: readonly unknown[] | undefined, ...values: unknown[]) =>
    !list?.length || values.some(value => list.includes(value));
  const ids = (list: readonly unknown[] | undefined) => list?.map(Number);
  const isOpen =
    allows(access.channels?.map(asChannel), channel) &&
    allows(ids(access.sales_type_ids), salesTypeId) &&
    !(access.members_only && !levels) &&
    allows(ids(access.member_level_ids), ...(levels ?? []));
  if (!isOpen) throw new Error(`${record.name || 'An item'} is not available for this sales channel or membership.`);

  refuseIf(record.sale_schedules?.some(({ enabled }) => !isOff(enabled)));
  const { sale_start_time: start, sale_end_time: end } = record;
  if ((start && Number(start) > time) || (end && Number(end) < time)) throw new Error('An order item is unavailable.');
}

function readAccess(json: string | undefined): MenuAccess {
  let access: unknown = {};
  try {
    access = JSON.parse(json || '{}');
  } catch {
    refuseIf(true);
  }
  return (access ?? {}) as MenuAccess;
}
