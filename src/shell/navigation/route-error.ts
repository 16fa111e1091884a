/*
 * Shows why a screen could not be drawn and what can be done about it. The kind of failure decides
 * the message, the buttons and whether the register's shell stays around them; Retry then goes
 * back through the router. A failure of the network also marks the Retry button, by which it is
 * found and pressed once the connection returns.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { offline, ticket } from '../../subsystems';
import { signOutWorkAccount } from '../account/sign-out';
import { androidPosHost } from '../android-host';
import { $ } from '../dom';
import { state } from '../state';
import { tr } from '../texts/language';
import { updateStoreClock } from '../texts/store-clock';
import { route } from './router';

/** Takes the place of a screen that could not be drawn. The register keeps its frame while only the network is gone. */
export function renderRouteError(host: Element, failure: unknown): void {
  const onRegister = state.route === 'pos';
  // Both special cases exist on the register alone; elsewhere the failure's own message is shown.
  const savedDataPending = onRegister && (failure as { code?: string }).code === 'LOCAL_POS_READ_PENDING';
  const networkGone = onRegister && (offline.offlineNetworkFailure(failure) || offline.posGatewayUnavailable(failure));
  const message = networkGone
    ? 'POS could not reconnect. Your work is saved on this device.'
    : (failure as Error).message;
  const content = html`<section class="card empty route-error">
    <h1>${tr('We could not load this page')}</h1>
    <p>${tr(message)}</p>
    <div class="route-error-ways">
      <button type="button" class="button primary" id="retry-current-view"${raw(networkGone && html` data-needs-network`)}>${tr('Retry')}</button>
      ${raw(onRegister && wayOut(savedDataPending))}
    </div>
  </section>`;

  // The frame is drawn just when there is a session and an outlet; otherwise the card stands
  // alone.
  if (onRegister && state.boot && state.storeId && (networkGone || savedDataPending)) {
    draw(host, inRegisterFrame(content));
    globalThis.VezERIR18a?.syncSwitchers(host);
    updateStoreClock();
  } else draw(host, content);

  // Bound after the drawing, since the button doesn't exist before.
  const retry = $<HTMLButtonElement>('#retry-current-view', host)!;
  retry.addEventListener('click', () => {
    // Keeps a second press from starting another attempt.
    retry.disabled = true;
    // On the device the register draws itself again from what it has loaded.
    void route(!(onRegister && androidPosHost()));
  });
  $('#route-error-sign-out', host)?.addEventListener('click', event => void signOutWorkAccount(event));
}

/** The network is back: a screen that waits for it draws itself. */
export function retryWithNetwork(): void {
  // Does nothing where no such button is shown, or where it is disabled because an attempt is
  // already running.
  $('#retry-current-view[data-needs-network]')?.click();
}

/**
 * While saved data is still to be read, signing out isn't offered; a link leads to the sale
 * instead, unless that is the very view that failed.
 */
function wayOut(savedDataPending: boolean): Markup | false {
  if (!savedDataPending)
    return html`<button type="button" class="button" id="route-error-sign-out">${tr('Sign out')}</button>`;
  return state.posView !== 'sale' && html`<a class="button" href="#pos">${tr('Cashier')}</a>`;
}

/**
 * The orders view gets its top bar added here; the other views get the card alone.
 */
function inRegisterFrame(content: Markup): Markup {
  const view = state.posView;
  const withTitle = html`${raw(ticket.cashierTop('Register'))}${raw(content)}`;
  return ticket.cashierShell(view, view === 'orders' ? withTitle : content);
}

/** The account may not use the register, and this device has nothing else. */
export function showRegisterForbidden(): void {
  const host = $('#main-content')!;
  // The loading ends here, so the busy mark is taken off.
  host.setAttribute('aria-busy', 'false');
  draw(
    host,
    html`<section class="card empty route-error">
      <h1>${tr('POS access required')}</h1>
      <p>${tr('This account does not have permission to use the cashier POS on this device.')}</p>
      <div class="route-error-ways">
        <button type="button" class="button" id="native-pos-sign-out">${tr('Sign out')}</button>
      </div>
    </section>`,
  );
  // Bound after the drawing, when the button is in the page.
  $('#native-pos-sign-out')!.addEventListener('click', event => void signOutWorkAccount(event));
}
