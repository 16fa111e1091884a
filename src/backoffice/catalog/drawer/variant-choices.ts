/*
 * Shows an item's variants as chips and lets somebody choose them in a dialog. The rows in the
 * form's list are what the item has: chips are drawn from them, and applying the dialog removes
 * and appends rows. Everything is matched by a key made from the shared id, or else from name and
 * group, so that rows, definitions and ticks can be compared. Rows that were taken away stay in
 * `archive` and are put back as they were. `open` can be called again with other ticks, as happens
 * after a new variant was made.
 */
import { rowField, textIn, variantGroupsIn, variantRowsIn } from '../../../shared/catalog/item-form-rows';
import { draw, html, type Markup, nodesOf, raw } from '../../../shared/page/html';
import { setsPrice } from '../../../shared/prices/variant-pricing';
import type { Variant, VariantDefinition } from '../catalog-records';
import type { Drawer, DrawerOptions } from './item-drawer';
import { openNewVariant } from './new-variant';

export type GroupMarkup = (group: {
  name?: string;
  selection_type?: 'single' | 'multiple';
  is_required?: boolean;
  values?: readonly Partial<Variant>[];
}) => Markup;

/**
 * What can be ticked: a definition on offer, or a row of the item that none of them covers.
 */
type Candidate = Partial<VariantDefinition> & { key: string; name: string; group_name: string };

/** A variant that the item has or had, with what its group was like. */
interface Remembered {
  /**
   * The element itself, so what was typed in it survives its removal.
   */
  row: HTMLElement;
  selection_type: 'single' | 'multiple';
  is_required: boolean;
}

/** The choices that change no price: those that do stand with the prices. */
export class VariantChoices {
  private readonly chips: HTMLElement;
  private readonly list: HTMLElement;
  /** A variant that was taken away and comes back is the same one, with its prices and names. */
  private readonly archive = new Map<string, Remembered>();
  /** All that the outlet offers: many, so they are read when somebody chooses. */
  readonly definitions: VariantDefinition[] = [];
  /**
   * Shared by all presses, so that `definitions` is filled once.
   */
  private reading: Promise<void> | undefined;
  private readonly readDefinitions: () => Promise<readonly VariantDefinition[]>;
  /**
   * Undefined for an item that has no id yet.
   */
  private readonly itemId: number | undefined;
  private readonly groupMarkup: GroupMarkup;

  constructor(
    readonly drawer: Drawer,
    { record = {}, variantDefinitions = [], groupMarkup }: DrawerOptions,
  ) {
    const { form, emit } = drawer;
    this.readDefinitions =
      typeof variantDefinitions === 'function' ? variantDefinitions : async () => variantDefinitions;
    this.itemId = record.id;
    this.groupMarkup = groupMarkup ?? (() => html``);
    this.list = form.querySelector<HTMLElement>('.catalog-variant-list')!;
    this.chips = form.querySelector<HTMLElement>('[data-variant-chips]')!;
    const add = form.querySelector<HTMLElement>('[data-add-variant]')!;
    // Without markup for a group no row could be made.
    add.hidden = !groupMarkup;
    add.addEventListener('click', () => void this.choose());
    this.chips.addEventListener('click', event => {
      const key = (event.target as Element).closest<HTMLElement>('[data-variant]')?.dataset['variant'];
      const row = this.rows().find(row => rowKey(row) === key);
      if (!row) return;
      // An earlier `show` has already put the row in the archive. Its group stays in the list,
      // even when empty.
      row.remove();
      this.show();
      emit();
    });
    this.show();
  }

  /**
   * Rows without a name are no choice yet and are passed over.
   */
  private rows(): HTMLElement[] {
    return variantRowsIn(this.list).filter(row => textIn(row, 'catalog-variant-name'));
  }

  /**
   * Has to run while the rows stand in their groups: a removed row has no group to ask, and its
   * key may contain the group's name.
   */
  private remember(): void {
    for (const row of this.rows()) {
      const group = row.closest('.catalog-variant-group')!;
      const selection = rowField(group, 'catalog-group-selection')?.value;
      this.archive.set(rowKey(row), {
        row,
        selection_type: selection === 'multiple' ? 'multiple' : 'single',
        is_required: !!rowField(group, 'catalog-group-required')?.checked,
      });
    }
  }

