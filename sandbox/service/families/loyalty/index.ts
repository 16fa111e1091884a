import type { Subsystem } from '../../subsystem';
import { keepMemberRules } from './member-rules';
import { memberWallets } from './member-wallets';

/** Members, and what brings them back. */
export const loyalty: Subsystem = {
  families: [memberWallets],
  collections: {
    members: {
      right: 'members',
      publicId: true,
      required: ['name', 'phone'],
      fields: { level_id: 'number', points_balance: 'number' },
      written: keepMemberRules,
    },
    'member-levels': {
      right: 'member_levels',
      required: ['name'],
      fields: { minimum_spend: 'number', point_multiplier: 'number' },
      initial: { minimum_spend: 0, point_multiplier: 1 },
    },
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
