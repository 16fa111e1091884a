export { memberCardPreview } from './member-card-face';
export { randomMemberCardNumber } from './member-card-number';
export { openMemberWallet } from './member-wallet';
export { openPromotionEditor } from './pending';
export { promotionDiscount } from './promotion-discount';
export { promotionRows } from './promotion-rows';
export { promotionSchedule } from './promotion-texts';
