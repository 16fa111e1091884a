import type { Markup } from '../../shared/html';
import type { PosData } from '../../shared/records';
import { catalogTerms } from '../../shell/texts/business-terms';
import { devices, workspace } from '../../subsystems';
import { cashierCatalog } from '../catalog/cashier-catalog';
import { bindCatalog } from './catalog-view';
import type { Drawing } from './drawing';
import { bindFloor } from './floor-view';
import type { OpeningReads } from './opening-reads';
import { bindOrders, drawOrders, withOrderHistory } from './orders-view';
import { drawAttendance, drawPrintTasks, drawSoldOut } from './own-views';
import { bindReservations, withReservationConfig } from './reservations-view';
import { bindSeasonalPrices } from './seasonal-view';

/** A view that the dispatcher draws: markup from the register's data, put into the frame. */
export interface FramedScreen {
  title: () => string;
  /** Adds what only this view shows; nothing when nobody waits for it any more. */
  complete?(data: PosData, drawing: Drawing, reads?: OpeningReads): Promise<PosData | undefined>;
  content(data: PosData, drawing: Drawing): Markup | Promise<Markup>;
  /** Binds its controls, once they are on the screen. */
  bind?(data: PosData, drawing: Drawing): void;
}

/** A view that reads its own data and paints itself. */
export interface OwnScreen {
  draw(drawing: Drawing, reads?: OpeningReads): Promise<unknown>;
}

/**
 * The register's views by their name in the address, and who draws each. A view that isn't built yet stands as a
 * placeholder in the `pending.ts` of the subsystem named here.
 */
const SCREENS: Record<string, FramedScreen | OwnScreen> = {
  sale: { title: () => 'Cashier', content: data => workspace.cashierTableSetup(data), bind: bindFloor },
  tables: { title: () => 'New order', content: data => workspace.cashierTableSetup(data), bind: bindFloor },
  catalog: { title: () => catalogTerms().catalog, content: cashierCatalog, bind: bindCatalog },
  seasonal: {
    title: () => 'Seasonal pricing',
    content: data => workspace.cashierSeasonalPricing(data),
    bind: bindSeasonalPrices,
  },
  reservations: {
    title: () => 'Reservations',
    complete: withReservationConfig,
    content: data => workspace.reservationPage(data),
    bind: bindReservations,
  },
  orders: { title: () => 'Orders', complete: withOrderHistory, content: drawOrders, bind: bindOrders },

  messages: {
    draw: ({ force, local, isCurrent, signal }) => workspace.renderCashierMessages(force, local, isCurrent, signal),
  },
  shift: {
    draw: ({ force, isCurrent, signal }, reads) =>
      workspace.renderCashierShift(force, isCurrent, reads?.shifts ?? null, signal),
  },
  members: {
    draw: ({ force, isCurrent }, reads) => workspace.renderCashierMembers(force, isCurrent, reads?.members ?? null),
  },
  attendance: { draw: drawAttendance },
  'sold-out': { draw: drawSoldOut },
  bookkeeping: { draw: ({ force, signal }) => workspace.renderCashierBookkeeping(force, signal) },
  reports: { draw: ({ force, signal }) => workspace.renderCashierSalesReports(force, signal) },
  'print-tasks': { draw: drawPrintTasks },
  settings: { draw: ({ force, signal }) => devices.renderCashierSettings(force, signal) },
};

const MESSAGES: FramedScreen = { title: () => 'Messages', content: data => workspace.cashierMessages(data) };

/** An address that leads nowhere shows the messages. */
export function screenOf(view: string): FramedScreen | OwnScreen {
  return (Object.hasOwn(SCREENS, view) && SCREENS[view]) || MESSAGES;
}
