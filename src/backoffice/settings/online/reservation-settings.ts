/*
 * Draws and saves the rules by which guests can book a table at one store. Stored rules are laid
 * over defaults and drawn as a form, and then each section gets a bind function of its own. These
 * share a pattern: an inner follow function works out messages, disabled fields and totals from
 * the current fields, and runs once at the start and again after each change. On saving, the whole
 * form is read back into one rules object, which is written as a single setting, and the page is
 * rendered anew.
 */
import { isOff } from '../../../shared/flags';
import { draw, html, type Markup, nodesOf, raw } from '../../../shared/page/html';
import type { Flag, ReservationRules, TableCategory, Weekday } from '../../../shared/records';
import { documentSaver } from '../../../shared/screen/document-saver';
import { fieldIn, switchField, textField } from '../../../shared/screen/fields';
import { bindFormSheet, sheetIsSaved } from '../../../shared/screen/form-sheet';
import { toast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { notePage } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';
import { framework } from '../../../subsystems';

/**
 * The order on screen, with Sunday last although its number is 0. Ticked days are read back in
 * this order too.
 */
const DAYS: readonly (readonly [day: Weekday, label: string])[] = [
  [1, 'Mon.'],
  [2, 'Tue.'],
  [3, 'Wed.'],
  [4, 'Thu.'],
  [5, 'Fri.'],
  [6, 'Sat.'],
  [0, 'Sun.'],
];
/**
 * Numbers of days for the shortcut buttons; a month counts as 30.
 */
const AHEAD = [
  [7, '1 week'],
  [14, '2 weeks'],
  [30, '1 month'],
] as const;
const MOST_CATEGORIES = 50;

/**
 * Stands in for whatever a store hasn't set. It has no table_categories, so the form has to supply
 * an empty list itself.
 */
const NOTHING_STORED: ReservationRules = {
  active: true,
  weekdays: [0, 1, 2, 3, 4, 5, 6],
  advance_days: 14,
  start_time: '09:00',
  end_time: '21:00',
  capacity_per_slot: 10,
};

/** When guests can book a table, and how many may. */
export async function renderReservationSettings(force = false): Promise<void> {
  // Noted before the first wait, for the check that follows both reads.
  const isHere = notePage();
  const { storeId } = state;
  // Stored values win key by key: if just capacity_per_slot is stored as 4, it stays 4 and the
  // other five come from the defaults. With nothing stored, the spread of undefined adds nothing.
  const readRules = async (isNew: boolean) => {
    const stored = (await framework.classicSettings(isNew, storeId))['reservation.rules'];
    return { ...NOTHING_STORED, ...(stored as Partial<ReservationRules> | undefined) };
  };
  const rules = await readRules(force);
  // Needs no forced read, as readRules has just asked for the same settings.
  const { 'sales.reservations_enabled': accepts } = await framework.classicSettings(false, storeId);
  if (!isHere()) return;
  const mayChange = can('settings', 'update');
  const host = $('#main-content')!;
  draw(
    host,
    html`${raw(framework.classicHead('reservation-settings'))}${raw(reservationSettingsForm(rules, isOff(accepts as Flag)))}`,
  );
  const form = $<HTMLFormElement>('form', host)!;
  // The bind functions look up their fields in the drawn form and set the first state of messages,
  // buttons and totals, which the markup leaves out.
  bindDays(form);
  bindAhead(form);
  bindTimes(form);
  bindCategories(form);
  const saver = documentSaver(form, {
    stored: rules,
    // The stored rules come first, so a key that this form has no field for survives the save.
    read: () => ({ ...rules, ...rulesIn(form) }),
    readNow: () => readRules(true),
    together: [['start_time', 'end_time']],
    async write(rules) {
      await framework.saveClassicSetting('reservation', 'rules', rules, storeId);
      // Belongs between the write and the new render: replies cached before the save still hold
      // the old rules.
      beginCacheGeneration();
      toast(tr('Settings saved.'));
      sheetIsSaved(form);
      await framework.renderClassic(true);
    },
  });
  bindFormSheet(services, form, mayChange, saver);
}

/** The outlet's settings can switch all bookings off, whatever this page says. */
function reservationSettingsForm(rules: ReservationRules, refusesAll: boolean): Markup {
  const { active, weekdays, advance_days, start_time, end_time, capacity_per_slot, table_categories = [] } = rules;
  const days = DAYS.map(
    ([day, label]) =>
      html`<label class="tick-line"><input type="checkbox" class="tick-box" name="weekdays" value="${day}"${weekdays.includes(day) && ' checked'}><span>${tr(label)}</span></label>`,
  );
  const presets = AHEAD.map(
    ([count, label]) => html`<button type="button" class="button" data-ahead="${count}">${tr(label)}</button>`,
  );
  // Both figures start at 1 and differ in their upper limit: 365 days ahead, 1000 bookings per
  // slot.
  const count = (name: string, label: string, value: number, most: number) =>
    textField({ name, label: tr(label), value, required: true, more: html`min="1" max="${most}" step="1"` }, 'number');
  // With novalidate the browser doesn't check the form on submit by itself. The limits in the
  // markup and the messages set by the bind functions still count when code asks a field for its
  // validity.
  return html`<form class="card settings-sheet wide" novalidate>
    <section class="settings-part">${raw(switchField({ name: 'active', label: tr('Active online booking'), on: active }))}
      ${raw(refusesAll && html`<div class="settings-note"><p class="quiet">${tr('Accept customer reservations')}: ${tr('Off')}</p><a class="button" href="#settings">${tr('Settings')}</a></div>`)}</section>
    <section class="settings-part">
      <div><h2>${tr('Reserve setting')}</h2><p class="quiet">${tr('Available weekdays')}</p></div>
      <div class="day-boxes"><label class="tick-line"><input type="checkbox" class="tick-box" data-all-days><span>${tr('Select all')}</span></label>${raw(days)}</div>
    </section>
    <section class="settings-part">
      <div><h2>${tr('Available in advance')}</h2><p class="quiet">${tr('Choose how far ahead guests can book.')}</p></div>
      <div class="settings-row"><span class="role-tools">${raw(presets)}</span>${raw(count('advance_days', 'Days', advance_days, 365))}</div>
    </section>
    <section class="settings-part">
      <div><h2>${tr('Daily available time slot')}</h2><p class="quiet">${tr('Booking start times must fall within these hours.')}</p></div>
      <div class="settings-row">${raw(textField({ name: 'start_time', label: tr('Start time'), value: start_time, required: true }, 'time'))}${raw(textField({ name: 'end_time', label: tr('End time'), value: end_time, required: true }, 'time'))}
        <p class="slot-preview" data-slot aria-live="polite"></p></div>
    </section>
    <section class="settings-part">
      <div class="part-head"><div><h2>${tr('Number of bookings per slot')}</h2><p class="quiet">${tr('Categories are matched automatically to the guest count. Each booking uses one place in a one-hour slot.')}</p></div>
        <button type="button" class="button with-sign" data-add-category>${raw(framework.signed('＋', tr('Add table category')))}</button></div>
      <div data-categories>${raw(table_categories.map(reservationCategoryRow))}</div>
      <div data-single-limit><p class="quiet">${tr('Without categories, one booking limit applies to the whole outlet.')}</p>${raw(count('capacity_per_slot', 'Bookings per time slot', capacity_per_slot, 1000))}</div>
      <p data-category-total aria-live="polite"></p>
    </section>
    <footer><button type="submit" class="button primary">${tr('Save')}</button></footer>
  </form>`;
}

/**
 * Without an argument this gives a new row for 1 to 2 guests with one booking per slot. The name
 * starts empty although it is required, so it has to be typed.
 */
function reservationCategoryRow(category: Partial<TableCategory> = {}): Markup {
  const { name = '', min_people = 1, max_people = 2, capacity = 1 } = category;
  // Guest numbers start at 1, but the capacity may be 0, which keeps a category in the list with
  // no places.
  const figure = (field: string, label: string, value: number, least: number) =>
    textField(
      {
        name: field,
        label: tr(label),
        value,
        required: true,
        more: html`min="${least}" max="1000" step="1" inputmode="numeric"`,
      },
      'number',
    );
  return html`<div class="rule-row reservation-category">
    ${raw(textField({ name: 'category_name', label: tr('Table category'), value: name, required: true, isName: true, placeholder: tr('Example: Small tables'), more: html`maxlength="80"` }))}
    ${raw(figure('min_people', 'Min. guests', min_people, 1))}${raw(figure('max_people', 'Max. guests', max_people, 1))}${raw(figure('capacity', 'Available per slot', capacity, 0))}
    <button type="button" class="button icon-only" data-remove-category aria-label="${tr('Remove table category')}">×</button>
  </div>`;
}

/**
 * Keeps the box for all days and the single days in step, and demands at least one day while
 * online booking is active.
 */
function bindDays(form: HTMLFormElement): void {
  const all = $<HTMLInputElement>('[data-all-days]', form)!;
  const days = $$<HTMLInputElement>('[name="weekdays"]', form);
  const active = fieldIn(form, 'active');
  const follow = () => {
    const count = days.filter(({ checked }) => checked).length;
    // One field is enough to carry the message, here the last day's. The empty string clears it
    // again, and without that the field would stay invalid after a day is ticked.
    days[days.length - 1]!.setCustomValidity(active.checked && !count ? tr('Choose at least one day.') : '');
    all.checked = count === days.length;
    // Three of seven days show the in-between state; none or all seven show a plain box.
    all.indeterminate = count > 0 && count < days.length;
  };
  all.addEventListener('change', () => {
    for (const day of days) day.checked = all.checked;
    // Ticking boxes from code fires no change event, so the state is worked out by hand here.
    follow();
  });
  // The active switch is included because turning booking off lifts the demand for a day.
  for (const field of [active, ...days]) field.addEventListener('change', follow);
  follow();
}

/**
 * Marks the shortcut that equals the typed number of days, and lets a shortcut fill in that
 * number.
 */
function bindAhead(form: HTMLFormElement): void {
  const field = fieldIn(form, 'advance_days');
  const buttons = $$('[data-ahead]', form);
  const follow = () => {
    for (const button of buttons) {
      // Both sides are strings, so '14' matches the two-week button, while an empty field matches
      // none.
      const isChosen = button.dataset['ahead'] === field.value;
      button.classList.toggle('chosen', isChosen);
      button.setAttribute('aria-pressed', String(isChosen));
    }
  };
  for (const button of buttons)
    button.addEventListener('click', () => {
      field.value = button.dataset['ahead']!;
      // Setting a value from code fires no input event, so the marking is refreshed by hand.
      follow();
    });
  field.addEventListener('input', follow);
  follow();
}

function bindTimes(form: HTMLFormElement): void {
  const [start, end] = [fieldIn(form, 'start_time'), fieldIn(form, 'end_time')];
  const follow = () => {
    // Time fields give zero-padded 24-hour text, so comparing strings compares times: '09:00'
    // comes before '21:00'. Equal times are refused, and so are hours past midnight such as 22:00
    // to 02:00. An empty field isn't judged here; it is marked as required instead.
    const isBackwards = !!start.value && !!end.value && start.value >= end.value;
    end.setCustomValidity(isBackwards ? tr('End time must be after start time.') : '');
    $('[data-slot]', form)!.textContent =
      start.value && end.value ? `${start.value}–${end.value}` : tr('Choose a start and end time.');
  };
  for (const field of [start, end]) field.addEventListener('input', follow);
  follow();
}

/**
 * Switches between one limit for the whole store and limits per category, depending on whether
 * there are any rows.
 */
function bindCategories(form: HTMLFormElement): void {
  const list = $('[data-categories]', form)!;
  const add = $<HTMLButtonElement>('[data-add-category]', form)!;
  const follow = () => {
    const rows = categoriesIn(form);
    const single = $('[data-single-limit]', form)!;
    single.hidden = rows.length > 0;
    // Hiding alone isn't enough: a disabled field takes no part in validation, so a bad number in
    // the hidden field can't make the form invalid.
    fieldIn(form, 'capacity_per_slot').disabled = rows.length > 0;
    // This is what enforces the limit, as the click handler below doesn't count the rows itself.
    add.disabled = rows.length >= MOST_CATEGORIES;
    // Rows with 4, 2 and 0 places give 6; an emptied field counts as 0.
    const total = rows.reduce((sum, { capacity }) => sum + capacity, 0);
    $('[data-category-total]', form)!.textContent = rows.length
      ? `${tr('Total bookings per slot')}: ${number(total)}`
      : '';
    // The fields and rows pair up by index because both are collected in page order and each row
    // has one such field. The message sits on the maximum even when the minimum was edited: 4 to 2
    // is refused, 4 to 4 is fine.
    $$<HTMLInputElement>('[name="max_people"]', list).forEach((field, index) => {
      const { min_people, max_people } = rows[index]!;
      const message = max_people < min_people ? tr('Maximum guests must not be less than minimum guests.') : '';
      field.setCustomValidity(message);
    });
  };
  // Listening on the list covers rows added later as well.
  list.addEventListener('input', follow);
  add.addEventListener('click', () => {
    list.append(nodesOf(reservationCategoryRow()));
    // Neither adding nor removing a row fires an input event, so both handlers call this
    // themselves.
    follow();
    $<HTMLInputElement>('.rule-row:last-child [name="category_name"]', list)!.focus();
  });
  list.addEventListener('click', ({ target }) => {
    const row = (target as Element).closest('[data-remove-category]')?.closest('.rule-row');
    // Clicks elsewhere in the list, such as into a field, end here.
    if (!row) return;
    row.remove();
    follow();
  });
  follow();
}

/**
 * Reads the rows as they stand, unfinished ones included, since follow needs them while the user
 * is typing. An empty number field becomes 0.
 */
function categoriesIn(form: HTMLFormElement): TableCategory[] {
  return $$('[data-categories] .rule-row', form).map(row => {
    const value = (name: string) => $<HTMLInputElement>(`[name="${name}"]`, row)!.value;
    return {
      name: value('category_name').trim(),
      min_people: Number(value('min_people')),
      max_people: Number(value('max_people')),
      capacity: Number(value('capacity')),
    };
  });
}

/**
 * The field for the single limit is read even while categories disable it, so its number is kept
 * for when the last category is removed.
 */
function rulesIn(form: HTMLFormElement): ReservationRules {
  const days = $$<HTMLInputElement>('[name="weekdays"]:checked', form);
  return {
    active: fieldIn(form, 'active').checked,
    weekdays: days.map(({ value }) => Number(value) as Weekday),
    advance_days: Number(fieldIn(form, 'advance_days').value),
    start_time: fieldIn(form, 'start_time').value,
    end_time: fieldIn(form, 'end_time').value,
    capacity_per_slot: Number(fieldIn(form, 'capacity_per_slot').value),
    table_categories: categoriesIn(form),
  };
}
