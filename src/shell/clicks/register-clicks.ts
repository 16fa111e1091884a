/*
 * Builds the ordered table that ties marks on the register's controls to what a press on them
 * does. A handler gets the value of the mark, the pressed button or both, and passes them on to a
 * subsystem such as `ticket`, `workspace` or `offline`; what has to be read from further data
 * attributes or classes is read from the button at the moment of the press. Actions that need more
 * than one step or a choice stand as functions below the table. They are function declarations on
 * purpose: the table names some of them while the module loads, and a `const` defined further down
 * would not exist yet.
 */
import { oneAtATime } from '../../shared/page/one-at-a-time';
import type { RemedyName, ReservationStatus } from '../../shared/records';
import {
  bridge,
  devices,
  framework,
  offline,
  orders,
  print,
  registerCatalog,
  ticket,
  workspace,
} from '../../subsystems';
import { signOutWorkAccount } from '../account/sign-out';
import { androidPosHost } from '../android-host';
import { closeModal } from '../dialogs/dialogs';
import { $ } from '../dom';
import { lockPos } from '../lock/pos-lock';
import { ownPage } from '../navigation/navigation-rights';
import { state } from '../state';
import { togglePosFullscreen } from '../window/pos-fullscreen';
import { action, type ClickAction, marked, named, ofRecord, valued } from './click-action';

