/*
 * Holds the views of the console, draws their navigation and switches between them. The keys of
 * VIEWS tie it together: data-view on a button and data-panel on a panel must carry the same key.
 * Exactly which view is open is kept in the page's classes, not in a variable.
 */
import { ClipboardList, DatabaseBackup, Eraser, type IconNode, LayoutDashboard, Store, Users } from 'lucide';
import { draw, html, nodesOf, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import { $, $$ } from './provider-helpers';

interface View {
  title: string;
  icon: IconNode;
  itOnly?: true;
}

const VIEWS: Record<string, View> = {
  overview: { title: 'Provider overview', icon: LayoutDashboard },
  companies: { title: 'Companies & stores', icon: Store },
  'provider-users': { title: 'Provider administrators', icon: Users },
  'sales-cleanup': { title: 'Sales data cleanup', icon: Eraser, itOnly: true },
  audit: { title: 'Provider audit', icon: ClipboardList },
};

export function drawNavigation(): void {
  // IT entries start hidden; init() shows them once the role is known, so they don't flash up for
  // others.
  const buttons = Object.entries(VIEWS).map(
    ([key, { title, icon: shape, itOnly }]) =>
      html`<button type="button" class="entry" data-view="${key}"${raw(itOnly && html` data-it-only hidden`)}>${raw(icon(shape))}${title}</button>`,
  );
  draw($('#providerNav'), html`${raw(buttons)}`);
  $('#migrationLink').prepend(nodesOf(icon(DatabaseBackup)));
}

export function setView(name: string): void {
  // hasOwn also turns away inherited names such as "constructor", which a plain lookup would find.
  // Unknown names lead to the overview.
  const key = Object.hasOwn(VIEWS, name) ? name : 'overview';
  for (const panel of $$('[data-panel]')) panel.classList.toggle('active', panel.dataset['panel'] === key);
  for (const button of $$('#providerNav [data-view]')) {
    const isOpen = button.dataset['view'] === key;
    button.classList.toggle('active', isOpen);
    if (isOpen) button.setAttribute('aria-current', 'page');
    else button.removeAttribute('aria-current');
  }
  $('#viewTitle').textContent = VIEWS[key]!.title;
  openMenu(false);
  const panel = $(`[data-panel="${key}"]`);
  // A style that begins anew plays its entry again.
  panel.classList.remove('entering');
  // Reading the width forces a layout while the class is gone. Without it the browser would merge
  // removal and return, and the animation wouldn't restart.
  void panel.offsetWidth;
  panel.classList.add('entering');
}

/** On narrow screens the navigation lies over the page. */
export function openMenu(isOpen: boolean): void {
  $('#providerSidebar').classList.toggle('open', isOpen);
  $('#menuButton').setAttribute('aria-expanded', String(isOpen));
}

export function isMenuOpen(): boolean {
  return $('#providerSidebar').classList.contains('open');
}
