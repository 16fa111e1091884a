import type { AppState } from '../../shell/state-fields';

/** Notes the page and the outlet: what was read for them is not drawn over another one. */
export function notePlace(state: Pick<AppState, 'storeId'>): () => boolean {
  const { storeId } = state;
  const { hash } = location;
  return () => state.storeId === storeId && location.hash === hash;
}
