import { html, type Markup, nodesOf, raw } from '../../../shared/page/html';
import type { SentTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { type Choice, selectField } from '../../../shared/screen/fields';
import { recordSender, sendBy } from '../../../shared/screen/record-saver';
import type { Services } from '../../../shared/screen/services';
import type { ToppingCategory } from '../catalog-records';

interface CategoryField {
  /** Of the topping's category, or of the one above a category. */
  name: string;
  value: string | number | null;
  record: { id?: number; [field: string]: unknown };
  categories: readonly ToppingCategory[];
  /** All categories, each right below its parent. */
  tree: (categories: readonly ToppingCategory[]) => (ToppingCategory & { _depth: number })[];
  /** A category with all that lies below it. */
  branch: (categories: readonly ToppingCategory[], id: number) => Set<number>;
  tr: Services['tr'];
  canCreate: boolean;
  parent?: boolean;
}

/** Chooses among the categories of toppings, and makes new ones in the form of a topping. */
export function markup(field: CategoryField): Markup {
  const { name, value, record, tr, canCreate, parent = false } = field;
  const select = selectField(
    {
      name,
      value,
      label: tr(parent ? 'Parent topping category (optional)' : 'Topping category'),
      ...(!parent && { hint: tr('Topping categories are separate from item categories.') }),
    },
    [{ value: '', label: tr(parent ? 'No parent category' : 'Uncategorised') }, ...offered(field)],
    String(record[name.replace(/_id$/, '_name')] ?? value ?? ''),
  );
  return html`<section class="topping-category-field">${raw(select)}${raw(!parent && canCreate && newCategory(tr))}</section>`;
}

function offered({ value, record, categories, tree, branch, parent }: CategoryField): Choice[] {
  const left = parent && record.id ? branch(categories, record.id) : new Set<number>();
  return tree(categories)
    .filter(({ id, active }) => !left.has(Number(id)) && (active || sameId(id, value)))
    .map(({ id, name, _depth }) => ({ value: id, label: '— '.repeat(_depth) + name, isName: true }));
}

function newCategory(tr: Services['tr']): Markup {
  const label = tr('Topping category name');
  return html`<details class="form-more"><summary>${tr('Add topping category')}</summary>
    <div class="topping-category-new"><span class="field"><input data-new-category placeholder="${label}" aria-label="${label}" maxlength="120" autocomplete="off"></span><button type="button" class="button" data-create-category>${tr('Create and select')}</button></div>
  </details>`;
}

interface Page extends Pick<Services, 'api' | 'tr' | 'toast'> {
  storeId: number | null;
  /** Reads the categories again, so that the next form has the new one. */
  reload: () => Promise<readonly ToppingCategory[]>;
}

/** Makes the button for new categories work; a form without one needs nothing. */
export function mount(form: HTMLFormElement, page: Page): void {
  const button = form.querySelector<HTMLButtonElement>('[data-create-category]');
  if (!button) return;
  const field = form.querySelector<HTMLInputElement>('[data-new-category]')!;
  let send = categorySender(form, page);
  button.addEventListener('click', async () => {
    if (await create(field, button, page, send)) send = categorySender(form, page);
  });
  field.addEventListener('keydown', event => {
    if (event.key !== 'Enter') return;
    // It would save the topping.
    event.preventDefault();
    button.click();
  });
}

type Send = (category: object) => Promise<ToppingCategory>;

/** Makes one category, however often the button is pressed. */
function categorySender(form: HTMLFormElement, { api, reload }: Page): Send {
  const offered = form.querySelector<HTMLSelectElement>('.topping-category-field select')!.options;
  return recordSender<ToppingCategory, SentTo<'POST /api/resources/topping-categories'>>({
    known: [...offered].map(({ value }) => ({ id: value })),
    url: '/api/resources/topping-categories',
    send: sendBy(api),
    list: reload,
  });
}

/** Whether it is there now. */
async function create(field: HTMLInputElement, button: HTMLButtonElement, page: Page, send: Send): Promise<boolean> {
  const { tr, toast, storeId, reload } = page;
  const name = field.value.trim();
  if (!name) {
    field.focus();
    toast(tr('Enter a topping category name.'), 'error');
    return false;
  }
  button.disabled = true;
  try {
    const data = await send({ store_id: storeId, name, active: true });
    // The category is there from here on: what follows must not look like a failure.
    await reload().catch(() => null);
    const section = field.closest('.topping-category-field')!;
    const select = section.querySelector('select')!;
    select.append(nodesOf(html`<option value="${data.id}" data-no-translate>${data.name}</option>`));
    select.value = String(data.id);
    select.dispatchEvent(new Event('change', { bubbles: true }));
    field.value = '';
    section.querySelector('details')!.open = false;
    toast(tr('Topping category created and selected.'));
    return true;
  } catch (failure) {
    toast(tr((failure as Error).message), 'error');
    return false;
  } finally {
    button.disabled = false;
  }
}
