import { state } from '../../../shell/state';
import { afterPosPaint } from '../../views/after-paint';
import { type GridData, posCatalogIndex } from '../catalog-index';
import type { Product } from './product-order';
import { prepareSearchTexts } from './search-texts';

/** Presses wait no longer than this. */
const STEP_MS = 8;

let prepared: { products: readonly Product[]; scope: string } | undefined;

/** A new menu is on the screen first; what typing needs of it follows in short steps. */
export function prepareMenu(data: GridData, products: readonly Product[]): void {
  const scope = `${state.storeId}:${state.boot?.user.id}`;
  if (prepared?.products === products && prepared.scope === scope) return;
  const menu = { products, scope };
  prepared = menu;
  const step = () => {
    if (prepared !== menu) return;
    if (!prepareSearchTexts(data, products, posCatalogIndex(data), STEP_MS)) setTimeout(step);
    // The keyboard offers the menu's names.
    else globalThis.NalvoPosMenuLanguage?.setCatalog({ items: data.items, combos: data.combos }, scope);
  };
  afterPosPaint(step);
}
