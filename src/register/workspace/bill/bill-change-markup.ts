/*
 * Builds the text and markup of the dialog that edits a bill's head: sales type, table, persons,
 * memo and delivery details. It binds no events and changes no state; the caller opens the dialog
 * and finds the controls by the ids and field names given here. Those names are also the keys
 * under which the form is read on saving, so they must change together.
 */
import { esc, html, type Markup, raw } from '../../../shared/page/html';
import type { DeliveryContact, Order, SalesType, Table } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { givenOption } from '../../../shared/texts/given-names';
import { tr } from '../../../shell/texts/language';

/** Table 2 comes before table 10. */
const byName = (one: { name: string }, other: { name: string }) =>
  one.name.localeCompare(other.name, undefined, { numeric: true });

/**
 * The sales type fields come from the global menu editor if there is one, otherwise from
 * `salesTypeField`. Inactive tables are not offered. A guest count of 0 or none is shown as 1,
 * because the field accepts 1 to 999 and would otherwise block the form.
 */
export function billChangeDialog(
  order: Order,
  types: SalesType[],
  type: SalesType | undefined,
  tables: readonly Table[],
): { title: string; subtitle: string; body: Markup; footer: Markup } {
  return {
    title: 'Edit order',
    subtitle: 'Choose a Sales Type configured in back office, or change the table.',
    body: html`<form id="bill-change-form" class="bill-form">
      <div class="bill-form-row">
        ${raw(globalThis.NalvoMultiMenuEditor?.salesTypeFields(types, type, esc, tr) ?? salesTypeField(types, type))}
        <label class="labelled-field"><span>Table</span><span class="field"><select name="table_id">
          <option value="">Choose table</option>
          ${raw(options(tables.filter(({ active }) => active).sort(byName), order.table_id))}
        </select></span></label>
        <label class="labelled-field"><span>Persons</span><span class="field"><input name="guest_count" type="number" inputmode="numeric" min="1" max="999" step="1" required value="${order.guest_count || 1}"></span></label>
      </div>
      <label class="labelled-field"><span>Memo</span><span class="field"><textarea name="notes" rows="1" maxlength="850" data-no-translate>${order.notes}</textarea></span></label>
      ${raw(deliveryFields(order))}
    </form>`,
    footer: html`<button type="button" class="button" id="cancel-bill-change">Cancel</button>
      <button type="submit" form="bill-change-form" class="button primary" id="save-bill-change">Save changes</button>`,
  };
}

function salesTypeField(types: SalesType[], type: SalesType | undefined): Markup {
  // Its empty value does not satisfy the `required` select, so without a sales type the browser
  // refuses to submit the form.
  const none = html`<option value="">${tr('Configure an active Sales Type in back office')}</option>`;
  // Sorts a copy, because `sort` works in place and the list belongs to the caller.
  return html`<label class="labelled-field"><span>${tr('Sales channel')}</span><span class="field"><select name="sales_type_id" required>
    ${raw(types.length ? options([...types].sort(byName), type?.id) : none)}
  </select></span></label>`;
}

/**
 * Compares through `sameId`, as the chosen id may come as a number, as a string or not at all.
 */
function options(rows: { id: number; name: string }[], chosen: number | string | null | undefined): Markup[] {
  return rows.map(({ id, name }) => givenOption(id, name, sameId(id, chosen)));
}

function deliveryFields({ delivery, member_name }: Order): Markup {
  // The stored contact is the default value. Only the recipient passes its own, so that the
  // member's name can stand in where the delivery names nobody.
  const field = (name: keyof DeliveryContact, label: string, length: number, value = delivery?.[name]) =>
    html`<label class="labelled-field"><span>${label}</span><span class="field">${raw(
      name === 'address'
        ? html`<textarea name="${name}" rows="1" maxlength="${length}" data-no-translate>${value}</textarea>`
        : html`<input name="${name}" maxlength="${length}" value="${value}">`,
    )}</span></label>`;
  return html`<fieldset>
    <legend>Delivery details</legend>
    <div class="bill-form-row">
      ${raw(field('customer_name', 'Recipient name', 120, delivery?.customer_name || member_name))}
      ${raw(field('customer_phone', 'Phone', 40))}
    </div>
    ${raw(field('address', 'Address', 500))}
    <div class="bill-form-row">
      ${raw(field('province', 'Province', 120))}
      ${raw(field('city', 'City / regency', 120))}
    </div>
  </fieldset>`;
}
