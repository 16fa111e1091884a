import type { CashierProfile, KitchenPrint, KitchenRevision, Order } from '../../shared/records';
import { isRefusal } from '../../shared/requests/refusal';
import type { ReplyTo } from '../../shared/requests/service';
import type { KitchenRevisionJob, KitchenRevisionPlan } from '../../shared/requests/service/printing';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { devices, offline, print } from '../../subsystems';
import { printInWindows, tellTicketMissing } from './kitchen-change-windows';

/** Tells the kitchen what changed on a bill. `popup` was opened for it ahead of the change. Says itself what goes wrong. */
export async function printKitchenRevision(order: Order, popup: Window | null): Promise<void> {
  const revision = order.kitchen_revision;
  if (!revision?.changes?.length) {
    popup?.close();
    return;
  }
  const ownPrinter = devices.registerKitchenPrinter();
  try {
    if (ownPrinter) {
      popup?.close();
      printOnRegister(order, revision, ownPrinter.name);
    } else if (state.offlineMode.active || order.offline_pending || order.id < 1) {
      popup?.close();
      printFromDevice(order, revision);
    } else if (globalThis.POSBridge?.isAvailable && globalThis.NalvoPrint) {
      popup?.close();
      const plan = await readPlan(order, revision).catch(failure => {
        if (isRefusal(failure)) throw failure;
      });
      if (plan) for (const job of plan.jobs) printJob(order, job);
      // The tickets wait for the line; nobody has to tell the kitchen.
      else printFromDevice(order, revision);
    } else await printInWindows(order, documentType(revision), () => readPlan(order, revision), popup);
  } catch (failure) {
    popup?.close();
    tellTicketMissing(failure);
  }
}

/**
 * Who prints a change whose answer got lost. To a browser, the service would have said that it does so by itself where all of
 * the kitchen's printers are on the network: a second ticket there has the dishes made twice.
 */
export function unheardKitchenPrint(): KitchenPrint {
  const plans = devices.kitchenPrinterRoutes(state.cashierProfile);
  const reachesAll = plans.length > 0 && plans.every(({ type }) => type === 'lan');
  if (reachesAll && !globalThis.POSBridge?.isAvailable) return { mode: 'queued' };
  return { mode: 'offline', local_required: true };
}

function documentType({ type }: KitchenRevision): string {
  return type === 'change' ? 'kitchen' : 'kitchen-cancellation';
}

async function readPlan({ id }: Order, revision: KitchenRevision): Promise<KitchenRevisionPlan> {
  const address = `/api/orders/${id}/kitchen-revision-plan?option_routes=1`;
  const { data } = await api<ReplyTo<'POST /api/orders/{id}/kitchen-revision-plan'>>(address, {
    method: 'POST',
    body: JSON.stringify(revision),
  });
  const jobs = data.jobs.map(({ route_id, selection: { changes } }) => ({
    route_id,
    selection: { ...revision, changes },
  }));
  return { ...data, jobs };
}

function printJob(order: Order, { route_id: routeId, selection }: KitchenRevisionJob): void {
  const lineIds = selection.changes.map(({ line_id }) => line_id);
  print.openReceipt(order.id, documentType(selection), true, null, lineIds, { routeId, selection, known: order });
}

/** The kitchen that gets its tickets from the register's own printer hears of their changes there too. */
function printOnRegister(order: Order, selection: KitchenRevision, printerName: string): void {
  if (!isWanted(selection, state.cashierProfile)) return;
  const lineIds = selection.changes.map(({ line_id }) => line_id);
  const options = { registerKitchen: true, selection, printerName, known: order };
  print.openReceipt(order.id, documentType(selection), true, null, lineIds, options);
}

function isWanted({ type }: KitchenRevision, profile: CashierProfile | null | undefined): boolean {
  return type !== 'change' || !!profile?.print_rules?.auto_kitchen_ticket_after_approval;
}

/** Without the service, the register finds the plans of each change itself. */
function printFromDevice(order: Order, revision: KitchenRevision): void {
  const data = offline.offlineData();
  const profile = data?.cashierProfile ?? state.cashierProfile;
  if (!isWanted(revision, profile)) return;
  for (const plan of devices.kitchenPrinterRoutes(profile)) {
    const changes = revision.changes.filter(change => print.kitchenPrinterMatches(plan, change, data?.categories));
    for (const part of print.ticketsOf(plan, changes, 'first'))
      printJob(order, { route_id: plan.id, selection: { ...revision, changes: part } });
  }
}
