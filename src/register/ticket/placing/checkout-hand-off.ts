import type { Order } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { toast } from '../../../shell/dialogs/notices';
import { serviceBillId } from '../../../shell/known-bills';
import { noteScreen } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { hasUnheardChange } from '../../../shell/request/send-change';
import { noteSilentFailure } from '../../../shell/silent-failures';
import { state } from '../../../shell/state';
import { languageText, type Texts, tr } from '../../../shell/texts/language';
import { offline, orders } from '../../../subsystems';
import { openPayment } from '../../checkout/payment/open-payment';
import { addItemsToTableOrder } from '../../workspace/floor/add-items-to-bill';
import { markBusy } from '../../workspace/floor/selection';
import { billHeadSaved } from '../bill-head';
import { cashierCheckoutChoices, chooseCashierBill } from '../checkout-choices';
import { linesToAdd } from '../drafts/bill-additions';
import { showBill } from '../open-bill';
import { cashierCheckoutBill } from '../placed-order-rules';
import { isPlacing, refuseWhilePlacing } from '../ticket-state';
import { submitOrder } from './order-placement';
import { paySavedBill } from './pay-saved-bill';
import { whilePaymentOpens } from './while-payment-opens';

const READ_MS = 6500;

/**
 * Opens the payment of what is to be paid now: a bill that was named, else the ticket, which is placed first, else the
 * bill in hand or one that the cashier picks. One at a time; says itself what goes wrong.
 */
export async function checkoutCurrentTicket(orderId?: number | null, button?: HTMLButtonElement): Promise<void> {
  // Whoever wants another bill's payment hears why it has to wait; a second press on the same key needs no word.
  if (orderId && refuseWhilePlacing()) return;
  if (!can('payments', 'create') || isPlacing() || offline.zazavevoOrderBlocked()) return;
  const places = !orderId && state.cart.length > 0;
  if (places && (state.cartMeta.hold_all_items || !can('orders', 'create'))) return;
  if (!orderId && !places && !cashierCheckoutBill(state.order)) {
    pickBill();
    return;
  }

  const billId = places ? null : (orderId ?? state.order!.id);
  if (billId && can('orders', 'create') && linesToAdd(billId)) {
    toast(tr('Not everything for this bill is ordered yet. Order it or take it off, then pay.'), 'notice');
    await addItemsToTableOrder(billId);
    return;
  }

  const isCurrent = noteScreen();
  const progress = showProgress(button, isCurrent);
  await whilePaymentOpens(async () => {
    try {
      if (!billId) {
        await submitOrder({ checkout: true });
        return;
      }
      await billHeadSaved(billId);
      await openBill(billId, { rereads: !!orderId, isCurrent, progress });
    } catch (failure) {
      if (isCurrent()) toast((failure as Error).message, 'error');
    } finally {
      progress.end();
    }
  });
}

function pickBill(): void {
  const bills = cashierCheckoutChoices();
  if (bills.length) chooseCashierBill(bills, id => void checkoutCurrentTicket(id));
  else toast(tr('Add items or select an unpaid order first.'), 'error');
}

interface HandOff {
  /** The register's row of the bill may be out of date. */
  rereads: boolean;
  isCurrent: () => boolean;
  progress: Progress;
}

async function openBill(id: number, { rereads, isCurrent, progress }: HandOff): Promise<void> {
  const known = [state.order, state.cashierTableOrder, ...(state.posData?.orders ?? [])].find(order =>
    sameId(order?.id, id),
  );
  const isFinal = !rereads || known?.offline_pending || id < 0;
  const found = await withUnheardChange(
    isFinal ? known : (await api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${id}`, { timeoutMs: READ_MS })).data,
  );
  if (!isCurrent()) return;
  if (!cashierCheckoutBill(found) || !sameId(found.store_id, state.storeId)) {
    toast(tr('This order can no longer receive payment.'), 'error');
    return;
  }
  if (id < 0) return paySavedBill(found, isCurrent, progress.show);
  showBill(found);
  await openPayment(found);
}

/** A register's own database doesn't hear either what became of a change that got no answer. */
async function withUnheardChange(bill: Order | null | undefined): Promise<Order | null | undefined> {
  const id = bill && offline.localFirstEnabled() && serviceBillId(bill);
  if (!id || !hasUnheardChange({ id })) return bill;
  return (await orders.refreshLocalPushedOrder({ order_id: id }).catch(noteSilentFailure)) ?? bill;
}

interface Progress {
  show(texts: Texts): void;
  end(): void;
}

/** The pressed button shows that it was pressed, and may say what the cashier waits for. */
function showProgress(button: HTMLButtonElement | undefined, isCurrent: () => boolean): Progress {
  const release = markBusy(button);
  const before = button ? [...button.childNodes] : [];
  let shown = false;
  return {
    show(texts) {
      if (!button?.isConnected || !isCurrent()) return;
      shown = true;
      button.textContent = languageText(texts);
    },
    end() {
      if (shown && button!.isConnected) button!.replaceChildren(...before);
      release();
    },
  };
}
