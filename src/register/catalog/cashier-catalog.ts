/*
 * Draws the selling screen as markup, with the ticket, the tools above the products, the
 * categories and the dock side by side. Permissions and the scanner's status decide which tool
 * buttons appear. No product is drawn here: the grid leaves as an empty element. Nor are presses
 * handled here, so the ids and data attributes in the markup are what other code finds the
 * controls by.
 */
import { Plus, ScanBarcode, Search } from 'lucide';
import { html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import type { PosData } from '../../shared/records';
import { can } from '../../shell/permissions';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { cashierDock } from '../frame/register-dock';
import { cashierCatalogMenu } from '../ticket/channel/catalog-menu-choice';
import { cashierTicket, ticketCount } from '../ticket/panel/ticket-panel';
import type { Drawing } from '../views/drawing';
import { categoryRail } from './category-rail';
import { typedSearch } from './products/product-paging';

/**
 * The screen that sells: the ticket, the grid for the products, their categories and the dock. When something changed
 * elsewhere the cashier keeps what is being looked for.
 */
export function cashierCatalog(data: PosData, { background }: Pick<Drawing, 'background'>): Markup {
  // Only a redraw in the background takes over the typed text; whoever opens the screen anew
  // begins with an empty search.
  const search = background ? typedSearch() : '';
  return html`<section class="cashier-catalog">
    ${raw(phoneJumps())}
    <div id="cart-panel" tabindex="-1">${raw(cashierTicket(data))}</div>
    <section class="cashier-catalog-board" tabindex="-1">
      <div class="catalog-tools">
        ${raw(cashierCatalogMenu(data))}
        ${raw(
          can('item_prices', 'update') &&
            toolButton('data-pos-custom-item', 'Custom item', 'Add an order-only item with a custom name and price'),
        )}
        ${raw(searchField(search))}
        ${raw(cameraScans() && toolButton('data-pos-camera-scan', 'Camera scan', 'Scan an item with the built-in camera'))}
      </div>
      <div class="product-place"><div id="product-grid" class="product-grid"></div></div>
    </section>
    ${raw(categoryRail(data.categories))}
    ${raw(cashierDock('catalog'))}
  </section>`;
}

/** On a phone only one of the panels is in view. */
function phoneJumps(): Markup {
  // The target is a CSS selector and has to match a panel in `cashierCatalog`, so a renamed class
  // or id there must be changed in the jumps too.
  const jump = (target: string, label: string, count?: Markup) =>
    html`<button type="button" class="button" data-phone-pos-target="${target}">${tr(label)}${raw(count)}</button>`;
  const count = html`<span class="badge accent" data-ticket-count>${ticketCount()}</span>`;
  return html`<nav class="catalog-jumps" aria-label="${tr('Register panels')}">
    ${raw(jump('.cashier-catalog-board', 'Menu'))}${raw(jump('#cart-panel', 'Current order', count))}
  </nav>`;
}

/**
 * The search binding and the category change both look this field up as `#pos-search`.
 */
function searchField(typed: string): Markup {
  return html`<label class="field catalog-search" title="${tr('Type to search, or scan a barcode and press Enter')}">
    ${raw(icon(Search))}
    <input id="pos-search" type="search" inputmode="search" enterkeyhint="search" autocomplete="off" spellcheck="false" data-pos-keyboard-on-tap="true"
      aria-label="${tr('Search items or scan a barcode')}" placeholder="${tr('Scan barcode or search items')}" value="${typed}">
  </label>`;
}

type ToolMark = 'data-pos-camera-scan' | 'data-pos-custom-item';
/**
 * Drawn once when the module loads and used again for each button; a new mark needs an entry here
 * as well as in `ToolMark`.
 */
const TOOL_ICONS = { 'data-pos-camera-scan': icon(ScanBarcode), 'data-pos-custom-item': icon(Plus) };

function toolButton(mark: ToolMark, label: string, hint: string): Markup {
  return html`<button type="button" class="button" ${mark} title="${tr(hint)}">${raw(TOOL_ICONS[mark])}<span>${tr(label)}</span></button>`;
}

/** Whether scans may come from the tablet's own camera. */
function cameraScans(): boolean {
  // Scanning must be switched on, the mode must include the camera, and a camera must be there.
  // Mode 'both' without an available camera gives no button, and neither does a status that is
  // still missing.
  const status = state.barcodeScannerStatus;
  const allowed = status?.mode === 'camera' || status?.mode === 'both';
  return !!status?.enabled && allowed && !!status.camera?.available;
}
