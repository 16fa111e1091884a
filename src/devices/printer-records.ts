import type { CashierProfile, OutletPrinters, PrinterDevice, PrintPlan } from '../shared/records';
import { newUuid } from '../shared/uuid';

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

/** Adds a printer, or changes it wherever it stands: each plan has its printer's fields in it. For `updatePrinters`. */
export function replacePrinterDevice(device: PrinterDevice, printers: OutletPrinters): void {
  printers.devices = withRow(printers.devices ?? [], device);
  const renewed = (plan: PrintPlan): PrintPlan =>
    plan.printer_id === device.id ? { ...plan, ...device, id: plan.id, printer_id: device.id } : plan;
  for (const list of PLAN_LISTS) printers[list] = (printers[list] ?? []).map(renewed);
}

/** The list with a row in the place of the one with its id, or at the end. */
export function withRow<Row extends { id: string }>(rows: readonly Row[], row: Row): Row[] {
  return rows.some(({ id }) => id === row.id) ? rows.map(other => (other.id === row.id ? row : other)) : [...rows, row];
}
