import { $ } from '../../../shell/dom';
import { noteOwner } from '../../../shell/late-replies';
import { noteSilentFailure } from '../../../shell/silent-failures';
import { page, state } from '../../../shell/state';
import { orders } from '../../../subsystems';
import type { PaymentTerms } from './payment-terms';

/** Has the register learn the outlet's ways to pay once the payment is off the screen, unless it knows newer ones. */
export function saveSettingsLater({ order, options, settingsRevision, isCurrent }: PaymentTerms): () => void {
  const sameOwner = noteOwner();
  return () => {
    if (!sameOwner() || page.paymentSettingsSyncRevision !== settingsRevision || $('#payment-form')) return;
    const store = Number(order.store_id || state.storeId);
    orders
      .rememberPaymentMethodSettings(options.paymentMethods, options.salesSettings, store)
      .catch((failure: Error) => {
        if (isCurrent()) noteSilentFailure(failure);
      });
  };
}
