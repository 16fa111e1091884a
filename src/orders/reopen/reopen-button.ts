import { isSettledBill } from '../../shared/bills';
import { html, type Markup, raw } from '../../shared/page/html';
import type { Order } from '../../shared/records';
import { can } from '../../shell/permissions';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { offline, ticket, workspace } from '../../subsystems';

export const LIMITED = 'Reopening is limited to 72 hours from order creation.';
export const RECONNECT = 'Reconnect to authorize this action.';

export const isAdmin = () => state.boot?.user.role === 'admin_store';

/** The way back for a paid order; in a receipt's actions it is smaller, and says in a word why it is off. */
export function paidOrderReopenButton(order: Order, onReceipt = false): Markup {
  const { id, offline_pending } = order;
  const mayReopen = can('orders', 'update') && can('orders') && can('pos');
  if (state.route !== 'pos' || !mayReopen || !isSettledBill(order)) return html``;
  // A register with its own database has an id of its own for what it sold.
  if (id < 1 && workspace.cancellationServerOrderId(order) === null) return html``;
  const isOnline = !state.offlineMode.active && !offline_pending;
  const isOpen = isOnline && isInTime(order);
  const hint = tr(!isOnline ? RECONNECT : !isOpen ? LIMITED : isAdmin() ? 'Admin approval' : 'Admin PIN required');
  const attributes = html`data-reopen-order="${id}" title="${hint}" aria-label="${tr('Reopen paid order')} · ${hint}"${!isOpen && ' disabled'}`;
  if (!onReceipt)
    return html`<button type="button" class="button" ${raw(attributes)}>${tr('Reopen paid order')}</button>`;
  const tag = !isOnline ? 'Offline' : !isOpen ? '72h limit' : isAdmin() ? 'Admin approval' : 'Admin PIN';
  return html`<button type="button" class="button" ${raw(attributes)}>${raw(ticket.controlIcon('refresh'))}<span>${tr('Reopen')}</span><small>${tr(tag)}</small></button>`;
}

/** What a register's own database says of it may be from before the payment: there only the time counts. */
function isInTime({ reopen_policy: policy }: Order): boolean {
  const isLate = !!policy && offline.trustedClockNow() > policy.expires_time;
  return !isLate && (offline.localFirstEnabled() || policy?.eligible === true);
}
