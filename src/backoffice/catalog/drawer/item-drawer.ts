/*
 * Binds the parts of an item's form to one another, so that chips, prices, units, tabs and footer
 * buttons all act on the same form fields. mount builds a shared Drawer object and hands it, or
 * pieces of it, to each part. Parts report a change through emit, which fires an input event on
 * the form, so whoever watches the form needs to know nothing of them. The menu panel, the
 * category picker and the picture controls are taken from globalThis and skipped when absent. What
 * lives longer than a single event is released when the form goes.
 */
import { drawerWords } from '../../../shared/catalog/item-drawer-texts';
import { draw, html } from '../../../shared/page/html';
import { fieldIn } from '../../../shared/screen/fields';
import { whenGone } from '../../../shared/screen/leaving';
import type { Services, Translate } from '../../../shared/screen/services';
import { pageLanguage } from '../../../shared/texts/own-words';
import type { Category, Item, Topping, ToppingCategory, VariantDefinition } from '../catalog-records';
import { bindFees } from './fee-row';
import { PickerPlace } from './picker-place';
import { type OptionMarkup, PriceSheet } from './price-sheet';
import { bindSalesUnit } from './sales-unit-row';
import { bindToppings } from './topping-row';
import { type GroupMarkup, VariantChoices } from './variant-choices';

