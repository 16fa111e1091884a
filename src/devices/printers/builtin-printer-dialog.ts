/*
 * Looks for the printer built into the register and opens its settings when the app reports one. A
 * waiting dialog is shown first; the scan's answer then either replaces it with the form or writes
 * an empty or failed result into its status line. An existing built-in printer is edited, while a
 * new one gets a first plan saved with it.
 */
import type { FoundDevice } from '../../bridge/bridge-records';
import { html, raw } from '../../shared/page/html';
import type { PaperWidth, PrinterDevice } from '../../shared/records';
import { textField } from '../../shared/screen/fields';
import { closeModal, modal } from '../../shell/dialogs/dialogs';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { ticket } from '../../subsystems';
import { newPrinterId, printerDevices, replacePrinterDevice } from '../printer-records';
import { printerBridge } from '../printer-targets';
import { bindNewPrinterAssignment, newPrinterAssignment, newPrinterAssignmentFields } from './first-plan-fields';
import { type Rerender, shownDestination } from './printer-destination';
import { commonValues, openPrinterDialog, paperWidthField, setPrinterDialogStatus, statusLine } from './printer-dialog';

/**
 * Serves both ways: the scan's answer must carry exactly this id, and the saved record is given
 * it.
 */
const DEVICE_ID = 'sunmi:internal';

/** Asks the app for the printer that is built into this register, and sets it up. */
export async function openBuiltInPrinterDialog(rerender: Rerender, deviceId?: string): Promise<void> {
  if (!ticket.posSettingsEditable()) return;
  const { storeId } = state;
  modal({
    title: tr('SUNMI built-in printer'),
    body: statusLine('Checking for a built-in printer…', 'busy'),
    footer: html`<button type="button" class="button" id="printer-cancel">${tr('Close')}</button>`,
  });
  $('#printer-cancel')!.addEventListener('click', () => closeModal());
  const line = $('.modal-body .printer-status')!;
  // Closing the dialog takes its status line off the page, and the outlet may change during the
  // scan. In either case the answer is dropped, so no form springs up unasked.
  const isWanted = () => line.isConnected && state.storeId === storeId;
  try {
    const found = await findBuiltInPrinter();
    if (!isWanted()) return;
    if (found) setUp(found, rerender, deviceId);
    else setPrinterDialogStatus(line, 'No SUNMI built-in printer was reported on this POS.', 'empty');
  } catch (failure) {
    if (isWanted())
      setPrinterDialogStatus(line, 'Could not check for a built-in printer.', 'error', (failure as Error).message);
  }
}

/**
 * Undefined covers both no bridge and no matching device; a scan that fails still rejects, and the
 * caller reports it.
 */
export async function findBuiltInPrinter(): Promise<FoundDevice | undefined> {
  const { devices = [] } = (await printerBridge()?.scanDevices({ transports: ['builtin'] })) ?? {};
  return devices.find(({ transport, deviceId }) => transport === 'builtin' && deviceId === DEVICE_ID);
}

function setUp(found: FoundDevice, rerender: Rerender, deviceId: string | undefined): void {
  const destination = shownDestination();
  const devices = state.cashierProfile ? printerDevices(state.cashierProfile) : [];
  // Matches by id or by type, so a built-in printer already set up is edited even when no id was
  // passed, rather than a second one added.
  const known = devices.find(({ id, type }) => id === deviceId || type === 'builtin');
  // The reported width, or 80 if none came. It is shown in the note and preset for a new printer;
  // a known one keeps its saved width in the field.
  const width = String(found.paperWidthMm ?? 80) as PaperWidth;
  // A known record is taken whole, so settings this form doesn't ask for, such as the sound, are
  // kept on saving.
  const device: PrinterDevice = known ?? {
    id: newPrinterId(),
    name: found.name ?? '',
    type: 'builtin',
    device_id: DEVICE_ID,
    paper_width: width,
    sound_after_print: false,
  };
  openPrinterDialog({
    title: tr('SUNMI built-in printer'),
    subtitle: found.model || tr('SUNMI internal printer service'),
    narrow: true,
    body: html`<p class="note">${tr(found.message || 'Detected')} · ${width} mm. ${tr('Direct printing works without internet.')}</p>
      ${raw(textField({ name: 'name', label: tr('Printer name'), value: device.name, required: true, isName: true, more: html`maxlength="120"` }))}
      ${raw(paperWidthField(device.paper_width))}
      ${raw(!known && newPrinterAssignmentFields(destination))}`,
    save: 'Save printer',
    rerender,
    bind: bindNewPrinterAssignment,
    // Type and device id are written anew over the record, then the two values from the form. A
    // plan is made for a new printer only, so an edit leaves existing plans to themselves.
    prepare(form) {
      const { name, paper_width } = commonValues(form);
      const printer: PrinterDevice = { ...device, type: 'builtin', device_id: DEVICE_ID, name, paper_width };
      const addPlan = !known && newPrinterAssignment(form, printer, destination);
      return {
        update(printers) {
          // The printer goes in before its plan, which refers to it by id.
          replacePrinterDevice(printer, printers, known);
          if (addPlan) addPlan(printers);
        },
        success: 'Built-in printer saved. Use Test to check printed paper.',
      };
    },
  });
}
