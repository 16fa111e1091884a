export { openCheckoutDiscounts } from './adjustments/discount-removal';
export { cloudPaymentRejected, hasPendingCloudPayment, markCloudPaymentPending } from './guard/cloud-payment-marks';
export { openPayment } from './payment/open-payment';
export { billPrintKey, checkoutBillsPrinted } from './printed-bills';
export { refundOrderPayment } from './refunds/payment-refund';
