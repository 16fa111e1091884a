/*
 * Draws the contents of a combo as markup, binds that markup once it stands in a form, and reads
 * it back for the save. render leaves its model in `drawn`; bind takes it from there and files it
 * under the builder element, where collect finds it again. Structural edits change the model and
 * redraw the groups from it, while typed values stay in the fields until readRows copies them
 * over. Every edit ends in a fresh JSON snapshot of the groups and an input event on the form.
 */
import { draw, type Markup } from '../../../shared/page/html';
import type { ComboItem, MenuAccess } from '../../../shared/records';
import { amountIn, readNumber } from '../../../shared/screen/fields';
import type { Translate } from '../../../shared/screen/services';
import { openCategoryDialog } from './combo-category-dialog';
import { openComboLibrary } from './combo-library';
import { builderMarkup, groupsMarkup } from './combo-markup';
import { collectMenuAccess, followAllMenus } from './combo-menus';
import { type ComboItemBody, type ComboModel, collectItems, groupsFrom, isPrice, NO_PRICE } from './combo-model';

interface BuilderOptions extends Omit<ComboModel, 'groups' | 'tr'> {
  /** The combo's stored components. */
  linked: readonly ComboItem[];
}

/** Until the form says how it translates. */
const pageLanguage: Translate = text => globalThis.VezERIR18a?.t(text) ?? String(text ?? '');

/** Drawn last: only one combo is open at a time. */
let drawn: ComboModel | null = null;
/**
 * Keyed weakly by the builder element, so a model can be freed along with its form.
 */
const models = new WeakMap<Element, ComboModel>();

export function render({ linked, ...options }: BuilderOptions): Markup {
  drawn = { ...options, groups: groupsFrom(linked), tr: pageLanguage };
  return builderMarkup(drawn);
}

export function bind(form: HTMLFormElement, { tr }: { tr: Translate }): void {
  const builder = form.querySelector<HTMLElement>('.combo-catalog');
  // After one render a second bind finds null here and adds no second set of listeners.
  if (!builder || !drawn) return;
  // The copy is shallow: it swaps the translator but keeps the very groups array that the markup
  // was drawn from.
  const model = { ...drawn, tr };
  drawn = null;
  models.set(builder, model);
  const host = builder.querySelector<HTMLElement>('.combo-parts')!;
  const note = () => {
    builder.querySelector<HTMLInputElement>('[data-combo-snapshot]')!.value = JSON.stringify(model.groups);
  };
  // Setting a field's value from code fires no event, so the form is told of the edit by hand.
  const changed = () => {
    note();
    form.dispatchEvent(new Event('input', { bubbles: true }));
  };
  // The default is worked out before draw replaces the rows; afterwards the focused button would
  // no longer be in the document. Keys name places, not groups, and if the button is gone or
  // disabled the focus falls to "new".
  const redraw = (focused = keyOf(document.activeElement)) => {
    draw(host, groupsMarkup(model));
    // New fields carry no custom validity, so the rows are read again to set it on each price.
    readRows(builder, model);
    const find = (key: string) => host.querySelector<HTMLElement>(`[data-combo-key="${key}"]:not([disabled])`);
    if (focused) (find(focused) ?? find('new')!).focus();
    changed();
  };
  const choose = (place: number) => openComboLibrary(model, place, () => redraw(`add:${place}`));
  const editGroup = (place: number | null) =>
    openCategoryDialog(model, place, saved => {
      // An edited group that still has no entries leads straight on to the library. After a
      // deletion `saved` is null and the redraw is all.
      redraw();
      if (saved !== null && !model.groups[saved]!.entries.length) choose(saved);
    });
  const move = (place: number, by: number) => {
    const [from, to] = [model.groups[place], model.groups[place + by]];
    // Place 1 with by -1 gives 0, so no group moves up into place 0. Past the end `to` is
    // undefined and the move stops as well.
    if (!from || !to || place + by < 1) return;
    model.groups[place] = to;
    model.groups[place + by] = from;
    redraw();
  };
  const presses: Record<string, (place: number, at: number) => void> = {
    // The key "new" has no numbers, so its place arrives as NaN; editGroup needs null to start a
    // new group.
    new: () => editGroup(null),
    edit: editGroup,
    add: choose,
    up: place => move(place, -1),
    down: place => move(place, 1),
    remove(place, at) {
      model.groups[place]!.entries.splice(at, 1);
      redraw();
    },
  };

  builder.addEventListener('click', ({ target }) => {
    const pressed = (target as Element).closest<HTMLElement>('[data-combo-key], [data-combo-tab]');
    if (pressed?.dataset['comboTab']) showPanel(builder, pressed.dataset['comboTab']);
    if (!pressed?.dataset['comboKey']) return;
    const [press = '', place, at] = pressed.dataset['comboKey'].split(':');
    // Typed values have to reach the model before a press redraws the rows from it, or they would
    // be lost.
    readRows(builder, model);
    presses[press]?.(Number(place), Number(at));
  });
  builder.addEventListener('change', ({ target }) => {
    readRows(builder, model);
    if ((target as Element).matches('[data-entry-variant]')) redraw();
    else changed();
    followAllMenus(builder);
  });
  // A save that fails at a field brings it into view.
  builder.addEventListener('invalid', () => showPanel(builder, 'contents'), true);
  followAllMenus(builder);
  // Only noted, without the input event, because opening the form changes nothing.
  note();
}

