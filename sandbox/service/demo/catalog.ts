/*
 * Builds the whole menu of one outlet from the plain lists of dishes, extras and set menus.
 * catalogOf goes through the dishes in order and adds to each item its sizes, packs, choices,
 * toppings and barcode, then puts the sets together from the items that the outlet really has. Ids
 * are counted, not stored: they follow from the outlet and the position in the lists, so the same
 * lists give the same ids on each run. Moving or inserting an entry shifts the ids after it.
 */
import type {
  Barcode,
  Category,
  Combo,
  ComboItem,
  Item,
  ItemTopping,
  MenuAccess,
  Option,
  Store,
  Topping,
  Variant,
} from '../../../src/shared/records';
import { dishNames } from './dish-names';
import { dishPictureUrl } from './dish-pictures';
import { choices, courses, type Dish, dishes, extraSets, extras, type SetMenu, setMenus } from './menu';
import { pictureUrl } from './pictures';

/** One outlet's menu as the service's records. */
export interface Catalog {
  categories: (Category & { id: number; store_id: number })[];
  items: CatalogItem[];
  options: Option[];
  variants: Variant[];
  toppings: Topping[];
  itemToppings: (ItemTopping & { topping_id: number })[];
  combos: Combo[];
  barcodes: (Barcode & { id: number; store_id: number })[];
}

/**
 * The fields that the demo always fills in, on top of what an item has anyway.
 */
export type CatalogItem = Item & {
  store_id: number;
  sort_order: number;
  name_zh: string;
  name_ko: string;
  name_ja: string;
};

/** Each outlet's ids start at a round number, so that a person sees whose they are. */
export const firstId = (outlet: Pick<Store, 'id'>, room = 1_000): number => (outlet.id - 1) * room + 1;

/** The id of one of `choices` and its values; both outlets have their own. */
export const sharedVariants = (outlet: Store) => {
  // The count runs on across the groups and does not start again in each: outlet 2 begins at 1001,
  // and its second group goes on where the first one ended.
  let id = firstId(outlet);
  return Object.entries(choices).flatMap(([group, choice]) =>
    Object.entries(choice.values).map(([name, [zh, ko, ja]], index) => ({
      id: id++,
      store_id: outlet.id,
      name,
      name_id: name,
      name_zh: zh,
      name_ko: ko,
      name_ja: ja,
      group_name: group,
      selection_type: choice.several ? ('multiple' as const) : ('single' as const),
      is_required: choice.required ?? false,
      sort_order: index,
      is_for_sale: true,
    })),
  );
};

