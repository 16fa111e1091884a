/*
 * Opens a picker over the promotion form and carries the choice between the form's hidden id lists
 * and the picker's rows. Items and SKUs share one set of keys there: an item goes by its number, a
 * SKU by its number behind a prefix. On opening, the stored lists become such keys; on confirming,
 * the keys are parted again and written back, followed by one change event that lets the form
 * redraw. Sizes can be chosen only for the promotion's own items; gifts and qualifying goods are
 * whole items.
 */
import { categoryBranchIds } from '../../../shared/catalog/category-tree';
import { choicesByItem, generalPrice, memberPrice } from '../../../shared/catalog/dish-prices';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Category, Item, Option, Variant } from '../../../shared/records';
import type { Column } from '../../../shared/screen/data-table';
import { fieldIn, idsIn } from '../../../shared/screen/fields';
import { dialogRoot } from '../../../shared/screen/leaving';
import { openPicker } from '../../../shared/screen/picker';
import { partTick } from '../../../shared/screen/row-ticks';
import type { Translate } from '../../../shared/screen/services';

export interface ItemLibrary {
  items: readonly Item[];
  /**
   * These give the part ticks and the price cells; each belongs to the item named by its item_id.
   */
  skuOptions: readonly Option[];
  /** Some are sizes, with the price of their item. */
  variants?: readonly Variant[];
  categories: readonly Category[];
  money: (amount: number) => string;
  t: Translate;
}

/** What is chosen: goods that the offer covers, gifts, or what a member must have bought. */
export type LibraryUse = 'items' | 'gifts' | 'qualifying';

/**
 * The hidden input of the form that holds the item ids for each use. SKUs have a list of their
 * own, option_ids, which goes only with items.
 */
const FIELDS: Record<LibraryUse, string> = {
  items: 'item_ids',
  gifts: 'gift_item_ids',
  qualifying: 'qualifying_item_ids',
};

/** Chooses items, and single SKUs of them. Ids of other outlets' goods, which no row shows, stay as they are. */
export function openItemLibrary(form: HTMLFormElement, library: ItemLibrary, use: LibraryUse): void {
  const { items, categories, t } = library;
  // An empty map for the other uses switches off part ticks, size names in the search and prices
  // by size, all at once.
  const skus = use === 'items' ? skusByItem(library) : new Map<number, Option[]>();
  const field = FIELDS[use];
  // Read anew at each opening, so the picker starts from the last confirmed choice and not from
  // one that was dropped.
  const [chosenItems, chosenSkus] = [idsIn(form, field), use === 'items' ? idsIn(form, 'option_ids') : []];
  const shown = new Set(items.map(({ id }) => id));
  // Leads from a SKU's key back to its item, such as sku-5 to 1, so that the count can speak of
  // items.
  const itemOf = new Map([...skus].flatMap(([id, list]) => list.map(sku => [keyOf(sku), id] as const)));
  // Read once per opening; a change of the switch shows in the list only when the library is
  // opened again.
  const mayGive = fieldIn(form, 'discount_non_discounted').checked;
  // A branch is worked out once for each category and kept, because isIn asks for it row by row.
  const branches = new Map<string, Set<number>>();
  const branch = (id: string) => {
    const found = branches.get(id) ?? categoryBranchIds(categories, id);
    branches.set(id, found);
    return found;
  };
  // Lets an item be found by the name or code of one of its sizes, too.
  const skuWords = (item: Item, word: 'name' | 'sku') => (skus.get(item.id) ?? []).map(sku => sku[word]);

  openPicker<Item>({
    host: dialogRoot(),
    tr: t,
    title: t('Item Library'),
    ...(hasOtherOutlets(form) && {
      text: t(
        "Only this outlet's items are listed. An offer covers those of another outlet once they are added there, in the same promotion.",
      ),
    }),
    overForm: true,
    ...(use === 'items' && { className: 'with-skus' }),
    rows: items,
    id: ({ id }) => id,
    label: ({ name }) => name,
    categories: [{ id: '', name: t('All') }, ...categories.map(railEntry)],
    isIn: ({ category_id }, category) => branch(category).has(Number(category_id)),
    searches: [
      { label: t('Name'), text: item => wordsOf(item.name, item.bilingual_name, ...skuWords(item, 'name')) },
      { label: t('ID Item'), text: item => wordsOf(item.sku, item.barcode, ...skuWords(item, 'sku')) },
    ],
    columns: columnsOf(library, skus),
    chosen: [...chosenItems, ...chosenSkus.map(id => keyOf({ id }))],
    // The keys must be those that partTick gets in the price column; otherwise the ticks of the
    // sizes would not belong to their row.
    parts: ({ id }) => skus.get(id)?.map(keyOf) ?? [],
    // Applies to gifts alone: a non-discounted item can still be chosen as a promotion item or a
    // qualifying one.
    isOff: item => use === 'gifts' && !!item.is_non_discounted && !mayGive,
    count(chosen) {
      // Two sizes of one item land on the same id and count once. A SKU that no row knows becomes
      // NaN, and an item of another outlet keeps its id; neither is among the shown ids, so
      // neither is counted.
      const touched = new Set([...chosen].map(key => itemOf.get(String(key)) ?? Number(key)));
      return `${t('Selected')} ${[...touched].filter(id => shown.has(id)).length}/${items.length}`;
    },
    empty: html`<p class="empty">${t('No items found')}</p>`,
    done(chosen) {
      const write = (name: string, list: number[]) => {
        fieldIn(form, name).value = list.join(',');
      };
      // Keys may be numbers or strings, so they are made alike before the prefix is looked for.
      const keys = [...chosen].map(String);
      write(field, keys.filter(key => !key.startsWith(SKU)).map(Number));
      // For gifts and qualifying goods option_ids must stay untouched, as it belongs to the
      // promotion's own items.
      if (use === 'items')
        write(
          'option_ids',
          keys.filter(key => key.startsWith(SKU)).map(key => Number(key.slice(SKU.length))),
        );
      // Setting a hidden input from code fires no event. This one comes after both lists are
      // written, so that listeners never see the new items beside the old SKUs.
      form.dispatchEvent(new Event('change', { bubbles: true }));
    },
  });
}

