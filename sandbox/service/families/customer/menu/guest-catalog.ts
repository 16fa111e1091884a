import { missingChoice } from '../../../../../src/shared/catalog/combo-groups';
import { enabledSchedules, isOpenAt } from '../../../../../src/shared/catalog/sale-schedule';
import { isOff } from '../../../../../src/shared/flags';
import { benefitApplies, memberBenefitPrice } from '../../../../../src/shared/prices/member-benefit';
import { withEffectiveSeasonalPrice } from '../../../../../src/shared/prices/seasonal-price';
import type {
  CardBenefit,
  Category,
  Channel,
  Combo,
  Fee,
  GuestPriceTier,
  Item,
  ItemFee,
  ItemTopping,
  Member,
  Option,
  ProductFee,
  PublicCombo,
  PublicItem,
  PublicMenuReply,
  SaleQuantityLimit,
  SeasonalPrice,
  Store,
  Table,
  TableGroup,
  Variant,
} from '../../../../../src/shared/records';
import { DEFAULT_TIME_ZONE } from '../../../../../src/shared/time/wall-clock';
import type { OrderRow } from '../../../bills';
import type { Row } from '../../../demo/demo-business';
import { mayBeSold } from '../../../menu-rules';
import { offeredToppings } from '../../../offered-toppings';
import { benefitAt } from '../../../outlet-members';
import type { Service } from '../../../service';
import { sellsBelowZero, stocksLeft } from '../../../sold-stock';
import { billMember } from '../orders/next-bill';
import { namesIn } from './guest-names';
import { guestSalesType } from './public-menu';

export const CHANNELS: Channel[] = ['dine_in', 'pickup', 'delivery'];

interface Guest {
  table?: (Table & Row) | undefined;
  /** The area that the guest sits in, which may serve a part of the menu. */
  group?: TableGroup | undefined;
  member?: Member | undefined;
  /** What they order next goes to this one, at its prices. */
  bill?: OrderRow | undefined;
  /** None: products keep their names. */
  language?: string | undefined;
}

type GuestCatalog = Pick<PublicMenuReply, 'categories' | 'items' | 'combos'>;

/** What this guest can order, at this guest's prices. */
export function guestCatalog(
  service: Service,
  { id: store, timezone = DEFAULT_TIME_ZONE }: Store & Row,
  { table, group, member, bill, language }: Guest,
): GuestCatalog {
  const rows = <Type>(type: string): Type[] => service.records.list(type, { store }) as Type[];
  // What the outlet sells below zero is never out of stock.
  const stocks = sellsBelowZero(service, store) ? null : stocksLeft(service, store);
  const named = namesIn(language);
  const ofItem = byItem(rows, offeredToppings(service, { store }).map(named), { stocks, named });
  const benefit = benefitAt(service, billMember(bill, member?.id), store);
  const tickets = CHANNELS.map(channel => {
    const salesTypeId = guestSalesType(service, store, channel)?.id ?? 0;
    return { channel, salesTypeId, member, isGuest: true };
  });
  const channelsOf = (product: Pick<Item, 'menu_access_json'>) =>
    tickets.filter(ticket => mayBeSold(product, ticket)).map(({ channel }) => channel);
  const served = (item: Item) => !group?.menu_restricted || (group.item_ids ?? []).map(Number).includes(item.id);
  const forSale = (item: Item) => {
    const schedules = enabledSchedules(item.sale_schedules);
    const isOpen = !schedules.length || schedules.some(row => isOpenAt(row, service.now(), timezone, table ?? null));
    return isOpen && isForSale(item, service.now());
  };

  const all = rows<Item>('items').map(item =>
    withEffectiveSeasonalPrice(named(item), ofItem.seasons(item.id), service.now()),
  );
  const items = all
    .filter(item => forSale(item) && served(item))
    .flatMap(item => {
      const allowed = channelsOf(item);
      return allowed.length ? [guestItem(item, { benefit, allowed, ofItem })] : [];
    });
  const combos = rows<Combo>('combos')
    .filter(combo => !isOff(combo.is_for_sale) && !group?.menu_restricted && channelsOf(combo).length)
    .map(combo => guestCombo(named(combo), { benefit, allowed: channelsOf(combo), all, forSale, ofItem }))
    .filter(({ items }) => !missingChoice(items, ({ available }) => available !== false));
  const categories = rows<Category & { sort_order?: number }>('categories')
    .filter(({ active }) => !isOff(active))
    .map(({ id, name, bilingual_name, parent_category_id }) => ({
      id,
      name,
      parent_category_id: parent_category_id ?? null,
      ...(bilingual_name && { bilingual_name }),
    }));
  return { categories: withProducts(categories, [...items, ...combos]), items, combos };
}

