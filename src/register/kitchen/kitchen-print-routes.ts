import type { Order, OrderLine, PrintPlan } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { sameId } from '../../shared/row-by-id';
import { namedToast } from '../../shell/dialogs/notices';
import { noteOwner } from '../../shell/late-replies';
import { api } from '../../shell/request/request';
import { lookUpBill } from '../../shell/request/send-change';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { devices, offline, orders, print } from '../../subsystems';
import { isLeaving } from './due-prints';

/** One kitchen ticket: these lines of an order, on this print plan or on the register's own kitchen printer. */
export interface KitchenJob {
  line_ids?: number[];
  route_id?: string;
  printer_name?: string;
}

const PLAN_MS = 4500;
const BRIEF_OUTAGES = [502, 503, 504];
const UNASSIGNED = 'No kitchen printer is assigned to these items. The order is saved.';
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
 * while that isn't known: the outlet's profile or the order is still missing, or the cashier or the page has left. Fails
 * when the service doesn't say where. The order's number is for the list of print tasks.
 */
export async function printKitchenRoutes(
  orderId: number,
  lineIds: readonly (number | string)[] = [],
  reserved: Window | null = null,
  orderNumber?: string,
  serviceChooses = false,
): Promise<KitchenJob[] | null> {
  const worksFromDevice = state.offlineMode.active || offline.localFirstEnabled();
  const ownPrinter = devices.registerKitchenPrinter();
  if (printsForKitchen() && !ownPrinter && !worksFromDevice)
    return printServicePlan(orderId, serviceChooses ? [] : lineIds, reserved, orderNumber);
  reserved?.close();
  if (!state.cashierProfile) return null;
  if (!printsForKitchen()) return [];
  const order = worksFromDevice ? await orderToPrint(orderId, lineIds) : undefined;
  if (isLeaving()) return null;
  if (ownPrinter) return printOnRegister(orderId, lineIds, ownPrinter.name, orderNumber, order);
  return order ? printOwnPlan(order, lineIds) : null;
}

/** Lines of an order under the ids by which this register prints them; `known` is the order where the caller has it. */
export async function linesHere(
  orderId: number,
  lineIds: readonly number[],
  known?: Order,
): Promise<{ orderId: number; lineIds: readonly number[]; orderSnapshot?: Order | undefined }> {
  const worksFromDevice = state.offlineMode.active || offline.localFirstEnabled();
  const order = worksFromDevice ? (known ?? (await orderToPrint(orderId, lineIds))) : known;
  const ids = order ? linesOf(order, lineIds).map(({ id }) => id) : [];
  return ids.length ? { orderId: order!.id, lineIds: ids, orderSnapshot: order } : { orderId, lineIds };
}

/** What the service made of a guest's order, the register's own database may not have yet. */
async function orderToPrint(orderId: number, lineIds: readonly (number | string)[]): Promise<Order | undefined> {
  const isIt = ({ id, server_id }: Order) => sameId(id, orderId) || sameId(server_id, orderId);
  const id = offline.offlineData()?.orders.find(isIt)?.id;
  const known = id === undefined ? undefined : offline.offlineFindOrder(id);
  const isWhole = known && linesOf(known, lineIds).length >= lineIds.length;
  if (isWhole || orderId < 1 || state.offlineMode.active) return known;
  // The device sets it aside while something of its own waits there.
  return (await orders.refreshLocalPushedOrder({ order_id: orderId })) ?? (await lookUpBill(orderId)) ?? known;
}

/** Under the ids of the register or of the service. */
function linesOf({ lines }: Order, ids: readonly (number | string)[]): OrderLine[] {
  const asked = ids.map(Number);
  return lines.filter(({ id, server_id }) => asked.includes(Number(id)) || asked.includes(Number(server_id)));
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
  order: Order | undefined,
): KitchenJob[] {
  const ids = order ? linesOf(order, lineIds).map(({ id }) => id) : lineIds.map(Number);
  const line_ids = [...new Set(ids)].filter(id => Number.isSafeInteger(id) && id !== 0);
  if (!line_ids.length) return [];
  print.openReceipt(order?.id ?? orderId, 'kitchen', true, null, line_ids, {
    orderSnapshot: order,
    registerKitchen: true,
    printerName: printer_name,
    orderNumber,
  });
  return [{ line_ids, printer_name }];
}

