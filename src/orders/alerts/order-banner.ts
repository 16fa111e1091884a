import { draw, html, raw } from '../../shared/page/html';
import type { OrderEvent } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { clearQrOrderPushBanner, isQrOrderPush, qrOrderAlarmIdentity } from '../../shell/alerts/order-alarm-audio';
import { afterDialogs, isDialogOpen } from '../../shell/dialogs/dialogs';
import { $, $$ } from '../../shell/dom';
import { noteOwner } from '../../shell/late-replies';
import { page, state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { ticket } from '../../subsystems';
import { acknowledgeQrOrderAlarm } from './alarm-acknowledgement';

const SHOWN_MS = 12_000;

/**
 * Announces an order: on the register as a sign in its header, which never covers the work. In the office it floats, as does a
 * guest's request that no header can show.
 */
export function showOrderPushBanner(event: OrderEvent, title: string, body: string, restored = false): void {
  const onRegister = state.route === 'pos';
  const isGuests = isQrOrderPush(event) || isWaiting(event);
  if (isGuests && !(onRegister && sameId(event.store_id, state.storeId))) return;
  const isCovered = onRegister && isDialogOpen();
  // Only a guest waits: whoever takes a payment hears of the rest when it is done.
  if (isCovered && !isWaiting(event) && !restored) {
    const sameOwner = noteOwner();
    afterDialogs(() => sameOwner() && !isGuestAnnounced() && showOrderPushBanner(event, title, body));
    return;
  }
  if (!restored) page.orderPushBannerState = { event, title, body, expiresAt: Date.now() + SHOWN_MS };
  for (const old of $$('.order-push-alert')) old.remove();
  const isNotice = isCovered && isWaiting(event);
  const header =
    onRegister &&
    !isNotice &&
    $$('.worktop-tools, .cashier-orders-alert').find(area => area.getClientRects().length > 0);
  // Whichever view has a header next shows it.
  if (onRegister && !header && !isGuests) return;

  const banner = document.createElement('button');
  banner.type = 'button';
  const place = header ? 'icon-only' : 'floating';
  banner.className = `order-push-alert ${place}${isGuests ? ' urgent' : ''}`;
  banner.setAttribute('aria-live', 'assertive');
  banner.dataset['noTranslate'] = '';
  const icon = ticket.controlIcon(event.event_type === 'order.updated' ? 'edit' : 'notifications');
  // Where there is little room, only the sign is seen.
  banner.setAttribute('aria-label', `${title}: ${body}. ${tr(isNotice ? 'Dismiss notification' : 'Open orders')}`);
  banner.title = `${title}: ${body}`;
  if (header) {
    draw(banner, html`${raw(icon)}`);
    header.prepend(banner);
  } else {
    const way = isNotice ? '×' : tr('Open orders →');
    const lines = html`<span><strong>${title}</strong><span>${body}</span><small>${way}</small></span>`;
    draw(banner, html`${raw(icon)}${raw(lines)}`);
    if (isNotice) $('#toast-stack')!.prepend(banner);
    else document.body.append(banner);
  }
  banner.addEventListener('click', () => {
    putAway(banner, event);
    // The payment goes on, and the number at the messages stays.
    if (!isNotice) location.hash = ordersAddress(event);
  });
  setTimeout(() => banner.remove(), (page.orderPushBannerState?.expiresAt ?? 0) - Date.now());
}

/** Whether a guest waits for somebody. */
function isWaiting({ event_type }: OrderEvent): boolean {
  return event_type === 'qr.requested' || event_type === 'guest.called';
}

/** The sign of a guest who came meanwhile stays. */
function isGuestAnnounced(): boolean {
  const shown = page.orderPushBannerState;
  return !!shown && isWaiting(shown.event) && shown.expiresAt > Date.now();
}

function putAway(banner: HTMLElement, event: OrderEvent): void {
  if (isQrOrderPush(event)) {
    const { storeId, qrRequestId, qrRequestPublicId } = qrOrderAlarmIdentity(event);
    acknowledgeQrOrderAlarm(storeId, qrRequestId, qrRequestPublicId);
    clearQrOrderPushBanner();
  }
  page.orderPushBannerState = null;
  banner.remove();
}

/** Where an order that was announced is found. */
export function ordersAddress(event: OrderEvent): string {
  return isWaiting(event) ? '#pos/messages' : '#pos/orders';
}
