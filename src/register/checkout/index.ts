export { rememberPrintedBill } from './printed-bills';
export { refundOrderPayment } from './refunds/payment-refund';
