/*
 * The loyalty part of the service is put together here from routes (`families`), row collections
 * with their rights, field types and first values, and the fields to index. The rules themselves
 * come from the imported modules; only members and member levels are described in place. A
 * member's saved row holds the plain balance and level id, while tier and available points are
 * added each time members are shown.
 */
import { availablePoints, withTier } from '../../member-book';
import { membersAt } from '../../outlet-members';
import type { Subsystem } from '../../subsystem';
import { cardLevels, cardPlans, cardTypes, topupPlans } from './card-program-rules';
import { memberCards } from './member-cards';
import { memberGifts } from './member-gifts';
import { keepMemberRules } from './member-rules';
import { memberTopups } from './member-topups';
import { memberWallets } from './member-wallets';
import { coupons, vouchers } from './offer-codes';
import { promotionPosters } from './promotion-posters';
import { promotions } from './promotion-rows';

/** Members, and what brings them back. */
export const loyalty: Subsystem = {
  families: [memberWallets, memberTopups, memberGifts, memberCards, cardPlans, promotionPosters],
  collections: {
    members: {
      right: 'members',
      publicId: true,
      required: ['name', 'phone'],
      fields: { active: 'flag', level_id: 'number', points_balance: 'number' },
      initial: { active: true, level_id: null, points_balance: 0, stored_value_balance: 0, total_spend: 0 },
      written: keepMemberRules,
      // `membersAt` picks the members for the store first. The tier and the available points are
      // then worked out for each, so they belong to the answer and not to the saved row.
      shown: (service, rows, store) =>
        membersAt(service, rows, store).map(member => ({
          ...withTier(service, member),
          available_points: availablePoints(service, member, store),
        })),
    },
    'member-levels': {
      right: 'member_levels',
      required: ['name'],
      fields: { minimum_spend: 'number', point_multiplier: 'number' },
    },
    'member-card-levels': cardLevels,
    'member-cards': cardTypes,
    'member-topup-plans': topupPlans,
    promotions,
    vouchers,
    coupons,
  },
  indexes: {
    members: ['email'],
    'wallet-transactions': ['member_id', 'member_card_account_id'],
    'point-transactions': ['member_id'],
    'coupon-claims': ['member_id', 'coupon_id', 'order_id'],
  },
};
