import type { BookkeepingLedger } from '../../../shared/records';
import { followTime } from '../../../shared/reports/kept-filters';
import { $ } from '../../../shell/dom';
import { noteOwner } from '../../../shell/late-replies';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { sendChange } from '../../../shell/request/send-change';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { language } from '../../../shell/texts/language';
import { storeDateKey } from '../../../shell/texts/store-time';
import { framework } from '../../../subsystems';
import { showFigures } from '../figures-of-now';
import type { BookkeepingFilter, BookkeepingView } from './bookkeeping-context';
import { bookkeepingCacheKey, bookkeepingData } from './bookkeeping-data';

/** Draws the outlet's books. Whatever comes late, or for another outlet, is dropped: it would be booked in the wrong one. */
export function renderBookkeeping(force = false): Promise<void> {
  const loading = loadModule();
  const read = async (anew: boolean) => (await Promise.all([bookkeepingData(anew), loading]))[0];
  return showFigures({ key: bookkeepingCacheKey(), read, show: showBooks }, force);
}

function showBooks(data: BookkeepingLedger): void {
  const storeId = Number(state.storeId);
  const sameOwner = noteOwner();
  const { tr, api, modal, closeModal, toast, can, idr, dateTime, storeDateTimeInput, epochFromStoreDateTime } =
    services;
  const view = state.bookkeepingTab;
  globalThis.NalvoBookkeepingReference!.render({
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
      beginCacheGeneration();
      // Its other tabs count what was saved, too.
      if (sameOwner() && state.route === 'bookkeeping') await renderBookkeeping(true);
    },
  });
}

function loadModule(): Promise<unknown> {
  const files = { file: 'bookkeeping-reference.js', css: 'bookkeeping-reference.css' };
  const module = { name: 'NalvoBookkeepingReference', ...files, methods: ['render', 'editor', 'filtered'] };
  return framework.loadResourceEditorModule(module);
}

/** The day that a view would have shown when it was last opened. */
const shownDays = new WeakMap<BookkeepingFilter, string>();

/** A view shows today, until somebody chooses other days. */
function filtersOf(storeId: number, view: BookkeepingView): BookkeepingFilter {
  state.bookkeepingFilters ??= {};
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
  const before = shownDays.get(filter) ?? today;
  followTime(filter, { from: before, to: before }, { from: today, to: today });
  shownDays.set(filter, today);
  return filter;
}
