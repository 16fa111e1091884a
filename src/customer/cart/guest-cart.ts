import { optionCaption, selectedVariantName } from '../../shared/catalog/item-names';
import { money, sum } from '../../shared/money/money';
import { idr } from '../../shared/money/rupiah';
import { isOncePerBill } from '../../shared/prices/charges/once-per-bill';
import type { AppliedFee, GuestCartLine, PublicCombo, PublicItem } from '../../shared/records';
import { guestComboPrice, guestItemPrice, measuredQuantity } from '../catalog/menu-prices';
import { amount } from '../frame/language';
import { state } from '../frame/menu-state';
import { availableOrderChannels, onlineOrderChannel } from '../frame/order-channels';
import { renderMinimumSpend } from './minimum-spend';

/** No line may hold more, as at the register: a telephone number in the field would break every sum. */
export const MOST_UNITS = 999_999;

export type AppliedCharge = AppliedFee & { id: AppliedFee['fee_id']; name: string };

export function itemOf({ item_id }: Pick<GuestCartLine, 'item_id'>): PublicItem | undefined {
  return state.data?.items.find(({ id }) => id === item_id);
}

export function comboOf({ combo_id }: Pick<GuestCartLine, 'combo_id'>): PublicCombo | undefined {
  return state.data?.combos.find(({ id }) => id === combo_id);
}

/** The fewest units of a line, by the menu as it is now. */
export function cartLineMinimum(line: GuestCartLine): number {
  const item = itemOf(line);
  const option = item?.options?.find(({ id }) => id === line.option_id);
  const now = line.combo_id ? comboOf(line)?.min_order : (option?.min_order ?? item?.min_order);
  return Math.max(1, Number(now ?? line.minimum) || 1);
}

/** What was chosen, below the line's name. */
export function cartLineMeta(line: GuestCartLine): string {
  const item = itemOf(line);
  const minimum = cartLineMinimum(line);
  const parts = [
    line.combo_id && 'Combo',
    line.optionName,
    line.variantName,
    line.toppings.map(({ name }) => name).join(', '),
    minimum > 1 && `Minimum ${amount(minimum)}`,
    item && measuredQuantity(item, line.quantity),
  ];
  return parts.filter(Boolean).join(' · ');
}

/** The charges that the bill would carry, and how much tax its prices hold already. */
function guestFeeBreakdown(
  cart: GuestCartLine[] = state.cart,
  deliveryFee = 0,
): { charges: AppliedCharge[]; includedTaxTotal: number; isUpTo: boolean } {
  const { fees: offered = [], fee_bindings = [], combo_fee_bindings = [], checkout, table } = state.data ?? {};
  const channel = onlineOrderChannel() ?? 'pickup';
  // The menu marks fees for the first way to order. Beside it, whoever has a delivery agrees to the most that it may cost.
  const isUnmarked = channel === 'delivery' && availableOrderChannels()[0] !== channel;
  const rules = offered.map(fee => ({
    ...fee,
    ...(isUnmarked && fee.unselected && { unselected: false, selected_by_sales_type: true }),
    item_ids: fee_bindings.filter(({ fee_id }) => fee_id === fee.id).map(({ item_id }) => item_id),
    combo_ids: combo_fee_bindings.filter(({ fee_id }) => fee_id === fee.id).map(({ combo_id }) => combo_id),
  }));
  const fees = globalThis.NalvoTableCharges?.fees(rules, table, channel) ?? rules;
  const subtotal = cartSubtotal(cart);
  const { appliedFees, includedTaxTotal } = globalThis.NalvoCheckoutCharges!.calculate({
    lines: cart.map(line => ({
      item_id: Number(line.item_id ?? 0),
      combo_id: line.combo_id ?? null,
      amount: line.unitPrice * line.quantity,
      discount: 0,
      quantity: line.quantity,
      taxable: itemOf(line)?.tax_mode !== 'off',
    })),
    fees: state.addToOrder ? fees.map(fee => (isOncePerBill(fee) ? { ...fee, enabled: 0 } : fee)) : fees,
    ...(checkout && { rules: checkout }),
    subtotal,
    net: subtotal,
    promotionDiscount: 0,
    deliveryFee,
  });
  const charges = appliedFees.map(fee => ({ ...fee, id: fee.fee_id, name: fee.fee_name }));
  const marked = rules.filter(fee => fee.selected_by_sales_type).map(({ id }) => id);
  return { charges, includedTaxTotal, isUpTo: isUnmarked && charges.some(({ id }) => marked.includes(id)) };
}

