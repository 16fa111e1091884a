/*
 * Prices what is sold, first by the unit and then by the order. The price of a unit depends on
 * season, variants, menu and member card, while the price of an order starts from lines that
 * already have theirs. There the discounts come first, then a preview of what is left to charge
 * on, then the fees and taxes, and last the delivery, manual fee and tip. The steps pass their
 * results on by the position of a line, so the order of the lines must not change between them.
 */
import { discountRows, extendOverCharges } from '../../src/offline/quote/discount-rows';
import { appliedPromotion } from '../../src/offline/quote/order-discounts';
import { total } from '../../src/offline/quote/quoted-order';
import { money, sum } from '../../src/shared/money/money';
import { countsUnits, repeatsMinimum } from '../../src/shared/prices/applied-promotions';
import { calculate } from '../../src/shared/prices/charges/charge-engine';
import { orderFees } from '../../src/shared/prices/charges/order-fees';
import { comboAdditions } from '../../src/shared/prices/combo-price';
import { lineAmount } from '../../src/shared/prices/line-amount';
import { isTaxed } from '../../src/shared/prices/line-tax';
import { memberBenefitPrice, NO_BENEFIT } from '../../src/shared/prices/member-benefit';
import { menuPrices } from '../../src/shared/prices/multi-menu-prices';
import { withEffectiveSeasonalPrice } from '../../src/shared/prices/seasonal-price';
import { type PricePair, variantPrices } from '../../src/shared/prices/variant-pricing';
import type {
  AppliedPromotion,
  ChargePreview,
  Combo,
  Fee,
  Item,
  ItemFee,
  Order,
  OrderLine,
  OrderPayloadLine,
  Promotion,
  SalesSettings,
  SalesType,
  SeasonalPrice,
  Table,
} from '../../src/shared/records';
import { type ChargeTotals, chargeTotals } from './charge-totals';
import { chosenParts } from './chosen-parts';
import { partsCatalog } from './combo-parts';
import type { Row } from './demo/demo-business';
import { discountOrder } from './order-discounts';
import { benefitOn } from './outlet-members';
import type { Service } from './service';

/** What of an order decides about its prices. */
export type PricedOrder = Pick<
  Order,
  | 'store_id'
  | 'channel'
  | 'sales_type_id'
  | 'table_id'
  | 'member_id'
  | 'manual_discount_percent'
  | 'checkout_adjustments'
  | 'vouchers'
  | 'coupons'
  | 'promotion_disabled'
> &
  Partial<Pick<Order, 'id' | 'promotions' | 'delivery' | 'manual_fee_total' | 'manual_tip_total'>> & {
    /** It began with a guest's own order; what guests add to a cashier's bill leaves it the cashier's. */
    begun_by_guest?: boolean;
    /** The member who stays on the bill, but whose card changes none of its prices. */
    without_card_of?: number | null;
  };

/** What one unit of a product costs as chosen, by the menu and for the member of its order, without toppings. */
export function unitPrice(
  service: Service,
  asked: OrderPayloadLine,
  order: PricedOrder,
  soldAt: number = service.now(),
): number {
  const { records } = service;
  const menu = records.get<SalesType & Row>('sales-types', order.sales_type_id ?? 0);
  const benefit = benefitOn(service, order);
  // A percentage is a discount, and comes off later.
  const tier = benefit.discount_type === 'member_price' ? benefit : NO_BENEFIT;
  // The kind is added to the product so that the member's benefit can tell an item from a combo,
  // whose ids may be equal.
  const forMember = (pair: PricePair, product: Item | Combo, kind: 'item' | 'combo') =>
    memberBenefitPrice(pair, { ...product, kind }, tier);

  const { item, combo, option = null, variants } = chosenParts(service, asked, soldAt);
  if (combo) {
    // A combo without a member price of its own offers members the general one, not zero.
    const pair = { general: combo.sell_price, member: combo.member_price ?? combo.sell_price };
    const price = forMember(menuPrices(pair, menu, 'combo', combo.id), combo, 'combo');
    // Additions go on top after the menu and the member's price, so neither lowers them. A combo
    // at 45,000 for the member with 5,000 of additions costs 50,000.
    return price + comboAdditions(combo.items, asked.combo_selections ?? [], partsCatalog(service, combo));
  }
  // A line that names neither a known item nor a combo costs nothing here instead of failing.
  if (!item) return 0;
  // The season changes the item first, and variants or the option build on that. The menu may then
  // replace the pair, and the member's price is chosen from the result.
  const pair = variantPrices(inSeason(service, item), variants, option);
  return forMember(menuPrices(pair, menu, 'item', item.id, { option, variants }), item, 'item');
}

function inSeason({ records, now }: Service, item: Item): Item {
  const ofItem = { where: { item_id: item.id } };
  // Only seasonal items cost a look at the records; for the others the empty list leaves no window
  // to apply.
  const windows = item.is_seasonal ? records.list<SeasonalPrice & Row>('seasonal-prices', ofItem) : [];
  return withEffectiveSeasonalPrice(item, windows, now());
}

interface PricedBill
  extends ChargeTotals,
    Required<Pick<Order, 'manual_discount' | 'discount_breakdown' | 'promotions' | 'coupons'>> {
  lines: OrderLine[];
}

