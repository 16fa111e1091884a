/*
 * Builds the fields of a menu's form as markup and later reads the weekday boxes and percentages
 * back from the live form. The markup starts from the stored row, or from defaults where the row
 * has no value. The form itself holds what is typed, so the reading functions take it as an
 * argument and keep nothing between calls. Drawing and reading meet in the field names, so a
 * renamed field must change on both sides.
 */
import { Pencil } from 'lucide';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { isMenu, menuBase, menuConfig } from '../../../shared/prices/multi-menu';
import type { SalesType, Weekday } from '../../../shared/records';
import { amountIn, fieldIn, percentField, selectField, textField } from '../../../shared/screen/fields';
import type { Translate } from '../../../shared/screen/services';
import { nameText } from '../../../shared/texts/given-names';
import type { Tier } from './assignments';
import type { MenuEditor } from './menu-editor';
import { isActive } from './menu-list';
import { channelLabel } from './menu-texts';

/** The week as people plan it, with the calendar's number of each day. */
const WEEK: readonly [Weekday, string][] = [
  [1, 'Mon'],
  [2, 'Tue'],
  [3, 'Wed'],
  [4, 'Thu'],
  [5, 'Fri'],
  [6, 'Sat'],
  [0, 'Sun'],
];
/**
 * The order decides which wrong percentage is reported first: general before member.
 */
export const TIERS: readonly Tier[] = ['general', 'member'];
/**
 * Both bounds are allowed values. The fields get them as min and max and percentIn tests against
 * the same pair, so the two checks agree.
 */
const [LOWEST_PERCENT, HIGHEST_PERCENT] = [-100, 10_000];

/** The form of a menu's name, hours and prices. */
export function editorBody(
  { row, types, timezone, openFees, tr }: MenuEditor,
  text: (english: string) => string,
): Markup {
  const menu = menuConfig(row as SalesType);
  // A menu cannot hang under another menu, so menus are left out of the choices.
  const bases = types.filter(type => !isMenu(type));
  // A row without an id has no base to look up yet, so the select starts on its empty choice.
  const base = row.id ? menuBase(row as SalesType, types) : null;
  // Number makes a stored "1" equal to the 1 in WEEK, as includes compares strictly. Without a
  // stored list all seven days are ticked, but an empty list stays empty because ?? replaces only
  // null and undefined.
  const days = menu?.weekdays?.map(Number) ?? WEEK.map(([day]) => Number(day));
  const time = (name: string, label: string, value: string) =>
    textField({ name, label: tr(label), value, required: true }, 'time');
  const percent = (tier: Tier, label: string) =>
    percentField({
      name: percentName(tier),
      label: text(label),
      value: menu?.[`${tier}_adjustment_percent`] ?? 0,
      required: true,
      min: LOWEST_PERCENT,
      max: HIGHEST_PERCENT,
    });
  return html`
    ${raw(textField({ name: 'name', label: text('Name'), value: row.name ?? '', required: true, placeholder: text('Name'), isName: true, more: html`maxlength="160" autofocus` }))}
    ${raw(
      selectField(
        { name: 'parent_sales_type_id', label: text('Sales Type Name'), value: base?.id ?? '', required: true },
        [
          { value: '', label: text('Choose sales type') },
          ...bases.map(type => ({ value: type.id, label: baseCaption(type, tr), isName: true })),
        ],
      ),
    )}
    <fieldset class="menu-days">
      <legend>${text('Days')}</legend>
      <label class="tick-line"><input type="checkbox" class="tick-box" data-all-days><span>${text('Select all')}</span></label>
      <div>${raw(WEEK.map(([day, name]) => html`<label class="choice"><input type="checkbox" name="weekday" value="${day}"${days.includes(day) && ' checked'}><span>${tr(name)}</span></label>`))}</div>
    </fieldset>
    <div class="field-pair">
      ${raw(time('start_time', 'Start time', menu?.start_time || '00:00'))}
      ${raw(time('end_time', 'End time', menu?.end_time || '23:59'))}
    </div>
    <div class="menu-assigned">
      <strong>${text('Assigned Item')}</strong>
      <span data-assigned></span>
      <button type="button" class="button icon-only" data-menu-items aria-label="${text('Select items')}">${raw(icon(Pencil))}</button>
    </div>
    <section class="menu-adjustment">
      <h3>${text('Menu price adjustment')} (%)</h3>
      <p class="quiet">${text('Applies to catalog prices for assigned items in this menu only.')}</p>
      <div class="field-pair">${raw([percent('general', 'General price'), percent('member', 'Member price')])}</div>
      <p class="quiet">${text('Changing a percentage replaces manual prices in that column with adjusted catalog prices.')}</p>
    </section>
    <details class="form-more">
      <summary>${text('Advanced settings')}</summary>
      <p class="quiet">${tr('Store time zone')}: <span data-no-translate>${timezone}</span></p>
      ${raw(!!row.id && !!openFees && html`<button type="button" class="button" data-menu-fees>${text('Extra fees')}</button>`)}
    </details>
    <input type="hidden" name="assignment_snapshot">
    <input type="hidden" name="active_state" value="${String(isActive(row))}">`;
}

