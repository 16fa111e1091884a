/*
 * Shows the given methods as buttons in a picker, and hands the chosen key to the panel or tells
 * the dialog to leave the bill unpaid.
 */
import { html, raw } from '../../../shared/html';
import type { PaymentMethod } from '../../../shared/records';
import type { TenderPanel } from './panel';
import { openPicker } from './tender-picker';

/** Lets the cashier choose among methods, or leave without a payment. */
export function chooseMethod({ context, chooseKey }: TenderPanel, methods: readonly PaymentMethod[]): void {
  const { tr } = context;
  const choices = methods.map(
    ({ key, name }) => html`<button type="button" class="button" data-key="${key}">${tr(name)}</button>`,
  );
  const picker = openPicker(
    'Payment',
    html`<div class="picker-list tiles"><button type="button" class="button wide" data-leave>${tr('Leave unpaid')}</button>${raw(choices)}</div>`,
    tr,
    'method-picker',
  );
  picker.root.addEventListener('click', event => {
    // Clicks beside the buttons find nothing here and leave the picker open.
    const button = (event.target as Element).closest<HTMLElement>('[data-key], [data-leave]');
    if (!button) return;
    picker.close();
    const { key } = button.dataset;
    // The leave button carries no `data-key`, so an undefined key means leaving.
    if (key === undefined) context.leaveUnpaid();
    else chooseKey(key);
  });
}
