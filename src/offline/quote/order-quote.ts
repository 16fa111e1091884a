/*
 * Turns a request into a full quote. `readOrder` makes a working order, the discount functions
 * then run in turn and write what they take into its lines, and `chargesOf` works out taxes and
 * fees from the result. What follows adds up the totals, rounds them and shapes the answer. The
 * discount records are shared between steps: `extendOverCharges` raises their amounts in place, so
 * the totals in the answer have to be read after it.
 */
import { money, readAmount } from '../../shared/money/money';
import { countsUnits, repeatsMinimum } from '../../shared/prices/applied-promotions';
import { calculate } from '../../shared/prices/charges/charge-engine';
import { orderFees } from '../../shared/prices/charges/order-fees';
import { roundingAdjustment } from '../../shared/prices/charges/rounding-rule';
import type { ChargeResult, LocalPricingRequest, LocalQuote } from '../../shared/records';
import { rowById } from '../../shared/row-by-id';
import { birthdayDiscount, itemDiscounts, memberDiscount } from './customer-discounts';
import { discountRows, extendOverCharges } from './discount-rows';
import { appliedPromotion, promotionDiscounts, type QuotedPromotion, wholeDiscount } from './order-discounts';
import { type QuotedOrder, readOrder, total } from './quoted-order';

/**
 * What an order comes to, worked out as the service does. Each discount counts on what those before it left: the
 * member's card, single items, the birthday, promotions, the whole bill.
 */
export function quoteOrder(request: LocalPricingRequest): LocalQuote {
  // Throws before anything is priced when a line is invalid. The order's lines are copies, so the
  // steps below can write into them without changing the request.
  const order = readOrder(request);
  const member = memberDiscount(order);
  const ofItems = itemDiscounts(order);
  const birthday = birthdayDiscount(order);
  // Entries may be null, which `total` counts as zero; the filter below drops them before the
  // breakdown is made.
  const ofCustomer = [member, ...ofItems, birthday.discount];
  const promotions = promotionDiscounts(order, total(ofCustomer));
  const whole = wholeDiscount(order, total([...ofCustomer, ...promotions]));
  const discounts = [...ofCustomer, ...promotions, whole].filter(discount => discount !== null);

  const { subtotal, header, rules } = order;
  // Needs the final `discount` and `promo` of the lines, so it comes after the last discount. The
  // total passed here doesn't yet hold what discounts take off charges.
  const charges = chargesOf(order, promotions, total(discounts));
  const [fee, tip] = [readAmount(header.manual_fee_total), readAmount(header.manual_tip_total)];
  const delivery = readAmount(header.delivery?.delivery_fee);
  const lines = order.lines.map(({ base: amount, quantity }) => ({ amount, quantity }));
  const charged = { lines, charges, extraCharges: money(delivery + fee + tip) };
  const afterCharges = rules.tax_before_discount ? extendOverCharges(discounts, charged) : null;

  // Added up again, because the amounts may have grown: a card's 10% of 100,000 is 11,000 once it
  // also covers 10,000 of tax.
  const discount_total = total(discounts);
  // Discounts that cover charges may exceed the subtotal. With 110,000 off 100,000, the net of
  // -10,000 is evened out by 10,000 of tax; stopping at zero would charge that tax after all.
  const net = afterCharges ? subtotal - discount_total : Math.max(0, subtotal - discount_total);
  // Only tax that comes on top is added; included tax is already in the prices.
  const exact = money(net + charges.taxAddedTotal + charges.feeTotal + charges.tipTotal + delivery + fee + tip);
  const type = rowById(order.data.salesTypes, header.sales_type_id);
  // Rounding works on the full sum with all charges. An unknown sales type passes undefined for
  // both settings.
  const rounding_adjustment = roundingAdjustment(exact, type?.rounding_enabled, type?.rounding_rule ?? undefined);
  const birthday_discount = total([birthday.discount]);
  return {
    subtotal,
    discount_total,
    manual_discount: total([whole]),
    manual_discount_percent: readAmount(header.manual_discount_percent),
    member_card_discount: total([member]),
    birthday_discount,
    birthday_benefit: { ...birthday.benefit, discount_amount: birthday_discount },
    discount_breakdown: discountRows(discounts, charged, delivery, afterCharges),
    fee_total: money(charges.feeTotal + delivery + fee),
    tax_total: charges.taxTotal,
    included_tax_total: charges.includedTaxTotal,
    tax_added_total: charges.taxAddedTotal,
    tip_total: money(charges.tipTotal + tip),
    rounding_adjustment,
    grand_total: money(exact + rounding_adjustment),
    promotions: promotions.map(appliedPromotion),
    fees: charges.appliedFees,
    lines: pricedLines(order, charges),
  };
}

function chargesOf({ lines, data, header, rules, subtotal }: QuotedOrder, promotions: QuotedPromotion[], off: number) {
  // A single promotion of this kind is enough to put all promotions on their lines.
  const isOfLines = promotions.some(({ promotion }) => countsUnits(promotion) || repeatsMinimum(promotion));
  // Of a long menu, only what is sold here can bring a fee along.
  const sold = new Set(lines.map(({ item_id }) => Number(item_id)));
  const bound = (data.itemFees?.data ?? []).filter(({ item_id }) => sold.has(Number(item_id)));
  // Promotions reach the engine in one of two ways, never both: inside each line's discount, with
  // `promotionDiscount` at 0, or as one sum beside lines that hold only the other discounts. Both
  // at once would lower the charges twice.
  return calculate({
    lines: lines.map(({ item_id = null, combo_id = null, base, discount, promo, quantity, tax_mode }) => {
      const taken = isOfLines ? money(discount + promo) : discount;
      // A line without a tax mode is taxed; only 'off' exempts it.
      return { item_id, combo_id, amount: base, discount: taken, quantity, taxable: tax_mode !== 'off' };
    }),
    fees: orderFees({ ...data, itemFees: { data: bound } }, header),
    rules,
    subtotal,
    net: money(Math.max(0, subtotal - off)),
    promotionDiscount: isOfLines ? 0 : total(promotions),
    deliveryFee: readAmount(header.delivery?.delivery_fee),
  });
}

function pricedLines({ lines }: QuotedOrder, { lineTaxes }: ChargeResult): LocalQuote['lines'] {
  // `line_total` leaves promotions out; they stand in a field of their own. Taxes are matched by
  // position, so the lines must keep the order in which `chargesOf` passed them.
  const priced = lines.map((line, index) => ({
    ...line,
    line_total: money(line.base - line.discount),
    discount_amount: line.discount,
    promotion_discount_amount: line.promo,
    tax_amount: lineTaxes[index]!,
  }));
  // Lines of placed orders come with their ids; a ticket's get theirs when it is placed.
  return priced as unknown as LocalQuote['lines'];
}
