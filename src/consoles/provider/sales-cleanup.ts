/*
 * Deletes the sales data of an outlet in two steps: a preview from the server, then a purge that
 * sends back the token of that preview with a typed phrase. `current` links the steps by holding
 * the preview that may be confirmed. The `scope` counter tells whether a preview reply still fits
 * the form when it arrives. After a purge attempt the audit trail is read again, whatever the
 * outcome.
 */
import { draw, html } from '../../shared/page/html';
import { isRefusal } from '../../shared/requests/refusal';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import type { SalesCleanupPreview } from '../../shared/requests/service/consoles/provider';
import { renderAudit } from './audit-trail';
import { previewMarkup, receiptMarkup } from './cleanup-markup';
import { changeCompany, changeOutlet } from './cleanup-scope';
import { state } from './console-state';
import { toast, toastFailure } from './provider-dialog';
import { $, formFields } from './provider-helpers';
import { api } from './provider-request';

const BASE = '/api/provider/sales-data-cleanup';
const SCOPE_CHANGED = 'The scope changed. Preview the records again before deleting anything.';
const UNHEARD =
  'No answer came: the orders may have been deleted. The audit trail tells. Preview the records again before deleting anything.';

/** What the button deletes; none as soon as the scope is another one. */
let current: SalesCleanupPreview | null = null;
/** Rises with each change of the scope and each preview that is asked for. */
let scope = 0;

function invalidateCleanupPreview(message = SCOPE_CHANGED): void {
  // Raising the counter also disowns a preview still under way, which clearing `current` alone
  // wouldn't do.
  scope++;
  current = null;
  draw($('#cleanupPreview'), html`<p class="quiet">${message}</p>`);
}

export function bindCleanup(): void {
  $('#salesCleanupForm').addEventListener('change', ({ target }) => {
    const { id } = target as HTMLElement;
    // The select boxes are brought in line first; the old preview is dropped after any change in
    // the form, not just these two.
    if (id === 'cleanupCompany') changeCompany();
    if (id === 'cleanupStore') changeOutlet();
    invalidateCleanupPreview();
  });
}

export async function previewCleanup(form: HTMLFormElement): Promise<void> {
  const button = $<HTMLButtonElement>('[type="submit"]', form);
  const asked = ++scope;
  button.disabled = true;
  try {
    const body = JSON.stringify(formFields(form) as SentTo<'POST /api/provider/sales-data-cleanup/preview'>);
    const { data } = await api<ReplyTo<'POST /api/provider/sales-data-cleanup/preview'>>(`${BASE}/preview`, {
      method: 'POST',
      body,
    });
    // If this preview is number 5 and the company changes meanwhile, scope is 6 and the reply is
    // dropped. Otherwise records of the former scope could be confirmed under the new one.
    if (asked !== scope) return;
    current = data;
    draw($('#cleanupPreview'), previewMarkup(data));
    toast('Deletion preview is ready. Review it carefully.');
  } catch (failure) {
    // A late failure must not wipe out what a newer scope shows, but it is still told as a toast.
    if (asked === scope) invalidateCleanupPreview((failure as Error).message);
    toastFailure(failure);
  } finally {
    button.disabled = false;
  }
}

export async function confirmSalesCleanup(button: HTMLButtonElement): Promise<void> {
  if (!current) {
    invalidateCleanupPreview();
    return;
  }
  // Phrase, token, count and store name are taken from one preview, so the question describes what
  // the token stands for.
  const { confirmation_phrase, preview_token, related, store } = current;
  const confirmation = $<HTMLInputElement>('#cleanupConfirmation').value;
  // Compared exactly: case and stray spaces count.
  if (confirmation !== confirmation_phrase) {
    toast('Type the exact confirmation phrase before deleting.', 'error');
    return;
  }
  const question = `Permanently delete ${related['orders']} sales orders from ${store.name}? This cannot be undone.`;
  if (!confirm(question)) return;
  button.disabled = true;
  try {
    const body = JSON.stringify({
      preview_token,
      confirmation,
    } satisfies SentTo<'POST /api/provider/sales-data-cleanup/purge'>);
    const receipt = await api<ReplyTo<'POST /api/provider/sales-data-cleanup/purge'>>(`${BASE}/purge`, {
      method: 'POST',
      body,
    });
    // Whatever was chosen meanwhile: this has happened, and is said.
    current = null;
    draw($('#cleanupPreview'), receiptMarkup(receipt.data));
    toast(receipt.message);
  } catch (failure) {
    // A refusal leaves `current` as it is, so another try is possible. After any other failure the
    // outcome is unknown, and the preview must go.
    if (isRefusal(failure)) toastFailure(failure);
    else {
      invalidateCleanupPreview(UNHEARD);
      toast(UNHEARD, 'error');
    }
    button.disabled = false;
  }
  // It may say more than the reply.
  await readAudit().catch(() => undefined);
}

async function readAudit(): Promise<void> {
  // Throws when the request fails, before the state is touched; the caller ignores that, so the
  // outcome of the purge stays on screen.
  state.audits = (await api<ReplyTo<'GET /api/provider/audit'>>('/api/provider/audit')).data;
  renderAudit();
}
