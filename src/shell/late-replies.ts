import { page, state } from './state';

/**
 * Notes the outlet, the user and the cache generation that a step starts from. After each wait, the
 * returned question tells whether they still hold; if not, the reply came late and is dropped.
 *
 *     const stillHere = noteContext();
 *     const reply = await api(address);
 *     if (!stillHere()) return;
 */
export function noteContext(): () => boolean {
  const { cache } = state;
  const sameOwner = noteOwner();
  return () => sameOwner() && state.cache === cache;
}

/** The same for work that outlives a cache generation: only the outlet and the user count. */
export function noteOwner(): () => boolean {
  const { storeId } = state;
  const userId = state.boot?.user.id;
  return () => state.storeId === storeId && state.boot?.user.id === userId;
}

/**
 * Whether a view of the register is still the one that somebody asked for: every view asks this after each wait, before
 * it draws. Others work all the time: what they have changed meanwhile is drawn soon after, and must not keep it away.
 */
export function noteView(signal: AbortSignal | null = state.posNavigationController?.signal ?? null): () => boolean {
  const { active } = state.offlineMode;
  const sameOwner = noteOwner();
  const sameVisit = noteVisit(signal);
  return () => sameVisit() && sameOwner() && state.offlineMode.active === active;
}

/** Only the visit counts, whatever is learned of the outlet and the person meanwhile. */
export function noteVisit(signal: AbortSignal | null = state.posNavigationController?.signal ?? null): () => boolean {
  const { route, posView, classicView } = state;
  return () =>
    !signal?.aborted && state.route === route && state.posView === posView && state.classicView === classicView;
}

/**
 * The same for what may open late over a screen: the person who has it open, and its address. The view follows that a moment
 * later, when somebody may have gone on already.
 */
export function noteScreen(): () => boolean {
  const sameOwner = noteOwner();
  const { hash } = location;
  return () => sameOwner() && location.hash === hash;
}

/** The same for an editor of the office: it also stays away once any screen was asked for, even the same one. */
export function noteRoute(): () => boolean {
  const sameOwner = noteOwner();
  const { routeRequest } = page;
  return () => page.routeRequest === routeRequest && sameOwner();
}

let pages = 0;

/** For a page of the office, before it reads: only its newest drawing appears, and only until somebody goes on. */
export function notePage(): () => boolean {
  const sameRoute = noteRoute();
  const own = ++pages;
  return () => own === pages && sameRoute();
}
