/*
 * Opens one component of the combo in place of the board and later reads its choices back. While
 * it is open the choices live only in the drawn inputs; `saveComponent` lets `takeChoices` check
 * them and write them to the model, or shows the fault and leaves the component open. The input
 * names and the group order must agree with those that `componentFields` draws.
 */
import { isFixed } from '../../../shared/catalog/combo-groups';
import { isPhoneScreen } from '../../../shared/page/phone-screen';
import { isDoubleTap } from '../../../shared/page/steady-list';
import { joinPrintLabel, splitPrintLabel } from '../../../shared/print-label';
import type { ComboItem } from '../../../shared/records';
import { type Builder, fail, MEMO_LENGTH, part, redraw } from './builder';
import { text } from './builder-texts';
import { renderChoices } from './choices-board';
import type { Selection } from './combo-model';
import { optionsFor, variantGroups } from './component-choices';
import { componentFields, componentHead, mostOf } from './component-fields';
import { refreshFooter } from './panel-footer';

/** Opens the choices of one component that is in the combo. */
export function editComponent(builder: Builder, id: number): void {
  const selection = builder.model.selected.get(id);
  if (!selection) return;
  const row = builder.model.byId.get(id)!;
  // Only the way in from the board counts. When a component is already open, the scroll position
  // belongs to its fields.
  if (builder.editing === null) builder.scrolled = part(builder, 'board').scrollTop;
  builder.editing = id;
  // The memo field shows the notes without their label, so the label is kept here until
  // `takeChoices` joins both again.
  builder.componentLabel = splitPrintLabel(selection.notes).label;
  redraw(builder, 'head', componentHead(builder, row, selection));
  part(builder, 'filters').hidden = true;
  redraw(builder, 'board', componentFields(builder, row, selection));
  part(builder, 'board').scrollTop = 0;
  if (isPhoneScreen()) part(builder, 'head').scrollIntoView({ block: 'center' });
  refreshFooter(builder);
}

/** A topping has a quantity while it is ticked. */
export function followTopping(box: HTMLInputElement): void {
  // There is no fieldset for a topping that can be taken only once.
  const quantity = box.closest('.combo-topping')!.querySelector('fieldset');
  if (quantity) quantity.disabled = !box.checked;
}

/** What nobody has to choose is given up by another press, though not by the second one of a double tap. */
export function takeBackChoice(event: MouseEvent): void {
  // A press on the caption arrives twice: first from the label's content, which has no radio type,
  // then from the radio itself.
  const box = event.target as HTMLInputElement;
  const group = box.type === 'radio' && box.closest('[data-optional]');
  if (!group) return;
  // At the click the radio is already ticked, so only `defaultChecked` tells its earlier state.
  // One that was drawn ticked is cleared by a press, its default then becomes false, and the next
  // press ticks it again.
  if (box.defaultChecked && !isDoubleTap(event)) box.checked = false;
  // As they were drawn until now: the next press has to know what was chosen before it.
  for (const other of group.querySelectorAll('input')) other.defaultChecked = other.checked;
}

/** Takes the open component's choices into the combo and returns to the board, or says what is wrong. */
export function saveComponent(builder: Builder): void {
  const fault = takeChoices(builder, builder.editing!);
  if (fault) fail(builder, text(fault));
  else renderChoices(builder);
}

function takeChoices(builder: Builder, id: number): string | undefined {
  const { model } = builder;
  const row = model.byId.get(id)!;
  const notes = joinPrintLabel(builder.componentLabel, part<HTMLInputElement>(builder, 'component-memo').value);
  // Measures label and memo together, whereas the `maxlength` of the field limits the memo alone.
  if (notes.length > MEMO_LENGTH) return 'A combo component memo must be 500 characters or fewer.';

  const groups = variantGroups(model.variantsFor(row));
  // The position in `groups` is the number in the input name, so both sides must build their
  // groups from the same variants.
  const variants = groups.map((_group, position) => ticked(builder, `combo-variant-${position}`).map(numberIn));
  if (groups.some(({ required }, position) => required && !variants[position]!.length))
    return 'Choose required variants.';
  const [option] = ticked(builder, 'combo-option').map(numberIn);
  // An item without any size to offer passes, with `option_id` null.
  if (!option && optionsFor(row, builder.options.catalog, model.selected.get(id)).length)
    return 'Choose required variants.';

  const toppings = tickedToppings(builder, row);
  if (!toppings) return 'Invalid topping quantity';
  const picks = Number(part<HTMLInputElement>(builder, 'picks').value);
  // Stands after the other checks because it changes the model; a fault found earlier leaves the
  // combo untouched.
  if (!isFixed(row) && !model.setQuantity(id, picks)) return 'Invalid quantity';

  // The component's own variant is also ticked in the board, and the set keeps it once: own [32]
  // with ticked [[32], [], [34]] gives [32, 34].
  const own = row.variant_id ? [row.variant_id] : [];
  const choices: Partial<Selection> = {
    variant_ids: [...new Set([...own, ...variants.flat()])],
    option_id: option ?? null,
    toppings,
    notes,
  };
  Object.assign(model.selected.get(id)!, choices);
  return undefined;
}

function ticked(builder: Builder, name: string): HTMLInputElement[] {
  const boxes = part(builder, 'board').querySelectorAll<HTMLInputElement>(`input[name="${name}"]`);
  // Disabled boxes count as well, which fixed variants and required toppings rely on.
  return [...boxes].filter(box => box.checked);
}

function numberIn(box: HTMLInputElement): number {
  return Number(box.value);
}

/** Nothing when a quantity is out of bounds. */
function tickedToppings(builder: Builder, row: ComboItem): Selection['toppings'] | null {
  const offered = builder.model.toppingsFor(row);
  const toppings = ticked(builder, 'combo-topping').map(box => {
    const field = box.closest('.combo-topping')!.querySelector<HTMLInputElement>('.stepper input');
    return { topping_id: numberIn(box), quantity: field ? numberIn(field) : 1 };
  });
  const possible = toppings.every(({ topping_id, quantity }) => {
    const most = mostOf(offered.find(({ id }) => id === topping_id)!);
    // With a maximum of 3, the quantities 1 to 3 pass; 0, 4, 1.5 and an emptied field, which reads
    // as 0, do not.
    return Number.isInteger(quantity) && quantity >= 1 && quantity <= most;
  });
  return possible ? toppings : null;
}