const keyOf = (element: Element | null) => (element as HTMLElement | null)?.dataset['comboKey'];

function showPanel(builder: Element, shown: string): void {
  for (const tab of builder.querySelectorAll<HTMLElement>('[data-combo-tab]')) {
    const isShown = tab.dataset['comboTab'] === shown;
    tab.classList.toggle('active', isShown);
    tab.setAttribute('aria-selected', String(isShown));
  }
  for (const panel of builder.querySelectorAll<HTMLElement>('[data-combo-panel]'))
    panel.hidden = panel.dataset['comboPanel'] !== shown;
}

/** Takes what stands in the rows over into the model. */
function readRows(builder: Element, { groups, tr }: ComboModel): void {
  // Rows find their entries by position: "1:0" is the first entry of the second group. Whoever
  // adds, removes or swaps groups or entries must therefore redraw before the rows are read again.
  for (const row of builder.querySelectorAll<HTMLElement>('[data-entry]')) {
    const [place, at] = row.dataset['entry']!.split(':').map(Number) as [number, number];
    const entry = groups[place]?.entries[at];
    if (!entry) continue;
    const field = (name: string) => row.querySelector<HTMLInputElement>(`[data-entry-${name}]`)!;
    entry.quantity = Number(amountIn(field('quantity')));
    entry.variant_id = Number(field('variant').value) || null;
    // Null from readNumber counts as 0, while text that is no number comes out as NaN and stays in
    // price_delta, so that isPrice can refuse it.
    const price = readNumber(field('price').value) ?? 0;
    entry.price_delta = price;
    // JSON turns NaN into null, so the typed text is what keeps an unreadable price recognisable
    // in the snapshot.
    if (Number.isNaN(price)) entry.typed_price = field('price').value;
    else delete entry.typed_price;
    field('price').setCustomValidity(isPrice(price) ? '' : tr(NO_PRICE));
  }
}

/** What the form says of the combo's contents and menus. Throws what is wrong with them, in English. */
export function collect(form: HTMLFormElement): { items: ComboItemBody[]; menu_access: MenuAccess } {
  // Works only after bind, which files the model. Rows are read once more, so the result holds
  // what the fields say now.
  const builder = form.querySelector('.combo-catalog')!;
  const model = models.get(builder)!;
  readRows(builder, model);
  return { items: collectItems(model.groups), menu_access: collectMenuAccess(builder, model) };
}