  private show(): void {
    const { text, idr } = this.drawer;
    this.remember();
    const groups = variantGroupsIn(this.list).flatMap(group => {
      const rows = variantRowsIn(group).filter(row => textIn(row, 'catalog-variant-name'));
      // A group left without named rows stays in the form but gets no heading.
      if (!rows.length) return [];
      const name = textIn(group, 'catalog-group-name');
      const chips = rows.map(row => {
        const value = textIn(row, 'catalog-variant-name');
        // A difference of 0, or none at all, shows no price. The sign is written apart from the
        // amount, so −500 shows a minus and the amount for 500.
        const added = Number(row.dataset['priceDelta']);
        const price = html` <small>${added < 0 ? '−' : '+'} ${idr(Math.abs(added))}</small>`;
        return html`<span class="chip" data-no-translate>${value}${raw(!!added && price)}<button type="button" data-variant="${rowKey(row)}" aria-label="${text('Remove')} ${value}">×</button></span>`;
      });
      return html`<dt${!!name && ' data-no-translate'}>${name || text('Ungrouped')}</dt><dd class="chips">${raw(chips)}</dd>`;
    });
    draw(this.chips, html`${raw(groups)}`);
  }

  private async choose(): Promise<void> {
    // A second press during the reading waits for the same promise, and the definitions aren't
    // added twice.
    this.reading ??= this.readDefinitions().then(rows => void this.definitions.push(...rows));
    try {
      await this.reading;
      // The form may have left the page during the reading.
      if (this.list.isConnected) this.open();
    } catch (failure) {
      // Forgotten after a failure, so that the next press reads again.
      this.reading = undefined;
      this.drawer.onError((failure as Error).message);
    }
  }

  /** All that the outlet offers. `ticked` stands in for what the item has. */
  open(ticked: ReadonlySet<string> = new Set(this.rows().map(rowKey))): void {
    const { text, pickers } = this.drawer;
    // The settings of a group may have changed since the chips were last drawn.
    this.remember();
    const candidates = this.candidates();
    const groups = new Map<string, Candidate[]>();
    for (const one of candidates) groups.set(one.group_name, [...(groups.get(one.group_name) ?? []), one]);
    const body = [...groups].map(
      ([name, values]) => html`<fieldset class="variant-choices">
        <label class="tick-line"><input type="checkbox" class="tick-box" data-group><strong${!!name && ' data-no-translate'}>${name || text('Ungrouped')}</strong></label>
        <div>${raw(
          values.map(
            ({ key, name }) =>
              html`<label class="choice with-box"><input type="checkbox" value="${key}"${ticked.has(key) && ' checked'}><span data-no-translate>${name}</span></label>`,
          ),
        )}</div>
      </fieldset>`,
    );
    // Applies the same candidates that were drawn, with the ticks as they stand at that moment.
    const root = pickers.open(text('Variant'), html`${raw(body)}`, open => this.apply(candidates, tickedIn(open)), {
      reference: true,
      aside: html`<button type="button" class="button plain" data-new-variant>+ ${text('Variant')}</button>`,
    });
    followGroups(root);
    const create = root.querySelector<HTMLButtonElement>('[data-new-variant]')!;
    // The ticks are read at the press, so choices not yet applied are carried through the making
    // of a new variant.
    create.addEventListener('click', () => void openNewVariant(this, create, tickedIn(root)));
  }

  private candidates(): Candidate[] {
    const found = new Map<string, Candidate>();
    for (const definition of this.definitions) {
      const key = variantKey(definition);
      // Of several definitions with one key the first is offered; those that set a price are left
      // out.
      if (setsPrice(definition) || found.has(key)) continue;
      found.set(key, { ...definition, key, group_name: (definition.group_name ?? '').trim() });
    }
    // What the item has is offered even if no definition matches. Otherwise it would have no box
    // to tick, and applying would remove it.
    for (const row of this.rows()) {
      const key = rowKey(row);
      const name = textIn(row, 'catalog-variant-name');
      if (!found.has(key)) found.set(key, { key, name, group_name: groupNameOf(row) });
    }
    return [...found.values()];
  }

  /**
   * With A and B in the form and B and C ticked, A goes, B is left untouched and C is added.
   */
  private apply(candidates: readonly Candidate[], ticked: ReadonlySet<string>): void {
    const current = new Set(this.rows().map(rowKey));
    for (const row of this.rows()) if (!ticked.has(rowKey(row))) row.remove();
    for (const candidate of candidates)
      if (ticked.has(candidate.key) && !current.has(candidate.key)) this.addValue(candidate);
    this.show();
  }

