import { html, type Markup, raw } from '../../shared/page/html';
import type { OutletPrinters, PrinterDevice, PrintPlan } from '../../shared/records';
import { fieldIn } from '../../shared/screen/fields';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { newPrinterId, withRow } from '../printer-records';
import { JOB_NAMES } from './first-plan-fields';
import { type PrinterDestination, shownDestination } from './printer-destination';

const CHOICES: readonly [destination: PrinterDestination, title: string, text: string][] = [
  ['lobby', 'Cashier / lobby', 'Customer bills, paid receipts, and order summaries.'],
  ['kitchen', 'Kitchen', 'Kitchen tickets. Routing by item or category can be adjusted after saving.'],
  ['label', 'Labels', 'Item labels when label printing is enabled.'],
];

/** What a USB printer is for: receipts, tickets and labels, in any mixture. */
export function usbPrinterDestinationFields(deviceId?: string): Markup {
  const rows = CHOICES.map(([destination, title, text]) => {
    const plan = state.cashierProfile?.printers[destination]?.find(row => row.printer_id === deviceId);
    const isOn = deviceId ? !!plan : destination === shownDestination();
    const job = plan?.plan_name || tr(JOB_NAMES[destination]);
    return html`<div>
      <label class="choice with-box"><input type="checkbox" name="assign_${destination}"${isOn && ' checked'}><span>${tr(title)}</span></label>
      <span class="field"><input name="plan_name_${destination}" maxlength="120" value="${job}" placeholder="${tr('Free-text job name')}" aria-label="${tr('Job name')}"></span>
      <small>${tr(text)}</small>
    </div>`;
  });
  return html`<section class="destinations">
    <h3>${tr('Use this USB printer for')}</h3>
    <p class="quiet">${tr('Select one or more destinations. The same physical USB printer can print both cashier receipts and kitchen tickets.')}</p>
    ${raw(rows)}
    <p class="quiet">${tr('When editing, turning off a destination removes this printer’s assignments for that destination.')}</p>
  </section>`;
}

/** The job's name for a destination, or null where it ends; those that aren't named stay as they are. */
export type UsbAssignments = Partial<Record<PrinterDestination, string | null>>;

/**
 * Read before the save, which puts the fields out of use. Nothing when the printer is for nothing. What was left alone for a
 * known printer may have been changed elsewhere since.
 */
export function usbAssignments(
  form: HTMLFormElement,
  { name }: PrinterDevice,
  isNew: boolean,
): UsbAssignments | undefined {
  const rows = CHOICES.map(([destination, title]) => {
    const box = fieldIn(form, `assign_${destination}`);
    const job = fieldIn(form, `plan_name_${destination}`);
    const isTouched = isNew || box.checked !== box.defaultChecked || job.value !== job.defaultValue;
    return { destination, isTouched, isOn: box.checked, job: job.value.trim() || `${name} · ${tr(title)}` };
  });
  if (!rows.some(({ isOn }) => isOn)) return undefined;
  const touched = rows.filter(({ isTouched }) => isTouched);
  return Object.fromEntries(touched.map(({ destination, isOn, job }) => [destination, isOn ? job : null]));
}

/** Brings the printer's plans in line with its destinations. */
export function syncUsbPrinterAssignments(
  assignments: UsbAssignments,
  device: PrinterDevice,
  printers: OutletPrinters,
): void {
  for (const [destination] of CHOICES) {
    const plans = printers[destination] ?? [];
    const job = assignments[destination];
    if (job !== undefined) printers[destination] = job === null ? plans.filter(isOther) : withPlan(plans, job);
  }

  function isOther({ printer_id }: PrintPlan): boolean {
    return printer_id !== device.id;
  }

  function withPlan(plans: PrintPlan[], plan_name: string): PrintPlan[] {
    // Of several plans, the form shows the first one's name; the others keep theirs.
    const named = plans.find(plan => !isOther(plan));
    const { id, ...kept } = named ?? { ...NEW_PLAN, id: newPrinterId() };
    return withRow(plans, { ...kept, ...device, id, printer_id: device.id, plan_name });
  }
}

const NEW_PLAN = {
  copies: 1,
  print_separately: false,
  print_total_order: false,
  item_ids: [],
  category_ids: [],
  variant_ids: [],
};
