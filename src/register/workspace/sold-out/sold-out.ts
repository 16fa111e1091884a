/*
 * Draws the sold-out view of the register: a searchable grid of cards and a list of what is
 * unavailable now, with tabs for items, item options and toppings. A render picks a permitted tab,
 * reads its data from the device or from the service, turns it into rows and facts, and paints
 * them; a click on a card leads to the availability editor. The chosen tab and the search text
 * live in the shared `state`, so they outlast a repaint. Each render takes a number, and one that
 * a later render has overtaken, or whose view has been left, stops before it paints.
 */
import { html, nodesOf, raw } from '../../../shared/page/html';
import type { CashierProfile } from '../../../shared/records';
import type { RecordType } from '../../../shared/requests/service/records';
import { growingList } from '../../../shared/screen/growing-list';
import { rowSearch } from '../../../shared/screen/row-search';
import { $, $$ } from '../../../shell/dom';
import { noteView } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { resource } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { namesOf } from '../../catalog/products/product-search-text';
import { REGISTER_MENU } from '../../data/cache-keys';
import { posData } from '../../data/pos-data';
import { cashierSettingsData } from '../../data/settings-data';
import { tellFailure } from '../../views/tell-failure';
import { paintInFrame } from '../../views/view-painting';
import { openCashierAvailabilityEditor } from './availability-editor';
import {
  type AvailabilityData,
  type AvailabilityFacts,
  type AvailabilityRow,
  type AvailabilityType,
  availabilityFacts,
  cashierAvailabilityRows,
} from './availability-rows';
import { availabilityCard, soldOutContent, soldOutEntry } from './sold-out-content';

/** What a tablet shows at once. */
const CARDS = 15;
/**
 * These are the smallest first batches; a repaint may begin with more, so that an earlier scroll
 * position can be reached again.
 */
const ENTRIES = 12;

type Signal = AbortSignal | null;

let soldOutRenderRequest = 0;

/** Draws what can be marked as sold out; `force` reads it anew. `mayDraw` is asked once it is read. */
export async function renderCashierSoldOut(
  force = false,
  signal: Signal = state.posNavigationController?.signal ?? null,
  mayDraw: () => boolean = () => true,
): Promise<void> {
  // Counted up before the first await, so that starting a render at once outdates those that are
  // still reading.
  const request = ++soldOutRenderRequest;
  const stillHere = noteView(signal);
  // The source of the data depends on this, so a result is dropped if the connection went or came
  // back during the read.
  const wasOffline = state.offlineMode.active;
  const isCurrent = () =>
    request === soldOutRenderRequest &&
    state.route === 'pos' &&
    state.posView === 'sold-out' &&
    state.offlineMode.active === wasOffline &&
    stillHere();

  const tabs = offeredTabs();
  // A remembered tab that isn't offered gives way to the first one: with `toppings` remembered but
  // only the right to items, `items` is drawn. With no tab at all nothing is drawn.
  const type = tabs.find(([key]) => key === state.soldOutType)?.[0] ?? tabs[0]?.[0];
  if (!type) return;
  state.soldOutType = type;
  const loaded = await readAvailability(type, force, signal, isCurrent);
  if (!loaded || !isCurrent() || !mayDraw()) return;

  const rows = cashierAvailabilityRows(loaded, type, loaded.toppings);
  const { allow_negative_inventory } = loaded.cashierProfile.behavior;
  const facts = availabilityFacts(type, loaded.categories ?? [], allow_negative_inventory);
  // Options fall under the right to items, and while offline they are passed on as not editable.
  const editable = can(type === 'toppings' ? 'toppings' : 'items', 'update') && !(type === 'options' && wasOffline);
  paint(tabs, rows, facts, editable);
}

/**
 * The order matters beyond the looks, since the first entry is the fallback of the render. Items
 * and options come as a pair under one right.
 */
function offeredTabs(): [AvailabilityType, string][] {
  const items: [AvailabilityType, string][] = [
    ['items', 'Items'],
    ['options', 'Item options'],
  ];
  return [
    ...(can('items') ? items : []),
    ...(can('toppings') ? [['toppings', 'Toppings'] as [AvailabilityType, string]] : []),
  ];
}

/**
 * Read from the service, `toppings` is filled only for the toppings tab; offline it is what the
 * device holds.
 */
interface Availability extends AvailabilityData {
  cashierProfile: CashierProfile;
  toppings: AvailabilityRow[];
}

/**
 * Takes one of two ways: the whole register data when offline, when local-first, or on a forced
 * read where a copy is kept; otherwise only the records that the tab needs. A falsy result tells
 * the render to stop.
 */
async function readAvailability(
  type: AvailabilityType,
  force: boolean,
  signal: Signal,
  isCurrent: () => boolean,
): Promise<Availability | null> {
  const list = <Type extends RecordType>(name: Type, extra = '') => resource(name, force, extra, undefined, signal);
  const readToppings = () => (type === 'toppings' ? list('toppings') : []);
  const isOffline = state.offlineMode.active;
  // Only an explicit `false` rules the copy out; a session without this setting counts as allowed.
  const keepsCopy = offline.offlineBridgeAvailable() && state.boot?.session?.offline_allowed !== false;

  if (isOffline || offline.localFirstEnabled() || (force && keepsCopy)) {
    const fromDevice = isOffline || offline.localFirstEnabled();
    // On a tablet, reading all of it anew also renews the copy that it would sell from.
    const data = fromDevice ? await offline.offlinePosData() : await posData(true);
    // Asked before the toppings are requested, so that an overtaken render sends nothing more.
    if (!data || !isCurrent()) return null;
    return { ...data, toppings: isOffline ? data.toppings : await readToppings() };
  }
  // The toppings tab skips the menu reads and gets empty lists, which `Promise.all` passes through
  // like resolved values. Without the right to categories the items still load, just without them.
  const ofMenu = type !== 'toppings';
  const [settings, items, categories, options, toppings] = await Promise.all([
    cashierSettingsData(force, false, signal),
    ofMenu ? list('items', REGISTER_MENU) : [],
    ofMenu && can('categories') ? list('categories') : [],
    ofMenu ? list('options') : [],
    readToppings(),
  ]);
  return settings && { cashierProfile: settings.cashierProfile, items, categories, options, toppings };
}

