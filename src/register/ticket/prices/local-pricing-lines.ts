/*
 * Prices a ticket or a placed bill on the device, through the pricing engine found on
 * `globalThis`. Ticket lines get their unit price from the catalog, while the rows of a placed
 * bill keep the one they carry. Both end in `quote`, which adds member, benefit, time and time
 * zone. The ticket side reads the shared cart and leaves it alone; the bill side writes the result
 * into the order it was given. What can't be priced here is thrown, so callers have to be ready
 * for an exception.
 */
import { balanceDue, money } from '../../../shared/money/money';
import { manualRows } from '../../../shared/prices/charges/default-fee-update';
import { hasOwnPrice, lineChoices, lineToppingPrice } from '../../../shared/prices/line-choices';
import { isTaxed } from '../../../shared/prices/line-tax';
import { benefitOf, NO_BENEFIT, pricedMember } from '../../../shared/prices/member-benefit';
import type {
  AppliedPromotion,
  CardBenefit,
  CartLine,
  LocalPricingLine,
  LocalPricingRequest,
  LocalQuote,
  Order,
  OrderLine,
  PosData,
} from '../../../shared/records';
import { CodedError } from '../../../shared/requests/coded-error';
import { rowById } from '../../../shared/row-by-id';
import { currentTimeZone } from '../../../shell/current-outlet';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { memberCardBenefit, posComboPrice, posItemPrice } from './client-pricing';
import { servedOffers } from './earned-offers';

/** The ticket's lines as the device prices them. Fails when a product has left the catalog. */
export function localPricingLines(
  lines: readonly CartLine[] = state.cart,
  memberId: number | string | null = state.cartMeta.member_id,
): LocalPricingLine[] {
  // Only a member price goes on to the lines. If a percentage went along too, the quote would take
  // it off a second time.
  const benefit = memberCardBenefit(memberId);
  // Member prices are prices; a percentage is a discount, which the quote takes off by itself.
  const tier = benefit.discount_type === 'member_price' ? benefit : NO_BENEFIT;
  return lines.map(line => localPricingLine(line, memberId, tier));
}

function localPricingLine(line: CartLine, memberId: number | string | null, tier: CardBenefit): LocalPricingLine {
  const data = state.posData!;
  const product = line.combo_id ? rowById(data.combos, line.combo_id) : rowById(data.items, line.item_id);
  // A custom line may have no product. For others this check must come before `pricesOf`, which
  // takes the product for granted.
  if (!product && !line.is_custom) throw new Error(`${line.name} is no longer in the menu.`);

  const price = pricesOf(line, data, memberId);
  const tierPrice = price(tier);
  // A price set for the line replaces the member price as the base; toppings are still added to it
  // below.
  const base = hasOwnPrice(line) ? line.priceOverride! : tierPrice;
  // For a combo the toppings count as nothing, both in the unit price and in `topping_total`.
  const toppings = line.combo_id ? 0 : lineToppingPrice(line);
  // With a regular price of 20,000, a member price of 18,000 and a quantity of 3, `saved` is 2,000
  // and the line reports 6,000. A member price above the regular one gives 0, not a negative
  // saving.
  const saved = Math.max(0, price(NO_BENEFIT) - tierPrice);
  // A gift has neither a price nor a saving, but its `topping_total` stays filled in.
  return {
    ...line,
    item_name: line.name,
    quantity: Number(line.quantity),
    unit_price: line.is_gift ? 0 : money(base + toppings),
    topping_total: toppings,
    member_price_savings: line.is_gift ? 0 : money(saved * line.quantity),
    is_non_discounted: product?.is_non_discounted ?? false,
    tax_mode: taxModeOf(line, data),
  };
}

/** What one unit costs without toppings, by the customer's benefit. */
function pricesOf(line: CartLine, data: PosData, memberId: number | string | null): (benefit: CardBenefit) => number {
  // The benefit is ignored here, so both prices of a custom line are equal and it never shows a
  // member saving. An override of 0 counts as a price, because `??` passes over only null and
  // undefined.
  if (line.is_custom) return () => line.priceOverride ?? line.unitPrice;
  if (line.combo_id) {
    const combo = rowById(data.combos, line.combo_id)!;
    return benefit => posComboPrice(combo, memberId, line.combo_selections, benefit);
  }
  const item = rowById(data.items, line.item_id)!;
  // The caller adds the toppings again, so they are first taken out of a kept price: 23,000 with
  // toppings of 3,000 gives 20,000 here and 23,000 again on the line.
  const { variants, option, complete } = lineChoices(line, data);
  // It keeps its price until the cashier has chosen again.
  if (!complete) return () => line.unitPrice - lineToppingPrice(line);
  return benefit => posItemPrice(item, variants, option, memberId, benefit);
}

/**
 * The item's own tax mode wins. Without one, `isTaxed` decides between 'store' and 'off'; a combo
 * always goes that way, since no item is looked up for it.
 */
function taxModeOf(line: CartLine | OrderLine, data: PosData): LocalPricingLine['tax_mode'] {
  const item = line.combo_id ? undefined : rowById(data.items, line.item_id);
  return item?.tax_mode ?? (isTaxed(line, item) ? 'store' : 'off');
}

/** The device's price of the ticket, as it is ordered now or then, with what its member has earned. */
export function localCartQuote(
  data: PosData,
  at: number = offline.trustedClockNow(),
  earned_promotions: AppliedPromotion[] = servedOffers(),
  memberId: number | string | null = state.cartMeta.member_id,
): LocalQuote {
  const lines = localPricingLines(state.cart, memberId);
  // A copy, so that setting the percentage to 0 below doesn't reach the ticket: it counts again
  // once a discountable line is added. An empty ticket gets 0 as well, since `every` is true of no
  // lines.
  const meta = { ...state.cartMeta, earned_promotions };
  // What the ticket was discounted for may have left it again.
  if (lines.every(line => line.is_non_discounted)) meta.manual_discount_percent = 0;
  return quote(lines, data, meta, memberId, at);
}

