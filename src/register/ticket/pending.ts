import { Maximize, Minimize } from 'lucide';
import { draw, html, type Markup, raw } from '../../shared/html';
import { icon } from '../../shared/icon';
import { $ } from '../../shell/dom';
import { tr } from '../../shell/language';
import { toast } from '../../shell/notices';
import { emptyCartMeta, state } from '../../shell/state';

/** The register's frame around a view: for now the view alone. */
export function cashierShell(
  _view: string,
  content: Markup,
  _title = 'Register',
  _actions?: Markup,
  _dockInContent = false,
): Markup {
  return html`<div class="register-shell">${raw(content)}</div>`;
}

/** The register's title bar. */
export function cashierTop(title: string, actions?: Markup): Markup {
  return html`<header class="cashier-worktop"><h1>${title}</h1>${raw(actions)}</header>`;
}

/** Puts the customer display back to its idle stage. No display shows a bill yet. */
export function resetCustomerReview(): void {}

/** Takes the bill off the customer display. None shows one yet. */
export function clearCustomerDisplay(): void {}

/** An icon of the register's own set. */
export function controlIcon(name: string): Markup {
  return icon(name === 'fullscreen-exit' ? Minimize : Maximize);
}

/** Keeps the ticket that is being built; false when it would be lost. */
export function saveCurrentTicketDraft(): boolean {
  if (state.cart.length) toast('This ticket cannot be kept yet. Place the order or empty it first.', 'error');
  return state.cart.length === 0;
}

/** Begins an empty ticket. */
export function resetCurrentTicket(_resetDisplay = true): void {
  state.cart.length = 0;
  state.cartMeta = emptyCartMeta();
}

/** For a company without an outlet. */
export function renderNoStore(): void {
  draw(
    $('#main-content')!,
    html`<section class="card empty">
      <h1>${tr('Add your first store')}</h1>
      <p>${tr('Your company is ready. Open Team & stores to create a location.')}</p>
      <button type="button" class="button primary" data-no-store-action>${tr('Add a store')}</button>
    </section>`,
  );
}
