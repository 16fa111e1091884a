/*
 * Builds the markup of the inbox: a bar with tabs and filters, and the list of notices. It keeps
 * no state; register-inbox passes in what is chosen and afterwards marks the active tab, fills the
 * counts and shows the filters, so the bar starts with no tab pressed, empty counts and the
 * filters hidden. Buttons carry their operation's name and data, through which a press finds its
 * action.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import { actionButton } from './operation-parts';
import { main } from './operations-context';
import type { InboxKind, InboxNotice } from './register-inbox';

/** The kinds of messages, and what narrows them down. */
export function inboxToolbar(hasOrders: boolean, showsHistory: boolean): Markup {
  const { tr, can } = main;
  const tab = (kind: InboxKind, label: string) => {
    // The QR orders get no badge here, since mountInbox moves their existing count into the tab.
    const count = kind !== 'qr_order' && html`<b class="badge accent" data-calls="${kind}" hidden></b>`;
    return html`<button type="button" class="button secondary" data-pos-operation="inbox-kind" data-kind="${kind}" aria-pressed="false">${tr(label)}${raw(count)}</button>`;
  };
  // Pressed stands for pending only, so showing the history leaves the button unpressed.
  const pending = html`aria-pressed="${String(!showsHistory)}"`;
  const refresh = html`title="${tr('Refresh')}"`;
  return html`<div class="inbox-bar">
    <div class="inbox-kinds" role="group" aria-label="${tr('Register messages')}">
      ${raw(hasOrders && tab('qr_order', 'Incoming QR orders'))}
      ${raw(tab('waiter_call', 'Waiter calls'))}
      ${raw(can('payments') && tab('payment_notice', 'Payment notices'))}
    </div>
    <div class="inbox-filters" role="group" aria-label="${tr('Filters')}" hidden>
      ${raw(actionButton('inbox-history', 'Pending only', pending, showsHistory ? '' : 'active'))}
      ${raw(actionButton('inbox-refresh', 'Refresh', refresh))}
    </div>
  </div>`;
}

const SIGNS: Partial<Record<InboxKind, string>> = { waiter_call: '♧', payment_notice: '▣' };

export function noticesMarkup(notices: readonly InboxNotice[], kind: InboxKind): Markup {
  const { tr, can } = main;
  if (!notices.length) {
    const none = kind === 'payment_notice' ? 'No payment notices' : 'No waiter calls';
    return html`<p class="card empty quiet">${tr(none)}</p>`;
  }
  // Payment notices need both update rights, waiter calls the one for orders; without them a
  // pending notice shows a badge in place of the button.
  const mayAnswer = can('orders', 'update') && (kind !== 'payment_notice' || can('payments', 'update'));
  return html`<ul class="card inbox-list">${raw(notices.map(notice => noticeMarkup(notice, kind, mayAnswer)))}</ul>`;
}

function noticeMarkup(notice: InboxNotice, kind: InboxKind, mayAnswer: boolean): Markup {
  const { tr, dateTime } = main;
  const { id, status, table_name, order_number, message, create_time, acknowledged_time } = notice;
  const isPending = status === 'pending';
  // The table comes first, then the order number; a notice with neither is put down to the
  // register.
  const place = table_name || order_number;
  const name = place ? html`<strong data-no-translate>${place}</strong>` : html`<strong>${tr('Register')}</strong>`;
  const seen = !!acknowledged_time && html` · ${tr('Acknowledged')} ${dateTime(acknowledged_time)}`;
  // acknowledgeInboxNotice takes the notice's id for its address from this attribute.
  const answer = actionButton('inbox-ack', 'Acknowledge', html`data-notice-id="${id}"`, 'primary');
  return html`<li>
    <span class="inbox-sign" aria-hidden="true">${SIGNS[kind]}</span>
    <div>
      ${raw(name)}
      <p data-no-translate>${tr(message ?? '')}</p>
      <small class="quiet" data-no-translate>${dateTime(create_time)}${!!order_number && ` · ${order_number}`}${raw(seen)}</small>
    </div>
    ${raw(isPending && mayAnswer ? answer : html`<span class="badge${isPending && ' warn'}">${tr(isPending ? 'Pending' : 'Acknowledged')}</span>`)}
  </li>`;
}
