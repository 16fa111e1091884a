/*
 * Ties a list of usual amounts to the form fields that hold the sales unit. The fields are the
 * truth: `sync` reads them and redraws the list, while choosing from the list writes into them. An
 * amount without a name in `unitChoices` shows as custom, with the fields open for typing.
 */
import { draw, html, raw } from '../../../shared/page/html';
import { amountIn, fieldIn, writeAmount } from '../../../shared/screen/fields';
import type { Translate } from '../../../shared/screen/services';

/** In what amounts items by weight and time are usually sold. An ounce is that of shops. */
export const unitChoices = {
  weight: [
    { symbol: 'g', amount: 1, label: 'g' },
    { symbol: 'g', amount: 100, label: '100g' },
    { symbol: 'g', amount: 500, label: '500g' },
    { symbol: 'kg', amount: 1, label: 'kg' },
    { symbol: 'g', amount: 28.349523125, label: 'oz' },
  ],
  time: [
    { minutes: 1, label: 'min' },
    { minutes: 30, label: '30min' },
    { minutes: 60, label: 'h' },
  ],
} as const;

const CUSTOM = 'custom';

/** Offers the usual amounts, which it writes into the form's own fields. Others are typed there. */
export function bindSalesUnit(form: HTMLFormElement, text: Translate, emit: () => void): void {
  const field = (name: string) => fieldIn(form, name);
  const row = form.querySelector<HTMLElement>('.sales-unit')!;
  const select = row.querySelector('select')!;
  const custom = row.querySelector<HTMLElement>('.sales-unit-custom')!;

  /** Somebody wants to type the amount, also one that has a name. */
  let isCustom = false;
  const sync = (changed?: string) => {
    // Another way of selling starts with its own list, not with the typing of the one before.
    if (changed === 'is_weighing_item' || changed === 'is_time_item') isCustom = false;
    const isTime = field('is_time_item').checked;
    row.hidden = !isTime && !field('is_weighing_item').checked;
    const choices = isTime
      ? unitChoices.time.map(({ minutes, label }) => ({ value: String(minutes), label }))
      : unitChoices.weight.map(({ label }, index) => ({ value: String(index), label }));
    // Weights go by their place in the list: 500 with g gives 2, while 250 with g gives -1, which
    // no option has, and so shows as custom. Empty minutes count as 1.
    const preset = isTime ? String(Number(field('time_unit_minutes').value) || 1) : String(weightPreset());
    const known = choices.some(({ value }) => value === preset);
    const options = [...choices, { value: CUSTOM, label: text('Custom') }];
    draw(select, html`${raw(options.map(({ value, label }) => html`<option value="${value}">${label}</option>`))}`);
    select.value = isCustom || !known ? CUSTOM : preset;
    custom.hidden = select.value !== CUSTOM;
  };
  const weightPreset = () =>
    unitChoices.weight.findIndex(
      ({ symbol, amount }) =>
        symbol === field('selling_unit').value && amount === Number(amountIn(field('quantity_multiplier'))),
    );

  select.addEventListener('change', () => {
    // Choosing custom only opens the fields. Their values stay, so there is no change to tell of.
    isCustom = select.value === CUSTOM;
    custom.hidden = !isCustom;
    if (isCustom) return;
    if (field('is_time_item').checked) {
      field('time_unit_minutes').value = select.value;
    } else {
      const { symbol, amount } = unitChoices.weight[Number(select.value)]!;
      field('selling_unit').value = symbol;
      writeAmount(field('quantity_multiplier'), amount);
    }
    // A value set by script fires no `input` event, so the change is told here.
    emit();
  });
  for (const name of ['is_weighing_item', 'is_time_item']) field(name).addEventListener('change', () => sync(name));
  for (const name of ['selling_unit', 'quantity_multiplier', 'time_unit_minutes'])
    field(name).addEventListener('input', () => {
      // Who types 15 passes 1, which has a name of its own.
      isCustom = !custom.hidden;
      sync();
    });
  // Has to come after `weightPreset`, a constant that `sync` uses.
  sync();
}
