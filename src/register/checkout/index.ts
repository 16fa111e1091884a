export { openPayment } from './payment/open-payment';
export { rememberPrintedBill } from './printed-bills';
export { refundOrderPayment } from './refunds/payment-refund';
