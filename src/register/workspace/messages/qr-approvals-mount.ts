/*
 * Places the inbox for guests' orders on the messages page or beside the orders, and hands it what
 * it needs from the register. A text made of the view, outlet, user, language, mode and rights
 * decides whether a standing inbox is refreshed or replaced. The functions given to the inbox may
 * be called long after mounting, so those that act on the register first ask whether its owner is
 * still the same. While the register is offline, a notice to reconnect takes the inbox's place.
 */
import { draw, html, raw } from '../../../shared/page/html';
import { closesAfterMidnight } from '../../../shared/time/business-date';
import { currentStore } from '../../../shell/current-outlet';
import { noteOpening } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { noteOwner, noteVisit } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { services } from '../../../shell/services';
import { noteSilentFailure } from '../../../shell/silent-failures';
import { state } from '../../../shell/state';
import { language, languageText, tr } from '../../../shell/texts/language';
import { dateTime, storeDateKey } from '../../../shell/texts/store-time';
import { offline, orders } from '../../../subsystems';
import { posSettingsEditable } from '../../approvals/settings-approval';
import { readMissingProfile } from '../../data/cashier-profile';
import { drawSaved } from '../../views/render-pos';
import { noteApproval, printApprovedLines } from './approved-lines';

type View = 'orders' | 'messages';

const PLACES: Record<View, string> = { messages: '.cashier-message-page', orders: '.cashier-orders-alert' };

/**
 * Marks the element made here, so that a later mount can find and remove it.
 */
const HOST = 'data-cashier-approvals';

const RECONNECT = {
  en: 'Reconnect to the POS server to approve or reject incoming QR orders.',
  id: 'Hubungkan kembali ke server POS untuk menyetujui atau menolak pesanan QR masuk.',
  'zh-CN': '请重新连接 POS 服务器，以批准或拒绝传入的二维码订单。',
};

/** Where the inbox stands, and what it was made for. */
let shown: { place: Element; purpose: string; signal: AbortSignal | null } | undefined;

/**
 * Two equal texts mean that the inbox would be built the same way. A changed language or a right
 * that was withdrawn gives another text, and with it a new inbox.
 */
function inboxPurpose(view: View): string {
  const { storeId, boot, offlineMode } = state;
  const mode = [offlineMode.active, offline.localFirstEnabled()];
  const rights = [can('orders'), can('orders', 'update'), can('payments'), posSettingsEditable()];
  return JSON.stringify([view, storeId, boot?.user.id, language(), mode, rights]);
}

/** Whether what is on the page is still right: then it keeps its filter, its scroll and an answer under way. */
export function keepsInbox(view: View): boolean {
  // An aborted signal ends an inbox even if its element still stands, because its requests hang on
  // that signal.
  return !!shown?.place.isConnected && !shown.signal?.aborted && shown.purpose === inboxPurpose(view);
}

/** Shows the customers' orders that wait for approval, at the top of the messages or beside the list of orders. */
export function mountCashierQrApprovals(view: View, signal: AbortSignal | null): void {
  const approvals = globalThis.NalvoQrApprovals;
  const place = $(PLACES[view]);
  // The page may have been left before this is called; then what was noted before stays.
  if (!place) return;
  if (keepsInbox(view)) {
    void approvals?.refresh(state.storeId!);
    return;
  }
  // Noted before the returns below, so a place that gets no inbox, or just the notice, isn't built
  // again until its purpose changes.
  shown = { place, purpose: inboxPurpose(view), signal };
  // The place can outlast its inbox, as when just the language changes; without this, two would
  // stand there.
  for (const old of place.querySelectorAll(`[${HOST}]`)) old.remove();
  if (!approvals || !can('orders')) return;
  const expanded = view === 'messages';
  const host = document.createElement('div');
  host.setAttribute(HOST, '');
  if (expanded) host.dataset['cashierQrView'] = '';
  place.prepend(host);
  if (state.offlineMode.active) {
    showReconnect(host, expanded);
    return;
  }

  const storeId = state.storeId!;
  // Both are taken at mounting: the owner guards what changes data, while the visit also keeps an
  // order from opening once the cashier has moved on.
  const sameOwner = noteOwner();
  const sameVisit = noteVisit(null);
  const localFirst = offline.localFirstEnabled();
  const mayReview = can('orders', 'update');
  const { modal, closeModal } = services;
  // Values such as the rights and the own database are handed over once and stay as they are. One
  // that is added here needs its part in `inboxPurpose` too, or a standing inbox would go on with
  // the old one.
  approvals.mount({
    host,
    storeId,
    api,
    toast,
    modal,
    closeModal,
    noteOpening,
    tr,
    signal,
    expanded,
    loadRequests: () => orders.readPosQrApprovals(storeId, signal),
    pushOnly: localFirst,
    canManage: posSettingsEditable(),
    canReview: mayReview,
    printApproved: orders.printApprovedQrRequest,
    noteApproval,
    async printKitchen(orderId, requestId) {
      // The approval may be answered after another user or outlet has taken over; its ticket must
      // not be printed for them.
      if (!sameOwner()) return;
      // Nobody tells a register of what it has done itself: the bill in hand would lack these dishes.
      if (localFirst) orders.storePushedOrder(orderId);
      // Without it, the tickets wait until the register has it.
      if (expanded && !localFirst) await readMissingProfile().catch(noteSilentFailure);
      // Asked again, since reading the profile takes time. A failure goes on to the inbox, which
      // called this.
      if (sameOwner()) await printApprovedLines(requestId, orderId);
    },
    onReviewed: requestId => {
      if (sameOwner()) orders.acknowledgeQrOrderAlarm(storeId, requestId);
    },
    openOrder: expanded ? orderId => (sameOwner() && sameVisit() ? orders.viewOrder(orderId) : undefined) : undefined,
    // Empty for an order of the running business day, else its date and time. The clock is read at
    // each call, so an inbox left open overnight changes its answer by itself.
    earlierDay: time => (businessDay(time) === businessDay(offline.trustedClockNow()) ? '' : dateTime(time)),
    async refresh() {
      if (!sameOwner()) return;
      orders.invalidatePosTransactionData();
      // The old transaction data is dropped on whatever page, but the register is drawn just when
      // it is the page in view.
      if (state.route === 'pos') await drawSaved();
    },
  });
}

/** Until the outlet closes, it is still the same evening. */
function businessDay(time: number): string {
  // Moves the time back by what the outlet stays open past midnight: with closing at 02:00, 01:30
  // becomes 23:30 and falls on the day before, while 02:00 starts the new one. An unknown outlet
  // is handled as one without a closing time.
  return storeDateKey(time - closesAfterMidnight(currentStore() ?? {}));
}

/**
 * Beside the orders there is little room, so the notice is folded there; on the messages page it
 * stands open.
 */
function showReconnect(host: HTMLElement, expanded: boolean): void {
  const notice = html`<p class="note warn" data-no-translate>${languageText(RECONNECT)}</p>`;
  if (expanded) draw(host, notice);
  else
    draw(
      host,
      html`<details class="qr-inbox qr-inbox-compact"><summary><span class="unseen">${tr('Incoming QR orders')}</span></summary><div class="qr-inbox-panel">${raw(notice)}</div></details>`,
    );
}
