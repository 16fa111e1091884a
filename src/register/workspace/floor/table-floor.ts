/*
 * Composes the floor from panels built elsewhere, reading the ticket's channel and the selected
 * bill from the shared `state` and holding nothing itself. Each call returns the whole section
 * afresh, so a change in `state` shows only after another call.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { PosData } from '../../../shared/records';
import { state } from '../../../shell/state';
import { cashierDock } from '../../frame/register-dock';
import { cashierServiceDrafts } from '../../ticket/drafts/service-drafts';
import { cashierUnpaidOrder } from '../../ticket/placed-order-rules';
import { cashierUsesOrderCards } from '../../views/order-cards';
import { cashierOccupiedOrderPanel } from './bill-panel';
import { cashierOpenOrderBoard } from './open-order-board';
import { orderSetupPanel } from './order-setup-panel';
import { tableBoard, tableGroupRail } from './table-board';

/** The register's first view, in one element that a repaint can replace: a bill or a new order, and what is open. */
export function cashierTableSetup(data: PosData): Markup {
  const { channel } = state.cartMeta;
  // Decides three parts at once: the board, the group rail and the dock's active entry must agree
  // on the layout.
  const byCard = cashierUsesOrderCards(data, channel);
  const bill = state.cashierTableOrder;
  // A selected bill takes the side panel only while it is unpaid; otherwise the setup for a new
  // order returns.
  return html`<section class="cashier-table-layout${byCard && ' by-card'}">
    ${raw(cashierUnpaidOrder(bill) ? cashierOccupiedOrderPanel(bill) : orderSetupPanel(data))}
    ${raw(byCard ? cashierOpenOrderBoard(data, cashierServiceDrafts(), channel) : tableBoard(data))}
    ${raw(!byCard && tableGroupRail(data))}
    ${raw(cashierDock(byCard ? 'sale' : 'tables', 'bottom'))}
  </section>`;
}
