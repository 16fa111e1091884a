import { html } from '../../shared/page/html';
import { isRefusal } from '../../shared/requests/refusal';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import { LONGEST_ANSWER_MS } from '../../shared/requests/time-limit';
import { openDialogLayer } from '../../shared/screen/layer';
import type { QrRequest } from '../live/qr-requests';
import { requestName } from './inbox-markup';
import type { Inbox } from './inbox-options';

export type Answer = 'approved' | 'rejected';

const LOOK_FIRST = 'The service did not answer. Look for this order and for its kitchen ticket before you go on.';

type Reviewed = ReplyTo<'PATCH /api/qr-approvals/{id}'>['data'];

/**
 * Sends a cashier's answer to a customer's order, and begins to print what follows. Answers the order that came of it: the
 * next guest doesn't wait for the papers.
 */
export async function review(
  inbox: Inbox,
  requestId: number,
  answer: Answer,
  request: QrRequest | undefined,
): Promise<number | null> {
  const endApproval = answer === 'approved' ? inbox.noteApproval?.(requestId, request) : undefined;
  // What is there unanswered after so long may still be on its way.
  let isLate = false;
  const timer = setTimeout(() => (isLate = true), LONGEST_ANSWER_MS);
  const { order_id } = await send(inbox, requestId, answer)
    .finally(() => clearTimeout(timer))
    .catch(async failure => {
      endApproval?.(isRefusal(failure));
      if (answer === 'approved' && !isRefusal(failure) && (isLate || !(await isWaiting(inbox, requestId)))) {
        showDoubt(inbox, request);
        // It must not say that the same should be tried again.
        failure.message = inbox.tr(LOOK_FIRST);
      }
      throw failure;
    });
  inbox.onReviewed?.(requestId);
  if (answer !== 'approved' || !order_id) return null;
  const kitchen = inbox.printKitchen?.(order_id, requestId);
  // In a browser, what lies behind the bill waits until somebody has closed its print dialog.
  void inbox.printApproved?.(inbox.storeId, requestId, kitchen);
  kitchen?.catch(failure => inbox.toast((failure as Error).message, 'error'));
  return order_id;
}

async function send({ api }: Inbox, requestId: number, status: Answer): Promise<Reviewed> {
  const options = {
    method: 'PATCH',
    body: JSON.stringify({ status } satisfies SentTo<'PATCH /api/qr-approvals/{id}'>),
    offlineReplay: true,
    timeoutMs: LONGEST_ANSWER_MS,
  };
  const reply = await api<Partial<ReplyTo<'PATCH /api/qr-approvals/{id}'>> | null>(
    `/api/qr-approvals/${requestId}`,
    options,
  );
  return reply?.data ?? {};
}

/** It is still there to be answered: nothing has come of the press. */
function isWaiting({ loadRequests }: Inbox, requestId: number): Promise<boolean> {
  return loadRequests().then(
    ({ data }) => !!data?.some(({ id }) => id === requestId),
    () => false,
  );
}

/** Stays until somebody has read it, wherever the cashier has gone meanwhile. */
function showDoubt({ tr }: Inbox, request: QrRequest | undefined): void {
  openDialogLayer({
    host: document.body,
    tr,
    className: 'approval-doubt',
    title: tr('Was this order approved?'),
    body: html`<p><strong data-no-translate>${request && requestName(request, tr)}</strong></p>
      <p>${tr(LOOK_FIRST)}</p>`,
    footer: html`<button type="button" class="button primary" data-layer-close autofocus>${tr('OK')}</button>`,
  });
}
