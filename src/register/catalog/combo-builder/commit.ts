/*
 * Turns the builder into a ticket line and passes it to `onCommit`. `commit` silently ignores an
 * unfinished or already committed combo; `obstacleTo` then names the first thing that forbids the
 * sale, and only without one does `finishedCombo` read the fields.
 */
import { joinPrintLabel } from '../../../shared/print-label';
import { amountIn, checkNumber } from '../../../shared/screen/fields';
import { type Builder, type ComboCommit, fail, part } from './builder';
import { text } from './builder-texts';
import { comboPrice } from './combo-price';
import { comboSummary } from './component-texts';

/** Hands the finished combo to the ticket, once. */
export function commit(builder: Builder): void {
  if (builder.committed || !builder.model.valid()) return;
  const obstacle = obstacleTo(builder);
  if (obstacle) fail(builder, text(obstacle));
  else builder.committed = builder.options.onCommit(finishedCombo(builder)) !== false;
}

function obstacleTo(builder: Builder): string | undefined {
  const { options, model } = builder;
  const quantity = part<HTMLInputElement>(builder, 'quantity');
  if (checkNumber(quantity) || !quantity.value.trim()) return 'Invalid quantity';
  if (options.combo.is_non_discounted && ticked(builder, 'is_gift')) return 'Non-discounted combos cannot be gifted.';
  // Without an `available` callback, or when it answers undefined, a component doesn't stand in
  // the way.
  const missing = [...model.selected.keys()].some(id => options.available?.(model.byId.get(id)!) === false);
  return missing ? 'Product unavailable' : undefined;
}

function finishedCombo(builder: Builder): ComboCommit {
  const { options, model, lineLabel, priceOverride, priceApprovalToken } = builder;
  // A gift has a unit price of 0, while `priceOverride` and `comboModifierDelta` go along
  // unchanged.
  const is_gift = ticked(builder, 'is_gift');
  return {
    combo_selections: model.payload(),
    variantName: comboSummary(model, options.catalog),
    quantity: Number(amountIn(part(builder, 'quantity'))),
    unitPrice: is_gift ? 0 : comboPrice(builder),
    priceOverride,
    priceApprovalToken,
    comboModifierDelta: model.delta(),
    notes: joinPrintLabel(lineLabel, part<HTMLInputElement>(builder, 'memo').value),
    is_gift,
    is_takeaway: ticked(builder, 'is_takeaway'),
    kitchen_hold: ticked(builder, 'kitchen_hold'),
  };
}

function ticked(builder: Builder, flag: string): boolean {
  return part<HTMLInputElement>(builder, flag).checked;
}
