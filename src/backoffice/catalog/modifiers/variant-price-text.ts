import type { SharedVariantItem } from '../catalog-records';
import type { Modifier, ModifierOptions } from './modifier-records';

type Price = number | null | undefined;

/**
 * What a variant costs, over all items that have it: "Rp20.000 – Rp25.000". Members pay the general price where there is
 * none of their own.
 */
export function variantPriceText(
  variant: Modifier,
  tier: 'general_price' | 'member_price',
  { tr = String, idr = String }: Pick<ModifierOptions, 'tr' | 'idr'>,
): string {
  const range = (amounts: number[]) => {
    const [lowest, highest] = [Math.min(...amounts), Math.max(...amounts)];
    return lowest === highest ? idr(lowest) : `${idr(lowest)} – ${idr(highest)}`;
  };
  const sources = sourcesOf(variant);
  const prices = sources
    .filter(({ general_price }) => isSet(general_price))
    .map(source => Number(isSet(source[tier]) ? source[tier] : source.general_price));
  const unpriced = sources.filter(({ general_price }) => !isSet(general_price));
  const adjustments =
    tier === 'general_price' ? unpriced.map(({ price_delta }) => Number(price_delta) || 0).filter(Boolean) : [];
  return [
    prices.length && range(prices),
    unpriced.length > adjustments.length && tr('No price change'),
    adjustments.length && `${tr('Existing price adjustment')}: ${range(adjustments)}`,
  ]
    .filter(Boolean)
    .join(' · ');
}

/** Its prices on each item, as far as the list tells them. */
function sourcesOf(variant: Modifier): Pick<SharedVariantItem, 'general_price' | 'member_price' | 'price_delta'>[] {
  const items = variant.shared_items ?? [];
  return items.length && items.every(item => Object.hasOwn(item, 'general_price')) ? items : [variant];
}

function isSet(price: Price): boolean {
  return price !== null && price !== undefined && String(price) !== '';
}