/** Adds up an order by the offers of then. */
export function priceOrder(
  service: Service,
  order: PricedOrder,
  ordered: OrderLine[],
  at: number = service.now(),
): PricedBill {
  const { lines, discounts, promotions, coupons, whole } = discountOrder(service, order, ordered, at);
  const offers = promotions.map(appliedPromotion);
  // The offers just applied replace those stored on the order, since the preview decides by them
  // how the discounts are spread over the charges.
  const preview = chargePreview(service, { ...order, promotions: offers }, lines);
  const charges = calculate(preview);
  const delivery = Number(order.delivery?.delivery_fee ?? 0);
  // These amounts stay out of the preview's subtotal and are added to the calculated charges. A
  // delivery of 12,345, a manual fee of 2,345 and a tip of 1,234.5 make 15,924.5 of extra charges.
  const more = { fee: delivery + (order.manual_fee_total ?? 0), tip: order.manual_tip_total ?? 0 };
  const charged = { lines: preview.lines, charges, extraCharges: money(more.fee + more.tip) };
  // This raises the discounts by what they take off the charges.
  const afterCharges = preview.rules?.tax_before_discount ? extendOverCharges(discounts, charged) : null;
  // A gift leaves nothing to discount.
  const told = afterCharges ? discounts : discounts.filter(({ kind, amount }) => amount || kind !== 'whole');
  // Must follow extendOverCharges, which raises the amounts in the same list of discounts.
  // Totalled any earlier, the net would miss what they take off the charges.
  const net = afterCharges ? money(preview.subtotal - total(discounts)) : preview.net;
  // The breakdown leaves out a whole discount of 0 unless discounts extend over charges. Taxes
  // return to the lines by index, and a line without one gets 0.
  return {
    ...chargeTotals({ ...preview, net }, charges, more),
    manual_discount: whole?.amount ?? 0,
    discount_breakdown: discountRows(told, charged, delivery, afterCharges),
    promotions: promotions.map(appliedPromotion),
    coupons: coupons.map(({ coupon, amount }) => ({ ...coupon, discount_amount: amount })),
    lines: lines.map((line, index) => ({ ...line, tax_amount: charges.lineTaxes[index] ?? 0 })),
  };
}

/** What the charges of an order are computed on. */
export function chargePreview({ records }: Service, order: PricedOrder, lines: OrderLine[]): ChargePreview {
  const store = order.store_id;
  const rows = <T>(type: string): T[] => records.list(type, { store }) as T[];
  // The outlet must have its settings on record, as there is no fallback for the rules.
  const { rules } = records.get<SalesSettings & Row>('sales-settings', store)!;
  const type = records.get<SalesType & Row>('sales-types', order.sales_type_id ?? 0);
  const table = records.get<Table & Row>('tables', Number(order.table_id ?? 0));
  const items = new Map(records.list<Item & Row>('items', { ids: ids(lines, 'item_id') }).map(row => [row.id, row]));
  const outlet = {
    fees: rows<Fee>('fees'),
    itemFees: { data: rows<ItemFee>('item-fees') },
    salesTypes: rows<SalesType>('sales-types'),
    combos: records.list<Combo & Row>('combos', { ids: ids(lines, 'combo_id') }),
    tables: table ? [table] : [],
  };
  const subtotal = money(sum(lines.map(lineAmount)));
  const discount = money(sum(lines.map(takenOff)));
  const promotions = records.list<Promotion & Row>('promotions', { ids: (order.promotions ?? []).map(promotionId) });
  // Free units and repeated thresholds belong to their lines; other offers lower all charges alike.
  const isOfLines = promotions.some(promotion => countsUnits(promotion) || repeatsMinimum(promotion));
  return {
    lines: lines.map(line => ({
      item_id: line.item_id ?? null,
      combo_id: line.combo_id ?? null,
      amount: lineAmount(line),
      discount: isOfLines ? takenOff(line) : (line.discount_amount ?? 0),
      quantity: line.quantity,
      taxable: isTaxed(line, items.get(line.item_id ?? 0)),
    })),
    fees: orderFees(outlet, order),
    rules,
    subtotal,
    net: money(subtotal - discount),
    ...(order.delivery?.delivery_fee && { deliveryFee: order.delivery.delivery_fee }),
    promotionDiscount: isOfLines ? 0 : money(sum(lines.map(line => line.promotion_discount_amount ?? 0))),
    ...(type?.rounding_enabled && { roundingEnabled: true }),
    ...(type?.rounding_rule && { roundingRule: type.rounding_rule }),
  };
}

function takenOff({ discount_amount = 0, promotion_discount_amount = 0 }: OrderLine): number {
  return money(discount_amount + promotion_discount_amount);
}

/**
 * An applied promotion may name its offer in promotion_id, which goes before its own id; with
 * neither, 0 stands for no offer.
 */
function promotionId({ promotion_id, id }: AppliedPromotion): number {
  return promotion_id ?? id ?? 0;
}

/**
 * Lines without such an id add nothing, while an id on several lines is listed as often.
 */
function ids(lines: OrderLine[], name: 'item_id' | 'combo_id'): number[] {
  return lines.flatMap(line => line[name] ?? []);
}
