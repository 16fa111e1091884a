/*
 * Builds the cards of the printers that this register may use, with their place, their uses and
 * their test buttons. The cards hold no listeners: they carry the printer's id and the name of the
 * test as data attributes, which the click handler of the page reads. The status cell carries the
 * id too, so that a check can write its outcome there later. Drawing the cards again puts them
 * back to "Not tested".
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { CashierProfile, PrinterDevice } from '../../shared/records';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { titleCase } from '../../shell/texts/name-text';
import {
  cashierPrinterBindings,
  registerKitchenPrinter,
  registerReceiptPrinter,
  registerReceiptPrinters,
} from '../printer-bindings';
import { PLAN_LISTS, printerDevices } from '../printer-records';

const MARKS: Partial<Record<PrinterDevice['type'], string>> = { lan: 'LAN', usb: 'USB', bluetooth: 'BT' };

/** All that this register may print on: the outlet's printers, and those saved on it alone. */
export function configuredPrinters(profile: CashierProfile): PrinterDevice[] {
  // The outlet's printers come first, so a search by id finds them before a printer of the
  // register with the same id.
  return [...printerDevices(profile), ...(registerReceiptPrinters().devices ?? [])];
}

/** The printers, each with its tests. */
export function cashierHardwarePrinterCards(profile: CashierProfile): Markup {
  const cards = configuredPrinters(profile).map(printer => printerCard(printer, profile));
  if (cards.length) return html`<ul class="device-list">${raw(cards)}</ul>`;
  return html`<div class="empty"><strong>${tr('No printer devices configured')}</strong><p class="quiet">${tr('Add printers in the Printer menu, then return here to test them.')}</p></div>`;
}

function printerCard(printer: PrinterDevice, profile: CashierProfile): Markup {
  const { id, name, type, paper_width = '58' } = printer;
  // A USB printer without a given paper width ends in "58 mm".
  const line = [titleCase(type), placeOf(printer), `${paper_width} mm`].join(' · ');
  const assigned = cashierHardwareAssignments(profile, id).map(titleCase).join(', ');
  const button = (action: string, label: string) =>
    html`<button type="button" class="button" data-hardware-test="${action}">${tr(label)}</button>`;
  return html`<li data-hardware-printer="${id}">
    <span class="device-mark" data-no-translate>${MARKS[type] ?? 'OS'}</span>
    <div class="device-text"><strong data-no-translate>${name}</strong>
      <small data-no-translate>${line}</small>
      <small>${tr(assigned ? `Assigned: ${assigned}` : 'Not assigned to an output')}</small></div>
    <span class="hardware-status" data-hardware-status="${id}" role="status">${tr('Not tested')}</span>
    <div class="device-actions">${raw([button('check', 'Check connection'), button('print', 'Print test'), button('drawer', 'Pulse drawer')])}</div>
  </li>`;
}

/** Where it is found from this register. */
function placeOf({ id, type, host, port, device_id }: PrinterDevice): string {
  // A port that is missing or 0 is shown as 9100, the same port that the check from the browser
  // then uses.
  if (type === 'lan') return `${host || tr('No address')}:${port || 9100}`;
  // The name from this register's pairing for the current outlet goes before the device id on the
  // printer's record.
  const binding = cashierPrinterBindings(state.storeId)[id] as { name?: string } | undefined;
  return binding?.name || device_id || tr('Not paired on this POS');
}

/** What a printer is used for. */
function cashierHardwareAssignments(profile: CashierProfile, id: string): string[] {
  // A register has no label printer of its own here, so labels count only by the outlet's plans.
  const own = { lobby: registerReceiptPrinter(), kitchen: registerKitchenPrinter(profile), label: undefined };
  // One printer can have several uses: chosen as this register's kitchen printer and listed in the
  // outlet's lobby plans, it gets both.
  return PLAN_LISTS.filter(
    list => own[list]?.id === id || profile.printers[list]?.some(plan => (plan.printer_id || plan.id) === id),
  );
}
