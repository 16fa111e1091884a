/*
 * Opens a dialog in which a menu's products are ticked and priced, with search fields and a
 * category rail to narrow them down. It works on its own Assignments, and a few listeners on the
 * layer pass events on: typing goes to the filters or to a price, a change to the ticks. The table
 * draws its rows from that model, while texts that are no prices wait in a faults map shared with
 * the rows. Confirming looks for such a text first, then closes the layer and hands the model
 * over; cancelling hands over nothing.
 */
import { categoryBranchIds } from '../../../shared/catalog/category-tree';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Category } from '../../../shared/records';
import { showFieldError } from '../../../shared/screen/fields';
import { type Layer, openDialogLayer } from '../../../shared/screen/layer';
import type { Translate } from '../../../shared/screen/services';
import { Assignments, type Tier } from './assignments';
import { fieldKey, type LibraryRows, readPrice } from './library-rows';
import { type LibraryFilter, LibraryTable } from './library-table';
import { type MenuProduct, productChoices } from './menu-products';

export interface ItemLibrary {
  host: Element;
  tr: Translate;
  text: (english: string) => string;
  products: readonly MenuProduct[];
  categories: readonly Category[];
  /** Only "Confirm" changes the menu: the library works on a copy. */
  model: Assignments;
  menu: LibraryRows['menu'];
  done: (model: Assignments) => void;
}

/**
 * The footer's submit button stands outside the form and is tied to it by this id.
 */
const FORM = 'menu-library';

/** Chooses what a menu sells, and sets its prices. */
export function openItemLibrary(library: ItemLibrary): void {
  const { host, tr, text } = library;
  const layer = openDialogLayer({
    host,
    tr,
    title: text('Item Library'),
    closeLabel: text('Cancel'),
    wide: true,
    overForm: true,
    className: 'picker-layer menu-library',
    focus: '[data-search="name"]',
    body: libraryBody(library),
    footer: html`<button type="button" class="button" data-layer-close>${text('Cancel')}</button><button type="submit" form="${FORM}" class="button primary">${text('Confirm')}</button>`,
  });
  // The layer has to be open by now, because the class looks up its elements in layer.root while
  // it is being made.
  new OpenLibrary(library, layer).showRows();
}

class OpenLibrary {
  private readonly library: ItemLibrary;
  private readonly layer: Layer;
  private readonly rows: LibraryRows;
  private readonly table: LibraryTable;
  private branch: LibraryFilter['branch'] = null;

  constructor(library: ItemLibrary, layer: Layer) {
    const { products, categories, text, menu } = library;
    const names = new Map(categories.map(({ id, name }) => [Number(id), name]));
    this.library = library;
    this.layer = layer;
    // collect() copies the entries and the new Assignments copies them again, so no edit in the
    // dialog reaches library.model.
    this.rows = {
      text,
      menu,
      faults: new Map(),
      model: new Assignments(products, library.model.collect()),
      categoryName: ({ category_id }) => names.get(Number(category_id)),
    };
    // The callback runs from a timer that drawing starts, so this.table is set by the time
    // showSelection() needs it.
    this.table = new LibraryTable(this.find('.picker-rows'), products, this.rows, () => this.showSelection());
    // Listening on the root also covers rows that are drawn later. Input comes with each
    // keystroke, change when an edited field is left or a box is ticked.
    layer.root.addEventListener('input', ({ target }) => this.type(target as HTMLInputElement));
    layer.root.addEventListener('change', ({ target }) => this.change(target as HTMLInputElement));
    layer.root.addEventListener('click', ({ target }) => {
      // "All" has an empty id, so only undefined means that no category was pressed.
      const category = (target as Element).closest<HTMLElement>('[data-category]')?.dataset['category'];
      if (category !== undefined) this.showCategory(category);
    });
    layer.root.addEventListener('submit', event => {
      // Without it the browser would send the form itself and leave the page.
      event.preventDefault();
      this.confirm();
    });
  }

