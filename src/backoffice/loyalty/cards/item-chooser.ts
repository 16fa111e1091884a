/*
 * Offers the items and combos of one outlet at a time in a popup, for a card's discount to cover.
 * Ticks go into a working copy of the caller's selection, so they outlive a change of outlet or of
 * search text, and saving copies them back before the caller is told. What an outlet offers is
 * fetched when the outlet is chosen; typing then filters what is already there.
 */
import { draw, html, raw } from '../../../shared/page/html';
import type { Combo, Item } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { pageText as tr } from '../../../shared/screen/company-request';
import { showFailure } from '../../../shared/screen/form-dialog';
import { tickLine } from './card-faces';
import type { CardPage } from './card-page';
import { openPopup } from './layered-popup';

/** Items and combos that a card's discount covers, from all outlets. */
export interface Selection {
  items: Set<number>;
  combos: Set<number>;
}

/**
 * The two keys are also the names of the tick boxes, which is how a changed box finds its set.
 */
type Kind = keyof Selection;

interface Offered {
  kind: Kind;
  id: number;
  name: string;
}

/** Chooses among the items of one outlet after the other. */
export async function chooseItems(page: CardPage, selection: Selection, done: () => void): Promise<void> {
  const { accessibleStores, companyId, storeId } = page.context;
  const stores = accessibleStores.filter(({ company_id }) => Number(company_id) === companyId);
  // Closing without a save changes nothing.
  const chosen: Selection = { items: new Set(selection.items), combos: new Set(selection.combos) };
  const options = stores.map(
    ({ id, name }) => html`<option value="${id}"${id === storeId && ' selected'}>${name}</option>`,
  );
  const { root } = openPopup({
    title: 'Choose items',
    body: html`<div class="card-chooser">
      <div class="field-pair">
        <span class="field"><select data-chooser-store data-no-translate aria-label="${tr('Outlet')}">${raw(options)}</select></span>
        <span class="field"><input type="search" placeholder="${tr('Name')}" aria-label="${tr('Search items')}" autocomplete="off"></span>
      </div>
      <div class="chooser-rows"></div>
    </div>`,
    action: () => {
      // Puts the new sets into the caller's own object, so whoever holds that object sees them. A
      // reference taken earlier to one of the old sets would go stale.
      Object.assign(selection, chosen);
      done();
    },
  });
  const store = root.querySelector<HTMLSelectElement>('[data-chooser-store]')!;
  const search = root.querySelector<HTMLInputElement>('[type="search"]')!;
  const rows = root.querySelector('.chooser-rows')!;
  let offered: Offered[] = [];
  let sequence = 0;

  const show = () => {
    const words = search.value.toLowerCase();
    const found = offered.filter(({ name }) => name.toLowerCase().includes(words));
    // Ticks are drawn from the chosen sets and not from the boxes before, as each search throws
    // the old rows away.
    const lines = found.map(({ kind, id, name }) =>
      tickLine(
        kind,
        id,
        html`<span data-no-translate>${name}</span> <span class="badge">${tr(kind === 'items' ? 'Item' : 'Combo')}</span>`,
        html`${chosen[kind].has(id) && 'checked'}`,
      ),
    );
    draw(rows, found.length ? html`${raw(lines)}` : html`<p class="empty quiet">${tr('Nothing found')}</p>`);
  };
  const load = async () => {
    const request = ++sequence;
    const read = <Type extends 'items' | 'combos'>(type: Type) =>
      page.request<ReplyTo<`GET /api/resources/${Type}`>>(`/api/resources/${type}?store_id=${store.value}`);
    const [items, combos] = await Promise.all([read('items'), read('combos')]);
    // A slow reply for an outlet left in the meantime must not replace the newer list: with
    // request 1 and sequence 2, the first reply is dropped. So is one that arrives after the popup
    // has gone.
    if (request !== sequence || !root.isConnected) return;
    const named = (kind: Kind, data: (Item | Combo)[]) => data.map(({ id, name }) => ({ kind, id, name }));
    offered = [...named('items', items.data), ...named('combos', combos.data)];
    show();
  };

  search.addEventListener('input', show);
  store.addEventListener('change', () => {
    showFailure(root);
    load().catch((failure: Error) => showFailure(root, tr(failure.message)));
  });
  // Listens on the container, as the rows in it are drawn anew.
  rows.addEventListener('change', ({ target }) => {
    const { name, value, checked } = target as HTMLInputElement;
    const ids = chosen[name as Kind];
    if (checked) ids.add(Number(value));
    else ids.delete(Number(value));
  });
  // A failure of this first load goes to the caller; later ones are shown in the popup by the
  // listener above.
  await load();
}
