import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { renderPOS } from '../views/render-pos';
import { refreshPosProductGrid } from './products/product-grid';

/** Shows the products of a category, in place where that is possible. What was searched for would hide them. */
export async function showPosCategory(category: string): Promise<void> {
  state.activeTab['posCategory'] = category;
  const search = $<HTMLInputElement>('#pos-search');
  if (search) search.value = '';
  if (!refreshPosProductGrid()) await renderPOS();
}
