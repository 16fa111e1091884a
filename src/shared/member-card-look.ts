import type { CardDesign } from './records';

/** What decides how a member card looks; stored values can be anything. */
export interface CardColours {
  design?: string | null;
  primary_color?: string | null;
  secondary_color?: string | null;
  text_color?: string | null;
}

export const CARD_DESIGNS: readonly CardDesign[] = ['gradient', 'solid', 'diagonal', 'wave'];

const COLOUR = /^#[0-9a-f]{6}$/i;

/** A design that exists, and colours that may stand in a style. */
export function memberCardLook(card: CardColours): { design: CardDesign; first: string; second: string; text: string } {
  const colour = (value: unknown, usual: string) => (COLOUR.test(String(value)) ? String(value) : usual);
  return {
    design: CARD_DESIGNS.find(design => design === card.design) ?? 'gradient',
    first: colour(card.primary_color, '#145787'),
    second: colour(card.secondary_color, '#0969b5'),
    text: colour(card.text_color, '#ffffff'),
  };
}

/** The card's background as a style has it. */
export function memberCardBackground(card: CardColours): string {
  return cardBackground(memberCardLook(card));
}

/** The same of colours that were checked otherwise. */
export function cardBackground({
  design,
  first,
  second,
}: {
  design: CardDesign;
  first: string;
  second: string;
}): string {
  const gradient = `linear-gradient(135deg, ${first}, ${second})`;
  const designs: Record<CardDesign, string> = {
    gradient,
    solid: first,
    diagonal: `linear-gradient(135deg, ${first} 45%, ${second} 45%)`,
    wave: `radial-gradient(circle at 12% 120%, ${second} 44%, transparent 45%), ${gradient}`,
  };
  return designs[design];
}
