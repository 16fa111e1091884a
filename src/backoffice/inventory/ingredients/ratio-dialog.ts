/*
 * Shows and edits the recipe of one item: a default list of ingredients, and lists of their own
 * for sizes and variants. The recipe being edited lives in one object, ratio, while typed values
 * stay in the fields until copyRows brings them over. So each change to the rows runs in the same
 * order: copy the fields, change the object, draw the form again. Choosing another item loads its
 * recipe and starts a new saver. Saving compares and sends copies made by sectionsOf.
 */
import { Pencil, Trash2, X } from 'lucide';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { Item } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { amountIn, decimalInput } from '../../../shared/screen/fields';
import { formDialog } from '../../../shared/screen/form-dialog';
import { listSaver } from '../../../shared/screen/list-saver';
import { confirmed } from '../../../shared/stock/document-form';
import { deletion } from './deletion';
import { pictured } from './ingredient-library';
import { openRatioPicker } from './ratio-picker';
import { choicesOf, type ItemRatio, type RatioCatalog, type RatioGroup, type RecipeLine } from './ratio-records';
import { itemCategory, PATH, send, symbolOf, type Workspace } from './workspace';

/** Opens what one of an item uses, and what its sizes and variants use instead. */
export async function openRatio(workspace: Workspace, catalog: RatioCatalog, itemId?: number): Promise<void> {
  const { page } = workspace;
  const { tr, can } = page;
  const mayWrite = can('items', 'update');
  const read = async (id: number) =>
    (await page.api<ReplyTo<'GET /api/ingredient-workspace/recipes/{id}'>>(`${PATH}/recipes/${id}`)).data;
  // Stays undefined when no id was given or the catalog doesn't have it; the form then begins with
  // no item.
  let item = catalog.items.find(({ id }) => Number(id) === itemId);
  // Noted before the recipe is fetched, so that a slow reply doesn't open a drawer that is no
  // longer wanted.
  const isStillHere = page.noteOpening();
  let ratio: ItemRatio = item ? await read(item.id) : { base: [], groups: [] };
  if (!isStillHere()) return;
  // Looks up the item when it is called, so after a switch the recipe goes to the newly chosen
  // one. On saving, check has already turned down a form without an item.
  const put = (sent: SentTo<'PUT /api/ingredient-workspace/recipes/{id}'>) =>
    send(workspace, `/recipes/${item!.id}`, sent, 'PUT');
  // Builds a saver around the recipe as it was last read. The first section is the default recipe,
  // because sectionsOf puts it there, and write takes the list apart in the same order. A saver
  // belongs to one item's stored recipe, so another item needs a new one.
  const saving = () =>
    listSaver<RatioGroup>({
      stored: sectionsOf(ratio),
      nameOf: sectionOrLine,
      readNow: async () => sectionsOf(await read(item!.id)),
      write: ([base, ...groups]) => put({ ...ratio, base: base!.ingredients, groups }),
    });
  let saveSections = saving();
  // Reads item and ratio on each call, so a redraw shows their present state.
  const body = () => ratioMarkup(workspace, catalog, { item, ratio, mayWrite });
  // People who may not update get the same markup with locked fields, and no way to save.
  if (!mayWrite) {
    page.modal({
      title: tr('Ratio'),
      drawer: true,
      trackChanges: false,
      body: html`<form class="form">${raw(body())}</form>`,
    });
    return;
  }

  // Deleting means storing an empty recipe: no default lines and no groups. The button is offered
  // only when the dialog was opened for an existing item.
  const removal =
    !!item && deletion(workspace, () => put({ base: [], groups: [] }), 'Delete all ingredient ratios for this item?');
  formDialog(page, {
    title: tr('Ratio'),
    drawer: true,
    cancel: false,
    ...(removal && { aside: removal.button(tr('Delete ingredient ratio')) }),
    body: html`<div data-ratio class="ratio-body">${raw(body())}</div>`,
    bind(form) {
      if (removal) removal.bind(form);
      const host = form.querySelector('[data-ratio]')!;
      const dialog = form.closest('.modal-backdrop')!;
      // Replacing markup fires no event by itself. The bubbling input event tells listeners
      // further up that the form has changed.
      const redraw = () => {
        draw(host, body());
        host.dispatchEvent(new Event('input', { bubbles: true }));
      };
      // Keeps the unit beside a row in step with the ingredient just picked, without drawing the
      // form again. Changes to the quantity field are passed over.
      form.addEventListener('change', ({ target }) => {
        const field = target as HTMLSelectElement;
        const unit = field.closest('.sheet-row')?.querySelector('.line-unit');
        if (!unit || !field.matches('select')) return;
        unit.textContent = symbolOf(
          workspace,
          workspace.ingredients.find(({ id }) => id === Number(field.value)),
        );
      });
      // Sits on the host because redraw replaces the buttons inside it.
      host.addEventListener('click', ({ target }) => {
        const button = (target as Element).closest<HTMLElement>('button');
        if (!button) return;
        // Has to come before the lists change: the row numbers in the markup still fit the recipe
        // now, and the redraw below would throw away what was typed.
        copyRows(form, ratio);
        // The place of a row or group is text here, so '0' counts as true and the first one can be
        // removed like the others. A button with none of these marks is the one that chooses the
        // item.
        const { section, removeSection, removeLine, addLine } = button.dataset;
        // Ingredient 0 stands for "Select ingredient", so a new line can't be saved until one is
        // picked.
        if (addLine) linesOf(ratio, addLine).push({ ingredient_id: 0, quantity: 1 });
        else if (removeLine) linesOf(ratio, section!).splice(Number(removeLine), 1);
        else if (removeSection === 'base') ratio.base = [];
        else if (removeSection) ratio.groups.splice(Number(removeSection), 1);
        else
          openRatioPicker(workspace, catalog, { item, groups: ratio.groups }, async (picked, choices) => {
            // With another item, its recipe replaces everything in the form; with the same item,
            // only the groups are adjusted below.
            const isOther = picked.id !== item?.id;
            if (isOther) {
              const isTyped = globalThis.NalvoModalExit?.hasChanges(dialog);
              if (isTyped && !(await confirmed(page, tr('Discard this unsaved form?'), item?.name))) return;
              // The old recipe stays in place until the new one has arrived, so a failed read
              // changes nothing. The saver is built from the new recipe before the groups are
              // edited, and so starts from what is stored.
              ratio = await read(picked.id);
              saveSections = saving();
              item = picked;
              redraw();
              // Comes after the redraw, so that the newly loaded recipe is what counts as
              // unchanged.
              globalThis.NalvoModalExit?.markClean(dialog);
            }
            item = picked;
            // Tells whether a list has the choice of this kind and id. The id on the right may be
            // text and is made a number first.
            const isIn = (
              list: typeof choices,
              { choice_kind, choice_id }: Pick<RatioGroup, 'choice_kind' | 'choice_id'>,
            ) => list.some(choice => choice.choice_kind === choice_kind && choice.choice_id === Number(choice_id));
            // Another item begins without ticks there, whatever it has: only what was shown ticked can be taken away.
            const shown = isOther ? [] : choicesOf(catalog, Number(picked.id));
            // Say the picker showed sizes 5, 6 and 8 of the same item, the recipe has groups for
            // 5, 6 and a vanished 9, and 5 and 8 come back ticked. Then 5 stays, 6 goes, and 9
            // stays because nobody could untick it.
            const kept = ratio.groups.filter(group => isIn(choices, group) || !isIn(shown, group));
            // Only choices without a group are added, so there are no duplicates and existing
            // lines survive. In the example above, 8 gets a new group with no lines yet.
            const added = choices.filter(choice => !kept.some(group => isIn([choice], group)));
            ratio.groups = [
              ...kept,
              ...added.map(({ choice_kind, choice_id }) => ({ choice_kind, choice_id, ingredients: [] })),
            ];
            redraw();
          });
        // For the picker this runs at once, before anything is chosen there; its own callback
        // draws again later.
        redraw();
        // The new row exists only after the redraw. It is the last div in its sheet, which is what
        // the selector relies on.
        if (addLine)
          host.querySelector<HTMLElement>(`[data-lines="${addLine}"] .sheet-row:last-of-type select`)?.focus();
      });
    },
    submit: tr('Save'),
    // What is wrong is told for all rows at once.
    concerns: () => false,
    // Returns the message to show, or null when the form may be saved. Fields are copied first, so
    // the last typed value is tested. A line with ingredient 0 or quantity 0 is refused, while a
    // recipe without lines passes.
    check(form) {
      if (!item) return tr('Choose an item first.');
      copyRows(form, ratio);
      const lines = [ratio.base, ...ratio.groups.map(({ ingredients }) => ingredients)].flat();
      const isWhole = lines.every(
        ({ ingredient_id, quantity }) => ingredient_id && Number.isFinite(quantity) && quantity > 0,
      );
      return isWhole ? null : tr('Select an ingredient and enter a positive quantity for every row.');
    },
    // Wrapped in a function so that it uses the saver of the item chosen last, not the one from
    // the opening.
    save: () => saveSections(sectionsOf(ratio)),
    saved: () => void workspace.written(tr('Ingredient ratios saved.')),
  });
}

