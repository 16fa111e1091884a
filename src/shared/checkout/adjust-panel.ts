import { html, type Markup, raw } from '../page/html';
import { keypad } from './amount-field';

export interface AdjustPanel {
  title: string;
  /** Names the variant, for its styles. */
  kind: string;
  /** Beside the form. */
  left?: Markup | null;
  body: Markup;
  /** In place of the keypad and its button. */
  bottom?: Markup;
  /** The form enters a discount, or another number. */
  formClass?: string;
}

export const alertLine: Markup = html`<p class="checkout-alert" data-adjust-error role="alert" hidden></p>`;

/** A panel in which one thing about the bill is changed. */
export function adjustPanel(
  { title, kind, left, body, bottom, formClass }: AdjustPanel,
  tr: (text: string) => string,
): Markup {
  const usual = html`<div data-adjust-keypad>${raw(keypad(tr))}</div>${raw(alertLine)}
    <button type="submit" class="button strong checkout-adjust-confirm">${tr('Confirm')}</button>`;
  return html`<section class="checkout-reference-modal checkout-adjust-${kind}${left && ' with-left'}" role="dialog" aria-modal="true" aria-label="${tr(title)}">
    ${raw(left && html`<div class="checkout-adjust-left">${raw(left)}</div>`)}
    <form class="checkout-adjust-right ${formClass}">
      <header><h2>${tr(title)}</h2><button type="button" class="modal-close" data-adjust-close aria-label="${tr('Close')}">×</button></header>
      <div class="checkout-adjust-body">${raw(body)}</div>
      <div class="checkout-adjust-bottom">${raw(bottom ?? usual)}</div>
    </form>
  </section>`;
}
