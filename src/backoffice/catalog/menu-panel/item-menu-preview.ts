import { sizesOf } from '../../../shared/catalog/sizes';
import { isOff } from '../../../shared/flags';
import { type MenuSelection, menuAllows, menuBase, menuConfig } from '../../../shared/prices/multi-menu';
import { menuPrices } from '../../../shared/prices/multi-menu-prices';
import { variantPrices } from '../../../shared/prices/variant-pricing';
import type { Item, MenuAccess, MultiMenu, Option, SalesType, Variant } from '../../../shared/records';

/** An item as its form shows it: a new one has no id yet, and neither have its new rows. */
export type DraftItem = Partial<Item>;
export type DraftChoice<Row extends Option | Variant> = Partial<Omit<Row, 'id'>> & { id?: number | null };

export interface PriceRow {
  /** Empty for the item itself. */
  name: string;
  /** For sale. */
  active: boolean;
  general: number;
  member: number;
}

export interface MenuPreview {
  parent: SalesType | null;
  config: Partial<MultiMenu>;
  /** The item's own rules keep it off this menu. */
  restricted: boolean;
  parentUnavailable: boolean;
  /** The menu sells the item. */
  included: boolean;
  active: boolean;
  rows: PriceRow[];
}

type Options = readonly DraftChoice<Option>[];
type Variants = readonly DraftChoice<Variant>[];

/** What an item costs: for each option and each variant that sets its price, else for the item. */
export function priceRows(item: DraftItem, options: Options = [], variants: Variants = []): PriceRow[] {
  return pricedChoices(item, options, variants).map(({ row }) => row);
}

function pricedChoices(
  item: DraftItem,
  options: Options,
  variants: Variants,
): { row: PriceRow; selection: MenuSelection }[] {
  const row = (choice: { name?: string; is_for_sale?: Option['is_for_sale'] }, prices: object): PriceRow => ({
    name: choice.name ?? '',
    active: !isOff(choice.is_for_sale),
    ...(prices as Pick<PriceRow, 'general' | 'member'>),
  });
  const known = ({ id }: { id?: number | null }) => (id ? { id } : {});
  const choices = sizesOf({ options, variants }).map(({ option, variants: [variant] }) =>
    option
      ? { row: row(option, variantPrices(item, null, option)), selection: { option: known(option) } }
      : {
          row: row(variant!, variantPrices(item, variant)),
          selection: { variants: [{ ...known(variant!), general_price: variant!.general_price ?? null }] },
        },
  );
  return choices.length ? choices : [{ row: row({}, variantPrices(item)), selection: {} }];
}

/** How an item is sold on a menu, at the prices that stand in its form. */
export function preview(
  item: DraftItem,
  menu: SalesType,
  types: SalesType[],
  rules: MenuAccess = {},
  options: Options = [],
  variants: Variants = [],
): MenuPreview {
  const parent = menuBase(menu, types);
  const config: Partial<MultiMenu> = menuConfig(menu) ?? {};
  const parentId = Number(config.parent_sales_type_id ?? 0);
  const parentUnavailable = parentId > 0 && !isActive(parent);
  const id = Number(item.id);
  return {
    parent,
    config,
    restricted: isRestricted(rules, menu.channel || parent?.channel, [Number(menu.id), parentId]),
    parentUnavailable,
    included: menuAllows(menu, 'item', id),
    active: isActive(menu) && !parentUnavailable,
    rows: pricedChoices(item, options, variants).map(({ row, selection }) => {
      const { general, member } = menuPrices(row, menu, 'item', id, selection);
      return {
        name: row.name,
        active: row.active && menuAllows(menu, 'item', id, selection),
        general,
        member: item.is_non_discounted ? general : member,
      };
    }),
  };
}

/** An empty list allows all. */
function isRestricted(
  { channels = [], sales_type_ids = [] }: MenuAccess,
  channel: string | undefined,
  ids: number[],
): boolean {
  const allowed = channels.map(normalChannel);
  return (
    (allowed.length > 0 && !allowed.some(each => each === channel)) ||
    (sales_type_ids.length > 0 && !sales_type_ids.some(id => ids.includes(Number(id))))
  );
}

/** "takeaway" is the older name of "pickup". */
export function normalChannel(channel: string): string {
  return channel === 'takeaway' ? 'pickup' : channel;
}

function isActive(type: SalesType | null): boolean {
  return !!type && !isOff(type.active) && (!type.status || type.status === 'active') && !type.delete_time;
}

const WEEK = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];

/** When a menu is open, such as "Mon, Wed 22:00–02:00 · Next day". */
export function schedule(config: Partial<MultiMenu>, tr: (text: string) => string = String): string {
  const { weekdays, start_time: start = '00:00', end_time: end = '23:59' } = config;
  const days = (weekdays ?? [...WEEK.keys()]).map(Number);
  const open = WEEK.filter((_, day) => days.includes(day));
  const label = open.length === WEEK.length ? tr('Every day') : open.map(day => tr(day)).join(', ');
  return `${label} ${start}–${end}${start > end ? ` · ${tr('Next day')}` : ''}`;
}
