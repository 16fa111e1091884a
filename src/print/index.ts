export { emailOrderInvoice } from './order-email';
export {
  openCurrentPosPrintMenu,
  openPrintMenu,
  openReceipt,
  previewPosOrderCopy,
  previewPosTableQr,
} from './pending';
