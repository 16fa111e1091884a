/*
 * Shows an item's category on a button, and lets the user choose, browse or add one in a popover.
 * The form's field holds the choice; the picker itself keeps the category list, the open branch
 * and the state of the form for a new name. A click goes through press to a method that changes
 * this state; draw then rebuilds the popover's content from it, after which the focus has to be
 * set again. Whoever mounts a picker must call destroy in the end, as it listens on the document
 * and the window.
 */
import { ChevronDown } from 'lucide';
import { categoryPath, categoryPathLabel } from '../../../shared/catalog/category-tree';
import { keepFocusInside } from '../../../shared/page/focus';
import { draw, html, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { Category } from '../../../shared/records';
import { lockControls } from '../../../shared/screen/layer';
import type { Services } from '../../../shared/screen/services';
import { columnsMarkup, createFormMarkup } from './category-columns';
import { categoryMaker } from './category-create';
import { childrenOf, find, isEnabled } from './category-levels';
import { placeAt } from './popover-place';

interface CategoryPickerOptions extends Pick<Services, 'api' | 'tr'> {
  /** The form's field, which gets the id; empty for none. */
  input: HTMLInputElement;
  categories: readonly Category[];
  storeId: number;
  canCreate?: boolean;
  /** Reads the categories anew. */
  reload?: () => Promise<readonly Category[]>;
  onCategoriesChange?: (categories: readonly Category[]) => void;
  onChange?: (value: string, category: Category | undefined) => void;
}

const LONGEST_NAME = 120;

const IN_BRANCH = '[data-column="branch"]';

/**
 * Counted up for each picker, so that aria-controls points to a popover id of its own.
 */
let pickers = 0;

/** A button that shows an item's category, and opens all of them in two columns. */
export function mount(
  host: Element,
  options: CategoryPickerOptions,
): Pick<Picker, 'close' | 'destroy' | 'setCategories'> {
  if (!host || !options?.input) throw new Error('Category picker requires a host and category field.');
  return new Picker(host, options);
}

/**
 * Three fields decide what is seen: popover is null while closed, creating is set while the form
 * replaces the columns, and branch fills the right column.
 */
class Picker {
  private readonly id: string;
  private readonly trigger = document.createElement('button');
  private categories: readonly Category[];
  private popover: HTMLElement | null = null;
  /** Whose sub-categories fill the right column. */
  private branch: number | null = null;
  /** What a new category will lie below, while its name is asked for. */
  private creating: { parent: number | null; make: ReturnType<typeof categoryMaker> } | null = null;
  /**
   * Set while a save runs: close, press and Escape then do nothing, and a second save is turned
   * away.
   */
  private isPending = false;
  private isDestroyed = false;

  constructor(
    private readonly host: Element,
    private readonly options: CategoryPickerOptions,
  ) {
    const { trigger } = this;
    pickers += 1;
    this.id = `category-picker-${pickers}`;
    this.categories = options.categories;
    Object.assign(trigger, { type: 'button', className: 'category-trigger' });
    const label = options.tr('Category / sub-category');
    for (const [name, value] of Object.entries({ haspopup: 'dialog', expanded: 'false', controls: this.id, label }))
      trigger.setAttribute(`aria-${name}`, value);
    trigger.addEventListener('click', () => (this.popover ? this.close({ focus: true }) : this.open()));
    // The capture phase hears a pointerdown even if something below stops it, and also the
    // scrolling of inner elements, which does not bubble.
    document.addEventListener('pointerdown', this.closeOutside, true);
    addEventListener('scroll', this.closeOutside, true);
    addEventListener('resize', this.position);
    this.paintTrigger();
    host.append(trigger);
  }

  close({ focus = false } = {}): void {
    if (!this.popover || this.isPending) return;
    this.popover.remove();
    this.popover = null;
    this.creating = null;
    this.trigger.setAttribute('aria-expanded', 'false');
    if (focus) this.trigger.focus({ preventScroll: true });
  }

  destroy(): void {
    if (this.isDestroyed) return;
    this.isDestroyed = true;
    // Has to be reset before close, which otherwise returns early and leaves the popover in the
    // page.
    this.isPending = false;
    this.close();
    document.removeEventListener('pointerdown', this.closeOutside, true);
    removeEventListener('scroll', this.closeOutside, true);
    removeEventListener('resize', this.position);
    this.trigger.remove();
  }

  setCategories(categories: readonly Category[]): void {
    this.categories = categories;
    this.paintTrigger();
    // What is being typed stays.
    if (!this.creating) this.draw();
  }

  private get chosen(): number | null {
    return Number(this.options.input.value) || null;
  }

  private paintTrigger(): void {
    const path = categoryPathLabel(this.categories, this.chosen ?? 0);
    const label = this.options.tr('Category / sub-category');
    this.trigger.title = path || label;
    const text = path ? html`<span data-no-translate>${path}</span>` : html`<span class="quiet">${label}</span>`;
    draw(this.trigger, html`${raw(text)}${raw(icon(ChevronDown))}`);
  }

  private open(): void {
    const path = categoryPath(this.categories, this.chosen ?? 0);
    const isTopmost = path.length === 1 && !Number(path[0]!.parent_category_id);
    // Opens the parent of the chosen one: for Drinks / Coffee / Iced that is Coffee. A chosen
    // topmost category opens itself; with nothing chosen, or one whose parent is missing, the
    // first topmost category opens.
    const start = path[path.length - 2] ?? (isTopmost ? path[0] : childrenOf(this.categories, null)[0]);
    this.branch = start ? Number(start.id) : null;

    const popover = document.createElement('div');
    Object.assign(popover, { id: this.id, className: 'category-popover' });
    popover.setAttribute('role', 'dialog');
    popover.setAttribute('aria-label', this.options.tr('Choose category and sub-category'));
    popover.addEventListener('click', event => this.press(event));
    popover.addEventListener('keydown', event => this.handleKey(event));
    popover.addEventListener('submit', event => {
      event.preventDefault();
      void this.saveCategory();
    });
    // Lies in the body, so its own form is not nested in the one around the field.
    document.body.append(popover);
    // Set before drawing, as draw and position do nothing without a popover.
    this.popover = popover;
    this.trigger.setAttribute('aria-expanded', 'true');
    this.draw();
    // With nothing chosen the first selector finds no button, and the first category that can be
    // chosen gets the focus.
    this.focusOn(`[data-choose="${this.chosen ?? 'none'}"]`, '[data-choose]:not(:disabled)', 'button:not(:disabled)');
    document.activeElement?.scrollIntoView?.({ block: 'nearest' });
  }

  private draw(): void {
    const { popover, categories, chosen, branch, creating } = this;
    if (!popover) return;
    const { canCreate = false, tr } = this.options;
    // Drawing replaces the lists, so the scroll position of the left one is carried over by hand.
    const scrolled = popover.querySelector('.category-list')?.scrollTop ?? 0;
    popover.classList.toggle('creating', !!creating);
    draw(
      popover,
      creating
        ? createFormMarkup(categories, creating.parent, tr)
        : columnsMarkup({ categories, chosen, branch, canCreate, tr }),
    );
    this.position();
    const list = popover.querySelector('.category-list');
    if (list) list.scrollTop = scrolled;
  }

  private readonly position = (): void => {
    if (!this.popover) return;
    const { clientWidth: width, clientHeight: height } = document.documentElement;
    const place = placeAt(this.trigger.getBoundingClientRect(), { width, height });
    // The side not in use is set to auto, or a popover that moves from below to above would keep
    // its old top.
    for (const side of ['width', 'maxHeight', 'left', 'top', 'bottom'] as const)
      this.popover.style[side] = place[side] === undefined ? 'auto' : `${place[side]}px`;
  };

  private readonly closeOutside = ({ type, target }: Event): void => {
    const isInside = this.popover?.contains(target as Node);
    // A pointerdown on the host is left to the trigger's click: closing here would make that click
    // open the popover again.
    if (!isInside && !(type === 'pointerdown' && this.host.contains(target as Node))) this.close();
  };

  private focusOn(...selectors: string[]): void {
    const controls = selectors.map(selector => this.popover?.querySelector<HTMLElement>(selector));
    controls.find(Boolean)?.focus({ preventScroll: true });
  }

  private press(event: Event): void {
    const button = (event.target as Element).closest<HTMLElement>('button');
    if (!button || this.isPending) return;
    const { choose, browse, add, back, cancel } = button.dataset;
    // Compared with undefined, as the empty value of Uncategorised is a choice as well.
    if (choose !== undefined) this.pressChoice(Number(choose) || null, !!button.closest(IN_BRANCH));
    else if (browse) {
      this.showBranch(Number(browse));
      this.focusOn(`${IN_BRANCH} [data-choose]:not(:disabled)`, `${IN_BRANCH} button:not(:disabled)`);
    } else if (add) this.askForName(add === 'topmost' ? null : this.branch);
    else if (back !== undefined) this.goBack();
    else if (cancel !== undefined) this.leaveForm();
  }

  /** Whatever has sub-categories stays open to show them, and so does the left column. */
  private pressChoice(id: number | null, isInBranch: boolean): void {
    this.choose(id);
    // In the right column, a category without children ends the choice. A topmost one stays open
    // even then, so that a first sub-category can be added.
    if (id === null || (isInBranch && !childrenOf(this.categories, id).length)) {
      this.close({ focus: true });
      return;
    }
    this.showBranch(id);
    this.focusOn(`[data-choose="${id}"]`, `${IN_BRANCH} button:not(:disabled)`);
  }

  private choose(id: number | null): void {
    const category = find(this.categories, id);
    if (id !== null && !(category && isEnabled(category))) return;
    const isNew = this.chosen !== id;
    const value = String(id ?? '');
    // Written before painting, since the trigger's label is read from the field. A value set by
    // script fires no change event, so onChange has to tell of it; choosing the same category
    // again stays silent.
    if (isNew) this.options.input.value = value;
    this.paintTrigger();
    if (isNew) this.options.onChange?.(value, category);
  }

  private showBranch(id: number | null): void {
    this.branch = id;
    this.draw();
  }

  private goBack(): void {
    const left = this.branch;
    // From Coffee this goes up to Drinks, and the focus lands on Coffee in the right column.
    this.showBranch(Number(find(this.categories, left)?.parent_category_id) || null);
    this.focusOn(`${IN_BRANCH} [data-choose="${left}"]`);
  }

  private askForName(parent: number | null): void {
    const { categories } = this;
    // One maker serves the form for as long as it is open, so a second try after a failure goes to
    // the same one.
    this.creating = { parent, make: categoryMaker({ ...this.options, categories, parent }) };
    this.draw();
    this.focusOn('input');
  }

  private leaveForm(): void {
    // Read before creating is cleared, to return the focus to the Add button of the same column.
    const column = this.creating?.parent === null ? 'topmost' : 'branch';
    this.creating = null;
    this.draw();
    this.focusOn(`[data-add="${column}"]`);
  }

  private handleKey(event: KeyboardEvent): void {
    // The dialog below would close as well.
    event.stopPropagation();
    if (event.key === 'Tab') keepFocusInside(this.popover!, event);
    else if (event.key === 'Escape') {
      event.preventDefault();
      if (this.isPending) return;
      if (this.creating) this.leaveForm();
      else this.close({ focus: true });
    } else if (!this.creating) moveFocus(event);
  }

  private async saveCategory(): Promise<void> {
    const { popover, creating } = this;
    if (this.isPending || !creating || !popover) return;
    const { tr, onCategoriesChange } = this.options;
    const field = popover.querySelector('input')!;
    const name = field.value.trim();
    // The length counts after trimming: 120 characters pass, 121 do not.
    if (!name || name.length > LONGEST_NAME) return complain(field, tr('Enter a category name.'));
    complain(field, '');
    this.isPending = true;
    const unlock = lockControls(popover);
    try {
      const { category, all } = await creating.make(name);
      // If the picker was destroyed in the meantime, the category exists, but the field and the
      // callbacks are left alone.
      if (this.isDestroyed) return;
      this.isPending = false;
      this.creating = null;
      // The new list has to be in place first, as choose ignores an id it can't find there.
      this.categories = all;
      onCategoriesChange?.(all);
      this.choose(Number(category.id));
      this.close({ focus: true });
    } catch (failure) {
      this.isPending = false;
      if (this.isDestroyed) return;
      unlock();
      complain(field, tr((failure as Error).message || 'Could not create category.'));
    }
  }
}

function complain(field: HTMLInputElement, message: string): void {
  const line = field.form!.querySelector<HTMLElement>('.form-failure')!;
  line.textContent = message;
  line.hidden = !message;
  field.focus();
}

/** The arrow keys go around the column that holds the focus. */
function moveFocus(event: KeyboardEvent): void {
  const column = (event.target as Element).closest('.category-column');
  const choices = [...(column?.querySelectorAll<HTMLElement>('[data-choose]:not(:disabled)') ?? [])];
  // The parent of a row's choice is the row, so a focus on its arrow counts too. Uncategorised has
  // the whole left column as its parent, but comes last, so rows are found first.
  const place = choices.findIndex(choice => choice.parentElement!.contains(event.target as Node));
  const { length } = choices;
  // Wraps around: of three, Down from 2 gives 0, and Up from 0 gives (0 - 1 + 3) % 3 = 2. On a
  // button outside the rows, such as Back, place is -1: Down then takes the first and Up the last.
  const targets: Record<string, number> = {
    ArrowDown: (place + 1) % length,
    ArrowUp: (Math.max(place, 0) - 1 + length) % length,
    Home: 0,
    End: length - 1,
  };
  const target = targets[event.key];
  // Other keys have no target and keep their usual effect. Without choices the remainder by 0 is
  // NaN, not undefined, so the length is checked as well.
  if (target === undefined || !length) return;
  event.preventDefault();
  choices[target]!.focus();
}
