/*
 * Opens a form on one row, with a sold-out switch and, if the row has a sale limit, a field for
 * what remains. Saving compares the form with the row and sends up to two separate changes, the
 * limit first and the mark second. Each accepted change begins a new cache generation, and a
 * finished save redraws the sold-out view. A row that is locked, by role or by empty stock, can be
 * looked at but not saved.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { SaleQuantityLimit } from '../../../shared/records';
import type { SentTo } from '../../../shared/requests/service';
import { amountField, amountIn, fieldIn, switchField } from '../../../shared/screen/fields';
import { type Complaint, formDialog } from '../../../shared/screen/form-dialog';
import { toast } from '../../../shell/dialogs/notices';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { sendChange } from '../../../shell/request/send-change';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { tr, trAbout } from '../../../shell/texts/language';
import { tellFailure } from '../../views/tell-failure';
import { type AvailabilityRow, type AvailabilityType, isMarkedSoldOut, priceOf } from './availability-rows';
import { renderCashierSoldOut } from './sold-out';
import { picture } from './sold-out-content';

/**
 * Left out, these give an editable row with no category shown and stock not used up.
 */
interface EditorOptions {
  category?: string;
  editable?: boolean;
  stockDepleted?: boolean;
}

const KINDS: Record<AvailabilityType, string> = { items: 'Menu item', options: 'Item option', toppings: 'Topping' };

/** Marks one thing as sold out or available again, and says how many may still be sold. */
export function openCashierAvailabilityEditor(
  row: AvailabilityRow,
  type: AvailabilityType,
  { category = '', editable = true, stockDepleted = false }: EditorOptions = {},
): void {
  // One lock for two reasons: the rights of the role, and stock that has to be replenished first.
  // Both disable the switch, the limit field and the confirming button.
  const isLocked = !editable || stockDepleted;
  formDialog<boolean>(services, {
    id: 'availability-form',
    title: tr('Update availability'),
    subtitle: tr(KINDS[type]),
    body: html`${raw(product(row, category))}
      ${raw(soldOutSwitch(row, isLocked, stockDepleted))}
      ${raw(!editable && html`<p class="note warn">${tr(whyReadOnly(type))}</p>`)}
      ${raw(stockDepleted && html`<p class="note warn">${tr('Stock-controlled availability is restored from the Stock screen.')}</p>`)}
      ${raw(row.sale_quantity_limit && limitField(row.sale_quantity_limit, isLocked))}`,
    submit: tr('Confirm'),
    busy: tr('Saving...'),
    bind: form => {
      // Searched from the surrounding modal rather than from the form, so it is found wherever in
      // the dialog it stands.
      const confirm = form.closest('.modal')?.querySelector<HTMLButtonElement>('[type="submit"]');
      if (confirm) confirm.disabled = isLocked;
    },
    // The lock is tested here too, because a disabled button alone doesn't stop a submit event
    // sent to the form in another way.
    check: form => (isLocked ? tr(whyReadOnly(type)) : wrongLimit(form)),
    save: form => saveAvailability(row, type, form),
    saved: isSoldOut => {
      toast(trAbout(row.name, isSoldOut ? '{x} marked sold out.' : '{x} is available again.'));
      tellFailure(renderCashierSoldOut(true));
    },
  });
}

function product(row: AvailabilityRow, category: string): Markup {
  // An empty SKU gives way to the barcode. Empty parts are dropped before joining, so a row with
  // code KS1 and no category reads 'KS1', without a stray dot.
  const code = row.sku || row.barcode;
  return html`<div class="cashier-availability-product">
    <span class="cashier-availability-image">${raw(picture(row, null))}</span>
    <div data-no-translate>
      <strong>${row.name}</strong>
      <p class="quiet">${[category, code].filter(Boolean).join(' · ')}</p>
      <b>${priceOf(row)}</b>
    </div>
  </div>`;
}

function soldOutSwitch(row: AvailabilityRow, disabled: boolean, stockDepleted: boolean): Markup {
  const hint = stockDepleted
    ? 'This item is automatically unavailable because its stock is zero. Replenish stock before restoring sales.'
    : 'Hide this item from POS ordering, the online store, and table QR ordering.';
  // Empty stock shows the switch as on even if nobody marked the row. That doesn't become a mark,
  // since such a row is locked and isn't saved.
  const on = stockDepleted || isMarkedSoldOut(row);
  return switchField({ name: 'sold_out', label: tr('Sold out'), hint: tr(hint), on, disabled });
}

function whyReadOnly(type: AvailabilityType): string {
  // For options, being offline is named before the role, as reconnecting is the step to take
  // first.
  const waits = type === 'options' && state.offlineMode.active;
  return waits ? 'Reconnect to change item option availability.' : 'Your role cannot update item availability.';
}

/** The service counts the limit down: without it, nobody knows what is left. */
function limitField({ remaining }: SaleQuantityLimit, isLocked: boolean): Markup {
  // A limit without a number is shown as 0. `saveAvailability` reads it the same way, so an
  // untouched field isn't taken for a change.
  return amountField({
    name: 'remaining',
    label: tr('Remaining sale quantity'),
    value: remaining ?? 0,
    disabled: isLocked || state.offlineMode.active,
    hint: tr('Zero prevents further sales. Leave blank for unlimited. Physical inventory stays separate.'),
  });
}

function wrongLimit(form: HTMLFormElement): Complaint | null {
  // There is no field when the row has no limit. A blank one passes, because `Number('')` is 0 and
  // blank means unlimited; -1 is refused.
  const field = fieldIn(form, 'remaining');
  if (!field || field.disabled || !(Number(amountIn(field)) < 0)) return null;
  return { field: 'remaining', message: tr('Enter {x} or more.').replace('{x}', '0') };
}

/** Answers whether it is sold out now. What stays as it was isn't sent. */
async function saveAvailability(row: AvailabilityRow, type: AvailabilityType, form: HTMLFormElement): Promise<boolean> {
  const isSoldOut = fieldIn(form, 'sold_out').checked;
  const field = fieldIn(form, 'remaining');
  // Undefined means the limit can't be edited here, while an empty text means it is to be lifted,
  // which is sent as null.
  const limit = field && !field.disabled ? amountIn(field) : undefined;
  const remaining = limit === '' ? null : Number(limit);
  const { sale_quantity_limit: before } = row;
  // With 0 before, a typed '0' equals it and nothing is sent, while a blank gives null and is
  // sent. After that success the row holds null, so confirming again skips this request.
  if (limit !== undefined && remaining !== (before ? (before.remaining ?? 0) : null)) {
    await change('PUT', `/api/sale-quantity-limits/${type}/${row.id}`, {
      remaining,
    } satisfies SentTo<'PUT /api/sale-quantity-limits/{type}/{id}'>);
    // The rest may fail, and is sent again without it.
    row.sale_quantity_limit = remaining === null ? null : { remaining };
  }
  // Compared with the row's own mark, not with whether it can be sold: an item whose limit is used
  // up may still be unmarked.
  if (isSoldOut !== isMarkedSoldOut(row))
    await change('PATCH', `/api/resources/${type}/${row.id}`, { is_for_sale: !isSoldOut });
  return isSoldOut;
}

async function change(method: string, url: string, fields: object): Promise<void> {
  await sendChange(url, { method, body: JSON.stringify(fields) });
  // Reached only when the change went through. It runs after each one, so an accepted limit counts
  // even if the mark then fails.
  beginCacheGeneration();
}
