/*
 * Draws a member card from a held card or from a card type. Colours go through the shared card
 * look before they enter the style, and the texts fall back step by step when the card lacks them.
 */
import { type CardColours, memberCardBackground, memberCardLook } from '../../shared/member-card-look';
import { html, type Markup, raw } from '../../shared/page/html';
import type { CardDiscountType, Flag, MemberCardLevel } from '../../shared/records';
import { tr } from '../../shell/texts/language';
import { number } from '../../shell/texts/money-text';

/** A card that somebody holds, or its type. */
export interface ShownCard extends CardColours {
  /**
   * Comes before card_name on the face; an empty name counts as none.
   */
  name?: string;
  card_name?: string;
  card_number?: string;
  level?: Pick<MemberCardLevel, 'name' | 'point_multiplier'> | null;
  discount_type?: CardDiscountType;
  discount_percent?: number;
  prepaid_enabled?: Flag;
}

/** A member card as its holder would see it. */
export function memberCardPreview(card: ShownCard, numberText = 'VIRTUAL MEMBER CARD'): Markup {
  const { level, name, card_name, card_number, prepaid_enabled } = card;
  // A level without a name is shown as plain membership, and its multiplier is then left out too.
  const rank = level?.name
    ? html`<span data-no-translate>${level.name} · ${number(level.point_multiplier)}× ${tr('POINTS')}</span>`
    : html`<span>${tr('MEMBER')}</span>`;
  // Takes the colours from the look helpers and not from the card, because this text goes into a
  // style attribute.
  const style = `background: ${memberCardBackground(card)}; color: ${memberCardLook(card).text}`;
  return html`<div class="member-card-face" style="${style}">
    <p><span data-no-translate>Kuvo POS</span>${raw(rank)}</p>
    <strong data-no-translate>${name || card_name || tr('Member Card')}</strong>
    <span data-no-translate>${card_number || tr(numberText)}</span>
    <p><span>${benefit(card)}</span><span>${tr(prepaid_enabled ? 'PREPAID' : 'ID CARD')}</span></p>
  </div>`;
}

/**
 * The percentage is read for that type alone: 10 gives "10% discount" in English. A missing type
 * reads as a plain membership card.
 */
function benefit({ discount_type, discount_percent }: ShownCard): string {
  if (discount_type === 'percentage') return `${number(discount_percent)}${tr('% discount')}`;
  return tr(discount_type === 'member_price' ? 'Member pricing' : 'Membership card');
}