function byItem(
  rows: <Type>(type: string) => Type[],
  offered: ItemTopping[],
  { stocks, named }: { stocks: ReturnType<typeof stocksLeft> | null; named: ReturnType<typeof namesIn> },
) {
  const groupsOf = <Type extends { item_id: number }>(all: Type[]) => {
    const groups = new Map<number, Type[]>();
    for (const row of all) groups.set(row.item_id, [...(groups.get(row.item_id) ?? []), row]);
    return (id: number): Type[] => groups.get(id) ?? [];
  };
  const grouped = <Type extends { item_id: number }>(type: string) => groupsOf(rows<Type>(type));
  const fees = new Map(rows<Fee>('fees').map(fee => [fee.id, fee]));
  const charged = (ids: number[]): ProductFee[] =>
    ids.flatMap(id => {
      const fee = fees.get(id);
      // Switched off for orders, a fee still goes with what carries it; a tax doesn't.
      return fee && (fee.fee_type !== 'tax' || !isOff(fee.enabled))
        ? [{ fee_type: fee.fee_type, calculation: fee.calculation, value: fee.value }]
        : [];
    });
  const itemFees = grouped<ItemFee>('item-fees');
  const toppings = groupsOf(offered);
  return {
    options: grouped<Option>('options'),
    variants: grouped<Variant>('variants'),
    named,
    seasons: grouped<SeasonalPrice>('seasonal-prices'),
    charged,
    stock: (type: 'items' | 'options') => (row: Stocked) =>
      stockOf(row, stocks && (() => stocks.leftOf({ type, id: row.id }))),
    fees: (id: number) => charged(itemFees(id).map(({ fee_id }) => fee_id)),
    toppings: (id: number) =>
      toppings(id).flatMap(topping => {
        if (isOff(topping.is_for_sale) || isSoldOut(topping)) return [];
        const { id, name, price, image_url } = topping;
        return [{ id, name, price, ...(image_url && { image_url }) }];
      }),
  };
}

type OfItem = ReturnType<typeof byItem>;

function guestItem(
  item: Item,
  { benefit, allowed, ofItem }: Pick<ComboContext, 'benefit' | 'allowed' | 'ofItem'>,
): PublicItem {
  const { id, sell_price, effective_sell_price = sell_price, member_price } = item;
  const { menu_access_json } = item;
  const tier = priceTier(item, benefit, 'item');
  const price = (general: number, member: number | null | undefined) =>
    memberBenefitPrice({ general, member: member ?? general }, { ...item, kind: 'item' }, benefit);
  return {
    ...picked(item, ITEM_FIELDS),
    ...(menu_access_json && { menu_access_json }),
    ...tier,
    ...(allowed.length < CHANNELS.length && { allowed_channels: allowed }),
    display_price: price(effective_sell_price, item.effective_member_price ?? member_price),
    ...ofItem.stock('items')(item),
    sold_out: isSoldOut(item),
    extra_fees: ofItem.fees(id),
    options: ofItem.options(id).map(({ item_id, cost_price, ...option }) => ({
      ...option,
      ...ofItem.stock('options')(option),
      display_price: price(option.general_price, option.member_price),
    })),
    variants: ofItem
      .variants(id)
      .filter(({ is_for_sale }) => !isOff(is_for_sale))
      .map(({ cost_price, ...variant }) => ofItem.named(variant)),
    toppings: ofItem.toppings(id),
  };
}

const ITEM_FIELDS = [
  ...(['id', 'name', 'description', 'image_url', 'category_id', 'is_recommended', 'min_order', 'sell_price'] as const),
  ...(['member_price', 'effective_sell_price', 'effective_member_price', 'tax_mode'] as const),
  ...(['option_selection_required', 'is_weighing_item', 'selling_unit', 'quantity_multiplier'] as const),
  ...(['is_time_item', 'time_unit_minutes'] as const),
];

