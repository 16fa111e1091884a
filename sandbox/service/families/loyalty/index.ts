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
      fields: { active: 'flag', level_id: 'number', points_balance: 'number' },
      initial: { active: true, points_balance: 0, stored_value_balance: 0, total_spend: 0 },
      written: keepMemberRules,
    },
    'member-levels': {
      right: 'member_levels',
      required: ['name'],
      fields: { minimum_spend: 'number', point_multiplier: 'number' },
    },
    'member-card-levels': { path: '/api/member-card-levels', right: 'member_levels' },
    promotions: { path: '/api/promotions', right: 'promotions', readable: true },
    vouchers: { right: 'vouchers' },
    coupons: { path: '/api/coupons', right: 'vouchers', readable: true },
    'member-cards': { path: '/api/member-cards', right: 'members', readable: true },
    'member-topup-plans': { path: '/api/member-topup-plans', right: 'members', readable: true },
  },
  indexes: {
    members: ['email'],
    'wallet-transactions': ['member_id'],
    'point-transactions': ['member_id'],
  },
};
