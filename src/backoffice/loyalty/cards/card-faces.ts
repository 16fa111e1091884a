import { type CardColours, memberCardBackground } from '../../../shared/member-card-look';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { CardDesign, MemberCardType, TopupPlan } from '../../../shared/records';

/** Ready-made looks: the design, and its two colours. */
export const presets: readonly (readonly [design: CardDesign, primary: string, secondary: string])[] = [
  ['gradient', '#145787', '#0969b5'],
  ['solid', '#145787', '#145787'],
  ['diagonal', '#173b57', '#278ac0'],
  ['wave', '#0969b5', '#69c6f5'],
  ['gradient', '#278ac0', '#69c6f5'],
];

/** A small picture of a card, or a large one. */
export function face(card: CardColours, large = false): Markup {
  return html`<span class="card-swatch${large && ' large'}" aria-hidden="true" style="background: ${memberCardBackground(card)}"></span>`;
}

type Benefit = Pick<MemberCardType, 'discount_type' | 'discount_percent' | 'discount_scope'>;

/** What holders of a card pay less. */
export function rule(
  card: Benefit,
  say = String as (text: string) => string,
  number = String as (value: number) => string,
): string {
  if (card.discount_type === 'member_price') return say('Member Price');
  if (card.discount_type !== 'percentage') return say('No card discount');
  const scope = say(card.discount_scope === 'selected' ? 'Selected items' : 'All eligible items');
  return `${number(card.discount_percent)}% ${say('OFF')} (${scope})`;
}

/** What a plan gives beyond the money paid. */
export function planGift({ credit_amount, pay_amount }: Pick<TopupPlan, 'credit_amount' | 'pay_amount'>): number {
  return Number(credit_amount) - Number(pay_amount);
}

/** Something chosen by a label with a tick, as merchants name it. */
export function tickLine(name: string, value: string | number, label: Markup, more?: Markup): Markup {
  return html`<label class="tick-line"><input type="checkbox" class="tick-box" name="${name}" value="${value}" ${raw(more)}><span>${raw(label)}</span></label>`;
}
