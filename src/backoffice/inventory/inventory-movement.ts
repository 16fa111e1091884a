/*
 * Opens a form that books one stock movement of an ingredient and draws the page again once it is
 * saved. The ingredient is found first, for the title, the stock on hand and the suggested unit
 * cost. When a write gets no answer, the stock is read again and shown in the heading of the open
 * form, so that the person can judge whether the movement was booked.
 */
import { html, raw } from '../../shared/page/html';
import type { Ingredient } from '../../shared/records';
import type { SentTo } from '../../shared/requests/service';
import { amountIn, decimalField, fieldIn, moneyField, selectField, textArea } from '../../shared/screen/fields';
import { formDialog } from '../../shared/screen/form-dialog';
import { noteOpening } from '../../shell/dialogs/dialogs';
import { route } from '../../shell/navigation/router';
import { resource } from '../../shell/request/request-cache';
import { save } from '../../shell/request/save';
import { lookUp } from '../../shell/request/send-change';
import { services } from '../../shell/services';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { stockNumber } from '../../shell/texts/money-text';

/** What each does to the stock, in the order offered. */
const MOVEMENTS: readonly [value: string, label: string][] = [
  ['in', 'Stock in'],
  ['out', 'Stock out'],
  ['waste', 'Waste'],
  ['adjustment', 'Signed adjustment'],
  ['transfer', 'Transfer out'],
];

/** Records what came in, went out or was wasted of an ingredient. */
export async function openInventoryMovement(ingredientId: number | string): Promise<void> {
  // Taken before the wait, so that the check after it can tell whether this opening still counts.
  const isCurrent = noteOpening();
  // The id may come as text, such as `4` out of an address, while the rows carry numbers.
  const ingredient = (await resource('ingredients')).find(({ id }) => id === Number(ingredientId));
  if (!ingredient || !isCurrent()) return;
  formDialog(services, {
    title: `${tr('Move')} ${ingredient.name}`,
    subtitle: onHand(ingredient),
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
    // The amounts go out as plain digits in text: a typed `1.500` is sent as `1500`.
    save: form =>
      save('/api/inventory/movements', {
        method: 'POST',
        fields: {
          ingredient_id: ingredient.id,
          movement_type: fieldIn(form, 'movement_type').value,
          quantity: amountIn(fieldIn(form, 'quantity')),
          unit_cost: amountIn(fieldIn(form, 'unit_cost')),
          notes: fieldIn(form, 'notes').value,
        } satisfies SentTo<'POST /api/inventory/movements'>,
        done: tr('Inventory movement recorded.'),
        // Runs when the answer to the write was lost; sending again blindly could book the
        // movement twice.
        arrived: () => showStockNow(form, ingredient),
      }),
    saved: () => void route(true),
  });
}

/**
 * Serves the first subtitle and the refreshed one, so that both read alike and only the figure
 * differs.
 */
function onHand({ stock_quantity }: Pick<Ingredient, 'stock_quantity'>): string {
  return `${tr('Currently')} ${stockNumber(stock_quantity)} ${tr('units on hand.')}`;
}

/** Sales move the stock as well: a person has to tell whether this movement did. */
async function showStockNow(form: HTMLFormElement, { id }: Ingredient): Promise<undefined> {
  // Asked of the service directly and not through `resource`, whose rows may be older than the
  // movement.
  const rows = await lookUp<Ingredient[]>(`/api/resources/ingredients?store_id=${state.storeId}`);
  const now = rows?.find(row => row.id === id);
  const shown = form.closest('.modal')?.querySelector('.modal-head p');
  // Without a fresh row the text is emptied, since the old figure could mislead the person who has
  // to decide.
  if (shown) shown.textContent = now ? onHand(now) : '';
}
