import { isOpenBill } from '../../../shared/bills';
import { balanceDue } from '../../../shared/money/money';
import type { Order } from '../../../shared/records';
import { closeModal, isDialogOpen, noteDialog } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { noteScreen } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { noteSilentFailure } from '../../../shell/silent-failures';
import { tr } from '../../../shell/texts/language';
import { devices, offline, orders } from '../../../subsystems';
import { ensureOperationReasons, operationReasonsFor } from '../../approvals/operation-reasons';
import { repaintCashierFloor } from '../../ticket/channel/floor-actions';
import { newestCopy, replaceBill } from '../../ticket/open-bill';
import { cashierUnpaidOrder } from '../../ticket/placed-order-rules';
import { showSettledSavedBill } from '../../ticket/placing/saved-bill-status';
import { billAfterConflict, takeNewerBill } from '../../workspace/bill/current-bill';
import { cloudPaymentKey } from '../guard/cloud-payment-key';
import { hasPendingCloudPayment } from '../guard/cloud-payment-marks';
import { showPendingCloudPayment } from '../guard/pending-payment-dialog';
import { withDefaultFees } from './default-fees';
import { showPayment } from './payment-dialog';
import { currentOptions, currentProfile, openAccounts, readWallets, startReads } from './payment-reads';
import type { PayingMember, PaymentTerms } from './payment-terms';

export interface PaymentOptions {
  /** So many share what is left to pay. */
  people?: number;
  /** The device made the bill, and the service knows it only now. */
  savedBill?: boolean;
  /** The bill's fees need no new look. */
  feesCurrent?: boolean;
  /** The payment was open a moment ago: the outlet's settings, read then, do when they can't be read anew. */
  reopened?: boolean;
}

/** Asks for the payment of a placed bill. Says itself what goes wrong. */
export async function openPayment(known: Order, options: PaymentOptions = {}): Promise<void> {
  const isCurrent = noteScreen();
  // A lite register hears only seconds later what its main one did.
  const there = options.reopened ? undefined : await offline.readBillOfMain(known.id);
  if (!isCurrent()) return;
  if (there && !cashierUnpaidOrder(there)) {
    showSettledSavedBill(there, known.id);
    return;
  }
  if (there) replaceBill(there);
  const order = there ?? newestCopy(known);
  const timedItems = globalThis.NalvoPosOperations;
  if (timedItems && order.lines.some(({ timed_session: session }) => session && !session.ended_time)) {
    timedItems.timers(order);
    return;
  }
  const key = cloudPaymentKey(order);
  if (key && hasPendingCloudPayment(key)) {
    showPendingCloudPayment(order, key, isCurrent);
    return;
  }
  const sameDialog = noteDialog();
  // Whoever has left this payment may have the next guest's before them.
  const isLeft = () => isDialogOpen() && !sameDialog() && $('#payment-form')?.dataset['order'] !== String(order.id);
  try {
    await offline.requireNoRefusedMoney(order);
    const terms = await readTerms(order, options, isCurrent);
    if (terms && !(options.reopened && isLeft())) showPayment(terms);
  } catch (failure) {
    if (isCurrent()) toast((failure as Error).message, 'error');
  }
}

/** Shows the payment of a bill that has just changed. Where that fails, the dialog with the old price goes as well. */
export async function reopenPayment(changed: Order, options: PaymentOptions = {}): Promise<void> {
  const isCurrent = noteScreen();
  const old = $('#modal-root')?.firstElementChild;
  // Whoever leaves the payment reads there what is due, and without a network nothing else brings it up to date.
  repaintCashierFloor();
  await openPayment(changed, { ...options, reopened: true });
  if (old?.isConnected && isCurrent()) closeModal();
}

/** Nothing when there is no payment to show any more. */
async function readTerms(
  opened: Order,
  { people = 1, savedBill = false, feesCurrent = false, reopened = false }: PaymentOptions,
  isCurrent: () => boolean,
): Promise<PaymentTerms | undefined> {
  // None of these depends on what becomes of the bill meanwhile.
  const reads = startReads(opened, savedBill);
  const accounts = openAccounts(reads, isCurrent);
  startReasons();
  const order = feesCurrent ? opened : await withCurrentFees(opened, savedBill, isCurrent);
  if (!order) return undefined;
  if ((savedBill || order !== opened) && !cashierUnpaidOrder(order)) {
    closeModal();
    showSettledSavedBill(order, opened.id);
    return undefined;
  }

  const canReadMembers = can('members');
  const members = payingMembers(order);
  const wallets = readWallets(reads, canReadMembers ? members : []);
  await ensureOperationReasons();

  const profile = await currentProfile(reads, savedBill || reopened);
  if (!isCurrent()) return undefined;
  devices.keepCashierProfile(profile, reads.store);
  if (!isOpenBill(order)) throw new Error(tr('This order can no longer receive payment.'));

  const { isFresh, ...sales } = await currentOptions(reads, savedBill);
  if (!isCurrent()) return undefined;
  // The tablet may still be copying the outlet, which waits for whoever takes money.
  if (isFresh && !savedBill)
    void orders.rememberPaymentMethodSettings(sales.paymentMethods, sales.salesSettings, reads.store);
  const methods = (sales.paymentMethods?.methods ?? []).filter(
    ({ enabled, type }) => enabled && (canReadMembers || (type !== 'member_card' && type !== 'points')),
  );
  if (!methods.length)
    throw new Error(
      tr('No payment methods are available for this order. Enable one in Business Settings → Payment methods.'),
    );
  const terms = {
    order,
    people,
    savedBill,
    isCurrent,
    profile,
    methods,
    members,
    canReadMembers,
    options: sales,
    settingsRevision: reads.settingsRevision,
    due: balanceDue(order),
    reasons: operationReasonsFor('complimentary'),
    adjustable: !(Number(order.paid_total) > 0) && can('orders', 'update'),
    accounts: await accounts,
    wallets: await wallets,
  };
  return isCurrent() ? terms : undefined;
}

/** Whoever needs them asks again, and hears then what went wrong. */
function startReasons(): void {
  ensureOperationReasons()?.catch(noteSilentFailure);
}

/** Another register may have changed the bill, or taken its payment, since this one had it in hand. */
async function withCurrentFees(order: Order, savedBill: boolean, isCurrent: () => boolean): Promise<Order | undefined> {
  try {
    return await withDefaultFees(order, savedBill, isCurrent);
  } catch (failure) {
    const now = await billAfterConflict(failure, order);
    if (!now) throw failure;
    if (!isCurrent()) return undefined;
    takeNewerBill(now);
    return cashierUnpaidOrder(now) ? withDefaultFees(now, savedBill, isCurrent) : now;
  }
}

/** The bill's own member, and those of its guests, each once. */
function payingMembers({ member_id, member_name, guests = [] }: Order): PayingMember[] {
  const all = [
    { id: Number(member_id), name: member_name },
    ...guests.map(guest => ({ id: Number(guest.member_id), name: guest.member_name || guest.name })),
  ].filter(({ id }) => id);
  return all.filter(({ id }, index) => all.findIndex(other => other.id === id) === index);
}
