/*
 * Turns two hand-written tables into posted stock documents for the first outlet and derives the
 * stock rows that belong to them. Building a document also records a move for each of its lines,
 * so both tables must be built before the stock rows are worked out from those moves. The rows
 * start from an opening quantity calculated backwards, so that they add up to what the ingredient
 * or item has now. Recipe lines don't depend on any of this and are made for each outlet.
 */
import type { GoodsLine } from '../../../src/backoffice/inventory/goods/goods-records';
import type { IngredientLine } from '../../../src/backoffice/inventory/ingredients/ingredient-document-editor';
import { totalsOf } from '../families/inventory/stock-documents';
import { type StockMove, stockRow } from '../stock-book';
import { firstId } from './catalog';
import type { Row } from './demo-business';
import type { MoreRows, OutletStory } from './more-rows';
import { company } from './outlets';
import { recipes } from './recipes';
import { ingredientsOf, suppliers } from './stock';

const DAY = 86_400_000;

/**
 * Days count back from now, and the supplier is an id in `suppliers`. Each name must match an
 * ingredient or an item of the first outlet exactly. Returns and losses are written as positive
 * amounts, while an adjustment carries its own sign.
 */
type Written = [
  days: number,
  reason: string,
  supplier: number | null,
  notes: string,
  lines: [name: string, amount: number][],
];

/**
 * The position gives a document its id and number, so a row put in the middle renumbers those
 * after it. The order need not follow the dates.
 */
const ofIngredients: Written[] = [
  [
    1,
    'purchase',
    2,
    'Susu pagi',
    [
      ['Susu segar', 20],
      ['Krim kocok', 2],
    ],
  ],
  [
    4,
    'purchase',
    1,
    '',
    [
      ['Kopi Gayo', 10],
      ['Kopi Flores Bajawa', 5],
    ],
  ],
  [
    9,
    'purchase',
    5,
    'Pasar hari Jumat',
    [
      ['Beras', 25],
      ['Cabai merah', 3],
      ['Ayam fillet', 8],
    ],
  ],
  [3, 'return', 5, 'Cabai layu, ditukar minggu depan', [['Cabai merah', 1.5]]],
  [2, 'loss', null, 'Jatuh di dapur', [['Telur ayam', 6]]],
  [6, 'profit', null, 'Ketemu di gudang atas', [['Gelas 12 oz', 50]]],
];

const ofGoods: Written[] = [
  [2, 'purchase', 7, '', [['Air Mineral', 48]]],
  [11, 'others', null, 'Dari cabang Kemang', [['Air Mineral', 12]]],
  [5, 'return', 7, 'Botol penyok', [['Air Mineral', 3]]],
  [7, 'loss', null, '', [['Air Mineral', 2]]],
  [8, 'adjustment', null, 'Koreksi akhir bulan', [['Air Mineral', -1]]],
];

/**
 * Reasons that are missing here (loss, profit, adjustment) get their movement type in `document`.
 * The type doesn't decide the sign of a move: a loss takes stock away without being an `out`.
 */
const TYPES: Record<string, string> = { purchase: 'in', others: 'in', return: 'out' };
const GOES_OUT = ['return', 'loss'];

