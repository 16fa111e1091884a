export { emailOrderInvoice } from './order-email';
export { openCurrentPosPrintMenu, openPrintMenu, openReceipt, previewPosOrderCopy, previewPosTableQr } from './pending';
export type * from './print-model';
export type * from './print-model';
export type * from './receipt-data';
export type * from './receipt-data';
