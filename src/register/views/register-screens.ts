/*
 * Names for each view of the register the functions that put it on the screen, so that a new view
 * needs an entry here. Framed views give a title and content, with optional steps to complete the
 * data, patch what is shown and bind its fields. The others have a `draw` of their own, and
 * several of them are handed a check that they can ask before they touch the screen.
 */
import type { PosData } from '../../shared/records';
import { catalogTerms } from '../../shell/texts/business-texts';
import { devices } from '../../subsystems';
import { cashierCatalog } from '../catalog/cashier-catalog';
import { patchCashierFloor } from '../ticket/channel/floor-actions';
import { renderCashierBookkeeping } from '../workspace/bookkeeping/cashier-bookkeeping';
import { cashierTableSetup } from '../workspace/floor/table-floor';
import { renderCashierMembers } from '../workspace/members/render-members';
import { cashierMessages, patchCashierMessages, renderCashierMessages } from '../workspace/messages/messages-view';
import { patchOrdersView } from '../workspace/orders/orders-view';
import { reservationPage } from '../workspace/reservations/reservation-page';
import { renderCashierSalesReports } from '../workspace/sales-reports/cashier-sales-reports';
import { cashierSeasonalPricing } from '../workspace/seasonal/seasonal-prices';
import { renderCashierShift } from '../workspace/shifts/shift-view';
import { bindCatalog, patchCatalog } from './catalog-view';
import { bindFloor } from './floor-view';
import { bindOrders, drawOrders, withOrderHistory } from './orders-view';
import { drawAttendance, drawInPlace, drawPrintTasks, drawSoldOut, mayDraw } from './own-views';
import { bindReservations, withReservationConfig } from './reservations-view';
import type { FramedScreen, Screens } from './screen';
import { bindSeasonalPrices } from './seasonal-view';

/**
 * Shared by `sale` and `tables`, which differ only in their title; a change here reaches both.
 */
const FLOOR = {
  content: (data: PosData) => cashierTableSetup(data),
  patch: patchCashierFloor,
  bind: bindFloor,
};

/** The register's views by their name in the address, and who draws each. */
export const SCREENS: Screens = {
  sale: { title: () => 'Cashier', ...FLOOR },
  tables: { title: () => 'New order', ...FLOOR },
  catalog: { title: () => catalogTerms().catalog, content: cashierCatalog, patch: patchCatalog, bind: bindCatalog },
  seasonal: {
    title: () => 'Seasonal pricing',
    // The arrow hands on the data alone, although a content function may be given the drawing too,
    // as `drawOrders` is.
    content: data => cashierSeasonalPricing(data),
    bind: bindSeasonalPrices,
  },
  reservations: {
    title: () => 'Reservations',
    complete: withReservationConfig,
    content: data => reservationPage(data),
    bind: bindReservations,
  },
  orders: {
    title: () => 'Orders',
    complete: withOrderHistory,
    content: drawOrders,
    patch: patchOrdersView,
    bind: bindOrders,
  },

  messages: {
    // Unlike its neighbours, this view gets no check whether it may still draw.
    draw: ({ force, local, signal }) => renderCashierMessages(force, local, signal),
    patch: patchCashierMessages,
  },
  shift: {
    // Uses the shifts that the opening has begun to read; null means that there is no such read.
    draw: (drawing, reads) => renderCashierShift(drawing, mayDraw(drawing), reads?.shifts ?? null),
  },
  members: {
    draw: (drawing, reads) => renderCashierMembers(drawing.force, mayDraw(drawing), reads?.members ?? null),
  },
  attendance: { draw: drawAttendance },
  'sold-out': { draw: drawSoldOut },
  bookkeeping: {
    // The inner `mayDraw` hides the imported one on purpose of its task: it also notes the scroll
    // position in a background drawing, and `drawInPlace` scrolls back once the view is done.
    draw: drawing => drawInPlace(drawing, mayDraw => renderCashierBookkeeping(drawing.force, drawing.signal, mayDraw)),
  },
  reports: {
    draw: drawing => drawInPlace(drawing, mayDraw => renderCashierSalesReports(drawing.force, drawing.signal, mayDraw)),
  },
  'print-tasks': { draw: drawPrintTasks },
  settings: { draw: ({ force, signal, background }) => devices.renderCashierSettings(force, signal, background) },
};

/** What an address shows that leads nowhere. */
export const MESSAGES: FramedScreen = { title: () => 'Messages', content: data => cashierMessages(data) };
