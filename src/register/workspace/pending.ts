import { html, type Markup, raw } from '../../shared/html';
import { notBuilt } from '../../shared/not-built';
import type { Member, Order, PosData, RegisterShift } from '../../shared/records';
import { toast } from '../../shell/notices';
import { drawRegisterPlaceholder, registerPlaceholder } from '../../shell/register-placeholder';
import { state } from '../../shell/state';
import { ticket } from '../../subsystems';

/** The money of one shift. */
export type ShiftSummary = Record<string, unknown>;

// Views that are markup from the register's data; the dispatcher puts them into the frame.
export const cashierMessages = (_data: PosData): Markup => registerPlaceholder();

export const cashierOfflineAttendance = (_data: PosData): Markup => registerPlaceholder();

export const cashierSeasonalPricing = (_data: PosData): Markup => registerPlaceholder();

export const reservationPage = (_data: PosData): Markup => registerPlaceholder();

/** The floor, in one element that a repaint can replace, with the dock in it. */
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
  return html`<section class="cashier-table-layout">
    ${raw(registerPlaceholder())}
    ${raw(ticket.cashierDock(state.posView, 'bottom'))}
  </section>`;
}

// Views that paint themselves. `current` tells whether they are still wanted.
type Current = () => boolean;

type Signal = AbortSignal | null;

export const renderCashierAttendance = (_force: boolean, _signal: Signal) => drawRegisterPlaceholder();

export const renderCashierBookkeeping = (_force: boolean, _signal: Signal) => drawRegisterPlaceholder();

export const renderCashierMembers = (_force: boolean, _current: Current, _prepared: Promise<Member[]> | null) =>
  drawRegisterPlaceholder();
export const renderCashierMessages = (_force: boolean, _local: boolean, _current: Current, _signal: Signal) =>
  drawRegisterPlaceholder();
export const renderCashierSalesReports = (_force: boolean, _signal: Signal) => drawRegisterPlaceholder();

export const renderCashierShift = (
  _force: boolean,
  _current: Current,
  _prepared: Promise<unknown> | null,
  _signal: Signal,
) => drawRegisterPlaceholder();

export const renderCashierSoldOut = (_force: boolean, _signal: Signal) => drawRegisterPlaceholder();

/** The register's open shift, or the history of its shifts. */
export async function cashierShiftRecords(
  _force = false,
  _signal: AbortSignal | null = null,
): Promise<RegisterShift[]> {
  return [];
}

/** Shows the customers' orders that wait for approval. */
export function mountCashierQrApprovals(_view: 'orders' | 'messages', _signal: AbortSignal | null): void {}

/** Notes that somebody comes or goes. */
export async function submitAttendance(_button: HTMLButtonElement): Promise<void> {
  toast('Attendance cannot be recorded yet.', 'error');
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

export const openPosMemberTopup = notBuilt<[memberId: number, cardId: number | null]>(
  'Member cards cannot be topped up yet.',
);

/** Shows a saved handover in a dialog. */
export async function openSavedHandover(_id: number | string): Promise<void> {
  throw new Error('Saved handovers cannot be shown yet.');
}

/** Changes how a placed bill is served. */
export const openPlacedOrderChange = notBuilt<[orderId: number]>('Placed bills cannot be changed yet.');

/** Opens the quantities of a placed bill, and whether they can still be changed. */
export const openPlacedOrderItems = notBuilt<[order: Order]>('Placed bills cannot be changed yet.');

export function placedOrderItemsEditable(_order: Order): boolean {
  return false;
}

/** A way to change what is on a placed bill. There is none yet. */
export function placedOrderItemsShortcut(_order: Order): Markup | null {
  return null;
}

/** Opens the bill of a table. */
export const openTableOrder = notBuilt<[orderId: number, options: TableOrderOptions]>(
  'Placed bills cannot be opened yet.',
);

/** Makes a QR code with which the guests of a table order. */
export const openTemporaryGuestQrGenerator = notBuilt('Guest QR codes cannot be made yet.');

/** Draws the members anew in their place. */
export function paintCashierMembers(_data: object): void {}

/** Tells the kitchen what changed on a placed bill; `popup` is a window that a browser may print from. */
export async function printKitchenRevision(_order: Order, popup: Window | null): Promise<void> {
  popup?.close();
  toast('The kitchen cannot be told of changes yet.', 'error');
}

export const printCashierShift = notBuilt('Shifts cannot be printed yet.');

export const removePosMemberCard = notBuilt<[memberId: number]>('Member cards cannot be removed yet.');

/** Fires, changes, splits, merges, returns or cancels the selected bill. */
export const runPlacedOrderOperation = notBuilt<[operation: string, orderId: number]>(
  'Placed bills cannot be changed yet.',
);

/** Sends the quantities that were changed on the floor. */
export const saveTableOrderEdit = notBuilt<[orderId: number]>('Placed bills cannot be changed yet.');

/** Opens the register's shift with the cash in the drawer. */
export const startCashierShift = notBuilt<[button: HTMLButtonElement]>('Shifts cannot be started yet.');

/** From the setup of a new order to its products. */
export const startCashierSetupOrder = notBuilt('This register cannot sell yet.');
