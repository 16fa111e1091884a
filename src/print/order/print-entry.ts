import { clientIdOf, isNumberOnTicket } from '../../shared/bills';
import { dropStaged, receiptPageAddress, stage } from '../../shared/printing/print-hand-off';
import type { KitchenRevision, Order } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { newUuid } from '../../shared/uuid';
import { toast } from '../../shell/dialogs/notices';
import { state } from '../../shell/state';
import { offline } from '../../subsystems';
import { destinationOf } from '../document/document-profile';
import type { ReceiptData } from '../document/receipt-data';
import type { PrintJob, PrintNotice } from '../queue/print-job';
import { offlineReceiptData } from './offline-receipt-data';
import { openNativeReceiptPreview, type PreviewOptions } from './receipt-preview';

export interface ReceiptOptions extends PreviewOptions {
  /** The print plan to print on. */
  routeId?: string | null | undefined;
  /** The kitchen changes to print. */
  selection?: KitchenRevision | null | undefined;
  /** The order as the caller has it. */
  orderSnapshot?: Order | null | undefined;
  /** It prints as it is, though the service could be asked: the caller has left in it what is wanted. */
  onlySnapshot?: boolean | undefined;
  /** Prints the kitchen ticket on this register's own kitchen printer. */
  registerKitchen?: boolean | undefined;
  /** Names the printer in the list of print tasks. */
  printerName?: string | undefined;
  /** Names the order there, when its caller knows it. */
  orderNumber?: string | undefined;
  /** The order as its caller knows it, only for its numbers: one that was cancelled is no longer at hand here. */
  known?: Order | undefined;
  /** Shows the document within the page, in browsers too. */
  inPosPreview?: boolean | undefined;
  /** Hears of what goes wrong, also later, in place of the notices. */
  notify?: PrintNotice | undefined;
}

/**
 * Prints a document of an order, or shows it first. All printing of orders comes through here. Answers the pop-up
 * window when it took one.
 */
export function openReceipt(
  orderId: number,
  type = 'bill',
  autoPrint = false,
  existingPopup: Window | null = null,
  lineIds: readonly number[] = [],
  options: ReceiptOptions = {},
): Window | null {
  const documentType = type || 'bill';
  const notify = options.notify ?? toast;
  let data: ReceiptData | undefined;
  try {
    data = deviceData(orderId, documentType, lineIds, options);
  } catch (failure) {
    existingPopup?.close();
    notify((failure as Error).message, 'error');
    return null;
  }

  const kitchenNumber = data ? undefined : numberInKitchen(orderId, documentType, options);
  if (autoPrint && globalThis.NalvoPrint) {
    existingPopup?.close();
    const { routeId, selection, registerKitchen } = options;
    const owner = { storeId: Number(state.storeId), userId: Number(state.boot?.user.id) };
    // The sign-in screen leaves the queue to nobody, and only the register says who came.
    globalThis.NalvoPrint.configure(owner);
    globalThis.NalvoPrint.enqueue(orderId, documentType, notify, {
      lineIds,
      routeId,
      selection,
      data,
      renewData: data && (() => deviceData(orderId, documentType, lineIds, options)),
      registerKitchen,
      kitchenNumber,
      ...owner,
      orderNumber:
        data?.order.order_number ?? (options.orderNumber || knownOrder(orderId, options)?.order_number || ''),
      printerName: options.printerName || planName(documentType, routeId),
    });
    return null;
  }

  const offlineToken = data && stageOfflinePrintData(data);
  const { routeId, registerKitchen } = options;
  const address = receiptPageAddress({
    orderId,
    type: documentType,
    lineIds,
    routeId,
    offlineToken,
    registerKitchen: registerKitchen === true,
    kitchenNumber,
    autoprint: autoPrint,
  });
  const bridge = globalThis.POSBridge;
  if (!autoPrint && (options.inPosPreview || bridge?.printerAvailable || bridge?.isAvailable)) {
    existingPopup?.close();
    openNativeReceiptPreview(address, options);
    return null;
  }
  const popup = showInPopup(address, `zavpos-${documentType}-${Number(orderId)}`, existingPopup);
  if (popup) return popup;
  if (offlineToken) dropStaged(offlineToken);
  notify('Allow pop-ups so the automatic ticket or print preview can open.', 'error');
  return null;
}

/** Print data made here, when the service doesn't know the order or can't be asked. */
function deviceData(
  orderId: number,
  type: string,
  lineIds: readonly number[],
  { routeId, selection, orderSnapshot, onlySnapshot }: ReceiptOptions,
): ReceiptData | undefined {
  const { active, localFirst } = state.offlineMode;
  const isHere =
    onlySnapshot || active || localFirst || Number(orderId) < 1 || offline.offlineFindOrder(orderId)?.offline_pending;
  return isHere ? offlineReceiptData(orderId, type, lineIds, routeId, selection, orderSnapshot) : undefined;
}

/** The same for a print task from before this page. */
export function renewPrintData({ orderId, type, lineIds, routeId }: PrintJob): ReceiptData | undefined {
  return deviceData(orderId, type, lineIds, { routeId });
}

/** Leaves print data for the receipt page; answers the token that it takes it with. */
function stageOfflinePrintData(data: ReceiptData): string {
  const token = newUuid();
  stage('data', token, data);
  return token;
}

function showInPopup(address: string, name: string, open: Window | null): Window | null {
  if (!open || open.closed) return window.open(address, name, 'popup,width=720,height=900');
  open.location.replace(address);
  return open;
}

function knownOrder(orderId: number, { known, orderSnapshot }: ReceiptOptions): Order | undefined {
  const copies = [known, orderSnapshot, state.order, offline.offlineFindOrder(orderId)];
  return copies.find(order => sameId(order?.id, orderId)) ?? undefined;
}

/** The number on an order's tickets and stickers, where they printed before the service had given it its own. */
function numberInKitchen(orderId: number, type: string, options: ReceiptOptions): string | undefined {
  const order = knownOrder(orderId, options);
  // A sticker has no room for two numbers.
  if (!order || !clientIdOf(order) || destinationOf(type) === 'label') return undefined;
  const tickets = globalThis.NalvoPrint?.list().filter(job => destinationOf(job.type) !== 'lobby');
  return tickets?.find(({ orderNumber }) => isNumberOnTicket(order, orderNumber))?.orderNumber;
}

function planName(type: string, routeId: string | null | undefined): string {
  const plans = state.cashierProfile?.printers[destinationOf(type)] ?? [];
  return (routeId && plans.find(({ id }) => String(id) === String(routeId))?.plan_name) || '';
}
