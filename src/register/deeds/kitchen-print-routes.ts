import type { PrintJob, ReceiptOptions } from '../../print';
import { goesBy } from '../../shared/bills';
import type { Order, OrderLine, PrintPlan } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { namedToast } from '../../shell/dialogs/notices';
import { noteOwner } from '../../shell/late-replies';
import { api } from '../../shell/request/request';
import { lookUpBill } from '../../shell/request/send-change';
import { page, state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { devices, offline, orders, print } from '../../subsystems';

/** What has to be known of a paper to find its printers. */
export type SoughtPaper = Pick<PrintJob, 'orderId' | 'orderNumber' | 'lineIds' | 'userId' | 'storeId' | 'type'>;

/** One that can be printed: lines of an order, all of them by default, and where. */
export interface Paper {
  orderId: number;
  lineIds: readonly number[];
  options: ReceiptOptions;
}

/** One ticket of a kitchen plan. */
interface KitchenJob {
  line_ids?: number[];
  route_id?: string;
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
 * Finds the kitchen's tickets for lines of a placed order, all of them by default. Nothing while the order is missing. Fails
 * when the service doesn't say where.
 */
export async function findTickets({ orderId, lineIds }: SoughtPaper): Promise<Paper[] | undefined> {
  if (!printsForKitchen()) return [];
  const ownPrinter = devices.registerKitchenPrinter();
  if (!ownPrinter && !worksFromDevice()) return ticketsOfService(orderId, lineIds);
  const order = worksFromDevice() ? await orderToPrint(orderId, lineIds) : undefined;
  if (ownPrinter) return ticketsOnRegister(orderId, lineIds, ownPrinter.name, order);
  if (!order) return undefined;
  const papers = ticketsByOwnPlans(order, lineIds);
  tellOfUnprinted(lineIds.length ? linesOf(order, lineIds) : order.lines, papers);
  return papers;
}

/** The stickers of lines, under the ids by which this register prints them; `known` is the order where the caller has it. */
export async function findStickers({ orderId, lineIds }: SoughtPaper, known?: Order): Promise<Paper[]> {
  if (!state.cashierProfile?.print_rules?.auto_item_label_after_place) return [];
  const order = known ?? (worksFromDevice() ? await orderToPrint(orderId, lineIds) : undefined);
  const ids = order ? linesOf(order, lineIds).map(({ id }) => id) : [];
  if (!ids.length) return [{ orderId, lineIds, options: {} }];
  return [{ orderId: order!.id, lineIds: ids, options: { orderSnapshot: order } }];
}

function worksFromDevice(): boolean {
  return state.offlineMode.active || offline.localFirstEnabled();
}

/** What the service made of a guest's order, the register's own database may not have yet. */
async function orderToPrint(orderId: number, lineIds: readonly (number | string)[]): Promise<Order | undefined> {
  const id = offline.offlineData()?.orders.find(order => goesBy(order, orderId))?.id;
  const known = id === undefined ? undefined : offline.offlineFindOrder(id);
  const isWhole = known && linesOf(known, lineIds).length >= lineIds.length;
  if (isWhole || orderId < 1 || state.offlineMode.active) return known;
  // The device holds it back while something of its own waits there.
  return (await orders.refreshLocalPushedOrder({ order_id: orderId })) ?? (await lookUpBill(orderId)) ?? known;
}

/** Under the ids of the register or of the service. */
function linesOf({ lines }: Order, ids: readonly (number | string)[]): OrderLine[] {
  return lines.filter(line => ids.some(id => goesBy(line, id)));
}

export function printsForKitchen(): boolean {
  return !!state.cashierProfile?.print_rules?.auto_kitchen_ticket_after_approval;
}

/** An outlet without kitchen plans may have a kitchen printer at the register. */
function ticketsOnRegister(
  orderId: number,
  asked: readonly number[],
  printerName: string,
  orderSnapshot: Order | undefined,
): Paper[] {
  const ids = orderSnapshot ? linesOf(orderSnapshot, asked).map(({ id }) => id) : asked;
  const lineIds = [...new Set(ids)].filter(id => Number.isSafeInteger(id) && id !== 0);
  if (!lineIds.length) return [];
  return [
    { orderId: orderSnapshot?.id ?? orderId, lineIds, options: { orderSnapshot, registerKitchen: true, printerName } },
  ];
}

/** Without the service, the register finds the plans of each line itself. */
export function ticketsByOwnPlans(order: Order, lineIds: readonly number[]): Paper[] {
  const lines = lineIds.length ? linesOf(order, lineIds) : order.lines;
  const jobs = devices.kitchenPrinterRoutes(state.cashierProfile).flatMap(plan => jobsOfPlan(plan, lines));
  return papersOf(jobs, order.id, order);
}

function jobsOfPlan(plan: PrintPlan, lines: readonly OrderLine[]): KitchenJob[] {
  const categories = (offline.offlineData() ?? state.posData)?.categories;
  const ids = lines
    .filter(line => !line.kitchen_hold && print.kitchenPrinterMatches(plan, line, categories))
    .map(({ id }) => id);
  return print.ticketsOf(plan, ids, 'last').map(line_ids => ({ route_id: plan.id, line_ids }));
}

async function ticketsOfService(orderId: number, lineIds: readonly number[]): Promise<Paper[]> {
  const sameOwner = noteOwner();
  const lines = lineIds.length ? `&line_ids=${lineIds.join()}` : '';
  const jobs = await readPlan(`/api/orders/${orderId}/kitchen-print-plan?option_routes=1${lines}`);
  if (!sameOwner()) return [];
  const papers = papersOf(jobs, orderId);
  if (!devices.kitchenPrinterRoutes(state.cashierProfile).length) tellOfUnprinted([], papers);
  else if (!papers.length || lineIds.some(id => !isOnTicket(id, papers))) {
    // Only the bill has their names.
    void lookUpBill(orderId).then(bill => {
      if (bill && sameOwner()) tellOfUnprinted(lineIds.length ? linesOf(bill, lineIds) : bill.lines, papers);
    });
  }
  return papers;
}

/** Without a list, a ticket has the whole order. */
function papersOf(jobs: readonly KitchenJob[], orderId: number, orderSnapshot?: Order): Paper[] {
  if (jobs.length) toldOfSetup = null;
  return jobs.map(({ route_id: routeId, line_ids: lineIds = [] }) => ({
    orderId,
    lineIds,
    options: { routeId, orderSnapshot },
  }));
}

function isOnTicket(line: number, papers: readonly Paper[]): boolean {
  return papers.some(({ lineIds }) => !lineIds.length || lineIds.includes(line));
}

/**
 * Nobody in the kitchen hears of a dish without a printer: each is named once to everybody who signs in. Held ones aren't for
 * it yet. That it has no printers at all is said again only after it has printed.
 */
function tellOfUnprinted(lines: readonly OrderLine[], papers: readonly Paper[]): void {
  const { print_rules, printers } = state.cashierProfile ?? {};
  // Some kitchens work by stickers alone.
  if (print_rules?.auto_item_label_after_place && printers?.label?.length) return;
  if (!papers.length && !devices.kitchenPrinterRoutes(state.cashierProfile).length) {
    if (toldOfSetup !== state.storeId) namedToast(tr(NOT_CONFIGURED), 'notice');
    toldOfSetup = state.storeId;
    return;
  }
  const unprinted = lines.filter(line => !line.kitchen_hold && !isOnTicket(line.id, papers));
  const names = new Set(unprinted.map(({ item_name }) => item_name));
  const news = [...names].filter(name => !page.unprintedDishes.has(`${state.storeId}:${name}`));
  for (const name of news) page.unprintedDishes.add(`${state.storeId}:${name}`);
  if (news.length) namedToast(`${news.join(', ')} · ${tr(UNASSIGNED)}`, 'notice');
}

async function readPlan(address: string): Promise<KitchenJob[]> {
  const sameOwner = noteOwner();
  const read = () =>
    api<Partial<ReplyTo<'GET /api/orders/{id}/kitchen-print-plan'>>>(address, {
      backgroundRead: true,
      cache: 'no-store',
      timeoutMs: PLAN_MS,
    });
  const reply = await read().catch(failure => {
    const isBrief = failure instanceof TypeError || BRIEF_OUTAGES.includes((failure as { status?: number }).status!);
    if (isBrief && sameOwner()) return read();
    throw failure;
  });
  return reply.data?.jobs ?? [];
}

/** The outlet that was told that its kitchen has no printers. */
let toldOfSetup: number | null = null;
