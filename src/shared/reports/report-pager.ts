import { html, type Markup, raw } from '../page/html';

/** The first, the last and those around the page on show; null stands for those left out between them. */
export function pagesShown(page: number, pages: number): (number | null)[] {
  const near = new Set([1, page - 1, page, page + 1, pages]);
  const shown = [...near].filter(number => number >= 1 && number <= pages).sort((one, other) => one - other);
  return shown.flatMap((number, index) => (index && number - shown[index - 1]! > 1 ? [null, number] : [number]));
}

/** Buttons that carry the page that they lead to in `data-report-page`. */
export function pageButtons(page: number, pages: number, label: (english: string) => string): Markup {
  const numbers = pagesShown(page, pages).map(number =>
    number === null
      ? html`<span>…</span>`
      : html`<button type="button" class="report-page" data-report-page="${number}"${raw(number === page && html` aria-current="page"`)}>${number}</button>`,
  );
  return betweenTurns(html`${raw(numbers)}`, page, pages, label);
}

/** The same with where one is in place of the pages to choose from. */
export function turnButtons(page: number, pages: number, label: (english: string) => string): Markup {
  return betweenTurns(html`<span>${page} / ${pages}</span>`, page, pages, label);
}

function betweenTurns(between: Markup, page: number, pages: number, label: (english: string) => string): Markup {
  const turn = (sign: string, name: string, to: number) =>
    html`<button type="button" class="report-page" data-report-page="${to}" aria-label="${label(name)}"${(to < 1 || to > pages) && ' disabled'}>${sign}</button>`;
  return html`${raw(turn('‹', 'Previous page', page - 1))}${raw(between)}${raw(turn('›', 'Next page', page + 1))}`;
}
