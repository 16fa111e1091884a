import { html, type Markup, raw } from '../../shared/html';
import type { PosData } from '../../shared/records';
import { registerPlaceholder } from '../../shell/register-placeholder';
import { ticket } from '../../subsystems';

/** The catalog view: the ticket, the products and their categories. It has no products yet. */
export function cashierCatalog(data: PosData): Markup {
  return html`<div class="cashier-catalog">
    <div id="cart-panel">${raw(ticket.cashierTicket(data))}</div>
    <section class="catalog-board">${raw(registerPlaceholder())}</section>
    ${raw(ticket.cashierDock('catalog'))}
  </div>`;
}

/** Changes a line that the cashier typed in, or makes a new one. */
export async function openCustomItemEditor(_line: number | null = null): Promise<void> {
  throw new Error('Custom items cannot be sold yet.');
}

/** Draws the next products as they come into view. */
export function mountPosProductPaging(): void {}

/** Looks for what is being typed, at most once for each frame. */
export function queuePosProductSearch(): void {}

/** Draws the products anew in their place; false when they aren't on screen. */
export function refreshPosProductGrid(): boolean {
  return false;
}

/** Adds the product with that barcode to the ticket; false when there isn't just one. */
export function scanPosBarcode(_code: string): boolean {
  return false;
}
