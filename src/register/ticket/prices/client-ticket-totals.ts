/*
 * Works out the totals of the ticket in hand from the best source there is, and gives them one
 * shape whichever source it was. A source that can't answer gives undefined, and the next one is
 * tried: a quote made on the device, a preview from the service that fits the ticket, and last the
 * arithmetic here over the cart. The cart, its meta data and the preview are read from the shared
 * state; a quote also leaves its failure there, or clears it. The arithmetic here knows no
 * promotions, so its total can be higher than that of the other two.
 */
import { readAmount, sum } from '../../../shared/money/money';
import { afterChargeDiscounts } from '../../../shared/prices/charges/after-charge-discounts';
import { calculate } from '../../../shared/prices/charges/charge-engine';
import { orderFees } from '../../../shared/prices/charges/order-fees';
import { roundingAdjustment } from '../../../shared/prices/charges/rounding-rule';
import { lineAmount } from '../../../shared/prices/line-amount';
import type {
  AppliedFee,
  CartLine,
  ChargeResult,
  Flag,
  ItemDiscount,
  OrderPreview,
  PosData,
  SalesRules,
  TicketFee,
  TicketTotals,
} from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { noteSilentFailure } from '../../../shell/silent-failures';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { extendedOrder } from '../ticket-state';
import { addedToBill } from './added-to-bill';
import { cartPricingKey } from './cart-preview';
import { memberCardBenefit, soldPrice } from './client-pricing';
import { ticketOffersToCheck } from './earned-offers';
import { localCartQuote, localPricingLines } from './local-pricing-lines';

/**
 * What the ticket comes to, or brings to its bill: as the device prices it, else as the service did, else as far as the
 * register can tell.
 */
export function clientCartTotals(data: PosData): TicketTotals {
  // An empty ticket asks for no quote, so a pricing error noted earlier stays as it is.
  if (!state.cart.length) return ownTotals(data);
  const isOwnBusiness = offline.localFirstEnabled() || state.offlineMode.active;
  if (isOwnBusiness) return quotedTotals(data) ?? previewedTotals() ?? ownTotals(data);
  // With the service in reach, the device quotes just a ticket that extends a bill. A new ticket
  // shows the register's own totals until its preview is there.
  return previewedTotals() ?? (extendedOrder() ? quotedTotals(data) : undefined) ?? ownTotals(data);
}

/** The same for the screen, which also shows a ticket that nobody can price: its lines can then be corrected. */
export function shownCartTotals(data: PosData): TicketTotals | null {
  // Failures of a quote are caught further down and lead to the next source. What arrives here
  // came from another step, and null tells the caller that there are no totals to show.
  try {
    return clientCartTotals(data);
  } catch (failure) {
    noteSilentFailure(failure);
    return null;
  }
}

/**
 * Quotes a new ticket by itself, but a ticket for a placed bill as the difference that it makes to
 * that bill. Any throw ends in undefined.
 */
function quotedTotals(data: PosData): TicketTotals | undefined {
  const bill = extendedOrder();
  try {
    const quote = bill ? undefined : localCartQuote(data);
    // The quote is left out only when there is a bill, which is why the bill can be relied on
    // here.
    const preview: OrderPreview = quote ?? addedToBill(bill!, data);
    // While the service can answer, this is false and the totals get no list of unchecked offers.
    const unchecked = isServiceSilent() && (quote ? ticketOffersToCheck(data) : preview.unchecked_promotions);
    // Cleared only once the pricing above has gone through, so a failure stays noted until a quote
    // succeeds.
    state.offlineMode.pricingError = null;
    return {
      ...totalsOfPreview(preview),
      ...(quote && { quote }),
      ...(unchecked && { uncheckedPromotions: unchecked }),
    };
  } catch (failure) {
    // An offer may need the service to say whether it holds.
    state.offlineMode.pricingError = failure;
    return undefined;
  }
}

/** It can't be asked, or was asked in vain. */
function isServiceSilent(): boolean {
  return state.offlineMode.active || !!state.cartPreview?.error;
}

function previewedTotals(): TicketTotals | undefined {
  const { cartPreview } = state;
  // A preview made for another state of the ticket must not price this one. Any change that alters
  // the key, even a note, puts it aside.
  if (!cartPreview?.data || cartPreview.key !== cartPricingKey()) return undefined;
  return totalsOfPreview(cartPreview.data);
}

