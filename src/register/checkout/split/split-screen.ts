/*
 * Shows the split screen and keeps it in step with its model. Listeners sit once on the layer's
 * root, and the data name of a control picks its handler from one of three tables. Presses and
 * changes go through `follow`, which changes the model and redraws from it, while plain inputs
 * only write to the model. Confirming locks the layer, hands the model to `submit`, then closes
 * and passes the new bills on.
 */
import { type Layer, openLayer, showAlert } from '../../../shared/checkout/layer';
import { draw } from '../../../shared/page/html';
import { patchElement } from '../../../shared/page/patch';
import { quantity } from '../../../shared/quantity';
import type { Channel, SplitDelivery } from '../../../shared/records';
import { amountIn, writeAmount } from '../../../shared/screen/fields';
import { quantityStep } from './quantities';
import { markup } from './split-markup';
import { createModel, type SplitContext, type SplitModel, setQuantity } from './split-model';
import { submit } from './split-request';

export interface SplitView extends Layer {
  readonly model: SplitModel;
  readonly context: SplitContext;
}

/** At most one split screen is open. */
let current: SplitView | null = null;

/** Opens the screen; one that waits for the service stays, and is returned instead. */
export function open(context: SplitContext): SplitView {
  if (!context?.order || !context.api) throw new Error('A placed order and POS API are required.');
  // `close` answers false while the layer is locked; the waiting view is then returned and the new
  // context is not used.
  if (current && !current.close()) return current;
  const model = createModel(context);
  const layer = openLayer({
    host: context.mount ?? document.getElementById('modal-root') ?? document.body,
    className: 'split-layer',
    content: markup(model, context),
    focus: '[data-split-close]',
    // `view` is assigned only after `openLayer` returns, so this must not run before then. The
    // comparison keeps the closing of one view from clearing another that has become current.
    onClose() {
      if (current === view) current = null;
      if (!model.committed) context.onCancel?.();
    },
  });
  const view: SplitView = { ...layer, model, context };
  current = view;
  listen(view);
  return view;
}

type Change = (view: SplitView, field: HTMLInputElement) => void;
type Changes = Record<string, Change>;

/** Buttons, by the name in their `data-split-…`. */
const PRESSES: Changes = {
  splitClose: ({ close }) => void close(),
  splitCancel: ({ close }) => void close(),
  // Takes the first type of the channel, or null if there is none, which `payload` refuses later.
  // The table is cleared, so coming back to dine-in starts without one.
  splitChannel({ model }, { dataset }) {
    const channel = dataset['splitChannel'] as Channel;
    const type = model.types.find(type => type.channel === channel);
    Object.assign(model, { channel, salesTypeId: type ? Number(type.id) : null, tableId: null });
  },
  splitMinus: ({ model }, { dataset }) => step(model, Number(dataset['splitMinus']), -1),
  splitPlus: ({ model }, { dataset }) => step(model, Number(dataset['splitPlus']), 1),
  splitTable({ model }, { dataset }) {
    // An empty value or 0 becomes null, which stands for no table.
    model.tableId = Number(dataset['splitTable']) || null;
  },
  splitFloor({ model }, { dataset }) {
    model.floor = dataset['splitFloor']!;
  },
};

/** Fields whose change shows elsewhere on the screen. */
const CHANGES: Changes = {
  // Only the selection changes: a quantity set earlier is kept and counts again when its line is
  // chosen once more.
  splitAll({ model }, { checked }) {
    for (const { id } of model.lines) choose(model, id, checked);
  },
  splitLine: ({ model }, { dataset, checked }) => choose(model, Number(dataset['splitLine']), checked),
  splitQuantity: ({ model }, field) => move(model, Number(field.dataset['splitQuantity']), Number(amountIn(field))),
};

/** Fields that stand for themselves. */
const INPUTS: Changes = {
  splitSalesType({ model }, { value }) {
    model.salesTypeId = Number(value);
  },
  splitMember({ model }, { dataset, value }) {
    // An empty value becomes null, meaning no member.
    model[dataset['splitMember'] === 'source' ? 'sourceMemberId' : 'separatedMemberId'] = Number(value) || null;
  },
  splitDelivery({ model }, { dataset, value }) {
    // Kept as typed; trimming and cutting wait until the request is built.
    model.delivery[dataset['splitDelivery'] as keyof SplitDelivery] = value;
  },
};

function listen(view: SplitView): void {
  const { root } = view;
  // The click may land on something inside a button, so the button around it is looked up;
  // elsewhere this gives null and nothing happens.
  root.addEventListener('click', event => follow(view, PRESSES, (event.target as Element).closest('button')));
  root.addEventListener('change', event => follow(view, CHANGES, event.target as HTMLElement));
  // No redraw follows here, since these fields already show what was typed.
  root.addEventListener('input', event => {
    const field = event.target as HTMLInputElement;
    changeFor(INPUTS, field)?.(view, field);
  });
  // Enter ends the typing of a quantity; the bill is split only by its button.
  root.addEventListener('keydown', event => {
    const field = event.target as HTMLElement;
    if (event.key !== 'Enter' || !field.matches('[data-split-quantity]')) return;
    event.preventDefault();
    // Leaving the field makes the browser fire the change event if the text was edited, and that
    // stores the quantity.
    field.blur();
  });
  root.addEventListener('submit', event => {
    // Without this the browser would send the form itself and leave the page.
    event.preventDefault();
    void confirm(view);
  });
}

