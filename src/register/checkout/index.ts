export { attachCheckoutPanels } from './checkout-panels';
