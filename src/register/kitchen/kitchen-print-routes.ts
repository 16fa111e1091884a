import type { Order, PrintPlan } from '../../shared/records';
import { toast } from '../../shell/dialogs/notices';
import { noteOwner } from '../../shell/late-replies';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { devices, offline, print } from '../../subsystems';

/** One kitchen ticket: these lines of an order, on this print plan or on the register's own kitchen printer. */
export interface KitchenJob {
  line_ids?: number[];
  route_id?: string;
  printer_name?: string;
}

const PLAN_MS = 4500;
const BRIEF_OUTAGES = [502, 503, 504];
const NOT_CONFIGURED = 'Kitchen printing is not configured. The order is saved.';

/**
 * Opens the window in which a browser will print for the kitchen: later, outside the press, it may refuse to. Nothing
 * where printing needs no window.
 */
export function reserveKitchenPrintWindow(): Window | null {
  if (!printsForKitchen() || globalThis.NalvoPrint || globalThis.POSBridge?.isAvailable) return null;
  if (devices.kitchenPrinterRoutes(state.cashierProfile).some(({ type }) => type === 'lan')) return null;
  const reserved = window.open('', 'nalvo-kitchen-pending', 'popup,width=720,height=900');
  try {
    const text = tr('Preparing kitchen ticket…');
    const paragraph = reserved?.document.createElement('p');
    if (paragraph) paragraph.textContent = reserved!.document.title = text;
    if (paragraph) reserved!.document.body.append(paragraph);
  } catch {
    // An empty window serves as well.
  }
  return reserved;
}

/**
 * Prints lines of a placed order where the kitchen wants them, all of them by default, and answers the tickets. Nothing
 * while that isn't known: the outlet's profile or the order is still missing, or the cashier has left. Fails when the
 * service doesn't say where. The order's number is for the list of print tasks.
 */
export async function printKitchenRoutes(
  orderId: number,
  lineIds: readonly (number | string)[] = [],
  reserved: Window | null = null,
  orderNumber?: string,
): Promise<KitchenJob[] | null> {
  const worksFromDevice = state.offlineMode.active || offline.localFirstEnabled();
  const ownPrinter = devices.registerKitchenPrinter();
  if (printsForKitchen() && !ownPrinter && !worksFromDevice)
    return printServicePlan(orderId, lineIds, reserved, orderNumber);
  reserved?.close();
  if (!state.cashierProfile) return null;
  if (!printsForKitchen()) return [];
  return ownPrinter ? printOnRegister(orderId, lineIds, ownPrinter.name, orderNumber) : printOwnPlan(orderId, lineIds);
}

function printsForKitchen(): boolean {
  return !!state.cashierProfile?.print_rules?.auto_kitchen_ticket_after_approval;
}

/** An outlet without kitchen plans may have a kitchen printer at the register. */
function printOnRegister(
  orderId: number,
  lineIds: readonly (number | string)[],
  printer_name: string,
  orderNumber: string | undefined,
): KitchenJob[] {
  const line_ids = [...new Set(lineIds.map(Number))].filter(id => Number.isSafeInteger(id) && id !== 0);
  if (!line_ids.length) return [];
  print.openReceipt(orderId, 'kitchen', true, null, line_ids, {
    registerKitchen: true,
    printerName: printer_name,
    orderNumber,
  });
  return [{ line_ids, printer_name }];
}

/** Without the service, the register finds the plans of each line itself. */
function printOwnPlan(orderId: number, lineIds: readonly (number | string)[]): KitchenJob[] | null {
  const order = offline.offlineFindOrder(orderId);
  if (!order) return null;
  const plans = devices.kitchenPrinterRoutes(state.cashierProfile);
  const jobs = printByOwnPlans(order, lineIds);
  if (!jobs.length)
    notifyKitchenPrintSetup(
      plans.length ? 'No kitchen printer is assigned to these items. The order is saved.' : NOT_CONFIGURED,
    );
  return jobs;
}

/** Prints them on the plans that the register knows. */
export function printByOwnPlans(order: Order, lineIds: readonly (number | string)[]): KitchenJob[] {
  const plans = devices.kitchenPrinterRoutes(state.cashierProfile);
  const jobs = plans.flatMap(plan => ticketsOfPlan(plan, order, lineIds.map(Number)));
  if (jobs.length) printJobs(order.id, jobs, order.order_number);
  return jobs;
}

function ticketsOfPlan(plan: PrintPlan, { lines }: Order, asked: number[]): KitchenJob[] {
  const categories = (offline.offlineData() ?? state.posData)?.categories;
  const ids = lines
    .filter(line => !line.kitchen_hold && (!asked.length || asked.includes(Number(line.id))))
    .filter(line => print.kitchenPrinterMatches(plan, line, categories))
    .map(({ id }) => id);
  return print.ticketsOf(plan, ids, 'last').map(line_ids => ({ route_id: plan.id, line_ids }));
}

async function printServicePlan(
  orderId: number,
  lineIds: readonly (number | string)[],
  reserved: Window | null,
  orderNumber: string | undefined,
): Promise<KitchenJob[] | null> {
  // Whoever has gone on to the office still has guests who wait for their food.
  const isWanted = noteOwner();
  const lines = lineIds.length ? `&line_ids=${lineIds.join()}` : '';
  let jobs: KitchenJob[];
  try {
    jobs = await readPlan(`/api/orders/${orderId}/kitchen-print-plan?option_routes=1${lines}`, isWanted);
  } finally {
    reserved?.close();
  }
  if (!isWanted()) return null;
  if (jobs.length) printJobs(orderId, jobs, orderNumber);
  else if (!devices.kitchenPrinterRoutes(state.cashierProfile).length) notifyKitchenPrintSetup(NOT_CONFIGURED);
  return jobs;
}

async function readPlan(address: string, isWanted: () => boolean): Promise<KitchenJob[]> {
  const read = () =>
    api<{ data?: { jobs?: KitchenJob[] } }>(address, { backgroundRead: true, cache: 'no-store', timeoutMs: PLAN_MS });
  const reply = await read().catch(failure => {
    if (!isWanted()) return null;
    if (failure instanceof TypeError || BRIEF_OUTAGES.includes((failure as { status?: number }).status!)) return read();
    throw failure;
  });
  return reply?.data?.jobs ?? [];
}

function printJobs(orderId: number, jobs: readonly KitchenJob[], orderNumber?: string): void {
  notified = '';
  for (const { line_ids = [], route_id: routeId } of jobs)
    print.openReceipt(orderId, 'kitchen', true, null, line_ids, { routeId, orderNumber });
}

/** The outlet and the message that were shown last. */
let notified = '';

/** Says once that the kitchen's printers want setting up; again only after they have printed. */
function notifyKitchenPrintSetup(message: string): void {
  const notice = `${state.storeId}:${message}`;
  if (notice === notified) return;
  notified = notice;
  toast(tr(message), 'notice');
}
