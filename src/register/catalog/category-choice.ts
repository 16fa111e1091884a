import { state } from '../../shell/state';
import { refreshPosProductGrid } from './product-grid';
import { renderPOS } from './render-pos';

/** Shows the products of a category, in place where that is possible. */
export async function showPosCategory(category: string): Promise<void> {
  state.activeTab['posCategory'] = category;
  if (!refreshPosProductGrid()) await renderPOS();
}
