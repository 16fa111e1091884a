/*
 * Shows which promotions a bill has now and which automatic ones exist, and switches them off or
 * on for this bill. The list is read first and the dialog opens afterwards, unless the cashier has
 * moved on by then. Confirming sends one flag through applyCheckoutAdjustment; the cashier doesn't
 * pick single promotions.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Order, Promotion } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { noteDialog } from '../../../shell/dialogs/dialogs';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { loyalty } from '../../../subsystems';
import { adjustmentDialog } from './adjustment-dialog';
import { applyCheckoutAdjustment } from './apply-adjustment';

/** Shows what lowers the bill by itself, and takes that off the bill or lets it in again. */
export async function openCheckoutPromotions(order: Order): Promise<void> {
  const isCurrent = noteDialog();
  const promotions = can('promotions') ? await readPromotions(order) : [];
  if (!isCurrent()) return;
  // This is the value to send, not the present state: a bill with promotion_disabled set gets
  // enabled true, and the button offers to let promotions in. Otherwise false is sent and the
  // button is marked as dangerous.
  const enabled = !!order.promotion_disabled;
  adjustmentDialog(order, {
    title: 'Promo',
    subtitle: 'Automatic promotions are recalculated for this outlet, channel, schedule, spend, and eligible items.',
    body: html`<h3>${tr('Applied now')}</h3><p>${raw(appliedNow(order))}</p>
      ${raw(promotions.length > 0 && html`<h3>${tr('Available promotions')}</h3><ul class="promotion-list">${raw(promotions.map(promotionRow))}</ul>`)}
      <p class="note">${tr('Disabling promotions affects only this bill. Cashier-only promotions never appear on the customer menu.')}</p>`,
    confirm: enabled ? 'Enable eligible promos' : 'Remove promos from bill',
    danger: !enabled,
    onConfirm() {
      const done = enabled ? 'Eligible promotions enabled.' : 'Promotions removed from this bill.';
      return applyCheckoutAdjustment(order, { action: 'promotions', enabled }, tr(done));
    },
  });
}

async function readPromotions({ store_id }: Order): Promise<Promotion[]> {
  const url = `/api/promotions?store_id=${store_id || state.storeId}`;
  // A failed read counts as an empty list, as does a missing right to see promotions. The dialog
  // then opens without the available ones, and switching still works.
  const reply = await api<Partial<ReplyTo<'GET /api/promotions'>>>(url).catch(() => undefined);
  return (reply?.data ?? []).filter(({ enabled, auto_apply }) => enabled && auto_apply);
}

/**
 * Promotions without a name are left out, so a bill whose promotions all lack one reads as if none
 * qualified.
 */
function appliedNow({ promotions }: Order): Markup {
  const names = (promotions ?? []).map(({ name }) => name).filter(Boolean);
  if (!names.length) return html`${tr('No promotion currently qualifies.')}`;
  return html`<strong data-no-translate>${names.join(', ')}</strong>`;
}

function promotionRow(promotion: Promotion): Markup {
  const { name, cashier_only, applies_outlet, applies_delivery } = promotion;
  // The separators are part of the pieces, which is why they are joined with nothing between. In
  // English, a promotion with all three flags reads "Cashier only · Outlet Delivery", and one for
  // delivery alone just "Delivery".
  const places = [cashier_only && `${tr('Cashier only')} · `, applies_outlet && `${tr('Outlet')} `];
  const where = [...places, applies_delivery && tr('Delivery')].filter(Boolean).join('');
  return html`<li><span><strong data-no-translate>${name}</strong><small>${where}</small></span>
    <strong>${loyalty.promotionDiscount(promotion)}</strong></li>`;
}
