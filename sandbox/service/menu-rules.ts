import type { Item, Member, MenuAccess } from '../../src/shared/records';

/** For whom a ticket is. */
export interface TicketKind {
  channel: string;
  salesTypeId: number;
  member: Member | undefined;
  /** The guest orders by phone, not at the register. */
  isGuest?: boolean;
}

/** Whether an item or combo may stand on such a ticket, by its own rules. */
export function mayBeSold(
  { menu_access_json }: Pick<Item, 'menu_access_json'>,
  { channel, salesTypeId, member, isGuest }: TicketKind,
): boolean {
  const rules: MenuAccess = menu_access_json && menu_access_json !== '{}' ? JSON.parse(menu_access_json) : {};
  const { channels = [], sales_type_ids = [], members_only, member_level_ids = [] } = rules;
  const named = channels.map(name => (name === 'takeaway' ? 'pickup' : name) as string);
  const levels = member?.member_cards?.map(card => Number(card.level?.id)) ?? [];
  return (
    (isGuest ? rules.qr_enabled : rules.cashier_enabled) !== false &&
    (!named.length || named.includes(channel)) &&
    (!sales_type_ids.length || sales_type_ids.includes(salesTypeId)) &&
    (!members_only || !!member) &&
    (!member_level_ids.length || member_level_ids.some(id => levels.includes(id)))
  );
}
