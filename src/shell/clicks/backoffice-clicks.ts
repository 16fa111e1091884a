/*
 * Ties the marks on back office controls to what a press on them does, one row for each, with the
 * longer handlers below the table. The dispatcher runs the matching rows in table order, after
 * those of the register, so a control with several marks does several things until a row with the
 * rule `last` ends it. A mark's value reaches the handler as text, or as a number through
 * `ofRecord`; further details come from the control's other data attributes. Handlers return their
 * promises so that the dispatcher can wait for them and show their failures.
 */
import { oneAtATime } from '../../shared/page/one-at-a-time';
import {
  checkout,
  consoles,
  framework,
  inventory,
  loyalty,
  orders,
  print,
  reports,
  settings,
  ticket,
  workspace,
} from '../../subsystems';
import { closeModal } from '../dialogs/dialogs';
import { withBackofficeLoading } from '../dialogs/notices';
import { can } from '../permissions';
import { state } from '../state';
import { action, type ClickAction, marked, named, ofRecord, valued } from './click-action';

/** What the controls of the back office do, and those of placed orders everywhere. */
export const BACKOFFICE_CLICKS: ClickAction[] = [
  named('import-catalog', importCatalog, 'background'),
  ofRecord('data-company-status', id => consoles.openCompanyStatus(id), 'background'),

  // placed orders
  ofRecord('data-view-order', id => withBackofficeLoading(() => orders.viewOrder(id))),
  ofRecord('data-refund-payment-order', (id, button) => checkout.refundOrderPayment(id, button), 'last'),
  ofRecord('data-email-order', id => print.emailOrderInvoice(id)),
  ofRecord('data-place-legacy-drafts', id => orders.placeLegacyOrderDrafts(id)),
  ofRecord('data-print-order', id => print.openPrintMenu(id)),
  valued('data-print-order-copy', (copy, button) => print.previewPosOrderCopy(orderOf(button), copy)),
  valued('data-print-document', printDocument),
  ofRecord('data-pay-order', id => ticket.checkoutCurrentTicket(id), 'last'),
  ofRecord('data-reopen-order', id => orders.openPaidOrderReopen(id)),
  ofRecord('data-edit-placed-order', id => workspace.editPlacedOrderItems(id), 'last'),
  ofRecord('data-cancel-order', (id, button) => orders.cancelOrder(id, button), 'last'),
  valued('data-set-kitchen-status', (status, button) => orders.setKitchenStatus(orderOf(button), status, button)),
  valued('data-delivery-status', (status, button) => framework.setDeliveryStatus(recordOf(button), status, button)),

  // records and their editors
  valued('data-section-tab', (section, { dataset }) => framework.openSectionTab(section, dataset['tab']!)),
  action('[data-new-tax], [data-new-resource]:not([data-new-resource=""])', newRecord),
  valued('data-new-feature', kind => framework.openFeatureModal(kind), 'background'),
  valued('data-add-operation-reason', kind => settings.openOperationReasonEditor(kind), 'background'),
  valued(
    'data-edit-operation-reason',
    (kind, button) => settings.openOperationReasonEditor(kind, recordOf(button)),
    'background',
  ),
  valued('data-edit-feature', (kind, button) => framework.openFeatureModal(kind, recordOf(button)), 'background'),
  valued('data-delete-feature', (kind, button) => framework.deleteFeature(kind, recordOf(button)), 'background'),

  valued('data-explain-field', explainField, 'background'),

  // the team
  marked('data-new-role', newRole, 'background'),
  ofRecord('data-edit-role', id => settings.openRoleEditor(id), 'background'),
  marked('data-new-employee', () => settings.openEmployeeEditor(), 'background'),
  ofRecord('data-edit-employee', id => settings.openEmployeeEditor(id), 'background'),
  marked('data-new-driver', () => settings.openEmployeeEditor(null, { driver: true }), 'background'),
  ofRecord('data-edit-driver', id => settings.openEmployeeEditor(id, { driver: true }), 'background'),
  marked('data-assign-driver', () => settings.openDriverAssignment(), 'background'),
  marked('data-new-shift', () => settings.openShiftEditor(), 'background'),

  // members
  ofRecord('data-member-wallet', id => loyalty.openMemberWallet(id), 'background'),
  ofRecord(
    'data-member-topup',
    oneAtATime((id: number, { dataset }: HTMLButtonElement) =>
      workspace.openPosMemberTopup(id, Number(dataset['topupCard']) || null),
    ),
  ),
  ofRecord('data-member-gift-points', id => workspace.openMemberPointGift(id)),
  ofRecord(
    'data-member-gift-coupons',
    oneAtATime((id: number) => workspace.openMemberCouponGift(id)),
  ),
  ofRecord('data-member-remove-card', id => workspace.removePosMemberCard(id)),

  valued('data-edit-resource', editRecord, 'last if refused'),
  valued('data-delete-resource', (type, button) => framework.deleteResource(type, recordOf(button)), 'background'),
  ofRecord('data-qr-table', id => settings.showQr(id), 'background'),

  // stock
  valued('data-move-inventory', id => inventory.moveIngredient(id)),
  valued('data-stock-document-new', kind => inventory.openItemStockDocument(kind), 'background'),
  ofRecord('data-stock-document-edit', id => inventory.openItemStockDocument(null, id), 'background'),
  ofRecord('data-stock-document-view', id => inventory.openItemStockDocument(null, id, null, true), 'background'),
  ofRecord('data-stock-document-delete', id => inventory.deleteStockDocument(id), 'background'),

  // the dashboard, and order lists
  valued('data-dashboard-view', view => reports.showDashboardView(view), 'background'),
  valued('data-dashboard-period', period => reports.showDashboardPeriod(period), 'background'),
  valued('data-dashboard-export', exportDashboard, 'background'),
  named('refresh-orders', () => orders.renderOrders(true), 'background'),
  valued('data-imported-order-requests', () => orders.openImportedOrderRequests(), 'background'),
];

