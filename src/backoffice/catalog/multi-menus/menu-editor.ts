/*
 * Opens the drawer in which a menu is made or changed, and puts together the body that is sent for
 * it. Name, times, days and percentages live in the form's fields, while products and their prices
 * live in an Assignments model beside it, mirrored as JSON in the assignment_snapshot field. The
 * item library starts from this model and gives back another one when confirmed. On saving,
 * complaint() has to pass before collect() joins fields and model. Changed percentages wipe prices
 * in the model only when the library opens or the menu is collected.
 */
import { Trash2 } from 'lucide';
import { html, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { isMenu, menuConfig } from '../../../shared/prices/multi-menu';
import type { Category, MultiMenu, SalesType } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { fieldIn, showFieldError } from '../../../shared/screen/fields';
import { type Complaint, formDialog } from '../../../shared/screen/form-dialog';
import { ask } from '../../../shared/screen/layer';
import { dialogRoot } from '../../../shared/screen/leaving';
import type { Services } from '../../../shared/screen/services';
import { lastMinute } from '../../../shared/time/daily-hours';
import { Assignments, type Tier } from './assignments';
import { openItemLibrary } from './library';
import { checkedDays, editorBody, followDays, percentFault, percentIn, TIERS } from './menu-fields';
import type { MenuProduct } from './menu-products';
import { menuTexts } from './menu-texts';

/** What the service is sent for a menu. */
export interface MenuBody {
  name: string;
  platform: string;
  category: SalesType['category'];
  active: boolean;
  multi_menu: Required<MultiMenu>;
}

export interface MenuEditor extends Pick<Services, 'modal' | 'tr'>, Partial<Pick<Services, 'closeModal'>> {
  /** Nothing but its fields for a new menu. */
  row: Partial<SalesType>;
  /** All sales types of the outlet. */
  types: SalesType[];
  products: readonly MenuProduct[];
  categories: readonly Category[];
  /**
   * Goes before save where both are given. Each call of read() collects the form as it is at that
   * moment, so it belongs where the menu is sent, not where the saver is made.
   */
  saver?: (form: HTMLFormElement, read: () => MenuBody) => () => Promise<unknown>;
  /** For a page without a saver: takes the menu, and closes the dialog. */
  save?: (menu: MenuBody) => unknown;
  remove?: (id: number) => unknown;
  openFees?: (id: number) => unknown;
  timezone: string;
  language?: string;
  can?: Services['can'];
}

/** Opens a menu in a drawer. Nothing is sent before it is saved. */
export function openMenuEditor(editor: MenuEditor): void {
  const { row, remove, tr, language = 'en', can = () => true } = editor;
  const text = menuTexts(tr, language);
  // Takes a stored menu, a page that offers deleting and a user who may do it. A page that gives
  // no can allows everything.
  const mayDelete = !!row.id && !!remove && can('features', 'delete');
  // Set in bind(), so check and saver reach for it only inside functions that run after that.
  let open: OpenMenu;
  formDialog(
    { closeModal: () => undefined, ...editor },
    {
      id: 'multi-menu-form',
      title: text('Menu'),
      drawer: true,
      cancel: false,
      body: editorBody(editor, text),
      aside: html`${raw(mayDelete && html`<button type="button" class="button icon-only danger" data-menu-delete aria-label="${text('Delete')}">${raw(icon(Trash2))}</button>`)}
      <button type="button" class="button menu-state" data-menu-state></button>`,
      submit: text('Save'),
      check: () => open.complaint(),
      bind(form) {
        open = new OpenMenu(editor, text, form);
      },
      saver: form => editor.saver?.(form, () => open.collect()) ?? (async () => editor.save?.(open.collect())),
    },
  );
}

class OpenMenu {
  private readonly editor: MenuEditor;
  private readonly text: (english: string) => string;
  private readonly form: HTMLFormElement;
  private readonly dialog: Element;
  private model: Assignments;
  /** The percentages that the model's own prices go with. */
  private readonly applied: Record<Tier, number | null>;

  constructor(editor: MenuEditor, text: OpenMenu['text'], form: HTMLFormElement) {
    const { row, products } = editor;
    this.editor = editor;
    this.text = text;
    this.form = form;
    this.dialog = form.closest('.modal')!;
    // Where the row has no menu settings, a stored one counts as selling everything and a new one
    // starts empty: of 40 products they show 40 / 40 and 0 / 40.
    this.model = new Assignments(products, menuConfig(row as SalesType) ?? { all_items: !!row.id });
    // A menu for everything is shown, and from then on kept, as a list of today's products.
    if (this.model.all()) this.model.setAll(false);
    // Taken from the fields as they open, so that applyAdjustments() finds a change only after an
    // edit.
    this.applied = { general: percentIn(form, 'general'), member: percentIn(form, 'member') };
    this.bind();
    this.showAssigned();
    this.showState();
  }

  complaint(): Complaint | null {
    // Gives one complaint at a time, percentages first. Null means that collect() can count on
    // readable percentages, a chosen day and a base type.
    const wrong = percentFault(this.form, this.editor.tr);
    if (wrong) return wrong;
    if (!checkedDays(this.form).length) return this.text('Choose at least one day.');
    return this.base() ? null : this.text('Choose a base sales type.');
  }

  /** The menu as it is sent. */
  collect(): MenuBody {
    // Comes first, since it may still clear prices that would otherwise be sent along with a new
    // percentage.
    this.applyAdjustments();
    const { row } = this.editor;
    const base = this.base()!;
    const value = (name: string) => fieldIn(this.form, name).value;
    // The category comes from the base sales type, or from its channel where it has none, while
    // the platform stays the row's own.
    return {
      name: value('name').trim(),
      platform: row.platform || row.data?.platform || '',
      category: base.category || base.channel,
      active: value('active_state') === 'true',
      multi_menu: {
        parent_sales_type_id: Number(base.id),
        general_adjustment_percent: percentIn(this.form, 'general')!,
        member_adjustment_percent: percentIn(this.form, 'member')!,
        weekdays: checkedDays(this.form),
        start_time: value('start_time'),
        end_time: lastMinute(value('start_time'), value('end_time')),
        ...this.model.collect(),
      },
    };
  }

  private base(): SalesType | undefined {
    // Menus are left out, so a menu can't be based on another menu.
    const bases = this.editor.types.filter(type => !isMenu(type));
    return rowById(bases, fieldIn(this.form, 'parent_sales_type_id').value);
  }

  private bind(): void {
    const { row, remove } = this.editor;
    // The buttons are looked up in the whole dialog, not just in the form. One that isn't there is
    // passed over, so remove! is reached only where the delete button was drawn, which takes a
    // remove.
    const presses: Record<string, () => unknown> = {
      '[data-menu-items]': () => this.openLibrary(),
      '[data-menu-fees]': () => this.leaveForFees(),
      '[data-menu-delete]': () => remove!(Number(row.id)),
      '[data-menu-state]': () => this.toggleState(),
    };
    for (const [button, press] of Object.entries(presses))
      this.dialog.querySelector(button)?.addEventListener('click', () => void press());
    this.form.addEventListener('change', ({ target }) => followDays(this.form, target as Element));
    followDays(this.form);
  }

  /**
   * Another percentage takes the place of the prices that were set in its column, once they are shown or saved: a slip
   * of a key that is taken back costs none of them.
   */
  private applyAdjustments(): void {
    // Null counts as no change. Going from 10 to 15 in the general field clears the general prices
    // and leaves the member ones; going to 15 and back to 10 before this runs clears nothing.
    const changed = TIERS.filter(tier => ![null, this.applied[tier]].includes(percentIn(this.form, tier)));
    for (const tier of changed) {
      this.model.resetPrices(tier);
      // Without this the next call would see the same change again and wipe prices that were typed
      // in the library since.
      this.applied[tier] = percentIn(this.form, tier);
    }
    if (changed.length) this.showAssigned();
  }

  private showAssigned(): void {
    const { products } = this.editor;
    this.form.querySelector('[data-assigned]')!.textContent = `${this.model.count(products)} / ${products.length}`;
    // The model isn't part of the form, so its contents are copied into a field here, and callers
    // run this after they change the model.
    fieldIn(this.form, 'assignment_snapshot').value = JSON.stringify(this.model.collect());
  }

  private toggleState(): void {
    const state = fieldIn(this.form, 'active_state');
    // Anything but "true" counts as inactive, so pressing then gives "true".
    state.value = String(state.value !== 'true');
    this.showState();
    // A value set by script fires no change event, so listeners on the form are given one by hand.
    state.dispatchEvent(new Event('change', { bubbles: true }));
  }

  private showState(): void {
    const button = this.dialog.querySelector('[data-menu-state]')!;
    const { value } = fieldIn(this.form, 'active_state');
    button.textContent = this.text(value === 'true' ? 'Active' : 'Inactive');
    button.setAttribute('aria-pressed', value);
  }

  private openLibrary(): void {
    const { tr, products, categories } = this.editor;
    // The library works out its placeholders from the percentages, so they have to be right before
    // it opens. The non-null marks on general and member below count on this check.
    const wrong = percentFault(this.form, tr);
    if (wrong) {
      showFieldError(fieldIn(this.form, wrong.field), wrong.message);
      return;
    }
    // Clears the prices of a replaced percentage before the library can show them, and brings
    // applied in line with the fields that are passed on.
    this.applyAdjustments();
    const { general, member } = this.applied;
    openItemLibrary({
      host: dialogRoot(),
      tr,
      text: this.text,
      products,
      categories,
      model: this.model,
      menu: { general_adjustment_percent: general!, member_adjustment_percent: member! },
      done: model => {
        // The library began with a copy of the old model, so its own takes the place of that one
        // as a whole and nothing has to be merged.
        this.model = model;
        this.showAssigned();
        // Sent after showAssigned(), so that listeners find the new snapshot in the field.
        fieldIn(this.form, 'assignment_snapshot').dispatchEvent(new Event('change', { bubbles: true }));
      },
    });
  }

  private async leaveForFees(): Promise<void> {
    const { tr, openFees, row } = this.editor;
    const question = { title: tr('Leave this editor without saving changes?'), yes: tr('Yes'), no: tr('No') };
    // Only a yes goes on to the fees. With another answer the editor stays open as it is, and
    // neither way saves anything.
    if (await ask({ host: dialogRoot(), tr, overForm: true, ...question })) openFees!(Number(row.id));
  }
}
