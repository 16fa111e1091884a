/*
 * Keeps the price part of an item's form in step with its rows. `follow` reads the form afresh and
 * decides whether the item's own price shows and whether a size may be added. It runs at the
 * start, after typing among the sizes and after clicks in the form, so hardly any state is kept
 * besides `isMissing`. `RowOrder` listens on the same sheet and moves size and variant rows by
 * their grips, telling the owner through `emit` of each move.
 */
import { optionRowsIn, textIn, variantGroupsIn, variantRowsIn } from '../../../shared/catalog/item-form-rows';
import { type Markup, nodesOf } from '../../../shared/page/html';
import { complaintAbout, isWrong } from '../../../shared/screen/field-complaint';
import { amountIn, fieldIn, showFieldError } from '../../../shared/screen/fields';
import type { Translate } from '../../../shared/screen/services';
import type { Option } from '../catalog-records';

export type OptionMarkup = (
  option: Partial<Pick<Option, 'name' | 'general_price' | 'member_price' | 'cost_price' | 'min_order'>> & {
    _key: string;
    is_for_sale: boolean;
  },
) => Markup;

/**
 * Checked before they are carried over into the first size.
 */
const OWN_PRICES = ['sell_price', 'member_price', 'cost_price'];
const ROWS = '.catalog-option-row, .catalog-variant-value-row';

/** Adds sizes to the sheet of prices, and shows the item's own price while no other counts. */
export class PriceSheet {
  private readonly sheet: HTMLElement;
  private readonly own: HTMLElement;
  private readonly options: HTMLElement;
  private readonly add: HTMLButtonElement;
  /** The item's own price is missing: it shows itself, whatever else there is. */
  private isMissing = false;
  /**
   * Counts appended rows, to keep their keys apart.
   */
  private added = 0;

  constructor(
    private readonly form: HTMLFormElement,
    private readonly text: Translate,
    private readonly emit: () => void,
    private readonly optionMarkup?: OptionMarkup,
  ) {
    this.sheet = form.querySelector<HTMLElement>('.prices')!;
    this.own = this.sheet.querySelector<HTMLElement>('.default-price')!;
    this.options = this.sheet.querySelector<HTMLElement>('.catalog-option-list')!;
    this.add = this.sheet.querySelector<HTMLButtonElement>('[data-add-price]')!;
    this.add.hidden = !optionMarkup;
    this.add.addEventListener('click', () => this.addRow());
    this.options.addEventListener('input', () => this.follow());
    // A click anywhere in the form may add or remove rows, so the form is read in a microtask,
    // once this listener has returned.
    form.addEventListener('click', () => queueMicrotask(() => this.follow()));
    // The `invalid` event doesn't bubble, so it is caught on the field itself. Showing the field
    // lets its complaint be seen.
    fieldIn(form, 'sell_price').addEventListener('invalid', () => {
      this.isMissing = true;
      this.follow();
    });
    new RowOrder(this.sheet, emit);
    this.follow();
  }

  /**
   * Only the first size is asked for a name. Once it has one, it stands for the item's own price
   * and a missing own price no longer matters.
   */
  private follow(): void {
    const [first] = optionRowsIn(this.options);
    const hasNamed = !!first && !!textIn(first, 'catalog-option-name');
    if (hasNamed) this.isMissing = false;
    // With a variant group in the sheet and no named size the own price is hidden, unless it was
    // found missing: then it stays until the first size has a name.
    this.own.hidden = !this.isMissing && (hasNamed || variantGroupsIn(this.sheet).length > 0);
    this.add.disabled = variantRowsIn(this.form).some(row => textIn(row, 'catalog-variant-general'));
  }

