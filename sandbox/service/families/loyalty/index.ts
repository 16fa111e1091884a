import type { Subsystem } from '../../subsystem';
import { memberWallets } from './member-wallets';

/** Members, and what brings them back. */
export const loyalty: Subsystem = {
  families: [memberWallets],
  collections: {
    members: { right: 'members', publicId: true },
    'member-card-levels': { path: '/api/member-card-levels', right: 'member_levels' },
    promotions: { path: '/api/promotions', right: 'promotions', readable: true },
    vouchers: { right: 'vouchers' },
  },
  indexes: {
    members: ['email'],
    'wallet-transactions': ['member_id'],
    'point-transactions': ['member_id'],
  },
};
