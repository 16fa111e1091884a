import { money } from '../../../shared/money/money';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { MemberCardAccount, MemberWallet, PaymentMethod, TopupPlan } from '../../../shared/records';
import { readNumber } from '../../../shared/screen/fields';
import type { Services } from '../../../shared/screen/services';
import { topupText } from './topup-texts';

/** What the page hands to a top-up. */
export interface TopupContext extends Pick<Services, 'modal' | 'closeModal' | 'toast' | 'tr'> {
  wallet: Pick<MemberWallet, 'member' | 'cards'>;
  /** The card that is chosen at first. */
  cardId?: number | null;
  /** Those that bring money. */
  methods: PaymentMethod[];
  /** What the cashier has to know before anything else. */
  warning?: string | null;
  money: (amount: number) => string;
  icon: (name: string) => Markup;
  /** Where "Cancel" leads back to. */
  onBack?: (() => unknown) | null;
  /** Records the top-up; the same one, sent again after a lost reply, once only. */
  submit: (input: TopupInput) => Promise<TopupReply>;
  /** Prints the copies once more, where the outlet wants them. */
  printCopies?: ((reply: TopupReply) => unknown) | undefined;
}

export interface TopupInput {
  member_card_account_id: number;
  plan_id?: number;
  amount?: number;
  payment_method_key: string;
  tendered_amount: number;
  reference: string;
  /** The same as long as the rest is. */
  request_id: string;
}

/** What became of it; one that waits on the tablet has no public id yet. */
export interface TopupReply {
  plan: Pick<TopupPlan, 'pay_amount' | 'credit_amount'>;
  account: Pick<MemberCardAccount, 'balance'>;
  payment?: { change_amount?: number };
  transaction: { id: number; public_id?: string };
}

/** One top-up from its first dialog to its last. */
export interface Topup {
  readonly context: TopupContext;
  readonly say: (text: string) => string;
  card: MemberCardAccount;
  /** As typed; it stays while a plan is chosen. */
  custom: string;
  /** Empty for a custom amount. */
  planId: string;
  /** The last try. */
  sent?: { text: string; request_id: string };
}

export const LARGEST_TOPUP = 1_000_000_000;

export function chosenPlan({ card, planId }: Topup): TopupPlan | undefined {
  return card.plans?.find(({ id }) => String(id) === planId);
}

export function totalsOf(topup: Topup): { paid: number; credit: number; bonus: number } {
  const plan = chosenPlan(topup);
  const custom = readNumber(topup.custom) ?? 0;
  const { pay_amount = custom, credit_amount = custom, bonus_points = 0 } = plan ?? {};
  return { paid: Number(pay_amount), credit: Number(credit_amount), bonus: Number(bonus_points) };
}

export function isValidAmount(amount: number): boolean {
  return amount > 0 && amount <= LARGEST_TOPUP && money(amount) === amount;
}

/** Says why the card takes no top-up now; false then. */
export function isEligible({ card, context, say }: Topup): boolean {
  const { prepaid_enabled, eligible, active, frozen } = card;
  if (prepaid_enabled && eligible && active && !frozen) return true;
  const reason = prepaid_enabled
    ? 'This card is frozen, inactive, or unavailable at this outlet.'
    : 'Stored value is disabled for this card. Enable prepaid balance in Back office → Member → Member cards.';
  context.toast(say(reason), 'error');
  return false;
}

/** Whose card it is, and what it will hold. */
export function summary(topup: Topup): Markup {
  const { context, card, say } = topup;
  const { credit, bonus } = totalsOf(topup);
  const balance = Number(card.balance || 0);
  const shown = Number.isFinite(credit) ? credit : 0;
  const row = (label: string, text: string, className = '') =>
    html`<div class="${className}"><dt>${say(label)}</dt><dd>${text}</dd></div>`;
  return html`<strong data-no-translate>${context.wallet.member.name}</strong>
    <p class="quiet" data-no-translate>${card.card_name} · ${card.card_number}</p>
    <dl>
      ${raw(row('Current balance', context.money(balance)))}
      ${raw(row('Wallet credit', context.money(shown)))}
      ${raw(!!bonus && row('Bonus points', String(bonus)))}
      ${raw(row('Balance after top-up', context.money(money(balance + shown)), 'total'))}
    </dl>`;
}

export function noOrderNote(say: Topup['say']): Markup {
  const text = 'This adds stored value, not a sales order. No order tax or surcharge applies.';
  return html`<p class="quiet topup-note">${say(text)}</p>`;
}

export const textOf =
  ({ tr }: Pick<TopupContext, 'tr'>) =>
  (text: string): string =>
    topupText(text, tr);