/** What the last two weeks brought and took, and the recipes by which sales use it up. */
export const stockDocuments: MoreRows = ({ now, outlets }) => {
  const [first] = outlets as [OutletStory];
  const ingredients = ingredientsOf(first.outlet);
  const { items } = first.catalog;
  const moves: [source: string, move: StockMove][] = [];
  const document = (type: 'ingredient-documents' | 'item-documents', written: Written, index: number): Row => {
    const [days, reason, supplier_id, notes, given] = written;
    const time = now - days * DAY;
    const supplier = suppliers.find(({ id }) => id === supplier_id);
    const id = index + 1;
    const lines = given.map(([name, quantity]): GoodsLine | IngredientLine => {
      // An ingredient wins over an item of the same name. A name found in neither list throws at
      // `item!.cost_price`, which stops the building of the demo data.
      const ingredient = ingredients.find(row => row.name === name);
      const item = items.find(row => row.name === name);
      const [stocked, unit_cost] = ingredient
        ? (['ingredients', ingredient.cost_per_unit] as const)
        : (['items', Number(item!.cost_price)] as const);
      const owner = (ingredient ?? item)!;
      // Only the move is signed; the line keeps the amount as written. Returning 1.5 of Cabai
      // merah gives a move of -1.5, but a line of 1.5 at 61,000 each, 91,500 in total.
      const move = { type: stocked, id: owner.id, quantity: GOES_OUT.includes(reason) ? -quantity : quantity };
      moves.push([`${type} ${id}`, move]);
      const names = ingredient
        ? { ingredient_id: owner.id, ingredient_name: name, unit_name: ingredient.symbol }
        : {
            item_id: owner.id,
            option_id: null,
            variant_id: null,
            item_name: name,
            choice_name: null,
            stock_unit: 'pcs',
          };
      return { ...names, quantity, unit_cost, total_amount: quantity * unit_cost };
    });
    // A loss of goods becomes `opname` and a loss of ingredients `adjustment`; both are numbered
    // with ADJ below. The fourth ingredient document is a return, so its number is OUT-1-00004.
    const movement_type =
      TYPES[reason] ?? (type === 'item-documents' && reason !== 'adjustment' ? 'opname' : 'adjustment');
    const person = 'Hendra Bumiputra';
    return {
      id,
      store_id: first.outlet.id,
      company_id: company.id,
      movement_type,
      notes,
      lines,
      ...totalsOf(lines),
      ...(type === 'item-documents' ? { stock_reason: reason, reference: '' } : { ingredient_reason: reason }),
      document_number: `${movement_type === 'in' ? 'IN' : movement_type === 'out' ? 'OUT' : 'ADJ'}-1-${String(id).padStart(5, '0')}`,
      status: 'posted',
      document_time: time,
      create_time: time,
      update_time: time,
      posted_time: time,
      creator_name: person,
      posted_by_name: person,
      poster_name: person,
      operator_name: person,
      supplier_id,
      supplier_name: supplier?.name ?? null,
      supplier_phone: supplier?.phone ?? null,
      supplier_email: supplier?.email ?? null,
    };
  };
  const documents = {
    'ingredient-documents': ofIngredients.map((written, index) => document('ingredient-documents', written, index)),
    'item-documents': ofGoods.map((written, index) => document('item-documents', written, index)),
  };
  return {
    ...documents,
    'stock-rows': rowsOf(moves, [
      ...ingredients.map(row => ['ingredients', row] as const),
      ...items.map(row => ['items', row] as const),
    ]),
    'item-recipes': outlets.flatMap(recipesOf),
  };
};

/** Before the first of them there was what they add up from to what is there now. */
function rowsOf(
  moves: [string, StockMove][],
  stocked: (readonly [StockMove['type'], { id: number; stock_quantity?: number }])[],
): Row[] {
  // Takes the moves off the present quantity to find what was there before them. Telur ayam stands
  // at 148 after a loss of 6, so it opens at 148 - (-6) = 154. Whatever no document touches gets
  // no row, and a missing quantity counts as 0.
  const openings = stocked.flatMap(([type, { id, stock_quantity = 0 }]) => {
    const own = moves.filter(([, move]) => move.type === type && move.id === id);
    const moved = own.reduce((sum, [, { quantity }]) => sum + quantity, 0);
    return own.length ? [stockRow({ type, id, quantity: stock_quantity - moved }, 'opening')] : [];
  });
  const rows = [...openings, ...moves.map(([source, move]) => stockRow(move, source))];
  // Ids are given after joining, so the openings have the lowest ones and the moves follow in
  // table order, ingredient documents first.
  return rows.map((row, index) => ({ ...row, id: index + 1, store_id: 1, company_id: company.id }));
}

function recipesOf({ outlet, catalog }: OutletStory): Row[] {
  const ingredients = ingredientsOf(outlet);
  // A dish that this outlet's catalog lacks yields no lines. For a dish it does have, each
  // ingredient name must exist, or reading the id throws.
  const lines = Object.entries(recipes).flatMap(([dish, uses]) => {
    const item = catalog.items.find(({ name }) => name === dish);
    return Object.entries(uses).flatMap(([name, quantity]) =>
      item ? [{ item_id: item.id, ingredient_id: ingredients.find(row => row.name === name)!.id, quantity }] : [],
    );
  });
  return lines.map((line, index) => ({
    ...line,
    id: firstId(outlet) + index,
    store_id: outlet.id,
    company_id: company.id,
  }));
}
