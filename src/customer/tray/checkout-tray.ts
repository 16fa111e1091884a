import { idr } from '../../shared/money/rupiah';
import { html, raw } from '../../shared/page/html';
import type { Channel } from '../../shared/records';
import { isRefusal } from '../../shared/requests/refusal';
import { bindFields } from '../../shared/screen/fields';
import { refreshAvailability, showClosedOrder } from '../availability/ordering-availability';
import { cartSubtotal } from '../cart/guest-cart';
import { productRows } from '../catalog/product-grid';
import { tr } from '../frame/language';
import { dialogTurn, modal, rememberCheckout } from '../frame/menu-dialog';
import { refreshMenu, refreshMenuSession } from '../frame/menu-reading';
import { request } from '../frame/menu-request';
import { state } from '../frame/menu-state';
import { tellFailure, toast } from '../frame/notices';
import { onlineOrderChannel } from '../frame/order-channels';
import { storePath, visit } from '../frame/visit';
import { memberLogin, memberSignup, openCustomerTableScanner } from '../parts';
import { sendOrder } from '../sending/send-order';
import { orderedLine } from '../sending/sent-lines';
import { mayJoin } from './checkout-rules';
import { checkoutField, checkoutForm, checkoutTotal, updateCheckoutTotal } from './checkout-total';
import { paintParts, place } from './paint-parts';
import { isSending, showPlaceConfirmed, syncPayment } from './send-button';
import * as fields from './tray-form';
import * as order from './tray-order';
import { customerTipPanel } from './tray-tip';

let asked = 0;

/** Opens the tray, or brings the open one up to date: at once, and again when the service has told what holds now. */
export async function reviewCart(): Promise<void> {
  const call = ++asked;
  const hadPayment = !!openTray()?.querySelector('.delivery-payment');
  // What a saved menu says may no longer hold: its tray waits for the service.
  if (!openTray() && state.data && !state.catalogStale) openNewTray();
  if (openTray()) paintTray();
  const turn = dialogTurn();
  showOnItsWay(true);
  try {
    if (state.catalogStale && !(await confirmMenu())) return;
    if (!visit.previewMode) {
      await globalThis.NalvoCustomerOrders?.refresh();
      // The member's card may have been topped up since the menu was read.
      if (!hadPayment && state.member && onlineOrderChannel() === 'delivery') await refreshMenu().catch(() => {});
      // Of several presses, the last one asks.
      if (call === asked && onlineOrderChannel() !== 'dine_in') await refreshAvailability();
    }
  } catch (failure) {
    if (call === asked) tellFailure(failure);
    return;
  } finally {
    if (call === asked) showOnItsWay(false);
  }
  // The guest has gone on meanwhile.
  if (call !== asked || turn !== dialogTurn()) return;
  if (!openTray()) openNewTray();
  paintTray();
}

/** The guest's bill may have been paid, or the outlet have opened, while the tray is open; what is on its way stays as it was sent. */
export function followBill(): void {
  if (openTray() && !isSending()) paintTray();
}

/** A saved menu can be looked at, but not ordered from. */
export async function confirmMenu(): Promise<boolean> {
  try {
    await refreshMenuSession();
    return true;
  } catch (failure) {
    if (isRefusal(failure)) tellFailure(failure);
    else toast(tr('Saved menu is available. Reconnect to confirm your order.'), 'info');
    return false;
  }
}

function openTray(): HTMLElement | null {
  return document.querySelector('#guest-modal .tray')?.closest<HTMLElement>('.sheet') ?? null;
}

function showOnItsWay(isOnItsWay: boolean): void {
  for (const shown of [document.getElementById('guest-cart-button'), document.querySelector('#guest-modal .tray')])
    shown?.setAttribute('aria-busy', String(isOnItsWay));
}

function openNewTray(): void {
  modal(html`<header class="modal-head">
      <p class="eyebrow" data-part="kind"></p><h2>Review your tray</h2><p data-part="way"></p>
    </header>
    <div class="sheet-body tray">
      ${raw(['details', 'addition', 'methods', 'lines', 'sums', 'tip'].map(place))}
      <p class="tray-total"><span>Estimated total incl. fees</span>
        <span><small data-up-to hidden>up to</small> <strong data-checkout-total>${idr(checkoutTotal())}</strong>
        <small data-plus-delivery hidden>plus delivery fee</small></span></p>
      ${raw(['member', 'payment'].map(place))}
      <form class="form" id="guest-checkout" novalidate>
        <input type="hidden" name="channel"><input type="hidden" name="tip_percent">
        ${raw(['name', 'group', 'delivery'].map(place))}
        <label class="labelled-field"><span>Voucher code</span>
          <span class="field"><input type="text" name="voucher_code" placeholder="Optional item voucher" autocomplete="off"></span></label>
        ${raw(['coupons', 'delivery-payment'].map(place))}
      </form>
      ${raw(place('notes'))}
      <footer class="sheet-foot"><button type="button" class="button primary" data-tray="send" data-part="send"></button></footer>
    </div>`);
  const tray = openTray()!;
  bindFields(tray);
  tray.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest<HTMLElement>('[data-tray], [data-delivery-sign-in]');
    if (button) ACTIONS[button.dataset['tray'] ?? 'sign-in']?.(button);
  });
  tray.addEventListener('change', ({ target }) => {
    if ((target as Element).matches('[data-coupon-code]')) followCoupons();
    syncPayment();
  });
  tray.addEventListener('input', ({ target }) => {
    const { name } = target as HTMLInputElement;
    if (name === 'guest_name') (target as HTMLInputElement).setCustomValidity('');
    if (name === 'distance_km') updateCheckoutTotal();
  });
  // A phone's "Go" key isn't the send button.
  checkoutForm()!.addEventListener('submit', event => event.preventDefault());
  // Painting remembers what the fields hold.
  restoreTyped();
}