/** The default recipe, which is always there, then those of sizes and variants; copies, which the form doesn't change. */
function sectionsOf({ base, groups }: ItemRatio): RatioGroup[] {
  // The default recipe gets the shape of a group, with kind 'base' and id 0, so one saver can
  // treat all sections alike.
  const sections = [{ choice_kind: 'base' as RatioGroup['choice_kind'], choice_id: 0, ingredients: base }, ...groups];
  // Keeps just the two fields that are sent; whatever else a read line carries is dropped.
  const lineAsSent = ({ ingredient_id, quantity }: RecipeLine) => ({ ingredient_id, quantity });
  return sections.map(section => ({ ...section, ingredients: section.ingredients.map(lineAsSent) }));
}

/** What tells a recipe from the others of its item, and a line from the others of its recipe. */
function sectionOrLine(row: RatioGroup | RecipeLine): string {
  // Size 5 gives 'option 5', the default recipe 'base 0', and a line with ingredient 7 gives '7'.
  return 'ingredient_id' in row ? String(row.ingredient_id) : `${row.choice_kind} ${row.choice_id}`;
}

/** "base", or the place of a group. */
function linesOf(ratio: ItemRatio, section: string): RecipeLine[] {
  // Gives the live list, not a copy: callers push to it and splice it to change the recipe.
  // Section '1' means the second group.
  return section === 'base' ? ratio.base : ratio.groups[Number(section)]!.ingredients;
}

