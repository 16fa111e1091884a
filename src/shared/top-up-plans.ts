import type { TopupPlan } from './records';

/** The kinds of cards that a plan is for; older ones name a single one. */
export function planCards({
  card_type_ids,
  card_type_id,
}: Pick<TopupPlan, 'card_type_ids' | 'card_type_id'>): number[] {
  return card_type_ids ?? (card_type_id === undefined ? [] : [card_type_id]);
}
