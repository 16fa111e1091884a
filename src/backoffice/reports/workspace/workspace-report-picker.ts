/*
 * Draws a drop-down list of checkboxes for a report form and gives it its behaviour. The ticks
 * live only in the boxes themselves, so whoever reads the form gets the choice, and the counts
 * shown are worked out from the boxes. `mount` listens on the root instead of on single rows,
 * which is why `setRows` can replace the rows later without binding anything again. The "select
 * all" and "clear" buttons are only drawn here; the form that holds the picker must act on them
 * and then call `refresh`.
 */
import { Building2, ChevronDown } from 'lucide';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';

/**
 * One shape for outlets and employees. Only `id` is required; the other fields serve to show a row
 * and to tell it from others of the same name.
 */
export interface PickerRow {
  id: number | string;
  name?: string;
  city?: string | null;
  address?: string | null;
  code?: string | null;
  employee_number?: string | null;
}

const TEXTS = {
  en: {
    outlets: 'Outlets',
    employees: 'Employees',
    outlet: 'Outlet',
    employee: 'Employee',
    searchOutlets: 'Search outlets',
    searchEmployees: 'Search employees',
    all: 'Select all',
    clear: 'Clear',
    selected: 'selected',
    done: 'Done',
    empty: 'No matches',
  },
  id: {
    outlets: 'Outlet',
    employees: 'Karyawan',
    outlet: 'Outlet',
    employee: 'Karyawan',
    searchOutlets: 'Cari outlet',
    searchEmployees: 'Cari karyawan',
    all: 'Pilih semua',
    clear: 'Kosongkan',
    selected: 'dipilih',
    done: 'Selesai',
    empty: 'Tidak ada hasil',
  },
  'zh-CN': {
    outlets: '门店',
    employees: '员工',
    outlet: '门店',
    employee: '员工',
    searchOutlets: '搜索门店',
    searchEmployees: '搜索员工',
    all: '全选',
    clear: '清空',
    selected: '已选择',
    done: '完成',
    empty: '没有匹配项',
  },
};

/**
 * The English texts set the shape, so a language that lacks one of the keys fails to compile in
 * `copy`.
 */
type Texts = (typeof TEXTS)['en'];

/**
 * An unknown language such as "ko" gets English. `Object.hasOwn` keeps inherited names such as
 * "constructor" from passing as a language.
 */
export function copy(language: string): Texts {
  return Object.hasOwn(TEXTS, language) ? TEXTS[language as keyof typeof TEXTS] : TEXTS.en;
}

/** A list to tick in a form: its boxes are fields called `name`, "store_ids" or "employee_ids". */
export function markup(
  name: string,
  rows: readonly PickerRow[],
  selected: readonly (number | string)[],
  language: string,
): Markup {
  const texts = copy(language);
  const [label, search] =
    name === 'employee_ids' ? [texts.employees, texts.searchEmployees] : [texts.outlets, texts.searchOutlets];
  // The number stands twice, in the badge of the closed picker and inside the panel. Both carry
  // `data-picker-count`, by which `refresh` finds them.
  const count = html`<span data-picker-count>${selected.length}</span>`;
  return html`<details class="report-picker" data-picker="${name}" data-no-translate>
    <summary class="button">${raw(icon(Building2))}${label}<b class="badge" data-picker-count>${selected.length}</b>${raw(icon(ChevronDown))}</summary>
    <div class="picker-panel" role="group" aria-label="${label}">
      <header><strong>${label}</strong><small>${raw(count)} ${texts.selected}</small><button type="button" class="button" data-picker-done>${texts.done}</button></header>
      <span class="field"><input type="search" placeholder="${search}" aria-label="${search}" autocomplete="off" data-picker-search></span>
      <div class="picker-all"><button type="button" class="button plain" data-picker-all="${name}">${texts.all}</button><button type="button" class="button plain" data-picker-clear="${name}">${texts.clear}</button></div>
      <div class="picker-rows" data-picker-rows>${raw(rowsMarkup(name, rows, selected, language))}</div>
      <p class="quiet" data-picker-empty${rows.length > 0 && ' hidden'}>${texts.empty}</p>
    </div>
  </details>`;
}

