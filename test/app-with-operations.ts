/*
 * Starts the real main page and puts a selection of its inner functions on globalThis.operations,
 * where browser tests call them through evaluate. The functions come from the same modules that
 * the page itself runs on, so a test works on the page's live state and not on a copy. Groups such
 * as offline and ticket spread a whole module and then add single functions from deeper files.
 */
import * as devices from '../src/devices';
import * as offlineDoor from '../src/offline';
import { persistCurrentOfflineSnapshot } from '../src/offline/copy/outlet-copy-writer';
import { checkRequestedRegisterSync } from '../src/offline/requested/requested-sync';
import { refusedCount } from '../src/offline/status/offline-status';
import * as printDoor from '../src/print';
import { openInvoiceEmail } from '../src/print/order/invoice-email';
import * as catalogDoor from '../src/register/catalog';
import { refreshPosProductGrid } from '../src/register/catalog/products/product-grid';
import { applyCheckoutAdjustment } from '../src/register/checkout/adjustments/apply-adjustment';
import { openPayment } from '../src/register/checkout/payment/open-payment';
import { refundOrderPayment } from '../src/register/checkout/refunds/payment-refund';
import * as ticketDoor from '../src/register/ticket';
import { salesTypeRows } from '../src/register/ticket/channel/ticket-sales-type';
import { cashierSavedDrafts } from '../src/register/ticket/drafts/ticket-draft';
import { cashierUnpaidOrder } from '../src/register/ticket/placed-order-rules';
import { clientCartTotals } from '../src/register/ticket/prices/client-ticket-totals';
import { refreshLocalPosView } from '../src/register/views/register-view-utilities';
import * as workspaceDoor from '../src/register/workspace';
import { openBillChange } from '../src/register/workspace/bill/bill-change';
import { firePlacedOrder } from '../src/register/workspace/bill/fire-bill';
import { sendLineRevision } from '../src/register/workspace/bill/line-revision';
import { api } from '../src/shell/request/request';
import { inRows, onBill, sendBillChange, sendChange } from '../src/shell/request/send-change';
import { state } from '../src/shell/state';
import '../src/shell/app.script';

/** The main page's operations, for tests of what has no screen: those of the doors, and some that only tests ask for. */
const offered = {
  api,
  checkout: { applyCheckoutAdjustment, openPayment, refundOrderPayment },
  devices,
  inRows,
  offline: { ...offlineDoor, checkRequestedRegisterSync, persistCurrentOfflineSnapshot, refusedCount },
  onBill,
  print: { ...printDoor, openInvoiceEmail },
  registerCatalog: { ...catalogDoor, refreshLocalPosView, refreshPosProductGrid },
  sendBillChange,
  sendChange,
  state,
  ticket: { ...ticketDoor, cashierSavedDrafts, cashierUnpaidOrder, clientCartTotals, firePlacedOrder, salesTypeRows },
  workspace: { ...workspaceDoor, openBillChange, sendLineRevision },
};
// Imported modules are evaluated before this line, so the app's own script has already run when
// the operations appear. A test can use them only after this module has loaded.
globalThis.operations = offered;

/**
 * Types the global from the object itself, so a name added to or removed from offered changes what
 * the tests may call, with no second list to keep up.
 */
declare global {
  // It has to be var: only a var declared globally becomes a typed property of globalThis, which
  // let and const do not.
  var operations: typeof offered;
}
