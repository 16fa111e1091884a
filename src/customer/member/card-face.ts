import { isOff } from '../../shared/flags';
import { CARD_DESIGNS, cardBackground } from '../../shared/member-card-look';
import { html, type Markup, raw } from '../../shared/page/html';
import type { CardOffer, PublicCard } from '../../shared/records';
import { amount, tr } from '../frame/language';
import { companyOfPage } from './identity-choice';

type Card = Partial<PublicCard> & Partial<CardOffer>;

/** Whether a card does something here. A frozen one still shows what is on it. */
export function isUsable({ active, eligible }: Card): boolean {
  return !isOff(active) && !isOff(eligible);
}

/** A card as it lies in the hand: one of the member's, or one that could be. */
export function publicMemberCard(card: Card): Markup {
  const { level, card_name, name, card_number, prepaid_enabled } = card;
  const rank = level?.name ? `${level.name} · ${amount(level.point_multiplier)}× ${tr('POINTS')}` : tr('MEMBER');
  const badge = isUsable(card) ? (prepaid_enabled ? 'PREPAID' : 'ID CARD') : 'INACTIVE';
  const text = cssColour(card.text_color, '#ffffff');
  return html`<span class="card-face${!isUsable(card) && ' unavailable'}" data-no-translate style="background: ${publicCardBackground(card)}; color: ${text}">
    <span>${companyOfPage()}</span><span>${rank}</span>
    <b>${card_name ?? name}</b><span class="card-digits">${card_number ?? tr('VIRTUAL MEMBER CARD')}</span>
    <span>${benefitOf(card)}</span>${raw(html`<strong>${tr(badge)}</strong>`)}
  </span>`;
}

function benefitOf(card: Card): string {
  if (!isUsable(card)) return tr('Benefits unavailable here');
  if (card.discount_type === 'percentage') return tr(`${card.discount_percent}% discount`);
  return tr(card.discount_type === 'member_price' ? 'Member pricing' : 'Membership card');
}

export function publicCardBackground({ design, primary_color, secondary_color }: Card): string {
  return cardBackground({
    design: CARD_DESIGNS.find(known => known === design) ?? 'gradient',
    first: cssColour(primary_color, '#145787'),
    second: cssColour(secondary_color, '#0969b5'),
  });
}

const COLOUR = /^(#[\da-f]{3,8}|[a-z]+|(rgb|hsl)a?\([\d\s.,%/]+\))$/i;
/** These look like names of colours, but take over another style's. */
const BORROWED = /^(inherit|initial|unset|revert|currentcolor)$/i;

/** A stored colour if it is one and nothing else: it goes into a style. */
function cssColour(value: unknown, usual: string): string {
  const colour = String(value ?? '').trim();
  const isColour = COLOUR.test(colour) && !BORROWED.test(colour) && CSS.supports('color', colour);
  return isColour ? colour : usual;
}
