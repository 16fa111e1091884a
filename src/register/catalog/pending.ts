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

/** Downloads the catalog's pictures again when the service has others. */
export async function checkNativeImageManifest(_force = false): Promise<void> {}

/** Changes a line that the cashier typed in, or makes a new one. */
export async function openCustomItemEditor(_line: number | null = null): Promise<void> {
  throw new Error('Custom items cannot be sold yet.');
}

/** Whether the catalog that is loaded can be shown again without asking. */
export function canOpenLoadedPosCatalog(): boolean {
  return false;
}

/** Whether the view on screen can be drawn again from what it was drawn from. */
export function canReusePosViewData(): boolean {
  return false;
}
