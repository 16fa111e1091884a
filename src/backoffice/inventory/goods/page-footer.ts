/*
 * Builds the markup of a numbered pager: the total, a page-size select, page buttons and a field
 * to jump to a page. It binds no listeners itself: the buttons carry their target in data-page,
 * and the select and the number field are left for the caller to read on change.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { PageOf } from '../../../shared/screen/pager';
import type { Translate } from '../../../shared/screen/services';

const SIZES = [10, 20, 50, 100];

/** How many there are, how many a page has, and the pages around the shown one. */
export function pageFooter(tr: Translate, { page, pages, total }: PageOf, size: number): Markup {
  // First, last and the neighbours of the shown page, without those out of range or doubled. Page
  // 5 of 9 gives 1, 4, 5, 6, 9; page 1 of 3 gives 1, 2, 3.
  const near = [1, page - 1, page, page + 1, pages].filter(number => number >= 1 && number <= pages);
  const numbers = [...new Set(near)].sort((one, other) => one - other);
  const step = (sign: string, label: string, to: number) =>
    html`<button type="button" class="button icon-only" data-page="${to}" aria-label="${tr(label)}"${(to < 1 || to > pages) && ' disabled'}>${sign}</button>`;
  const number = (to: number) =>
    html`<button type="button" class="button icon-only${to === page && ' primary'}" data-page="${to}"${raw(to === page && html` aria-current="page"`)}>${to}</button>`;
  return html`<nav class="pager numbered" aria-label="${tr('Pages')}">
    <span>${tr('Total')} ${total}</span>
    <label class="field"><select aria-label="${tr('Items per page')}">${raw(SIZES.map(value => html`<option value="${value}"${value === size && ' selected'}>${value}${tr('/page')}</option>`))}</select></label>
    ${raw(step('‹', 'Previous', page - 1))}${raw(numbers.map(number))}${raw(step('›', 'Next', page + 1))}
    <label class="go-to"><span>${tr('Go to')}</span><span class="field"><input type="number" min="1" value="${page}"></span></label>
  </nav>`;
}