function totalsOfPreview(preview: OrderPreview): TicketTotals {
  // The service may write totals as digits.
  const total = readAmount(preview.grand_total);
  // The total already has the rounding in it. A total of 12,000 with an adjustment of 450 gives a
  // raw total of 11,550.
  const roundingAdjustment = readAmount(preview.rounding_adjustment);
  // An explicit amount of added tax goes first, also when it is 0. Without it, included tax adds
  // nothing and other tax adds its whole total: fees of 500 and tax of 900 show as 1,400, or as
  // 500 if the tax is included.
  const taxOnTop = preview.tax_added_total ?? (preview.tax_included ? 0 : preview.tax_total);
  return {
    subtotal: readAmount(preview.subtotal),
    discount: readAmount(preview.discount_total),
    manualDiscount: readAmount(preview.manual_discount),
    fees: readAmount(preview.fee_total) + readAmount(taxOnTop),
    tips: readAmount(preview.tip_total),
    includedTaxTotal: readAmount(preview.included_tax_total),
    total,
    rawTotal: total - roundingAdjustment,
    roundingAdjustment,
    feeBreakdown: (preview.fees ?? []).map(listedFee),
    promotions: preview.promotions ?? [],
    birthdayBenefit: preview.birthday_benefit ?? null,
    ...(preview.ended_promotions && { endedPromotions: preview.ended_promotions }),
  };
}

function listedFee(fee: AppliedFee & { name?: string }): TicketFee {
  // The spread in the result comes first so that the renamed fields win over any of the same name.
  // An empty name gives way to the fee's own.
  const { fee_id: id, base_amount: base, item_bound } = fee;
  return { ...fee, id, name: fee.name || fee.fee_name, base, item_bound: !!item_bound };
}

/** Promotions, member discounts and birthdays are the service's business; member prices are in the lines. */
function ownTotals(data: PosData): TicketTotals {
  const subtotal = amountOf(state.cart);
  const { appliedFees, taxAddedTotal, feeTotal, tipTotal, includedTaxTotal, offCharges } = clientFeeBreakdown(data);
  // The share of the lines and that of the charges are added before rounding, so they are rounded
  // once. With 10% on 100,000 and 15,500 of charges on it, this is 11,550.
  const manualDiscount = roundToCents(wholeOrderDiscount(data, discountableLines(data)) + offCharges.whole);
  // The card's percentage on the products is in the subtotal already; just its part of the charges
  // is added here.
  const discount = roundToCents(manualDiscount + offCharges.member);
  const fees = feeTotal + taxAddedTotal;
  // Included tax is left out of the sum, as the prices contain it.
  const rawTotal = roundToCents(subtotal - discount + fees + tipTotal);
  return {
    subtotal,
    discount,
    manualDiscount,
    fees,
    tips: tipTotal,
    includedTaxTotal,
    ...rounded(data, rawTotal),
    feeBreakdown: appliedFees.map(listedFee),
    promotions: [],
    birthdayBenefit: null,
  };
}

function rounded({ salesTypes }: PosData, rawTotal: number) {
  const type = rowById(salesTypes, state.cartMeta.sales_type_id);
  const adjustment = roundingAdjustment(rawTotal, type?.rounding_enabled, type?.rounding_rule ?? undefined);
  return { rawTotal, roundingAdjustment: adjustment, total: rawTotal + adjustment };
}

interface FeeBreakdown extends ChargeResult {
  /** What the member's card and the whole-order discount take off the charges, where these are counted first. */
  offCharges: { member: number; whole: number };
}

