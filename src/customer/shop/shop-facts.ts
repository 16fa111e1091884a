/*
 * Fills the part below the outlet's face from a menu reply: food tags, the open or closed line,
 * contact links, action buttons and the store info panel. Words and panel come from the global
 * NalvoCustomerStoreInfo, and without it the whole step is skipped. Offers pressed in the panel go
 * to claimOffer, which calls applyCustomerStoreInfo again once an offer is taken, so the panel is
 * drawn anew.
 */
import { Phone } from 'lucide';
import { idr } from '../../shared/money/rupiah';
import { draw, html, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import type { PublicMenuReply } from '../../shared/records';
import { guestWord } from '../../shared/texts/guest-texts';
import { customerIcon } from '../frame/customer-icons';
import { pageLanguage, tr } from '../frame/language';
import { availableOrderChannels } from '../frame/order-channels';
import { renderTakeawayStatus } from '../parts';
import { claimOffer } from './store-offers';

/** What stands below the outlet's face: its kinds of food, whether it is open, how to reach it, and what to do here. */
export function applyCustomerStoreInfo(reply: PublicMenuReply): void {
  const storeInfo = globalThis.NalvoCustomerStoreInfo;
  if (!storeInfo) return;
  const lang = pageLanguage();
  const own = (text: string) => storeInfo.translate(text, lang, tr);
  const { outlet = {} } = reply.ordering_rules ?? {};

  const tags = (outlet.info?.food_types ?? []).map(
    label => html`<span data-no-translate>${guestWord(label, tr)}</span>`,
  );
  draw(document.getElementById('guest-store-tags')!, html`${raw(tags)}`);
  const status = document.getElementById('guest-opening-status')!;
  // Only an explicit false closes the outlet; without open_now it shows as open.
  const isClosed = outlet.open_now === false;
  status.className = isClosed ? 'closed-now' : 'open-now';
  status.textContent = own(isClosed ? 'Closed now' : 'Open now');
  showContacts(reply, own);
  showActions(reply);
  renderTakeawayStatus();
  storeInfo.mount({
    host: document.getElementById('customer-info-panel')!,
    data: reply,
    money: idr,
    lang,
    tr,
    onOffer: claimOffer,
  });
}

function showContacts({ store, customer_menu }: PublicMenuReply, own: (text: string) => string): void {
  const address = customer_menu?.show_address !== false && store.address;
  // Keeps plus signs and digits for the tel: link, '+62 21-555' becoming '+6221555'. A phone with
  // neither gives an empty string and no link.
  const phone = (store.phone ?? '').replace(/[^+\d]/g, '');
  const contacts = document.getElementById('guest-store-contacts')!;
  // The base address comes from the element's data-map-search attribute in the page.
  const directions = `${contacts.dataset['mapSearch']}?api=1&query=${encodeURIComponent(address || '')}`;
  draw(
    contacts,
    html`${raw(address && html`<a href="${directions}" target="_blank" rel="noopener noreferrer" aria-label="${own('Directions')}">${raw(customerIcon('location'))}</a>`)}
      ${raw(phone && html`<a href="tel:${phone}" aria-label="${own('Call store')}">${raw(icon(Phone))}</a>`)}`,
  );
}

function showActions({ ordering_rules = {}, table, guest_qr_session }: PublicMenuReply): void {
  const { dine_in_enabled, queue, reservation } = ordering_rules;
  // A table or a QR session means that the guest sits in the outlet: ordering there is always
  // shown, and takeaway and delivery are not.
  const isSeated = !!(table || guest_qr_session);
  const action = (name: string) => document.querySelector<HTMLElement>(`[data-customer-action="${name}"]`)!;
  action('order').hidden = dine_in_enabled === false && !isSeated;
  action('order').title = tr(isSeated ? 'Dine In' : 'Dining in? Scan your table QR code.');
  const offered = isSeated ? [] : availableOrderChannels();
  action('delivery').hidden = !offered.length;
  // With no channel this ends at 'Pickup', which is harmless because the button is hidden then.
  const toGo = offered.length > 1 ? 'Takeaway / Delivery' : offered[0] === 'delivery' ? 'Delivery' : 'Pickup';
  action('delivery').querySelector('span')!.textContent = globalThis.NalvoCustomerOnlineOrder?.text(toGo) ?? tr(toGo);
  // Queue and reservation need an explicit true, unlike dine-in, which only an explicit false
  // turns off.
  action('queue').hidden = queue?.active !== true;
  action('reserve').hidden = reservation?.active !== true;
  const actions = document.getElementById('guest-store-actions')!;
  // Crowded means that nothing inside the actions is hidden, so this has to follow the lines that
  // hide buttons.
  actions.classList.toggle('crowded', !actions.querySelector('[hidden]'));
}
