/*
 * Books money onto member cards, lists those bookings, and takes a wrong one back, with a
 * replacement if asked. A new top-up runs through topUp, which settles card, plan and payment
 * method, and then through credit, which does the booking. A correction runs through correct,
 * which checks that the money and points are still there, books them back, and uses credit again
 * for the replacement. The two directions meet in the stored transaction: credit writes the points
 * and levels there that correct later needs to undo them.
 */
import type { Context } from 'hono';
import type { TopupReply } from '../../../../src/register/workspace/topup/topup';
import { money } from '../../../../src/shared/money/money';
import type { MemberCardAccount, TopupPlan } from '../../../../src/shared/records';
import type { TopupRow } from '../../../../src/shared/requests/service/loyalty';
import { requireRight, requireStore } from '../../access';
import { type LevelRow, withPrograms } from '../../card-programs';
import { momentOf, serviceId } from '../../device-work';
import {
  availablePoints,
  bookMoney,
  bookOnce,
  bookPoints,
  type MemberRow,
  refusal,
  type WalletRow,
} from '../../member-book';
import { bodyFields, queryOf } from '../../request-body';
import type { Received } from '../../routes';
import { type Family, newRoutes, type RequestContext, type Service } from '../../service';
import { notFound } from '../../service-error';
import type { Fields } from '../../store/records';
import { cardsAt, moneyMethods, plansFor } from './member-wallets';
import { memberOf } from './own-member';

type Call = Context<RequestContext>;
/**
 * Only the two amounts are certain, because a freely typed amount has no plan behind it. Code that
 * reads id, name or bonus_points needs a fallback.
 */
type Plan = Pick<TopupPlan, 'pay_amount' | 'credit_amount'> & Partial<TopupPlan>;

/**
 * Bounds freely typed amounts, and is itself still allowed. Stored plans do not pass this check.
 */
const LARGEST = 1_000_000_000;

/** Money onto members' cards, and back again when it was a mistake. */
export const memberTopups: Family = service => {
  const { records } = service;
  return newRoutes()
    .post('/api/members/:id{-?\\d+}/topups', async c => {
      requireRight(c.var.account, 'payments', 'create');
      const body = await bodyFields(c);
      return { data: bookOnce(service, body.request_id, () => topUp(service, c, body)) };
    })
    .get('/api/members/:id{\\d+}/topup-history', c => {
      requireRight(c.var.account, 'payments', 'read');
      const store = requireStore(c.var.account, queryOf(c).store_id);
      const where = { member_id: memberOf(service, c).id, transaction_type: 'topup' };
      // Newest bookings come first, by descending id, and the list ends after 50 without a cursor.
      const rows = records.list<TopupBooking>('wallet-transactions', { store, where, sort: '-id', limit: 50 });
      return { data: rows.map(row => ({ ...row, create_time: row.occurred_at ?? row.create_time })) };
    })
    .post('/api/members/:id{\\d+}/topups/:topup{\\d+}/reverse', async c => {
      requireRight(c.var.account, 'member_topup_corrections', 'update');
      const body = await bodyFields(c);
      // Reversal and replacement belong together: if the replacement is refused after the money
      // was booked back, the throw leaves together and the reversal is undone with it.
      return { data: records.together(() => correct(service, c, body)) };
    });
};

function topUp(service: Service, c: Call, body: Received<'POST /api/members/{id}/topups'>): TopupReply {
  const member = memberOf(service, c);
  const store = requireStore(c.var.account, body.store_id ?? c.req.header('X-Nalvo-Offline-Store-Id'));
  const cards = cardsAt(service, member, store);
  // Without a named card the member's first one is taken. A member without cards has an empty list
  // to search below, which leads to the refusal.
  const cardId = serviceId(service, c, 'member-cards', Number(body.member_card_account_id ?? cards[0]?.id ?? 0));
  const card = cards.find(({ id }) => id === cardId);
  if (!card) throw refusal('MEMBER_CARD_REQUIRED', 'Choose the member card to top up.');
  // A missing plan_id, or 0, means that the person typed an amount instead of choosing a plan.
  const plan = body.plan_id ? planOf(service, card, Number(body.plan_id)) : ownAmount(Number(body.amount));

  const key = String(body.payment_method_key ?? 'cash');
  const method = moneyMethods(service, store).find(method => method.key === key);
  if (!method) throw refusal('PAYMENT_METHOD', 'This payment method is not in use here.');
  // Without a tendered amount the exact price counts as received, so the change is 0. For a price
  // of 50 and 60 received, the reply names 10 as change.
  const tendered = money(Number(body.tendered_amount ?? plan.pay_amount));
  if (tendered < plan.pay_amount) throw refusal('TENDERED', 'The amount received must cover the top-up.');
  const done = credit(service, c, member, card, plan, {
    store_id: store,
    tender_method: key,
    payment_method_name: method.name,
    reference: String(body.reference ?? '').trim() || plan.name || null,
  });
  return { ...done, payment: { change_amount: money(tendered - plan.pay_amount) } };
}