  showRows(): void {
    // The rows change at once; the box in the head and the count follow when the table's lull is
    // over.
    this.table.show(this.filter());
    this.find('[data-no-match]').hidden = this.table.count() > 0;
  }

  private filter(): LibraryFilter {
    const typed = (name: string) => this.find(`[data-search="${name}"]`).value.trim().toLowerCase();
    const onlySelected = this.find('[data-only-selected]').checked;
    return { name: typed('name'), code: typed('code'), branch: this.branch, onlySelected };
  }

  private showSelection(): void {
    const { products } = this.library;
    // The head's box speaks for the rows that the filters leave, the count for all products. With
    // 3 of 40 fully sold and a search that finds just those 3, the box is ticked and the count
    // says 3 / 40.
    const share = this.table.share();
    const all = this.find('[data-select-all]');
    all.disabled = !this.table.count();
    all.checked = share === 'all';
    all.indeterminate = share === 'some';
    this.find('.count').textContent = `${this.rows.model.count(products)} / ${products.length}`;
  }

  private showCategory(id: string): void {
    // Null lets all categories through; otherwise the set holds the category and those below it.
    this.branch = id ? categoryBranchIds(this.library.categories, id) : null;
    for (const button of this.layer.root.querySelectorAll<HTMLElement>('[data-category]')) {
      const isShown = button.dataset['category'] === id;
      button.classList.toggle('active', isShown);
      button.setAttribute('aria-pressed', String(isShown));
    }
    this.showRows();
  }

  private type(field: HTMLInputElement): void {
    if (field.matches('[data-search]')) this.showRows();
    if (!field.matches('[data-price]')) return;
    const product = this.table.productOf(field);
    const choice = productChoices(product)[Number(field.dataset['price'])]!;
    const tier = field.dataset['tier'] as Tier;
    const price = readPrice(field.value);
    const key = fieldKey(product, choice, tier);
    // The old fault goes first, as the new text may be a price. While a fault stands, the model
    // keeps the price from before; a blank field gives null, which is stored and clears the price.
    // The field isn't redrawn here, so nothing reformats the text under the cursor: change() does
    // that later.
    this.rows.faults.delete(key);
    if (price === undefined) this.rows.faults.set(key, field.value);
    else this.rows.model.priceEntry(product, choice)[`${tier}_price`] = price;
  }

  private change(field: HTMLInputElement): void {
    if (field.matches('[data-only-selected]')) this.showRows();
    // Rewrites an accepted price in its usual form; a text that is no price is put back as typed.
    if (field.matches('[data-price]')) this.table.refresh(this.table.productOf(field));
    if (field.matches('[data-select-all]')) this.table.select(field.checked);
    if (field.matches('[data-include], [data-choice]')) this.select(field);
    // The rest is for ticks alone, since typed prices and filters don't alter what is sold.
    if (!field.matches('[data-select-all], [data-include], [data-choice]')) return;
    const filter = this.filter();
    // Of the filters only this one depends on the model, so a product that was just unticked has
    // to leave the list. The ticks above must be stored before this redraw.
    if (filter.onlySelected) this.table.showAgain(filter);
    this.showSelection();
  }

  private select(box: HTMLInputElement): void {
    const { model } = this.rows;
    const product = this.table.productOf(box);
    // The product's own box has no data-choice: Number(undefined) is NaN, which finds no choice,
    // so the whole product is meant. A choice at place "0" is still found.
    const choice = productChoices(product)[Number(box.dataset['choice'])];
    if (choice) model.selectChoice(product, choice, box.checked);
    else model.select(product, box.checked);
    this.table.refresh(product);
  }

  private confirm(): void {
    // Faults of choices that are no longer sold don't hold the dialog up: faultyField() passes
    // over them and gives null.
    const wrong = this.rows.faults.size ? this.faultyField() : null;
    if (wrong) {
      showFieldError(wrong, this.library.tr('Check what you entered here.'));
      return;
    }
    this.layer.close();
    // The working model itself goes to the caller, not a copy.
    this.library.done(this.rows.model);
  }

