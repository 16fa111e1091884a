import { Trash2 } from 'lucide';
import { draw, html, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { fieldIn } from '../../../shared/screen/fields';
import { whenGone } from '../../../shared/screen/leaving';
import type { Services, Translate } from '../../../shared/screen/services';
import { pageLanguage } from '../../../shared/texts/own-words';
import type { Category, Item, Topping, ToppingCategory, VariantDefinition } from '../catalog-records';
import { element, labelOf, nameByLabel, partOf } from './drawer-parts';
import { drawerWords } from './drawer-texts';
import { feeRow } from './fee-row';
import { PickerPlace } from './picker-place';
import { type OptionMarkup, PriceSheet } from './price-sheet';
import { salesUnitRow } from './sales-unit-row';
import { toppingRow } from './topping-row';
import { type GroupMarkup, VariantChoices } from './variant-choices';

export interface DrawerOptions {
  record?: Partial<Item>;
  categories?: Category[];
  toppings?: readonly Topping[];
  toppingCategories?: readonly ToppingCategory[];
  variantDefinitions?: () => Promise<readonly VariantDefinition[]>;
  storeId: number;
  api: Services['api'];
  tr?: Translate;
  idr?: Services['idr'];
  optionMarkup: OptionMarkup;
  groupMarkup: GroupMarkup;
  canCreateFee?: boolean;
  canCreateCategory?: boolean;
  reloadCategories?: () => Promise<Category[]>;
  onCategoriesChange?: (categories: readonly Category[]) => void;
  onDelete?: (id: number) => Promise<void>;
  onError?: (message: string) => void;
}

/** What the parts of the drawer share. */
export interface Drawer extends Required<Pick<DrawerOptions, 'storeId' | 'api' | 'idr' | 'onError'>> {
  form: HTMLFormElement;
  text: Translate;
  /** The drawer has changed the form: all who watch it hear of it, as of a key press. */
  emit: () => void;
  pickers: PickerPlace;
}

const SPECIAL = {
  is_weighing_item: 'Weighing item',
  is_time_item: 'Time item',
  is_seasonal: 'Seasonal',
  is_non_discounted: 'Non-discounted',
  is_recommended: 'Recommended',
};

/** Lays the item's form out as a drawer. All controls stay the same ones, so that what listens and what saves goes on. */
export function mount(form: HTMLFormElement | null, options: DrawerOptions): void {
  if (!form || form.dataset['referenceItem']) return;
  form.dataset['referenceItem'] = '1';
  const { record = {}, tr = String, idr = String, onError = () => {}, storeId, api } = options;
  const text = drawerWords(tr);
  const emit = () => void form.dispatchEvent(new Event('input', { bubbles: true }));
  const drawer: Drawer = {
    form,
    text,
    emit,
    storeId,
    api,
    idr,
    onError,
    pickers: new PickerPlace(text, emit, onError),
  };
  const dialog = form.closest('.modal')!;
  dialog.classList.add('item-drawer');
  dialog.querySelector('.modal-head h2')!.textContent = text('Item');
  dialog.querySelector('.modal-head p')?.remove();

  const rest = [...form.children];
  const advanced = partOf(
    form,
    html`<details class="form-more item-advanced"><summary>${text('Advanced settings')}</summary><div class="form beside"></div></details>`,
  );
  /** Inputs that nobody sees here, and that a save reads. */
  const backing = partOf(form, html`<div hidden></div>`);
  const take = (selector: string) => form.querySelector<HTMLElement>(selector);
  const stow = (selector: string) => {
    const section = take(selector);
    backing.append(...(section?.querySelectorAll('input') ?? []));
    section?.remove();
  };

  const category = fieldIn(form, 'category_id');
  const head = headOf(drawer);
  stow('.item-sku-editor');
  backing.append(category);
  const special = specialBar(drawer);
  const unit = salesUnitRow(form, text, emit);
  take('.catalog-special-item')?.remove();
  const prices = new PriceSheet(form, text, emit, options.optionMarkup);
  const about = partOf(form, html`<div class="field-pair"></div>`);
  about.append(...[take('.item-barcode'), labelOf(fieldIn(form, 'description'))].filter(part => part !== null));

  const rules = globalThis.NalvoItemPictures?.collectControls(form, record).menu_access ?? {};
  const menus = partOf(form, html`<section role="tabpanel" hidden></section>`);
  const panel = globalThis.NalvoItemMultiMenuPanel?.mount(menus, {
    form,
    record,
    rules,
    storeId,
    api,
    tr: text,
    language: pageLanguage(),
  });
  const info = partOf(form, html`<section role="tabpanel" class="form-rows"></section>`);
  const variants = new VariantChoices(drawer, options).row;
  info.append(
    ...[
      variants,
      take('.item-labels-editor'),
      toppingRow(drawer, options),
      feeRow(drawer, !!options.canCreateFee),
      automaticSale(take('.catalog-automatic-sale')),
      minimumOrder(take('.item-minimum-order')),
      detailsAndPictures(drawer, record),
    ].filter(part => part !== null),
  );
  const more = advanced.querySelector('div')!;
  more.append(...feeNotes(drawer));
  const tabs = tabBar(drawer, info, menus, () => panel?.refresh());
  stow('.item-sale-switches');
  more.append(...rest.filter(child => child.parentElement === form && !child.matches('input[type="hidden"]')));
  form.append(head, special, unit, prices.root, about, tabs, info, menus, advanced, backing);

  // Its move took the focus away.
  if (!record.id && matchMedia('(hover: hover)').matches) fieldIn(form, 'name').focus({ preventScroll: true });

  footer(drawer, dialog, record, options.onDelete);
  const picker = categoryPicker(drawer, head.querySelector('.item-category')!, category, options);
  Object.assign(form, {
    _referenceCollect: () => ({
      menu_access: {
        ...rules,
        cashier_enabled: fieldIn(form, '_cashier_enabled').checked,
        qr_enabled: fieldIn(form, '_qr_enabled').checked,
        ...panel?.collect(),
      },
    }),
  });
  whenGone(form, () => {
    drawer.pickers.close();
    panel?.destroy();
    picker?.destroy();
  });
}

/** The item's picture, names, code and category. */
function headOf({ form, text }: Drawer): HTMLElement {
  const head = partOf(
    form,
    html`<section class="item-head">
    <button type="button" class="picture" aria-label="${text('Item pictures')}">+</button>
  </section>`,
  );
  const [name, other] = ['name', 'bilingual_name'].map(field => labelOf(fieldIn(form, field)));
  nameByLabel(name!, text('Item name'), text('Item name'));
  nameByLabel(other!, text('Bilingual name'), text('Bilingual name'));
  const sku = fieldIn(form, 'sku');
  Object.assign(sku, { type: 'text', placeholder: 'SKU', maxLength: 120 });
  sku.setAttribute('aria-label', 'SKU');
  const code = element(html`<label class="field"><span class="unit">SKU</span></label>`);
  code.append(sku);
  const names = name!.closest('.item-name-pair');
  head.append(name!, other!, code, element(html`<div class="item-category"></div>`));
  names?.remove();
  followFirstPicture(form, head.querySelector('.picture')!);
  return head;
}

function followFirstPicture(form: HTMLFormElement, button: HTMLElement): void {
  const gallery = form.querySelector('[data-item-picture-gallery]');
  if (!gallery) return;
  const show = () => {
    const picture = gallery.querySelector('img');
    draw(button, picture ? html`<img src="${picture.src}" alt="">` : html`+`);
  };
  const observer = new MutationObserver(show);
  observer.observe(gallery, { childList: true, subtree: true });
  whenGone(form, () => observer.disconnect());
  button.addEventListener('click', () => {
    const open = gallery.querySelector<HTMLElement>('[data-picture-open]') ?? fieldIn(form, '_image');
    open.click();
  });
  show();
}

function specialBar({ form, text }: Drawer): HTMLElement {
  const bar = partOf(form, html`<fieldset class="tick-bar"><legend>${text('Special Item')}</legend></fieldset>`);
  for (const [name, title] of Object.entries(SPECIAL)) {
    const box = fieldIn(form, name);
    if (!box) continue;
    const label = element(html`<label class="tick-line"><span>${text(title)}</span></label>`);
    label.prepend(box);
    bar.append(label);
  }
  return bar;
}

function categoryPicker(
  { form, text, storeId, api, emit }: Drawer,
  host: Element,
  input: HTMLInputElement,
  { categories = [], canCreateCategory = false, reloadCategories, onCategoriesChange = () => {} }: DrawerOptions,
) {
  if (!form.contains(host)) return undefined;
  return globalThis.NalvoCategoryPicker?.mount(host, {
    input,
    categories,
    storeId,
    api,
    tr: text,
    onCategoriesChange,
    canCreate: canCreateCategory,
    ...(reloadCategories && { reload: reloadCategories }),
    onChange: emit,
  });
}

/** A section as a row: what it is about at the left. */
function asRow(section: HTMLElement | null): HTMLElement | null {
  section?.classList.add('form-row');
  return section;
}

function automaticSale(section: HTMLElement | null): HTMLElement | null {
  return asRow(section);
}

function minimumOrder(section: HTMLElement | null): HTMLElement | null {
  section?.querySelector('small')?.remove();
  return asRow(section);
}

function detailsAndPictures({ form, text }: Drawer, { details = '' }: Partial<Item>): HTMLElement {
  const row = partOf(
    form,
    html`<section class="form-row"><h3>${text('Item Details')}</h3><div class="details-pictures">
    <label class="field"><textarea name="details" rows="4" maxlength="10000" aria-label="${text('Item Details')}">${details}</textarea></label>
  </div></section>`,
  );
  const gallery = form.querySelector('.item-picture-editor');
  if (!gallery) return row;
  gallery.querySelector('.picture-upload')?.setAttribute('hidden', '');
  const limit = gallery.querySelector('.picture-upload small')?.textContent ?? '';
  const undo = gallery.querySelector('[data-picture-undo]');
  const more = element(
    html`<button type="button" class="picture add-pictures" aria-label="${text('Add pictures')}">+</button>`,
  );
  more.addEventListener('click', () => fieldIn(form, '_image').click());
  gallery.append(more, element(html`<p class="quiet picture-limit">${limit}</p>`), ...(undo ? [undo] : []));
  gallery.querySelector('header')?.remove();
  row.querySelector('.details-pictures')!.append(gallery);
  return row;
}

/** What the chosen fees add, for those who want to know. */
function feeNotes({ form, text }: Drawer): Element[] {
  const additive = globalThis.NalvoFeeEditor?.copy(pageLanguage())['additive'];
  const notes = form.querySelectorAll('.catalog-fee-global, .catalog-fee-preview');
  const heading = html`<section><h3>${text('Extra Fee')}</h3>${raw(additive && html`<p class="quiet" data-no-translate>${additive}</p>`)}</section>`;
  const block = partOf(form, heading);
  block.append(...notes);
  return [block];
}

function tabBar({ form, text }: Drawer, info: HTMLElement, menus: HTMLElement, refresh: () => void): HTMLElement {
  const bar = partOf(
    form,
    html`<div class="tabs" role="tablist">
    <button type="button" role="tab" class="active" aria-selected="true">${text('Info')}</button>
    <button type="button" role="tab" aria-selected="false">${text('Multi-Menus')}</button>
  </div>`,
  );
  const tabs = [...bar.querySelectorAll('button')];
  for (const [index, tab] of tabs.entries())
    tab.addEventListener('click', () => {
      for (const each of tabs) {
        each.classList.toggle('active', each === tab);
        each.setAttribute('aria-selected', String(each === tab));
      }
      info.hidden = index === 1;
      menus.hidden = index === 0;
      if (index === 0) return;
      refresh();
      const body = form.closest('.modal-body')!;
      const below = bar.getBoundingClientRect().top - body.getBoundingClientRect().top - 16;
      if (below > 0) body.scrollTop += below;
    });
  return bar;
}

/** Ways to delete the item, and to take it off sale. */
function footer(
  { form, text }: Drawer,
  dialog: Element,
  { id }: Partial<Item>,
  onDelete: DrawerOptions['onDelete'],
): void {
  const foot = dialog.querySelector('.modal-foot')!;
  foot.querySelector('#save-resource')!.textContent = text('Save');
  foot.querySelector('.modal-cancel')?.remove();
  const start = element(html`<div class="foot-start"></div>`);
  if (id && onDelete) {
    const bin = element(
      html`<button type="button" class="button icon-only danger" aria-label="${text('Delete item')}">${raw(icon(Trash2))}</button>`,
    ) as HTMLButtonElement;
    bin.addEventListener('click', async () => {
      if (!confirm(text('Delete item?'))) return;
      bin.disabled = true;
      await onDelete(id);
      bin.disabled = false;
    });
    start.append(bin);
  }
  start.append(onOffButton(fieldIn(form, '_cashier_enabled'), text('Cashier'), text));
  start.append(onOffButton(fieldIn(form, '_qr_enabled'), text('Online'), text));
  foot.prepend(start);
}

function onOffButton(toggle: HTMLInputElement, title: string, text: Drawer['text']): HTMLElement {
  const button = element(html`<button type="button" class="button on-off"></button>`);
  const show = () => {
    button.textContent = `${title} · ${text(toggle.checked ? 'On' : 'Off')}`;
    button.setAttribute('aria-pressed', String(toggle.checked));
  };
  button.addEventListener('click', () => {
    toggle.checked = !toggle.checked;
    toggle.dispatchEvent(new Event('change', { bubbles: true }));
  });
  toggle.addEventListener('change', show);
  show();
  return button;
}
