/*
 * Lets somebody choose toppings while the form's own checkboxes keep the answer. `choicesOf` joins
 * each checkbox with what is known of its topping, and both the chips and the dialog are drawn
 * from that list. The dialog works on copies of the ticks, which reach the form's boxes only when
 * applied. Changes go through `setTicked`, so listeners on a box hear of them, and `show` then
 * draws the chips anew.
 */
import { Image } from 'lucide';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { sameId } from '../../../shared/row-by-id';
import type { Topping, ToppingCategory } from '../catalog-records';
import type { Drawer, DrawerOptions } from './item-drawer';

/** A topping as the form offers it. */
interface Choice {
  /**
   * The form's own checkbox, which holds whether the topping is chosen. The other fields only
   * serve to show it.
   */
  box: HTMLInputElement;
  name: string;
  price: string;
  category: ToppingCategory | undefined;
  picture: string | undefined;
}

/** Shows the chosen toppings as chips, and offers all of them in a dialog. */
export function bindToppings(
  drawer: Drawer,
  { toppings = [], toppingCategories = [] }: Pick<DrawerOptions, 'toppings' | 'toppingCategories'>,
): void {
  const { form, text, emit } = drawer;
  const host = form.querySelector<HTMLElement>('[data-topping-chips]')!;
  const choices = choicesOf(drawer, toppings, toppingCategories);

  // Groups go by the category's name, so two categories of the same name share one heading. They
  // stand in the order in which their first chosen topping comes.
  const show = () => {
    const groups = new Map<string, Choice[]>();
    for (const choice of choices.filter(({ box }) => box.checked)) {
      const name = choice.category?.name ?? text('Uncategorised');
      groups.set(name, [...(groups.get(name) ?? []), choice]);
    }
    draw(host, html`${raw([...groups].map(([name, chosen]) => chips(name, chosen)))}`);
  };
  const chips = (name: string, chosen: Choice[]) => html`<dt data-no-translate>${name}</dt>
    <dd class="chips">${raw(
      chosen.map(
        ({ box, name, price }) =>
          html`<span class="chip" data-no-translate>${name} <small>+ ${price}</small><button type="button" data-topping="${box.dataset['toppingId']}" aria-label="${text('Remove')} ${name}">×</button></span>`,
      ),
    )}</dd>`;
  // Listens on the host, because the chips and their buttons are replaced at each drawing.
  host.addEventListener('click', event => {
    const id = (event.target as Element).closest<HTMLElement>('[data-topping]')?.dataset['topping'];
    const choice = choices.find(({ box }) => box.dataset['toppingId'] === id);
    if (!choice) return;
    setTicked(choice.box, false);
    show();
    emit();
  });

  const add = form.querySelector('[data-add-topping]')!;
  add.addEventListener('click', () => openToppings(drawer, choices, toppingCategories, show));
  show();
}

function choicesOf(
  { form, idr }: Drawer,
  toppings: readonly Topping[],
  categories: readonly ToppingCategory[],
): Choice[] {
  // Ids are compared as numbers, so that the text "7" in the markup finds topping 7.
  const place = new Map(toppings.map((topping, index) => [Number(topping.id), index]));
  return [...form.querySelectorAll<HTMLInputElement>('.item-topping-check')]
    .map(box => {
      // A box whose topping isn't in the list gets an infinite place: it finds no topping, takes
      // name and price from its label, and goes last.
      const index = place.get(Number(box.dataset['toppingId'])) ?? Number.POSITIVE_INFINITY;
      const topping = toppings[index];
      const label = box.closest('label');
      return {
        box,
        index,
        name: topping?.name ?? label?.querySelector('strong')?.textContent ?? '',
        price: topping ? idr(topping.price) : (label?.querySelector('b')?.textContent ?? ''),
        category: categories.find(({ id }) => sameId(id, topping?.category_id)),
        picture: topping?.image_url,
      };
    })
    .sort((one, other) => (one.index === other.index ? 0 : one.index - other.index));
}

/** Those who watch the box hear of it, as of a press. */
export function setTicked(box: HTMLInputElement, on: boolean): void {
  box.checked = on;
  // Setting `checked` by script fires no event of its own.
  box.dispatchEvent(new Event('change', { bubbles: true }));
}

