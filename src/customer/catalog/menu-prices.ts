import { money, sum } from '../../shared/money/money';
import { idr } from '../../shared/money/rupiah';
import { html, type Markup } from '../../shared/page/html';
import { comboAdditions } from '../../shared/prices/combo-price';
import { saleUnitSnapshot } from '../../shared/prices/sale-units';
import type {
  GuestComboSelection,
  ProductFee,
  PublicCombo,
  PublicItem,
  PublicOption,
  PublicVariant,
} from '../../shared/records';
import { amount } from '../frame/language';
import { state } from '../frame/menu-state';

/** What one order unit of an item costs this guest, without toppings. */
export function guestItemPrice(item: PublicItem, variants: PublicVariant[] = [], option?: PublicOption | null): number {
  const { general, member } = globalThis.NalvoVariantPricing!.prices(item, variants, option);
  const base = money(item.price_tier === 'member_price' ? member : general);
  if (item.price_tier !== 'percentage') return base;
  return money(base - money((base * Number(item.price_discount_percent ?? 0)) / 100));
}

/** A combo with what was chosen for it. A discount is in its own price already, but not in that of its choices. */
export function guestComboPrice(combo: PublicCombo, selections: readonly GuestComboSelection[] = []): number {
  const factor = combo.price_tier === 'percentage' ? 1 - Number(combo.price_discount_percent ?? 0) / 100 : 1;
  return money(Number(combo.display_price ?? combo.sell_price ?? 0) + comboAdditions(combo.items, selections) * factor);
}

/** "100 g per order unit" for what is sold by measure or time. */
export function saleUnitHint(item: PublicItem): Markup | '' {
  const unit = measuredQuantity(item);
  return unit && html`<span data-no-translate>${unit}</span> <span>per order unit</span>`;
}

/** How much so many order units are: "300 g". */
export function measuredQuantity(item: PublicItem, quantity = 1): string {
  const { kind, unit, amount: size } = saleUnitSnapshot(item);
  return kind === 'count' ? '' : `${amount(quantity * size)} ${unit}`;
}

/** What the product's own fees add to a price: "+ Rp2.500 item fee". */
export function itemFeeHint({ extra_fees = [] }: { extra_fees?: ProductFee[] }, price: number): Markup | '' {
  const { tax_enabled, extra_fee_enabled } = state.data?.checkout ?? {};
  const charged = extra_fees.filter(({ fee_type }) => (fee_type === 'tax' ? tax_enabled : extra_fee_enabled) !== false);
  const addition = sum(
    charged.map(({ calculation, value }) => (calculation === 'percentage' ? (price * value) / 100 : Number(value))),
  );
  return addition ? html`+ ${idr(addition)} <span>${charged.length > 1 ? 'item fees' : 'item fee'}</span>` : '';
}