/**
 * For rows whose mark already holds something else, such as a kind or a status: the record then
 * stands beside it in `data-id`. Without that attribute the result is NaN, so buttons for these
 * rows must carry it.
 */
const recordOf = ({ dataset }: HTMLElement): number => Number(dataset['id']);
/**
 * The same for orders: `data-set-kitchen-status="ready" data-order-id="9"` gives the status
 * "ready" and order 9.
 */
const orderOf = ({ dataset }: HTMLElement): number => Number(dataset['orderId']);

function importCatalog({ dataset }: HTMLButtonElement): Promise<void> {
  // The button's own choice goes first, then the tab open in the catalog, then `items`. Because of
  // `||` an empty attribute counts as no choice.
  return framework.openCatalogImport(dataset['importResource'] || state.activeTab['catalog'] || 'items');
}

/** The register's print menu has buttons with the same mark, which it serves itself. */
function printDocument(type: string, button: HTMLButtonElement): void {
  if (state.route === 'pos') return;
  // Comes before the dialog is closed: if it throws, the dialog stays open and the dispatcher
  // shows the message.
  print.openReceipt(orderOf(button), type, true);
  closeModal();
}

/**
 * One row serves both marks, so a button with both opens a single editor, and the tax wins.
 */
function newRecord({ dataset }: HTMLButtonElement): Promise<void> {
  // Compared with undefined because a bare `data-new-tax` reads as an empty string, which would
  // count as false.
  const isTax = dataset['newTax'] !== undefined;
  // A tax is edited as a fee, with null for no existing record and `tax` as its kind. In the other
  // branch the row's selector has made sure that `data-new-resource` isn't empty.
  return isTax
    ? framework.openResourceModal('fees', null, 'tax')
    : framework.openResourceModal(dataset['newResource']!);
}

/**
 * The mark names a field of the form the button belongs to. The button needs such a form, and the
 * name must belong to one field, since `namedItem` answers with a list where several share it.
 */
function explainField(name: string, { form }: HTMLButtonElement): void {
  framework.showHelpPopover(form!.elements.namedItem(name) as HTMLElement, true);
}

function newRole(): Promise<void> {
  // The dialog that held the button goes first, so that it isn't closed after the editor has
  // opened.
  closeModal();
  // Passes no id, unlike the row for `data-edit-role`, which hands over the record's.
  return settings.openRoleEditor();
}

/**
 * The answer has to be handed on: the row's rule is "last if refused", so a false from here keeps
 * later actions of the same button from running.
 */
function editRecord(type: string, { dataset }: HTMLButtonElement): Promise<unknown> {
  // `data-record-store="8"` gives store 8. A missing attribute gives NaN and an empty one 0, and
  // both become null.
  return framework.editRecord(type, Number(dataset['id']), Number(dataset['recordStore']) || null);
}

async function exportDashboard(format: string, button: HTMLButtonElement): Promise<void> {
  const { exportPeriod, exportAnchor } = button.dataset;
  // The right is checked at the press, whatever the page shows. Without it nothing is downloaded
  // and nothing is said. A missing period or anchor is passed on as undefined.
  if (can('reports')) await reports.downloadSalesReport(format, button, exportPeriod, exportAnchor);
}