/** A row with nothing but these fields. */
export function picked<Row extends object, Name extends keyof Row>(row: Row, names: readonly Name[]): Pick<Row, Name> {
  return Object.fromEntries(names.flatMap(name => (name in row ? [[name, row[name]]] : []))) as Pick<Row, Name>;
}

interface ComboContext {
  benefit: CardBenefit;
  allowed: Channel[];
  all: Item[];
  forSale: (item: Item) => boolean;
  ofItem: OfItem;
}

function guestCombo(combo: Combo, { benefit, allowed, all, forSale, ofItem }: ComboContext): PublicCombo {
  const { id, name, description, image_url, category_id, is_recommended, min_order, sell_price, member_price } = combo;
  const pair = { general: sell_price, member: member_price ?? sell_price };
  return {
    id,
    name,
    category_id: category_id ?? null,
    sell_price,
    is_recommended: !!is_recommended,
    ...(description && { description }),
    ...(image_url && { image_url }),
    min_order: min_order ?? 1,
    ...(allowed.length < CHANNELS.length && { allowed_channels: allowed }),
    ...priceTier(combo, benefit, 'combo'),
    display_price: memberBenefitPrice(pair, { ...combo, kind: 'combo' }, benefit),
    extra_fees: ofItem.charged(combo.fee_ids ?? []),
    items: combo.items.map(({ item_id, item_name, ...part }) => {
      const item = all.find(each => each.id === item_id);
      const available = !!item && forSale(item) && isInStock(item, ofItem) && !isOff(part.variant_is_for_sale);
      const { group_name, group_name_zh } = part;
      const group = group_name && ofItem.named({ name: group_name, name_zh: group_name_zh }).name;
      return { ...part, group_name: group, name: item?.name ?? item_name ?? '', available };
    }),
  };
}

function priceTier(product: Item | Combo, benefit: CardBenefit, kind: 'item' | 'combo'): GuestPriceTier {
  const covered = kind === 'item' ? benefitApplies(benefit, product.id) : benefitApplies(benefit, null, product.id);
  if (product.is_non_discounted || !covered || benefit.discount_type === 'none') return {};
  return { price_tier: benefit.discount_type, price_discount_percent: benefit.discount_percent };
}

function isSoldOut({ sale_quantity_limit }: { sale_quantity_limit?: SaleQuantityLimit | null }): boolean {
  return (sale_quantity_limit?.remaining ?? 1) <= 0;
}

/** What is sold in sizes only has the stock of those. */
function isInStock(item: Item, ofItem: OfItem): boolean {
  const sizes = ofItem.options(item.id).filter(({ is_for_sale }) => !isOff(is_for_sale));
  const sold = item.option_selection_required ? sizes.map(ofItem.stock('options')) : [ofItem.stock('items')(item)];
  const isLeft = sold.some(stock => !stock.stock_tracking_enabled || Number(stock.stock_quantity ?? 0) > 0);
  return isLeft && !isSoldOut(item);
}

type Stocked = Pick<Option, 'id' | 'sale_quantity_limit' | 'stock_tracking_enabled'>;

/** A limit on what is sold is a stock to guests. */
function stockOf(
  row: Stocked,
  left: (() => number) | null,
): Pick<PublicItem, 'stock_tracking_enabled' | 'stock_quantity'> {
  if (isSoldOut(row)) return { stock_tracking_enabled: true, stock_quantity: 0 };
  if (!left || !row.stock_tracking_enabled) return { stock_tracking_enabled: false };
  return { stock_tracking_enabled: true, stock_quantity: left() };
}

function isForSale({ is_for_sale, sale_start_time, sale_end_time }: Item, now: number): boolean {
  return !isOff(is_for_sale) && (sale_start_time ?? 0) <= now && (sale_end_time ?? Number.POSITIVE_INFINITY) > now;
}

/** Categories with something in them, and what lies above those. */
function withProducts(
  categories: PublicMenuReply['categories'],
  products: { category_id?: number | null }[],
): PublicMenuReply['categories'] {
  const used = new Set(products.map(({ category_id }) => category_id));
  for (const id of used) {
    const parent = categories.find(category => category.id === id)?.parent_category_id;
    if (parent) used.add(parent);
  }
  return categories.filter(({ id }) => used.has(id));
}