  private addValue(candidate: Candidate): void {
    const remembered = this.archive.get(candidate.key);
    const row = remembered?.row ?? this.newRow(candidate);
    // Whoever chooses a variant wants it sold, and one without a price has no switch to be seen.
    rowField(row, 'catalog-variant-sale')!.checked = true;
    const isItsGroup = (group: Element) => textIn(group, 'catalog-group-name') === candidate.group_name;
    // A group that still stands keeps its own rules, also when it is empty. A missing one is made
    // again with the rules remembered for this variant, or else those of the candidate, with
    // single as the fallback.
    if (!variantGroupsIn(this.list).some(isItsGroup)) {
      const { selection_type = 'single', is_required } = remembered ?? candidate;
      const rules = { name: candidate.group_name, selection_type, is_required: !!is_required };
      this.list.append(nodesOf(this.groupMarkup(rules)));
    }
    // The group is there by now, found or just appended. Appending a remembered row moves the same
    // element back.
    variantGroupsIn(this.list).find(isItsGroup)!.querySelector('.catalog-variant-values')!.append(row);
  }

  private newRow(candidate: Candidate): HTMLElement {
    // The markup draws whole groups, so one is made for this value alone and only its row is
    // taken.
    const [row] = variantRowsIn(nodesOf(this.groupMarkup({ values: [this.valueOf(candidate)] })));
    return row!;
  }

  /** As the item had it before, or plain: a variant of another item brings no price and no code along. */
  private valueOf({ key, ...candidate }: Candidate): Partial<Variant> {
    // The definition that belongs to this very item, if there is one. An item without an id has
    // none.
    const own = this.definitions.find(
      each => each.item_id === this.itemId && !!this.itemId && variantKey(each) === key,
    );
    // The candidate may stem from another item, so its id and item are dropped, and the price
    // difference and codes come from `own` or are blank.
    const {
      id: _id,
      item_id: _item,
      ...plain
    } = { ...candidate, ...(own ?? { price_delta: 0, sku: '', barcode: '' }) };
    // With its own id back, the row stands for the record that the item already had.
    return { ...plain, ...(own && { id: own.id }), general_price: null, member_price: null };
  }
}

/** Variants with the same key are the same choice. */
function variantKey({ shared_variant_id, name, group_name }: Partial<VariantDefinition>): string {
  // Shared id 12 gives `s:12`; without one, Hot in the group Drinks gives `n:Hot|Drinks`. The
  // letters keep the two kinds apart, and the dialog for a new variant builds the first kind
  // itself.
  return shared_variant_id ? `s:${shared_variant_id}` : `n:${name}|${(group_name ?? '').trim()}`;
}

/**
 * Must give the same key as the row's definition, or the variant would be offered twice. A missing
 * shared id becomes null and leads to name and group.
 */
function rowKey(row: HTMLElement): string {
  return variantKey({
    shared_variant_id: Number(row.dataset['sharedVariantId']) || null,
    name: textIn(row, 'catalog-variant-name'),
    group_name: groupNameOf(row),
  });
}

/**
 * A row that has been taken out of its group gives '', so keys are read before rows are removed.
 */
function groupNameOf(row: Element): string {
  const group = row.closest('.catalog-variant-group');
  return group ? textIn(group, 'catalog-group-name') : '';
}

/**
 * The boxes of whole groups are not among these, since they stand outside `.choice`.
 */
function tickedIn(root: ParentNode): Set<string> {
  const boxes = root.querySelectorAll<HTMLInputElement>('.variant-choices .choice input:checked');
  return new Set([...boxes].map(({ value }) => value));
}

/** A group's box says whether all of its values are ticked, and ticks them. */
function followGroups(root: HTMLElement): void {
  const valuesOf = (group: Element) => [...group.querySelectorAll<HTMLInputElement>('.choice input')];
  const follow = () => {
    for (const group of root.querySelectorAll('.variant-choices')) {
      const box = group.querySelector<HTMLInputElement>('[data-group]')!;
      const ticked = valuesOf(group).filter(({ checked }) => checked).length;
      // With 2 of 3 values ticked the box is indeterminate, with all 3 checked, with none neither.
      box.checked = ticked > 0 && ticked === valuesOf(group).length;
      box.indeterminate = ticked > 0 && !box.checked;
    }
  };
  root.addEventListener('change', ({ target }) => {
    const box = target as HTMLInputElement;
    // Values set here fire no `change` of their own, so this doesn't call itself, and `follow`
    // runs once afterwards for all groups.
    if (box.matches('[data-group]'))
      for (const value of valuesOf(box.closest('.variant-choices')!)) value.checked = box.checked;
    follow();
  });
  follow();
}
