/*
 * Folds and unfolds the groups of the main navigation, shows the sidebar as a drawer on narrow
 * screens and marks the entries of the current route. After the handlers are bound, what is open
 * is kept in the page itself, in classes, `aria-expanded` and the `open` of the groups; the module
 * remembers just the animations under way. The marking reads `state` and the address, so both have
 * to be up to date before it runs.
 */
import { dropDoubleTap } from '../../shared/page/double-tap';
import { $, $$ } from '../dom';
import { state } from '../state';
import { reducedMotion } from '../window/motion';

const NARROW = '(max-width: 840px)';

/** The running animation of a group, so that a new press can cut it short. */
const groupAnimations = new WeakMap<HTMLDetailsElement, Animation>();

/** Binds the navigation; once, at the start. */
export function setupNavigationInteractions(): void {
  for (const group of $$<HTMLDetailsElement>('.main-nav .nav-group')) {
    const header = childOf(group, 'summary');
    header?.setAttribute('aria-expanded', String(group.open));
    // The browser would flip `open` at once, and a closing panel would be gone before it could
    // fold. The next state is taken from `aria-expanded`, which changes at the press, while `open`
    // stays true until the folding ends; a second press during the folding therefore unfolds the
    // group again.
    header?.addEventListener('click', event => {
      event.preventDefault();
      setNavigationGroup(group, header.getAttribute('aria-expanded') !== 'true');
    });
  }
  const menuButton = $('#open-nav');
  menuButton?.setAttribute('aria-controls', 'sidebar');
  menuButton?.setAttribute('aria-expanded', 'false');
  menuButton?.addEventListener('click', () => setMobileNavigation(true));
  for (const closer of ['#close-nav', '#nav-scrim'])
    $(closer)?.addEventListener('click', () => setMobileNavigation(false, true));
  // Widening the window past 840px with the drawer open would leave `nav-open` on the body. The
  // focus stays where it is, as nobody pressed a closer.
  const closeWhenWide = () => {
    if (!matchMedia(NARROW).matches) setMobileNavigation(false);
  };
  addEventListener('resize', closeWhenWide, { passive: true });
}

/** Opens or closes the navigation as a drawer; only narrow screens have one. */
export function setMobileNavigation(open: boolean, returnFocus = false): void {
  const sidebar = $('#sidebar');
  const menuButton = $('#open-nav');
  if (!sidebar || !menuButton) return;
  // On a wide screen a request to open ends as closed.
  const opened = open && matchMedia(NARROW).matches;
  // Has to be compared before the class is toggled; afterwards both sides would be equal.
  if (sidebar.classList.contains('open') !== opened) dropDoubleTap();
  sidebar.classList.toggle('open', opened);
  document.body.classList.toggle('nav-open', opened);
  menuButton.setAttribute('aria-expanded', String(opened));
  $('#nav-scrim')?.setAttribute('aria-hidden', String(!opened));
  if (opened) requestAnimationFrame(focusNavigation);
  else if (returnFocus) menuButton.focus({ preventScroll: true });
}

function focusNavigation(): void {
  const target = $('.main-nav .active') ?? $('.main-nav .nav-group > summary');
  target?.focus({ preventScroll: true });
  target?.scrollIntoView({ block: 'nearest' });
}

/**
 * Does nothing for a group without a summary or a div directly below it. With `animate` false, or
 * where motion is unwanted or impossible, the group changes at once.
 */
