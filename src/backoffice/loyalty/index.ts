export { randomMemberCardNumber } from './member-card-number';