/**
 * Draws the whole view and attaches its listeners to the new elements. The old place has to be
 * noted first, while the previous lists can still be measured.
 */
function paint(
  tabs: [AvailabilityType, string][],
  rows: AvailabilityRow[],
  facts: AvailabilityFacts,
  editable: boolean,
): void {
  const place = notePlace();
  const unavailable = rows.filter(facts.isUnavailable);
  paintInFrame('sold-out', soldOutContent(tabs, facts.type, unavailable.length), 'Sold out');
  const view = $('.sold-out-view')!;
  const grid = $<HTMLElement>('.product-grid', view)!;
  const list = $<HTMLElement>('.sold-out-list', view)!;
  const field = $<HTMLInputElement>('#sold-out-search', view)!;

  if (unavailable.length) {
    const entries = (from: number, to: number) =>
      nodesOf(html`${raw(unavailable.slice(from, to).map(row => soldOutEntry(row, facts)))}`);
    // If 30 entries were shown before, 30 are drawn again, so the old scroll offset still lies
    // within the list.
    growingList(() => list, entries)(unavailable.length, Math.max(ENTRIES, place.entries));
  }
  // The menu shows a dish by its name in the cashier's language.
  const search = rowSearch<AvailabilityRow>(row =>
    [row.name, namesOf(row.item ?? row), row.sku, row.barcode, facts.categoryOf(row)].filter(Boolean).join(' '),
  );
  search.begin(rows);
  // `grow` reads this variable whenever it needs a slice, so it must be set before `grow` is
  // called.
  let found: readonly AvailabilityRow[] = [];
  const grow = growingList(
    () => grid,
    (from, to) => nodesOf(html`${raw(found.slice(from, to).map(row => availabilityCard(row, facts)))}`),
  );
  const showFound = (first = CARDS) => {
    found = search.find(state.soldOutSearch ?? '');
    grow(found.length, first);
    if (!found.length) grid.append(nodesOf(html`<p class="empty">${tr('No matching items.')}</p>`));
    grid.scrollTop = 0;
  };
  // The order counts: `showFound` fills the grid and sets it to the top, and only a filled grid
  // can be scrolled back to the old offset.
  showFound(Math.max(CARDS, place.cards));
  place.scrollBack(grid, list);

  field.addEventListener('input', () => {
    // The field keeps what was typed; the trimmed lower-case form goes to `state`.
    state.soldOutSearch = field.value.trim().toLowerCase();
    showFound();
  });
  $('[data-sold-out-clear]', view)!.addEventListener('click', () => {
    field.value = '';
    state.soldOutSearch = '';
    showFound();
    field.focus();
  });
  $('[data-sold-out-reload]', view)!.addEventListener('click', () =>
    tellFailure(renderCashierSoldOut(!state.offlineMode.active)),
  );
  for (const tab of $$<HTMLElement>('[data-sold-out-type]', view))
    tab.addEventListener('click', () => {
      state.soldOutType = tab.dataset['soldOutType'] as AvailabilityType;
      // A search doesn't carry over to another tab. Both values are set before the render, which
      // reads them from `state`.
      state.soldOutSearch = '';
      tellFailure(renderCashierSoldOut());
    });
  // One listener on the view also serves cards that are added later. Ids are compared as text
  // because `dataset` holds strings, and a click elsewhere finds no row.
  view.addEventListener('click', ({ target }) => {
    const id = (target as Element).closest<HTMLElement>('[data-availability]')?.dataset['availability'];
    const row = id !== undefined && rows.find(one => String(one.id) === id);
    if (!row) return;
    const { categoryOf, isDepleted, type } = facts;
    openCashierAvailabilityEditor(row, type, { category: categoryOf(row), editable, stockDepleted: isDepleted(row) });
  });
}

/** Who marks one dish after the other finds the lists where they were. */
function notePlace() {
  const shown = $('.sold-out-view');
  const active = shown && $<HTMLElement>('[data-sold-out-type].active', shown);
  // After a change of tab `state.soldOutType` is already the new one while the screen shows the
  // old, so nothing is kept and both lists start at the top.
  const stays = active?.dataset['soldOutType'] === state.soldOutType;
  const [grid, list] = ['.product-grid', '.sold-out-list'].map(name => (stays ? $(name, shown!) : null));
  const [gridTop, listTop] = [grid?.scrollTop ?? 0, list?.scrollTop ?? 0];
  // Plain numbers, taken before the repaint; without an earlier view they are 0 and the usual
  // batch sizes apply.
  return {
    cards: grid?.childElementCount ?? 0,
    entries: list?.childElementCount ?? 0,
    scrollBack(newGrid: Element, newList: Element): void {
      newGrid.scrollTop = gridTop;
      newList.scrollTop = listTop;
    },
  };
}
