import { html, type Markup, raw } from '../../shared/page/html';
import { amountIn, decimalField, fieldIn, selectField, textField } from '../../shared/screen/fields';
import { isMeasure, measures } from '../../shared/stock/goods-cost';
import { tr } from '../../shell/texts/language';
import { number } from '../../shell/texts/money-text';
import type { Item } from './catalog-records';
import { itemText } from './item-text';

const SWITCHES = {
  is_weighing_item: 'Weighing item',
  is_time_item: 'Time item',
  is_seasonal: 'Seasonal',
  is_non_discounted: 'Non-discounted',
  is_recommended: 'Recommended',
} as const;

export const SPECIAL_SWITCHES = Object.keys(SWITCHES) as (keyof typeof SWITCHES)[];

const UNITS = [
  { value: 'mg', label: 'milligrams (mg)' },
  { value: 'g', label: 'grams (g)' },
  { value: 'kg', label: 'kilograms (kg)' },
  { value: 'ml', label: 'millilitres (ml)' },
  { value: 'l', label: 'litres (l)' },
];

/** How older records wrote them. */
const OLDER_UNITS: Readonly<Partial<Record<string, string>>> = { lt: 'l', litre: 'l', liter: 'l' };

function sellingUnit(stored = ''): string {
  const unit = stored.toLowerCase();
  return UNITS.some(({ value }) => value === unit) ? unit : (OLDER_UNITS[unit] ?? 'g');
}

/** Items that are sold by weight or time, or that have rules of their own. */
export function specialBar(record: Partial<Item>): Markup {
  const ticks = SPECIAL_SWITCHES.map(
    name =>
      html`<label class="tick-line"><input type="checkbox" class="tick-box" name="${name}"${!!record[name] && ' checked'}><span>${itemText(SWITCHES[name])}</span></label>`,
  );
  return html`<div class="tick-bar" role="group" aria-label="${itemText('Special Item')}"><strong>${itemText('Special Item')}</strong>${raw(ticks)}</div>`;
}

/** What one order unit of the item is. The drawer offers the usual amounts; others are typed below. */
export function salesUnit(record: Partial<Item>): Markup {
  return html`<section class="sales-unit">
    <label class="labelled-field"><span>${itemText('Sales unit')}</span><span class="field"><select data-modal-dirty-ignore></select></span></label>
    <div class="labelled-field"><span>${itemText('Order unit')}</span><span class="field">${itemText('pcs')}</span></div>
    <div class="sales-unit-custom">
      <div class="form-panel catalog-weighing-panel">
        ${raw(
          selectField(
            { name: 'selling_unit', label: tr('Sale measurement'), value: sellingUnit(record.selling_unit) },
            UNITS.map(({ value, label }) => ({ value, label: tr(label) })),
          ),
        )}
        ${raw(
          decimalField({
            name: 'quantity_multiplier',
            label: tr('Amount per order unit'),
            min: 0.000001,
            value: record.quantity_multiplier ?? 1,
            hint: tr('Example: enter 100 and grams. Quantity 2 will show 200 g.'),
          }),
        )}
        <small data-weighing-example></small>
      </div>
      <div class="form-panel catalog-time-panel">
        ${raw(
          textField(
            {
              name: 'time_unit_minutes',
              label: tr('Minutes per order unit'),
              value: record.time_unit_minutes ?? 20,
              more: html`min="1" max="1440" step="1" inputmode="numeric"`,
            },
            'number',
          ),
        )}
        <small data-time-example></small>
      </div>
    </div>
  </section>`;
}

/** Sold by weight or by time, never both: the one that was just chosen stays. */
function normalizeItemSpecialSelection(
  changed: EventTarget | null,
  weighing: HTMLInputElement,
  time: HTMLInputElement,
): void {
  if (changed === time && time.checked) weighing.checked = false;
  else if (weighing.checked) time.checked = false;
}

const FOLLOWED = ['selling_unit', 'quantity_multiplier', 'time_unit_minutes', 'stock_tracking_enabled'];

const PIECES = /^\s*(pcs\s*)?$/i;

export function bindSpecialItem(form: HTMLFormElement, record: Partial<Item>): void {
  const field = (name: string) => fieldIn(form, name);
  const [weighing, time] = [field('is_weighing_item'), field('is_time_item')];
  const [unit, amount, minutes] = [field('selling_unit'), field('quantity_multiplier'), field('time_unit_minutes')];
  const stockUnit = field('stock_unit');
  const panels = {
    weighing: form.querySelector<HTMLElement>('.catalog-weighing-panel')!,
    time: form.querySelector<HTMLElement>('.catalog-time-panel')!,
  };
  const examples = {
    weighing: form.querySelector('[data-weighing-example]')!,
    time: form.querySelector('[data-time-example]')!,
  };
  // A stock without a unit of its own is counted in what is sold, until that is decided. Pieces that were counted stay pieces,
  // also when they are sold out; those of a single gram or kilo are grams or kilos.
  const isCounted = !!Number(record.stock_quantity) || !!(record.is_weighing_item && record.stock_tracking_enabled);
  const isOneMeasure = !!record.is_weighing_item && Number(record.quantity_multiplier ?? 1) === 1;
  if (isCounted && isOneMeasure && PIECES.test(stockUnit.value)) stockUnit.value = sellingUnit(record.selling_unit);
  let decided = stockUnit.value;
  const saved = isCounted ? stockUnit.value : '';
  // In any other unit, each sale would take one of it, however much that weighs. Items that are sold so already stay so.
  const checkUnit = () => {
    const { value } = stockUnit;
    const isKnown = value === saved || PIECES.test(value) || measures(unit.value, value);
    const isMeasured = weighing.checked && field('stock_tracking_enabled').checked;
    const isOtherStock = !!Number(record.stock_quantity) && value !== saved && isMeasure(value);
    if (isOtherStock) stockUnit.setCustomValidity(tr('Can be changed once the stock is zero.'));
    else stockUnit.setCustomValidity(isMeasured && !isKnown ? tr('Choose pcs, g, kg, ml or l.') : '');
  };
  stockUnit.addEventListener('input', () => {
    decided = stockUnit.value;
    checkUnit();
  });
  const follow = (changed: EventTarget | null) => {
    normalizeItemSpecialSelection(changed, weighing, time);
    panels.weighing.hidden = !weighing.checked;
    panels.time.hidden = !time.checked;
    // What is off is not sent.
    for (const control of [unit, amount]) useOnlyWhile(control, weighing.checked);
    useOnlyWhile(minutes, time.checked);
    const isMeasured = weighing.checked && field('stock_tracking_enabled').checked;
    if (!isCounted && PIECES.test(decided)) stockUnit.value = isMeasured ? unit.value : decided;
    checkUnit();
    const example = `${tr('POS example: 2 order units =')} `;
    examples.weighing.textContent = `${example}${number(2 * (Number(amountIn(amount)) || 1))} ${unit.value || 'g'}`;
    examples.time.textContent = `${example}${2 * Number(minutes.value || 20)} min`;
  };
  for (const toggle of [weighing, time]) toggle.addEventListener('change', () => follow(toggle));
  form.addEventListener('input', ({ target }) => {
    // What the drawer writes into its fields it tells for the whole form.
    if (target === form || FOLLOWED.includes((target as HTMLInputElement).name)) follow(target);
  });
  follow(null);
}

function useOnlyWhile(control: HTMLInputElement, on: boolean): void {
  control.disabled = !on;
  control.required = on;
}