function openToppings(
  { text, pickers }: Drawer,
  choices: readonly Choice[],
  categories: readonly ToppingCategory[],
  show: () => void,
): void {
  const filter = (id: string, name: Markup, active = false) =>
    html`<button type="button" data-category="${id}"${active && ' class=active'} aria-pressed="${String(active)}">${raw(name)}</button>`;
  // `data-row` is the place in `choices`, by which the rows are matched again when filtering and
  // applying.
  const rows = choices.map(
    ({ name, price, category, picture }, index) => html`<tr data-row="${index}">
      <td class="pick"><input type="checkbox" class="tick-box" aria-label="${name}"${choices[index]!.box.checked && ' checked'}></td>
      <td class="topping-picture">${raw(picture ? html`<img src="${picture}" alt="" loading="lazy">` : html`<span>${raw(icon(Image))}</span>`)}</td>
      <th scope="row" data-no-translate>${name}</th>
      <td data-no-translate>${category?.name ?? text('Uncategorised')}</td>
      <td class="amount">${price}</td>
    </tr>`,
  );
  const body = html`<div class="picker">
    <nav class="picker-rail"><h3>${text('Category')}</h3>
      ${raw(filter('', html`${text('All')} <small data-count></small>`, true))}
      ${raw(categories.map(({ id, name }) => filter(String(id), html`<span data-no-translate>${name}</span>`)))}
    </nav>
    <div class="picker-rows"><table class="data-table">
      <thead><tr><th class="pick"><input type="checkbox" class="tick-box" data-all aria-label="${text('Select all')}"></th>
        <th>${text('Picture')}</th><th>${text('Name')}</th><th>${text('Category')}</th><th class="amount">${text('Price')}</th></tr></thead>
      <tbody>${raw(rows)}<tr data-none hidden><td colspan="5">${text(choices.length ? 'No toppings in this category.' : 'Add toppings in the Toppings catalog first.')}</td></tr></tbody>
    </table></div>
  </div>`;
  const boxOf = (row: Element) => row.querySelector('input')!;
  const root = pickers.open(
    text('Topping'),
    body,
    () => {
      // `lines` is set only after `open` has returned. That is early enough, as this runs when
      // somebody applies.
      for (const row of lines) {
        const { box } = choices[Number(row.dataset['row'])]!;
        // Boxes that stay as they were fire no `change`. The form as a whole is told by the
        // picker, which emits after applying.
        if (box.checked !== boxOf(row).checked) setTicked(box, boxOf(row).checked);
      }
      show();
    },
    { wide: true, reference: true, className: 'picker-layer' },
  );
  const lines = [...root.querySelectorAll<HTMLElement>('[data-row]')];
  const all = root.querySelector<HTMLInputElement>('[data-all]')!;
  // The box in the head speaks for the visible rows only: with 2 of 3 ticked it is indeterminate,
  // with 3 of 3 checked. The number beside "All" also counts ticked rows that the filter hides.
  const count = () => {
    const visible = lines.filter(row => !row.hidden);
    const ticked = visible.filter(row => boxOf(row).checked).length;
    all.disabled = !visible.length;
    all.checked = visible.length > 0 && ticked === visible.length;
    all.indeterminate = ticked > 0 && ticked < visible.length;
    root.querySelector<HTMLElement>('[data-none]')!.hidden = visible.length > 0;
    root.querySelector('[data-count]')!.textContent = String(lines.filter(row => boxOf(row).checked).length);
  };
  all.addEventListener('change', () => {
    // Rows hidden by the filter keep their ticks. The event then bubbles to the root, where
    // `count` runs with the new state.
    for (const row of lines) if (!row.hidden) boxOf(row).checked = all.checked;
  });
  root.addEventListener('change', count);
  root.addEventListener('click', event => {
    const target = event.target as Element;
    const button = target.closest<HTMLElement>('[data-category]');
    if (button) {
      for (const each of root.querySelectorAll('[data-category]')) {
        each.classList.toggle('active', each === button);
        each.setAttribute('aria-pressed', String(each === button));
      }
      // The button for all has an empty id, which becomes 0 and gives null: nothing is hidden.
      const shown = branchOf(categories, Number(button.dataset['category']));
      for (const row of lines) {
        const { category } = choices[Number(row.dataset['row'])]!;
        // A topping without a category has NaN here, which is in no branch, so it shows only under
        // all.
        row.hidden = !!shown && !shown.has(Number(category?.id));
      }
    } else {
      const row = target.closest('[data-row]');
      // A press on the checkbox has already changed it; turning it again here would undo that.
      if (!row || target.closest('input, label, button, a')) return;
      boxOf(row).checked = !boxOf(row).checked;
    }
    count();
  });
  count();
}

/** A category with all that lies below it; none for all. */
function branchOf(categories: readonly ToppingCategory[], root: number): Set<number> | null {
  if (!root) return null;
  const branch = new Set([root]);
  // Goes over the list until a pass adds nothing, so children may stand before their parents. With
  // 3 below 2 and 2 below 1, listed in that order, root 1 takes in 2 on the first pass and 3 on
  // the second; the third ends it. Categories that lie below each other in a circle end it too, as
  // a set takes each id once.
  for (let size = 0; size < branch.size; ) {
    size = branch.size;
    for (const { id, parent_category_id } of categories)
      if (branch.has(Number(parent_category_id))) branch.add(Number(id));
  }
  return branch;
}
