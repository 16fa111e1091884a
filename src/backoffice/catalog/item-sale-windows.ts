/*
 * Draws the windows of time in which an item is on sale, keeps the section's switches in step, and
 * reads the windows back for a save. Class names link the two ends: windowOf finds each value by
 * its class within a row, so a class renamed in the markup has to be renamed there too. Values
 * that cannot be edited here travel along in hidden inputs. An item without windows still gets one
 * blank row, which counts only once the main switch is on.
 */
import { isOff } from '../../shared/flags';
import { html, type Markup, raw } from '../../shared/page/html';
import type { SaleSchedule, Table } from '../../shared/records';
import { textField } from '../../shared/screen/fields';
import { lastMinute } from '../../shared/time/daily-hours';
import { can } from '../../shell/permissions';
import { tr } from '../../shell/texts/language';
import { epochFromStoreDateTime, storeDateTimeInput } from '../../shell/texts/store-time';
import { type ScheduleBody, weekdaysOf } from './catalog-records';

/**
 * The position is the value that is saved: Sun is 0 and Sat is 6. Another order would put the
 * wrong names on saved days.
 */
const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];

/** When an item shows and hides itself. */
export function automaticSaleSection(windows: readonly SaleSchedule[], tables: readonly Table[]): Markup {
  // Having no windows and being switched off are the same state: with the switch off,
  // collectItemSaleSchedules returns an empty list.
  const on = windows.length > 0;
  return html`<section class="form-row catalog-automatic-sale">
    <h3>${tr('Automatically On/Off Sale')}</h3>
    <div class="switch-line">
      <p class="quiet">${tr('The item is automatically shown or hidden in the online store according to the selected days, times, and tables.')}</p>
      ${raw(stateSwitch('catalog-automatic-toggle', tr('Automatically On/Off Sale'), on))}
    </div>
    <div class="catalog-window-list"${!on && ' hidden'}>${raw(
      (on ? windows : [{}]).map(window => catalogScheduleRow(window, tables)),
    )}</div>
  </section>`;
}

/** A window's dates, its table group and whether it counts are saved as they are. */
function catalogScheduleRow(window: SaleSchedule, tables: readonly Table[]): Markup {
  const days = new Set(weekdaysOf(window));
  // All seven days mean no weekly limit, so the switch is off and the tiles are hidden. With five
  // days it is on and the tiles show which.
  const byWeek = days.size < 7;
  const chosen = (window.table_ids ?? []).map(Number);
  // Linked tables that the given list lacks. With tables 1 and 2 listed and 2 and 9 chosen, this
  // is 9, which gets a ticked tile "#9". Without the right to tables the list is empty and all
  // chosen ones end up here; they become hidden ticked boxes at the end of the row, so that a save
  // does not lose them.
  const lost = chosen.filter(id => !tables.some(table => Number(table.id) === id));
  const seesTables = can('tables');
  // A table that was deleted still keeps the item from all others.
  const tiles = [...tables, ...(seesTables ? lost.map(id => ({ id, name: `#${id}` })) : [])].map(({ id, name }) =>
    choiceTile('window-table', id, name, chosen.includes(Number(id)), true),
  );
  return html`<section class="catalog-window-row form-panel">
    <input type="hidden" class="window-start" value="${storeDateTimeInput(window.start_time)}">
    <input type="hidden" class="window-end" value="${storeDateTimeInput(window.end_time)}">
    <input type="hidden" class="window-table-group" value="${window.table_group_id}">
    <input type="checkbox" class="window-enabled" hidden${!isOff(window.enabled) && ' checked'}>
    ${raw(timeField('window-daily-start', tr('Daily start time'), window.daily_start_time))}
    ${raw(timeField('window-daily-end', tr('Daily end time'), window.daily_end_time))}
    <div class="labelled-field window-week">
      <span>${tr('Set by week')}</span>
      <span class="switch-line"><small>${tr('Choose the weekdays when this item is available.')}</small>${raw(stateSwitch('window-by-week', tr('Set by week'), byWeek))}</span>
    </div>
    <div class="choice-tiles window-weekdays"${!byWeek && ' hidden'}>${raw(
      WEEKDAYS.map((day, value) => choiceTile('window-weekday', value, tr(day), days.has(value))),
    )}</div>
    <div class="window-tables">
      <p><strong>${tr('Specific table seats')}</strong> <small>${tr('Optional. Leave every table unselected to apply this window to the online store, pickup, delivery, and all tables.')}</small></p>
      ${raw(
        tiles.length
          ? html`<div class="choice-tiles">${raw(tiles)}</div>`
          : html`<p class="quiet">${tr('No accessible tables for this account.')}</p>`,
      )}
      ${raw(!seesTables && lost.map(id => html`<input type="checkbox" class="window-table" value="${id}" checked hidden>`))}
    </div>
  </section>`;
}