/** Rows of the same name are told apart by where they are, or by their number. */
export function rowsMarkup(
  name: string,
  rows: readonly PickerRow[],
  selected: readonly (number | string)[],
  language: string,
): Markup {
  const texts = copy(language);
  const word = name === 'store_ids' ? texts.outlet : texts.employee;
  // Names are compared in lower case, so "Central" and "central" count as the same name. A row
  // without a name counts under the empty string.
  const nameOf = ({ name = '' }: PickerRow) => name.toLocaleLowerCase();
  // The names of all rows have to be counted before the first row is drawn, or the first of two
  // equal names would not know of the second.
  const counts = new Map<string, number>();
  for (const row of rows) counts.set(nameOf(row), (counts.get(nameOf(row)) ?? 0) + 1);
  const items = rows.map(row => {
    const place = [row.city, row.address].filter(Boolean).join(' · ');
    const known = place || row.code || row.employee_number;
    // The number is a last resort, for a shared name with no place, code or employee number.
    // Outlets 1 "Central" and 2 "central" get "#1" and "#2", while "Kota" in Bogor shows "Bogor".
    const byNumber = !known && counts.get(nameOf(row))! > 1;
    const detail = byNumber ? `${word} #${row.id}` : known;
    // What the search looks through, in lower case as `narrow` expects. For outlet 2 above it is
    // "central outlet #2 2".
    const found = [row.name, detail, row.id].filter(Boolean).join(' ').toLocaleLowerCase();
    const more = byNumber
      ? html`<span class="picker-chip" title="${detail}">#${row.id}</span>`
      : detail && html`<small title="${detail}">${detail}</small>`;
    // `includes` compares strictly, so `selected` must hold ids of the same type as the rows: "7"
    // does not tick the row with id 7.
    return html`<label class="picker-row" data-search="${found}"><input type="checkbox" class="tick-box" name="${name}" value="${row.id}"${selected.includes(row.id) && ' checked'}><span><strong>${row.name}</strong>${raw(more)}</span></label>`;
  });
  return html`${raw(items)}`;
}

/**
 * Pixels: the gap kept to the window's edge, then the least and the greatest height that `place`
 * allows the panel.
 */
const [MARGIN, LOWEST, HIGHEST] = [12, 170, 470];

/** Brings all pickers of a screen to life, for as long as it is in the page. */
export function mount(root: HTMLElement): void {
  const pickers = () => [...root.querySelectorAll<HTMLDetailsElement>('details[data-picker]')];
  const openOnes = () => pickers().filter(({ open }) => open);
  const placeAll = () => openOnes().forEach(place);
  // Focus goes back to the summary, because it would otherwise be lost with the panel that is
  // closing.
  const close = (picker: HTMLDetailsElement) => {
    picker.open = false;
    picker.querySelector('summary')?.focus();
  };
  // `toggle` does not bubble, so the root can only hear it in the capture phase. Closing the
  // others fires `toggle` for them too, but they are no longer open and stop at the first check.
  root.addEventListener(
    'toggle',
    event => {
      const picker = event.target as HTMLDetailsElement;
      if (!picker.open || !picker.matches('[data-picker]')) return;
      for (const other of openOnes()) if (other !== picker) other.open = false;
      place(picker);
    },
    true,
  );
  root.addEventListener('input', event => {
    const field = event.target as HTMLElement;
    if (field.matches('[data-picker-search]')) narrow(field.closest('details')!);
  });
  root.addEventListener('click', event => {
    const done = (event.target as Element).closest('[data-picker-done]');
    if (done) close(done.closest('details')!);
  });
  // Escape is taken only while a picker is open. It then goes no further, so that handlers further
  // out don't close something else with the same key.
  root.addEventListener('keydown', event => {
    const [picker] = openOnes();
    if (event.key !== 'Escape' || !picker) return;
    event.preventDefault();
    event.stopPropagation();
    close(picker);
  });

  // Unlike `close`, this leaves the focus alone, as the person has just pressed somewhere else.
  const closeOthers = (event: Event) => {
    for (const picker of openOnes()) if (!picker.contains(event.target as Node)) picker.open = false;
  };
  // Scrolling is caught in the capture phase because it does not bubble from inner elements.
  // Scrolling inside the panel doesn't move it, so nothing is measured then. The target may be the
  // document, which is no `Element`.
  const followScroll = ({ target }: Event) => {
    if (!(target instanceof Element && target.closest('.picker-panel'))) placeAll();
  };
  document.addEventListener('pointerdown', closeOthers);
  document.addEventListener('scroll', followScroll, true);
  window.addEventListener('resize', placeAll);
  // Listeners on the document and the window outlive the screen, so they are taken off once the
  // root has left the page. Only the direct parent is watched, so the root must already be in its
  // place when `mount` is called.
  const watch = new MutationObserver(() => {
    if (root.isConnected) return;
    watch.disconnect();
    document.removeEventListener('pointerdown', closeOthers);
    document.removeEventListener('scroll', followScroll, true);
    window.removeEventListener('resize', placeAll);
  });
  if (root.parentElement) watch.observe(root.parentElement, { childList: true });
}

