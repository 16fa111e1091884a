/*
 * Expands short tables into the records of units, ingredient categories, suppliers and
 * ingredients. The first three belong to the company and exist once, while each outlet gets its
 * own copy of every ingredient under its own ids. The tables refer to each other by number, and
 * for categories and suppliers that number is simply the position in the table. Stock documents
 * and recipes call `ingredientsOf` again and search it by name, so they rely on repeated calls
 * giving the same ids.
 */
import type { Ingredient, IngredientCategory, Store, Supplier, Unit } from '../../../src/shared/records';
import { firstId } from './catalog';
import type { MoreRows } from './more-rows';
import { company } from './outlets';

/** What the kitchens use, and who brings it. */
export const stock: MoreRows = ({ outlets }) => ({
  units: units.map(unit => ({ ...unit, company_id: company.id })),
  'ingredient-categories': categories.map(category => ({ ...category, company_id: company.id })),
  suppliers: suppliers.map(supplier => ({ ...supplier, company_id: company.id })),
  ingredients: outlets.flatMap(({ outlet }) => ingredientsOf(outlet).map(({ symbol: _unit, ...row }) => row)),
});

/**
 * Keeps the unit's symbol on each row because stock documents print it as the unit name; `stock`
 * drops it before the rows are stored. The id follows from the position in `ingredientRows`.
 */
export function ingredientsOf(outlet: Store): (Ingredient & { store_id: number })[] {
  return ingredients.map((ingredient, index) => ({
    ...ingredient,
    id: firstId(outlet, 100) + index,
    store_id: outlet.id,
  }));
}

const unit = (id: number, name: string, symbol: string, unit_type: Unit['unit_type']): Unit => ({
  id,
  name,
  symbol,
  unit_type,
});

/**
 * Must stand before `ingredients`, which looks up symbols here while the module loads. The ids are
 * the ones that `ingredientRows` names in its third column.
 */
const units = [
  unit(1, 'Kilogram', 'kg', 'weight'),
  unit(2, 'Gram', 'g', 'weight'),
  unit(3, 'Liter', 'l', 'volume'),
  unit(4, 'Mililiter', 'ml', 'volume'),
  unit(5, 'Butir', 'btr', 'count'),
  unit(6, 'Lembar', 'lbr', 'count'),
  unit(7, 'Sachet', 'sct', 'count'),
  unit(8, 'Karung 25 kg', 'krg', 'custom'),
  unit(9, 'Dus isi 12', 'dus', 'custom'),
];

type CategoryRow = [name: string, code: string, color: string, description?: string];

/**
 * The position, counted from 1, becomes both id and sort order, and `ingredientRows` refers to it.
 * A row put in the middle would shift ingredients into the wrong category.
 */
const categoryRows: CategoryRow[] = [
  ['Biji kopi', 'KOP', '#7a5a22', 'Sangrai sendiri, dipakai dalam tiga minggu'],
  ['Susu & krim', 'SUS', '#0969b5'],
  ['Sirup & gula', 'SIR', '#b6533f'],
  ['Teh & cokelat', 'TEH', '#0f766e'],
  ['Bahan dapur', 'DPR', '#8a5a00', 'Beras, telur, sayur dan bumbu'],
  ['Kemasan', 'KMS', '#58748a', 'Gelas, tutup, sedotan dan tas'],
];

const categories = categoryRows.map(
  ([name, code, color, description], index): IngredientCategory => ({
    id: index + 1,
    name,
    code,
    color,
    description: description ?? null,
    sort_order: index + 1,
    active: true,
  }),
);

/**
 * Cost, stock and threshold are all per the given unit: Teh hitam is counted in grams, so it costs
 * 165 a gram and 1,800 of them are in stock.
 */
type IngredientRow = [name: string, category: number, unit: number, cost: number, inStock: number, low: number];

/**
 * Three rows are below their threshold: Kopi Toraja (3.25 of 5), Susu oat (9 of 10) and Cabai
 * merah (2.2 of 3). Stock documents and recipes find ingredients by these names, so a new name
 * must be changed there too.
 */