/** Prices a placed bill with other lines, by the offers of now, and returns it. */
export function repriceLocalOrder(
  order: Order,
  rows: Order['lines'],
  now: number = offline.trustedClockNow(),
  data: PosData = offline.offlineData()!,
): Order {
  // The refusals come before the order is written to, so a bill that is refused here stays as it
  // was.
  if (order.vouchers?.length || order.coupons?.length) {
    const reason = 'This redeemed offer needs an online eligibility check before changing its items.';
    throw new CodedError('LOCAL_PRICE_REVIEW_REQUIRED', reason);
  }
  // An empty list of promotions passes; one with entries needs the promotions among the offline
  // data.
  if (order.promotions?.length && !data.offlineViews?.promotions)
    throw new CodedError('LOCAL_PRICE_REVIEW_REQUIRED', 'Reconnect to price this bill with its promotion.');
  if (hasMemberBenefit(order) && !rowById(data.members, order.member_id))
    throw new CodedError('LOCAL_PRICE_REVIEW_REQUIRED', 'Reconnect to price this bill for its member.');
  const lines = rows.map(row => {
    const product = row.combo_id ? rowById(data.combos, row.combo_id) : rowById(data.items, row.item_id);
    // A placed topping is counted at its `unit_price`, and at its `price` only when it has none.
    const toppings = (row.toppings ?? []).map(topping => ({ ...topping, price: topping.unit_price ?? topping.price }));
    // A gift isn't marked as non-discounted, even when its product is. A row that is marked loses
    // its own discount percentage too.
    const isFixed = Boolean(product?.is_non_discounted) && !row.is_gift;
    return {
      ...row,
      member_price_savings: row.member_price_savings ?? savedOnLine(row, order, data),
      is_non_discounted: isFixed,
      manual_discount_percent: isFixed ? 0 : (row.manual_discount_percent ?? 0),
      tax_mode: taxModeOf(row, data),
      topping_total: lineToppingPrice({ toppings }),
    };
  });
  // These defaults replace undefined only. A delivery that is null stays null, which is why its
  // fee is read with `?.` below.
  const { checkout_adjustments = {}, delivery = {} } = order;
  // The benefit belongs to whomever `pricedMember` names, while `quote` looks up the member it
  // passes on by the bill's own `member_id`.
  const benefit = benefitOf(rowById(data.members, pricedMember(order)));
  const meta = { ...order, checkout_adjustments, delivery };
  const priced = quote(lines, data, meta, order.member_id, now, benefit);
  const [fee, tip] = [Number(order.manual_fee_total || 0), Number(order.manual_tip_total || 0)];
  // The quote's fees will replace those of the order, so the rows for the delivery fee and the
  // manual fee and tip are added to them here.
  const fees = [...priced.fees, ...manualRows(order, Number(delivery?.delivery_fee || 0), fee, tip)];
  // The balance is worked out from a merged copy, because the arguments are evaluated before
  // `Object.assign` changes the order. The caller gets back the same object that it passed in.
  return Object.assign(order, priced, { fees, outstanding: balanceDue({ ...order, ...priced }) });
}

/** Waiters may not see members, but go on with their bills. */
function hasMemberBenefit({ member_id, member_card_discount_type, discount_breakdown = [] }: Order): boolean {
  // A missing card discount type means the same as 'none'. The bill still counts as a member's
  // when its breakdown has a row of the kind 'member'.
  const isOff = !member_card_discount_type || member_card_discount_type === 'none';
  return !!member_id && (!isOff || discount_breakdown.some(({ kind }) => kind === 'member'));
}

/** The service tells what a line costs, but not what the member's own price saves on it. */
function savedOnLine(row: OrderLine, order: Order, data: PosData): number {
  const member_id = pricedMember(order);
  const tier = benefitOf(rowById(data.members, member_id));
  // A row whose product has left the menu saves 0 here, since `pricesOf` would fail on it.
  const isOnMenu = row.combo_id ? rowById(data.combos, row.combo_id) : rowById(data.items, row.item_id);
  if (tier.discount_type !== 'member_price' || row.is_gift || !isOnMenu) return 0;
  // `pricesOf` reads the camel-case `unitPrice` of a cart line, so the row's fields are given
  // under those names.
  const line = { ...row, name: row.item_name, unitPrice: row.unit_price } as CartLine;
  const price = pricesOf(line, data, member_id);
  // Regular 20,000 against 18,000 for the member, two pieces: 2,000 × 2 = 4,000.
  return money(Math.max(0, price(NO_BENEFIT) - price(tier)) * row.quantity);
}

/**
 * Without a `benefit` argument it is taken from the member's row in `data`. A member that isn't
 * found there is passed on as null.
 */
function quote(
  lines: LocalPricingRequest['lines'],
  data: PosData,
  meta: LocalPricingRequest['meta'],
  memberId: number | string | null | undefined,
  at: number,
  benefit: CardBenefit = benefitOf(rowById(data.members, memberId)),
): LocalQuote {
  const pricing = globalThis.KuvoLocalPricing;
  if (!pricing) throw new CodedError('LOCAL_PRICE_REVIEW_REQUIRED', 'This register cannot price orders by itself.');
  return pricing.quote({
    lines,
    data,
    meta,
    benefit,
    member: rowById(data.members, memberId) ?? null,
    at,
    timezone: currentTimeZone(),
  });
}
