import { type Amount, money, readAmount } from '../money/money';
import type { SalesType } from '../records';
import { choiceRule, itemRule, type MenuSelection, menuConfig, type ProductKind } from './multi-menu';

/** The price for everybody, and the one for members if they have their own. */
interface CatalogPrices {
  general: Amount;
  member?: Amount;
}

/** A product's prices on the menu: set for the choice, else for the product, else adjusted from the catalog's. */
export function menuPrices<Prices extends CatalogPrices>(
  catalog: Prices,
  menu: SalesType | null | undefined,
  kind: ProductKind,
  id: number,
  selection?: MenuSelection | null,
): Prices | { general: number; member: number } {
  const rules = menuConfig(menu);
  if (!rules) return catalog;
  const product = itemRule(menu, kind, id);
  const choice = choiceRule(product, selection);
  const adjusted = (price: Amount, percent: Amount) => money(readAmount(price) * (1 + readAmount(percent) / 100));
  const general =
    choice?.general_price ?? product?.general_price ?? adjusted(catalog.general, rules.general_adjustment_percent);
  const member =
    choice?.member_price ??
    product?.member_price ??
    adjusted(catalog.member ?? catalog.general, rules.member_adjustment_percent);
  return { general: Math.max(0, readAmount(general)), member: Math.max(0, readAmount(member)) };
}
