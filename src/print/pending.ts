import { notBuilt } from '../shared/not-built';

/** The print menu of the ticket that is open. */
export const openCurrentPosPrintMenu = notBuilt('Tickets cannot be printed yet.');
/** Sends a paid order's receipt to an e-mail address. */
export const openInvoiceEmail = notBuilt<[orderId: number]>('Invoices cannot be sent yet.');
export const openPrintMenu = notBuilt<[orderId: number]>('Orders cannot be printed yet.');
/** Prints a document of an order, or shows it first. */
export const openReceipt = notBuilt<[orderId: number, type: string, autoPrint?: boolean]>(
  'Orders cannot be printed yet.',
);
export const previewPosOrderCopy = notBuilt<[orderId: number, copy: string]>('Orders cannot be printed yet.');
export const previewPosTableQr = notBuilt<[tableId: number]>('QR codes cannot be printed yet.');
