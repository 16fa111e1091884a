import { Search } from 'lucide';
import { html, type Markup, raw } from '../page/html';
import { icon } from '../page/icon';

export type Label = (english: string) => string;

export interface ReportFrame {
  label: Label;
  /** The tabs above all reports. */
  nav: Markup;
  /** What stands above the filters; without it the title is there for assistive technology only. */
  head?: Markup;
  title: string;
  /** The fields by which the report is narrowed down. */
  filters: Markup;
  submit?: string;
  /** The button that takes the report along; none when it stands in the head. */
  download?: string;
  /** The reports beside this one: a menu at the left, or tabs above. */
  kinds?: { label: string; links: ReportLink[]; above?: boolean };
  sizes: readonly number[];
  size: number;
  /** How a number of rows reads in the choice of them. */
  sizeText?: (size: number) => string;
}

export interface ReportLink {
  title: string;
  address: string;
  isCurrent: boolean;
}

/** A report's screen before its first page is read. `reportScreen` brings it to life. */
export function reportFrame(frame: ReportFrame): Markup {
  const {
    label,
    nav,
    head,
    title,
    filters,
    submit = 'Search',
    download,
    kinds,
    sizes,
    size,
    sizeText = String,
  } = frame;
  const choices = sizes.map(
    rows => html`<option value="${rows}"${rows === size && ' selected'}>${sizeText(rows)}</option>`,
  );
  return html`<div class="report-screen${(!kinds || !!kinds.above) && ' without-menu'}" data-report-screen>
    ${raw(nav)}
    ${raw(head ?? html`<h1 class="unseen">${title}</h1>`)}
    <form class="report-form" role="search" novalidate>
      <div class="report-filters">${raw(filters)}<button type="submit" class="button primary">${raw(icon(Search))}${label(submit)}</button></div>
      <div class="report-tools" data-report-tools>${raw(download && exportButton(label(download)))}</div>
    </form>
    ${raw(kinds && kindLinks(label(kinds.label), kinds.links))}
    <div class="report-status" role="status" aria-live="polite"></div>
    <section class="card report-results" aria-busy="true">
      <div class="table-region" tabindex="0" role="region" aria-label="${title}"></div>
      <footer class="report-pager"><span data-report-count></span>
        <label class="field"><span class="unseen">${label('Rows per page')}</span><select data-report-size>${raw(choices)}</select></label>
        <nav class="report-pages" aria-label="${label('Pages')}"></nav></footer>
    </section>
    <details class="report-notes"><summary>${label('Report details')}</summary><div></div></details>
  </div>`;
}

export function exportButton(text: string, className = 'button plain'): Markup {
  return html`<button type="button" class="${className}" data-report-export disabled>${text}</button>`;
}

function kindLinks(name: string, links: readonly ReportLink[]): Markup {
  const items = links.map(
    ({ title, address, isCurrent }) =>
      html`<a href="${address}"${raw(isCurrent && html` aria-current="page"`)}>${title}</a>`,
  );
  return html`<nav class="report-kinds" aria-label="${name}">${raw(items)}</nav>`;
}

/** The two ends of a report's time. The range picker takes them over where it is loaded. */
export function rangeFields(label: Label, { from, to }: { from: string; to: string }, withTime: boolean): Markup {
  const type = withTime ? 'datetime-local' : 'date';
  const end = (name: string, text: string, value: string) =>
    html`<label class="field"><span class="unseen">${text}</span><input type="${type}" name="${name}" value="${value}" required></label>`;
  return html`<span class="report-range" data-report-range>${raw(end('from', label('From'), from))}<span>~</span>${raw(end('to', label('To'), to))}</span>`;
}

/** A field that shows its label as its placeholder. */
export function filterText(name: string, text: string, value: string, placeholder = text, longest = 200): Markup {
  return html`<label class="field"><span class="unseen">${text}</span><input type="text" name="${name}" value="${value}" placeholder="${placeholder}" maxlength="${longest}" autocomplete="off"></label>`;
}

export interface FilterChoice {
  value: string | number;
  text: string;
  /** A merchant's own name. */
  isName?: boolean;
}

export function filterChoice(name: string, text: string, choices: readonly FilterChoice[], value: string): Markup {
  return html`<label class="field"><span class="unseen">${text}</span><select name="${name}" aria-label="${text}">${raw(choiceOptions(choices, value))}</select></label>`;
}

/** Until the reply names the choices, the field holds what was chosen before: a form that is sent early keeps it. */
export function knownChoices(all: FilterChoice, chosen: string): FilterChoice[] {
  return chosen === all.value ? [all] : [all, { value: chosen, text: '…' }];
}

export function choiceOptions(choices: readonly FilterChoice[], value: string): Markup {
  const options = choices.map(
    choice =>
      html`<option value="${choice.value}"${String(choice.value) === value && ' selected'}${choice.isName && ' data-no-translate'}>${choice.text}</option>`,
  );
  // What was chosen may have gone since: the report is still about that, and not about all.
  const isGone = !!value && !choices.some(choice => String(choice.value) === value);
  return html`${raw(options)}${raw(isGone && html`<option value="${value}" selected>—</option>`)}`;
}
