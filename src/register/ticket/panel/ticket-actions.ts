/*
 * Builds the row of buttons under the ticket from the shared state, the cashier's permissions and
 * the sales settings. Most go through `action`, which gives them one shape and a `data-action`
 * name. Nothing is kept between calls: a button changes only when the row is built again.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { PosData } from '../../../shared/records';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { languageText, tr } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';
import { controlIcon } from '../../frame/control-icons';
import { posSelectedMenuUnavailable } from '../channel/selected-menu';
import { cartHasDiscountableItems } from '../prices/client-ticket-totals';
import { isPlacing } from '../ticket-state';

/** What can be done with the whole ticket. */
export function ticketActions(data: PosData): Markup {
  const paused = !!state.cartMeta.hold_all_items;
  // This blocks both holding and ordering, while the reasons in the next line block only ordering.
  // Were `paused` among these, a held ticket could not be resumed.
  const cannotPlace = !state.cart.length || !can('orders', 'create');
  const waits = !!state.submittingOrder || paused || posSelectedMenuUnavailable();
  return html`<div class="cashier-ticket-actions">
    ${raw(action({ name: 'new-ticket', icon: 'plus', caption: tr('New') }))}
    ${raw(action({ name: 'ticket-note', icon: 'edit', caption: tr('Edit'), more: html` aria-expanded="false"` }))}
    ${raw(discountButton(data))}
    ${raw(
      action({
        name: 'hold-order',
        icon: 'hold',
        caption: tr(paused ? 'Resume' : 'Hold'),
        disabled: cannotPlace || isPlacing(),
        more: html` aria-pressed="${String(paused)}" title="${tr(paused ? 'Resume the current cart' : 'Pause the current cart')}"`,
      }),
    )}
    <button type="button" class="button" data-pos-print-current>${raw(controlIcon('print'))}<span>${tr('Print')}</span></button>
    <button type="button" class="button primary" id="review-order" data-no-translate aria-busy="${String(!!state.submittingOrder)}"${raw((cannotPlace || waits) && html` disabled`)}>${orderCaption()}</button>
  </div>`;
}

interface Action {
  name: string;
  icon: string;
  caption: string;
  /**
   * It is set directly behind the other attributes, so it has to begin with a space.
   */
  disabled?: boolean;
  /** Further attributes. */
  more?: Markup;
}

function action({ name, icon, caption, disabled = false, more }: Action): Markup {
  return html`<button type="button" class="button" data-action="${name}"${raw(disabled && html` disabled`)}${raw(more)}>${raw(controlIcon(icon))}<span>${caption}</span></button>`;
}

function discountButton(data: PosData): Markup {
  // A missing percentage becomes NaN, which counts as no discount just as 0 does.
  const percent = Number(state.cartMeta.manual_discount_percent);
  // One that stands on the ticket can always be taken off.
  const reason = percent ? '' : discountRefusal(data);
  // With a discount the caption is only the figure, such as "10%", so the label says "Discount
  // 10%" for screen readers. A refusal is given as the title and also disables the button.
  return action({
    name: 'ticket-discount',
    icon: 'discount',
    caption: percent ? `${number(percent)}%` : tr('Discount'),
    disabled: !!reason,
    more: html`${raw(reason ? html` title="${tr(reason)}"` : null)}${raw(percent > 0 && html` aria-label="${tr('Discount')} ${number(percent)}%"`)}`,
  });
}

/**
 * Returns the reason in English, which the caller translates, or an empty string when a discount
 * may be given. The setting is checked first, and sales settings that are missing count as
 * switched off.
 */
function discountRefusal(data: PosData): string {
  if (!data.salesSettings?.rules.discount_all_enabled) return 'Enable in Sales settings';
  return cartHasDiscountableItems(data) ? '' : 'All items on this ticket are non-discounted';
}

/**
 * The caption's translations stand here and don't go through `tr`; its button is marked
 * `data-no-translate` to match.
 */
function orderCaption(): string {
  return languageText({ en: 'Order', id: 'Pesan', 'zh-CN': '下单', ko: '주문', ja: '注文する' });
}