/** What the register's controls do. The order counts where a control has several marks. */
export const REGISTER_CLICKS: ClickAction[] = [
  // saved work, and what every screen has
  marked('data-offline-status-toggle', () => offline.toggleOfflineStatusPopover(), 'last'),
  marked('data-offline-status-close', () => offline.closeOfflineStatusPopover(true), 'last'),
  ofRecord('data-refused-bill', openRefusedBill, 'last'),
  valued('data-refusal-remedy', (name, button) => offline.seeToRefusal(name as RemedyName, button), 'last'),
  valued('data-changed-bill', id => offline.leaveChangedBill(id), 'last'),
  marked('data-offline-sync-now', (_, button) => offline.syncSavedWorkNow(button), 'last'),
  ofRecord('data-menu-access', id => registerCatalog.openMenuAccess(id), 'last'),
  valued('data-menu-key', key => framework.recordUsage(key, 'click')),
  marked('data-no-store-action', () => framework.openStores()),

  // the register's frame
  marked('data-register-lock', () => lockPos(), 'last'),
  marked('data-register-sign-out', () => signOutWorkAccount(), 'last'),
  marked('data-pos-refresh', () => registerCatalog.refreshCashierData(), 'last'),
  marked('data-open-temporary-guest-qr', () => workspace.openTemporaryGuestQrGenerator()),
  marked('data-pos-drawer', () => devices.openCashDrawer(), 'last if refused'),
  marked('data-pos-pay', () => ticket.checkoutCurrentTicket(), 'last'),

  // placed bills on the floor
  ofRecord('data-pos-table-order', openTableOrder, 'last'),
  marked('data-table-order-close', () => workspace.closeTableOrder()),
  ofRecord('data-table-order-operations', id => ticket.toggleTableOrderOperations(id), 'background'),
  valued('data-table-order-operation', (operation, { dataset }) =>
    workspace.runPlacedOrderOperation(operation, Number(dataset['orderId'])),
  ),
  marked('data-table-order-edit-cancel', () => workspace.cancelTableOrderEdit()),
  ofRecord('data-table-order-edit-save', id => workspace.saveTableOrderEdit(id)),
  valued('data-table-line-delta', (delta, { dataset }) =>
    workspace.changeTableLine(Number(dataset['lineId']), Number(delta)),
  ),
  ofRecord('data-table-order-add', (id, button) => workspace.addItemsToTableOrder(id, button)),
  ofRecord('data-table-order-pay', (id, button) => ticket.checkoutCurrentTicket(id, button), 'last'),
  ofRecord('data-table-order-view', id => orders.viewOrder(id)),

  // unplaced tickets, tables and the setup of a new order
  marked('data-pos-open-drafts', () => ticket.showCashierServiceDrafts(), 'last'),
  valued('data-pos-resume-draft', resumeDraft, 'last'),
  ofRecord('data-pos-table', (id, button) => ticket.selectCashierTable(id, button), 'last'),
  valued('data-pos-table-group', group => workspace.showTableGroup(group)),
  valued('data-pos-setup-toggle', field => ticket.toggleTicketSetting(field)),
  marked('data-pos-guest-key', digit => ticket.typeGuestDigit(digit)),
  marked('data-pos-guest-back', () => ticket.deleteGuestDigit()),
  marked('data-pos-clear-table', () => ticket.leaveOrderSetup(), 'last if refused'),
  marked('data-pos-start-order', () => workspace.startCashierSetupOrder(), 'last'),

  // members
  marked('data-pos-member-picker', () => workspace.openMemberPicker()),
  ofRecord('data-pos-member', id => workspace.chooseMember(id)),

  // the catalog
  valued('data-pos-category', category => registerCatalog.showPosCategory(category)),
  marked('data-pos-custom-item', () => registerCatalog.openCustomItemEditor(), 'background'),

  // reservations
  valued('data-pos-reservation-filter', filter => workspace.filterReservations({ cashierReservationFilter: filter })),
  valued('data-reservation-day', day => workspace.filterReservations({ reservationDay: day })),
  marked('data-reservation-search-toggle', () => workspace.toggleReservationSearch()),
  valued('data-pos-reservation-group', group => workspace.filterReservations({ cashierReservationGroup: group })),
  valued('data-pos-reservation-status', (status, button) =>
    workspace.setReservationStatus(status as ReservationStatus, button),
  ),
  ofRecord('data-start-reservation-bill', id => workspace.startReservationBill(id), 'last if refused'),

  // order lists
  valued('data-pos-order-filter', filter => workspace.filterCashierOrders(filter)),
  valued('data-pos-order-page', number => workspace.showCashierOrderPage(Number(number))),
  ofRecord('data-pos-order', id => workspace.showCashierOrder(id)),

  // printing
  ofRecord('data-print-table-qr', id => print.previewPosTableQr(id)),
  marked('data-pos-print-current', () => print.openCurrentPosPrintMenu()),

  // shifts
  marked('data-shift-cash-key', digit => workspace.typeOpeningCashDigit(digit)),
  marked('data-shift-cash-back', () => workspace.deleteOpeningCashDigit()),
  marked('data-shift-cash-clear', () => workspace.clearOpeningCash()),
  valued('data-cashier-shift-view', view => workspace.showShiftView(view)),
  marked('data-shift-cash-start', (_, button) => workspace.startCashierShift(button)),
  // A second press while the drawer's sums are read would draw the dialog anew, over the count.
  marked(
    'data-shift-cash-end',
    oneAtATime(async () => globalThis.NalvoPosOperations?.closeShift()),
  ),
  marked('data-shift-print', () => workspace.printCashierShift(), 'background'),
  marked('data-retry-shift', () => registerCatalog.renderPOS(true)),
  ofRecord('data-handover-order', id => orders.viewOrder(id)),
  valued('data-shift-history-select', id => workspace.showPastShift(id)),

  valued('data-open-tab', (tab, { dataset }) => framework.openLinkedTab(dataset['route'], tab)),

  // updates of the app
  marked('data-install-apk-update', () => bridge.nativeAppUpdateInstall()),
  marked('data-apk-download-fallback', () => bridge.nativeAppUpdateOpenDownload()),
  marked('data-apk-update-check', () => bridge.checkForAppUpdate()),
  marked('data-apk-update-later', () => bridge.putOffAppUpdate()),
  marked('data-zazavevo-update-check', () => bridge.checkApkForDataRefresh()),

  // the ticket's lines
  marked('data-pos-catalog-more', (_, button) => registerCatalog.appendPosProductPage(button), 'last'),
  ofRecord('data-add-item', id => registerCatalog.addItem(id), 'background'),
  ofRecord('data-add-combo', id => registerCatalog.addCombo(id), 'background'),
  marked('data-cart-edit', editLine, 'background'),
  marked('data-cart-price', line => ticket.openLinePriceEditor(Number(line)), 'background'),
  marked('data-cart-inc', line => ticket.addToLine(Number(line))),
  marked('data-cart-dec', line => ticket.takeFromLine(Number(line))),

  // the ticket
  named('refresh-pos-page', () => bridge.refreshPosPage(), 'background'),
  valued('data-order-channel', channel => ticket.changeTicketChannel(channel), 'last if refused'),
  action('#promotion-toggle', () => ticket.toggleTicketPromotions()),
  action('#review-order', placeOrder, 'last'),
  named('toggle-mobile-ticket', () => $('.register-shell')?.classList.toggle('mobile-cart-open')),
  named('toggle-fullscreen', togglePosFullscreen),
  named('exit-register', () => goTo(androidPosHost() ? '#pos' : ownPage(true))),
  named('cashier-settings', () => goTo('pos/settings')),
  named('cashier-settings-back', () => goTo('pos')),
  named('new-ticket', () => ticket.newCashierTicket(), 'last'),
  named('clear-ticket', () => ticket.clearTicket()),
  named('ticket-note', openNote),
  named('ticket-discount', openDiscount),
  named('hold-order', () => ticket.holdCurrentTicket(), 'last'),
];