export function catalogOf(outlet: Store): Catalog {
  const categories = categoriesOf(outlet);
  // Throws when no category has this name, so each course of the dishes must also stand in the
  // list of courses.
  const categoryId = (name: string) => categories.find(category => category.name === name)!.id;
  const shared = sharedVariants(outlet);
  const toppings = toppingsOf(outlet);
  // The lists start empty and grow row by row, because the next id is read from their length.
  // Combos wait until all items are there.
  const catalog: Catalog = {
    categories,
    items: [],
    options: [],
    variants: [],
    toppings,
    itemToppings: [],
    combos: [],
    barcodes: [],
  };
  // Must be called before the row is pushed, and once for each row. With three rows there, outlet
  // 2 gets 1004, or 10004 with a room of 10000. The lists that grow fastest, variants and item
  // toppings, take the larger room so that outlets don't run into each other.
  const nextId = (rows: unknown[], room?: number) => firstId(outlet, room) + rows.length;

  for (const [course, list] of Object.entries(dishes)) {
    for (const dish of list) {
      // Skipped before an id is taken, so the numbering has no gap. The dishes after it have other
      // ids here than in an outlet that sells it.
      if (dish.notAt === outlet.name) continue;
      const item = itemOf(dish, outlet, nextId(catalog.items), categoryId(course));
      catalog.items.push(item);

      // The SKU ends in the first letter of the size, so the sizes of a dish need different first
      // letters to be told apart.
      Object.entries(dish.sizes ?? {}).forEach(([name, price], index) => {
        catalog.options.push({
          id: nextId(catalog.options),
          item_id: item.id,
          name,
          sku: `${item.sku}-${name[0]}`,
          general_price: price,
          member_price: null,
          cost_price: Math.round(price / 3),
          min_order: 1,
          sort_order: index,
          is_for_sale: true,
        });
      });

      // Packs and choices are both variants of the item and share this count, which puts the packs
      // first.
      let position = 0;
      for (const [name, price] of Object.entries(dish.packs ?? {})) {
        // The SKU takes the digits of the pack's name: "250 g" of KN012 becomes KN012-250.
        catalog.variants.push({
          id: nextId(catalog.variants, 10_000),
          item_id: item.id,
          name,
          sku: `${item.sku}-${name.replace(/\D/g, '')}`,
          group_name: 'Weight',
          selection_type: 'single',
          is_required: true,
          general_price: price,
          member_price: null,
          price_delta: 0,
          sort_order: position++,
          is_for_sale: true,
        });
      }
      for (const group of dish.ask ?? []) {
        // The shared value is copied for this item without its outlet and under an id of its own;
        // shared_variant_id keeps the link to where it came from. Its price fields are empty and
        // its delta is 0, so a choice costs nothing extra.
        for (const { id, store_id: _store, ...value } of shared.filter(value => value.group_name === group)) {
          catalog.variants.push({
            ...value,
            id: nextId(catalog.variants, 10_000),
            item_id: item.id,
            shared_variant_id: id,
            general_price: null,
            member_price: null,
            price_delta: 0,
            sort_order: position++,
          });
        }
      }

      // The index finds the topping of an extra, which works because toppingsOf makes one topping
      // for each extra in the same order. Filtering either list would link the wrong ones.
      extras.forEach((extra, index) => {
        if (!dish.extras || !extra.with.includes(dish.extras)) return;
        catalog.itemToppings.push({
          ...toppings[index]!,
          id: nextId(catalog.itemToppings, 10_000),
          topping_id: toppings[index]!.id,
          item_id: item.id,
          required: false,
          max_quantity: 3,
        });
      });

      // An empty barcode means that the item has none, and it gets no row.
      if (item.barcode)
        catalog.barcodes.push({
          id: nextId(catalog.barcodes),
          store_id: outlet.id,
          barcode: item.barcode,
          item_id: item.id,
          option_id: null,
          variant_id: null,
        });
    }
  }

  // Looks among this outlet's items, so a dish that is not sold here gives undefined and comboOf
  // leaves it out.
  const itemId = (name: string) => catalog.items.find(item => item.name === name)?.id;
  // One count for the parts of all sets, so that no two sets of the outlet share a part's id.
  let part = firstId(outlet);
  catalog.combos = setMenus.map((set, index) =>
    comboOf(set, outlet, firstId(outlet) + index, categoryId('Paket'), itemId, () => part++),
  );
  return catalog;
}

function categoriesOf(outlet: Store): Catalog['categories'] {
  const first = firstId(outlet, 100);
  // A parent is found by its place in the same list and numbered like any other category: within
  // the third course of outlet 2 means 103. It may stand before or after its children.
  return courses.map((course, index) => ({
    id: first + index,
    store_id: outlet.id,
    name: course.name,
    bilingual_name: course.en,
    color: course.colour,
    parent_category_id: course.within ? first + courses.findIndex(({ name }) => name === course.within) : null,
    sort_order: index,
    active: true,
  }));
}

/** Toppings stand under the first set that offers them. */
export const toppingCategoriesOf = (outlet: Store) =>
  Object.entries(extraSets).map(([set, name], index) => ({
    id: firstId(outlet, 100) + index,
    set,
    name,
    sort_order: index,
    active: true,
  }));

/**
 * Keeps the order and the number of the extras, as catalogOf finds toppings by position. An
 * extra's first set decides its category and must be a key of extraSets.
 */
function toppingsOf(outlet: Store): Topping[] {
  const categories = toppingCategoriesOf(outlet);
  return extras.map((extra, index) => ({
    id: firstId(outlet, 100) + index,
    store_id: outlet.id,
    category_id: categories.find(category => category.set === extra.with[0])!.id,
    name: extra.name,
    name_zh: extra.zh,
    name_ko: extra.ko,
    name_ja: extra.ja,
    price: extra.price,
    image_url: dishPictureUrl(extra.name) ?? '',
    sort_order: index,
    is_for_sale: true,
    sale_quantity_limit: extra.soldOut ? { remaining: 0 } : null,
  }));
}