/** Counts the ticks anew. */
export function refresh(form: HTMLElement, name: string, _language?: string): void {
  const picker = pickerOf(form, name);
  if (!picker) return;
  // Rows hidden by the search still count, since they stay ticked and are sent with the form.
  const count = picker.querySelectorAll(`input[name="${name}"]:checked`).length;
  for (const place of picker.querySelectorAll('[data-picker-count]')) place.textContent = String(count);
}

/**
 * Replaces the rows, and the ticks with `selected`. New rows arrive unhidden, so the search
 * already typed has to be applied again before the counts are brought up to date. Without such a
 * picker in the form nothing happens.
 */
export function setRows(
  form: HTMLElement,
  name: string,
  rows: readonly PickerRow[],
  selected: readonly (number | string)[],
  language: string,
): void {
  const picker = pickerOf(form, name);
  if (!picker) return;
  draw(picker.querySelector('[data-picker-rows]')!, rowsMarkup(name, rows, selected, language));
  narrow(picker);
  refresh(form, name);
}

function pickerOf(form: HTMLElement, name: string): HTMLElement | null {
  return form.querySelector(`details[data-picker="${name}"]`);
}

/**
 * Only hides rows; their ticks stay. The note about no matches appears when no row is left to see,
 * which includes a list with no rows.
 */
function narrow(picker: HTMLElement): void {
  const wanted = picker.querySelector<HTMLInputElement>('[data-picker-search]')!.value.trim().toLocaleLowerCase();
  const rows = [...picker.querySelectorAll<HTMLElement>('[data-search]')];
  for (const row of rows) row.hidden = !row.dataset['search']!.includes(wanted);
  picker.querySelector<HTMLElement>('[data-picker-empty]')!.hidden = rows.some(({ hidden }) => !hidden);
}

/** Keeps the panel inside the window. */
function place(picker: HTMLElement): void {
  const panel = picker.querySelector<HTMLElement>('.picker-panel')!;
  // The shift from last time is taken off first, so that the panel is measured where it would
  // stand by itself.
  panel.style.left = '0px';
  const { left, right, top } = panel.getBoundingClientRect();
  // In a window 400 wide, a panel from 200 to 500 moves by 400 - 12 - 500 = -112. If it can't fit
  // on both sides the left edge wins and stays 12 from the window's edge.
  const shift = Math.max(MARGIN - left, Math.min(0, window.innerWidth - MARGIN - right));
  panel.style.left = `${shift}px`;
  // In a window 800 high, a panel starting at 500 may be 288 high. One starting at 700 would have
  // 88 left and gets 170, and one starting at 100 stops at 470.
  panel.style.maxHeight = `${Math.min(HIGHEST, Math.max(LOWEST, window.innerHeight - MARGIN - top))}px`;
}
