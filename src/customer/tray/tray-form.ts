/*
 * Builds the markup for the fields and notes of the checkout form. Its functions read the shared
 * state afresh at each call and return markup without touching the page or the state, so a change
 * shows only once the caller draws again. The order channel decides much of what appears, and null
 * stands for no channel. Menu data must be loaded first, because several functions take
 * `state.data` as present. The shortfall for a delivery is worked out in one place, which serves
 * both the closing notes and the send button.
 */
import { idr } from '../../shared/money/rupiah';
import { html, type Markup, raw } from '../../shared/page/html';
import type { Channel, HourRange, PublicCoupon } from '../../shared/records';
import { textField } from '../../shared/screen/fields';
import { orderClosed } from '../availability/ordering-availability';
import { cartSubtotal } from '../cart/guest-cart';
import { pageLocale } from '../frame/language';
import { state } from '../frame/menu-state';
import { couponBenefit } from '../member/account-actions';
import { companyName } from '../shop/shop-texts';
import { matchingCoupons } from './checkout-rules';
import { noChannelText, orderText } from './tray-order';

export function memberNote(): Markup {
  const { member, data } = state;
  const company = companyName(data!);
  if (!member)
    return html`<section class="note">
      <h3>Have a ${company} membership?</h3>
      <p>Sign in, or create a company-specific membership before sending this order.</p>
      <div class="note-actions"><button type="button" class="button" data-tray="sign-in">Sign in</button>
        <button type="button" class="button" data-tray="sign-up">Create membership</button></div>
    </section>`;
  // A missing balance counts as 0, and grouping follows the page's locale: 1250 reads "1,250" in
  // English.
  const points = Number(member.points_balance ?? 0).toLocaleString(pageLocale());
  return html`<section class="note">
    <h3>✓ <span>Ordering as ${member.name}</span></h3>
    <p><span>${company} membership</span> · <span>${points} points</span></p>
  </section>`;
}

/** Deliveries are paid when they are accepted; all else at the outlet. */
export function paymentNote(channel: Channel | null): Markup | false {
  if (channel === 'delivery') return false;
  // Every channel left here except dine_in gets the pickup wording, and so does null.
  const where =
    channel === 'dine_in' ? 'Pay with the cashier at the outlet.' : 'Pay when you collect your order at the outlet.';
  return html`<section class="note"><p class="eyebrow">Payment</p><h3>${orderText('Pay at outlet')}</h3>
    <p><span>No online payment is collected.</span> <span>${where}</span></p></section>`;
}

export function nameField(): Markup {
  const placeholder = 'So we know who ordered';
  const more = html`maxlength="80" autocomplete="name"`;
  return textField({
    name: 'guest_name',
    label: 'Your name',
    value: state.member?.name ?? '',
    required: true,
    placeholder,
    more,
  });
}

/** Who adds to a bill has told already how many sit there. */
export function groupField(): Markup {
  // The hidden field keeps `guest_count` in the form with a fixed 1, so code that reads the form
  // finds the same name either way.
  if (state.addToOrder) return html`<input type="hidden" name="guest_count" value="1">`;
  return html`<div class="units"><b id="guest-group">People in your group</b>
    <span class="stepper"><button type="button" data-step="-1" aria-label="Fewer people">−</button>
      <input type="number" name="guest_count" inputmode="numeric" value="1" min="1" step="1" required aria-labelledby="guest-group">
      <button type="button" data-step="1" aria-label="More people">+</button></span></div>`;
}

