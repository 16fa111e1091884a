import { variantPrices } from '../../../shared/prices/variant-pricing';
import type { Item, Option, Variant } from '../../../shared/records';

/** What a menu can sell: an item with its own options and variants, or a combo. */
export interface MenuProduct
  extends Pick<Item, 'id' | 'name' | 'sku' | 'image_url' | 'category_id' | 'sell_price' | 'member_price'>,
    Pick<Item, 'effective_sell_price' | 'effective_member_price'> {
  kind: 'item' | 'combo';
  options?: Option[];
  variants?: Variant[];
}

/** What has a price of its own within a product; one without such choices has its base. */
export interface PriceChoice {
  kind: 'base' | 'option' | 'variant';
  id: number;
  name: string;
  general: number;
  member: number;
}

/** Options, then the variants that set a price; for a product with neither, the product itself. */
export function productChoices(product: MenuProduct): PriceChoice[] {
  const { kind, options = [], variants = [] } = product;
  const choices: PriceChoice[] =
    kind === 'combo'
      ? []
      : [
          ...options.map(option => ({
            kind: 'option' as const,
            id: Number(option.id),
            name: option.name,
            ...variantPrices(product, null, option),
          })),
          ...variants
            .filter(({ general_price }) => (general_price ?? '') !== '')
            .map(variant => ({
              kind: 'variant' as const,
              id: Number(variant.id),
              name: variant.name,
              ...variantPrices(product, variant),
            })),
        ];
  return choices.length ? choices : [{ kind: 'base', id: 0, name: '', ...variantPrices(product) }];
}
