import { isOff } from '../../shared/flags';
import { html, type Markup, raw } from '../../shared/page/html';
import type { Store } from '../../shared/records';
import { isRefusal } from '../../shared/requests/refusal';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import { forgetSearch } from '../../shared/screen/kept-search';
import { initials } from '../../shared/texts/initials';
import { offline, ticket } from '../../subsystems';
import { closeModal, dropSheets, modal } from '../dialogs/dialogs';
import { toast } from '../dialogs/notices';
import { $, $$ } from '../dom';
import { showApp } from '../navigation/app-shell';
import { refreshNotificationCount } from '../navigation/notification-count';
import { route } from '../navigation/router';
import { isOperator, storeTitle } from '../navigation/store-title';
import { api } from '../request/request';
import { beginCacheGeneration } from '../request/request-cache';
import { showStartFailure } from '../start/start-failure';
import { page, state } from '../state';
import { tr } from '../texts/language';
import { updateStoreClock } from '../texts/store-clock';
import { SIGN_IN_MS } from './sign-in';
import { signOutWorkAccount } from './sign-out';
import { finishPrinting } from './unprinted-jobs';

/** Lets the person choose where they work; only that or a sign-out leaves it. `goOn` runs after the choice. */
export function openOutletSelector(goOn: () => Promise<void>): void {
  state.outletSelectionRequired = true;
  const { user, stores } = state.boot!;
  const operator = isOperator(user);
  modal({
    title: tr(operator ? 'Choose client company and outlet' : 'Choose your outlet'),
    subtitle: tr(
      operator
        ? 'Select any client company and outlet to open its back-office workspace.'
        : 'This account works in more than one outlet. Select where you are working for this session.',
    ),
    wide: true,
    locked: true,
    body: html`<div class="choice-cards">${raw(stores.map(store => outletCard(store, operator)))}</div>`,
    footer: html`<button type="button" class="button" id="outlet-login-signout">${tr('Sign out')}</button>`,
  });
  for (const button of $$<HTMLButtonElement>('[data-login-outlet]'))
    button.addEventListener('click', () => void chooseOutlet(button, goOn));
  $('#outlet-login-signout')!.addEventListener('click', () => void signOutWorkAccount({ confirmSignOut: false }));
}

function outletCard(store: Store, operator: boolean): Markup {
  const place = [store.address, store.city].filter(Boolean).join(' · ') || state.boot!.company?.brand_name;
  return html`<button type="button" class="choice-card" data-login-outlet="${store.id}">
    <span class="choice-sign" aria-hidden="true" data-no-translate>${initials(store.name)}</span>
    <span class="choice-lines">
      <strong data-no-translate>${operator ? storeTitle(store) : store.name}</strong>
      <span class="quiet"${raw(!!place && html` data-no-translate`)}>${place || tr('Assigned outlet')}</span>
      ${raw(isOff(store.active) && html`<span><span class="badge warn">${tr('Inactive')}</span></span>`)}
    </span>
    <span class="choice-go">${tr('Continue')} →</span>
  </button>`;
}

async function chooseOutlet(choice: HTMLButtonElement, goOn: () => Promise<void>): Promise<void> {
  const setOff = (off: boolean) => {
    for (const button of $$<HTMLButtonElement>('[data-login-outlet]')) button.disabled = off;
  };
  setOff(true);
  try {
    const storeId = Number(choice.dataset['loginOutlet']);
    await selectOutlet(storeId);
    // Somebody has signed out meanwhile.
    if (!choice.isConnected) return;
    workIn(storeId);
    state.outletSelectionRequired = false;
    closeModal(true);
    showApp();
    await goOn();
  } catch (failure) {
    setOff(false);
    await showStartFailure(failure, { chooseContext: true, unsignedRegister: false });
  }
}

let lastSwitch = Promise.resolve();

/** Works in the outlet that was chosen in the top bar's switcher. One change at a time, so that the last choice counts. */
export function changeActiveStore({ target }: Event): Promise<void> {
  const switcher = target as HTMLSelectElement;
  const storeId = Number(switcher.value);
  lastSwitch = lastSwitch.then(() => switchTo(storeId, switcher));
  return lastSwitch;
}

async function switchTo(storeId: number, switcher: HTMLSelectElement): Promise<void> {
  // Whatever fails, the switcher names the outlet in which the page works.
  const showCurrent = () => {
    switcher.value = state.storeId ? String(state.storeId) : '';
  };
  if (offline.offlinePendingCount() > 0) {
    showCurrent();
    toast('Synchronize all offline operations before switching outlets.', 'error');
    return;
  }
  if (!ticket.saveCurrentTicketDraft()) {
    showCurrent();
    return;
  }
  // The switcher names the new outlet already, and what is done on the page would still go to the old one.
  const main = $('#main-content')!;
  main.inert = true;
  try {
    await finishPrinting();
    await selectOutlet(storeId).catch(failure => requireSelected(storeId, failure));
    workIn(storeId);
    showApp();
    updateStoreClock();
    void route(true);
    void refreshNotificationCount(true);
  } catch (failure) {
    showCurrent();
    toast((failure as Error).message, 'error');
  } finally {
    main.inert = false;
  }
}

/** Nobody works in a deleted outlet any more, this page included. */
export function leaveDeletedOutlet(id: number): void {
  const boot = state.boot!;
  boot.stores = boot.stores.filter(store => Number(store.id) !== id);
  if (state.storeId === id) {
    const next = boot.stores[0]?.id ?? null;
    workIn(next);
    if (next) selectOutlet(next).catch(failure => toast((failure as Error).message, 'error'));
  }
  showApp();
}

async function selectOutlet(storeId: number): Promise<void> {
  await api('/auth/select-outlet', {
    method: 'POST',
    timeoutMs: SIGN_IN_MS,
    body: JSON.stringify({ store_id: storeId } satisfies SentTo<'POST /auth/select-outlet'>),
  });
}

/** Without an answer, the session tells. */
async function requireSelected(storeId: number, failure: unknown): Promise<void> {
  if (isRefusal(failure)) throw failure;
  const boot = await api<ReplyTo<'GET /api/bootstrap'>>('/api/bootstrap').catch(() => undefined);
  if (boot?.session?.selected_store_id !== storeId) throw failure;
}

function workIn(storeId: number | null): void {
  if (state.storeId !== storeId) leaveOutlet();
  state.storeId = storeId;
  offline.resetOfflineContext();
  beginCacheGeneration();
  state.boot!.session = { selected_store_id: storeId, requires_outlet_selection: false };
  // What was opened while the service changed the outlet would be saved in the new one.
  closeModal();
  dropSheets();
}

/** The ticket, and what was selected or looked at, belong to the outlet before. */
function leaveOutlet(): void {
  forgetSearch();
  // Somebody may have gone on with it while the service changed the outlet.
  ticket.saveCurrentTicketDraft();
  ticket.clearCustomerDisplay();
  ticket.beginTicket(undefined, false);
  Object.assign(state, {
    catalogSelectedItemIds: new Set(),
    catalogFilters: {},
    attendanceEmployeeId: null,
    cashierLedgerCategory: 'all',
    reportAnchor: null,
    cashierReportAnchor: null,
    financeAnchor: null,
    dashboardAnchor: null,
    cashierReportSearch: '',
  } satisfies Partial<typeof state>);
  page.orderPushBannerState = null;
  page.nativeImagePrefetchKey = '';
  page.nativeImageManifestRevision = '';
}
