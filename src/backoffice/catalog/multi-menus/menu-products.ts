import { sizesOf } from '../../../shared/catalog/sizes';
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

/** Its sizes; for a product without any, the product itself. */
export function productChoices(product: MenuProduct): PriceChoice[] {
  const sizes = product.kind === 'combo' ? [] : sizesOf(product);
  if (!sizes.length) return [{ kind: 'base', id: 0, name: '', ...variantPrices(product) }];
  return sizes.map(({ option, variants }) => {
    const { id, name } = option ?? variants[0]!;
    return { kind: option ? 'option' : 'variant', id: Number(id), name, ...variantPrices(product, variants, option) };
  });
}
