/*
 * Maps each button's `data-combo-action` to what it does with the builder. Several actions depend
 * on `builder.editing`: with a component open they concern that component, otherwise the whole
 * combo. Changes go to the model first and are drawn afterwards.
 */
import type { PrintLabel } from '../../../shared/print-label';
import { type Builder, fail, part } from './builder';
import { text } from './builder-texts';
import { whileBusy } from './busy';
import { refreshChoices, renderChoices } from './choices-board';
import { commit } from './commit';
import { editComponent, saveComponent } from './component-editor';
import { toggleLabel } from './panel-footer';
import { hasNewPrice, savePrice, togglePricePane } from './price-pane';
import { takeStep } from './stepper';

type Action = (builder: Builder, button: HTMLElement) => void | Promise<void>;

/** What the buttons of the panel do, by their `data-combo-action`. */
export const PANEL_ACTIONS: Record<string, Action> = {
  // leaving
  close: leave,
  cancel: renderChoices,
  async confirm(builder) {
    // With a component open, confirming only saves it; the combo itself needs another press from
    // the board.
    if (builder.editing !== null) {
      saveComponent(builder);
      return;
    }
    if (hasNewPrice(builder)) await savePrice(builder);
    // Asked again because saving may not have settled the new price; while one is still pending,
    // nothing is committed.
    if (!hasNewPrice(builder)) commit(builder);
  },
  remove(builder) {
    // From the board this removes the whole line, through `onRemove`; with a component open, just
    // that component leaves the combo.
    if (builder.editing === null) return whileBusy(builder, () => builder.options.onRemove?.());
    builder.model.remove(builder.editing);
    renderChoices(builder);
  },

  // choosing
  filter(builder, button) {
    builder.filter = button.dataset['filter']!;
    renderChoices(builder);
    // Another filter shows other tiles, so the old scroll position means nothing.
    part(builder, 'board').scrollTop = 0;
  },
  add(builder, tile) {
    // The model refuses by returning false, and the message explains why the tile did nothing.
    if (!builder.model.add(idOf(tile)))
      fail(builder, text('Group is full. Remove a selected product before choosing another.'));
    showChanges(builder);
  },
  drop(builder, button) {
    builder.model.remove(idOf(button));
    showChanges(builder);
  },
  clear(builder) {
    builder.model.clear();
    showChanges(builder);
  },
  edit: (builder, button) => editComponent(builder, idOf(button)),

  // the line
  step: (_builder, button) => takeStep(button),
  label: (builder, button) => toggleLabel(builder, button.dataset['label'] as PrintLabel),
  price: togglePricePane,
  'save-price': savePrice,
};

/** Out of a component's choices, else out of the builder. */
export function leave(builder: Builder): void {
  if (builder.editing === null) builder.options.onClose();
  else renderChoices(builder);
}

/** An open component may be gone, or have room for fewer picks: its choices close. */
function showChanges(builder: Builder): void {
  if (builder.editing === null) refreshChoices(builder);
  else renderChoices(builder);
}

function idOf(button: HTMLElement): number {
  return Number(button.dataset['id']);
}
