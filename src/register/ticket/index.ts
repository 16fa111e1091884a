export { cashierShell, cashierTop, resetCustomerReview } from './pending';
