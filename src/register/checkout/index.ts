export { openPayment } from './payment/open-payment';
export { refundOrderPayment } from './refunds/payment-refund';
