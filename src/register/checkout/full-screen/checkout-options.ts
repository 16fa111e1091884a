import type { CheckoutOptions } from '../../../shared/records';
import type { CheckoutReferenceContext } from './checkout-context';

/** What may be changed on the bill. Nothing when the cashier was told why not, or has gone elsewhere. */
export async function readCheckoutOptions(
  context: CheckoutReferenceContext,
  needed?: keyof CheckoutOptions,
): Promise<CheckoutOptions | undefined> {
  const { order, api, options, current, toast, tr } = context;
  const hasLeft = () => current?.() === false;
  try {
    const read = options?.() ?? api(`/api/orders/${order.id}/checkout-options`);
    const reply = (await read) as { data?: CheckoutOptions } | undefined;
    if (hasLeft()) return undefined;
    if (!reply?.data || (needed && !reply.data[needed]))
      throw new Error('Checkout options are unavailable. Reconnect or update the POS server.');
    return reply.data;
  } catch (failure) {
    const { name, message } = failure as Error;
    if (name !== 'AbortError' && !hasLeft()) toast(tr(message), 'error');
    return undefined;
  }
}
