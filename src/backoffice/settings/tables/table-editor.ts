/*
 * Opens the dialog in which a table is made, changed, deleted or merely looked at. openTable loads
 * tables and areas, editor draws the fields, bind keeps them in step while the user types, and
 * tableIn reads them back for the saver. For a stored table, showCode then fetches the QR code and
 * draws it into a place that editor has left for it. Someone without the right to write gets the
 * same form with its controls disabled and no submit button.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { Table, TableGroup } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import {
  amountIn,
  choiceField,
  fieldIn,
  moneyField,
  selectField,
  stepperField,
  switchField,
  switchPanel,
  textField,
} from '../../../shared/screen/fields';
import { formDialog, showFailure } from '../../../shared/screen/form-dialog';
import { recordSaver, sendBy } from '../../../shared/screen/record-saver';
import type { Translate } from '../../../shared/screen/services';
import type { TablesPage } from '../../framework/store-operations';
import { typeOf, types } from './table-types';

const ADDRESS = '/api/resources/tables';

/** Changes a table; without an id, makes one. */
export async function openTable(page: TablesPage, id: number | null = null): Promise<void> {
  const isCurrent = page.noteOpening?.() ?? (() => true);
  const { resource, can, tr, storeId, filters } = page;
  const [tables, areas] = await Promise.all([resource('tables'), resource('table-groups')]);
  if (!isCurrent()) return;
  const found = tables.find(row => row.id === id);
  // A table of another store is treated as if it didn't exist. Its store_id is made a number
  // first, as the comparison is strict.
  if (id && (!found || Number(found.store_id) !== storeId)) throw new Error(tr('Table not found.'));
  // An empty filter becomes 0, and a word becomes NaN; both end as null, which means no area.
  const area = Number(filters.group) || null;
  // A new table starts in the area by which the list is filtered, with four seats. A stored table
  // is used as it is, without these defaults.
  const table: Partial<Table> = found ?? { table_type: 'middle', capacity: 4, table_group_id: area };
  const writable = can('tables', id ? 'update' : 'create');
  const form = formDialog(page, {
    title: tr('Tables'),
    subtitle: table.name ?? tr('New table'),
    subtitleIsName: !!table.name,
    body: editor(table, areas, { tr, writable }),
    deletion: !!id &&
      can('tables', 'delete') && {
        label: tr('Delete table'),
        question: { title: tr('Delete this table?'), text: table.name ?? '' },
        send: () => page.api(`${ADDRESS}/${id}`, { method: 'DELETE' }),
        deleted() {
          page.toast(tr('Record deleted.'));
          page.onSaved();
        },
      },
    submit: tr('Save'),
    busy: tr('Saving…'),
    // The second argument says whether the table is new, as only then may the chosen type change
    // the number of guests.
    bind: typed => bind(typed, !id, tr),
    // The surcharge's calculation and value are named together because neither means anything
    // alone: 10 is ten percent under one calculation and ten rupiah under the other.
    saver: form =>
      recordSaver(form, {
        stored: found,
        known: tables,
        url: ADDRESS,
        send: sendBy(page.api),
        read: (typed: HTMLFormElement) => tableIn(typed, table, storeId),
        together: [['surcharge_calculation', 'surcharge_value']],
        // The page's own `resource` may answer from its cache.
        list: async () => (await page.api<ReplyTo<'GET /api/resources/tables'>>(`${ADDRESS}?store_id=${storeId}`)).data,
      }),
    showAnew: page.onSaved,
    saved() {
      page.toast(tr('Table saved.'));
      page.onSaved();
    },
  });
  if (!writable) {
    // This also catches what editor leaves open: the two panel switches are drawn without a
    // disabled setting, and bind sets their amount fields by the switches alone. It has to run
    // before showCode, so that the Copy button drawn later stays usable for readers.
    for (const control of form.querySelectorAll<HTMLInputElement>('input, select, button')) control.disabled = true;
    form.closest('.modal')!.querySelector('[type="submit"]')!.remove();
  }
  // The dialog is already open and usable while the code loads. showCode handles a failed request
  // itself, so it doesn't become a failure of openTable.
  if (found) await showCode(page, found, form);
}

