import { idr } from '../money/rupiah';
import type { OrderLine, Variant } from '../records';

/** Up to three letters for an item without a picture. */
export function itemInitials(name: unknown): string {
  const words = String(name ?? 'Item').split(/[^\p{L}\p{N}]+/u);
  const letters = words.filter(Boolean).map(word => [...word][0]);
  return (letters.slice(0, 3).join('') || 'I').toUpperCase();
}

/** An item's unnamed default option goes without saying. */
export function optionCaption(option: { name: string } | null | undefined): string {
  return isDefaultOption(option) ? '' : (option?.name ?? '');
}

/** The same of an order line, which knows its option by name. */
export function lineOptionCaption({ option_name }: { option_name?: string | null }): string {
  return optionCaption({ name: option_name ?? '' });
}

/** What was chosen for a line, and its price: where people pick one, two of the same name must not look alike. */
export function lineDetails(line: OrderLine): string {
  const parts = (line.combo_items ?? []).map(part =>
    [part.item_name, lineOptionCaption(part), part.variant_name].filter(Boolean).join(' / '),
  );
  const toppings = (line.toppings ?? []).map(({ topping_name, name }) => topping_name || name);
  const choices = [
    lineOptionCaption(line),
    line.variant_name,
    parts.join(' + '),
    toppings.join(' + '),
    line.notes,
    idr(line.unit_price),
  ];
  return choices.filter(Boolean).join(' · ');
}

export function isDefaultOption(option: { name: string } | null | undefined): boolean {
  return option?.name.trim().toLowerCase() === 'default_sku_name';
}

/** What was chosen, with what it is about: "50%" alone could be the sugar or the ice. */
export function selectedVariantName({ group_name, name }: Pick<Variant, 'group_name' | 'name'>): string {
  const group = group_name?.trim();
  return group ? `${group}: ${name}` : name;
}
