import type { CustomerDisplaySession } from '../../../bridge/customer-display/customer-display-session';
import type { CustomerDisplayInput } from '../../../bridge/customer-display/customer-snapshot';
import type { DisplayAssignment } from '../../../bridge/customer-display/display-assignment';
import type { Order, PosData, Store } from '../../../shared/records';
import { currentStore } from '../../../shell/current-outlet';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { shownCartTotals } from '../prices/client-ticket-totals';
import { extendedOrder } from '../ticket-state';
import { billOfOrder, billOfTicket, type CustomerBill } from './display-bill';

/** What happens at the register; the customer sees the bill while it is being paid. */
export type CustomerStage = 'idle' | 'cart' | 'placed' | 'checkout' | 'partial' | 'paid';

export type CustomerSnapshot = { stage: CustomerStage } & Partial<CustomerBill>;

let customerDisplaySession: CustomerDisplaySession | undefined;

/** The page's one line to the screen that faces the customer; none while the screen manager is missing. */
export function customerDisplayController(): CustomerDisplaySession | undefined {
  customerDisplaySession ??= globalThis.NalvoScreenManager?.createCustomerSession(globalThis, toast);
  return customerDisplaySession;
}

/** Names the outlet's display where its settings are kept and its page is opened. */
export function cashierDisplayStoreKey(): string {
  return currentStore()?.public_id || String(state.storeId ?? 'default');
}

/** Whether this register tells a customer display what it does. */
export function customerDisplayEnabled(): boolean {
  return !!ownDisplay();
}

function publishCustomerSnapshot(snapshot: CustomerSnapshot): void {
  const display = ownDisplay();
  if (!display) return;
  const { store, assignment } = display;
  const outlet: CustomerDisplayInput = { store_name: store.name, store_logo_url: store.logo_url ?? '' };
  customerDisplayController()?.update(store.public_id, assignment, { ...snapshot, ...outlet });
}

/** Publishes the ticket being built, after the lines of the placed bill that it adds to. */
export function publishCustomerCart(
  data: PosData | null | undefined = state.posData,
  totals = data && shownCartTotals(data),
): void {
  // The open payment has the display to itself.
  if (!data || !totals || $('#payment-form') || !customerDisplayEnabled()) return;
  const bill = billOfTicket(data, totals, extendedOrder());
  publishCustomerSnapshot({ stage: bill.lines.length ? 'cart' : 'idle', ...bill });
}

export function publishCustomerOrder(order: Order, stage: CustomerStage = 'checkout'): void {
  if (customerDisplayEnabled()) publishCustomerSnapshot({ stage, ...billOfOrder(order) });
}

/** The customer has seen enough of the bill. */
export function resetCustomerReview(): void {
  publishCustomerSnapshot({ stage: 'idle' });
}

/** Takes the outlet off the display and closes it. */
export function clearCustomerDisplay(): void {
  void customerDisplaySession?.clear();
}

/** The outlet and its display, if this register has one: the app's, or a window that was set up for bills. */
function ownDisplay(): { store: Store; assignment: Partial<DisplayAssignment> } | undefined {
  const store = currentStore();
  if (!globalThis.NalvoScreenManager || !store?.public_id) return undefined;
  const assignment = savedAssignment(store.public_id);
  const throughApp = globalThis.POSBridge?.isAvailable || !!globalThis.__KuvoCustomerDisplay?.publish;
  return throughApp || assignment.purpose === 'customer_review' ? { store, assignment } : undefined;
}

function savedAssignment(storeKey: string): Partial<DisplayAssignment> {
  try {
    return globalThis.NalvoScreenManager!.loadConfig(localStorage, storeKey);
  } catch {
    // The browser keeps its storage closed; the ticket must go on.
    return {};
  }
}
