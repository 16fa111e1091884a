/*
 * Opens, reads and closes the pane in which a new combo price is typed. Opening stores the current
 * price as the field's default, which hasNewPrice later compares with; savePrice puts the approved
 * price and its token on the builder, then redraws the ticket side.
 */
import { type Builder, part } from './builder';
import { whileBusy } from './busy';
import { comboPrice } from './combo-price';
import { refreshTicketSide } from './ticket-side';

export function togglePricePane(builder: Builder): void {
  const opens = !!part(builder, 'price-pane').hidden;
  showPricePane(builder, opens);
  if (!opens) return;
  const field = part<HTMLInputElement>(builder, 'new-price');
  field.defaultValue = String(comboPrice(builder));
  // A field that was typed in no longer follows its defaultValue, so the value has to be set as
  // well.
  field.value = field.defaultValue;
  field.focus();
  field.select();
}

function showPricePane(builder: Builder, shown: boolean): void {
  part(builder, 'price-pane').hidden = !shown;
  builder.editor.querySelector('[data-combo-action="price"]')!.setAttribute('aria-expanded', String(shown));
}

/** Somebody typed a price and didn't save it. */
export function hasNewPrice(builder: Builder): boolean {
  const { value, defaultValue } = part<HTMLInputElement>(builder, 'new-price');
  return !part(builder, 'price-pane').hidden && value !== '' && value !== defaultValue;
}

/** Takes the typed price for this ticket, once somebody with the right to do so agreed. */
export async function savePrice(builder: Builder): Promise<void> {
  const field = part<HTMLInputElement>(builder, 'new-price');
  if (!field.reportValidity()) return;
  const price = Number(field.value);
  await whileBusy(builder, async () => {
    const approval = await builder.options.authorizePrice!(price);
    // The editor may have been closed while the approval was awaited; then nothing is written.
    if (!builder.editor.isConnected) return;
    builder.priceOverride = price;
    builder.priceApprovalToken = approval?.token;
    showPricePane(builder, false);
    refreshTicketSide(builder);
  });
}
