/*
 * Shows the payment proof of a delivery order and sends a newly chosen picture to the service. The
 * panel is plain markup, so bindPaymentProof has to run once that markup is in the page, where it
 * finds the file input by its id. A chosen file then goes to upload, which handles the status line
 * and failures, and on to send, which makes the request. One address serves both ways: the picture
 * is loaded from it and posted to it.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { Order } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { noteDialog } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { UNREACHABLE } from '../../shell/request/request-transport';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { number } from '../../shell/texts/money-text';

const addressOf = ({ id }: Order) => `/api/orders/${id}/payment-proof`;

/** Whether the outlet wants a picture of how a delivery was paid. */
export async function wantsPaymentProof({ channel, store_id }: Order): Promise<boolean> {
  if (channel !== 'delivery') return false;
  const { data } = await api<ReplyTo<'GET /api/cashier-profile'>>(`/api/cashier-profile?store_id=${store_id}`);
  return !!data.behavior?.delivery_payment_proof_enabled;
}

export function paymentProofPanel(order: Order, isWanted: boolean): Markup | undefined {
  const { id, channel, status, payment_proof: proof } = order;
  if (channel !== 'delivery') return undefined;
  // These conditions only govern the upload field: a cancelled order, or a page in offline mode,
  // still shows a picture that was saved before.
  const mayUpload =
    isWanted && !state.offlineMode.active && id > 0 && status !== 'cancelled' && can('payments', 'create');
  const address = proof && addressOf(order);
  // The size is rounded up to whole thousands of bytes, so 150,200 bytes read as 151 KB and a tiny
  // picture never reads as 0.
  const picture =
    address &&
    html`<a href="${address}" target="_blank" rel="noopener"><img src="${address}" alt="${tr('Payment proof')}"></a>
      <small>${number(Math.ceil(proof.byte_size / 1000))} KB</small>`;
  const upload = html`<label class="button"><span>${tr('Upload payment proof (optional)')}</span><input type="file" id="payment-proof-file" accept="image/*" class="unseen"></label>
    <small>${tr('Images are automatically compressed to 200 KB.')}</small><p id="payment-proof-status" role="status"></p>`;
  return html`<section class="order-story payment-proof"><h3>${tr('Payment proof')}</h3>${raw(picture)}${raw(mayUpload && upload)}</section>`;
}

/** `reopen` shows the order anew, with its picture. */
export function bindPaymentProof(order: Order, reopen: () => Promise<void>): void {
  const chooser = $<HTMLInputElement>('#payment-proof-file');
  chooser?.addEventListener('change', () => {
    // The file is taken out first, because clearing the value below also empties the list of
    // files.
    const file = chooser.files?.[0];
    // After a failure the same picture can be chosen again.
    chooser.value = '';
    if (file) void upload(order, file, chooser, reopen);
  });
}

async function upload(order: Order, file: File, chooser: HTMLInputElement, reopen: () => Promise<void>): Promise<void> {
  const stillShown = noteDialog();
  // Once the chooser has left the page, the status line may be gone too or belong to a newer
  // panel, so nothing is written.
  const say = (text: string) => {
    if (chooser.isConnected) $('#payment-proof-status')!.textContent = text;
  };
  chooser.disabled = true;
  say(tr('Uploading and compressing image…'));
  try {
    await send(order, file);
    toast(tr('Payment proof saved.'));
    // Whoever takes a payment by now keeps it.
    if (stillShown()) await reopen();
  } catch (failure) {
    // Only a failure enables the chooser again; after a success it stays disabled until the order
    // is shown anew.
    const { message } = failure as Error;
    chooser.disabled = false;
    say(message);
    toast(message, 'error');
  }
}

/** The tablet can't keep pictures for later, so this one goes straight to the service. */
async function send(order: Order, file: File): Promise<void> {
  const body = new FormData();
  body.append('image', file);
  // No content type is set, since the browser adds it with the boundary that form data needs.
  // fetch rejects when the network fails, not for an error status, which is judged further down.
  const reply = await fetch(addressOf(order), { method: 'POST', credentials: 'same-origin', body }).catch(() => {
    throw new Error(tr(UNREACHABLE));
  });
  // Nothing may be an answer, too.
  const read = reply.text().then(text => JSON.parse(text || '{}'));
  // An empty body becomes {} and counts as an answer, while text that is not JSON becomes null and
  // fails even with status 200.
  const answer: { error?: { message?: string } } | null = await read.catch(() => null);
  if (!reply.ok || !answer) throw new Error(answer?.error?.message || tr('Upload failed.'));
}
