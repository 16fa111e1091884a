import { html, type Markup, raw } from '../../shared/html';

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