/** Books a top-up with all that it brings: its value, its points, and the level that its plan stands for. */
function credit(service: Service, c: Call, member: MemberRow, card: MemberCardAccount, plan: Plan, how: Fields) {
  const { records } = service;
  if (!member.active) throw refusal('MEMBER_INACTIVE', 'This membership is inactive. It cannot be topped up.');
  if (card.frozen) throw refusal('MEMBER_CARD_FROZEN', 'This card is frozen. Unfreeze it before you top it up.');
  // The eligible flag is not a lasting property of the card: cardsAt works it out for one outlet,
  // so the card passed in must come from there.
  if (!card.active || !card.eligible || !card.prepaid_enabled)
    throw refusal('MEMBER_CARD', 'This card takes no top-ups at this outlet.');
  const by = { created_by: c.var.account.user.id, occurred_at: momentOf(service, c) };
  const { pay_amount, credit_amount, bonus_points = 0 } = plan;
  const cause = { transaction_type: 'topup', store_id: how.store_id as number | undefined, ...by };
  // A plan can stand for a level of the same card type. A typed amount has no plan id and asks for
  // plan 0, rather than dropping the condition and matching some unrelated level.
  const level = records.first<LevelRow>('member-card-levels', {
    where: { qualifying_topup_plan_id: plan.id ?? 0, card_type_id: card.card_type_id, active: true },
  });
  // The points and the level before and after are written onto the transaction, since plan and
  // level may change later and correct must undo what was given at the time. The cause is spread
  // after the caller's fields, so its transaction_type and store_id win.
  const { transaction } = bookMoney(service, card.id, credit_amount, {
    ...how,
    ...cause,
    paid_amount: pay_amount,
    plan_id: plan.id ?? null,
    bonus_points_snapshot: bonus_points,
    ...(level && { level_before: card.level?.id ?? null, level_given: level.id }),
  });
  // The public number contains the row's own id, so it can only be set once the row exists: id 42
  // becomes TOP-42. The points booked next refer to it.
  const named = records.change<WalletRow & { public_id?: string }>('wallet-transactions', transaction, {
    public_id: `TOP-${transaction.id}`,
  });
  if (bonus_points) bookPoints(service, member.id, bonus_points, { ...cause, reference: named.public_id });
  if (level) setLevel(service, member.id, card.id, level.id);
  // The member is read again because the booking and the level change came after the card was
  // passed in; the reply should show the card as it is now.
  const account = records
    .get<MemberRow>('members', member.id)!
    .member_cards!.find(({ id }) => id === card.id) as MemberCardAccount;
  return { account, plan, transaction: named };
}

function setLevel(service: Service, memberId: number, cardId: number, level: number | null): void {
  const member = service.records.get<MemberRow>('members', memberId)!;
  // The other cards pass through untouched. A level is put in by its id alone and null clears it;
  // the whole list then goes through withPrograms before it is stored.
  const cards = member.member_cards!.map(card =>
    card.id === cardId ? { ...card, level: level ? ({ id: level } as MemberCardAccount['level']) : null } : card,
  );
  service.records.change('members', member, withPrograms(service, cards));
}

