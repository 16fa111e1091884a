/*
 * Builds the lists in the setup of an order from which a sales type and a menu below it are
 * chosen. The selected id leads to a row, that row to its base, and the base decides which menus
 * the second list offers. Nothing is changed here: the lists are drawn from the data and the
 * ticket as they stand.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import { isMenu, menuBase, visibleSalesTypes } from '../../../shared/prices/multi-menu';
import type { PosData, SalesType } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { givenOption } from '../../../shared/texts/given-names';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { setupSalesType } from './order-setup';

/** In the setup of an order: its sales type, and the menus below that. `rows` are those of the ticket's channel. */
export function posMultiMenuControls(data: Pick<PosData, 'salesTypes'>, rows: SalesType[]): Markup {
  // Not always the ticket's own type: when the setup is already for the next guest, it is the one
  // that guest starts with.
  const selected = setupSalesType(data);
  const isSelected = ({ id }: SalesType) => sameId(id, selected);
  // The selected row can be missing from `rows`, as a closed menu may be, so all sales types are
  // searched next.
  const chosen = rows.find(isSelected) ?? data.salesTypes.find(isSelected);
  const bases = rows.filter(row => !isMenu(row));
  // For a menu, the first list shows the type it stands below; any other type is its own base.
  const base = chosen && isMenu(chosen) ? menuBase(chosen, bases) : chosen;
  // `filter` makes a new array, so the row that may be added below doesn't end up in `rows`.
  const offered = visibleSalesTypes(rows, chosen?.id).filter(
    row => isMenu(row) && !!base && menuBase(row, bases)?.id === base.id,
  );
  // What is on the ticket keeps the menu that it was priced by, also while that is closed.
  if (state.cart.length && chosen && base && isMenu(chosen) && !offered.some(isSelected))
    offered.push({ ...chosen, name: `${chosen.name} · ${tr('Unavailable')}` });
  return html`${raw(salesTypeList('Sales type', bases, base))}
    ${raw(base && offered.length > 0 && menuList(base, offered, chosen))}`;
}

function salesTypeList(label: string, rows: SalesType[], selected: SalesType | null | undefined): Markup {
  // Without the right to view orders, none are read.
  const why = can('orders')
    ? 'Configure an active Sales Type in back office'
    : 'Your role does not allow this. Ask a manager for access.';
  // Takes the place of the options when there are no rows; the list is disabled then and only
  // tells why.
  const none = html`<option value="">${tr(why)}</option>`;
  return html`<label class="labelled-field">
    <span>${tr(label)}</span>
    <span class="field"><select id="cashier-sales-type" ${!rows.length && 'disabled'}>
      ${raw(rows.length ? rows.map(row => option(row, selected)) : none)}
    </select></span>
  </label>`;
}

function menuList(base: SalesType, rows: SalesType[], selected: SalesType | undefined): Markup {
  // The first option has the id of the base itself, so choosing it goes back to the usual prices.
  // It also shows when no menu is selected.
  return html`<label class="labelled-field">
    <span>${tr('Multi-menu')}</span>
    <span class="field"><select id="cashier-multi-menu">
      <option value="${base.id}">${tr('Standard item prices')}</option>
      ${raw(rows.map(row => option(row, selected)))}
    </select></span>
    <small>${tr('Multi-menu prices are applied before taxes and fees.')}</small>
  </label>`;
}

function option({ id, name }: SalesType, selected: SalesType | null | undefined): Markup {
  return givenOption(id, name, sameId(id, selected?.id));
}
