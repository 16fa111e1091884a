/*
 * Shows the order and transaction reports of an outlet with filters that apply themselves. A
 * render checks the kind and the rights, draws the frame from the saved filter, and joins two
 * parts that need each other: the follower of edits, which decides when the form is taken over,
 * and the report screen, which reads and draws. Both work on one filter object that is changed in
 * place. When the context asks for a repeat and the same report is still shown, the page is kept
 * and only its data is read again.
 */
import { draw, html, nodesOf, raw } from '../../../shared/page/html';
import { cellText, OPERATIONS_TYPES } from '../../../shared/reports/report-cells';
import { type Label, rangeFields, reportFrame } from '../../../shared/reports/report-frame';
import type { ReportColumn, ReportModuleContext, ReportTable } from '../../../shared/reports/report-reply';
import {
  openingRange,
  type ReportScreen,
  refuseReversedRange,
  reportQuery,
  reportScreen,
} from '../../../shared/reports/report-screen';
import { reportTable } from '../../../shared/reports/report-table';
import { reportLanguage, reportTranslator } from '../../../shared/reports/report-translator';
import { fieldMarkup, hasTimes, renewChoices, savedFilter, takeForm } from './operations-filter';
import { FIELDS, GROUPS, menus, NEEDS, type ReportGroup } from './operations-kinds';

const [SIZES, TYPING_MS] = [[20, 50, 100], 300];

/** The report on the page: new orders are read into it, and leave the person's place alone. */
let shown: { name: string; readAgain: () => Promise<void>; isCurrent: () => boolean } | undefined;

/** The orders and the money of an outlet, as registers that can be searched. */
export async function render(context: ReportModuleContext): Promise<void> {
  const { group = '', kind = '', store, userId, api, tr, can, nav } = context;
  // Own keys only, so an inherited name such as constructor isn't taken for a report. A missing
  // group or kind is '' and ends here too.
  if (!isGroup(group) || !Object.hasOwn(menus[group], kind)) throw new Error(tr('Report not found.'));
  // A kind without an entry in NEEDS is open to whoever gets this far. The links to the other
  // kinds are filtered by the same rule.
  const isAllowed = (other: string) => !NEEDS[other] || can(NEEDS[other]);
  if (!isAllowed(kind)) throw new Error(tr('You do not have permission for this report.'));

  const opening = context.range ?? openingRange(context, hasTimes(kind));
  // On a new day the report is drawn anew: whoever has chosen no other follows it.
  const name = [group, kind, store.id, userId, reportLanguage(), opening.from, opening.to].join();
  // All three must hold. Another language, user or day changes the name, and the report is then
  // drawn from the start.
  if (context.again && shown?.name === name && shown.isCurrent()) return shown.readAgain();

  const label = reportTranslator(['reviewed', 'summary'], tr);
  // The start of a range from the address is part of the key, so such a visit doesn't mix with the
  // filter of the ordinary one.
  const filter = savedFilter([userId, store.id, group, context.range?.from], kind, opening);
  const query = () => reportQuery({ store_id: store.id, ...filter });
  const title = label(menus[group][kind]!);
  const fields = FIELDS[kind]!.filter(({ needs }) => !needs || can(needs));
  const host = document.querySelector<HTMLElement>('#main-content')!;
  // Whoever is searching when the day turns goes on there: a key that meets no field may lead to another page.
  const searching = context.again && host.querySelector<HTMLInputElement>('[name="search"]:focus');
  // Has to happen before drawing, since the new field takes its text from the filter.
  if (searching) filter.search = searching.value;
  draw(
    host,
    reportFrame({
      label,
      title,
      nav: nav(group),
      download: 'Download',
      sizes: SIZES,
      size: filter.page_size,
      sizeText: size => `${size}/${label('page')}`,
      filters: html`<span class="unseen">${label('Date range')}</span>${raw(rangeFields(label, filter, hasTimes(kind)))}${raw(fields.map(field => fieldMarkup(field, filter, label)))}`,
      kinds: {
        label: GROUPS[group].menu,
        links: Object.entries(menus[group])
          .filter(([other]) => isAllowed(other))
          .map(([other, name]) => ({
            title: label(name),
            address: GROUPS[group].address(other),
            isCurrent: other === kind,
          })),
      },
    }),
  );
  const root = host.querySelector<HTMLElement>('[data-report-screen]')!;
  const form = root.querySelector('form')!;
  if (searching) {
    // The old field is out of the page by now but still knows its selection, so the caret returns
    // to where it was.
    const { selectionStart, selectionEnd } = searching;
    const field = form.querySelector<HTMLInputElement>('[name="search"]')!;
    field.focus();
    field.setSelectionRange(selectionStart, selectionEnd);
  }

  // The screen is passed as a function because it is made below and itself needs edits.apply.
  // Neither calls the other before both exist.
  const edits = followEdits(
    form,
    label,
    () => screen,
    () => takeForm(form, filter),
  );
  const screen: ReportScreen = reportScreen({
    root,
    context,
    label,
    query,
    filter,
    applyEdits: edits.apply,
    path: `/api/reports/operations/${group}/${kind}`,
    // Filters whose choices come from the service are filled from each reply, with the saved value
    // kept as the selected one.
    received: report => renewChoices(form, kind, report, filter, label),
    table: report => tableOf(report, context, label),
    drawn: report => {
      if (group === 'transaction' && kind === 'summary') explainRefunds(host);
      globalThis.NalvoReportPreview?.attach({ root, family: group, kind, params: query, report, api });
    },
  });
  const readAgain = async () => {
    // Waiting edits are applied in place of the repeat, which would read with the old filter. If
    // they are invalid, nothing is read.
    if (!edits.apply()) await screen.readAgain();
  };
  // Set before the first reading, so a repeat that comes during it already finds this report.
  shown = { name, readAgain, isCurrent: screen.isCurrent };
  await screen.read();
}

