/*
 * Moves the console from one view to another: the old one is left, the shared name and the
 * navigation change, and only then is the new one entered.
 */
import { $, $$ } from './markup';
import { state, stopTimer } from './state';
import { VIEWS } from './views';

/** Opens a view; the one that is open already reads anew. */
export function switchView(name: string): void {
  const next = VIEWS.find(view => view.name === name);
  // An unknown name changes nothing, and a migration-only session gets no further than its own
  // view.
  if (!next || (state.session?.migration_only && name !== 'migration')) return;
  if (state.view !== name) VIEWS.find(view => view.name === state.view)?.leave?.();
  state.view = name;
  setActiveNavigation(name);
  $('#sidebar')?.classList.remove('open');
  // Stopped before enter runs, so that a timer which the view starts there survives.
  stopTimer('live');
  stopTimer('migration');
  next.enter?.(switchView);
}

function setActiveNavigation(name: string): void {
  for (const button of $$('.nav-button')) {
    const isActive = button.dataset['view'] === name;
    button.classList.toggle('active', isActive);
    if (isActive) {
      button.setAttribute('aria-current', 'page');
      button.scrollIntoView({ block: 'nearest' });
    } else button.removeAttribute('aria-current');
  }
  for (const panel of $$('.view')) panel.classList.toggle('active', panel.dataset['panel'] === name);
}
