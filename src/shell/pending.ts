/*
 * Turns clicks and bridge events into calls on the subsystems. A click is traced to its enclosing
 * button or link, looked up in one table of selectors, and run with that control as the argument,
 * so data attributes on the element carry the order or table number. Actions that return a promise
 * have their failure shown as a toast, while a failed offline status update is stored in the
 * shared state. Page changes go through the location hash.
 */
import type { BridgeEventDetail } from '../bridge/bridge-connection';
import { bridge, devices, offline, print, registerCatalog, ticket } from '../subsystems';
import { closeModal } from './dialogs';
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
      // Goes into the offline state rather than a toast, because no press of the user's stands
      // behind this event.
      state.offlineMode.lastError = (failure as Error).message;
    });
}

/**
 * Searched from the top, and the first selector that matches wins; a control that fits two entries
 * runs only the upper one.
 */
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
  ['[data-print-order]', ({ dataset }) => print.openPrintMenu(Number(dataset['printOrder']))],
  [
    '[data-print-order-copy]',
    ({ dataset }) => print.previewPosOrderCopy(Number(dataset['orderId']), dataset['printOrderCopy']!),
  ],
  ['[data-print-document]', printDocument],
  ['[data-print-table-qr]', ({ dataset }) => print.previewPosTableQr(Number(dataset['printTableQr']))],
  ['[data-pos-print-current]', () => print.openCurrentPosPrintMenu()],
  ['[data-no-store-action]', addStore],
];

/** Does what the pressed control asks for. */
export function dispatchClick({ target }: Event): void {
  // Runs before the lookup, so a press on empty page area closes the popover too.
  if (!(target as Element).closest('.cashier-offline-status')) offline.closeOfflineStatusPopover();
  // The target may be an icon or text inside the control, hence the climb. A disabled button is
  // passed over.
  const control = (target as Element).closest<HTMLButtonElement>('button:enabled, a');
  const press = control && PRESSES.find(([selector]) => control.matches(selector));
  if (press) Promise.resolve(press[1](control)).catch(failure => toast((failure as Error).message, 'error'));
}

function printDocument({ dataset }: HTMLElement): void {
  // On the register's own route this does nothing, and the dialog stays open.
  if (state.route === 'pos') return;
  print.openReceipt(Number(dataset['orderId']), dataset['printDocument'], true);
  closeModal();
}

function openHash(hash: string): void {
  location.hash = hash;
}

async function openDrawer(): Promise<void> {
  try {
    // Awaited, so the success toast appears only once the command has gone through. Failures are
    // caught here and don't reach the handler in dispatchClick.
    await devices.pulseCashDrawer(state.cashierProfile);
    toast('Cash drawer command sent.');
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

function chooseMember(): void {
  // Choosing again from the member view must not lead back to itself, so 'members' becomes
  // 'catalog', as does an empty view; 'orders' would stay 'orders'.
  state.memberPickerReturn = state.posView === 'members' ? 'catalog' : state.posView || 'catalog';
  openHash('pos/members');
}

function addStore(): void {
  // Set before the hash changes, so that whatever reacts to the change finds the tab already
  // chosen.
  state.activeTab['team'] = 'stores';
  openHash('team');
}

/** Reads which help the signed-in person wants. */
export async function loadHelpPreferences(): Promise<void> {}

/** Counts on the notification button what needs attention. */
export async function refreshNotificationCount(_force = false): Promise<void> {}