function timeField(className: string, label: string, value: string | null | undefined): Markup {
  // The name is left empty because several rows would share it; windowOf goes by the class
  // instead.
  return textField({ name: '', label, value, more: html`class="${className}"` }, 'time');
}

function choiceTile(className: string, value: number, label: string, on: boolean, isName = false): Markup {
  // Names that people gave, such as those of tables, are marked to be left untranslated. Weekdays
  // arrive here translated already.
  return html`<label class="choice"><input type="checkbox" class="${className}" value="${value}"${on && ' checked'}><span${isName && ' data-no-translate'}>${label}</span></label>`;
}

function stateSwitch(className: string, label: string, on: boolean): Markup {
  // The text has to stand directly before the input: bindSaleWindows reaches it as the previous
  // sibling and takes the other wording from its data attributes.
  return html`<label class="state-switch"><span data-on="${tr('On')}" data-off="${tr('Off')}">${tr(on ? 'On' : 'Off')}</span><input type="checkbox" role="switch" class="${className}" aria-label="${label}"${on && ' checked'}></label>`;
}

export function bindSaleWindows(form: HTMLFormElement): void {
  const section = form.querySelector('.catalog-automatic-sale');
  section?.addEventListener('change', ({ target }) => {
    const toggle = target as HTMLInputElement;
    if (!toggle.matches('.catalog-automatic-toggle, .window-by-week')) return;
    const state = toggle.previousElementSibling as HTMLElement;
    state.textContent = state.dataset[toggle.checked ? 'on' : 'off']!;
    if (toggle.matches('.catalog-automatic-toggle')) {
      section.querySelector<HTMLElement>('.catalog-window-list')!.hidden = !toggle.checked;
      return;
    }
    const days = toggle.closest('.catalog-window-row')!.querySelector<HTMLElement>('.window-weekdays')!;
    days.hidden = !toggle.checked;
    // The save reads the ticks and not this switch, so switching off has to tick all seven, hidden
    // as they are. Otherwise a window for Monday alone would silently stay that way.
    if (!toggle.checked) for (const day of days.querySelectorAll('input')) day.checked = true;
  });
}

/** The sale windows to save. Throws why they can't be saved, in English. */
export function collectItemSaleSchedules(form: HTMLFormElement): ScheduleBody[] {
  // Returns before any row is read, so something half filled in behind a closed switch cannot stop
  // a save.
  if (!isAutomatic(form)) return [];
  const windows = [...form.querySelectorAll('.catalog-window-row')].map(windowOf);
  if (!windows.length) throw new Error('Add at least one automatic sale window.');
  // A window that is not enabled may go without weekdays.
  if (windows.some(({ enabled, weekdays }) => enabled && !weekdays.length))
    throw new Error('Choose at least one weekday for every enabled sale window.');
  // This holds for disabled windows too. Either date may be missing, which leaves that side open;
  // equal dates are refused, as the window would have no length.
  if (windows.some(({ start_time, end_time }) => start_time && end_time && end_time <= start_time))
    throw new Error('A sale schedule end must be later than its start.');
  return windows;
}

export function isAutomatic(form: ParentNode): boolean {
  // A form without this section counts as switched off.
  return !!form.querySelector<HTMLInputElement>('.catalog-automatic-toggle')?.checked;
}

function windowOf(row: Element): ScheduleBody {
  const value = (name: string) => row.querySelector<HTMLInputElement>(`.${name}`)!.value;
  // Boxes that are hidden match as well, which is how the unseen tables and the weekdays behind a
  // closed switch come back.
  const ticked = (name: string) =>
    [...row.querySelectorAll<HTMLInputElement>(`.${name}:checked`)].map(box => Number(box.value));
  // Blank values are saved as null: an empty daily start falls through to it, and so does an empty
  // table group, since Number('') is 0.
  return {
    start_time: epochFromStoreDateTime(value('window-start')),
    end_time: epochFromStoreDateTime(value('window-end')),
    weekdays: ticked('window-weekday'),
    daily_start_time: value('window-daily-start') || null,
    daily_end_time: lastMinute(value('window-daily-start'), value('window-daily-end')) || null,
    table_group_id: Number(value('window-table-group')) || null,
    table_ids: ticked('window-table'),
    enabled: row.querySelector<HTMLInputElement>('.window-enabled')!.checked,
  };
}
