import { html, type Markup, raw } from '../../../../shared/page/html';
import { fieldIn } from '../../../../shared/screen/fields';
import { api } from '../../../../shell/request/request';
import { tr } from '../../../../shell/texts/language';
import { idr } from '../../../../shell/texts/money-text';
import type { RecordEdit } from '../record-edit';
import type { RecordRow } from '../record-row';
import type { RecordSteps } from '../record-steps';

/** A group of tables can have a menu of its own. */
export const tableGroupSteps: RecordSteps = {
  lists: ['items'],
  defaults: () => ({ active: 1, menu_restricted: 0 }),
  async read(id) {
    const { data } = await api<{ data: { item_id: number }[] }>(`/api/table-groups/${id}/items`);
    return { item_ids: data.map(({ item_id }) => Number(item_id)) };
  },
  sections: menu,
  bind(form) {
    const isRestricted = fieldIn(form, 'menu_restricted');
    const follow = () => {
      form.querySelector<HTMLElement>('#table-group-menu')!.hidden = !isRestricted.checked;
    };
    isRestricted.addEventListener('change', follow);
    follow();
  },
  afterSave(id, form) {
    const ticked = [...form.querySelectorAll<HTMLElement>('[data-group-item]:checked')];
    const item_ids = ticked.map(({ dataset }) => Number(dataset['groupItem']));
    return api(`/api/table-groups/${id}/items`, { method: 'PUT', body: JSON.stringify({ item_ids }) });
  },
};

function menu({ record, rows }: RecordEdit): Markup {
  const chosen = new Set(record['item_ids'] as number[] | undefined);
  const items = rows('items');
  return html`<aside class="note"><strong>${tr('Use groups for your real layout')}</strong>
      <p>${tr('Examples: Floor 1, Floor 2, VIP room, patio, or bar. Assign each table to its group from the table editor.')}</p></aside>
    <section class="form-panel" id="table-group-menu">
      <strong>${tr('Items available to this table group')}</strong>
      <small>${tr('QR ordering and POS use the same selected menu for this table group. Turn restriction off to use the full menu.')}</small>
      ${raw(
        items.length
          ? html`<div class="tick-list">${raw(items.map(item => itemRow(item, chosen.has(item.id!))))}</div>`
          : html`<p>${tr('Add items first, then return to configure this group.')}</p>`,
      )}
    </section>`;
}

function itemRow({ id, name, sku, barcode, sell_price }: RecordRow, isChosen: boolean): Markup {
  return html`<label class="tick-line"><input type="checkbox" class="tick-box" data-group-item="${id}"${isChosen && ' checked'}>
    <span data-no-translate>${name}<small>${(sku || barcode) as string}</small></span><b>${idr(sell_price as number)}</b></label>`;
}
