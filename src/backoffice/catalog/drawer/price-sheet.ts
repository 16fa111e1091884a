import { Menu, SlidersHorizontal } from 'lucide';
import { optionRowsIn, textIn, variantGroupsIn, variantRowsIn } from '../../../shared/catalog/item-form-rows';
import { html, type Markup, nodesOf, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { amountIn, fieldIn } from '../../../shared/screen/fields';
import type { Translate } from '../../../shared/screen/services';
import type { Option } from '../catalog-records';
import { addButton, element, labelOf, nameByLabel, partOf } from './drawer-parts';

export type OptionMarkup = (
  option: Partial<Pick<Option, 'name' | 'general_price' | 'member_price' | 'cost_price' | 'min_order'>> & {
    _key: string;
    is_for_sale: boolean;
  },
) => Markup;

const ROWS = '.catalog-option-row, .catalog-variant-value-row';
const PRICES = ['general', 'member', 'cost'] as const;
const TITLES = { general: 'General price', member: 'Member price', cost: 'Cost price' };

/** The item's own price, or one for each of its sizes: a sheet with a line for each. */
export class PriceSheet {
  readonly root: HTMLElement;
  private readonly own: HTMLElement;
  private readonly options: HTMLElement;
  private readonly add: HTMLButtonElement;
  /** The item's own price is missing: it shows itself, whatever else there is. */
  private isMissing = false;
  private added = 0;

  constructor(
    private readonly form: HTMLFormElement,
    private readonly text: Translate,
    private readonly emit: () => void,
    private readonly optionMarkup: OptionMarkup,
  ) {
    const heads = ['Variant name', ...Object.values(TITLES)].map(title => html`<span>${text(title)}</span>`);
    this.root = partOf(
      form,
      html`<section class="sheet prices"><div class="sheet-head" aria-hidden="true">${raw(heads)}</div></section>`,
    );
    this.own = this.ownPrice();
    this.options = form.querySelector('.catalog-option-list') ?? element(html`<div class="catalog-option-list"></div>`);
    this.add = addButton(text('Add'), text('Add price'));
    const priced = variantGroupsIn(form).filter(group =>
      variantRowsIn(group).some(row => textIn(row, 'catalog-variant-general')),
    );
    this.root.append(this.own, this.options, ...priced, this.add);

    this.add.addEventListener('click', () => this.addRow());
    this.options.addEventListener('input', () => this.follow());
    form.addEventListener('click', () => queueMicrotask(() => this.follow()));
    fieldIn(form, 'sell_price').addEventListener('invalid', () => {
      this.isMissing = true;
      this.follow();
    });
    new RowOrder(this.root, emit);
    this.follow();
  }

  private ownPrice(): HTMLElement {
    const row = element(
      html`<div class="sheet-row default-price"><strong>${this.text('Default price')}</strong></div>`,
    );
    const fields = { general: 'sell_price', member: 'member_price', cost: 'cost_price' };
    for (const price of PRICES) {
      const label = labelOf(fieldIn(this.form, fields[price]));
      const title = this.text(TITLES[price]);
      nameByLabel(label, title, title);
      label.dataset['title'] = title;
      const around = label.closest('.item-cost-field');
      row.append(around ?? label);
    }
    return row;
  }

  /** Readies new rows, and shows the item's own price while no other counts. */
  follow(): void {
    for (const row of this.root.querySelectorAll<HTMLElement>(ROWS)) if (!row.matches('.sheet-row')) this.ready(row);
    const [first] = optionRowsIn(this.options);
    const hasNamed = !!first && !!textIn(first, 'catalog-option-name');
    if (hasNamed) this.isMissing = false;
    this.own.hidden = !this.isMissing && (hasNamed || variantGroupsIn(this.root).length > 0);
    this.add.disabled = variantRowsIn(this.form).some(row => textIn(row, 'catalog-variant-general'));
  }

  private ready(row: HTMLElement): void {
    const { text } = this;
    const kind = row.matches('.catalog-option-row') ? 'catalog-option' : 'catalog-variant';
    const label = (field: string) => labelOf(row.querySelector(`.${kind}-${field}`)!);
    row.classList.add('sheet-row');
    const name = nameByLabel(label('name'), text('Variant name'), text('Variant name'));
    name.required = true;
    for (const price of PRICES) {
      const title = text(TITLES[price]);
      const field = nameByLabel(label(price), title, title);
      label(price).dataset['title'] = title;
      // An empty one would be sold for nothing.
      if (price === 'general' && kind === 'catalog-option') field.required = true;
    }
    const remove = row.querySelector('.catalog-row-remove');
    remove?.setAttribute('aria-label', text('Remove'));
    const more = element(
      html`<details class="price-more"><summary aria-label="${text('Advanced settings')}" title="${text('Advanced settings')}">${raw(icon(SlidersHorizontal))}</summary></details>`,
    ) as HTMLDetailsElement;
    more.append(row.querySelector('.catalog-row-more')!);
    const grip = html`<button type="button" class="grip" aria-label="${text('Reorder price')}">${raw(icon(Menu))}</button>`;
    row.prepend(element(grip), label('name'), ...PRICES.map(label), ...(remove ? [remove] : []));
    row.append(more);
  }

  /** The item's own price becomes the first of several. */
  private addRow(): void {
    const isFirst = !optionRowsIn(this.options).length;
    const price = (name: string) => amountIn(fieldIn(this.form, name));
    if (isFirst)
      this.append({
        name: this.text('Default price'),
        general_price: Number(price('sell_price')),
        member_price: price('member_price') === '' ? null : Number(price('member_price')),
        cost_price: Number(price('cost_price')),
      });
    this.append({});
    this.follow();
    this.emit();
    optionRowsIn(this.options).at(-1)?.querySelector<HTMLElement>('.catalog-option-name')?.focus();
  }

  private append(option: Omit<Parameters<OptionMarkup>[0], '_key' | 'is_for_sale'>): void {
    this.added += 1;
    const _key = `reference-price-${Date.now()}-${this.added}`;
    this.options.append(nodesOf(this.optionMarkup({ ...option, _key, is_for_sale: true, min_order: 1 })));
  }
}

/** Puts rows in order by their grips: with the arrow keys, with a mouse or a finger. */
class RowOrder {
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
    if (!other?.matches(ROWS)) return;
    if (isUp) other.before(row);
    else other.after(row);
    grip.focus();
    this.moved();
  }

  private take(event: PointerEvent): void {
    const grip = (event.target as Element).closest<HTMLElement>('.grip');
    if (!grip || event.button > 0) return;
    grip.setPointerCapture(event.pointerId);
    this.held = grip.closest<HTMLElement>(ROWS);
    this.held?.classList.add('held');
  }

  private drag({ clientX, clientY }: PointerEvent): void {
    const { held } = this;
    const over = held && document.elementFromPoint(clientX, clientY)?.closest(ROWS);
    if (!held || !over || over === held || over.parentElement !== held.parentElement) return;
    const { top, height } = over.getBoundingClientRect();
    const isAbove = clientY < top + height / 2;
    if ((isAbove ? over.previousElementSibling : over.nextElementSibling) === held) return;
    if (isAbove) over.before(held);
    else over.after(held);
    this.moved();
  }

  private drop(): void {
    this.held?.classList.remove('held');
    this.held = null;
  }
}
