import { state } from './state';

/**
 * Notes the outlet, the user and the cache generation that a step starts from. After each wait, the
 * returned question tells whether they still hold; if not, the reply came late and is dropped.
 *
 *     const stillHere = noteContext();
 *     const reply = await api(address);
 *     if (!stillHere()) return;
 */
export function noteContext(): () => boolean {
  const { storeId, cache } = state;
  const userId = state.boot?.user.id;
  return () => state.storeId === storeId && state.boot?.user.id === userId && state.cache === cache;
}
