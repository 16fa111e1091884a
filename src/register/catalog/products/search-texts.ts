import type { CatalogIndex, GridData } from '../catalog-index';
import type { Product } from './product-order';
import { posComboSearchText, posItemSearchText } from './product-search-text';

type Lists = Pick<CatalogIndex, 'options' | 'variants' | 'barcodes'>;

interface KnownTexts extends Lists {
  texts: string[];
}

/** Made once for as long as the products and their choices stay the same. */
const knownTexts = new WeakMap<readonly Product[], KnownTexts>();

/** What each of the products is found by, in their order. */
export function searchTexts(data: GridData, products: readonly Product[], index: CatalogIndex): readonly string[] {
  const { texts } = textsOf(products, index);
  while (texts.length < products.length) addText(texts, data, products, index);
  return texts;
}

/** A large catalog's texts take a while to make, so that is done between presses; false when there are more. */
export function prepareSearchTexts(
  data: GridData,
  products: readonly Product[],
  index: CatalogIndex,
  milliseconds: number,
): boolean {
  const { texts } = textsOf(products, index);
  const end = performance.now() + milliseconds;
  while (texts.length < products.length) {
    if (texts.length % 50 === 0 && performance.now() > end) return false;
    addText(texts, data, products, index);
  }
  return true;
}

function addText(texts: string[], data: GridData, products: readonly Product[], index: CatalogIndex): void {
  const product = products[texts.length]!;
  texts.push(product.kind === 'item' ? posItemSearchText(data, product.row, index) : posComboSearchText(product.row));
}

function textsOf(products: readonly Product[], { options, variants, barcodes }: CatalogIndex): KnownTexts {
  const known = knownTexts.get(products);
  if (known?.options === options && known.variants === variants && known.barcodes === barcodes) return known;
  const fresh = { options, variants, barcodes, texts: [] };
  knownTexts.set(products, fresh);
  return fresh;
}
