import { state } from '../../shell/state';
import { afterPosPaint } from './after-paint';
import { type GridData, posCatalogIndex } from './catalog-index';
import { posOrderedProducts } from './product-order';
import { prepareSearchTexts } from './search-texts';

/** Presses wait no longer than this. */
const STEP_MS = 8;

let prepared: { items: unknown; combos: unknown; scope: string } | undefined;

/** A new menu is on the screen first; what typing needs of it follows in short steps. */
export function prepareMenu(data: GridData): void {
  const { items, combos } = data;
  const scope = `${state.storeId}:${state.boot?.user.id}`;
  if (prepared?.items === items && prepared.combos === combos && prepared.scope === scope) return;
  const menu = { items, combos, scope };
  prepared = menu;
  const step = () => {
    if (prepared !== menu) return;
    if (!prepareSearchTexts(data, posOrderedProducts(data), posCatalogIndex(data), STEP_MS)) setTimeout(step);
    // The keyboard offers the menu's names.
    else globalThis.NalvoPosMenuLanguage?.setCatalog(menu, scope);
  };
  afterPosPaint(step);
}
