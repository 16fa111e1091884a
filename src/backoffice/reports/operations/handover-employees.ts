/*
 * Draws a fold-out list of checkboxes for choosing employees and keeps its summary in step with
 * what is ticked. The markup comes first, with no rows; once it stands in the page,
 * followEmployees listens to it and hands back the means to fill, read and close it. The ticks
 * themselves are the only record of the choice, so nobody counts as chosen until show has drawn
 * the rows.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { Label } from '../../../shared/reports/report-frame';

export interface Employee {
  id: number | string;
  name: string;
}

/** Who a report of attendance is about. The list comes with its first page. */
export function employeePicker(label: Label): Markup {
  return html`<details class="report-picker" data-employees data-picker="employees">
    <summary class="button" aria-label="${label('Employees')}"><span data-employees-chosen>${label('Employees')}</span> ⌄</summary>
    <div class="picker-panel" role="group" aria-label="${label('Employees')}">
      <div class="picker-all"><button type="button" class="button plain" data-employees-all>${label('Select all')}</button><button type="button" class="button plain" data-employees-clear>${label('Clear')}</button></div>
      <div class="picker-rows"></div>
    </div>
  </details>`;
}

export interface EmployeeChoice {
  /**
   * Ticks the rows whose id is in chosen. The match is strict: a chosen '7' doesn't tick an
   * employee whose id is 7.
   */
  show: (employees: readonly Employee[], chosen: readonly (number | string)[]) => void;
  chosen: () => number[];
  close: () => void;
}

export function followEmployees(picker: HTMLDetailsElement, label: Label): EmployeeChoice {
  // Looked up anew at each use, because show replaces the rows.
  const boxes = () => [...picker.querySelectorAll<HTMLInputElement>('input[type="checkbox"]')];
  const summarise = () => draw(picker.querySelector('[data-employees-chosen]')!, selection(boxes(), label));
  picker.addEventListener('change', summarise);
  picker.addEventListener('click', event => {
    const target = event.target as Element;
    const removed = target.closest<HTMLElement>('[data-employee-remove]')?.dataset['employeeRemove'];
    const all = target.closest('[data-employees-all]');
    // Presses elsewhere, such as on a row or on the summary, keep what the browser does with them.
    if (removed === undefined && !all && !target.closest('[data-employees-clear]')) return;
    // The mark lies on what opens and closes the list.
    event.preventDefault();
    // With removed '7' only the box of value '7' is touched, and all is null, so it is unticked.
    // Without it every box is set: ticked by Select all, unticked by Clear.
    for (const box of boxes()) if (removed === undefined || box.value === removed) box.checked = !!all;
    // Ticks set by code fire no change event, so the summary has to be renewed here.
    summarise();
  });
  return {
    show(employees, chosen) {
      const rows = employees.map(
        ({ id, name }) =>
          html`<label class="picker-row"><input type="checkbox" class="tick-box" value="${id}" data-name="${name}"${chosen.includes(id) && ' checked'}><span data-no-translate>${name}</span></label>`,
      );
      draw(picker.querySelector('.picker-rows')!, html`${raw(rows)}`);
      summarise();
    },
    // Box values are strings, hence the conversion: ids come back as numbers even if show was
    // given strings.
    chosen: () =>
      boxes()
        .filter(({ checked }) => checked)
        .map(({ value }) => Number(value)),
    close() {
      picker.open = false;
    },
  };
}

/** The first by name, and how many more. What removes it comes first: a press in the middle opens the list. */
function selection(boxes: readonly HTMLInputElement[], label: Label): Markup {
  // With three ticked, first gives the name and others.length gives the "+ 2" behind it; with one,
  // no count is drawn.
  const [first, ...others] = boxes.filter(({ checked }) => checked);
  if (!first) return html`${label('Select employees')}`;
  const name = first.dataset['name'];
  return html`<span class="picker-mark"><button type="button" data-employee-remove="${first.value}" aria-label="${label('Remove employee')}: ${name}">×</button> <span data-no-translate>${name}</span></span>${raw(others.length > 0 && html` <span class="picker-mark">+ ${others.length}</span>`)}`;
}
