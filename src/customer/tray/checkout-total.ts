import { money } from '../../shared/money/money';
import { idr } from '../../shared/money/rupiah';
import { deliveryFee } from '../../shared/prices/delivery-fee';
import { cartSubtotal, guestCartTotals } from '../cart/guest-cart';
import { state } from '../frame/menu-state';
import { tipOf } from './checkout-rules';

export function checkoutForm(): HTMLFormElement | null {
  return document.getElementById('guest-checkout') as HTMLFormElement | null;
}

export function checkoutField(name: string, form = checkoutForm()): HTMLInputElement | null {
  return (form?.elements.namedItem(name) ?? null) as HTMLInputElement | null;
}

function customerDeliveryFee(distance: number): number {
  const { ordering_rules, store } = state.data ?? {};
  return deliveryFee(ordering_rules?.delivery ?? {}, distance, Date.now(), store?.timezone);
}

/** For the place that the form holds. */
export function checkoutDeliveryFee(form = checkoutForm()): number {
  const distance = checkoutField('distance_km', form);
  return distance ? customerDeliveryFee(Number(distance.value)) : 0;
}

/** Until the place is known, the total is without the fee for it. */
function lacksDeliveryFee(): boolean {
  const distance = checkoutField('distance_km');
  return !!distance && !distance.value && customerDeliveryFee(Number(state.data?.ordering_rules.delivery?.area_km)) > 0;
}

export function checkoutTip(subtotal: number): number {
  return tipOf(subtotal, state.tipPercent);
}

/** All that the order will come to, as far as the page knows. */
export function checkoutTotal(cart = state.cart, form = checkoutForm()): number {
  const fee = checkoutDeliveryFee(form);
  return money(guestCartTotals(fee, cart).total + checkoutTip(cartSubtotal(cart)) + fee);
}

/** The page itself may say it in another way: browsers that translate pages write amounts anew, too. */
let toldTotal = 0;

/** Follows the pin and the tip in the open tray. */
export function updateCheckoutTotal(): void {
  toldTotal = checkoutTotal();
  show('delivery-fee', checkoutDeliveryFee());
  show('tip-total', checkoutTip(cartSubtotal()));
  show('checkout-total', toldTotal);
  shown('up-to')?.toggleAttribute('hidden', !guestCartTotals().isUpTo);
  shown('plus-delivery')?.toggleAttribute('hidden', !lacksDeliveryFee());
}

/** The guest agrees to what they have read; since then, the hour may have changed the fee for their delivery. */
export function shownTotal(): number {
  return toldTotal;
}

function show(place: string, amount: number): void {
  const text = shown(place);
  if (text && text.textContent !== idr(amount)) text.textContent = idr(amount);
}

function shown(place: string): HTMLElement | null {
  return document.querySelector<HTMLElement>(`#guest-modal [data-${place}]`);
}