  /** The field of a text that is no price. Its row may be out of sight: then it is searched for. */
  private faultyField(): HTMLInputElement | null {
    const { faults, model } = this.rows;
    // Walks the products in their given order instead of the faults, which stand in the order of
    // typing.
    for (const product of this.library.products)
      for (const [place, choice] of productChoices(product).entries())
        for (const tier of ['general', 'member'] as const) {
          // The field of an unsold choice is disabled, so nobody could correct it there.
          if (!faults.has(fieldKey(product, choice, tier)) || !model.choiceIncluded(product, choice)) continue;
          const field = `[data-row="${product.kind}:${product.id}"] [data-price="${place}"][data-tier="${tier}"]`;
          // Only drawn rows can be found. For others the search is set to the product's name in
          // all categories, and showCategory() redraws before the field is looked up. The tick for
          // selected items may stay, since an included product passes it.
          if (!this.layer.root.querySelector(field)) {
            this.find('[data-search="code"]').value = '';
            this.find('[data-search="name"]').value = product.name;
            this.showCategory('');
          }
          return this.find(field);
        }
    return null;
  }

  /**
   * Typed as an input for short, though some selectors find other elements. The selector has to
   * match, as a miss isn't checked here.
   */
  private find(selector: string): HTMLInputElement {
    return this.layer.root.querySelector<HTMLInputElement>(selector)!;
  }
}

function libraryBody({ text, products, categories, model }: ItemLibrary): Markup {
  // In the order of the cells that libraryRow() gives after the one with the tick box.
  const heads = ['Name', 'Category', 'Price', 'Member Price'].map(title => html`<th>${text(title)}</th>`);
  const search = (name: string, label: string) =>
    html`<label class="field search"><input type="search" data-search="${name}" placeholder="${label}" aria-label="${label}" autocomplete="off"></label>`;
  // Starts with "All" pressed, which goes with a branch of null, and with an empty tbody that the
  // table fills.
  return html`<form id="${FORM}" class="picker" novalidate>
    <nav class="picker-rail" aria-label="${text('Category')}">
      <button type="button" class="active" data-category="" aria-pressed="true">${text('All')}</button>
      ${raw(railOf(categories, products))}
    </nav>
    <div class="picker-tools">
      <label class="tick-line"><input type="checkbox" class="tick-box" data-only-selected><span>${text('Only selected items')}</span></label>
      ${raw(search('name', text('Name')))}${raw(search('code', text('ID Item')))}
      <span class="quiet count" role="status">${model.count(products)} / ${products.length}</span>
    </div>
    <div class="picker-rows">
      <table class="data-table">
        <thead><tr><th class="pick"><label><input type="checkbox" class="tick-box" data-select-all aria-label="${text('Select all')}"></label></th>${raw(heads)}</tr></thead>
        <tbody></tbody>
      </table>
      <p class="empty" data-no-match hidden>${text('No matching items.')}</p>
    </div>
    <p class="quiet menu-library-help">${text('Leave prices blank to use the catalog price or adjustment.')}</p>
  </form>`;
}

/** Each category with how many products lie in it and below. */
function railOf(categories: readonly Category[], products: readonly MenuProduct[]): Markup[] {
  // Counts all given products by their own category, whether the menu sells them or not.
  const counts = new Map<number, number>();
  for (const { category_id } of products) {
    const id = Number(category_id);
    counts.set(id, (counts.get(id) ?? 0) + 1);
  }
  return categories.map(({ id, name, parent_category_id }) => {
    // With 2 products in a category and 5 in one below it, the upper one shows 7 and the lower one
    // 5.
    const count = [...categoryBranchIds(categories, id)].reduce((sum, member) => sum + (counts.get(member) ?? 0), 0);
    // There are two levels only: a category with a parent gets 1, however deep it lies.
    const depth = Number(parent_category_id) > 0 ? 1 : 0;
    return html`<button type="button" data-category="${id}" aria-pressed="false" style="--depth: ${depth}"><span data-no-translate>${name}</span> <small>${count}</small></button>`;
  });
}
