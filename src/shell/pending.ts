import type { BridgeEventDetail } from '../bridge/bridge-connection';
import { bridge, devices, offline, registerCatalog, ticket } from '../subsystems';
import { toast } from './notices';
import { togglePosFullscreen } from './pos-fullscreen';
import { state } from './state';

/** Takes over who wants which help; without a record, nobody wants any. */
export function applyHelpPreferences(): void {
  state.tutorial = null;
  state.helpMode = 'off';
  state.dismissedTips = new Set();
}

/** Closes the topmost help; false when none is open. */
export function closeHelpSurface(): boolean {
  return false;
}

/** Does what the app's news asks for. */
export function dispatchBridgeEvent(event: Event): void {
  const { type, payload } = (event as CustomEvent<BridgeEventDetail>).detail;
  if (type === 'pos-resumed') void offline.resumeSavedPosWork({ wake: true });
  if (type === 'offline-mode-status')
    offline.handleOfflineModeStatus(payload).catch(failure => {
      state.offlineMode.lastError = (failure as Error).message;
    });
}

const PRESSES: [control: string, action: (control: HTMLButtonElement) => unknown][] = [
  ['[data-offline-status-toggle]', () => offline.toggleOfflineStatusPopover()],
  ['[data-offline-status-close]', () => offline.closeOfflineStatusPopover(true)],
  ['[data-offline-sync-now]', button => offline.syncSavedWorkNow(button)],
  ['[data-action="toggle-fullscreen"]', togglePosFullscreen],
  ['[data-action="refresh-pos-page"]', () => bridge.refreshPosPage()],
  ['[data-action="cashier-settings"]', () => openHash('pos/settings')],
  ['[data-pos-refresh]', () => registerCatalog.refreshCashierData()],
  ['[data-pos-drawer]', openDrawer],
  ['[data-pos-pay]', () => ticket.checkoutCurrentTicket()],
  ['[data-pos-member-picker]', chooseMember],
  ['[data-no-store-action]', addStore],
  ['[data-pos-category]', ({ dataset }) => showCategory(dataset['posCategory']!)],
  ['[data-pos-custom-item]', () => registerCatalog.openCustomItemEditor()],
  ['[data-pos-catalog-more]', button => registerCatalog.appendPosProductPage(button)],
  ['[data-add-item]', ({ dataset }) => registerCatalog.addItem(Number(dataset['addItem']))],
  ['[data-add-combo]', ({ dataset }) => registerCatalog.addCombo(Number(dataset['addCombo']))],
  [
    '[data-cart-edit]',
    ({ dataset }) => registerCatalog.editCartItem(Number(dataset['cartEdit']), dataset['comboEditComponent']),
  ],
  ['[data-menu-access]', ({ dataset }) => registerCatalog.openMenuAccess(Number(dataset['menuAccess']))],
  ['[data-cart-inc]', ({ dataset }) => ticket.addToLine(Number(dataset['cartInc']))],
  ['[data-cart-dec]', ({ dataset }) => ticket.takeFromLine(Number(dataset['cartDec']))],
  ['[data-cart-price]', ({ dataset }) => ticket.openLinePriceEditor(Number(dataset['cartPrice']))],
  ['.cashier-ticket-actions [data-action="ticket-note"]', button => ticket.toggleTicketOperations(button)],
  ['[data-action="ticket-note"]', () => ticket.openTicketDetails(true)],
  ['[data-action="ticket-discount"]', openDiscount],
];

async function showCategory(category: string): Promise<void> {
  state.activeTab['posCategory'] = category;
  if (!registerCatalog.refreshPosProductGrid()) await registerCatalog.renderPOS();
}

function openDiscount(): Promise<void> {
  ticket.syncCartMeta();
  return ticket.openManualDiscount();
}

/** Does what the pressed control asks for. */
export function dispatchClick({ target }: Event): void {
  if (!(target as Element).closest('.cashier-offline-status')) offline.closeOfflineStatusPopover();
  const control = (target as Element).closest<HTMLButtonElement>('button:enabled, a');
  const press = control && PRESSES.find(([selector]) => control.matches(selector));
  if (press) void press[1](control);
}

function openHash(hash: string): void {
  location.hash = hash;
}

async function openDrawer(): Promise<void> {
  try {
    await devices.pulseCashDrawer(state.cashierProfile);
    toast('Cash drawer command sent.');
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

function chooseMember(): void {
  state.memberPickerReturn = state.posView === 'members' ? 'catalog' : state.posView || 'catalog';
  openHash('pos/members');
}

function addStore(): void {
  state.activeTab['team'] = 'stores';
  openHash('team');
}

/** Reads which help the signed-in person wants. */
export async function loadHelpPreferences(): Promise<void> {}

/** Counts on the notification button what needs attention. */
export async function refreshNotificationCount(_force = false): Promise<void> {}
