/*
 * Loads the books' script and the outlet's ledger side by side, then draws them with the shell's
 * services, the user's rights and the kept filters. The filters lie in the app's state by outlet
 * and view, and the page changes that same object, so they last from one drawing to the next.
 * After a write the page calls onSaved, which leads back here with a forced reading.
 */
import { followTime } from '../../../shared/reports/kept-filters';
import { $ } from '../../../shell/dom';
import { noteOwner, notePage } from '../../../shell/late-replies';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { sendChange } from '../../../shell/request/send-change';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { language } from '../../../shell/texts/language';
import { storeDateKey } from '../../../shell/texts/store-time';
import { framework } from '../../../subsystems';
import type { BookkeepingFilter, BookkeepingView } from './bookkeeping-context';
import { bookkeepingData } from './bookkeeping-data';

/** Draws the outlet's books. Whatever comes late, or for another outlet, is dropped: it would be booked in the wrong one. */
export async function renderBookkeeping(force = false): Promise<void> {
  // Taken before the wait, when the ledger is asked for, so that the id and the data belong to the
  // same outlet.
  const storeId = Number(state.storeId);
  const isHere = notePage();
  const sameOwner = noteOwner();
  const [module, data] = await Promise.all([bookkeepingModule(), bookkeepingData(force)]);
  if (!isHere()) return;

  const { tr, api, modal, closeModal, toast, can, idr, dateTime, storeDateTimeInput, epochFromStoreDateTime } =
    services;
  // Read after the wait, so it is the tab chosen by now; one ledger serves all the tabs.
  const view = state.bookkeepingTab;
  module.render({
    host: $('#main-content')!,
    data,
    view,
    filters: filtersOf(storeId, view),
    storeId,
    language: language(),
    tr,
    api,
    modal,
    closeModal,
    toast,
    send: sendChange,
    money: idr,
    date: dateTime,
    dateInput: storeDateTimeInput,
    epoch: epochFromStoreDateTime,
    userName: state.boot?.user.name ?? '',
    userId: state.boot?.user.id,
    canCreate: can('finance', 'create'),
    canUpdate: can('finance', 'update'),
    canDelete: can('finance', 'delete'),
    async onSaved() {
      // A new generation begins even when the page has been left meanwhile; only the drawing
      // depends on the owner and the route.
      beginCacheGeneration();
      // Its other tabs count what was saved, too.
      if (sameOwner() && state.route === 'bookkeeping') await renderBookkeeping(true);
    },
  });
}

async function bookkeepingModule(): Promise<NonNullable<typeof globalThis.NalvoBookkeepingReference>> {
  const files = { file: 'bookkeeping-reference.js', css: 'bookkeeping-reference.css' };
  // The name has to be the one that the script sets on globalThis, as the return below relies on
  // finding it there.
  const module = { name: 'NalvoBookkeepingReference', ...files, methods: ['render', 'editor', 'filtered'] };
  await framework.loadResourceEditorModule(module);
  return globalThis.NalvoBookkeepingReference!;
}

/** The day that a view would have shown when it was last opened. */
const shownDays = new WeakMap<BookkeepingFilter, string>();

/** A view shows today, until somebody chooses other days. */
function filtersOf(storeId: number, view: BookkeepingView): BookkeepingFilter {
  state.bookkeepingFilters ??= {};
  // A key such as '7:income' gives each view of each outlet its own days, search and page.
  const key = `${storeId}:${view}`;
  const today = storeDateKey();
  state.bookkeepingFilters[key] ??= {
    from: today,
    to: today,
    category: '',
    expense: '',
    search: '',
    page: 1,
    size: 20,
  };
  const filter = state.bookkeepingFilters[key];
  // On first sight both ranges are today. When the view is opened again a day later, the old range
  // is yesterday, by which a filter still on that day can be told from one that somebody chose.
  const before = shownDays.get(filter) ?? today;
  followTime(filter, { from: before, to: before }, { from: today, to: today });
  shownDays.set(filter, today);
  return filter;
}
