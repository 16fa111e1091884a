/*
 * Draws the network card of the settings and runs its two password actions, updating the sync
 * password and synchronizing the register. The card first shows a loading line; binding it starts
 * the request for diagnostics, and the reply replaces that line with addresses, field and keypad.
 * A single click listener on the card then serves the keypad and both actions. A failed load is
 * told inside the card, while the outcome of an action is told in a toast.
 */
import { Delete } from 'lucide';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import type { ServiceDiagnostics } from '../../../shared/requests/service/hardware';
import { withButtonOff } from '../../../shell/dialogs/busy-button';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { api } from '../../../shell/request/request';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { registerCatalog } from '../../../subsystems';
import type { SettingsTab, SettingsView } from '../settings-tab';

/** Where other registers find the service, and the password with which they synchronize. */
export const registerNetworkTab: SettingsTab = {
  key: 'network',
  label: 'IP',
  // Has to give markup at once, so it holds either the offline text or a placeholder that the
  // later reply draws over.
  content: ({ offline }) =>
    html`<section class="card cashier-settings-card register-network">${raw(
      offline
        ? html`<h2>${tr('Network')}</h2><p>${tr('The POS server is currently unreachable. Saved device information remains available under About Kuvo POS.')}</p>`
        : html`<p class="quiet" role="status">${tr('Loading…')}</p>`,
    )}</section>`,
  bind(panel, view) {
    // Nothing is requested while offline, which leaves the offline text in place. The promise can
    // be let go because the loader handles its own failures.
    if (!view.offline) void loadCashierNetwork($('.register-network', panel)!, view);
  },
};

async function loadCashierNetwork(card: HTMLElement, view: Pick<SettingsView, 'editable'>): Promise<void> {
  try {
    const address = `/api/cashier-profile/diagnostics?store_id=${state.storeId}`;
    const { data } = await api<ReplyTo<'GET /api/cashier-profile/diagnostics'>>(address);
    // The tab may have been left while the request was under way; a card no longer in the page is
    // neither drawn nor bound.
    if (!card.isConnected) return;
    draw(card, networkMarkup(data, view.editable));
    // Comes after the drawing because it looks up the password field that the markup has just
    // created. The listener sits on the card itself, so binding twice would type each digit twice.
    bindPassword(card);
  } catch (failure) {
    if (card.isConnected) draw(card, html`<p role="alert">${tr((failure as Error).message)}</p>`);
  }
}

/**
 * A reply without interfaces counts as an empty list: the card then says that no LAN was found,
 * and the address field falls back to this page's origin. With several interfaces all are listed,
 * but only the first one fills that field.
 */
function networkMarkup({ interfaces = [], sync_password_configured }: ServiceDiagnostics, editable: boolean): Markup {
  const addresses = interfaces.map(({ address }) => html`<strong data-no-translate>${address}</strong>`);
  // Shown only to those who may edit; the button to synchronize is there for everyone.
  const update = html`<button type="button" class="button" data-sync-password>${tr('Update sync password')}</button>`;
  return html`<div>
      <h2>${tr('Kuvo POS IP')}</h2>
      <p class="network-addresses">${raw(addresses.length ? addresses : html`${tr('No private LAN detected')}`)}</p>
      <p class="quiet">${tr('Open this address on another register and sign in to synchronize with this store.')}</p>
      <label class="labelled-field"><span>${tr('POS server address')}</span><span class="field"><input readonly value="${serverAddress(interfaces[0]?.address)}" data-no-translate></span></label>
    </div>
    <div>
      <h2>${tr('Sync password')}</h2>
      <span class="field"><input type="password" id="sync-password" inputmode="numeric" pattern="[0-9]{4,12}" maxlength="12" autocomplete="one-time-code" placeholder="${sync_password_configured ? '••••' : tr('Not configured')}" aria-label="${tr('Sync password')}" data-html-keyboard="off"></span>
      <div class="sync-keypad">${raw(KEYS.map(key))}</div>
      <div class="device-actions">${raw(editable && update)}<button type="button" class="button primary" data-synchronize>${tr('Synchronize')}</button></div>
    </div>`;
}

