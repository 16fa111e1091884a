/*
 * Holds the choice of customer screen and its content from the first click to the opened window.
 * The choice in the making is a draft in shared state, tagged with the store key of its outlet;
 * saving hands it to the display manager together with localStorage, and opening saves first and
 * then asks the controller for the window. Detection runs beside this and leaves its progress and
 * outcome in state, where the panel reads them when it is drawn.
 */
import type { DisplayAssignment, DisplayPurpose } from '../../bridge/customer-display/display-assignment';
import type { ScreenDescription } from '../../bridge/customer-display/display-screens';
import { isPaidOrder } from '../../shared/printing/paid-order';
import { namedToast, toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { ticket } from '../../subsystems';
import { plural } from './diagnostics-state';
import { cashierDetectedScreens, cashierDisplayManager, detectScreens } from './display-screens';

export function cashierDisplayPurposeLabel(purpose: string): string {
  const labels: Record<string, string> = {
    customer_review: 'Customer Order Review',
    public_library: 'Public Library',
  };
  return tr(labels[purpose] ?? 'Not assigned');
}

/** What is saved on this device for the outlet. */
export function cashierDisplayConfig(): DisplayAssignment {
  const none: DisplayAssignment = { purpose: '', screen_key: '', saved_at: 0 };
  return cashierDisplayManager()?.loadConfig(localStorage, ticket.cashierDisplayStoreKey()) ?? none;
}

type Draft = NonNullable<typeof state.cashierDisplayDraft>;

/** The choice in the making. It begins with what is saved. */
export function cashierDisplayDraft(): Draft {
  const storeKey = ticket.cashierDisplayStoreKey();
  // A draft counts for one store key. After a change of outlet, or on the first call, the keys
  // differ and the draft starts again from that outlet's saved assignment, so a half-made choice
  // isn't carried over to another outlet.
  if (state.cashierDisplayDraft?.storeKey !== storeKey)
    state.cashierDisplayDraft = { ...cashierDisplayConfig(), storeKey };
  return state.cashierDisplayDraft;
}

export function chooseDisplay(screen_key: string, purpose: DisplayPurpose | ''): Draft {
  state.cashierDisplayDraft = { ...cashierDisplayDraft(), screen_key, purpose };
  return state.cashierDisplayDraft;
}

/** The screen that is chosen, or else the first one that doesn't show the register. */
export function keepKnownScreen(screens: readonly ScreenDescription[]): Draft {
  const { screen_key, purpose } = cashierDisplayDraft();
  // With a current screen A and a second screen B, a draft that names an absent C moves to B; with
  // A alone it falls back to A. An empty list gives the key '', which saveDisplaySetup refuses.
  // The result is written into the draft, so calling this changes state.
  const known = screens.find(({ key }) => key === screen_key);
  const screen = known ?? screens.find(({ isCurrent }) => !isCurrent) ?? screens[0];
  return chooseDisplay(screen?.key ?? '', purpose);
}

/** Finds the screens of this device, and says how that went. */
export async function detectDisplays(): Promise<void> {
  // Read before the wait, so that the outcome is filed under the outlet that asked even if another
  // one is current by then.
  const storeKey = ticket.cashierDisplayStoreKey();
  const tell = (message: string, tone: 'success' | 'info' | 'error') => {
    state.cashierScreenDetection = { storeKey, detecting: false, message, tone };
  };
  state.cashierScreenDetection = {
    storeKey,
    detecting: true,
    message: 'Waiting for browser screen access…',
    tone: '',
  };
  try {
    const { screens, multiScreenApi } = await detectScreens();
    if (screens.length > 1) tell(`${screens.length} connected screens detected.`, 'success');
    else if (multiScreenApi) tell('Detection complete. This browser reported one connected screen.', 'info');
    else
      tell(
        'Multi-screen detection is unavailable in this browser; the current screen can still open a preview.',
        'info',
      );
  } catch (failure) {
    const { name, message } = failure as Error;
    const refused =
      'Screen access was not allowed. Use the browser site controls to allow Window management, then try again.';
    // A refusal is told apart by the error's name, because the person can undo it in the browser.
    // Other failures show their own message, or the general sentence when that is empty.
    tell(name === 'NotAllowedError' ? refused : message || 'Connected screens could not be detected.', 'error');
  }
}

/** Keeps the choice on this device; false while something is missing. */
export function saveDisplaySetup(): boolean {
  const { storeKey, purpose, screen_key } = cashierDisplayDraft();
  if (!purpose || !screen_key) return false;
  const saved = cashierDisplayManager()!.saveConfig(localStorage, storeKey, { purpose, screen_key });
  // The draft takes over what saveConfig returned, and gets its store key back so that the next
  // read doesn't discard it.
  state.cashierDisplayDraft = { ...saved, storeKey };
  if (purpose === 'customer_review') publishCurrentCustomerDisplay();
  return true;
}

export async function openChosenDisplay(): Promise<void> {
  // Opening implies saving: an incomplete choice ends here without a message, and a blocked window
  // further down leaves the setup saved.
  if (!saveDisplaySetup()) return;
  const { storeKey, purpose, screen_key } = cashierDisplayDraft();
  const screens = cashierDetectedScreens();
  const screen = screens.find(({ key }) => key === screen_key) ?? screens[0];
  try {
    const opened = await ticket.customerDisplayController()?.open(storeKey, { purpose, screen_key }, screen ?? null);
    if (!opened) return toast('Allow pop-ups for Kuvo POS, then choose Open on selected screen again.', 'error');
    const place = screen?.label ?? tr('the selected screen');
    namedToast(tr(`${cashierDisplayPurposeLabel(purpose)} opened on ${place}.`));
  } catch (failure) {
    toast(`${tr('Customer display')}: ${(failure as Error).message}`, 'error');
  }
}

/** Shows the customer the bill that is being paid, or nothing of it. */
function publishCurrentCustomerDisplay(): void {
  const { order } = state;
  if (order && order.status !== 'cancelled' && $('#payment-form')) {
    // A missing paid_total becomes NaN, which isn't above 0, so the stage is 'checkout'. With 20
    // paid of 50 it is 'partial', unless isPaidOrder already says 'paid'.
    const isBegun = Number(order.paid_total) > 0;
    ticket.publishCustomerOrder(order, isPaidOrder(order) ? 'paid' : isBegun ? 'partial' : 'checkout');
  } else ticket.resetCustomerReview();
}

export function screensText(count: number): string {
  return `${count} screen${plural(count)} available`;
}