export interface DrawerOptions {
  record?: Partial<Item>;
  categories?: Category[];
  toppings?: readonly Topping[];
  toppingCategories?: readonly ToppingCategory[];
  /** They, or what reads them when somebody chooses. */
  variantDefinitions?: readonly VariantDefinition[] | (() => Promise<readonly VariantDefinition[]>);
  storeId: number;
  api: Services['api'];
  tr?: Translate;
  idr?: Services['idr'];
  /** Without these no rows can be added. */
  optionMarkup?: OptionMarkup;
  groupMarkup?: GroupMarkup;
  canCreateFee?: boolean;
  canCreateCategory?: boolean;
  reloadCategories?: () => Promise<Category[]>;
  onCategoriesChange?: (categories: readonly Category[]) => void;
  onDelete?: (id: number) => Promise<void>;
  /** What whoever deletes the item should know. */
  deletionNote?: (id: number) => Promise<string>;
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

/** Makes the item's form work as a drawer: what is chosen in dialogs above it, its tabs, its prices and its footer. */
export function mount(form: HTMLFormElement | null, options: DrawerOptions): void {
  // The mark on the form makes a second call harmless. Binding twice would give each button two
  // listeners, and an on/off button would switch back at once.
  if (!form || form.dataset['referenceItem']) return;
  form.dataset['referenceItem'] = '1';
  const { record = {}, tr = String, idr = String, onError = () => {}, storeId, api } = options;
  const text = drawerWords(tr);
  const emit = () => void form.dispatchEvent(new Event('input', { bubbles: true }));
  const pickers = new PickerPlace(text, emit, onError);
  const drawer: Drawer = { form, text, emit, storeId, api, idr, onError, pickers };
  const dialog = form.closest('.modal')!;
  dialog.classList.add('item-drawer');

  followFirstPicture(form);
  bindSalesUnit(form, text, emit);
  new PriceSheet(form, text, emit, options.optionMarkup);
  new VariantChoices(drawer, options);
  bindToppings(drawer, options);
  bindFees(drawer, !!options.canCreateFee);
  bindFooter(dialog, form, text, options);

  // Read at each call, so that collecting the form later sees the present controls and not those
  // from when the drawer was opened.
  const rulesNow = () => globalThis.NalvoItemPictures?.collectControls(form, record).menu_access ?? {};
  const menus = globalThis.NalvoItemMultiMenuPanel?.mount(form.querySelector<HTMLElement>('.item-menus')!, {
    form,
    record,
    rules: rulesNow(),
    storeId,
    api,
    tr: text,
    language: pageLanguage(),
  });
  // menus is looked up at the press of a tab, and without a menu panel the tabs still work.
  bindTabs(form, () => menus?.refresh());
  const picker = categoryPicker(drawer, options);
  Object.assign(form, {
    // The panel's rules are spread last, so they replace those of the form's controls under the
    // same keys; keys that the panel does not return are kept.
    _referenceCollect: () => ({ menu_access: { ...rulesNow(), ...menus?.collect() } }),
  });
  whenGone(form, () => {
    pickers.close();
    menus?.destroy();
    picker?.destroy();
  });
}

/** The large picture is the first one of the gallery. A press shows it, or adds one. */
function followFirstPicture(form: HTMLFormElement): void {
  const button = form.querySelector<HTMLElement>('.item-head .picture')!;
  const gallery = form.querySelector('[data-item-picture-gallery]')!;
  // Without an image in the gallery the button shows a plus sign instead.
  const show = () => {
    const picture = gallery.querySelector('img');
    draw(button, picture ? html`<img src="${picture.src}" alt="">` : html`+`);
  };
  // The gallery is changed by other code, so its content is watched rather than each action that
  // could change it. The observer is disconnected when the form goes.
  const observer = new MutationObserver(show);
  observer.observe(gallery, { childList: true, subtree: true });
  whenGone(form, () => observer.disconnect());
  button.addEventListener('click', () => {
    // With a picture in the gallery the press opens the first one; otherwise it goes to the file
    // field, as a way to add one.
    const open = gallery.querySelector<HTMLElement>('[data-picture-open]') ?? fieldIn(form, '_image');
    open.click();
  });
  show();
}

function categoryPicker(
  { form, text, storeId, api, emit }: Drawer,
  { categories = [], canCreateCategory = false, reloadCategories, onCategoriesChange = () => {} }: DrawerOptions,
) {
  return globalThis.NalvoCategoryPicker?.mount(form.querySelector('.item-category')!, {
    input: fieldIn(form, 'category_id'),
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

function bindTabs(form: HTMLFormElement, refreshMenus: () => void): void {
  // Tabs and panels are paired by their position, so both must stand in the same order in the
  // form. The child selectors leave out tabs that are nested inside a panel.
  const tabs = [...form.querySelectorAll<HTMLElement>(':scope > .tabs [role="tab"]')];
  const panels = [...form.querySelectorAll<HTMLElement>(':scope > [role="tabpanel"]')];
  for (const [index, tab] of tabs.entries())
    tab.addEventListener('click', () => {
      for (const each of tabs) {
        each.classList.toggle('active', each === tab);
        each.setAttribute('aria-selected', String(each === tab));
      }
      for (const [place, panel] of panels.entries()) panel.hidden = place !== index;
      // The first tab is done once its panel shows: the menus are not refreshed and nothing
      // scrolls.
      if (index === 0) return;
      refreshMenus();
      const body = form.closest('.modal-body')!;
      // The distance from 16 pixels below the top of the dialog's body down to the tab bar. With
      // the bar at 300 and the body at 100 it is 184, and the body scrolls by that much. A bar
      // that is already higher gives a negative number and nothing moves.
      const below = tab.parentElement!.getBoundingClientRect().top - body.getBoundingClientRect().top - 16;
      if (below > 0) body.scrollTop += below;
    });
}

function bindFooter(
  dialog: Element,
  form: HTMLFormElement,
  text: Translate,
  { record: { id, name } = {}, onDelete, deletionNote }: DrawerOptions,
): void {
  const bin = dialog.querySelector<HTMLButtonElement>('[data-delete-item]');
  bin?.addEventListener('click', async () => {
    if (!id || !onDelete) return;
    // The button is off while the note is fetched, so a second press cannot ask the question
    // twice.
    bin.disabled = true;
    const note = await deletionNote?.(id);
    // A missing name or an empty note is dropped together with its blank line: "Teh" without a
    // note gives the name, an empty line and the question.
    const question = [name, note, text('Delete item?')].filter(Boolean).join('\n\n');
    // The dialog may have been closed during the wait for the note; then nobody is asked and
    // nothing is deleted.
    if (form.isConnected && confirm(question)) await onDelete(id);
    bin.disabled = false;
  });
  // Each button names the field it stands for in data-switches, so that field has to exist in the
  // form.
  for (const button of dialog.querySelectorAll<HTMLElement>('[data-switches]'))
    bindOnOff(button, fieldIn(form, button.dataset['switches']!));
}

function bindOnOff(button: HTMLElement, toggle: HTMLInputElement): void {
  const show = () => {
    button.textContent = button.dataset[toggle.checked ? 'on' : 'off']!;
    button.setAttribute('aria-pressed', String(toggle.checked));
  };
  button.addEventListener('click', () => {
    toggle.checked = !toggle.checked;
    // Setting checked by script fires no event. This one updates the button through show and tells
    // the rest of the form; it bubbles, so listeners further up hear it too.
    toggle.dispatchEvent(new Event('change', { bubbles: true }));
  });
  // Covers changes that come from elsewhere as well, provided that they fire a change event on the
  // field.
  toggle.addEventListener('change', show);
  show();
}
