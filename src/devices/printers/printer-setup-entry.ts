/*
 * Routes the setup of a printer to the dialog of its connection type, and offers those types as
 * buttons when a first printer is added. The choice dialog notes the destination in the shared
 * state, then takes the same route as a direct setup. Failures come back through one `onError`
 * callback, into the dialog while it is on the page and as a toast otherwise.
 */
import { html, raw } from '../../shared/page/html';
import type { PrinterType } from '../../shared/records';
import { closeModal, modal } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $, $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { registerPrinterDescription, registerPrinterSetup } from '../printer-bindings';
import { printerBridge } from '../printer-targets';
import { pairCashierPrinter } from './bluetooth-printer-dialogs';
import { openBuiltInPrinterDialog } from './builtin-printer-dialog';
import { type DetectedPrinter, openLanPrinterDialog } from './lan-printer-dialog';
import type { PrinterDestination, Rerender } from './printer-destination';
import { setPrinterDialogStatus, statusLine } from './printer-dialog';
import { openUsbPrinterDialog } from './usb-printer-dialog';

export interface SetupOptions {
  /** Hears of what fails before a dialog is there. */
  onError?: (message: string) => void;
  /** Saves the printer on this register alone; decided by the register and its person when it isn't given. */
  registerOnly?: boolean;
  /**
   * Names a saved printer to set up again. The built-in dialog isn't handed it.
   */
  deviceId?: string;
  detected?: DetectedPrinter;
}

/** Opens what sets up a printer of a kind. */
export async function openPrinterDeviceSetup(
  type: PrinterType,
  rerender: Rerender,
  {
    onError = message => toast(message, 'error'),
    registerOnly = registerPrinterSetup(),
    deviceId,
    detected,
  }: SetupOptions = {},
): Promise<void> {
  // USB and LAN return as soon as their dialogs are open; built-in and Bluetooth are awaited, so a
  // caller's `catch` hears their later failures too. The last branch takes whatever type isn't
  // named before it.
  if (type === 'usb') openUsbPrinterDialog(rerender, { deviceId, registerOnly, autoDetect: true });
  else if (type === 'lan') openLanPrinterDialog(rerender, { deviceId, registerOnly, detected });
  else if (type === 'builtin') await openBuiltInPrinterDialog(rerender);
  else await pairCashierPrinter(rerender, onError, { deviceId, registerOnly });
}

/**
 * The order here is the order of the buttons. Built-in isn't listed because it depends on the
 * bridge when the dialog opens.
 */
const KINDS: readonly [type: PrinterType, label: string][] = [
  ['lan', 'Wi-Fi / LAN'],
  ['usb', 'USB'],
  ['bluetooth', 'Bluetooth'],
];

/** Asks how the first printer is connected. */
export function openFirstPrinterDialog(
  destination: PrinterDestination,
  rerender: Rerender,
  { registerOnly = false } = {},
): void {
  // The built-in dialog takes no `registerOnly`, so its button is left out where the printer must
  // stay on this register.
  const builtIn = !registerOnly && !!printerBridge();
  const kinds = [...KINDS, ...(builtIn ? ([['builtin', 'SUNMI built-in']] as const) : [])];
  const status = registerOnly
    ? registerPrinterDescription()
    : 'No printer is saved for this outlet yet. Choose how the printer connects.';
  modal({
    title: tr('Add printer'),
    body: html`${raw(statusLine(status))}
      <div class="printer-kinds">${raw(kinds.map(([type, label]) => html`<button type="button" class="button" data-printer-kind="${type}">${tr(label)}</button>`))}</div>`,
    footer: html`<button type="button" class="button" id="printer-cancel">${tr('Cancel')}</button>`,
  });
  $('#printer-cancel')!.addEventListener('click', () => closeModal());
  const line = $('.modal-body .printer-status')!;
  const buttons = $$<HTMLButtonElement>('[data-printer-kind]');
  const setOff = (off: boolean) => {
    for (const button of buttons) button.disabled = off;
  };
  // Setup may have replaced this dialog by the time it fails. The line is then off the page and a
  // message in it would go unseen, hence the toast.
  const onError = (message: string) => {
    if (line.isConnected) setPrinterDialogStatus(line, 'Printer setup did not finish.', 'error', message);
    else toast(message, 'error');
  };
  for (const button of buttons)
    button.addEventListener('click', async () => {
      // The new printer's first plan is made there.
      state.cashierPrinterDestination = destination;
      setOff(true);
      setPrinterDialogStatus(line, 'Opening printer setup…', 'busy');
      const type = button.dataset['printerKind'] as PrinterType;
      // `registerOnly` is passed even when false, so the default that asks the register doesn't
      // apply here. Because of the `catch`, the buttons come back after a failure too.
      await openPrinterDeviceSetup(type, rerender, { registerOnly, onError }).catch((failure: Error) =>
        onError(failure.message),
      );
      setOff(false);
    });
}
