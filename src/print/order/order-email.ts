import { toast } from '../../shell/dialogs/notices';
import { state } from '../../shell/state';
import { offline } from '../../subsystems';
import { openInvoiceEmail } from './invoice-email';

/** Sends an order's invoice by e-mail. The service does that, so it has to know the order. */
export async function emailOrderInvoice(orderId: number): Promise<void> {
  const order = offline.offlineFindOrder(orderId);
  if (state.offlineMode.active || order?.offline_pending)
    toast('Invoice email needs a live connection. The order remains safely stored on this POS.', 'error');
  else await openInvoiceEmail(orderId);
}
