/*
 * Lets a group of tables be limited to chosen items. The stored item ids are read apart from the
 * record, drawn as tick boxes, and written back by a request of their own once the group itself is
 * saved. The form is the state in between: check and afterSave read the ticks from it, and bind
 * leaves the saver for that form in a weak map, so bind has to run before afterSave.
 */
import { type ChoicesByItem, choicesByItem, generalPrice } from '../../../../shared/catalog/dish-prices';
import { html, type Markup, raw } from '../../../../shared/page/html';
import type { Item, Option, Variant } from '../../../../shared/records';
import type { ReplyTo, SentTo } from '../../../../shared/requests/service';
import { fieldIn } from '../../../../shared/screen/fields';
import { listSaver } from '../../../../shared/screen/list-saver';
import { can } from '../../../../shell/permissions';
import { api } from '../../../../shell/request/request';
import { tr } from '../../../../shell/texts/language';
import { idr } from '../../../../shell/texts/money-text';
import type { RecordEdit } from '../record-edit';
import type { RecordSteps } from '../record-steps';

/** A group of tables can have a menu of its own. */
export const tableGroupSteps: RecordSteps = {
  // A getter, so the permission is looked up when the lists are asked for and not when the module
  // loads. Variants are left out for a role without it.
  get lists() {
    return ['items', 'options', ...(can('variants') ? ['variants'] : [])];
  },
  defaults: () => ({ active: 1, menu_restricted: 0 }),
  read: async id => ({ item_ids: await readItems(id) }),
  sections: menu,
  bind(form, edit) {
    const saveItems = listSaver<number>({
      stored: (edit.record['item_ids'] as number[] | undefined) ?? [],
      nameOf: Number,
      // The id is read when the saver calls, not while binding, so one given to the edit after
      // binding is used.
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
    // Run once by hand, since no change event comes for the state the form opens with.
    follow();
  },
  check(form) {
    // Its tables would have an empty menu, and nothing there says why.
    const isEmpty = fieldIn(form, 'menu_restricted').checked && !tickedItems(form).length;
    // defaultChecked is what the markup drew. A restricted group stored with no items can thus be
    // renamed, but newly ticking the restriction without an item is refused.
    const ticks = [...form.querySelectorAll<HTMLInputElement>('[name="menu_restricted"], [data-group-item]')];
    // Whoever changes something else, or closes the area, isn't asked for dishes.
    const isChanged = ticks.some(({ checked, defaultChecked }) => checked !== defaultChecked);
    return isEmpty && isChanged ? tr('Choose at least one item.') : null;
  },
  async afterSave(_group, form) {
    // Ticks count even while the menu is hidden, so switching the restriction off doesn't lose the
    // chosen items.
    const ticked = tickedItems(form);
    await menuSavers.get(form)!(ticked.map(({ dataset }) => Number(dataset['groupItem'])));
  },
};

const tickedItems = (form: HTMLFormElement) => [...form.querySelectorAll<HTMLElement>('[data-group-item]:checked')];

const menuSavers = new WeakMap<HTMLFormElement, (ids: number[]) => Promise<void>>();

async function readItems(id: number): Promise<number[]> {
  const { data } = await api<ReplyTo<'GET /api/table-groups/{id}/items'>>(`/api/table-groups/${id}/items`);
  // Made numbers so that chosen.has can find them: a Set keeps 5 and '5' apart.
  return data.map(({ item_id }) => Number(item_id));
}

function menu({ record, rows }: RecordEdit): Markup {
  // Where item_ids is missing, the Set is made from undefined and is empty, so nothing is ticked.
  const chosen = new Set(record['item_ids'] as number[] | undefined);
  const items = rows('items') as Partial<Item>[] as Item[];
  const choices = choicesByItem(
    rows('options') as Partial<Option>[] as Option[],
    rows('variants') as Partial<Variant>[] as Variant[],
  );
  return html`<aside class="note"><strong>${tr('Use groups for your real layout')}</strong>
      <p>${tr('Examples: Floor 1, Floor 2, VIP room, patio, or bar. Assign each table to its group from the table editor.')}</p></aside>
    <section class="form-panel" id="table-group-menu">
      <strong>${tr('Items available to this table group')}</strong>
      <small>${tr('QR ordering and POS use the same selected menu for this table group. Turn restriction off to use the full menu.')}</small>
      ${raw(
        items.length
          ? html`<div class="tick-list">${raw(items.map(item => itemRow(item, choices, chosen.has(item.id))))}</div>`
          : html`<p>${tr('Add items first, then return to configure this group.')}</p>`,
      )}
    </section>`;
}

function itemRow(item: Item, choices: ChoicesByItem, isChosen: boolean): Markup {
  const { id, name, sku, barcode } = item;
  return html`<label class="tick-line"><input type="checkbox" class="tick-box" data-group-item="${id}"${isChosen && ' checked'}>
    <span data-no-translate>${name}<small>${sku || barcode}</small></span><b>${raw(generalPrice(item, choices, idr))}</b></label>`;
}
