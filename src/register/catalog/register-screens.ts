import type { Markup } from '../../shared/html';
import type { PosData } from '../../shared/records';
import { catalogTerms } from '../../shell/business-terms';
import { drawRegisterPlaceholder } from '../../shell/register-placeholder';
import { devices, workspace } from '../../subsystems';
import { cashierCatalog } from './cashier-catalog';
import { bindCashierCatalog } from './catalog-controls';

/** What a view gets to know of the run that draws it. */
export interface Drawing {
  /** Reads go past what is cached. */
  force: boolean;
  /** The view may be drawn from what is loaded. */
  local: boolean;
  signal: AbortSignal | null;
  /** Asked after each wait: a view that is no longer wanted draws nothing. */
  isCurrent(): boolean;
}

/** A view that the dispatcher draws: markup from the register's data, put into the frame. */
export interface FramedScreen {
  title: () => string;
  content(data: PosData, drawing: Drawing): Markup | Promise<Markup>;
  /** Makes its controls work, after each paint. */
  bind?(host: Element): void;
}

/** A view that reads its own data and paints itself. */
export interface OwnScreen {
  draw(drawing: Drawing): Promise<unknown>;
}

/**
 * The register's views by their name in the address, and who draws each. A view that isn't built yet stands as a
 * placeholder in the `pending.ts` of the subsystem named here.
 *
 * In the catalog, `cashierCatalog` draws the products; it puts the ticket, `ticket.cashierTicket`, into "#cart-panel".
 */
export const REGISTER_SCREENS: Record<string, FramedScreen | OwnScreen> = {
  sale: { title: () => 'Cashier', content: data => workspace.cashierTableSetup(data) },
  tables: { title: () => 'New order', content: data => workspace.cashierTableSetup(data) },
  catalog: { title: () => catalogTerms().catalog, content: cashierCatalog, bind: bindCashierCatalog },
  seasonal: { title: () => 'Seasonal pricing', content: data => workspace.cashierSeasonalPricing(data) },
  reservations: { title: () => 'Reservations', content: data => workspace.reservationPage(data) },
  orders: { title: () => 'Orders', content: data => workspace.cashierOrdersReference(data) },

  messages: {
    draw: ({ force, local, isCurrent, signal }) => workspace.renderCashierMessages(force, local, isCurrent, signal),
  },
  shift: { draw: ({ force, isCurrent, signal }) => workspace.renderCashierShift(force, isCurrent, null, signal) },
  members: { draw: ({ force, isCurrent }) => workspace.renderCashierMembers(force, isCurrent, null) },
  attendance: { draw: ({ force, signal }) => workspace.renderCashierAttendance(force, signal) },
  'sold-out': { draw: ({ force, signal }) => workspace.renderCashierSoldOut(force, signal) },
  bookkeeping: { draw: ({ force, signal }) => workspace.renderCashierBookkeeping(force, signal) },
  reports: { draw: ({ force, signal }) => workspace.renderCashierSalesReports(force, signal) },
  'print-tasks': { draw: drawRegisterPlaceholder },
  settings: { draw: ({ force, signal }) => devices.renderCashierSettings(force, signal) },
};
