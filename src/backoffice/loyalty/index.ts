export { openMemberWallet } from './pending';