const ingredientRows: IngredientRow[] = [
  ['Kopi Gayo', 1, 1, 185_000, 14.5, 5],
  ['Kopi Toraja', 1, 1, 210_000, 3.25, 5],
  ['Kopi Flores Bajawa', 1, 1, 195_000, 8, 4],
  ['Susu segar', 2, 3, 21_500, 38, 20],
  ['Susu oat', 2, 3, 46_000, 9, 10],
  ['Krim kocok', 2, 3, 78_000, 4.5, 2],
  ['Gula aren cair', 3, 3, 52_000, 11, 6],
  ['Sirup vanila', 3, 3, 96_000, 3, 2],
  ['Teh hitam', 4, 2, 165, 1_800, 500],
  ['Matcha', 4, 2, 1_150, 420, 250],
  ['Beras', 5, 1, 14_800, 62, 25],
  ['Telur ayam', 5, 5, 2_300, 148, 60],
  ['Ayam fillet', 5, 1, 54_000, 12.5, 8],
  ['Cabai merah', 5, 1, 61_000, 2.2, 3],
  ['Gelas 12 oz', 6, 6, 950, 1_240, 400],
  ['Tas kertas', 6, 6, 1_400, 310, 150],
];

/**
 * An unknown unit id throws here on loading, whereas a wrong category id passes unnoticed. The
 * first row gets the sku BHN-001.
 */
const ingredients = ingredientRows.map(
  (
    [name, category_id, unit_id, cost_per_unit, stock_quantity, low_stock_threshold],
    index,
  ): Omit<Ingredient, 'id'> => ({
    name,
    sku: `BHN-${String(index + 1).padStart(3, '0')}`,
    category_id,
    unit_id,
    cost_per_unit,
    symbol: units.find(({ id }) => id === unit_id)!.symbol,
    stock_quantity,
    initial_quantity: stock_quantity,
    inventory_warning_enabled: true,
    low_stock_threshold,
  }),
);

type SupplierRow = [name: string, address: string, district: string, city: string, province: string, contact: string];

const supplierRows: SupplierRow[] = [
  ['Kebun Kopi Gayo Sejahtera', 'Jl. Contoh Takengon No. 8', 'Bebesen', 'Aceh Tengah', 'Aceh', 'Rahmat Alamsyah'],
  ['Susu Lembah Hijau', 'Jl. Contoh Pangalengan No. 21', 'Pangalengan', 'Bandung', 'Jawa Barat', 'Neng Kartika'],
  ['Gula Aren Ibu Sumi', 'Kampung Contoh RT 02/05', 'Cikotok', 'Lebak', 'Banten', 'Sumi'],
  ['Teh Puncak Contoh', 'Jl. Contoh Raya Puncak Km 84', 'Cisarua', 'Bogor', 'Jawa Barat', 'Asep Gunawan'],
  ['Pasar Segar Menteng', 'Blok C No. 17–19', 'Menteng', 'Jakarta Pusat', 'DKI Jakarta', 'Bu Tuti'],
  ['Telur Makmur Jaya', 'Jl. Contoh Peternakan No. 3', 'Blitar', 'Blitar', 'Jawa Timur', 'Slamet Riyanto'],
  ['Kemasan Rapi', 'Kawasan Industri Contoh Blok F2', 'Cikarang Barat', 'Bekasi', 'Jawa Barat', 'Linda Halim'],
  ['Roti Pagi Kemang', 'Jl. Contoh Kemang Timur No. 60', 'Mampang', 'Jakarta Selatan', 'DKI Jakarta', 'Yosef'],
  ['Rempah Nusantara Contoh', 'Jl. Contoh Pelabuhan No. 11', 'Semampir', 'Surabaya', 'Jawa Timur', 'Hana Maryam'],
];

/**
 * The position gives the id that stock documents use as their supplier. Index 7, the supplier with
 * id 8, is the only inactive one, and no stock document names it.
 */
export const suppliers = supplierRows.map(([name, address, district, city, province, contact], index): Supplier => {
  // Everything after the first word becomes the last name, so a contact of one word gets an empty
  // one.
  const [first, ...last] = contact.split(' ');
  return {
    id: index + 1,
    name,
    code: `SUP-${String(index + 1).padStart(3, '0')}`,
    address,
    district,
    city,
    province,
    contact_first_name: first!,
    contact_last_name: last.join(' '),
    phone: `+62 21 5550 3${String(index + 1).padStart(3, '0')}`,
    email: `pesan@${name.toLowerCase().replace(/\W+/g, '')}.example`,
    active: index !== 7,
  };
});