export function setNavigationGroup(group: HTMLDetailsElement, expanded: boolean, animate = true): void {
  const header = childOf(group, 'summary');
  const panel = childOf(group, 'div');
  if (!header || !panel) return;
  // A cancelled animation doesn't reach `onfinish`, so its clipping is taken off here.
  groupAnimations.get(group)?.cancel();
  groupAnimations.delete(group);
  panel.style.overflow = '';
  header.setAttribute('aria-expanded', String(expanded));
  if (!animate || reducedMotion() || typeof panel.animate !== 'function') {
    group.open = expanded;
    return;
  }

  // A closed group has no panel height to measure, so it opens before `scrollHeight` is read.
  if (expanded) group.open = true;
  const folded = { height: '0px', opacity: 0, transform: 'translateY(-4px)' };
  const unfolded = { height: `${panel.scrollHeight}px`, opacity: 1, transform: 'translateY(0)' };
  panel.style.overflow = 'hidden';
  const animation = panel.animate(expanded ? [folded, unfolded] : [unfolded, folded], {
    duration: expanded ? 220 : 170,
    easing: 'cubic-bezier(.2,.75,.25,1)',
  });
  groupAnimations.set(group, animation);
  // Folding closes the group at the very end, so that the panel stays visible meanwhile. An
  // animation that has been replaced must not touch the group any more.
  animation.onfinish = () => {
    if (groupAnimations.get(group) !== animation) return;
    groupAnimations.delete(group);
    panel.style.overflow = '';
    if (!expanded) group.open = false;
  };
}

/**
 * Looks at direct children alone, so that a summary or div deeper inside isn't taken for the
 * group's own.
 */
function childOf(group: Element, tag: string): HTMLElement | undefined {
  return [...group.children].find(child => child.matches(tag)) as HTMLElement | undefined;
}

/** Reports that stand under the sales report's entry. */
const SALES_REPORTS = new Set(['monthly-sales', 'daily-sales', 'daily-tax', 'category-sales', 'details']);
const REPORT_ROUTES = new Set(['reports', 'orders', 'pnl', 'finance']);

/** Marks the entries of the current route and opens their group. */
export function syncActiveNavigation(): void {
  // Where several visible entries are current, the last one is scrolled to, and the last group
  // found is opened.
  let group: HTMLDetailsElement | null = null;
  let marked: HTMLElement | undefined;
  for (const entry of $$('.main-nav [data-route]')) {
    const current = isCurrent(entry);
    entry.classList.toggle('active', current);
    if (current) entry.setAttribute('aria-current', 'page');
    else entry.removeAttribute('aria-current');
    // Some pages have a second entry, in a menu that is never shown.
    if (!current || entry.closest('[hidden]')) continue;
    group = entry.closest<HTMLDetailsElement>('.nav-group') ?? group;
    marked = entry;
  }
  // Opens without animation, so that the entry has its final place when it is scrolled to.
  if (group && !group.open) setNavigationGroup(group, true, false);
  // A drawer that is closed has nothing to show.
  if (!matchMedia(NARROW).matches) marked?.scrollIntoView({ block: 'nearest' });
}

/**
 * An entry must fit in each detail that it names; a detail it leaves out fits any value. The
 * shared report link is judged by the route alone.
 */
function isCurrent(entry: HTMLElement): boolean {
  const { route, openTab, reportKind, bookkeepingView, classicView } = entry.dataset;
  if (entry.id === 'backoffice-report-link') return REPORT_ROUTES.has(state.route);
  if (route !== state.route) return false;
  const leadsTo = (address: string) => !!entry.getAttribute('href')?.endsWith(address);
  // Both sides are yes or no: the entry for cancelled orders fits just that filter, and the other
  // order entries fit the remaining ones.
  if (route === 'orders' && leadsTo('#orders/cancelled') !== (state.backofficeOrderFilter === 'cancelled'))
    return false;
  if (route === 'reports') {
    const kind = reportKind ?? (leadsTo('#reports/topups') ? 'topups' : 'sales');
    if (kind !== currentReportKind()) return false;
  }
  return (
    (!openTab || openTab === state.activeTab[route]) &&
    (!bookkeepingView || bookkeepingView === state.bookkeepingTab) &&
    (!classicView || classicView === state.classicView)
  );
}

/**
 * `#reports/daily-tax` gives `sales`, as does a bare `#reports`, while `#reports/topups` stays
 * `topups`.
 */
function currentReportKind(): string {
  const kind = location.hash.split('/')[1] || 'sales';
  return SALES_REPORTS.has(kind) ? 'sales' : kind;
}
