/*
 * Builds the register's side rail as markup and keeps the numbers on its tools current. A full
 * drawing goes through cashierRail, which turns the offered items into links and asks COUNTS for
 * the number of a link. Between drawings, guests' orders and calls are first noted in
 * waiting-guests, and then showRailCounts writes the sums onto the tools already in the page. Both
 * ways have to leave the same attributes, because refreshCashierRail compares a newly built rail
 * with the shown one node by node.
 */
import { html, type Markup, nodesOf, raw } from '../../shared/page/html';
import { initials } from '../../shared/texts/initials';
import { currentStore } from '../../shell/current-outlet';
import { $, $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { cashierDataRefreshLabel } from '../../shell/texts/register-texts';
import { offline, orders } from '../../subsystems';
import type { InboxNotice } from '../workspace/operations/register-inbox';
import { controlIcon } from './control-icons';
import { notePrintTasksSeen, unseenFailedPrints } from './failed-prints';
import { offeredNavItems } from './register-views';
import { type CallKind, noteCalls, noteWaitingOrders, waitingGuests } from './waiting-guests';

export const PRODUCT_LOGO = '/assets/logo.svg';

/** The register's tools, at its left edge. */
export function cashierRail(active: string): Markup {
  // Has to come before the links are built: railLink reads unseenFailedPrints for the number of
  // this very tool.
  if (active === 'print-tasks') notePrintTasksSeen();
  const items = offeredNavItems().map(({ view, label }) =>
    view === 'refresh' ? refreshButton() : railLink(view, tr(label), isActive(view, active)),
  );
  return html`<aside class="cashier-rail">
    ${raw(brand())}
    <nav class="rail-tools" aria-label="${tr('Cashier tools')}">${raw(items)}</nav>
    ${raw(userButton(active === 'settings'))}
  </aside>`;
}

/** Offers the tools anew when more of the outlet is known than when the view was drawn. */
export function refreshCashierRail(): void {
  const shown = $('.rail-tools');
  const offered = $('.rail-tools', nodesOf(cashierRail(state.posView)))!;
  // Equal tools are left alone, so an element in use isn't swapped for a copy of itself.
  if (shown && !shown.isEqualNode(offered)) shown.replaceChildren(...offered.childNodes);
}

/** What waits for somebody, and where. */
const COUNTS: Readonly<Record<string, () => number>> = {
  messages: waitingGuests,
  'print-tasks': unseenFailedPrints,
};

/** Brings the numbers up to date. The tools stay: one may be under a finger. */
export function showRailCounts(): void {
  for (const [view, countNow] of Object.entries(COUNTS)) {
    // A payment has tools of its own, above the view's.
    for (const tool of $$(`.rail-tool[href="#pos/${view}"]`)) {
      const count = countNow();
      // A missing attribute counts as 0, which is how railLink leaves it, so an unchanged tool
      // isn't touched.
      if (Number(tool.dataset['count'] ?? 0) === count) continue;
      if (count) tool.dataset['count'] = String(count);
      else delete tool.dataset['count'];
      // The name is taken from the tool's text, as the old aria-label may already end in a number.
      tool.setAttribute('aria-label', toolName(tool.textContent!, count));
    }
  }
}

/** Says on every view how many guests' orders wait for approval. */
export function countGuestOrders(count: number): void {
  // Noted first, since showRailCounts reads the sum back through waitingGuests.
  noteWaitingOrders(count);
  showRailCounts();
}

/** The same for those who call for a waiter or the bill. New ones are announced. */
export function showGuestCalls(kind: CallKind, calls: readonly InboxNotice[]): void {
  // noteCalls answers nothing for the first list of a kind, so calls that were waiting before the
  // register looked raise the number but aren't announced.
  for (const call of noteCalls(kind, calls)) orders.announceCall(kind, call);
  showRailCounts();
}

const toolName = (label: string, count: number) => (count ? `${label} (${count})` : label);

/**
 * The rail offers either tables or sale, and catalog has no tool: with catalog open, the one
 * offered is marked.
 */
const SELLING_VIEWS = ['sale', 'tables', 'catalog'];

/** Picking products is part of the cashier's work: its tool stays marked. */
function isActive(view: string, active: string): boolean {
  return view === active || (SELLING_VIEWS.includes(view) && SELLING_VIEWS.includes(active));
}

function railLink(view: string, label: string, active: boolean): Markup {
  const shape = view === 'sale' ? 'tables' : view === 'members' ? 'person' : view;
  const current = active && html` aria-current="page"`;
  const count = COUNTS[view]?.() ?? 0;
  const marks = [current, count > 0 && html` data-count="${count}"`];
  return html`<a class="rail-tool${active && ' active'}" href="#pos/${view}" aria-label="${toolName(label, count)}"${raw(marks)}>${raw(controlIcon(shape))}<span>${label}</span></a>`;
}

function refreshButton(): Markup {
  const busy = !!state.offlineMode.dataRefreshInFlight;
  // Another refresh blocks the button too, but only a data refresh in flight marks it as busy.
  const marks = [busy && html` aria-busy="true"`, (busy || !!state.posRefreshing) && html` disabled`];
  return html`<button type="button" class="rail-tool" data-pos-refresh aria-label="${tr('Data update')}"${raw(marks)}>${raw(controlIcon('refresh'))}<span>${cashierDataRefreshLabel(busy)}</span></button>`;
}

function brand(): Markup {
  const store = currentStore();
  return html`<div class="rail-brand">
    <img class="rail-logo" src="${store?.logo_url || PRODUCT_LOGO}" alt="${store?.name || 'Kuvo POS'}" data-no-translate width="44" height="44">
    <div class="rail-offline" data-offline-status>${raw(offline.offlineStatusControlMarkup())}</div>
    <span class="badge good rail-open">${tr('OPEN')}</span>
  </div>`;
}

function userButton(active: boolean): Markup {
  const name = state.boot?.user.name;
  const store = currentStore();
  // Missing parts drop out with their separator: without a store, it reads name · Open POS
  // settings.
  const label = [name, store?.name, tr('Open POS settings')].filter(Boolean).join(' · ');
  return html`<button type="button" class="rail-user${active && ' active'}" data-action="cashier-settings" aria-label="${label}"${raw(active && html` aria-current="page"`)}>
    <span class="rail-avatar" data-no-translate>${initials(name)}</span>
    <strong class="rail-person" data-no-translate>${name}</strong>
    <span class="rail-outlet"${raw(!!store && html` data-no-translate`)}>${store?.name || tr('Store')}</span>
  </button>`;
}
