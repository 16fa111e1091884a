import { state } from '../../shell/state';
import { refreshPosProductGrid, renderPOS } from './pending';

/** Shows the products of a category, in place where that is possible. */
export async function showPosCategory(category: string): Promise<void> {
  state.activeTab['posCategory'] = category;
  if (!refreshPosProductGrid()) await renderPOS();
}