/** Each outlet has items of its own, whatever they are called. */
function hasOtherOutlets(form: HTMLFormElement): boolean {
  const outlets = fieldIn(form, 'store_id') as unknown as HTMLSelectElement;
  // The choice for all outlets has an empty value and doesn't count: with it and one outlet the
  // result is 1 and no hint is shown, with two outlets it is 2.
  return [...outlets.options].filter(({ value }) => value).length > 1;
}

/**
 * Keeps the two kinds of id apart, since item 5 and SKU 5 may both exist.
 */
const SKU = 'sku-';

function wordsOf(...words: (string | null | undefined)[]): string {
  return words.filter(Boolean).join(' ');
}

function keyOf({ id }: Pick<Option, 'id'>): string {
  return `${SKU}${id}`;
}

/**
 * Any category with a parent is indented by one step, however deep it lies: a child and a
 * grandchild stand at the same depth.
 */
function railEntry({ id, name, parent_category_id }: Category) {
  return { id: String(id), name, isName: true, depth: Number(parent_category_id) > 0 ? 1 : 0 };
}

/**
 * SKUs keep the order of the library within their item. An item without any has no entry at all,
 * which the price cells take as a sign to show the item's own price.
 */
function skusByItem({ skuOptions }: ItemLibrary): Map<number, Option[]> {
  const byItem = new Map<number, Option[]>();
  for (const sku of skuOptions) {
    const list = byItem.get(sku.item_id);
    if (list) list.push(sku);
    else byItem.set(sku.item_id, [sku]);
  }
  return byItem;
}

function columnsOf(library: ItemLibrary, skus: ReadonlyMap<number, Option[]>): Column<Item>[] {
  const { t, money, categories } = library;
  // Built from the whole library and not from the SKU map, which is empty for gifts, so their
  // price cells have the same choices to go by.
  const choices = choicesByItem(library.skuOptions, library.variants);
  const names = new Map(categories.map(({ id, name }) => [Number(id), name]));
  // Only a missing amount gives a dash; a price of 0 is shown as money.
  const price = (amount: number | null | undefined) => (amount == null ? '—' : money(Number(amount)));
  // An unnamed SKU and one that still bears the technical name are both shown as the default.
  const nameOf = ({ name }: Option) => (name && name !== 'default_sku_name' ? name : t('Default'));
  return [
    {
      title: t('Name'),
      isName: true,
      cell: item =>
        html`<span class="person">${raw(pictureOf(item))}<span><strong>${item.name}</strong><small>${[item.bilingual_name, item.sku].filter(Boolean).join(' · ')}</small></span></span>`,
    },
    { title: t('Category'), isName: true, cell: item => html`${names.get(Number(item.category_id)) ?? '—'}` },
    {
      title: t('Price'),
      isName: true,
      className: 'sku-prices',
      cell(item) {
        const own = skus.get(item.id);
        if (!own) return generalPrice(item, choices, money);
        // A SKU without a price of its own shows that of its item. Each price sits beside its
        // tick, so the column also serves for choosing sizes.
        return html`<span>${raw(own.map(sku => partTick(keyOf(sku), html`<span>${nameOf(sku)} <b>${price(sku.general_price ?? item.sell_price)}</b></span>`)))}</span>`;
      },
    },
    {
      title: t('Member Price'),
      isName: true,
      cell(item) {
        const own = skus.get(item.id);
        // One member price among the sizes is enough to list them all, and those without one get a
        // dash. If none has one, the item's own member price is shown.
        if (!own?.some(({ member_price }) => member_price != null)) return memberPrice(item, choices, money);
        return html`<small>${own.map(sku => `${nameOf(sku)} ${price(sku.member_price)}`).join(' · ')}</small>`;
      },
    },
  ];
}

/** Only pictures of this service, or with a full address. */
function pictureOf(item: Item): Markup {
  const address = String(item.image_url || (item as { image?: string }).image || '');
  // One slash must be followed by something other than a slash, so /a.png passes while an address
  // that starts with two slashes doesn't. What fails, an empty address included, gets the sign
  // instead of a picture.
  const isSafe = /^(\/[^/]|https?:\/\/)/.test(address);
  const picture = isSafe ? html`<img src="${address}" alt="" loading="lazy">` : html`◇`;
  return html`<span class="thumb" aria-hidden="true">${raw(picture)}</span>`;
}