/**
 * Brings typed values into the recipe. A row finds its line by the numbers written when it was
 * drawn: section "1" and line "0" go to the first ingredient of the second group. Whoever adds or
 * removes lines must therefore copy first and redraw afterwards.
 */
function copyRows(form: HTMLFormElement, ratio: ItemRatio): void {
  for (const row of form.querySelectorAll<HTMLElement>('.sheet-row')) {
    const { section, line } = row.dataset;
    Object.assign(linesOf(ratio, section!)[Number(line)]!, {
      ingredient_id: Number(row.querySelector('select')!.value),
      quantity: Number(amountIn(row.querySelector('input')!)),
    });
  }
}

interface Shown {
  item: Item | undefined;
  ratio: ItemRatio;
  mayWrite: boolean;
}

/**
 * Builds the head, the chosen item and one section per recipe, for writers and readers alike.
 * Without an item, only the head and a hint are drawn.
 */
function ratioMarkup(workspace: Workspace, catalog: RatioCatalog, { item, ratio, mayWrite }: Shown): Markup {
  const { tr } = workspace.page;
  const choose = tr('Choose item and variants');
  const head = html`<header class="ratio-head"><h3>${tr('Item')}</h3>${raw(mayWrite && html`<button type="button" class="button icon-only" data-choose aria-label="${choose}" title="${choose}">${raw(icon(Pencil))}</button>`)}</header>`;
  if (!item) return html`${raw(head)}<p class="quiet">${tr('Choose an item to set its ingredient ratios.')}</p>`;
  const choices = choicesOf(catalog, Number(item.id));
  // A size or variant that the item no longer offers still gets a section under a substitute
  // title, so its recipe stays visible and can be removed.
  const titleOf = ({ choice_kind, choice_id }: ItemRatio['groups'][number]) =>
    choices.find(choice => choice.choice_kind === choice_kind && choice.choice_id === Number(choice_id))?.name ??
    tr('Unavailable choice');
  // The key is 'base' or the group's index, and linesOf turns it back into the list of lines.
  const section = (key: string, title: string, lines: readonly RecipeLine[]) =>
    sectionMarkup(workspace, { key, title, lines, mayWrite });
  return html`${raw(head)}
    <div class="ratio-item" data-no-translate>${raw(pictured(item.image_url, item.name))}<span>${item.sku}</span><span>${itemCategory(workspace, catalog.categories, item.category_id)}</span></div>
    ${raw(section('base', tr('Default recipe'), ratio.base))}
    ${raw(ratio.groups.map((group, index) => section(String(index), titleOf(group), group.ingredients)))}`;
}