/** The same address as this page's, as the other registers of the network see it. */
export function serverAddress(host: string | undefined, { protocol, port, origin }: Location = location): string {
  // An empty port means the default of the protocol, and the && then yields an empty string, so no
  // stray colon is added.
  return host ? `${protocol}//${host}${port && `:${port}`}` : origin;
}

/**
 * The buttons appear in this order. Each face is also the value that typed() receives, so the two
 * signs must stay the same in both places.
 */
const KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '×', '0', '←'];

function key(face: string): Markup {
  // The signs get a spoken name, such as Clear for ×, while a digit misses the lookup and serves
  // as its own name. The table is built per call, so the names follow the language in use when the
  // card is drawn.
  const [shown, name] =
    { '×': [html`×`, tr('Clear')] as const, '←': [icon(Delete), tr('Backspace')] as const }[face] ??
    ([html`${face}`, face] as const);
  return html`<button type="button" data-sync-key="${face}" aria-label="${name}">${raw(shown)}</button>`;
}

function bindPassword(card: HTMLElement): void {
  const field = $<HTMLInputElement>('#sync-password', card)!;
  card.addEventListener('click', event => {
    // The click may land on the icon inside a button, hence the search upwards; a click beside the
    // buttons finds none and does nothing.
    const button = (event.target as Element).closest<HTMLButtonElement>('button');
    const pressed = button?.dataset['syncKey'];
    // The key 0 passes this test too, since it is the string '0', which is truthy.
    if (pressed) field.value = typed(field.value, pressed);
    else if (button) void submit(button, field);
  });
}

function typed(value: string, pressed: string): string {
  if (pressed === '×') return '';
  // A thirteenth digit is dropped by the slice, and going back on an empty field leaves it empty.
  return pressed === '←' ? value.slice(0, -1) : (value + pressed).slice(0, 12);
}

/** The password goes out once, and stays nowhere. */
async function submit(button: HTMLButtonElement, field: HTMLInputElement): Promise<void> {
  // The attribute carries no value, so its presence is what counts; reading it would give an empty
  // string for the very button sought.
  const isUpdate = 'syncPassword' in button.dataset;
  // An empty field stops the update without a message, whereas a badly formed one gets the
  // browser's hint. This check applies to the update alone.
  if (isUpdate && (!field.value || !isPassword(field))) return;
  try {
    await withButtonOff(button, () => (isUpdate ? updatePassword(field) : synchronize(field)));
    toast(isUpdate ? 'Sync password updated.' : 'Register data synchronized.');
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

/** The keys write past the browser's own check of the length. */
function isPassword(field: HTMLInputElement): boolean {
  const isValid = /^\d{4,12}$/.test(field.value);
  // The empty text is needed for a valid value: a message set earlier would otherwise keep the
  // field invalid. So 123 sets the message, and 1234 clears it again.
  field.setCustomValidity(isValid ? '' : tr('The sync password has 4 to 12 digits.'));
  return field.reportValidity();
}

async function updatePassword(field: HTMLInputElement): Promise<void> {
  const change: SentTo<'PUT /api/cashier-profile/sync-password'> = {
    store_id: Number(state.storeId),
    password: field.value,
  };
  await api('/api/cashier-profile/sync-password', { method: 'PUT', body: JSON.stringify(change) });
  // Reached only when the request succeeded; after a failure the digits remain in the field.
  field.value = '';
}

async function synchronize(field: HTMLInputElement): Promise<void> {
  const proof: SentTo<'POST /api/cashier-profile/synchronize'> = {
    store_id: Number(state.storeId),
    password: field.value,
  };
  await api('/api/cashier-profile/synchronize', { method: 'POST', body: JSON.stringify(proof) });
  // The new cache generation starts after the service has accepted the password and before the
  // register data is read again.
  beginCacheGeneration();
  // When no data comes back, the register keeps what it already had.
  state.posData = (await registerCatalog.posData(true)) ?? state.posData;
  field.value = '';
}