function itemOf(dish: Dish, outlet: Store, id: number, category_id: number): CatalogItem {
  // Each dish needs an entry in dishNames; without one this throws.
  const [bilingual_name, name_zh, name_ko, name_ja] = dishNames[dish.name]!;
  // Counts from 1 in each outlet: item 1005 of outlet 2 is number 5 and has the SKU KN005. The
  // same SKU may therefore stand for another dish elsewhere.
  const number = id - firstId(outlet) + 1;
  // A third of the price unless the dish names its cost: 24000 gives 8000.
  const cost = dish.cost ?? Math.round(dish.price / 3);
  // Stock, sizes, grams and minutes are tested against undefined, so a dish with a stock of 0 is
  // still tracked and is not taken for one without stock. Sold out is a limit with nothing
  // remaining, while the item itself stays for sale. Dishes with a stock or packs get a barcode.
  // Dishes sold by time are kept off the QR menu.
  return {
    id,
    store_id: outlet.id,
    category_id,
    sort_order: number,
    name: dish.name,
    bilingual_name,
    name_zh,
    name_ko,
    name_ja,
    description: dish.about,
    details: '',
    labels_json: JSON.stringify(dish.recommended ? ['recommended'] : []),
    image_url: dishPictureUrl(dish.name) ?? pictureUrl(dish.picture),
    sku: `KN${String(number).padStart(3, '0')}`,
    barcode: dish.stock !== undefined || dish.packs ? shopBarcode(number) : '',
    sell_price: dish.price,
    member_price: dish.member ?? null,
    cost_price: cost,
    cogs_per_unit: cost,
    cogs_source: 'manual',
    tax_mode: 'on',
    min_order: 1,
    option_selection_required: dish.sizes !== undefined,
    is_weighing_item: dish.grams !== undefined,
    ...(dish.grams ? { selling_unit: 'g' as const, quantity_multiplier: dish.grams } : {}),
    is_time_item: dish.minutes !== undefined,
    ...(dish.minutes ? { time_unit_minutes: dish.minutes } : {}),
    is_seasonal: dish.seasonal ?? false,
    is_recommended: dish.recommended ?? false,
    is_non_discounted: dish.fixedPrice ?? false,
    is_for_sale: true,
    sale_quantity_limit: dish.soldOut ? { remaining: 0 } : null,
    menu_access_json: JSON.stringify({
      cashier_enabled: true,
      qr_enabled: !dish.minutes,
      channels: [],
      sales_type_ids: [],
    } satisfies MenuAccess),
    stock_tracking_enabled: dish.stock !== undefined,
    ...(dish.stock !== undefined ? { stock_quantity: dish.stock, stock_unit: 'pcs', low_stock_threshold: 5 } : {}),
  };
}

/**
 * Turns each dish of each group into a part of its own. Parts of one group belong together by the
 * group's name and share its mode and count; a part without a group has an empty name and a
 * required quantity of 1.
 */
function comboOf(
  set: SetMenu,
  outlet: Store,
  id: number,
  category_id: number,
  itemId: (name: string) => number | undefined,
  nextPart: () => number,
): Combo {
  const items = set.parts.flatMap(({ group, dishes }) =>
    Object.entries(dishes).flatMap(([name, price_delta]): ComboItem[] => {
      const item_id = itemId(name);
      // Left out before nextPart is called, so a missing dish uses up no id.
      if (!item_id) return [];
      return [
        {
          id: nextPart(),
          item_id,
          item_name: name,
          variant_id: null,
          quantity: 1,
          price_delta,
          group_name: group?.name ?? '',
          group_name_zh: group?.zh ?? null,
          group_mode: group?.mode ?? 'quantity',
          required_quantity: group?.count ?? 1,
        },
      ];
    }),
  );
  return {
    id,
    store_id: outlet.id,
    category_id,
    name: set.name,
    // A set has one other name, and its form keeps it there, whatever its language.
    name_zh: set.en,
    description: set.about,
    image_url: dishPictureUrl(set.name) ?? pictureUrl(set.picture),
    sku: `KNP${String(id - firstId(outlet) + 1).padStart(2, '0')}`,
    sell_price: set.price,
    member_price: set.member ?? null,
    min_order: 1,
    is_for_sale: true,
    is_recommended: set.recommended ?? false,
    is_non_discounted: false,
    menu_access_json: '{}',
    items,
    barcodes: [],
    fee_ids: [],
  };
}

/** An EAN-13 of the range that shops may use for themselves. */
export function shopBarcode(number: number): string {
  // Twelve digits, as long as the number itself has no more than ten: 1 becomes 200000000001.
  const digits = `20${String(number).padStart(10, '0')}`;
  // Digits weigh 1 and 3 in turn from the left. For 200000000001 that is 2 × 1 + 1 × 3 = 5.
  const sum = [...digits].reduce((total, digit, index) => total + Number(digit) * (index % 2 ? 3 : 1), 0);
  // The check digit fills the sum up to the next ten: 5 needs 5, which gives 2000000000015. The
  // outer remainder turns 10 into 0 when the sum is a round ten already; otherwise the code would
  // have fourteen digits.
  return digits + ((10 - (sum % 10)) % 10);
}
