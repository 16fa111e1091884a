/*
 * Applies member writes to the register's saved data while they wait for the service: gifts, card
 * top-ups, and giving or taking away a card. The exported change functions find their member
 * through memberOf, write to the row that it hands back and build the reply from the result. A
 * top-up settles the plan first, then a card that can take it, and throws before a balance moves.
 * numberCard works on the request body alone, and newCard uses the number that it leaves there.
 */
import type { TopupReply } from '../../register/workspace/topup/topup';
import { isOff } from '../../shared/flags';
import { money } from '../../shared/money/money';
import type { Member, MemberCardAccount, OfflineViews, TopupPlan } from '../../shared/records';
import { CodedError } from '../../shared/requests/coded-error';
import { sameId } from '../../shared/row-by-id';
import { loyalty } from '../../subsystems';
import { addPoints, isPlanFor, withCardBalance } from '../member-balances';
import { type ChangeReply, type Fields, type OfflineChange, savedRow } from './change';

/**
 * Inclusive limit for an amount that the cashier enters. The amounts of saved plans are not held
 * against it.
 */
const LARGEST_TOPUP = 1_000_000_000;

/** Points are there at once; other gifts come from the service. */
export function giveGift(change: OfflineChange): ChangeReply<object> {
  const { type, points, quantity } = change.body;
  const member = memberOf(change);
  if (member && type === 'points') addPoints(member, Number(points || 0));
  return { data: { type, points: Number(points || 0), quantity: Number(quantity || 0), offline_pending: true } };
}

/** Money onto a member's card. */
export function topUp(change: OfflineChange): ChangeReply<TopupReply & { offline_pending: true }> {
  const { body, localId, capturedAt } = change;
  const member = memberOf(change);
  // The plan comes before the card because it decides which cards are eligible.
  const plan = topupPlan(change);
  const card = chosenCard(member, plan, Number(body.member_card_account_id || 0));
  if (!member || !card) throw new CodedError('MEMBER_CARD_REQUIRED', 'Choose the member card to top up.');
  // The credit counts, not the price: a card at 50,000 with a plan that costs 100,000 and credits
  // 110,000 ends at 160,000.
  const account = withCardBalance(member, card, money(Number(card.balance || 0) + Number(plan.credit_amount)));
  addPoints(member, Number(plan.bonus_points || 0));
  const transaction = { id: localId, create_time: capturedAt };
  return { data: { account, plan, transaction, offline_pending: true } };
}

/** Without an id for an amount that the cashier entered. */
type Plan = Pick<TopupPlan, 'pay_amount' | 'credit_amount' | 'bonus_points' | 'card_type_ids' | 'card_type_id'> & {
  id: number | null;
};

function topupPlan({ data, body }: OfflineChange): Plan {
  const { plan_id, amount } = body;
  // An amount is read only when no plan is named. A missing one becomes NaN, which ownAmount
  // refuses.
  if (plan_id === undefined || plan_id === null || plan_id === '') return ownAmount(Number(amount));
  const plan = programsOf(data).topupPlans?.find(({ id }) => sameId(id, plan_id));
  if (!plan || isOff(plan.active)) throw new CodedError('INVALID_TOPUP_PLAN', 'Choose an active top-up plan.');
  return plan;
}

function ownAmount(amount: number): Plan {
  // NaN and 0 fail the first comparison. The last one refuses an amount that money would alter.
  const whole = amount >= 0.01 && amount <= LARGEST_TOPUP && money(amount) === amount;
  if (!whole) throw new CodedError('INVALID_TOPUP_AMOUNT', 'Enter a valid top-up amount.');
  return { id: null, pay_amount: amount, credit_amount: amount, bonus_points: 0 };
}

/** The card that was named, else the only one that can take the plan. */
function chosenCard(member: Member | undefined, plan: Plan, id: number): MemberCardAccount | undefined {
  // A named card must pass these tests too. An entered amount has no plan id and so skips
  // isPlanFor.
  const eligible = (member?.member_cards ?? []).filter(
    card =>
      !isOff(card.eligible) &&
      !isOff(card.active) &&
      !card.frozen &&
      card.prepaid_enabled &&
      (plan.id === null || isPlanFor(plan, card)),
  );
  // Without an id, two eligible cards give undefined just as none does, and topUp then asks for a
  // choice.
  return id ? savedRow(eligible, id) : eligible.length === 1 ? eligible[0] : undefined;
}

/** Gives a member a card, or takes one away. */
export function changeMemberCard(
  change: OfflineChange,
): ChangeReply<MemberCardAccount | null> & { cards: MemberCardAccount[] } {
  const member = memberOf(change);
  if (!member) return { data: null, cards: [] };
  const { card_type_id, member_card_account_id } = change.body;
  const before = member.member_cards ?? [];
  const card = card_type_id ? newCard(change, member) : null;
  const removed = card ? undefined : savedRow(before, Number(member_card_account_id));
  // The service would refuse both, long after the cashier has read that it is done.
  if (card && change.data.members?.some(({ member_cards = [] }) => hasNumber(member_cards, card.card_number)))
    throw new CodedError('CARD_NUMBER', 'Another member has a card with this number.');
  // When a card is being given, removed is undefined, so the balance reads as 0 and this passes.
  if (Number(removed?.balance ?? 0) > 0)
    throw new CodedError('MEMBER_CARD_BALANCE', 'Spend or refund the card balance before removing it.');
  const cards = card ? [...before, card] : before.filter(one => one !== removed);
  // member_card follows the first in the list: a new card becomes it only if there was none
  // before, and removing the last card leaves null.
  Object.assign(member, { member_cards: cards, member_card: cards[0] ?? null });
  return { data: card, cards };
}

function hasNumber(cards: readonly MemberCardAccount[], number: string): boolean {
  return cards.some(({ card_number }) => card_number === number);
}

/** A new card has its number from the start. */
export function numberCard(body: Fields): void {
  // A blank number counts as none; one that was typed stays.
  if (body.card_type_id && !String(body.card_number ?? '').trim()) body.card_number = loyalty.randomMemberCardNumber();
}

function newCard({ data, body, localId, mutationId }: OfflineChange, member: Member): MemberCardAccount {
  const card_type_id = Number(body.card_type_id);
  const type = programsOf(data).cards?.find(({ id }) => Number(id) === card_type_id);
  // Without a number in the body, a localId of -12 gives OFF-12, and longer ids keep their last
  // eight digits. An unknown card type leaves prepaid off, so chosenCard passes the card over.
  return {
    id: localId,
    member_id: member.id,
    card_type_id,
    card_number: String(body.card_number ?? '').trim() || `OFF-${String(Math.abs(localId)).slice(-8)}`,
    card_name: type?.name || 'Member card',
    balance: 0,
    active: true,
    eligible: true,
    prepaid_enabled: !!type?.prepaid_enabled,
    offline_pending: true,
    offline_mutation_id: mutationId,
  };
}

function memberOf({ data, id, edit }: OfflineChange): Member | undefined {
  const member = data.members?.find(member => Number(member.id) === id);
  return member && edit(member);
}

function programsOf({ offlineViews }: OfflineChange['data']): NonNullable<OfflineViews['memberPrograms']> {
  // Without saved programs, topupPlan finds no plan and newCard falls back to its defaults.
  return offlineViews?.memberPrograms ?? {};
}