function planOf(service: Service, card: MemberCardAccount, id: number): TopupPlan {
  // Searching only the plans offered for this card refuses an inactive plan, or one of another
  // card type, in the same way as an unknown id.
  const plan = plansFor(service, card).find(plan => plan.id === id);
  if (!plan) throw refusal('INVALID_TOPUP_PLAN', 'Choose an active top-up plan of this card.');
  return plan;
}

function ownAmount(amount: number): Plan {
  // NaN fails the comparisons, and an amount that money() would alter is refused instead of being
  // rounded silently. What passes is credited in full: 50 paid gives 50 on the card, without
  // bonus.
  if (!(amount > 0 && amount <= LARGEST && money(amount) === amount))
    throw refusal('INVALID_TOPUP_AMOUNT', 'Enter a valid top-up amount.');
  return { pay_amount: amount, credit_amount: amount };
}

type TopupBooking = WalletRow & TopupRow & { level_before?: number | null; level_given?: number };

/** Takes a wrong top-up back, and books the right one in its place. */
function correct(
  service: Service,
  c: Call,
  { reason, replacement_plan_id, store_id }: Received<'POST /api/members/{id}/topups/{topup}/reverse'>,
): object {
  const { records } = service;
  const member = memberOf(service, c);
  const store = requireStore(c.var.account, store_id);
  const topup = records.get<TopupBooking>('wallet-transactions', Number(c.req.param('topup')));
  // A missing row, a top-up of another member and a booking of another kind all get the same
  // answer.
  if (topup?.member_id !== member.id || topup.transaction_type !== 'topup') throw notFound('This top-up');
  if (topup.reversal_id) throw refusal('TOPUP_REVERSED', 'This top-up was already taken back.');
  const why = String(reason ?? '').trim();
  if (why.length < 3) throw refusal('REASON_REQUIRED', 'Say why the top-up is taken back.');
  // Zero is a known number of points and goes on. Only a transaction without any record of its
  // points is refused, because nobody could tell how many to take back.
  const points = topup.bonus_points_snapshot;
  if (points === null || points === undefined)
    throw refusal(
      'REWARD_UNKNOWN',
      'It is not known which points came with this top-up. Ask for a reviewed adjustment.',
    );

  const card = cardsAt(service, member, store).find(({ id }) => id === topup.member_card_account_id);
  // The balance must still cover the whole credit: with 80 left of a credit of 100, the reversal
  // is refused instead of leaving the card below zero.
  if (!card || card.balance < topup.amount)
    throw refusal('TOPUP_SPENT', 'Money of this top-up has been spent. It can no longer be taken back.');
  if (availablePoints(service, member, store) < points)
    throw refusal('POINTS_SPENT', 'Points of this top-up have been spent. It can no longer be taken back.');

  const { tender_method, payment_method_name, public_id } = topup;
  const how = { tender_method, payment_method_name };
  const cause = { transaction_type: 'adjustment', store_id: store, created_by: c.var.account.user.id, reference: why };
  // Credit and payment are turned round separately, because a plan may credit more than it costs:
  // an amount of 120 for a paid_amount of 100 becomes -120 and -100.
  const { transaction } = bookMoney(service, card.id, -topup.amount, {
    ...how,
    ...cause,
    paid_amount: -topup.paid_amount,
    reverses: public_id,
  });
  if (points) bookPoints(service, member.id, -points, cause);
  // This mark is what the check for reversal_id above finds, so a second attempt on the same
  // top-up is refused.
  records.change('wallet-transactions', topup, { reversal_id: transaction.id, reversal_reason: why });
  // The former level returns only while the card still has the one this top-up gave. A level set
  // since then stays.
  if (topup.level_given && card.level?.id === topup.level_given)
    setLevel(service, member.id, card.id, topup.level_before ?? null);
  if (!replacement_plan_id) return { transaction };

  // Balance and level have just changed, so member and card are read afresh. With the old card,
  // credit would note the withdrawn level as level_before of the replacement.
  const now = records.get<MemberRow>('members', member.id)!;
  const current = cardsAt(service, now, store).find(({ id }) => id === card.id)!;
  const plan = planOf(service, card, Number(replacement_plan_id));
  const replaced = credit(service, c, now, current, plan, { ...how, store_id: store, reference: plan.name });
  return { transaction, replacement: replaced.transaction };
}
