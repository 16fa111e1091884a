/*
 * Sends a real test page or a drawer pulse to one printer and reports the outcome in the hardware
 * log and a toast. Both exported functions describe their test as a record and hand it to one
 * runner, which times it, shows a busy label and catches its failure. The test itself goes over
 * the printer bridge where the printer has a target there, and otherwise to the service. What goes
 * wrong has to be thrown, since the runner takes a normal return for success.
 */
import type { DrawerResult } from '../../bridge/bridge-records';
import type { PrinterDevice } from '../../shared/records';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import { currentStore } from '../../shell/current-outlet';
import { toast } from '../../shell/dialogs/notices';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { tr, trAbout } from '../../shell/texts/language';
import { printFooterMm } from '../../shell/texts/print-footer';
import { cashDrawerOptions } from '../cash-drawer';
import { bridgePrinterTarget, printerBridge } from '../printer-targets';
import { withBusyLabel } from './busy-label';
import { diagnosedProfile } from './diagnostics-state';
import { addCashierHardwareLog, logHardwareFailure, stopwatch } from './hardware-log';
import { hardwareFault } from './recovery-advice';

/** Longer than any printer takes for a page. */
const TEST_MS = 30_000;

/**
 * The texts of one test, fixed before it runs. They are used on success alone: `code`, `message`
 * and `recovery` go to the log and `notice` to the toast, while a failure is reported from its
 * error.
 */
interface PhysicalTest {
  busy: string;
  run: () => Promise<unknown>;
  code: string;
  message: string;
  /** What to look at when nothing has moved. */
  recovery: string;
  notice: string;
}

/** An accepted command is no proof that paper or drawer moved, so every success says to look. */
async function runPhysicalTest(area: string, button: HTMLButtonElement, test: PhysicalTest): Promise<void> {
  // Started before the busy label, so the logged time covers the whole wait. It is read once, in
  // whichever branch ends the test.
  const took = stopwatch();
  await withBusyLabel(button, test.busy, async () => {
    try {
      // The result is logged as it comes, without a look inside. A test that gets an answer
      // meaning "no" must therefore throw, as `pulse` does.
      const details = await test.run();
      const { code, message, recovery, notice } = test;
      addCashierHardwareLog('success', area, message, { code, recovery, details, duration_ms: took() });
      toast(notice);
    } catch (failure) {
      toast(logHardwareFailure(area, failure, took()).message, 'error');
    }
  });
}

export function printCashierHardwareTest(printer: PrinterDevice, button: HTMLButtonElement): Promise<void> {
  return runPhysicalTest(printer.name, button, {
    busy: 'Sending…',
    // Wrapped in a function so that nothing is sent until the runner calls it inside its `try`.
    run: () => printTest(printer),
    code: 'PRINT_JOB_ACCEPTED',
    message: 'Test job was accepted. Confirm that the expected paper printed completely.',
    recovery:
      'If no paper appeared, check paper, cover, cutter, interface mode, and the device-specific ESC/POS protocol.',
    notice: 'Test job sent. Confirm the physical output.',
  });
}

/**
 * Takes the bridge first, then the service for a LAN printer; any other type is refused before a
 * request goes out.
 */
async function printTest(printer: PrinterDevice): Promise<unknown> {
  const device = bridgePrinterTarget(printer);
  if (device) {
    // `||` lets an empty store name fall back to "Store" as well, not just a missing one.
    const lines = ['Kuvo POS', currentStore()?.name || 'Store', 'HARDWARE DIAGNOSTIC', printer.name];
    return printerBridge()!.printReceipt({
      device,
      text: `\n${[...lines, new Date().toISOString()].join('\n')}\n\n`,
      cut: true,
      soundAfterPrint: !!printer.sound_after_print,
      footerMarginMm: printFooterMm(),
    });
  }
  // A USB printer without a bridge target ends here with "Direct usb printing cannot be
  // verified…". The code matters, because the recovery advice looks for DIRECT_TEST_UNAVAILABLE.
  if (printer.type !== 'lan')
    throw hardwareFault(
      'DIRECT_TEST_UNAVAILABLE',
      `Direct ${printer.type} printing cannot be verified in a standard browser.`,
    );
  // The whole printer record is sent, as the caller holds it; the drawer test below sends just the
  // id.
  const test: SentTo<'POST /api/cashier-profile/printer-test'> = { store_id: state.storeId, printer };
  const request = { method: 'POST', body: JSON.stringify(test), timeoutMs: TEST_MS };
  return api('/api/cashier-profile/printer-test', request);
}

export async function pulseCashierHardwareDrawer(printer: PrinterDevice, button: HTMLButtonElement): Promise<void> {
  // Asked before anything starts, so a refusal leaves no log entry, no toast and no busy button.
  if (!confirm(trAbout(printer.name, 'Physically pulse the cash drawer connected through {x}?'))) return;
  await runPhysicalTest(printer.name, button, {
    busy: 'Pulsing…',
    run: () => pulse(printer),
    code: 'DRAWER_PULSE_ACCEPTED',
    message: 'Drawer pulse bytes were accepted. Confirm that the physical drawer opened.',
    recovery:
      'If the drawer did not move, verify the RJ11/RJ12 cable is connected to the printer drawer port and confirm the drawer pulse command supported by that model.',
    notice: 'Drawer pulse sent. Confirm the drawer opened.',
  });
}

/** Always through this printer, also where the register has a drawer controller of its own. */
async function pulse(printer: PrinterDevice): Promise<DrawerResult> {
  const device = bridgePrinterTarget(printer);
  const test: SentTo<'POST /api/cashier-profile/cash-drawer'> = {
    store_id: state.storeId,
    diagnostic: true,
    printer_id: printer.id,
  };
  // Both ways end in the same kind of result: the bridge returns it directly, the service wraps it
  // in `data`.
  const reply = device
    ? await printerBridge()!.openCashDrawer({ device, ...cashDrawerOptions(diagnosedProfile()) })
    : (
        await api<ReplyTo<'POST /api/cashier-profile/cash-drawer'>>('/api/cashier-profile/cash-drawer', {
          method: 'POST',
          body: JSON.stringify(test),
          timeoutMs: TEST_MS,
        })
      ).data;
  // Compared with `false` on purpose: a reply without `pulsed`, or no reply, passes as accepted.
  // With `{ pulsed: false, reason: '' }` the general text is thrown, and the reply travels along
  // as details.
  if (reply?.pulsed === false)
    throw hardwareFault('DRAWER_NOT_PULSED', reply.reason || tr('The drawer pulse was not sent.'), reply);
  return reply;
}
