import { route } from '../../shell/navigation/router';
import { state } from '../../shell/state';

const openSection = () => location.hash.slice(1).split('/')[0];

/** Shows one of the tabs of a section that is open. */
export function openSectionTab(section: string, tab: string): void {
  if (section === 'catalog' && tab !== 'items') state.catalogSelectedItemIds.clear();
  state.activeTab[section] = tab;
  void route();
}

/** A link leads to this tab of its section. It routes by itself unless the section is open already. */
export function openLinkedTab(section: string | undefined, tab: string): void {
  if (!section) return;
  state.activeTab[section] = tab;
  if (openSection() === section) setTimeout(() => void route(true));
}

/** Where a company makes its first outlet. */
export function openStores(): void {
  state.activeTab['team'] = 'stores';
  if (location.hash === '#team') void route(true);
  else location.hash = 'team';
}