  /** The item's own price becomes the first of several. */
  private addRow(): void {
    // Read before anything is appended, since the first press adds two rows: the own price as a
    // size, and an empty one. Later presses add one.
    const isFirst = !optionRowsIn(this.options).length;
    // What is no price would be carried over as none, and complained about where nobody sees it.
    const wrong =
      isFirst && OWN_PRICES.map(name => fieldIn(this.form, name)).find(field => field.value && isWrong(field));
    if (wrong) {
      showFieldError(wrong, complaintAbout(wrong, this.text));
      return;
    }
    // An empty member price becomes null, but an empty cost price goes through `Number`, where ''
    // gives 0.
    const price = (name: string) => amountIn(fieldIn(this.form, name));
    const general = price('sell_price');
    if (isFirst)
      this.append({
        name: this.text('Default price'),
        // Where none was typed, the row asks for it: guests would have it for nothing.
        ...(general !== '' && { general_price: Number(general) }),
        member_price: price('member_price') === '' ? null : Number(price('member_price')),
        cost_price: Number(price('cost_price')),
      });
    this.append({});
    this.follow();
    this.emit();
    optionRowsIn(this.options).at(-1)?.querySelector<HTMLElement>('.catalog-option-name')?.focus();
  }

  private append(option: Omit<Parameters<OptionMarkup>[0], '_key' | 'is_for_sale'>): void {
    // Two rows can be appended within one millisecond, as on the first press. The counter still
    // gives them different keys, ending in -1 and -2.
    this.added += 1;
    const _key = `reference-price-${Date.now()}-${this.added}`;
    this.options.append(nodesOf(this.optionMarkup!({ ...option, _key, is_for_sale: true, min_order: 1 })));
  }
}

/** Puts rows in order by their grips: with the arrow keys, with a mouse or a finger. */
class RowOrder {
  /**
   * Set from the press on a grip until the pointer is let go or cancelled.
   */
  private held: HTMLElement | null = null;

  constructor(
    root: HTMLElement,
    private readonly moved: () => void,
  ) {
    root.addEventListener('keydown', event => this.press(event));
    root.addEventListener('pointerdown', event => this.take(event));
    root.addEventListener('pointermove', event => this.drag(event));
    for (const end of ['pointerup', 'pointercancel']) root.addEventListener(end, () => this.drop());
  }

  private press(event: KeyboardEvent): void {
    const grip = (event.target as Element).closest<HTMLElement>('.grip');
    const row = grip?.closest(ROWS);
    if (!grip || !row || !['ArrowUp', 'ArrowDown'].includes(event.key)) return;
    event.preventDefault();
    const isUp = event.key === 'ArrowUp';
    const other = isUp ? row.previousElementSibling : row.nextElementSibling;
    // At either end of the list there is no row to change places with, so nothing moves and nobody
    // is told.
    if (!other?.matches(ROWS)) return;
    if (isUp) other.before(row);
    else other.after(row);
    // Moving a row takes it out of the document for a moment, and its grip loses focus. Without
    // this a second arrow press would go nowhere.
    grip.focus();
    this.moved();
  }

  private take(event: PointerEvent): void {
    const grip = (event.target as Element).closest<HTMLElement>('.grip');
    // Only the main button drags; a finger reports 0 as well.
    if (!grip || event.button > 0) return;
    grip.setPointerCapture(event.pointerId);
    this.held = grip.closest<HTMLElement>(ROWS);
    this.held?.classList.add('held');
  }

  private drag({ clientX, clientY }: PointerEvent): void {
    const { held } = this;
    // A captured pointer reports the grip as its target, so the row beneath is looked up by
    // position.
    const over = held && document.elementFromPoint(clientX, clientY)?.closest(ROWS);
    // Rows trade places only under the same parent: a value can't be dragged into another group.
    if (!held || !over || over === held || over.parentElement !== held.parentElement) return;
    const { top, height } = over.getBoundingClientRect();
    // For a row at 100 with height 40 the middle is 120: a pointer at 110 puts the held row before
    // it, one at 130 after it.
    const isAbove = clientY < top + height / 2;
    // Already on that side: without this each small movement would move the row again and call
    // `moved`.
    if ((isAbove ? over.previousElementSibling : over.nextElementSibling) === held) return;
    if (isAbove) over.before(held);
    else over.after(held);
    this.moved();
  }

  /**
   * The row stays where the last movement put it, also when the pointer is cancelled.
   */
  private drop(): void {
    this.held?.classList.remove('held');
    this.held = null;
  }
}
