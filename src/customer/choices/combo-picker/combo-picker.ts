/*
 * Runs the dialog in which a guest fills the groups of a combo. The model holds the quantities and
 * the page mirrors it: steps, typing and radio buttons go through choose into the model, and show
 * then writes the state of the model back into the whole dialog. A valid submit closes the dialog
 * and hands the selections to onCommit; cancelling closes it without them.
 */
import { keepFocusInside } from '../../../shared/page/focus';
import type { Markup } from '../../../shared/page/html';
import type { GuestComboSelection } from '../../../shared/records';
import { type PickerView, progressText, render } from './picker-markup';
import { createModel, type PickerModel } from './picker-model';
import { pickerText } from './picker-texts';

/**
 * The same object also serves as the view for render and showChoices, so the first drawing and
 * later ones share prices, words and availability.
 */
interface PickerOptions extends PickerView {
  /** What was chosen before. What can't be had any more is left out. */
  chosen?: GuestComboSelection[] | undefined;
  /** The page's own dialog. */
  showModal: (content: Markup) => void;
  closeModal: () => void;
  /**
   * Called after the dialog has closed, at most once for each mount.
   */
  onCommit: (selections: GuestComboSelection[]) => void;
}

/** Lets the guest put a combo together, and hands over the choice once. */
export function mount(options: PickerOptions): { dialog: HTMLElement; model: PickerModel } {
  const { groups, available = () => true, chosen = [], showModal, closeModal, onCommit } = options;
  // Must be read before the dialog opens, as the focus moves into it below.
  const opener = document.activeElement as HTMLElement | null;
  const model = createModel(groups, available);
  for (const { combo_item_id, quantity } of chosen) model.set(combo_item_id, quantity);
  // The content has to be in the page when this returns, inside an element with the role of a
  // dialog, because the next lines look for it there.
  showModal(render(options));
  const form = document.querySelector<HTMLFormElement>('.combo-picker')!;
  const dialog = form.closest<HTMLElement>('[role="dialog"]')!;
  dialog.classList.add('combo-dialog');
  let committed = false;

  const show = () => {
    showChoices(dialog, options, model);
    dialog.querySelector<HTMLButtonElement>('[type="submit"]')!.disabled = committed || !model.valid();
  };
  // Draws after a refusal too, which puts the field back: with 1 held and 4 typed in a group of 3,
  // it shows 1 again.
  const choose = (id: number, quantity: number) => {
    const accepted = model.set(id, quantity);
    dialog.querySelector<HTMLElement>('[data-combo-refusal]')!.hidden = accepted;
    show();
  };
  const close = () => {
    closeModal();
    // The opener may have been drawn anew meanwhile, and an element that has left the page can't
    // take the focus.
    if (opener?.isConnected) opener.focus({ preventScroll: true });
  };

  // What the field shows is what is ordered, also while somebody types.
  form.addEventListener('input', ({ target }) => {
    const input = target as HTMLInputElement;
    // A field that is empty for a moment, on the way to another number, is left alone; the change
    // event judges it once the guest is done.
    if (input.type === 'number' && input.value) choose(cardId(input), Number(input.value));
  });
  form.addEventListener('change', ({ target }) => {
    const input = target as HTMLInputElement;
    // An empty field is no quantity; as a number it would be 0.
    choose(cardId(input), input.type === 'radio' ? 1 : input.value === '' ? Number.NaN : Number(input.value));
  });
  // Listens on the dialog and not on the form, since the close button isn't part of the form.
  dialog.addEventListener('click', event => {
    const button = (event.target as Element).closest('button');
    if (button?.dataset['comboStep']) {
      const id = cardId(button);
      // The step is "1" or "-1" as text. Without Number it would be joined on, so that 1 and "1"
      // gave "11".
      choose(id, model.quantity(id) + Number(button.dataset['comboStep']));
    } else if (button?.matches('[data-combo-cancel], [data-dialog-close]')) {
      event.stopPropagation();
      close();
    }
  });
  dialog.addEventListener('keydown', event => {
    if (event.key !== 'Escape' && event.key !== 'Tab') return;
    // Both keys are dealt with here, so handlers further out don't act on them a second time.
    event.stopPropagation();
    if (event.key === 'Escape') close();
    else keepFocusInside(dialog, event);
  });
  form.addEventListener('submit', event => {
    event.preventDefault();
    // A disabled button alone doesn't keep out a submit event sent by code, so the state is
    // checked here again.
    if (committed || !model.valid() || !form.reportValidity()) return;
    // Set before anything else runs, so a second submit finds it and adds no second line.
    committed = true;
    show();
    // Closes first, so that a dialog which onCommit might open isn't closed along with this one.
    close();
    onCommit(model.payload());
  });

  // The markup starts with nothing chosen; this fills in earlier selections and may enable the
  // submit button.
  show();
  dialog.querySelector<HTMLElement>('[data-dialog-close]')?.focus({ preventScroll: true });
  return { dialog, model };
}

function cardId(control: Element): number {
  return Number(control.closest<HTMLElement>('[data-combo-card]')!.dataset['comboCard']);
}

/** Brings the dialog in line with the choice. */
function showChoices(dialog: HTMLElement, view: PickerView, model: PickerModel): void {
  const { groups, available = () => true, formatMoney, priceForSelection, i18n } = view;
  const text = pickerText(i18n);
  groups.forEach((group, place) => {
    // Groups are found by their place in the list, so the order must be the one they were rendered
    // in.
    const host = dialog.querySelector<HTMLElement>(`[data-combo-group="${place}"]`)!;
    const isComplete = model.isComplete(group);
    host.classList.toggle('complete', isComplete);
    write(host, '[data-combo-progress]', progressText(group, model.count(group), text));
    host.querySelector<HTMLElement>('[data-combo-tick]')!.hidden = !isComplete;
    for (const part of group.items) {
      const card = host.querySelector<HTMLElement>(`[data-combo-card="${part.id}"]`)!;
      const quantity = model.quantity(part.id);
      const input = card.querySelector('input')!;
      card.classList.toggle('selected', quantity > 0);
      if (input.type === 'radio') input.checked = quantity > 0;
      else input.value = String(quantity);
      // Cards with a radio button have no step buttons, so both may be undefined.
      const [less, more] = card.querySelectorAll('button');
      if (less) less.disabled = !available(part) || !quantity;
      // The group's limit counts over all its parts: in a group of 3, two cakes and one fruit
      // disable the plus on every card.
      if (more) more.disabled = !available(part) || model.count(group) >= group.required;
    }
  });
  write(dialog, '[data-combo-price]', formatMoney(priceForSelection(model.payload())));
  // With one of two groups filled this begins "1 / 2".
  const open = `${model.groupsComplete()} / ${groups.length} · ${text('Complete each group to continue')}`;
  write(dialog, '[data-combo-summary]', model.valid() ? text('All choices complete') : open);
}

/** Live regions speak up at every write. */
function write(host: Element, place: string, text: string): void {
  const shown = host.querySelector(place)!;
  if (shown.textContent !== text) shown.textContent = text;
}
