/*
 * Makes any number of shop goods for one outlet, each derived from its index alone, so the same
 * count gives the same goods. They are spread in turn over the catalog's categories, of which
 * there must be at least one.
 */
import type { Store } from '../../../src/shared/records';
import { type Catalog, type CatalogItem, shopBarcode } from './catalog';

const first = 100_001;
const kinds = ['Keripik', 'Biskuit', 'Sirup', 'Selai', 'Teh', 'Kopi', 'Cokelat', 'Kue Kering', 'Madu', 'Sambal'];
const tastes = ['Pandan', 'Kelapa', 'Jahe', 'Nangka', 'Salak', 'Durian', 'Srikaya', 'Kurma', 'Kayu Manis', 'Aren'];
const towns = ['Garut', 'Malang', 'Solo', 'Medan', 'Bogor', 'Ubud', 'Manado', 'Tegal', 'Ambon', 'Kudus'];
const packs = ['100 g', '150 g', '200 g', '250 g', '500 g', 'Kotak', 'Botol', 'Kaleng', 'Isi 6', 'Isi 12'];

/** Shelves full of goods, to see how the program bears a large shop. */
export function manyProducts(outlet: Store, catalog: Catalog, count: number): CatalogItem[] {
  const categories = catalog.categories.map(category => category.id);
  return Array.from({ length: count }, (_, index): CatalogItem => {
    // The decimal digits of the index pick the four words: 1234 gives kind 4, taste 3, town 2 and
    // pack 1, "Teh Nangka Solo 150 g". That makes 10_000 different names; from there on a number
    // is added, beginning with 2.
    const digit = (place: number) => Math.floor(index / 10 ** place) % 10;
    const name = `${kinds[digit(0)]} ${tastes[digit(1)]} ${towns[digit(2)]} ${packs[digit(3)]}`;
    return {
      id: first + index,
      store_id: outlet.id,
      category_id: categories[index % categories.length]!,
      sort_order: first + index,
      name: index < 10_000 ? name : `${name} ${Math.floor(index / 10_000) + 1}`,
      name_zh: '',
      name_ko: '',
      name_ja: '',
      sku: `T${String(index + 1).padStart(5, '0')}`,
      barcode: shopBarcode(first + index),
      sell_price: 8_000 + (index % 97) * 1_000,
      min_order: 1,
      is_for_sale: true,
      menu_access_json: '{}',
    };
  });
}
