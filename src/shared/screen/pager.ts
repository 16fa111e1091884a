import { html, type Markup, raw } from '../page/html';
import type { Translate } from './services';

/** One page of a longer list; a page beyond the end is the last one. */
export interface PageOf {
  page: number;
  pages: number;
  /** The places of its first and last row, from 1; both 0 in an empty list. */
  first: number;
  last: number;
  total: number;
}

export function pageOf(total: number, page: number, size: number): PageOf {
  const pages = Math.max(1, Math.ceil(total / size));
  const shown = Math.min(pages, Math.max(1, Math.trunc(page) || 1));
  return {
    page: shown,
    pages,
    first: total ? (shown - 1) * size + 1 : 0,
    last: Math.min(total, shown * size),
    total,
  };
}

/** The rows of that page. */
export function rowsOf<Row>(rows: readonly Row[], { first, last }: PageOf): Row[] {
  return rows.slice(Math.max(0, first - 1), last);
}

interface PagerOptions {
  /** What the list is called to those who can't see it, and what its rows are called. */
  label?: string;
  unit?: string;
  /** While nothing may move. */
  disabled?: boolean;
  /** How the page writes figures. */
  number?: (value: number) => string;
}

/** The usual pager. Its buttons carry the page that they lead to in `data-page`. */
export function pager(
  tr: Translate,
  { page, pages, first, last, total }: PageOf,
  { label: name = tr('Pages'), unit, disabled = false, number = String }: PagerOptions = {},
): Markup {
  const button = (label: string, to: number) =>
    html`<button type="button" class="button" data-page="${to}"${(disabled || to === page || to < 1 || to > pages) && ' disabled'}>${tr(label)}</button>`;
  return html`<nav class="pager" aria-label="${name}">
    <span>${total ? `${number(first)}–${number(last)}` : number(0)} / ${number(total)}${!!unit && ` ${unit}`}</span>
    ${raw(button('First page', 1))}${raw(button('Previous', page - 1))}
    <span>${tr('Page')} ${number(page)} / ${number(pages)}</span>
    ${raw(button('Next', page + 1))}${raw(button('Last page', pages))}
  </nav>`;
}

const SIZES = [20, 50, 100];

/** The size of a page that somebody chose, if it is one. */
export function sizeOf(chosen: number | undefined): number {
  return SIZES.includes(chosen!) ? chosen! : SIZES[0]!;
}

/** The pager of lists whose pages have a size to choose, in `data-size`. */
export function sizedPager(tr: Translate, { page, pages, total }: PageOf, size: number): Markup {
  const turn = (label: string, to: number) =>
    html`<button type="button" class="button" data-page="${to}"${(to < 1 || to > pages) && ' disabled'}>${tr(label)}</button>`;
  return html`<nav class="pager" aria-label="${tr('Pages')}">
    <span>${tr('Total')} ${total}</span>
    <label class="page-size"><span>${tr('Items per page')}</span><span class="field"><select data-size>${raw(SIZES.map(value => html`<option value="${value}"${value === size && ' selected'}>${value}</option>`))}</select></span></label>
    ${raw(turn('Previous', page - 1))}<span>${page} / ${pages}</span>${raw(turn('Next', page + 1))}
  </nav>`;
}
