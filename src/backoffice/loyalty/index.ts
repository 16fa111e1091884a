export { openMemberWallet } from './pending';
export { randomMemberCardNumber } from './member-card-number';
