/*
 * Sorts variants into groups by name in one pass, then tightens the rules of groups that hold a
 * variant with a final price. Groups and their values keep the order in which they first appear.
 */
import type { PublicVariant, Variant } from '../records';
import { setsPrice } from './variant-pricing';

/** Variants to choose among. */
export interface VariantGroup<Choice extends PublicVariant = Variant> {
  key: string;
  name: string;
  selection_type: 'single' | 'multiple';
  is_required: boolean;
  values: Choice[];
}

export function groupedItemVariants<Choice extends PublicVariant>(variants: readonly Choice[]): VariantGroup<Choice>[] {
  const groups = new Map<string, VariantGroup<Choice>>();
  for (const variant of variants) {
    const name = (variant.group_name ?? '').trim();
    // " Size" and "size" share a group, shown under the first spelling.
    const key = name.toLowerCase();
    const { selection_type = 'single', is_required } = variant;
    // The group's first variant decides its rules; later ones only add themselves.
    if (!groups.has(key)) groups.set(key, { key, name, selection_type, is_required: !!is_required, values: [] });
    groups.get(key)!.values.push(variant);
  }
  for (const group of groups.values()) {
    // A variant that sets the final price can't be left out, nor stand beside another one.
    if (group.values.some(setsPrice)) Object.assign(group, { selection_type: 'single', is_required: true });
  }
  return [...groups.values()];
}
