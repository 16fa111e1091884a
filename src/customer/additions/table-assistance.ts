import { draw, html } from '../../shared/page/html';
import type { GuestSent } from '../../shared/requests/service/guests';
import { tr } from '../frame/language';
import { failureText, request } from '../frame/menu-request';
import { storePath, visit } from '../frame/visit';

const PANEL = 'customer-table-assistance';

/** The order that somebody is called for. */
let served: string | null = null;

/** Lets guests at a table call somebody, for the order that was passed in last. */
export function mountServiceCalls(order_public_id: string): void {
  if (!visit.tableCode && !visit.guestQrToken) return;
  served = order_public_id;
  let panel = document.getElementById(PANEL);
  if (!panel) {
    panel = document.createElement('section');
    panel.id = PANEL;
    panel.className = 'table-assistance';
    document.querySelector('main')!.after(panel);
  }
  draw(
    panel,
    html`<h2>Table assistance</h2>
      <button type="button" class="button" data-call="waiter_call">Call waiter</button>
      <button type="button" class="button" data-call="payment_notice">Request bill / payment</button>
      <p role="status"></p>`,
  );
  for (const button of panel.querySelectorAll<HTMLButtonElement>('[data-call]'))
    button.addEventListener('click', () => void call(button, order_public_id));
}

/** As long as one of the guest's orders is being served, also on a page that is opened again; the newest comes first. */
export function offerServiceCalls([newest, ...others]: readonly string[]): void {
  if (!newest) removeServiceCalls();
  else if (!document.getElementById(PANEL) || ![newest, ...others].includes(served!)) mountServiceCalls(newest);
}

export function removeServiceCalls(): void {
  document.getElementById(PANEL)?.remove();
}

async function call(button: HTMLButtonElement, order_public_id: string): Promise<void> {
  const kind = button.dataset['call'] as GuestSent<'POST /service-call'>['kind'];
  const status = button.parentElement!.querySelector('[role="status"]')!;
  button.disabled = true;
  try {
    const body: GuestSent<'POST /service-call'> = { kind, order_public_id };
    await request(storePath('/service-call'), { method: 'POST', body: JSON.stringify(body) });
    status.textContent = 'Request sent to the cashier. Thank you for waiting.';
  } catch (failure) {
    status.textContent = tr(failureText(failure));
  }
  button.disabled = false;
}
