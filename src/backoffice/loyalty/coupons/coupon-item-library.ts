/*
 * Keeps the chosen items of a coupon as ticked inputs in a hidden place of the form and draws them
 * as chips. Those inputs are the one record of the choice: removing a chip, or leaving the library
 * with a new choice, starts from the ids in them and writes them anew. The goods come as a
 * promise, so the chips are there first and get their names afterwards, and the library opens once
 * the goods have come.
 */
import { choicesByItem, generalPrice } from '../../../shared/catalog/dish-prices';
import { draw, html, raw } from '../../../shared/page/html';
import type { Category, Item, Option, Variant } from '../../../shared/records';
import { dialogRoot } from '../../../shared/screen/leaving';
import { openPicker } from '../../../shared/screen/picker';
import { type RowSearch, rowSearch } from '../../../shared/screen/row-search';
import { isLocked, type WorkingCoupon } from './coupon-fields';
import { chosenItems } from './coupon-payload';
import { copy, languageOf, partWords } from './coupon-texts';

/** What the outlet sells. */
export interface Goods {
  items: readonly Item[];
  categories: readonly Category[];
  /** Their sizes, which have the prices. */
  options?: readonly Option[];
  variants?: readonly Variant[];
}

export interface LibraryOptions {
  coupon: WorkingCoupon;
  /** A long list takes a while to come: the form is there before it. */
  goods: Promise<Goods>;
  money: (amount: number) => string;
}

/** A page may have given the items at once, and the rest with the form. */
export interface GivenGoods {
  items?: readonly Item[];
  categories?: readonly Category[];
  money?: LibraryOptions['money'];
}

/** The items of an item coupon: as chips in its form, and in a library to choose from. */
export function bindItemLibrary(form: HTMLFormElement, options: LibraryOptions): void {
  const { coupon, goods } = options;
  const w = copy(languageOf(form));
  const selection = form.querySelector<HTMLElement>('[data-coupon-items]')!;
  const chips = form.querySelector<HTMLElement>('[data-coupon-chips]')!;
  // null means the goods haven't come and a chip shows '…'; after that an id that isn't among them
  // shows as '#77'.
  let names: ReadonlyMap<number, string> | null = null;
  // Ready before somebody types.
  const search = rowSearch<Item>(({ name, sku, barcode }) => [name, sku, barcode].join(' '));

  const show = (ids: Iterable<number>) => {
    // A Set drops a repeated id and keeps the order of the first ones: 5, 3, 5 gives 5, 3.
    const chosen = [...new Set(ids)];
    const boxes = chosen.map(id => html`<input type="checkbox" name="item_ids" value="${id}" checked>`);
    draw(selection, html`${raw(boxes)}`);
    const chip = (id: number) => {
      const name = names ? (names.get(id) ?? `#${id}`) : '…';
      return html`<span class="chip"><span data-no-translate>${name}</span><button type="button" data-remove-item="${id}" aria-label="${w('Remove')} ${name}">×</button></span>`;
    };
    draw(chips, html`${raw(chosen.map(chip))}`);
  };
  // For a choice that somebody makes. show alone tells no listener, which suits the first drawing
  // and the arrival of the names.
  const change = (ids: Iterable<number>) => {
    show(ids);
    selection.dispatchEvent(new Event('change', { bubbles: true }));
  };

  show((coupon.item_ids ?? []).map(Number));
  goods.then(
    ({ items }) => {
      names = new Map(items.map(({ id, name }) => [id, name]));
      // Reads the form and not the coupon, since chips may have been removed during the wait.
      show(chosenItems(form));
      search.begin(items);
    },
    // Whoever reads them tells it.
    () => undefined,
  );
  // Listens on the container because the buttons inside are drawn anew with each choice.
  chips.addEventListener('click', ({ target }) => {
    const id = (target as Element).closest<HTMLElement>('[data-remove-item]')?.dataset['removeItem'];
    if (id && !isLocked(coupon)) change(chosenItems(form).filter(other => other !== Number(id)));
  });
  form.querySelector('[data-choose-items]')!.addEventListener('click', async () => {
    const library = { ...(await goods), money: options.money, search };
    // The form may have left the page during the wait. The choice is read after it, so it is the
    // current one.
    if (form.isConnected) openLibrary(form, library, chosenItems(form), change);
  });
}

function openLibrary(
  form: HTMLFormElement,
  {
    items,
    categories,
    options,
    variants,
    money,
    search,
  }: Goods & Pick<LibraryOptions, 'money'> & { search: RowSearch<Item> },
  selected: number[],
  change: (ids: number[]) => void,
): void {
  const language = languageOf(form);
  const [w, tr] = [copy(language), partWords(language)];
  // Rows are matched one at a time, so the found set is kept until the typed text changes; ''
  // starts with the whole list.
  let last = { typed: '', found: new Set(items) };
  const found = (typed: string) => {
    if (typed !== last.typed) last = { typed, found: new Set(search.find(typed.toLowerCase())) };
    return last.found;
  };
  // Splits the choice: with 77 and 5 chosen and 77 unknown, 5 is ticked in the picker and 77 goes
  // round it. Adding 3 and 9 then gives 3, 5, 9, 77, sorted as numbers.
  const known = new Set(items.map(({ id }) => id));
  const choices = choicesByItem(options, variants);
  openPicker<Item>({
    host: dialogRoot(),
    tr,
    overForm: true,
    title: w('Item Library'),
    rows: items,
    id: ({ id }) => id,
    label: ({ name }) => name,
    categories: [
      { id: '', name: w('All categories') },
      ...categories.map(({ id, name }) => ({ id: String(id), name, isName: true })),
    ],
    isIn: (item, category) => String(item.category_id ?? '') === category,
    searches: [
      {
        label: w('Search item name or code'),
        matches: (item, typed) => found(typed).has(item),
      },
    ],
    columns: [
      { title: w('Item'), cell: ({ name }) => html`<strong>${name}</strong>`, isName: true },
      { title: tr('SKU'), cell: ({ sku }) => html`${sku}`, isName: true },
      { title: tr('Price'), cell: item => generalPrice(item, choices, money), figure: true },
    ],
    chosen: selected.filter(id => known.has(id)),
    onlyChosenLabel: w('Only selected items'),
    // Counts the rows ticked here, so kept items of other outlets aren't in the number.
    count: chosen => `${w('Selected')} ${chosen.size}`,
    empty: html`<div class="empty"><strong>${w('No items found')}</strong></div>`,
    saveLabel: w('Yes'),
    cancelLabel: w('Cancel'),
    closeLabel: w('Cancel'),
    // Items of other outlets have no row here, and stay.
    done: chosen =>
      change([...selected.filter(id => !known.has(id)), ...[...chosen].map(Number)].sort((one, other) => one - other)),
  });
}
