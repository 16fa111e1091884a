export { attachCheckoutPanels } from './checkout-panels';
export { refundOrderPayment } from './pending';
