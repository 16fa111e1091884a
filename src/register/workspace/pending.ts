import { html, type Markup } from '../../shared/html';
import { notBuilt } from '../../shared/not-built';
import type { Order, PosData } from '../../shared/records';
import { toast } from '../../shell/notices';
import { api, type RequestOptions } from '../../shell/request';

/** The money of one shift. */
export type ShiftSummary = Record<string, unknown>;

interface TableOrderOptions {
  /** Go on to the catalog. */
  addItems?: boolean;
  tableId?: number | null;
  button?: HTMLButtonElement;
}

/** Adds products to a placed bill. */
export const addItemsToTableOrder = notBuilt<[orderId: number, button: HTMLButtonElement]>(
  'Nothing can be added to placed bills yet.',
);

/** The floor, in one element that a repaint can replace. It has nothing to show yet. */
export function cashierTableSetup(_data: PosData): Markup {
  return html`<section class="cashier-table-layout"></section>`;
}

/** Changes the quantities of a placed bill. */
export const editPlacedOrderItems = notBuilt<[orderId: number]>('Placed bills cannot be changed yet.');

/** What a shift or a handover took in. */
export async function loadCashierShiftSummary(
  _shift: object,
  _force = false,
  _signal: AbortSignal | null = null,
): Promise<ShiftSummary> {
  throw new Error('Shift totals cannot be shown yet.');
}

export const openMemberCouponGift = notBuilt<[memberId: number]>('Coupons cannot be given yet.');
export const openMemberPointGift = notBuilt<[memberId: number]>('Points cannot be given yet.');

/** Asks why a placed bill is cancelled, and cancels it. */
export async function openOrderCancellation(_order: Order): Promise<void> {
  toast('Orders cannot be cancelled here yet.', 'error');
}

export const openPosMemberTopup = notBuilt<[memberId: number, cardId: number | null]>(
  'Member cards cannot be topped up yet.',
);

/** Shows a saved handover in a dialog. */
export async function openSavedHandover(_id: number | string): Promise<void> {
  throw new Error('Saved handovers cannot be shown yet.');
}

/** Opens the bill of a table. */
export const openTableOrder = notBuilt<[orderId: number, options: TableOrderOptions]>(
  'Placed bills cannot be opened yet.',
);
/** Makes a QR code with which the guests of a table order. */
export const openTemporaryGuestQrGenerator = notBuilt('Guest QR codes cannot be made yet.');

/** Draws the members anew in their place. */
export function paintCashierMembers(_data: object): void {}

export const printCashierShift = notBuilt('Shifts cannot be printed yet.');

/** Reads for the orders view. */
export function readCashierOrder<Reply>(url: string, options: RequestOptions): Promise<Reply> {
  return api<Reply>(url, options);
}

export const removePosMemberCard = notBuilt<[memberId: number]>('Member cards cannot be removed yet.');
/** Fires, changes, splits, merges, returns or cancels the selected bill. */
export const runPlacedOrderOperation = notBuilt<[operation: string, orderId: number]>(
  'Placed bills cannot be changed yet.',
);
/** Sends the quantities that were changed on the floor. */
export const saveTableOrderEdit = notBuilt<[orderId: number]>('Placed bills cannot be changed yet.');

/** Shows an order beside the list; false when the view has to be drawn anew. */
export async function selectCashierOrder(_id: number): Promise<boolean> {
  return false;
}

/** Opens the register's shift with the cash in the drawer. */
export const startCashierShift = notBuilt<[button: HTMLButtonElement]>('Shifts cannot be started yet.');
/** From the setup of a new order to its products. */
export const startCashierSetupOrder = notBuilt('This register cannot sell yet.');
