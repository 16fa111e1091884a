/*
 * Lets a signed-in member read their profile, cards and point scope, sign up for a card and claim
 * a coupon. Each route settles the outlet first and the member second, because `requireMember`
 * needs to know the outlet. Both posts answer with the same empty object whether the card or
 * coupon is new or was already held, so a client can repeat them.
 */
import { type CardTypeRow, issueCard } from '../../../card-programs';
import { pointRulesOf } from '../../../member-book';
import { requireMember } from '../../../member-visits';
import { bodyFields } from '../../../request-body';
import { type Family, newRoutes } from '../../../service';
import { publicStore } from '../menu/public-menu';
import { claimCoupon } from './guest-coupons';
import { companyOf, publicCards, publicMember } from './member-part';

/** What a member has, and takes for themselves. */
export const memberAccount: Family = service =>
  newRoutes()
    .get('/api/public/store/:publicId/members/me', c => {
      const store = publicStore(service, c);
      const member = requireMember(service, c, store);
      return {
        data: {
          member: publicMember(service, member, store.id),
          cards: publicCards(service, member, store.id),
          company: { name: companyOf(service, store) },
          points: { scope: pointRulesOf(service, member)?.accumulation_scope ?? 'company' },
        },
      };
    })
    .post('/api/public/store/:publicId/members/card', async c => {
      const store = publicStore(service, c);
      const member = requireMember(service, c, store);
      const type = service.records.get<CardTypeRow>('member-cards', Number((await bodyFields(c)).card_type_id));
      // An unknown card type leaves `type` undefined, which equals no stored card type id. The
      // request then reaches `issueCard` with undefined, just as it does for a type that isn't
      // open to online signup.
      const isOwned = member.member_cards?.some(({ card_type_id }) => card_type_id === type?.id);
      // Asked for again, such as after a lost reply, it is still one card.
      if (!isOwned) issueCard(service, member, type?.online_signup_enabled ? type : undefined, store.id);
      return {};
    })
    .post('/api/public/store/:publicId/coupons/:code/claim', c => {
      const store = publicStore(service, c);
      claimCoupon(service, store, requireMember(service, c, store), c.req.param('code'));
      return {};
    });