/**
 * Takes addresses with or without the leading "#", because the browser adds it when it is missing:
 * both "#pos" and "pos" end up as "#pos", and "pos/settings" as "#pos/settings". An address that
 * is already the current one changes nothing and raises no `hashchange`, so pressing such a button
 * twice does not draw the page again by this way.
 */
function goTo(address: string): void {
  location.hash = address;
}

/**
 * The popover from which a refused bill is opened goes first, so it does not stay over the bill.
 * It is closed without the `true` that its own close button passes. The promise handed back is
 * that of the opening bill, so the caller can wait for it and sees its failure.
 */
function openRefusedBill(id: number): Promise<void> {
  offline.closeOfflineStatusPopover();
  return workspace.openBillAnywhere(id);
}

/**
 * The button's table mark says two things. Without `data-table-id` the bill opens with `addItems`
 * false and no table; with "12" it opens with `addItems` true and table 12; with an empty mark
 * `addItems` is still true, but the table is null. The empty text has to be caught before
 * `Number`, which would turn it into table 0.
 */
function openTableOrder(id: number, button: HTMLButtonElement): Promise<void> {
  const { tableId } = button.dataset;
  return workspace.openTableOrder(id, {
    addItems: tableId !== undefined,
    tableId: tableId ? Number(tableId) : null,
    button,
  });
}

/**
 * Drafts can be resumed from the drafts dialog or from elsewhere on the page. A dialog is closed
 * here just when the button sits in the drafts dialog, so another one that happens to be open is
 * left alone. The id is handed on as the text it was, without `Number`: keep it so, since nothing
 * here promises that a draft's id is numeric.
 */
function resumeDraft(id: string, button: HTMLButtonElement): Promise<boolean> {
  if (button.closest('.cashier-drafts-dialog')) closeModal();
  return ticket.resumeCashierDraft(id, button);
}

function editLine(line: string, { dataset }: HTMLButtonElement): Promise<void> {
  const component = dataset['comboEditComponent'];
  return registerCatalog.editCartItem(Number(line), component ? Number(component) : null);
}

/**
 * One handler serves the ordering button in its two roles. The class `register-charge` on the
 * button asks for the checkout as part of the submission; without it the order is just submitted.
 * Whoever restyles the button therefore changes what it does. Whether the items are held is read
 * from the ticket's state at the time of the press, not from the button.
 */
function placeOrder(button: HTMLButtonElement): Promise<unknown> {
  const checkout = button.classList.contains('register-charge');
  return ticket.submitOrder({ hold: state.cartMeta.hold_all_items, checkout });
}

/** In the ticket's own bar the button offers more than a note. */
function openNote(button: HTMLButtonElement): unknown {
  return button.closest('.cashier-ticket-actions')
    ? ticket.toggleTicketOperations(button)
    : ticket.openTicketDetails(true);
}

/**
 * The sync comes first, so that whatever the discount dialog reads from the ticket's state is
 * current when it opens.
 */
function openDiscount(): Promise<void> {
  ticket.syncCartMeta();
  return ticket.openManualDiscount();
}