/** Where a new delivery goes, and how far the outlet brings it. */
export function deliveryFields(channel: Channel | null): Markup | false {
  // Adding to an open bill asks for no address; `missingForDelivery` uses the same condition, so
  // fields and minimum apply together.
  if (channel !== 'delivery' || state.addToOrder) return false;
  // An outlet without delivery rules falls back to 0 km, a minimum of 0 and no hours instead of
  // throwing.
  const { area_km = 0, minimum_order_amount = 0, opening_hours = [] } = state.data!.ordering_rules.delivery ?? {};
  // Two ranges become "10:00–14:00, 17:00–21:00". No ranges give an empty text, which the row
  // below turns into "Not configured".
  const hours = opening_hours.map(({ start, end }: HourRange) => `${start}–${end}`).join(', ');
  const row = (label: string, value: Markup) => html`<div><dt>${label}</dt><dd>${raw(value)}</dd></div>`;
  const text = (name: string, label: string) =>
    textField({ name, label, required: true, placeholder: label, more: html`maxlength="80"` });
  const phone = { name: 'customer_phone', label: 'Recipient phone', value: state.member?.phone ?? '', required: true };
  // The location block comes from an optional global and may be absent. The send button asks for a
  // confirmed place only when the form holds a `data-delivery-location` element.
  return html`<dl class="sums delivery-rules">
      ${raw(row('Delivery area', html`Up to ${area_km} KM`))}
      ${raw(row('Minimum items', html`${idr(minimum_order_amount)}`))}
      ${raw(row('Delivery hours', html`${hours || 'Not configured'}`))}
    </dl>
    ${raw(textField({ ...phone, more: html`autocomplete="tel"` }, 'tel'))}
    ${raw(globalThis.NalvoCustomerDeliveryLocation?.markup())}
    <div class="field-pair">${raw(text('province', 'Province'))}${raw(text('city', 'City / regency'))}</div>`;
}

export function couponChoice(channel: Channel | null): Markup {
  const { member, data, cart } = state;
  if (!member) return html`<p class="quiet">Sign in and claim a coupon before using it online.</p>`;
  const coupons = matchingCoupons(data!.coupons, channel, cart);
  if (!coupons.length)
    return html`<p class="quiet">No claimed coupons match this order method, time, and selected items. Open your member account to check available coupons.</p>`;
  // The checkboxes have no name, so the browser leaves them out of the form's data. Only the
  // hidden `coupon_code` counts, and it starts without a value: whatever handles the boxes has to
  // write the picked codes there.
  return html`<fieldset class="coupon-choice"><legend>Coupon</legend>
    <input type="hidden" name="coupon_code">
    ${raw(coupons.map(couponBox))}
    <small class="quiet">Every selected coupon must allow combining with other coupons.</small>
  </fieldset>`;
}

function couponBox(coupon: PublicCoupon): Markup {
  return html`<label class="choice with-box"><input type="checkbox" data-coupon-code value="${coupon.code}">
    <span><span data-no-translate>${coupon.name}</span> · <span>${couponBenefit(coupon)}</span></span></label>`;
}

/**
 * Gives false for other channels and undefined when the global isn't there; callers must take both
 * as nothing to draw. The send button looks for a `delivery_payment` field to tell whether a
 * payment was chosen.
 */
export function deliveryPayment(channel: Channel | null): Markup | undefined | false {
  return channel === 'delivery' && globalThis.NalvoCustomerOnlineOrder?.paymentPanel(state.data!, state.member);
}

/** What a new delivery still lacks. */
export function missingForDelivery(channel: Channel | null): number {
  if (channel !== 'delivery' || state.addToOrder) return 0;
  // With a minimum of 50000 and a cart of 42000 this gives 8000. A cart of 60000 gives -10000, so
  // callers must test for more than 0 and not for any nonzero value.
  return Number(state.data!.ordering_rules.delivery?.minimum_order_amount ?? 0) - cartSubtotal();
}

/** Why the order can't be sent, and what its total stands for. */
export function closingNotes(channel: Channel | null): Markup {
  const missing = missingForDelivery(channel);
  // Only delivery has its own wording; each other channel, and null, reads as takeaway.
  const closed = orderText(channel === 'delivery' ? 'Delivery Closed' : 'Takeaway Closed');
  const split = 'Your group may ask the cashier to split payment per person or pay as one order.';
  // The notes are independent of each other, so a closed delivery below its minimum shows both the
  // button and the warning. The hint on splitting the bill appears for everything but delivery,
  // even with no channel.
  return html`${raw(orderClosed(channel) && html`<button type="button" class="takeaway-closed" data-tray="closed">${closed} · ${orderText('Opening hours')}</button>`)}
    ${raw(missing > 0 && html`<p class="note warn" role="status">Add ${idr(missing)} more in items to use delivery.</p>`)}
    <p class="quiet"><span>This estimate includes current tax, fee, delivery, and configured tip settings. Eligible promotions, vouchers, and claimed coupon discounts are confirmed when the order is placed.</span>
      ${raw(channel !== 'delivery' && html`<span>${split}</span>`)}</p>
    ${raw(!channel && html`<p class="note warn" role="status">${noChannelText()}</p>`)}`;
}
