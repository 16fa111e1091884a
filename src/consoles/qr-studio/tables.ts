/*
 * Lists the tables of the chosen outlet and handles two separate choices in that list: the ticked
 * tables, kept in selected for a batch, and the one table shown in the preview, kept in currentId.
 * tables draws the rows that match the search, and each row carries its id in data-target, from
 * which the listeners find it again. The search only hides rows; a ticked table stays selected
 * while out of sight.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { TargetSet } from '../../shared/requests/service/consoles/qr-studio';
import { buttons } from './busy';
import { preview } from './preview';
import { part, type Studio } from './studio';

type TableTarget = TargetSet['tables'][number];

/** The tables that the search finds. */
export function tables(studio: Studio): void {
  const query = part<HTMLInputElement>(studio, 'table-search').value.trim().toLowerCase();
  const all = studio.source?.tables ?? [];
  // Name, code and area are joined before the search, so a query may run from one into the next:
  // 'a1 terrace' finds code A1 in the area Terrace.
  const found = all.filter(({ table: { name, code, area } }) =>
    `${name} ${code} ${area}`.toLowerCase().includes(query),
  );
  const advice = !all.length && ' Create tables in the outlet’s back office, then refresh.';
  const none = html`<li class="quiet">No matching tables.${advice}</li>`;
  draw(part(studio, 'tables'), found.length ? html`${raw(found.map(target => row(studio, target)))}` : none);
  buttons(studio);
}

function row({ selected, currentId }: Studio, { id, table }: TableTarget): Markup {
  const { name, code, area, active } = table;
  const facts = [code, area, !active && 'Inactive'].filter(Boolean).join(' · ');
  return html`<li data-target="${id}"${id === currentId && ' class=active'}>
    <label class="choice with-box bare"><input type="checkbox" aria-label="Select ${name}"${selected.has(id) && ' checked'}><span></span></label>
    <button type="button"><b>${name}</b><small>${facts}</small></button></li>`;
}

export function bindTables(studio: Studio): void {
  // The listeners sit on the list itself, because its rows are replaced with each drawing.
  const list = part(studio, 'tables');
  const idOf = (target: EventTarget | null) => (target as Element).closest<HTMLElement>('li')?.dataset['target'];
  const select = (ids: string[]) => {
    studio.selected = new Set(ids);
    tables(studio);
  };
  part(studio, 'table-search').addEventListener('input', () => tables(studio));
  // Takes all tables of the outlet, also those that the search hides at the moment.
  part(studio, 'select-all').addEventListener('click', () => select((studio.source?.tables ?? []).map(({ id }) => id)));
  part(studio, 'select-none').addEventListener('click', () => select([]));
  list.addEventListener('change', ({ target }) => {
    const id = idOf(target)!;
    // A table ticked again after being cleared goes to the end, since a Set keeps the order of
    // insertion. The box already shows its new state, so only the buttons need updating.
    if ((target as HTMLInputElement).checked) studio.selected.add(id);
    else studio.selected.delete(id);
    buttons(studio);
  });
  list.addEventListener('click', ({ target }) => {
    // A click on the checkbox is not inside a button and leaves the preview alone.
    const id = (target as Element).closest('button') && idOf(target);
    if (!id) return;
    studio.currentId = id;
    // Drawn anew, the list would lose its place and the focus.
    for (const item of list.children) item.classList.toggle('active', idOf(item) === id);
    preview(studio);
  });
}