const ACTIONS: Record<string, (button: HTMLElement) => unknown> = {
  send: () => sendOrder(),
  scan: () => openCustomerTableScanner(),
  closed: () => showClosedOrder(onlineOrderChannel() ?? 'pickup'),
  'sign-in': () => leaveFor(memberLogin),
  'sign-up': () => leaveFor(memberSignup),
  method: ({ dataset }) => {
    state.orderChannel = dataset['method'] as Channel;
    productRows();
    return reviewCart();
  },
};

function leaveFor(dialog: (returnTo: 'checkout') => void): void {
  rememberCheckout();
  dialog('checkout');
}

function paintTray(): void {
  const tray = openTray()!;
  const channel = onlineOrderChannel();
  // A tray that was closed has left them in what was typed.
  const coupons = couponBoxes().length ? tickedCoupons() : splitCodes(state.checkoutDraft?.['coupon_code']);
  rememberCheckout();
  const fresh = paintParts(tray, {
    kind: order.trayKind(channel),
    way: order.trayPayment(channel),
    details: order.customerCheckoutContext(channel),
    addition: order.additionNote(),
    methods: order.orderMethods(channel),
    lines: order.trayLines(),
    sums: order.traySums(channel),
    tip: customerTipPanel(cartSubtotal()),
    member: fields.memberNote(),
    payment: fields.paymentNote(channel),
    name: fields.nameField(),
    group: fields.groupField(),
    delivery: fields.deliveryFields(channel),
    coupons: fields.couponChoice(channel),
    'delivery-payment': fields.deliveryPayment(channel),
    notes: fields.closingNotes(channel),
  });
  restoreTyped();
  checkoutField('channel')!.value = channel ?? '';
  checkoutField('tip_percent')!.value = String(state.tipPercent);
  if (fresh.includes('delivery')) mountLocation();
  keepCoupons(coupons, JSON.stringify([channel, state.cart.map(orderedLine)]));
  syncPayment();
  updateCheckoutTotal();
}

const NOT_RESTORED = ['channel', 'tip_percent', 'coupon_code'];

/** Puts back what was typed into the fields that are drawn anew. What was left empty may have a better value now. */
function restoreTyped(): void {
  for (const [name, value] of Object.entries(state.checkoutDraft ?? {})) {
    const field = checkoutField(name);
    if (!field || !value || field.value === value || NOT_RESTORED.includes(name)) continue;
    const options = field.querySelectorAll<HTMLOptionElement>('option');
    if (!options.length || [...options].some(option => option.value === value)) field.value = value;
  }
}

function mountLocation(): void {
  const form = checkoutForm()!;
  if (!form.querySelector('[data-delivery-location]')) return;
  const { member, deliveryLocationDraft: draft, data } = state;
  const { outlet_location, area_km } = data!.ordering_rules.delivery ?? {};
  showPlaceConfirmed(false);
  globalThis.NalvoCustomerDeliveryLocation?.mount({
    form,
    request,
    url: storePath('/delivery-location'),
    outletLocation: outlet_location,
    areaKm: area_km,
    // Nobody learns where another member lives.
    draft: draft && draft.memberId === member?.id ? draft : null,
    onChange: pin => {
      state.deliveryLocationDraft = pin && member ? { ...pin, memberId: member.id } : null;
      updateCheckoutTotal();
    },
    onReady: showPlaceConfirmed,
  });
}

const couponBoxes = () => [...document.querySelectorAll<HTMLInputElement>('#guest-modal [data-coupon-code]')];

/** Coupons that can't be combined shut each other out. */
function followCoupons(): void {
  const boxes = couponBoxes();
  const couponOf = (box: HTMLInputElement) => state.data!.coupons!.find(({ code }) => code === box.value)!;
  const ticked = boxes.filter(({ checked }) => checked);
  for (const box of boxes) box.disabled = !box.checked && !mayJoin(couponOf(box), ticked.map(couponOf));
  checkoutField('coupon_code')!.value = ticked.map(({ value }) => value).join(',');
}

const tickedCoupons = () =>
  couponBoxes()
    .filter(({ checked }) => checked)
    .map(({ value }) => value);

const splitCodes = (codes = '') => codes.split(',').filter(Boolean);

/** What the tray held when its coupons were ticked. */
let couponsFor = '';

/** Coupons are chosen for an order: with other dishes, or another way to order, they are chosen anew. */
function keepCoupons(ticked: readonly string[], order: string): void {
  const boxes = couponBoxes();
  for (const box of boxes) box.checked = order === couponsFor && ticked.includes(box.value);
  couponsFor = order;
  if (boxes.length) followCoupons();
  if (tickedCoupons().length < ticked.length) toast(tr('Your order has changed. Choose its coupons again.'), 'info');
  // It is told once.
  state.checkoutDraft = { ...state.checkoutDraft, coupon_code: tickedCoupons().join(',') };
}
