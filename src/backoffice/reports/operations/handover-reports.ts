/*
 * Shows the reports of shifts and of attendance for one outlet. A render checks the rights, draws
 * the frame with its filters, connects the form and the list of employees to a report screen, and
 * then reads the first page. One filter object runs through all of it: submitting changes it in
 * place, and the query is built from it at each reading. The employees to choose from arrive with
 * the reply, so the list is empty until then.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { keptFilters } from '../../../shared/reports/kept-filters';
import { cellText, HANDOVER_TYPES } from '../../../shared/reports/report-cells';
import { type Label, rangeFields, reportFrame } from '../../../shared/reports/report-frame';
import type { ReportModuleContext, ReportTable } from '../../../shared/reports/report-reply';
import {
  openingRange,
  type PageChoice,
  refuseReversedRange,
  reportQuery,
  reportScreen,
} from '../../../shared/reports/report-screen';
import { reportTable } from '../../../shared/reports/report-table';
import { reportTranslator } from '../../../shared/reports/report-translator';
import { openSavedHandovers, savedHandoverButton } from '../../../shared/reports/saved-handover-button';
import { type Employee, employeePicker, followEmployees } from './handover-employees';

/**
 * The keys are the kinds used in the address and in the path of the request, and the first is
 * opened when the context names none.
 */
export const titles: Readonly<Record<string, string>> = { shifts: 'Shift History', attendance: 'Attendance report' };

interface HandoverFilter extends PageChoice {
  from: string;
  to: string;
  /** Nobody is left out while it isn't set, whoever comes later. */
  employee_ids: (number | string)[] | undefined;
}

/**
 * Shared by all renders, so that a report opened again finds its earlier filter.
 */
const keptFilter = keptFilters<HandoverFilter>();

/** Who was at the register, and who came to work. */
export async function render(context: ReportModuleContext): Promise<void> {
  const { store, userId, api, tr, can, nav } = context;
  const label = reportTranslator(['workspace', 'summary'], tr);
  // Both rights are needed. Without either the list is empty, and whatever kind was asked for is
  // refused below.
  const open = can('reports') && can('users') ? Object.keys(titles) : [];
  const kind = context.kind || open[0];
  if (!kind || !open.includes(kind)) throw new Error(label('You do not have permission for this report.'));

  const isAttendance = kind === 'attendance';
  const filter = savedFilter(`${userId}:${store.id}:${kind}`, isAttendance, context);
  let employees: readonly Employee[] = [];
  // Built anew at each call, so it carries whatever the form has since put into the filter.
  const query = () => {
    const { from, to, employee_ids, ...page } = filter;
    return reportQuery({ layout: 'dodaviv', store_id: store.id, from, to, employee_ids, ...page });
  };
  const title = label(titles[kind]!);
  const host = document.querySelector<HTMLElement>('#main-content')!;
  draw(
    host,
    reportFrame({
      label,
      title,
      nav: nav('handover'),
      download: 'Download',
      sizes: [20, 50, 100],
      size: filter.page_size,
      sizeText: size => `${size}/${label('page')}`,
      filters: html`${raw(rangeFields(label, filter, !isAttendance))}${raw(isAttendance && employeePicker(label))}`,
      kinds: {
        label: 'Handover reports',
        links: open.map(other => ({
          title: label(titles[other]!),
          address: `#reports/handover/${other}`,
          isCurrent: other === kind,
        })),
      },
    }),
  );
  const root = host.querySelector<HTMLElement>('[data-report-screen]')!;
  const form = root.querySelector('form')!;
  const picker = form.querySelector<HTMLDetailsElement>('[data-employees]');
  // Null for shifts, which have no list of employees; the uses below allow for that.
  const choice = picker && followEmployees(picker, label);
  const screen = reportScreen({
    root,
    context,
    label,
    query,
    filter,
    path: `/api/reports/workspace/handover/${kind}`,
    // Only an empty list is refused. While employee_ids is undefined, which stands for everyone,
    // the comparison is false.
    refusal: () => isAttendance && filter.employee_ids?.length === 0 && label('Choose at least one employee.'),
    received({ options }) {
      if (!choice) return;
      employees = (options?.['employees'] ?? []) as Employee[];
      // Without a saved choice everybody in the reply is ticked.
      choice.show(employees, filter.employee_ids ?? employees.map(({ id }) => id));
    },
    table: report => tableOf(report, context, label),
    drawn: report =>
      globalThis.NalvoReportPreview?.attach({ root, family: 'handover', kind, params: query, report, api }),
  });

  form.addEventListener('input', event => {
    // A custom message keeps a field invalid until it is emptied, so editing either end of the
    // range has to clear it, or a corrected range would still be refused.
    if ((event.target as Element).matches('[name="from"], [name="to"]'))
      form.querySelector<HTMLInputElement>('[name="to"]')!.setCustomValidity('');
  });
  form.addEventListener('submit', event => {
    event.preventDefault();
    // Has to come before the validity check, which is what reports a reversed range.
    refuseReversedRange(form, label('End must not be before start.'));
    if (!form.reportValidity()) return;
    const data = new FormData(form);
    // The object is changed and not replaced, because the query and the screen hold on to it. A
    // new filter begins at page 1, as the old page may not exist in it.
    Object.assign(filter, { from: data.get('from'), to: data.get('to'), page: 1 });
    // A list that is still on its way leaves nobody out.
    if (choice && employees.length) {
      const chosen = choice.chosen();
      // Of five employees, five ticked gives undefined, three ticked gives their ids, and none
      // gives an empty list, which refusal answers with its message.
      filter.employee_ids = chosen.length === employees.length ? undefined : chosen;
    }
    choice?.close();
    void screen.read();
  });
  openSavedHandovers(root, message => screen.isCurrent() && screen.tell(message));
  if (picker) globalThis.NalvoWorkspacePicker?.mount(root);
  await screen.read();
}

function savedFilter(key: string, isAttendance: boolean, context: ReportModuleContext): HandoverFilter {
  const others = { employee_ids: undefined, page: 1, page_size: 20 };
  // Shifts open with times and attendance with whole days, matching the range fields that render
  // draws.
  const filter = keptFilter(key, openingRange(context, !isAttendance), others);
  // The list to choose from comes with the report, which isn't read of nobody.
  if (!filter.employee_ids?.length) filter.employee_ids = undefined;
  return filter;
}

function tableOf(report: ReportTable, context: ReportModuleContext, label: Label): Markup {
  // Times in the cells follow the clock of the outlet, not that of the browser.
  const words = { ...context, label, timeZone: context.store.timezone };
  return reportTable(report, {
    label,
    numbered: report.numbered,
    cell: ({ key, type }, row) => cellText(row[key], type, words, HANDOVER_TYPES),
    number: (row, position) => savedHandoverButton(report, row, position, label),
  });
}
