import { html, raw } from '../../shared/page/html';
import { quantity } from '../../shared/quantity';
import type { Ingredient } from '../../shared/records';
import { amountIn, decimalField, fieldIn, moneyField, selectField, textArea } from '../../shared/screen/fields';
import { formDialog } from '../../shared/screen/form-dialog';
import { ask } from '../../shared/screen/layer';
import { route } from '../../shell/navigation/router';
import { resource } from '../../shell/request/request-cache';
import { save } from '../../shell/request/save';
import { services } from '../../shell/services';
import { tr } from '../../shell/texts/language';
import { stockNumber } from '../../shell/texts/money-text';

/** What each does to the stock, in the order offered. */
const MOVEMENTS: readonly [value: string, label: string, direction: 1 | -1][] = [
  ['in', 'Stock in', 1],
  ['out', 'Stock out', -1],
  ['waste', 'Waste', -1],
  ['adjustment', 'Signed adjustment', 1],
  ['transfer', 'Transfer out', -1],
];

/** Records what came in, went out or was wasted of an ingredient. */
export async function openInventoryMovement(ingredientId: number | string): Promise<void> {
  const ingredient = (await resource<Ingredient>('ingredients')).find(({ id }) => id === Number(ingredientId));
  if (!ingredient) return;
  const send = sending(ingredient);
  formDialog(services, {
    title: `${tr('Move')} ${ingredient.name}`,
    subtitle: `${tr('Currently')} ${ingredient.stock_quantity} ${tr('units on hand.')}`,
    body: html`<div class="field-pair">
        ${raw(
          selectField(
            { name: 'movement_type', label: tr('Movement') },
            MOVEMENTS.map(([value, label]) => ({ value, label: tr(label) })),
          ),
        )}
        ${raw(decimalField({ name: 'quantity', label: tr('Quantity'), value: 1, required: true }))}
      </div>
      ${raw(moneyField({ name: 'unit_cost', label: tr('Unit cost'), value: ingredient.cost_per_unit }))}
      ${raw(textArea({ name: 'notes', label: tr('Notes'), placeholder: tr('Supplier, reason, or reference') }))}`,
    submit: tr('Record movement'),
    save: form =>
      send({
        ingredient_id: ingredient.id,
        movement_type: fieldIn(form, 'movement_type').value,
        quantity: fieldIn(form, 'quantity').value,
        unit_cost: amountIn(fieldIn(form, 'unit_cost')),
        notes: fieldIn(form, 'notes').value,
      }),
    saved: () => void route(true),
  });
}

interface Movement {
  ingredient_id: number;
  movement_type: string;
  quantity: string;
  unit_cost: string;
  notes: string;
}

/**
 * A movement has no name by which it could be found again: after a lost reply, the stock tells whether it was booked.
 * Where that leaves it open, the person decides.
 */
function sending(ingredient: Ingredient): (movement: Movement) => Promise<unknown> {
  let isUnheard = false;
  const done = tr('Inventory movement recorded.');
  const stockNow = async () => {
    const rows = await resource<Ingredient>('ingredients', true);
    return Number(rows.find(({ id }) => id === ingredient.id)?.stock_quantity ?? 0);
  };
  return async movement => {
    if (isUnheard) {
      const now = await stockNow();
      if (now !== Number(ingredient.stock_quantity) && !(await sendAgain(now))) return;
    }
    const direction = MOVEMENTS.find(([value]) => value === movement.movement_type)![2];
    const expected = quantity(Number(ingredient.stock_quantity) + direction * Number(movement.quantity));
    try {
      await save('/api/inventory/movements', { method: 'POST', fields: movement, done });
    } catch (failure) {
      const { status } = failure as { status?: number };
      if (status && status < 500) throw failure;
      isUnheard = true;
      if ((await stockNow().catch(() => null)) !== expected) throw failure;
      services.toast(done);
    }
  };
}

function sendAgain(now: number): Promise<boolean> {
  return ask({
    host: document.getElementById('modal-root')!,
    tr,
    title: tr('Record this movement again?'),
    text: `${tr('The last try got no answer, and the stock has changed since. On hand now:')} ${stockNumber(now)}`,
    yes: tr('Record again'),
    no: tr('It is recorded'),
  });
}
