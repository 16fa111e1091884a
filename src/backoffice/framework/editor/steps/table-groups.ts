import { html, type Markup, raw } from '../../../../shared/page/html';
import type { ReplyTo, SentTo } from '../../../../shared/requests/service';
import { fieldIn } from '../../../../shared/screen/fields';
import { listSaver } from '../../../../shared/screen/list-saver';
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
  read: async id => ({ item_ids: await readItems(id) }),
  sections: menu,
  bind(form, edit) {
    const saveItems = listSaver<number>({
      stored: (edit.record['item_ids'] as number[] | undefined) ?? [],
      nameOf: Number,
      readNow: () => readItems(edit.id!),
      write: item_ids =>
        api(`/api/table-groups/${edit.id}/items`, {
          method: 'PUT',
          body: JSON.stringify({ item_ids } satisfies SentTo<'PUT /api/table-groups/{id}/items'>),
        }),
    });
    menuSavers.set(form, saveItems);
    const isRestricted = fieldIn(form, 'menu_restricted');
    const follow = () => {
      form.querySelector<HTMLElement>('#table-group-menu')!.hidden = !isRestricted.checked;
    };
    isRestricted.addEventListener('change', follow);
    follow();
  },
  async afterSave(_group, form) {
    const ticked = [...form.querySelectorAll<HTMLElement>('[data-group-item]:checked')];
    await menuSavers.get(form)!(ticked.map(({ dataset }) => Number(dataset['groupItem'])));
  },
};

const menuSavers = new WeakMap<HTMLFormElement, (ids: number[]) => Promise<void>>();

async function readItems(id: number): Promise<number[]> {
  const { data } = await api<ReplyTo<'GET /api/table-groups/{id}/items'>>(`/api/table-groups/${id}/items`);
  return data.map(({ item_id }) => Number(item_id));
}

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