/** What taxes, fees and tips add to the ticket. */
function clientFeeBreakdown(data: PosData): FeeBreakdown {
  const rules = salesRules(data);
  // The price without the card matters only where charges are counted before discounts. Elsewhere
  // they go by the prices as sold.
  const card = rules.tax_before_discount ? cardDiscount() : undefined;
  // These lines must keep the order of the cart, since the card's amounts and the eligible indexes
  // refer to it by position. A line whose item isn't found counts as taxable.
  const lines = state.cart.map((line, index) => ({
    item_id: line.item_id ? Number(line.item_id) : null,
    combo_id: Number(line.combo_id) || null,
    amount: card?.amounts[index] ?? amountOf([line]),
    quantity: line.quantity,
    taxable: rowById(data.items, line.item_id)?.tax_mode !== 'off',
    discount: cartLineIsNonDiscounted(line, data) ? 0 : roundToCents(wholeOrderDiscount(data, [line])),
  }));
  const subtotal = sum(lines.map(({ amount }) => amount));
  const charges = calculate({
    lines,
    fees: orderFees(data, state.cartMeta),
    rules,
    subtotal,
    net: subtotal - sum(lines.map(({ discount }) => discount)),
  });
  // Here the charges were counted with the discounts already taken from the net amount, so nothing
  // has to come off them afterwards.
  if (!rules.tax_before_discount) return { ...charges, offCharges: { member: 0, whole: 0 } };

  const eligible = discountableLines(data);
  const whole = {
    percent: discountPercent(data),
    item_base: amountOf(eligible),
    item_amount: roundToCents(wholeOrderDiscount(data, eligible)),
    eligible_indexes: eligible.map(line => state.cart.indexOf(line)),
  };
  // Keeps the card's place when there is no such discount, so that the two results can be read by
  // position.
  const none = { percent: 0, item_base: 0, item_amount: 0, eligible_indexes: [] };
  const [ofCard, ofWhole] = afterChargeDiscounts({ lines, charges, discounts: [card?.discount ?? none, whole] });
  // Only the part on the charges goes out: the part on the products is in the prices for the card,
  // and is counted by ownTotals for the whole order.
  return { ...charges, offCharges: { member: ofCard!.charge_amount, whole: ofWhole!.charge_amount } };
}

/** The percentage of the member's card, which is in the lines' prices, and what these are without it. */
function cardDiscount(): { amounts: number[]; discount: ItemDiscount } | undefined {
  const benefit = memberCardBenefit();
  // Stops at 0% too, as the percentage is a divisor below.
  if (benefit.discount_type !== 'percentage' || !benefit.discount_percent) return undefined;
  const amounts = withoutCard();
  if (!amounts) return undefined;
  // Compares each line without the card to the same line as sold. Rounding removes tiny
  // differences of floating point, which would otherwise make a line count as covered.
  const taken = state.cart.map((line, index) => roundToCents(amounts[index]! - amountOf([line])));
  const covered = [...taken.keys()].filter(index => taken[index]! > 0);
  const item_amount = roundToCents(sum(taken));
  const { discount_percent: percent } = benefit;
  // The base is worked back from what was taken: 1,000 taken at 10% means a base of 10,000.
  const discount = { percent, item_base: (item_amount * 100) / percent, item_amount, eligible_indexes: covered };
  return { amounts, discount };
}

function withoutCard(): number[] | undefined {
  try {
    return localPricingLines().map(lineAmount);
  } catch {
    // A product has left the menu: the cashier will have to take it off the ticket.
    return undefined;
  }
}

function salesRules({ itemFees, salesSettings }: PosData): SalesRules {
  // A flag that isn't set stays undefined instead of becoming false. The outlet's sales rules are
  // spread last, so they win.
  const flag = (value: Flag | undefined) => (value === undefined ? undefined : !!value);
  const { tax_enabled, extra_fee_enabled } = itemFees ?? {};
  return { tax_enabled: flag(tax_enabled), extra_fee_enabled: flag(extra_fee_enabled), ...salesSettings?.rules };
}

/** Whether whole-order discounts leave the line out. */
export function cartLineIsNonDiscounted(line: CartLine, data: PosData | null | undefined = state.posData): boolean {
  const product = line.combo_id ? rowById(data?.combos, line.combo_id) : rowById(data?.items, line.item_id);
  // A product that can't be found, or a custom line without one, counts as discountable.
  return !!product?.is_non_discounted;
}

export function cartHasDiscountableItems(data: PosData): boolean {
  return discountableLines(data).length > 0;
}

function discountableLines(data: PosData): CartLine[] {
  return state.cart.filter(line => !cartLineIsNonDiscounted(line, data));
}

function wholeOrderDiscount(data: PosData, lines: CartLine[]): number {
  // Not rounded here: the callers do that, one for each line and one for the whole sum.
  return (amountOf(lines) * discountPercent(data)) / 100;
}

/** None where the outlet gives no whole-order discounts. */
function discountPercent({ salesSettings }: PosData): number {
  // A missing or unreadable percentage counts as 0.
  return salesSettings?.rules.discount_all_enabled ? Number(state.cartMeta.manual_discount_percent) || 0 : 0;
}

function amountOf(lines: CartLine[]): number {
  // Looked up once for all lines, since the card is the same for each of them.
  const benefit = memberCardBenefit();
  return sum(lines.map(line => soldPrice(line, benefit) * line.quantity));
}

function roundToCents(amount: number): number {
  return Math.round(amount * 100) / 100;
}
