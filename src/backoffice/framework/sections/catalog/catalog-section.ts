/*
 * Draws the open tab of the catalog: reads its records, lays out the markup, and gathers filter,
 * hosts and save state into one screen object that the row drawer, the filter bar and the order
 * saving share. Whoever changes that object calls its refresh, which draws the rows anew and then
 * sets the bar to match.
 */
import { draw } from '../../../../shared/page/html';
import { $ } from '../../../../shell/dom';
import { notePage } from '../../../../shell/late-replies';
import { state } from '../../../../shell/state';
import { tr } from '../../../../shell/texts/language';
import { number } from '../../../../shell/texts/money-text';
import { openTab } from '../sections';
import { dropLostChoices, filterOf } from './catalog-filter';
import { catalogMarkup } from './catalog-markup';
import { readCatalog } from './catalog-reads';
import { catalogRows } from './catalog-rows';
import type { CatalogScreen } from './catalog-screen';
import type { CatalogTab } from './catalog-tabs';
import { bindFilter, followFilter } from './filter-controls';

/** What the outlet sells and is made of, one kind of record at a time. */
export async function renderCatalog(force = false): Promise<void> {
  const isHere = notePage();
  const tab = openTab('catalog') as CatalogTab;
  const { storeId } = state;
  const records = await readCatalog(tab, force);
  if (!isHere()) return;
  const filter = filterOf(tab);
  dropLostChoices(filter, tab, records);

  const host = $('#main-content')!;
  draw(host, catalogMarkup(tab, records));
  const tableHost = $('.list-table', host)!;
  const screen: CatalogScreen = {
    ...records,
    tab,
    storeId,
    filter,
    host,
    tableHost,
    isSaving: false,
    orderStatus: '',
    // A table host taken out of the page ends the screen, even while the store is still the same.
    isCurrent: () => state.storeId === storeId && tableHost.isConnected,
    refresh() {
      $('.count', host)!.textContent = `${number(drawRows())} ${tr('records')}`;
      followFilter(screen);
    },
  };
  // Has to be set before the first refresh below, which calls it.
  const drawRows = catalogRows(screen);
  bindFilter(screen);
  screen.refresh();
}
