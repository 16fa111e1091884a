/*
 * Connects the drawn catalog to its actions and keeps it usable when it is drawn again.
 * `bindCatalog` can run repeatedly on the same page: handlers set as properties replace the
 * earlier ones, and the search field is remembered so that its listeners are added once.
 * `patchCatalog` brings in a new drawing without touching the ticket or the product grid.
 */
import { nodesOf } from '../../shared/page/html';
import { patchElement, UNCHANGED } from '../../shared/page/patch';
import type { PosData } from '../../shared/records';
import { androidPosHost } from '../../shell/android-host';
import { $, $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { devices } from '../../subsystems';
import { scanPosBarcode } from '../catalog/barcode-match';
import { showChosenCategory } from '../catalog/category-rail';
import { prepareGrid } from '../catalog/products/prepared-grid';
import { queuePosProductSearch, refreshPosProductGrid } from '../catalog/products/product-grid';
import { changePosCatalogMenu } from '../ticket/channel/catalog-menu-choice';
import { paintUnderMenu } from '../ticket/panel/ticket-operations';
import { bindTicketHeader } from './ticket-header';

export function bindCatalog(data: PosData): void {
  refreshPosProductGrid();
  // Adding the same function to the same element again has no effect, so a repeated call doesn't
  // prepare the grid twice.
  $('.category-rail')?.addEventListener('pointerdown', prepareGrid, { passive: true });
  bindTicketHeader(data);
  const menu = $<HTMLSelectElement>('#pos-catalog-menu');
  if (menu) menu.onchange = () => void changePosCatalogMenu(menu);
  const { channel, table_id, member_id } = state.cartMeta;
  // The selects are set from the ticket's header, which decides what they show after a redraw.
  for (const [id, value] of Object.entries({
    'cart-channel': channel,
    'cart-table': table_id,
    'cart-member': member_id,
  })) {
    const field = $<HTMLSelectElement>(`#${id}`);
    if (field) field.value = String(value);
  }
  const scan = $<HTMLButtonElement>('[data-pos-camera-scan]');
  if (scan) scan.onclick = () => void devices.scanBarcodeWithCamera(false, scan);
  const search = $<HTMLInputElement>('#pos-search');
  // A field that is already bound ends the work here, so the chosen category is shown only along
  // with a new field.
  if (!search || boundSearches.has(search)) return;
  bindSearch(search);
  showChosenCategory();
}

export function patchCatalog(shown: Element, next: Element): void {
  // The ticket and the grid remember what they show.
  for (const part of $$('.cashier-ticket, .product-place', next)) part.replaceWith(nodesOf(UNCHANGED));
  patchElement(shown, next);
  paintUnderMenu();
}

/** A field stays on the page when its view is drawn again. */
const boundSearches = new WeakSet<HTMLInputElement>();

/** The field's marks tell the live changes whether the cashier is in the middle of a word. */
function bindSearch(search: HTMLInputElement): void {
  boundSearches.add(search);
  // Switching off removes the mark: the text "false" would still count as set where `posComposing`
  // is checked below.
  const mark = (name: string, on: boolean) => {
    if (on) search.dataset[name] = 'true';
    else delete search.dataset[name];
  };
  search.addEventListener('touchstart', () => mark('posSearchEditing', true), { passive: true });
  search.addEventListener('click', () => mark('posSearchEditing', true));
  search.addEventListener('blur', () => mark('posSearchEditing', false));
  search.addEventListener('compositionstart', () => mark('posComposing', true));
  search.addEventListener('compositionend', () => mark('posComposing', false));
  search.addEventListener('input', queuePosProductSearch);
  search.addEventListener('keydown', event => {
    // Enter while a word is being composed confirms that word, and must not be taken for the end
    // of a barcode.
    if (event.key !== 'Enter' || event.isComposing || search.dataset['posComposing']) return;
    event.preventDefault();
    // Only a matched code empties the field; other text stays as a search. Setting the value by
    // code fires no `input` event, so the grid is refreshed by hand.
    if (scanPosBarcode(search.value)) {
      search.value = '';
      refreshPosProductGrid();
    }
    // On the Android host the field loses the focus after Enter, whether or not a code matched.
    if (androidPosHost()) search.blur();
  });
}