function isGroup(group: string): group is ReportGroup {
  return Object.hasOwn(menus, group);
}

/** Applies what is typed once the person pauses, and what is chosen at once. */
function followEdits(form: HTMLFormElement, label: Label, screen: () => ReportScreen, take: () => void) {
  // isPending means that the form holds something the filter doesn't have yet.
  let [isPending, isComposing, timer] = [false, false, 0];
  // Text fields also fire change when they are left, but their input events have already started
  // the pause.
  const isTyped = (field: EventTarget | null) => (field as Element).matches('input[type="text"], input[type="search"]');
  const noteEdit = () => {
    isPending = true;
    form.querySelector<HTMLInputElement>('[name="to"]')?.setCustomValidity('');
    // A reply on its way answers the older filter, so it is given up as soon as anything is
    // edited.
    screen().forget(label('Loading report…'), true);
  };
  const applyFilters = () => {
    clearTimeout(timer);
    // The pause may end after the person has gone to another report.
    if (!screen().isCurrent()) return;
    // Goes before checkValidity, so that a reversed range makes the form invalid.
    refuseReversedRange(form, label('End must not be before start.'));
    if (!form.checkValidity()) {
      // Stays set, so the next page turn or repeat tries the edits again and doesn't read past
      // them.
      isPending = true;
      screen().forget(form.querySelector<HTMLInputElement>(':invalid:not(fieldset)')?.validationMessage ?? '', false);
      return;
    }
    // The filter must be up to date before the reading, which builds its query from it.
    take();
    isPending = false;
    void screen().read();
  };
  const waitForMore = () => {
    clearTimeout(timer);
    // Each input starts the 300 ms again: keys at 0, 100 and 200 ms lead to one reading at 500 ms.
    timer = window.setTimeout(applyFilters, TYPING_MS);
  };

  form.addEventListener('input', () => {
    noteEdit();
    // While a character is being composed, as with an input method for Chinese, the text is
    // unfinished and isn't searched for.
    if (isComposing) clearTimeout(timer);
    else waitForMore();
  });
  form.addEventListener('compositionstart', () => {
    isComposing = true;
    noteEdit();
    clearTimeout(timer);
  });
  form.addEventListener('compositionend', () => {
    isComposing = false;
    noteEdit();
    waitForMore();
  });
  form.addEventListener('change', event => {
    if (isTyped(event.target)) return;
    noteEdit();
    // A select or a date fires input first, which starts the pause; applyFilters clears that
    // timer, so there is one reading and not two.
    applyFilters();
  });
  form.addEventListener('submit', event => {
    event.preventDefault();
    applyFilters();
    form.reportValidity();
  });
  return {
    /** Whether there was anything that waited. */
    apply: () => {
      // Remembered first, because applyFilters resets isPending when it succeeds.
      const hadEdits = isPending;
      if (hadEdits) applyFilters();
      return hadEdits;
    },
  };
}

function tableOf(report: ReportTable, context: ReportModuleContext, label: Label) {
  const words = { ...context, label, timeZone: context.store.timezone };
  // A sales type arrives as a wording to translate; other values are formatted by the type of
  // their column.
  const text = ({ key, type }: ReportColumn, value: unknown) =>
    key === 'sales_type' && value ? label(String(value)) : cellText(value, type, words, OPERATIONS_TYPES);
  return reportTable(report, {
    label,
    numbered: report.numbered,
    cell: (column, row) => text(column, row[column.key]),
    total:
      !!report.total_top && ((column, value) => (column === report.columns[0] ? label('Total') : text(column, value))),
    // Here shown is the drawn content of the cell, not the report kept above. Rows without an
    // order_id keep the plain cell.
    content: ({ key }, { order_id }, shown) =>
      key === 'order_number' && order_id
        ? html`<button type="button" class="row-button" data-view-order="${order_id}">${shown}</button>`
        : null,
  });
}

/** What counts as refunded is explained where it stands. */
function explainRefunds(host: HTMLElement): void {
  const help = globalThis.NalvoSalesMetricHelp;
  const heading = host.querySelector('[data-report-sort="refund_amount"]');
  // The help is optional: without it, or without a column of refunds, the heading stays as it is.
  if (!help || !heading) return;
  heading.after(nodesOf(html`${raw(help.markup('refund_amount', { lang: reportLanguage() }))}`));
  // Comes after the markup is in the page, where mount can find it.
  help.mount(host);
}
