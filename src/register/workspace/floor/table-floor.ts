import { html, type Markup, raw } from '../../../shared/html';
import type { PosData } from '../../../shared/records';
import { state } from '../../../shell/state';
import { registerCatalog, ticket } from '../../../subsystems';
import { cashierOccupiedOrderPanel } from './bill-panel';
import { cashierOpenOrderBoard } from './open-order-board';
import { orderSetupPanel } from './order-setup-panel';
import { tableBoard, tableGroupRail } from './table-board';

/** The register's first view, in one element that a repaint can replace: a bill or a new order, and what is open. */
export function cashierTableSetup(data: PosData): Markup {
  const { channel } = state.cartMeta;
  const byCard = registerCatalog.cashierUsesOrderCards(data, channel);
  const bill = state.cashierTableOrder;
  return html`<section class="cashier-table-layout${byCard && ' by-card'}">
    ${raw(ticket.cashierUnpaidOrder(bill) ? cashierOccupiedOrderPanel(bill) : orderSetupPanel(data))}
    ${raw(byCard ? cashierOpenOrderBoard(data, ticket.cashierServiceDrafts(), channel) : tableBoard(data))}
    ${raw(!byCard && tableGroupRail(data))}
    ${raw(ticket.cashierDock(byCard ? 'sale' : 'tables', 'bottom'))}
  </section>`;
}
