import { carryChange } from '../shared/carry-change';
import type { CashierProfile, OutletPrinters, PrinterDevice, PrintPlan } from '../shared/records';
import { newUuid } from '../shared/uuid';
import { tr } from '../shell/texts/language';

/** The outlet's printers. A missing list is made in the profile, so that what is added to it gets saved. */
export function printerDevices({ printers }: Pick<CashierProfile, 'printers'>): PrinterDevice[] {
  printers.devices ??= [];
  return printers.devices;
}

/** Those that are more than the system's print dialog. */
export function physicalPrinterDevices(profile: CashierProfile): PrinterDevice[] {
  return printerDevices(profile).filter(({ type }) => type !== 'system');
}

/** The outlet's kitchen print plans, the service's own among them. */
export function kitchenPrinterRoutes(profile: CashierProfile | null | undefined): PrintPlan[] {
  const { kitchen = [], kitchen_option_routes = [] } = profile?.printers ?? {};
  return [...kitchen, ...kitchen_option_routes];
}

/** For a new printer or print plan. */
export function newPrinterId(): string {
  return newUuid();
}

export const PLAN_LISTS = ['lobby', 'kitchen', 'label'] as const;

/**
 * Adds a printer, or changes it wherever it stands: each plan has its printer's fields in it. For `updatePrinters`. `opened` is
 * the record that its dialog began with: what others have changed of it since then stays, and it fails when they have removed
 * it. Answers the printer as it is now.
 */
export function replacePrinterDevice(
  changed: PrinterDevice,
  printers: OutletPrinters,
  opened?: PrinterDevice,
): PrinterDevice {
  const newest = printers.devices?.find(({ id }) => id === changed.id);
  if (opened && !newest)
    throw Object.assign(new Error(tr('This printer has been removed. Nothing was saved.')), { status: 404 });
  const device = newest ? carryChange(opened ?? ({} as PrinterDevice), changed, newest) : changed;
  printers.devices = withRow(printers.devices ?? [], device);
  const renewed = (plan: PrintPlan): PrintPlan =>
    plan.printer_id === device.id ? { ...plan, ...device, id: plan.id, printer_id: device.id } : plan;
  for (const list of PLAN_LISTS) printers[list] = (printers[list] ?? []).map(renewed);
  return device;
}

/** For `updatePrinters`: fails when another register has removed the plan, and has the list drawn anew. */
export function requireKitchenPlan(printers: OutletPrinters, planId: string, rerender: Redraw): PrintPlan {
  return requirePlan(printers, 'kitchen', planId, rerender);
}

type Redraw = (force: boolean) => unknown;

/** The same for a plan of any kind. */
export function requirePlan(
  printers: OutletPrinters,
  list: (typeof PLAN_LISTS)[number],
  planId: string,
  rerender: Redraw,
): PrintPlan {
  const plan = printers[list]?.find(({ id }) => id === planId);
  if (plan) return plan;
  void rerender(true);
  const text =
    list === 'kitchen'
      ? 'This kitchen plan has been removed. Nothing was saved.'
      : 'This printer assignment has been removed. Nothing was saved.';
  throw Object.assign(new Error(tr(text)), { status: 404 });
}

/** The list with a row in the place of the one with its id, or at the end. */
export function withRow<Row extends { id: string }>(rows: readonly Row[], row: Row): Row[] {
  return rows.some(({ id }) => id === row.id) ? rows.map(other => (other.id === row.id ? row : other)) : [...rows, row];
}