interface Section {
  key: string;
  title: string;
  lines: readonly RecipeLine[];
  mayWrite: boolean;
}

function sectionMarkup(workspace: Workspace, { key, title, lines, mayWrite }: Section): Markup {
  const { page, ingredients } = workspace;
  const { tr } = page;
  // False when writing is allowed, which adds no attribute to the fields.
  const off = !mayWrite && ' disabled';
  const removal = `${tr('Remove')} ${title} ${tr('recipe')}`;
  const row = ({ ingredient_id, quantity }: RecipeLine, index: number) => {
    const ingredient = ingredients.find(({ id }) => id === Number(ingredient_id));
    // An ingredient that is set but missing from the list gets an option of its own below. Without
    // it the select would fall back to 0, and copyRows would overwrite the stored id. A new line
    // with ingredient 0 is not lost, just unset.
    const isLost = !!ingredient_id && !ingredient;
    const options = ingredients.map(
      ({ id, name }) => html`<option value="${id}"${id === ingredient?.id && ' selected'}>${name}</option>`,
    );
    return html`<div class="sheet-row" data-section="${key}" data-line="${index}">
      <span class="field"><select aria-label="${title} ${tr('ingredient')} ${index + 1}" data-no-translate${off}><option value="0">${tr('Select ingredient')}</option>${raw(isLost && html`<option value="${ingredient_id}" selected>${tr('Unavailable ingredient')}</option>`)}${raw(options)}</select></span>
      <span class="line-unit" data-no-translate>${symbolOf(workspace, ingredient)}</span>
      <span class="field"><input ${raw(decimalInput(quantity))} min="0.000001" required aria-label="${title} ${tr('quantity')} ${index + 1}"${off}></span>
      ${raw(mayWrite && html`<button type="button" class="line-remove" data-section="${key}" data-remove-line="${index}" aria-label="${tr('Remove ingredient row')}">${raw(icon(X))}</button>`)}
    </div>`;
  };
  // The key in data-lines lets the dialog find this section again after a redraw and focus its new
  // row.
  return html`<section class="ratio-section" data-lines="${key}">
    <header class="ratio-head"><h3 data-no-translate>${title}</h3>${raw(mayWrite && html`<button type="button" class="button icon-only plain" data-remove-section="${key}" aria-label="${removal}" title="${removal}">${raw(icon(Trash2))}</button>`)}</header>
    <div class="sheet ratio-lines">
      <div class="sheet-head"><span>${tr('Ingredient')}</span><span>${tr('Unit')}</span><span>${tr('Qty')}</span></div>
      ${raw(lines.map(row))}
      ${raw(mayWrite && html`<button type="button" class="button add" data-add-line="${key}">+ ${tr('Add')}</button>`)}
    </div>
  </section>`;
}
