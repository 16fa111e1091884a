import { html, type Markup, raw } from '../../shared/html';
import { sum } from '../../shared/money';
import { notBuilt } from '../../shared/not-built';
import type { PosData, TicketTotals } from '../../shared/records';
import { registerPlaceholder } from '../../shell/register-placeholder';
import { state } from '../../shell/state';
import { ticket } from '../../subsystems';

/** The catalog view: the ticket, the products and their categories. It has no products yet. */
export function cashierCatalog(data: PosData): Markup {
  return html`<div class="cashier-catalog">
    <div id="cart-panel">${raw(ticket.cashierTicket(data))}</div>
    <section class="catalog-board">${raw(registerPlaceholder())}</section>
    ${raw(ticket.cashierDock('catalog'))}
  </div>`;
}

/** Adds an item to the ticket, or asks for its choices first. */
export const addItem = notBuilt<[itemId: number]>('This register cannot sell yet.');
export const addCombo = notBuilt<[comboId: number]>('This register cannot sell yet.');

/** Draws the next products below the others; false when the list has changed meanwhile. */
export async function appendPosProductPage(_button: HTMLButtonElement): Promise<boolean> {
  return false;
}

/** Opens the editor of a ticket line, for a combo at one of its components. */
export const editCartItem = notBuilt<[line: number, component: number | null]>('Ticket lines cannot be changed yet.');
/** Adds something that isn't in the catalog. */
export const openCustomItemEditor = notBuilt<[line?: number]>('Custom items cannot be sold yet.');
/** Who may order an item, and through which channels. */
export const openMenuAccess = notBuilt<[itemId: number]>('Menu access cannot be changed yet.');

/** Adds up the ticket's lines. Charges and discounts don't count yet. */
export function clientCartTotals(_data: PosData): TicketTotals {
  const total = sum(state.cart.map(({ unitPrice, quantity }) => unitPrice * quantity));
  return { subtotal: total, discount: 0, fees: 0, tips: 0, roundingAdjustment: 0, total };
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
