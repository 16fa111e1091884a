export { randomMemberCardNumber } from './member-card-number';
export { openMemberWallet } from './pending';
export { promotionDiscount } from './promotion-discount';
