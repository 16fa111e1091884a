/*
 * Shows a made-up order on an external display and closes it again, to check the hardware. A test
 * picks a display, scanning first if none is known, and shows the sample through the app's bridge
 * or, without one, in a browser window. That window is kept in a module variable, because closing
 * comes as a separate call later. Both ways end in the hardware log with a code and the time
 * taken.
 */
import type { CustomerDisplayInput } from '../../bridge/customer-display/customer-snapshot';
import type { ScreenDescription } from '../../bridge/customer-display/display-screens';
import { currentStore } from '../../shell/current-outlet';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { ticket } from '../../subsystems';
import { withBusyLabel } from './busy-label';
import { appBridge, cashierHardwareDiagnostics as diagnostics } from './diagnostics-state';
import { cashierDisplayManager } from './display-screens';
import type { DiscoveredDevice } from './found-device';
import { addCashierHardwareLog, logHardwareFailure, stopwatch } from './hardware-log';
import { scanCashierHardware } from './hardware-scan';
import { hardwareFault } from './recovery-advice';

const AREA = 'External display';

/** The browser's window that the test has opened. */
let cashierHardwareDisplayWindow: Window | null = null;

/** A made-up order, so that the test shows nobody's real one. */
function cashierHardwareTestSnapshot(): CustomerDisplayInput {
  const line = (name: string, detail: string, quantity: number, line_total: number) => ({
    name,
    detail,
    quantity,
    line_total,
    state: 'current',
  });
  // The amounts agree with each other, so the screen looks like a real bill: 25,000 + 30,000 gives
  // the subtotal of 55,000, and the discount of 5,000 and the fees of 5,000 cancel out, leaving
  // 55,000 due. A line_total covers the whole quantity, here 30,000 for two.
  return {
    stage: 'checkout',
    store_name: currentStore()?.name || 'Kuvo POS',
    order_number: 'DISPLAY-TEST',
    table_name: 'Diagnostics',
    lines: [
      line('External display test', 'Connection and rendering check', 1, 25_000),
      line('Customer-safe sample item', 'No real order data', 2, 30_000),
    ],
    subtotal: 55_000,
    discount: 5_000,
    tax_fees: 5_000,
    total: 55_000,
    paid: 0,
    due: 55_000,
    updated_at: Date.now(),
  };
}

export async function testCashierHardwareDisplay(button: HTMLButtonElement): Promise<void> {
  const took = stopwatch();
  await withBusyLabel(button, 'Opening…', async () => {
    try {
      // The display is found before anything is shown, and a failure of either step lands in the
      // same catch, which logs it and shows the logged message.
      const details = await showSample(await chosenDisplay());
      const message =
        'The test screen opened on the selected external display. Confirm the sample order is visible and correctly sized.';
      addCashierHardwareLog('success', AREA, message, { code: 'DISPLAY_TEST_SHOWN', details, duration_ms: took() });
      toast('Display test opened. Confirm the external screen.');
    } catch (failure) {
      toast(logHardwareFailure(AREA, failure, took()).message, 'error');
    }
  });
}

async function chosenDisplay(): Promise<DiscoveredDevice> {
  if (!diagnostics.displays.length) await scanCashierHardware('display', false);
  const chosen = $<HTMLSelectElement>('#test-display')?.value;
  // The list on the page may be missing or name a display that is gone; then the first known one
  // is used. An empty list after the scan is a fault with its own code.
  const display = diagnostics.displays.find(({ _key }) => _key === chosen) ?? diagnostics.displays[0];
  if (!display) throw hardwareFault('DISPLAY_NOT_FOUND', 'No connected external display was found.');
  return display;
}

async function showSample(display: DiscoveredDevice): Promise<unknown> {
  const [storeKey, sample] = [ticket.cashierDisplayStoreKey(), cashierHardwareTestSnapshot()];
  const bridge = appBridge();
  const manager = cashierDisplayManager()!;
  if (bridge) {
    // The store key becomes one segment of the path, so it is encoded; a slash in it would
    // otherwise split the path.
    const path = `/customer-display/${encodeURIComponent(storeKey)}`;
    const data = manager.normalizeCustomerSnapshot({ ...sample, store_key: storeKey });
    return bridge.showCustomerDisplay({ displayId: display.displayId!, path, data });
  }
  // Published before the window is opened, so that the sample is already there when the page in it
  // starts.
  manager.publishCustomerView(localStorage, BroadcastChannel, storeKey, sample);
  const screen = display as ScreenDescription;
  cashierHardwareDisplayWindow = manager.openDisplay(globalThis, {
    purpose: 'customer_review',
    storePublicId: storeKey,
    screen,
  });
  // No window came back, which is reported as a blocked pop-up. The variable is then null, so a
  // later close finds nothing open.
  if (!cashierHardwareDisplayWindow)
    throw hardwareFault('POPUP_BLOCKED', 'The browser blocked the customer-display window.');
  return { shown: true, screen: display.label };
}

export async function closeCashierHardwareDisplay(): Promise<void> {
  const took = stopwatch();
  try {
    // The browser's window is tried when there is no bridge, or when the bridge answers with null
    // or undefined.
    const result = (await appBridge()?.closeCustomerDisplay()) ?? closeWindow();
    const { closed } = result as { closed?: boolean };
    const [message, code] = closed
      ? ['The diagnostic display was closed.', 'DISPLAY_CLOSED']
      : ['No diagnostic display was open.', 'DISPLAY_NOT_OPEN'];
    addCashierHardwareLog('success', AREA, message, { code, details: result, duration_ms: took() });
  } catch (failure) {
    logHardwareFailure(AREA, failure, took());
  }
}

function closeWindow(): { closed: boolean } {
  // A window that somebody closed by hand counts as not open. The reference is dropped in either
  // case, so a second call reports closed as false.
  const closed = !!cashierHardwareDisplayWindow && !cashierHardwareDisplayWindow.closed;
  if (closed) cashierHardwareDisplayWindow!.close();
  cashierHardwareDisplayWindow = null;
  return { closed };
}
