/*
 * Works out which items and combos a guest can order now, through which channels and at what
 * price. The outlet's options, variants, toppings, fees and seasonal prices are read once and
 * grouped by item, and both builders draw on those groups. For items the seasonal price is laid
 * over first and the member's benefit is applied to the result. An item that isn't for sale drops
 * out of the list, while a combo stays and marks the parts that can't be had.
 */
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
import type { Row } from '../../../demo/demo-business';
import { mayBeSold } from '../../../menu-rules';
import { offeredToppings } from '../../../offered-toppings';
import { benefitAt } from '../../../outlet-members';
import type { Service } from '../../../service';
import { namesIn } from './guest-names';
import { guestSalesType } from './public-menu';

/**
 * Its length also serves as the measure of "everywhere": `allowed_channels` is sent only for
 * products with fewer channels than this.
 */
const CHANNELS: Channel[] = ['dine_in', 'pickup', 'delivery'];

interface Guest {
  table?: (Table & Row) | undefined;
  /** The area that the guest sits in, which may serve a part of the menu. */
  group?: TableGroup | undefined;
  member?: Member | undefined;
  /** None: products keep their names. */
  language?: string | undefined;
}

type GuestCatalog = Pick<PublicMenuReply, 'categories' | 'items' | 'combos'>;

/** What this guest can order, at this guest's prices. */
export function guestCatalog(
  service: Service,
  { id: store, timezone = DEFAULT_TIME_ZONE }: Store & Row,
  { table, group, member, language }: Guest,
): GuestCatalog {
  const rows = <Type>(type: string): Type[] => service.records.list(type, { store }) as Type[];
  const named = namesIn(language);
  const ofItem = byItem(rows, offeredToppings(service, { store }).map(named), named);
  const benefit = benefitAt(service, member?.id, store);
  // One ticket per channel, so that `mayBeSold` can be asked about each in turn. A channel without
  // a sales type of its own goes in with id 0.
  const tickets = CHANNELS.map(channel => {
    const salesTypeId = guestSalesType(service, store, channel)?.id ?? 0;
    return { channel, salesTypeId, member, isGuest: true };
  });
  const channelsOf = (product: Pick<Item, 'menu_access_json'>) =>
    tickets.filter(ticket => mayBeSold(product, ticket)).map(({ channel }) => channel);
  // An area that isn't restricted serves everything, and so does having no area. A restricted one
  // without a list serves nothing. The ids are turned into numbers because `includes` doesn't
  // match "12" with 12.
  const served = (item: Item) => !group?.menu_restricted || (group.item_ids ?? []).map(Number).includes(item.id);
  // No enabled schedule means no limit on the hours. With several, one that is open now is enough,
  // but the item's own sale dates must hold as well.
  const forSale = (item: Item) => {
    const schedules = enabledSchedules(item.sale_schedules);
    const isOpen = !schedules.length || schedules.some(row => isOpenAt(row, service.now(), timezone, table ?? null));
    return isOpen && isForSale(item, service.now());
  };

  // Keeps the items that aren't on sale too, since combos look up their parts here and need their
  // names even when a part is unavailable.
  const all = rows<Item>('items').map(item =>
    withEffectiveSeasonalPrice(named(item), ofItem.seasons(item.id), service.now()),
  );
  const items = all
    .filter(item => forSale(item) && served(item))
    .flatMap(item => {
      // An item that no channel may sell is dropped, rather than shown with an empty list.
      const allowed = channelsOf(item);
      return allowed.length ? [guestItem(item, { benefit, allowed, ofItem })] : [];
    });
  // An area with a restricted menu gets no combos at all, whatever its item list holds.
  const combos = rows<Combo>('combos')
    .filter(combo => !isOff(combo.is_for_sale) && !group?.menu_restricted && channelsOf(combo).length)
    .map(combo => guestCombo(named(combo), { benefit, allowed: channelsOf(combo), all, forSale, ofItem }));
  return { categories: rows<Category>('categories').filter(({ active }) => !isOff(active)), items, combos };
}

function byItem(rows: <Type>(type: string) => Type[], offered: ItemTopping[], named: ReturnType<typeof namesIn>) {
  // Groups once, so that later lookups by item don't go through all the rows again. Rows keep
  // their stored order, and an item without any gets an empty list.
  const groupsOf = <Type extends { item_id: number }>(all: Type[]) => {
    const groups = new Map<number, Type[]>();
    for (const row of all) groups.set(row.item_id, [...(groups.get(row.item_id) ?? []), row]);
    return (id: number): Type[] => groups.get(id) ?? [];
  };
  const grouped = <Type extends { item_id: number }>(type: string) => groupsOf(rows<Type>(type));
  const fees = new Map(rows<Fee>('fees').map(fee => [fee.id, fee]));
  // Ids that match no fee of this outlet are skipped. Items reach this through their `item-fees`
  // rows, combos through `fee_ids`.
  const charged = (ids: number[]): ProductFee[] =>
    ids.flatMap(id => {
      const fee = fees.get(id);
      // Switched off for orders, a fee still goes with what carries it; a tax doesn't.
      return fee && (fee.fee_type !== 'tax' || !isOff(fee.enabled)) ? [fee] : [];
    });
  const itemFees = grouped<ItemFee>('item-fees');
  // Toppings that are sold out are left out here, whereas a sold-out item stays on the menu with a
  // flag.
  return {
    options: grouped<Option>('options'),
    variants: grouped<Variant>('variants'),
    toppings: groupsOf(offered.filter(topping => !isOff(topping.is_for_sale) && !isSoldOut(topping))),
    named,
    seasons: grouped<SeasonalPrice>('seasonal-prices'),
    charged,
    fees: (id: number) => charged(itemFees(id).map(({ fee_id }) => fee_id)),
  };
}

