export { refundOrderPayment } from './pending';
