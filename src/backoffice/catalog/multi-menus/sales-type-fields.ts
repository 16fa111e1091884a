/*
 * Lets a form pick a sales type in two steps, first the base and then a menu under it. The markup
 * has an empty select for menus, so the fields must be bound once they are in the form: that fills
 * the select and copies its value into the hidden field on every change.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { isMenu, menuBase, visibleSalesTypes } from '../../../shared/prices/multi-menu';
import type { SalesType } from '../../../shared/records';
import { rowById, sameId } from '../../../shared/row-by-id';
import { fieldIn, selectField } from '../../../shared/screen/fields';
import type { Translate } from '../../../shared/screen/services';
import { isOwnName } from '../../../shared/texts/given-names';

const BASE = '_base_sales_type_id';
const MENU = '_multi_menu_id';

/** The choice of a sales type and of a menu within it, for forms of others: what they save stands in "sales_type_id". */
export function salesTypeFields(
  types: SalesType[],
  chosen: SalesType | undefined,
  _esc: unknown,
  tr: Translate,
): Markup {
  const bases = types.filter(type => !isMenu(type));
  // A chosen menu shows its base in the first select; any other sales type stands there itself.
  const base = chosen && isMenu(chosen) ? menuBase(chosen, types) : chosen;
  const choices = bases.length
    ? bases.map(({ id, name }) => ({ value: id, label: name, isName: isOwnName(name) }))
    : [{ value: '', label: tr('Choose a base sales type.') }];
  return html`<input type="hidden" name="sales_type_id" value="${chosen?.id}">
    ${raw(selectField({ name: BASE, label: tr('Sales type'), value: base?.id ?? '', required: true }, choices))}
    ${raw(selectField({ name: MENU, label: tr('Multi-menu') }, []))}`;
}

export function bindSalesTypeFields(
  form: HTMLFormElement,
  types: SalesType[],
  _esc: unknown,
  tr: Translate,
  onChange: () => void,
): void {
  const [base, menu, chosen] = [BASE, MENU, 'sales_type_id'].map(name => fieldIn(form, name)) as [
    HTMLInputElement | null,
    HTMLInputElement | null,
    HTMLInputElement,
  ];
  // Forms drawn without these two selects are left alone.
  if (!base || !menu) return;
  const choose = () => {
    chosen.value = menu.value;
    onChange();
  };
  const offerMenus = (selected: string) => {
    const menus = visibleSalesTypes(types, selected).filter(
      type => isMenu(type) && sameId(menuBase(type, types)?.id, base.value),
    );
    // A selection that is not among the menus of this base falls back to the base, which means
    // standard prices.
    const isOffered = !!rowById(menus, selected);
    draw(
      menu,
      html`<option value="${base.value}">${tr('Standard item prices')}</option>
        ${raw(menus.map(({ id, name }) => html`<option value="${id}" data-no-translate>${name}</option>`))}`,
    );
    // Set after drawing, as a select can only take the value of an option it has.
    menu.value = isOffered ? selected : base.value;
    choose();
  };
  // The base's own id matches no menu, so a newly picked base starts on standard prices.
  base.addEventListener('change', () => offerMenus(base.value));
  menu.addEventListener('change', choose);
  // Runs at once with the stored choice, so onChange is called during binding, before anyone
  // touches the form.
  offerMenus(chosen.value);
}