/** A table's own form. */
export function editor(
  table: Partial<Table>,
  areas: readonly TableGroup[],
  { tr = text => String(text), writable = true }: { tr?: Translate; writable?: boolean } = {},
): Markup {
  const kinds = types.map(({ key, label, shape }) => ({ value: key, label: tr(label), sign: icon(shape) }));
  const groups = areas.map(({ id, name }) => ({ value: id, label: name, isName: true }));
  const disabled = !writable;
  const calculations = [
    { value: 'percentage', label: tr('Percentage') },
    { value: 'fixed', label: tr('Fixed amount') },
  ];
  // Anything other than 'fixed', including no value at all on a new table, counts as a percentage.
  const calculation = table.surcharge_calculation === 'fixed' ? 'fixed' : 'percentage';
  // A stored 0 leaves the field empty instead of showing 0. The label always starts as the rate,
  // and bind corrects it when the calculation is a fixed amount.
  const surcharge = html`${raw(choiceField({ name: 'surcharge_calculation', label: tr('Calculation'), value: calculation, disabled }, calculations))}
    ${raw(moneyField({ name: 'surcharge_value', label: tr('Rate (%)'), value: table.surcharge_value || undefined, required: true, disabled }))}`;
  const minimum = moneyField({
    name: 'minimum_spend',
    label: tr('Minimum spend'),
    value: table.minimum_spend || '',
    required: true,
    disabled,
  });
  const panel = (name: string, label: string, hint: string, on: boolean, content: Markup) =>
    switchPanel({ id: `table-${name}`, name, label: tr(label), hint: tr(hint), on, tr }, content);
  // The place for the code is drawn only for a table with an id, which showCode relies on when it
  // looks for it. Further down, a missing active counts as on, while both false and 0 count as
  // off.
  return html`${raw(!!table.id && html`<section class="table-code" data-table-code><p class="quiet">${tr('Loading table QR code…')}</p></section>`)}
    ${raw(choiceField({ name: 'table_type', label: tr('Table type'), value: typeOf(table), disabled }, kinds))}
    ${raw(textField({ name: 'name', label: tr('Table name'), value: table.name ?? '', required: true, isName: true, placeholder: tr('Table name'), disabled, more: html`maxlength="120"` }))}
    ${raw(selectField({ name: 'table_group_id', label: tr('Area'), value: table.table_group_id ?? '', disabled }, [{ value: '', label: tr('No area') }, ...groups]))}
    ${raw(stepperField({ name: 'capacity', label: tr('Guest number'), value: table.capacity || 4, min: 1, max: 999, disabled }))}
    ${raw(panel('surcharge_enabled', 'Table surcharge', 'Replaces order extra fees. Tax and tip settings stay unchanged.', !!table.surcharge_enabled, surcharge))}
    ${raw(panel('minimum_spend_enabled', 'Minimum spend', 'Show a minimum-spend reminder in POS and QR ordering.', !!table.minimum_spend_enabled, minimum))}
    ${raw(switchField({ name: 'active', label: tr('Active table'), hint: tr('Make this table available for POS and QR orders.'), on: (table.active ?? true) !== false && table.active !== 0, disabled }))}`;
}

function bind(form: HTMLFormElement, isNew: boolean, tr: Translate): void {
  // The two lists run in parallel: the switch at an index governs the field at the same index in
  // the next list, so their order must stay matched.
  const switches = ['surcharge_enabled', 'minimum_spend_enabled'].map(name => fieldIn(form, name));
  const fields = ['surcharge_value', 'minimum_spend'].map(name => fieldIn(form, name));
  // Brings the fields in line with the present choices, without relying on what they were before,
  // so it can run after any change.
  const follow = () => {
    switches.forEach((control, index) => {
      // A disabled field is left out of the browser's validation, so a required amount doesn't
      // block saving while its panel is off.
      fields[index]!.disabled = !control.checked;
    });
    const { value } = form.elements.namedItem('surcharge_calculation') as RadioNodeList;
    const isFixed = value === 'fixed';
    const label = fields[0]!.closest('label')!;
    label.querySelector('span')!.textContent = tr(isFixed ? 'Amount (Rp)' : 'Rate (%)');
    label.querySelector('.unit')!.textContent = isFixed ? 'Rp' : '%';
    // The limit of 100 makes sense for a rate only; left in place, it would refuse a fixed amount
    // such as 25000.
    if (isFixed) fields[0]!.removeAttribute('max');
    else fields[0]!.setAttribute('max', '100');
  };
  // One listener on the form serves all controls, since change events bubble up to it.
  form.addEventListener('change', ({ target }) => {
    const { name, value } = target as HTMLInputElement;
    const guests = types.find(({ key }) => key === value)?.guests;
    // Choosing a type suggests its number of guests for a new table, replacing what stands there.
    // A stored table keeps its own number, and a type without guests changes nothing.
    if (name === 'table_type' && isNew && guests) fieldIn(form, 'capacity').value = String(guests);
    follow();
  });
  // Run once at the start, because no change event has happened yet and a stored fixed surcharge
  // still carries the percent label.
  follow();
}

