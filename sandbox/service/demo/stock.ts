import type { MoreRows } from './more-rows';
import { company, outlets } from './outlets';

const units = [
  ['Gram', 'g', 'weight'],
  ['Kilogram', 'kg', 'weight'],
  ['Mililiter', 'ml', 'volume'],
  ['Liter', 'l', 'volume'],
  ['Buah', 'pcs', 'count'],
].map(([name, symbol, unit_type], place) => ({ id: place + 1, company_id: company.id, name, symbol, unit_type }));

const categories = [
  ['Kopi & teh', 'KT', 'Biji, bubuk dan daun', '#7a4b2a'],
  ['Susu & krim', 'SK', 'Disimpan di bawah 4 °C', '#0969b5'],
  ['Gula & sirup', 'GS', null, '#b6533f'],
  ['Bahan dapur', 'BD', 'Beras, mi, bumbu dan lauk', '#0f766e'],
  ['Kemasan', 'KM', 'Gelas, tutup, sedotan dan kantong', '#58748a'],
] as const;

type Stocked = [name: string, category: number, unit: number, cost: number, stock: number, threshold: number];

const stocked: Stocked[] = [
  ['Biji kopi arabika Gayo', 1, 2, 185_000, 24.5, 10],
  ['Biji kopi robusta Lampung', 1, 2, 92_000, 31, 10],
  ['Teh melati', 1, 1, 120, 4200, 1500],
  ['Bubuk matcha', 1, 1, 950, 380, 500],
  ['Susu segar', 2, 4, 19_500, 46, 20],
  ['Susu oat', 2, 4, 42_000, 9, 12],
  ['Krim kental', 2, 4, 68_000, 6.5, 4],
  ['Gula aren cair', 3, 4, 38_000, 14, 6],
  ['Sirup pandan', 3, 4, 54_000, 3, 2],
  ['Gula pasir', 3, 2, 17_500, 25, 10],
  ['Beras', 4, 2, 14_200, 60, 25],
  ['Mi telur', 4, 2, 23_000, 12, 8],
  ['Telur ayam', 4, 5, 2100, 240, 90],
  ['Ayam fillet', 4, 2, 52_000, 18, 10],
  ['Gelas 16 oz', 5, 5, 850, 1400, 500],
  ['Sedotan kertas', 5, 5, 210, 320, 600],
];

const suppliers = [
  {
    ...{
      name: 'CV Sumber Susu Lembang',
      code: 'SUP-014',
      province: 'Jawa Barat',
      city: 'Bandung',
      district: 'Lembang',
    },
    ...{ address: 'Jl. Contoh Peternakan No. 128, Cikole', phone: '+62 22 5550 0128' },
    ...{ contact_first_name: 'Ratna', contact_last_name: 'Kusumawardhani', email: 'pesanan@sumbersusu.example' },
  },
  {
    ...{ name: 'Koperasi Kopi Gayo Mandiri', code: 'SUP-003', province: 'Aceh', city: 'Takengon' },
    ...{ contact_first_name: 'Iwan', contact_last_name: 'Saputra', phone: '+62 643 5550 0103' },
  },
  {
    ...{ name: 'UD Gula Aren Banyumas', code: 'SUP-007', province: 'Jawa Tengah', city: 'Banyumas' },
    ...{ contact_first_name: 'Slamet', phone: '+62 281 5550 0107' },
  },
  {
    ...{ name: 'PT Kemasan Hijau Nusantara', code: 'SUP-021', province: 'Banten', city: 'Tangerang Selatan' },
    ...{ contact_first_name: 'Melia', contact_last_name: 'Tan', email: 'melia@kemasanhijau.example' },
  },
  { name: 'Toko Es Kristal Menteng', code: 'SUP-009', province: 'DKI Jakarta', city: 'Jakarta Pusat', active: false },
];

/** What each outlet cooks with, and who brings it. */
export const stock: MoreRows = () => ({
  units,
  'ingredient-categories': perOutlet(categories, ([name, code, description, color], place) => ({
    ...{ name, code, description, color, sort_order: place + 1, active: true },
  })),
  ingredients: perOutlet(
    stocked,
    ([name, category, unit_id, cost_per_unit, stock_quantity, threshold], place, first) => ({
      ...{ name, unit_id, cost_per_unit, stock_quantity, low_stock_threshold: threshold, active: true },
      ...{ category_id: first * categories.length + category, sku: `BHN-${String(place + 1).padStart(3, '0')}` },
    }),
  ),
  suppliers: perOutlet(suppliers, supplier => ({ active: true, ...supplier })),
});

/** `before` is the number of outlets that come before: their rows have the ids before these. */
function perOutlet<Told>(told: readonly Told[], row: (told: Told, place: number, before: number) => object) {
  return outlets.flatMap(({ id: store_id }, before) =>
    told.map((each, place) => ({ id: before * told.length + place + 1, store_id, ...row(each, place, before) })),
  );
}
