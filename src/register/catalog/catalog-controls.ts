import { androidPosHost } from '../../shell/android-host';
import { $ } from '../../shell/dom';
import { ticket } from '../../subsystems';
import { scanPosBarcode } from './barcode-match';
import { queuePosProductSearch, refreshPosProductGrid } from './product-grid';
import { mountPosProductPaging } from './product-paging';

/** Makes the controls above the products work; presses on the products come through the page's own listener. */
export function bindCashierCatalog(host: Element): void {
  mountPosProductPaging();
  const menu = $<HTMLSelectElement>('#pos-catalog-menu', host);
  menu?.addEventListener('change', () => void ticket.changePosCatalogMenu(menu));
  const search = $<HTMLInputElement>('#pos-search', host);
  if (search) bindSearch(search);
}

/** The marks tell others that somebody is typing, so that nothing is redrawn under their hands. */
function bindSearch(search: HTMLInputElement): void {
  const marks = search.dataset;
  const beginEditing = () => {
    marks['posSearchEditing'] = 'true';
  };
  search.addEventListener('touchstart', beginEditing, { passive: true });
  search.addEventListener('click', beginEditing);
  search.addEventListener('blur', () => delete marks['posSearchEditing']);
  search.addEventListener('compositionstart', () => {
    marks['posComposing'] = 'true';
  });
  search.addEventListener('compositionend', () => delete marks['posComposing']);
  search.addEventListener('input', queuePosProductSearch);
  search.addEventListener('keydown', event => {
    if (event.key !== 'Enter' || event.isComposing || marks['posComposing']) return;
    event.preventDefault();
    if (scanPosBarcode(search.value)) {
      search.value = '';
      refreshPosProductGrid();
    }
    if (androidPosHost()) search.blur();
  });
}
