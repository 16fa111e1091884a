export { attachCheckoutPanels } from './checkout-panels';
export { cloudPaymentRejected, hasPendingCloudPayment, markCloudPaymentPending } from './cloud-payment-marks';
export { openCheckoutDiscounts } from './discount-removal';
export { openPayment, refundOrderPayment } from './pending';
export { billPrintKey, checkoutBillsPrinted } from './printed-bills';