function changeFor(changes: Changes, { dataset }: HTMLElement): Change | undefined {
  // The browser offers `data-split-minus` as `splitMinus`. Testing with `in` also finds attributes
  // without a value, which a test for truth would miss.
  return Object.entries(changes).find(([name]) => name in dataset)?.[1];
}

function follow(view: SplitView, changes: Changes, control: HTMLElement | null): void {
  const change = control && changeFor(changes, control);
  // While a request is on its way the model must stay as it was sent, so presses and changes are
  // dropped.
  if (!change || view.model.busy) return;
  let refusal: unknown;
  try {
    change(view, control as HTMLInputElement);
  } catch (failure) {
    refusal = failure;
  }
  // Closing or cancelling takes the root off the page, and then there is nothing left to draw.
  if (!view.root.isConnected) return;
  // Redrawing comes before the error, which it would otherwise wipe out. It also runs after a
  // refusal, to put the former quantity back in the field.
  redraw(view);
  if (!refusal) return;
  showError(view, refusal);
  // A press on "Confirm" that ended the typing must not split by the former quantity.
  const button = view.root.querySelector('[type="submit"]')!;
  button.replaceWith(button.cloneNode(true));
}

/**
 * A set tells '1' from 1, so ids are turned into numbers before they go in or out.
 */
function choose({ selected }: SplitModel, id: number, chosen: boolean): void {
  if (chosen) selected.add(Number(id));
  else selected.delete(Number(id));
}

function move(model: SplitModel, id: number, value: number): void {
  // Goes first because it throws on a bad quantity, and the line is then not newly selected.
  setQuantity(model, id, value);
  model.selected.add(id);
}

function step(model: SplitModel, id: number, by: 1 | -1): void {
  const line = model.lines.find(line => Number(line.id) === id)!;
  const least = quantityStep(line);
  const value = quantity(model.quantities.get(id)! + by * least);
  // Kept between one step and the whole line. With 2 pieces, minus gives 1 and then stays at 1; a
  // timed session of 2.2 has a step of 2.2, so minus gives 0 and is raised to 2.2 again.
  move(model, id, Math.max(least, Math.min(Number(line.quantity), value)));
}

/**
 * Changes what differs in its place: the press that ends the typing of a quantity has already begun on a button, and
 * would come to nothing with it.
 */
function redraw({ root, model, context }: SplitView): void {
  // A function, because the list is looked up again after patching and may be another element by
  // then.
  const lines = () => root.querySelector('.split-lines')!;
  const { scrollTop } = lines();
  const next = document.createElement('div');
  draw(next, markup(model, context));
  // Whether this section is open is known only to the page, not to the model, so it is carried
  // over or patching would close it.
  if (root.querySelector('.split-pricing[open]')) next.querySelector('.split-pricing')!.setAttribute('open', '');
  patchElement(root.firstElementChild!, next.firstElementChild!);
  lines().scrollTop = scrollTop;
  // Typed text lives in the field and not in its markup, so each value is written from the model;
  // a refused 0 turns back into the stored quantity.
  for (const field of root.querySelectorAll<HTMLInputElement>('[data-split-quantity]'))
    writeAmount(field, model.quantities.get(Number(field.dataset['splitQuantity']))!);
  // A step may have disabled the very button that was pressed, and a disabled control is no use to
  // the keyboard.
  if (document.activeElement?.matches(':disabled')) root.querySelector<HTMLElement>('[data-split-close]')!.focus();
}

function showError({ root, context }: SplitView, failure: unknown): void {
  showAlert(root, translated(context, (failure as Error).message));
}

function translated({ tr }: SplitContext, text: string): string {
  return tr ? tr(text) : text;
}

async function confirm(view: SplitView): Promise<void> {
  const { model, context, root } = view;
  // `submit` has the same guard but answers undefined, which the code below would take for success
  // and pass to `onComplete`.
  if (model.busy || model.committed || model.confirmationUnknown) return;
  const button = root.querySelector<HTMLButtonElement>('[type="submit"]')!;
  const label = button.textContent;
  button.textContent = translated(context, 'Loading…');
  // From here `close` is refused, so the screen can't go away before the answer.
  const unlock = view.lock();
  try {
    // Unlocking has to happen before `view.close()` below, which would otherwise be refused. It
    // runs after a failure too, so the cashier can correct the split or leave.
    const bills = await submit(model, context).finally(() => {
      unlock();
      button.textContent = label;
    });
    view.close();
    // Inside the try, so a failing follow-up also lands in the catch, where `committed` tells it
    // from a failed split.
    await context.onComplete?.(bills!);
  } catch (failure) {
    if (model.committed)
      context.toast?.(translated(context, 'The bill was split. Refresh POS to see the new bills.'), 'error');
    else showError(view, failure);
    if (model.confirmationUnknown) leaveOnlyTheWayOut(root);
  }
}

function leaveOnlyTheWayOut(root: HTMLElement): void {
  const controls = root.querySelectorAll<HTMLButtonElement>('button, input, select');
  // Sets every control one way or the other, so the two ways out are enabled even if they were not
  // before.
  for (const control of controls) control.disabled = !control.matches('[data-split-close], [data-split-cancel]');
}