/** What the order will come to, but for discounts and rounding. Delivery fee and the guest's own tip come on top. */
export function guestCartTotals(deliveryFee = 0, cart = state.cart) {
  const subtotal = cartSubtotal(cart);
  const { charges, includedTaxTotal, isUpTo } = guestFeeBreakdown(cart, deliveryFee);
  const totalOf = (isTip: boolean) =>
    sum(charges.filter(({ fee_type }) => (fee_type === 'tip') === isTip).map(charge => charge.amount));
  const fees = totalOf(false) - includedTaxTotal;
  const tips = totalOf(true);
  return { subtotal, fees, tips, total: subtotal + fees + tips, feeBreakdown: charges, includedTaxTotal, isUpTo };
}

export function cartSubtotal(cart: readonly GuestCartLine[] = state.cart): number {
  return sum(cart.map(({ unitPrice, quantity }) => unitPrice * quantity));
}

export function raiseLine(place: number): void {
  const line = state.cart[place];
  if (line) line.quantity = Math.min(MOST_UNITS, line.quantity + 1);
}

/** At its minimum the line goes. */
export function lowerLine(place: number): void {
  const line = state.cart[place];
  if (!line) return;
  const minimum = cartLineMinimum(line);
  if (line.quantity <= minimum) state.cart.splice(place, 1);
  else line.quantity = Math.max(minimum, line.quantity - 1);
}

/** Gives every line the price and the names of the menu as it is now. What is no longer on it keeps its own. */
export function repriceCart(cart = state.cart): void {
  for (const line of cart) {
    const [item, combo] = [itemOf(line), comboOf(line)];
    if (combo) Object.assign(line, { name: combo.name, unitPrice: guestComboPrice(combo, line.combo_selections) });
    else if (item) Object.assign(line, { ...lineNames(item, line), unitPrice: lineItemPrice(item, line) });
  }
}

function lineNames({ name, options = [], variants = [], toppings = [] }: PublicItem, line: GuestCartLine) {
  const option = options.find(({ id }) => id === line.option_id);
  const chosen = variants.filter(({ id }) => line.variant_ids.includes(id));
  return {
    name,
    optionName: option ? optionCaption(option) : line.optionName,
    variantName: chosen.length ? chosen.map(selectedVariantName).join(' · ') : line.variantName,
    toppings: line.toppings.map(topping => ({
      ...topping,
      name: toppings.find(({ id }) => id === topping.topping_id)?.name ?? topping.name,
    })),
  };
}

export function lineItemPrice(item: PublicItem, line: GuestCartLine): number {
  const variants = (item.variants ?? []).filter(({ id }) => line.variant_ids.includes(id));
  const option = item.options?.find(({ id }) => id === line.option_id);
  const toppings = line.toppings.map(({ topping_id, quantity }) => {
    return Number(item.toppings?.find(({ id }) => id === topping_id)?.price ?? 0) * (quantity ?? 1);
  });
  return money(guestItemPrice(item, variants, option) + sum(toppings));
}

/** Shows what is in the cart on the button that opens it. */
export function updateCart(): void {
  const count = sum(state.cart.map(({ quantity }) => quantity));
  const button = document.getElementById('guest-cart-button')!;
  renderMinimumSpend(button);
  document.getElementById('guest-cart-count')!.textContent = String(count);
  document.getElementById('guest-cart-unit')!.textContent = count === 1 ? 'item' : 'items';
  document.getElementById('guest-cart-total')!.textContent = idr(guestCartTotals().total);
  button.hidden = !count;
  if (count > state.lastCartCount) {
    button.classList.remove('cart-bump');
    requestAnimationFrame(() => button.classList.add('cart-bump'));
  }
  state.lastCartCount = count;
}
