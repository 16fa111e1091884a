import { missingChoice } from '../../../shared/catalog/combo-groups';
import { itemRule, menuAllows, menuConfig } from '../../../shared/prices/multi-menu';
import type { Combo, Item, MenuAccess } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { type CatalogIndex, type GridData, posCatalogIndex } from '../catalog-index';
import { asChannel, isOff, type TicketAccess, ticketAccess } from '../ticket-access';

/** Combos are marked, since their ids are no items' ids. */
export type MenuProduct = (Item & { _combo?: never }) | (Combo & { _combo: true });

export interface AccessOptions {
  /** Also what is sold only as part of a combo. */
  allowComboOnly?: boolean;
}

/** Whether the ticket may have the product at all: on its channel and menu, at its table, for its member. */
export function menuAccessAllowedForCurrentTicket(
  product: MenuProduct | null | undefined,
  component = false,
  { allowComboOnly = component }: AccessOptions = {},
  access: TicketAccess = ticketAccess(),
): boolean {
  if (!product || access.menuClosed) return false;
  if (!component && !isOnMenu(product, access)) return false;
  if (!product._combo && access.tableItems && !access.tableItems.has(Number(product.id))) return false;
  const rules = access.rulesOf(product.menu_access_json);
  if (!rules) return product._combo || product.menu_access_allowed !== false;
  return rulesAllow(rules, allowComboOnly, access);
}

/** A menu lists products, and of an item perhaps only some choices: one of them must be on sale. */
function isOnMenu(product: MenuProduct, { menu, optionsOf, variantsOf }: TicketAccess): boolean {
  if (!menu) return true;
  if (product._combo) return menuAllows(menu, 'combo', product.id);
  if (!menuAllows(menu, 'item', product.id)) return false;
  const rule = itemRule(menu, 'item', product.id);
  if (rule?.all_choices !== false) return true;
  return !!rule.choices?.some(({ kind, id }) => {
    const rows = kind === 'option' ? optionsOf(product) : variantsOf(product);
    return rows.some(row => sameId(row.id, id) && !isOff(row.is_for_sale));
  });
}

function rulesAllow(rules: MenuAccess, allowComboOnly: boolean, access: TicketAccess): boolean {
  if (isOff(rules.cashier_enabled) || (rules.combo_only && !allowComboOnly)) return false;
  if (rules.channels?.length && !rules.channels.some(channel => asChannel(channel) === access.channel)) return false;
  if (rules.sales_type_ids?.length && !rules.sales_type_ids.some(id => isSalesType(Number(id), access))) return false;

  if (!rules.members_only && !rules.member_level_ids?.length) return true;
  if (rules.members_only && !access.hasMember) return false;
  return !rules.member_level_ids?.length || rules.member_level_ids.some(id => access.memberLevels.has(Number(id)));
}

/** A menu may sell what its base may. */
function isSalesType(id: number, { salesTypeId, menu }: TicketAccess): boolean {
  const base = menuConfig(menu)?.parent_sales_type_id;
  return id === salesTypeId || (!!base && id === Number(base));
}

/** Of a combo, all that is included must be allowed, and one product of each choice. */
export function comboMenuAccessAllowed(
  data: GridData,
  combo: Combo,
  index: CatalogIndex = posCatalogIndex(data),
  access: TicketAccess = ticketAccess(),
): boolean {
  if (!menuAccessAllowedForCurrentTicket({ ...combo, _combo: true }, false, {}, access)) return false;
  return !missingChoice(combo.items ?? [], ({ item_id }) =>
    menuAccessAllowedForCurrentTicket(componentItem(index, item_id), true, {}, access),
  );
}

export function componentItem({ items }: CatalogIndex, id: number): Item | undefined {
  return items.get(id) ?? items.get(Number(id));
}