type OfItem = ReturnType<typeof byItem>;

function guestItem(
  item: Item,
  { benefit, allowed, ofItem }: Pick<ComboContext, 'benefit' | 'allowed' | 'ofItem'>,
): PublicItem {
  const { id, sell_price, effective_sell_price = sell_price, member_price } = item;
  // Without a member price the general one takes its place. With a general price of 20 and no
  // member price the pair is 20 and 20, so a difference can come only from the benefit.
  const price = (general: number, member: number | null | undefined) =>
    memberBenefitPrice({ general, member: member ?? general }, { ...item, kind: 'item' }, benefit);
  // Later keys win over the row's own, so the order of the spreads matters. An item sold only for
  // pickup gets `['pickup']`; one sold through all three channels gets no list from here.
  return {
    ...item,
    ...priceTier(item, benefit, 'item'),
    ...(allowed.length < CHANNELS.length && { allowed_channels: allowed }),
    display_price: price(effective_sell_price, item.effective_member_price ?? member_price),
    sold_out: isSoldOut(item),
    extra_fees: ofItem.fees(id),
    options: ofItem
      .options(id)
      .map(option => ({ ...option, display_price: price(option.general_price, option.member_price) })),
    variants: ofItem.variants(id).map(ofItem.named),
    toppings: ofItem.toppings(id),
  };
}

interface ComboContext {
  benefit: CardBenefit;
  allowed: Channel[];
  all: Item[];
  forSale: (item: Item) => boolean;
  ofItem: OfItem;
}

function guestCombo(combo: Combo, { benefit, allowed, all, forSale, ofItem }: ComboContext): PublicCombo {
  const { sell_price, member_price } = combo;
  // Combos take no seasonal price in this code; the pair comes straight from the combo row.
  const pair = { general: sell_price, member: member_price ?? sell_price };
  return {
    ...combo,
    ...(allowed.length < CHANNELS.length && { allowed_channels: allowed }),
    ...priceTier(combo, benefit, 'combo'),
    display_price: memberBenefitPrice(pair, { ...combo, kind: 'combo' }, benefit),
    extra_fees: ofItem.charged(combo.fee_ids ?? []),
    items: combo.items.map(part => {
      const item = all.find(({ id }) => id === part.item_id);
      // A part has to exist, be on sale now, have stock and not have its variant switched off. The
      // area's restriction isn't asked, because restricted areas see no combos.
      const available = !!item && forSale(item) && isInStock(item, ofItem) && !isOff(part.variant_is_for_sale);
      const { group_name, group_name_zh } = part;
      // The group's name is passed off as a small row, so that `named` can pick the Chinese name
      // or a label just as it does for products.
      const group = group_name && ofItem.named({ name: group_name, name_zh: group_name_zh }).name;
      return { ...part, group_name: group, name: item?.name ?? part.item_name ?? '', available };
    }),
  };
}

function priceTier(product: Item | Combo, benefit: CardBenefit, kind: 'item' | 'combo'): GuestPriceTier {
  // The item's id and the combo's go in different positions, so that a combo isn't mistaken for an
  // item with the same number.
  const covered = kind === 'item' ? benefitApplies(benefit, product.id) : benefitApplies(benefit, null, product.id);
  // An empty object adds no keys when spread, so products without a benefit carry neither tier nor
  // percentage.
  if (product.is_non_discounted || !covered || benefit.discount_type === 'none') return {};
  return { price_tier: benefit.discount_type, price_discount_percent: benefit.discount_percent };
}

function isSoldOut({ sale_quantity_limit }: { sale_quantity_limit?: SaleQuantityLimit | null }): boolean {
  // No limit, or one without a remaining count, reads as 1 and so isn't sold out; 0 and below are.
  return (sale_quantity_limit?.remaining ?? 1) <= 0;
}

/** What is sold in sizes only has the stock of those. */
function isInStock(item: Item, ofItem: OfItem): boolean {
  const sizes = ofItem.options(item.id).filter(({ is_for_sale }) => !isOff(is_for_sale));
  // If a size must be chosen and none is for sale, the list is empty and `some` gives false, so
  // the item counts as out of stock. Stock that isn't tracked counts as present, while tracked
  // stock without a quantity counts as 0.
  const isLeft = (item.option_selection_required ? sizes : [item]).some(
    ({ stock_tracking_enabled, stock_quantity }) => !stock_tracking_enabled || Number(stock_quantity ?? 0) > 0,
  );
  return isLeft && !isSoldOut(item);
}

function isForSale({ is_for_sale, sale_start_time, sale_end_time }: Item, now: number): boolean {
  // The start belongs to the sale and the end doesn't: from 1000 to 2000 it is sold at 1000 and no
  // longer at 2000.
  return !isOff(is_for_sale) && (sale_start_time ?? 0) <= now && (sale_end_time ?? Number.POSITIVE_INFINITY) > now;
}