/** What is switched off keeps its value for the next time. */
function tableIn(form: HTMLFormElement, table: Partial<Table>, store_id: number): SentTo<'POST /api/resources/tables'> {
  const on = (name: string) => fieldIn(form, name).checked;
  // With the switch off, the amount comes from the table as it was opened, not from the disabled
  // field. A stored minimum of 50000 is sent again as 50000 even if another figure was typed
  // before switching off; a new table sends 0.
  const amount = (name: 'surcharge_value' | 'minimum_spend', isOn: boolean) =>
    isOn ? amountIn(fieldIn(form, name)) : Number(table[name] ?? 0);
  // The type and the calculation are radio buttons sharing a name, so the form gives back a list
  // whose value is that of the checked one.
  const chosen = (name: string) => (form.elements.namedItem(name) as RadioNodeList).value;
  const [surcharge_enabled, minimum_spend_enabled] = [on('surcharge_enabled'), on('minimum_spend_enabled')];
  return {
    name: fieldIn(form, 'name').value,
    table_type: chosen('table_type') as Table['table_type'],
    table_group_id: fieldIn(form, 'table_group_id').value,
    capacity: fieldIn(form, 'capacity').value,
    surcharge_calculation: chosen('surcharge_calculation') as Table['surcharge_calculation'],
    surcharge_enabled,
    minimum_spend_enabled,
    surcharge_value: amount('surcharge_value', surcharge_enabled),
    minimum_spend: amount('minimum_spend', minimum_spend_enabled),
    active: on('active'),
    store_id,
  };
}

/** The code with which guests order from the table. */
async function showCode(page: TablesPage, { id, name, code }: Table, form: HTMLFormElement): Promise<void> {
  const { api, tr, copy, toast } = page;
  const host = form.querySelector<HTMLElement>('[data-table-code]')!;
  try {
    const { data } = await api<ReplyTo<'GET /api/tables/{id}/qr'>>(`/api/tables/${id}/qr`);
    // The dialog may have been closed during the request; there is then nothing left to draw into.
    if (!host.isConnected) return;
    draw(
      host,
      html`<img src="${data.data_url}" alt="${tr('Table QR-Code')}: ${name}">
        <div><h3>${tr('Table QR-Code')}</h3><p class="quiet">${tr('Scan the QR code to order from the current table.')}</p>
          <p class="role-tools"><button type="button" class="button" data-copy-code>${tr('Copy')}</button><a class="button" href="${data.data_url}" download="table-${code}-qr.png">${tr('Download')}</a></p></div>`,
    );
    host.querySelector<HTMLElement>('[data-copy-code]')!.addEventListener('click', ({ currentTarget }) => {
      // What is copied is the ordering address in url, whereas the picture and the download both
      // use data_url. A refused copy is reported inside the dialog.
      copy(data.url, currentTarget as HTMLElement).then(
        () => toast(tr('Table ordering URL copied.')),
        (failure: Error) => showFailure(form.closest('.modal')!, failure.message),
      );
    });
  } catch (failure) {
    // The message takes the place of the loading text, so a missing code doesn't stop the table
    // from being edited. After closing, the failure is dropped silently.
    if (host.isConnected) draw(host, html`<p class="quiet">${(failure as Error).message}</p>`);
  }
}
