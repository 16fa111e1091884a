import type { Order } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import type { Cancellation } from '../../../shared/requests/service/orders';
import { androidPosHost } from '../../../shell/android-host';
import { closeModal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { route } from '../../../shell/navigation/router';
import { lookUpBill, onBill, sendBillChange } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { devices, offline } from '../../../subsystems';
import { requestPosAdminApproval } from '../../approvals/admin-approvals';
import { printKitchenRevision, unheardKitchenPrint } from '../../deeds/kitchen-change-tickets';
import { forgetSent, isLatest, ON_ITS_WAY_MS, type SentDeed, sendNoted } from '../../deeds/sent-deeds';
import { beginTicket, nextGuest } from '../../ticket/ticket-in-hand';
import { reconnectError } from './cancellation-errors';
import { type CancellationFlow, localApproval } from './cancellation-flow';
import { cancellingText } from './cancellation-texts';
import { type PaidCheck, prepareLocalPaidCancellation } from './local-paid-check';
import { noteCancellation, posCancellationPending } from './pending-cancellations';

const TIMEOUT_MS = 15_000;

export type Reasons = Pick<Cancellation, 'cancellation_reason' | 'operation_reason_id' | 'refund_reason_id'>;

/** An admin's leave: the token of an approval, or what the service needs to approve by itself. */
type Credentials = { admin_approval_token: string } | { store_id: number | null; pin?: string | undefined };

interface Cancelled {
  record: Order;
  /** How far the register's database was before; it gets the cancelled order. */
  watermark: number | undefined;
}

interface Submission {
  flow: CancellationFlow;
  target: Order;
  details: Omit<Cancellation, 'status'>;
  /** The service approves and cancels in one request. */
  combined: boolean;
  paidCheck: Promise<PaidCheck> | undefined;
  watermark: number | undefined;
}

/** Asks an admin and has the service cancel the order; nothing when the person went on to something else. */
export async function sendCancellation(
  flow: CancellationFlow,
  target: Order,
  reasons: Reasons,
  forget: (undo: () => void) => void,
): Promise<Cancelled | undefined> {
  const onDatabase = offline.localFirstEnabled();
  const paidCheck =
    flow.isPaid && onDatabase ? prepareLocalPaidCancellation(flow.order, target.id, target.update_time) : undefined;
  const asksDevice = localApproval(flow) === 'cashier';
  const watermark = asksDevice
    ? (await globalThis.POSBridge!.localPosData({ action: 'watermark' })).revision
    : undefined;
  if (!flow.isOpen()) return undefined;

  const details: Submission['details'] = {
    order_id: target.id,
    expected_update_time: target.update_time,
    cancellation_type: flow.isPaid ? 'after_payment' : 'before_payment',
    ...reasons,
  };
  const combined = approvesInOneRequest(flow);
  const submission = { flow, target, details, combined, paidCheck, watermark };
  if (combined)
    return requestPosAdminApproval('order_cancel', details, pin =>
      submit(submission, { store_id: state.storeId, pin }, forget),
    );
  const { token } = await requestPosAdminApproval('order_cancel', details);
  return submit(submission, { admin_approval_token: token }, forget);
}

/** The register leaves the question for the PIN before the service answers, so there it is asked for first. */
function approvesInOneRequest(flow: CancellationFlow): boolean {
  return (
    Number(state.boot?.pos_cancel_with_approval) === 1 &&
    localApproval(flow) !== 'admin' &&
    !offline.zazavevoRequired() &&
    (!flow.returnsToRegister || flow.isAdmin)
  );
}

async function submit(
  submission: Submission,
  credentials: Credentials,
  forget: (undo: () => void) => void,
): Promise<Cancelled | undefined> {
  const { flow, target, paidCheck } = submission;
  if (!flow.isOpen()) return undefined;
  if (flow.returnsToRegister) {
    const ids = [target.id, flow.order.id];
    if (ids.some(posCancellationPending)) {
      toast(cancellingText());
      return undefined;
    }
    forget(noteCancellation(ids));
    returnToRegister();
  }
  const check = await paidCheck;
  if (check?.error) throw check.error;
  if (!flow.isCurrent() || !(flow.returnsToRegister || flow.isOpen())) return undefined;
  const record = await request(submission, credentials);
  return { record, watermark: check?.watermark ?? submission.watermark };
}

/** The next guest waits; the service can cancel meanwhile. */
function returnToRegister(): void {
  closeModal();
  const { cart, editingOrderId, submittingOrder, checkoutOpening } = state;
  if (!cart.length && !editingOrderId && !submittingOrder && !checkoutOpening) beginTicket(nextGuest());
  if (location.hash === '#pos') void route();
  else location.hash = 'pos';
}

/** Only the device may cancel without the service: saved for later, the approval would no longer hold by then. */
async function request({ flow, target, details, combined }: Submission, credentials: Credentials): Promise<Order> {
  const [method, action] = combined
    ? ['POST', 'cancel-with-approval']
    : flow.isPaid
      ? ['POST', 'refund-and-cancel']
      : ['PATCH', 'status'];
  const live = localApproval(flow) !== 'admin';
  const send = () =>
    sendBillChange<ReplyTo<'PATCH /api/orders/{id}/status'>>(target, `/api/orders/${target.id}/${action}`, {
      method: method!,
      body: JSON.stringify({ ...details, status: 'cancelled', ...credentials } satisfies Cancellation & Credentials),
      noLiveWriteQueue: true,
      arrived: onBill(target.id, now => (now.status === 'cancelled' ? withNews(now, flow.order) : null)),
      ...(live && { timeoutMs: TIMEOUT_MS, offlineReplay: true }),
      ...(live && androidPosHost() && { headers: { 'X-POS-Print-Transport': 'device' } }),
    });
  try {
    return (await sendNoted('cancellation', target.id, { lines: flow.order.lines } satisfies SentCancellation, send))
      .data;
  } catch (failure) {
    throw offline.offlineNetworkFailure(failure) ? reconnectError() : failure;
  }
}

type SentCancellation = Pick<Order, 'lines'>;

/** Tells the kitchen of an order that was cancelled while nobody heard the answer. */
export async function finishUnheardCancellation(sent: SentDeed<SentCancellation>): Promise<boolean> {
  const bill = await lookUpBill(sent.id);
  if (bill?.status !== 'cancelled') return !!bill && Date.now() - sent.time > ON_ITS_WAY_MS;
  // The dishes of one that was merged into another bill are still wanted.
  if (!bill.cancellation || !isLatest(sent)) return true;
  forgetSent(sent);
  const record = withNews(bill, sent.known);
  if (record.kitchen_print!.local_required || devices.registerKitchenPrinter())
    await printKitchenRevision(record, null);
  return true;
}

/** What the answer would have told the kitchen. */
function withNews(cancelled: Order, { lines }: SentCancellation): Order {
  const changes = lines.flatMap(line => offline.localKitchenChange(line, 0) ?? []);
  const reason = cancelled.cancellation?.reason ?? '';
  return {
    ...cancelled,
    kitchen_print: unheardKitchenPrint(),
    kitchen_revision: { type: 'cancellation', changes, reason },
  };
}
