import { html, type Markup } from '../../shared/page/html';
import type { CartMeta } from '../../shared/records';
import { state } from '../../shell/state';
import { canReusePosViewData } from './opening/painted-data';
import { renderPOS } from './render-pos';
import { isPosCatalogView } from './view-resolution';

/** Views show saved data without a word: work goes on as always. */
export function offlineReadOnlyNotice(_copy: string): Markup {
  return html``;
}

const LOCAL_VIEWS = ['tables', 'orders', 'sale'];

/** Draws the register again after a change on this device, from loaded data where that will do. */
export function refreshLocalPosView(): Promise<unknown> {
  return renderPOS(false, LOCAL_VIEWS.includes(state.posView) && canReusePosViewData());
}

/** Reads anew what is on the screen, while the cashier works on: perhaps looks for a product already. */
export function refreshShownView(): Promise<unknown> {
  return renderPOS(false, false, isPosCatalogView(state.posView, state.cashierProfile, state.posData));
}

/** What decides which products the ticket may have: its channel, sales type and member. */
export function posMenuAccessScope(): string {
  const { channel, sales_type_id, member_id }: Partial<CartMeta> = state.cartMeta ?? {};
  return JSON.stringify([channel || 'dine_in', Number(sales_type_id) || null, Number(member_id) || null]);
}
