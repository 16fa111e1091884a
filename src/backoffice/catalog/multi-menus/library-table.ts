import { html, nodesOf, raw } from '../../../shared/page/html';
import { growingList } from '../../../shared/screen/growing-list';
import { rowSearch } from '../../../shared/screen/row-search';
import { includedShare, type LibraryRows, libraryRow, refreshRow } from './library-rows';
import type { MenuProduct } from './menu-products';

/** What narrows the products down. */
export interface LibraryFilter {
  name: string;
  code: string;
  /** None for all categories. */
  branch: ReadonlySet<number> | null;
  onlySelected: boolean;
}

/** Pixels; a row of one price. */
const LOWEST_ROW = 52;
/** So many fill most windows at first. */
const FIRST_ROWS = 12;
/** Milliseconds; while somebody types, only what is in sight is drawn. */
const LULL = 120;

/** The products that the filters leave, drawn as they come into view. */
export class LibraryTable {
  private readonly host: HTMLElement;
  private readonly rows: LibraryRows;
  private readonly afterLull: () => void;
  private readonly byName = rowSearch<MenuProduct>(({ name }) => name);
  private readonly byCode = rowSearch<MenuProduct>(({ id, sku }) => `${id}\n${sku ?? ''}`);
  private readonly grow: ReturnType<typeof growingList>;
  /** Rows keep their elements, and with them their pictures, for the next search that finds them. */
  private readonly drawn = new Map<MenuProduct, Element>();
  private readonly products = new WeakMap<Element, MenuProduct>();
  private readonly upToDate = new Set<MenuProduct>();
  private shown: readonly MenuProduct[] = [];
  private lull: ReturnType<typeof setTimeout> | undefined;

  /** `host` scrolls the table; `afterLull` follows each change of the filters, once nobody types. */
  constructor(host: HTMLElement, products: readonly MenuProduct[], rows: LibraryRows, afterLull: () => void) {
    this.host = host;
    this.rows = rows;
    this.afterLull = afterLull;
    this.byName.begin(products);
    this.byCode.begin(products);
    const body = host.querySelector('tbody')!;
    this.grow = growingList(
      () => body,
      (from, to) => this.rowsOf(this.shown.slice(from, to)),
    );
  }

  count(): number {
    return this.shown.length;
  }

  /** Whether all of what is shown is on the menu, some of it, or none. */
  share(): 'all' | 'some' | 'none' {
    let share: 'all' | 'some' | 'none' | undefined;
    for (const product of this.shown) {
      const own = includedShare(product, this.rows.model);
      if (own === 'some' || (share && share !== own)) return 'some';
      share = own;
    }
    return share ?? 'none';
  }

  show(filter: LibraryFilter): void {
    this.draw(filter, Math.ceil(this.host.clientHeight / LOWEST_ROW) || FIRST_ROWS);
  }

  /** The same after a product has come or gone: nobody loses the place where they are. */
  showAgain(filter: LibraryFilter): void {
    const { scrollTop } = this.host;
    this.draw(filter, this.elements().length);
    this.host.scrollTop = scrollTop;
  }

  private draw({ name, code, branch, onlySelected }: LibraryFilter, first: number): void {
    const coded = code ? new Set(this.byCode.find(code)) : null;
    const named = this.byName.find(name);
    this.shown =
      coded || branch || onlySelected
        ? named.filter(
            product =>
              (!coded || coded.has(product)) &&
              (!branch || branch.has(Number(product.category_id))) &&
              (!onlySelected || this.rows.model.included(product)),
          )
        : named;
    this.grow(this.shown.length, first);
    clearTimeout(this.lull);
    this.lull = setTimeout(this.afterLull, LULL);
  }

  /** Puts all of what is shown on the menu, or takes it off. */
  select(on: boolean): void {
    for (const product of this.shown) this.rows.model.select(product, on);
    this.upToDate.clear();
    for (const row of this.elements()) this.refresh(this.productOf(row));
  }

  /** Draws a product's ticks and prices as they are now. */
  refresh(product: MenuProduct): void {
    refreshRow(this.drawn.get(product)!, product, this.rows);
    this.upToDate.add(product);
  }

  productOf(element: Element): MenuProduct {
    return this.products.get(element.closest('[data-row]')!)!;
  }

  private elements(): Element[] {
    return [...this.host.querySelectorAll('[data-row]')];
  }

  private rowsOf(products: readonly MenuProduct[]): DocumentFragment {
    const added = products.filter(product => !this.drawn.has(product));
    // Rows are only allowed inside a table, so the parser needs one around them.
    const markup = html`<table><tbody>${raw(added.map(product => libraryRow(product, this.rows)))}</tbody></table>`;
    const parsed = added.length ? [...nodesOf(markup).querySelectorAll('tr')] : [];
    for (const [place, row] of parsed.entries()) {
      this.drawn.set(added[place]!, row);
      this.products.set(row, added[place]!);
    }
    const fragment = document.createDocumentFragment();
    for (const product of products) {
      if (!this.upToDate.has(product)) this.refresh(product);
      fragment.append(this.drawn.get(product)!);
    }
    return fragment;
  }
}
