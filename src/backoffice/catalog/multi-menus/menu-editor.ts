import { Trash2 } from 'lucide';
import { html, raw } from '../../../shared/html';
import { icon } from '../../../shared/icon';
import { isMenu, menuConfig } from '../../../shared/prices/multi-menu';
import type { Category, MultiMenu, SalesType } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { fieldIn, showFieldError } from '../../../shared/screen/fields';
import { formDialog } from '../../../shared/screen/form-dialog';
import { ask } from '../../../shared/screen/layer';
import type { Services } from '../../../shared/screen/services';
import { Assignments } from './assignments';
import { openItemLibrary } from './library';
import { checkedDays, editorBody, followDays, percentFault, percentIn, TIERS } from './menu-fields';
import type { MenuProduct } from './menu-products';
import { menuTexts } from './menu-texts';

/** What the service is sent for a menu. */
export interface MenuBody {
  name: string;
  platform: string;
  category: string;
  active: boolean;
  multi_menu: Required<MultiMenu>;
}

export interface MenuEditor extends Pick<Services, 'modal' | 'closeModal' | 'tr'> {
  /** Nothing but its fields for a new menu. */
  row: Partial<SalesType>;
  /** All sales types of the outlet. */
  types: SalesType[];
  products: readonly MenuProduct[];
  categories: readonly Category[];
  save: (body: MenuBody) => Promise<unknown>;
  remove?: (id: number) => unknown;
  openFees?: (id: number) => unknown;
  timezone: string;
  language?: string;
  can?: Services['can'];
}

/** Opens a menu in a drawer. Nothing is sent before it is saved. */
export function openMenuEditor(editor: MenuEditor): void {
  const { row, types, products, categories, tr, save, remove, openFees, language = 'en', can = () => true } = editor;
  const text = menuTexts(tr, language);
  const menu = menuConfig(row as SalesType);
  const isNew = !row.id;
  let model = new Assignments(products, menu ?? { all_items: !isNew });
  // A menu for everything is shown, and from then on kept, as a list of today's products.
  if (model.all()) model.setAll(false);
  const baseIn = (form: HTMLFormElement) =>
    rowById(
      types.filter(type => !isMenu(type)),
      fieldIn(form, 'parent_sales_type_id').value,
    );

  const form = formDialog(editor, {
    id: 'multi-menu-form',
    title: text('Menu'),
    drawer: true,
    cancel: false,
    body: editorBody(editor, text),
    aside: html`${raw(!isNew && !!remove && can('features', 'delete') && html`<button type="button" class="button icon-only danger" data-menu-delete aria-label="${text('Delete')}">${raw(icon(Trash2))}</button>`)}
      <button type="button" class="button menu-state" data-menu-state></button>`,
    submit: text('Save'),
    check(current) {
      const wrong = percentFault(current, tr);
      if (wrong) return wrong;
      if (!checkedDays(current).length) return text('Choose at least one day.');
      return baseIn(current) ? null : text('Choose a base sales type.');
    },
    save(current) {
      applyAdjustments();
      const base = baseIn(current)!;
      return save({
        name: fieldIn(current, 'name').value.trim(),
        platform: row.platform || row.data?.platform || '',
        category: base.category || base.channel,
        active: fieldIn(current, 'active_state').value === 'true',
        multi_menu: {
          parent_sales_type_id: Number(base.id),
          general_adjustment_percent: percentIn(current, 'general')!,
          member_adjustment_percent: percentIn(current, 'member')!,
          weekdays: checkedDays(current),
          start_time: fieldIn(current, 'start_time').value,
          end_time: fieldIn(current, 'end_time').value,
          ...model.collect(),
        },
      });
    },
  });
  const dialog = form.closest('.modal')!;
  const applied = { general: percentIn(form, 'general'), member: percentIn(form, 'member') };

  const showAssigned = () => {
    form.querySelector('[data-assigned]')!.textContent = `${model.count(products)} / ${products.length}`;
    fieldIn(form, 'assignment_snapshot').value = JSON.stringify(model.collect());
  };
  const applyAdjustments = () => {
    const changed = TIERS.filter(tier => ![null, applied[tier]].includes(percentIn(form, tier)));
    for (const tier of changed) {
      model.resetPrices(tier);
      applied[tier] = percentIn(form, tier);
    }
    if (changed.length) showAssigned();
  };
  const showState = () => {
    const button = dialog.querySelector('[data-menu-state]')!;
    const { value } = fieldIn(form, 'active_state');
    button.textContent = text(value === 'true' ? 'Active' : 'Inactive');
    button.setAttribute('aria-pressed', value);
  };
  const openLibrary = () => {
    const wrong = percentFault(form, tr);
    if (wrong) {
      showFieldError(fieldIn(form, wrong.field), wrong.message);
      return;
    }
    applyAdjustments();
    openItemLibrary({
      host: form.closest('.modal-backdrop')!.parentElement!,
      tr,
      text,
      products,
      categories,
      model,
      menu: { general_adjustment_percent: applied.general!, member_adjustment_percent: applied.member! },
      done(chosen) {
        model = chosen;
        showAssigned();
        fieldIn(form, 'assignment_snapshot').dispatchEvent(new Event('change', { bubbles: true }));
      },
    });
  };
  const leaveForFees = async () => {
    const question = { title: tr('Leave this editor without saving changes?'), yes: tr('Yes'), no: tr('No') };
    const host = form.closest('.modal-backdrop')!.parentElement!;
    if (await ask({ host, tr, overForm: true, ...question })) openFees!(Number(row.id));
  };

  const presses: Record<string, () => unknown> = {
    '[data-menu-items]': openLibrary,
    '[data-menu-fees]': leaveForFees,
    '[data-menu-delete]': () => remove!(Number(row.id)),
    '[data-menu-state]': () => {
      const state = fieldIn(form, 'active_state');
      state.value = String(state.value !== 'true');
      showState();
      state.dispatchEvent(new Event('change', { bubbles: true }));
    },
  };
  for (const [button, press] of Object.entries(presses))
    dialog.querySelector(button)?.addEventListener('click', () => void press());
  for (const change of ['input', 'change']) {
    form.addEventListener(change, ({ target }) => {
      if ((target as Element).matches('[data-number="percent"]')) applyAdjustments();
    });
  }
  form.addEventListener('change', ({ target }) => followDays(form, target as Element));
  followDays(form);
  showAssigned();
  showState();
}
