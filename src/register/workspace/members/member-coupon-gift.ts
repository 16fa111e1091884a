/*
 * Opens a dialog in which a cashier gives a member one kind of coupon in a chosen quantity. The
 * coupons are fetched first, then `body` draws the frame and `bind` fills in the list and handles
 * the clicks. The choice is held twice: `bind` keeps it for redrawing and passes each change to
 * `openMemberCouponGift`, where `save` reads it. The submit button stays disabled while nothing is
 * chosen, and `save` relies on that.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { Coupon } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import type { Gift, GiftCoupon } from '../../../shared/requests/service/loyalty';
import { fieldIn } from '../../../shared/screen/fields';
import { formDialog } from '../../../shared/screen/form-dialog';
import { noteDialog } from '../../../shell/dialogs/dialogs';
import { api } from '../../../shell/request/request';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { framework } from '../../../subsystems';
import { tellFailure } from '../../views/tell-failure';
import { knownMember } from './member-view-data';
import { refreshMemberActions } from './members-view';
import { sendGift } from './send-gift';

const SCOPES: [Coupon['scope'], string][] = [
  ['order', 'Coupons'],
  ['item', 'Item coupons'],
];

/** Gives a member coupons. */
export async function openMemberCouponGift(memberId: number): Promise<void> {
  const member = knownMember(memberId);
  if (!member) return;
  // Read once, so the coupon list and the gift name the same store even if `state` changes while
  // the dialog is open.
  const { storeId } = state;
  // Has to be taken before the request, since its answer after the wait decides whether the dialog
  // still opens.
  const stillHere = noteDialog();
  const { data } = await api<ReplyTo<'GET /api/members/{id}/gifts'>>(
    `/api/members/${memberId}/gifts?store_id=${storeId}`,
  );
  if (!stillHere()) return;
  let chosen: GiftCoupon | null = null;
  formDialog(services, {
    id: 'member-coupon-gift-form',
    title: tr('Gift coupons'),
    subtitle: member.name,
    subtitleIsName: true,
    wide: true,
    body: body(data),
    submit: tr('Confirm'),
    bind: form =>
      bind(form, data.coupons, coupon => {
        chosen = coupon;
      }),
    save: form => {
      const quantity = Number(fieldIn(form, 'quantity').value);
      // The assertion on `chosen` holds because the submit button is enabled only by choosing a
      // coupon.
      const gift: Gift = { store_id: storeId, type: 'coupon', coupon_id: chosen!.id, quantity, reason: 'Coupon gift' };
      return sendGift(memberId, gift, tr('Coupons gifted.'));
    },
    saved: () => tellFailure(refreshMemberActions(memberId)),
  });
}

/**
 * Claims are used just for their number. The coupon list starts empty and is filled by the first
 * `show` in `bind`.
 */
function body({ claims }: ReplyTo<'GET /api/members/{id}/gifts'>['data']): Markup {
  const tabs = SCOPES.map(
    ([scope, label]) => html`<button type="button" data-gift-scope="${scope}">${tr(label)}</button>`,
  );
  return html`<div class="coupon-gift">
    <div class="tabs">${raw(tabs)}</div>
    <p class="quiet">${tr('Active member coupons')}: ${number(claims.length)}</p>
    <div class="gift-coupons"></div>
    <div class="gift-coupon-quantity">
      <span id="gift-quantity-label">${tr('Gift quantity')}</span>
      <span class="stepper">
        <button type="button" data-gift-step="-1" aria-label="${tr('Decrease quantity')}">−</button>
        <input type="number" name="quantity" min="1" max="20" step="1" value="1" inputmode="numeric" aria-labelledby="gift-quantity-label">
        <button type="button" data-gift-step="1" aria-label="${tr('Increase quantity')}">+</button>
      </span>
    </div>
    <p class="quiet">${tr('Operator')}: <span data-no-translate>${state.boot?.user.name}</span></p>
  </div>`;
}

function bind(form: HTMLFormElement, coupons: GiftCoupon[], choose: (coupon: GiftCoupon | null) => void): void {
  const quantity = fieldIn(form, 'quantity');
  // The submit button is looked up from the surrounding modal, so the form must already be inside
  // one when `bind` runs.
  const confirm = form.closest('.modal')!.querySelector<HTMLButtonElement>('[type="submit"]')!;
  let scope: Coupon['scope'] = 'order';
  let chosen: GiftCoupon | null = null;
  // Every change of choice or tab goes through here, which keeps the caller, the submit button,
  // the tabs and the list in step. `chosen` is set first because the list marks its active entry
  // by it.
  const show = (coupon: GiftCoupon | null) => {
    chosen = coupon;
    choose(coupon);
    confirm.disabled = !coupon;
    for (const tab of form.querySelectorAll<HTMLElement>('[data-gift-scope]')) {
      const isOpen = tab.dataset['giftScope'] === scope;
      tab.classList.toggle('active', isOpen);
      tab.setAttribute('aria-pressed', String(isOpen));
    }
    const offered = coupons.filter(({ data }) => data.scope === scope);
    const choices = offered.map(coupon => choice(coupon, coupon === chosen));
    const none = html`<p class="empty quiet">${tr('No coupons available to gift.')}</p>`;
    draw(form.querySelector('.gift-coupons')!, offered.length ? html`${raw(choices)}` : none);
  };
  // One listener on the form is enough, even though `show` replaces the coupon buttons on each
  // call.
  form.addEventListener('click', ({ target }) => {
    // A click may land on text inside a button, hence `closest`. A click outside any button yields
    // an empty object and does nothing.
    const { giftScope, giftCoupon, giftStep } = (target as Element).closest('button')?.dataset ?? {};
    if (giftScope) {
      // Must be set before `show`, which filters by it. Changing tabs also drops the choice, so a
      // coupon that is out of sight cannot be given.
      scope = giftScope as Coupon['scope'];
      show(null);
    } else if (giftCoupon) {
      // Data attributes hold text, so the id is compared as text.
      const coupon = coupons.find(({ id }) => String(id) === giftCoupon)!;
      // The limit becomes what is left of this coupon, and the quantity is brought under it: 5
      // entered with 3 remaining becomes 3. An empty or zero quantity counts as 1.
      quantity.max = String(coupon.remaining);
      quantity.value = String(Math.min(Number(quantity.value) || 1, coupon.remaining));
      show(coupon);
    } else if (giftStep) {
      // The step is "-1" or "1". The result stays between 1 and the current limit, which is 20
      // from the markup until a coupon is chosen.
      const next = (Number(quantity.value) || 1) + Number(giftStep);
      quantity.value = String(Math.max(1, Math.min(next, Number(quantity.max))));
    }
  });
  // Draws the order coupons and disables the submit button before the first click.
  show(null);
}

function choice({ id, name, remaining, data }: GiftCoupon, isChosen: boolean): Markup {
  const { minimum_spend, description } = data;
  return html`<button type="button" class="gift-coupon${isChosen && ' active'}" data-gift-coupon="${id}" aria-pressed="${String(isChosen)}">
    <strong data-no-translate>${name}</strong>
    <b>${tr(framework.couponBenefit(data))}</b>
    <small>${tr('Minimum spend')}: ${idr(minimum_spend ?? 0)} · ${tr('Available')}: ${number(remaining)}</small>
    ${raw(!!description && html`<small data-no-translate>${description}</small>`)}
  </button>`;
}
