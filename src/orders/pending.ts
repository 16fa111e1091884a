import type { Order } from '../shared/records';
import { toast } from '../shell/notices';
import { drawPlaceholder } from '../shell/placeholder-screen';
import { state } from '../shell/state';
import { registerCatalog } from '../subsystems';

/** Cancels an order once it was looked at again: it may have been paid since. */
export async function cancelOrder(_id: number, _button: HTMLElement | null, _shown: Order): Promise<void> {
  toast('Orders cannot be cancelled here yet.', 'error');
}

/** Reads the customers' orders that wait for approval, and announces them. */
export async function catchUpQrOrders(): Promise<boolean> {
  return false;
}

/** Has the service tell of new orders. */
export function connectOrderPush(): void {}

/** Forgets what was read of orders, which a change has overtaken. So far it forgets the catalog too. */
export function invalidatePosTransactionData(): void {
  state.cache = {};
}

/** Draws the register's view again because its data changed elsewhere. */
export function refreshPosFromLiveEvent(): void {
  if (state.route === 'pos' && document.visibilityState === 'visible') void registerCatalog.renderPOS();
}

export async function renderLibraryOrders(): Promise<unknown> {
  return drawPlaceholder('Order');
}

export async function renderOrders(_force = false): Promise<unknown> {
  return drawPlaceholder('Orders');
}

/** Fetches the customers' orders that came while the register was closed. */
export function startPosQrBacklogAfterPaint(_run: number): void {}

/** Starts or ends the app's own notifications of new orders. */
export function syncNativeOrderStream(): void {}
