/*
 * Works out everything a product card shows, as plain values without touching the page. Names,
 * availability and price are each found by a helper that treats items and combos differently where
 * needed, using the context that the cards of a repaint share. The card then compares the new face
 * with its last one field by field and changes only what differs.
 */
import { language, tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { type memberCardBenefit, posComboPrice } from '../../ticket/prices/client-pricing';
import { posItemPriceRange } from '../../ticket/prices/item-price-range';
import { saleUnitHint } from '../../ticket/prices/line-measures';
import type { CatalogIndex, GridData } from '../catalog-index';
import { comboSaleAvailability, itemSaleAvailability } from '../selling/sale-availability';
import type { TicketAccess } from '../ticket-access';
import type { Product } from './product-order';

/** What all cards of one repaint share. */
export interface CardContext {
  data: GridData;
  index: CatalogIndex;
  access: TicketAccess;
  /**
   * The moment at which an item's availability is judged; the check for combos isn't given it.
   */
  at: number;
  benefit: ReturnType<typeof memberCardBenefit>;
}

/** What a product's card says. An empty text is left out. */
export interface CardFace {
  /**
   * Kept so that a card can have its face worked out again from the same product when the clock
   * moves on.
   */
  product: Product;
  kind: Product['kind'];
  id: number;
  available: boolean;
  status: string;
  picture: string;
  badge: string;
  category: string;
  name: string;
  secondName: string;
  /**
   * Lines joined into one string, because an array would differ from the previous face at every
   * comparison.
   */
  notes: string;
  statusLabel: string;
  /**
   * Ends in a space when filled, as it stands directly before the price.
   */
  from: string;
  price: string;
}

export function cardFace(product: Product, context: CardContext): CardFace {
  const { kind, row } = product;
  const { primary, secondary } = productNames(row);
  const { available, status, label } = availabilityOf(product, context);
  const { active, from } = priceOf(product, context);
  return {
    product,
    kind,
    id: row.id,
    available,
    status,
    picture: row.image_url ?? '',
    badge: kind === 'combo' ? tr('Combo') : row.is_recommended ? `★ ${tr('Recommended')}` : '',
    category: context.index.categories.get(Number(row.category_id))?.name ?? tr('Uncategorised'),
    name: primary,
    secondName: secondary,
    notes: notes(product).join('\n'),
    statusLabel: label,
    from: from ? `${tr('From')} ` : '',
    price: idr(active),
  };
}

/** Which of its names a product shows in the cashier's language. */
export function productNames(row: Product['row']): { primary: string; secondary: string } {
  const names = globalThis.NalvoPosMenuLanguage?.labels(row, language());
  if (names) return names;
  const { name, bilingual_name } = row as { name: string; bilingual_name?: string };
  // A second name equal to the first is left out rather than shown twice.
  return { primary: name, secondary: bilingual_name && bilingual_name !== name ? bilingual_name : '' };
}

function availabilityOf({ kind, row }: Product, { data, index, access, at }: CardContext) {
  return kind === 'combo'
    ? comboSaleAvailability(data, row, index, access)
    : itemSaleAvailability(row, at, index, {}, access);
}

/** What the cashier should know about the quantity. */
function notes({ kind, row }: Product): string[] {
  // A missing, zero or unreadable minimum counts as 1 and gives no note; a minimum of 3 does give
  // one.
  const minimum = Number(row.min_order) || 1;
  return [
    minimum > 1 ? `${tr('Minimum order')} ${number(minimum)}` : '',
    kind === 'item' ? saleUnitHint(row) : '',
  ].filter(Boolean);
}

/**
 * A combo has one price, so it never gets the word before it; for an item the price range decides.
 */
function priceOf({ kind, row }: Product, { data, index, benefit }: CardContext) {
  return kind === 'combo'
    ? { active: posComboPrice(row, undefined, [], benefit), from: false }
    : posItemPriceRange(data, row, index, benefit);
}