/** Without the service, the register finds the plans of each line itself. */
function printOwnPlan(order: Order, lineIds: readonly (number | string)[]): KitchenJob[] {
  const jobs = printByOwnPlans(order, lineIds);
  tellOfUnprinted(lineIds.length ? linesOf(order, lineIds) : order.lines, jobs);
  return jobs;
}

/** Prints them on the plans that the register knows. */
export function printByOwnPlans(order: Order, lineIds: readonly (number | string)[]): KitchenJob[] {
  const lines = lineIds.length ? linesOf(order, lineIds) : order.lines;
  const jobs = devices.kitchenPrinterRoutes(state.cashierProfile).flatMap(plan => ticketsOfPlan(plan, lines));
  if (jobs.length) printJobs(order.id, jobs, order.order_number, order);
  return jobs;
}

function ticketsOfPlan(plan: PrintPlan, lines: readonly OrderLine[]): KitchenJob[] {
  const categories = (offline.offlineData() ?? state.posData)?.categories;
  const ids = lines
    .filter(line => !line.kitchen_hold && print.kitchenPrinterMatches(plan, line, categories))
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
  if (!isWanted() || isLeaving()) return null;
  if (jobs.length) printJobs(orderId, jobs, orderNumber);
  if (!devices.kitchenPrinterRoutes(state.cashierProfile).length) tellOfUnprinted([], jobs);
  else if (!jobs.length || lineIds.some(id => !isOnTicket(Number(id), jobs))) {
    // Only the bill has their names.
    void lookUpBill(orderId).then(bill => {
      if (bill && isWanted()) tellOfUnprinted(lineIds.length ? linesOf(bill, lineIds) : bill.lines, jobs);
    });
  }
  return jobs;
}

/** A ticket without a list has the whole order. */
function isOnTicket(line: number, jobs: readonly KitchenJob[]): boolean {
  return jobs.some(({ line_ids }) => !line_ids || line_ids.includes(line));
}

/** Nobody in the kitchen hears of a dish without a printer. Held ones aren't for it yet. */
function tellOfUnprinted(lines: readonly OrderLine[], jobs: readonly KitchenJob[]): void {
  const isUnprinted = lines.some(line => !line.kitchen_hold && !isOnTicket(line.id, jobs));
  if (!jobs.length && !devices.kitchenPrinterRoutes(state.cashierProfile).length)
    notifyKitchenPrintSetup(tr(NOT_CONFIGURED));
  else if (isUnprinted) notifyKitchenPrintSetup(tr(UNASSIGNED));
}

async function readPlan(address: string, isWanted: () => boolean): Promise<KitchenJob[]> {
  const read = () =>
    api<Partial<ReplyTo<'GET /api/orders/{id}/kitchen-print-plan'>>>(address, {
      backgroundRead: true,
      cache: 'no-store',
      timeoutMs: PLAN_MS,
    });
  const reply = await read().catch(failure => {
    if (!isWanted()) return null;
    if (failure instanceof TypeError || BRIEF_OUTAGES.includes((failure as { status?: number }).status!)) return read();
    throw failure;
  });
  return reply?.data?.jobs ?? [];
}

function printJobs(
  orderId: number,
  jobs: readonly KitchenJob[],
  orderNumber?: string,
  orderSnapshot?: Order | undefined,
): void {
  notified = '';
  for (const { line_ids = [], route_id: routeId } of jobs)
    print.openReceipt(orderId, 'kitchen', true, null, line_ids, { routeId, orderNumber, orderSnapshot });
}

/** The outlet and the message that were shown last. */
let notified = '';

/** Says once that the kitchen's printers want setting up; again only after they have printed. */
function notifyKitchenPrintSetup(message: string): void {
  const { print_rules, printers } = state.cashierProfile ?? {};
  // Some kitchens work by stickers alone.
  if (print_rules?.auto_item_label_after_place && printers?.label?.length) return;
  const notice = `${state.storeId}:${message}`;
  if (notice === notified) return;
  notified = notice;
  namedToast(message, 'notice');
}