/** "Antar · Delivery", unless the name says it already. */
function baseCaption(base: SalesType, tr: Translate): string {
  // Case does not count in the comparison: a base named "delivery" on the channel "Delivery" is
  // shown as "delivery" alone.
  const name = nameText(base.name.trim(), tr);
  const channel = tr(channelLabel(base));
  return name.toLowerCase() === channel.toLowerCase() ? name : `${name} · ${channel}`;
}

/**
 * The box for all days has no name, so it is not among these and never counts as a day.
 */
function dayBoxes(form: HTMLFormElement): HTMLInputElement[] {
  return [...form.querySelectorAll<HTMLInputElement>('[name="weekday"]')];
}

export function checkedDays(form: HTMLFormElement): Weekday[] {
  // The days come in the order of the boxes, Monday first: with Sunday and Monday ticked the
  // result is [1, 0].
  return dayBoxes(form)
    .filter(({ checked }) => checked)
    .map(({ value }) => Number(value) as Weekday);
}

/** The box for all days goes with them, and they with it. */
export function followDays(form: HTMLFormElement, changed?: Element): void {
  const all = form.querySelector<HTMLInputElement>('[data-all-days]')!;
  // The boxes must be set before they are counted, or the count below would undo the click on the
  // box for all. Without that click, nothing but the box for all changes.
  if (changed === all) for (const day of dayBoxes(form)) day.checked = all.checked;
  const count = checkedDays(form).length;
  all.checked = count === WEEK.length;
  // Three of seven days show the in-between state; none or all seven show a plain empty or ticked
  // box.
  all.indeterminate = count > 0 && count < WEEK.length;
}

const percentName = (tier: Tier) => `${tier}_adjustment_percent`;

/** The percentage of a tier; null while its field is wrong. */
export function percentIn(form: HTMLFormElement, tier: Tier): number | null {
  // An empty text needs its own test below, since Number('') is 0 and would pass as a valid
  // percentage. A text that is no number gives NaN, which fails both range comparisons.
  const typed = amountIn(fieldIn(form, percentName(tier)));
  const percent = Number(typed);
  const isRight = typed !== '' && percent >= LOWEST_PERCENT && percent <= HIGHEST_PERCENT;
  // At most two decimals are accepted: 12.5 survives the rounding unchanged, while 12.345 comes
  // back different and gives null.
  return isRight && Number(percent.toFixed(2)) === percent ? percent : null;
}

/**
 * Looks for the first tier that percentIn rejects, then reads the raw field again to tell why.
 * Null means that both percentages can be used.
 */
export function percentFault(form: HTMLFormElement, tr: Translate): { field: string; message: string } | null {
  const tier = TIERS.find(one => percentIn(form, one) === null);
  if (!tier) return null;
  const field = percentName(tier);
  const percent = Number(amountIn(fieldIn(form, field)));
  // With -150 the message names -100, with 20000 it names 10000. Empty fields, other text and too
  // many decimals pass both comparisons as false and get the general message, which has no {x} to
  // fill.
  const limit = percent < LOWEST_PERCENT ? LOWEST_PERCENT : HIGHEST_PERCENT;
  const message =
    percent < LOWEST_PERCENT
      ? tr('Enter {x} or more.')
      : percent > HIGHEST_PERCENT
        ? tr('Enter {x} or less.')
        : tr('Check what you entered here.');
  return { field, message: message.replace('{x}', String(limit)) };
}
