/*
 * Shows an issued guest ordering code in a dialog and wires its buttons for copying, downloading,
 * revoking and closing. The code arrives complete from the caller, so showing and downloading it
 * need no request; only revoking calls the service. Every button goes through one helper that
 * turns a failure into a notice. Revoking also updates the list of recent codes in
 * `state.posData`, which the generator dialog reads.
 */
import { fromBase64 } from '../../../shared/base64';
import { html, raw } from '../../../shared/page/html';
import type { Epoch } from '../../../shared/records';
import type { QrReadiness } from '../../../shared/requests/service/settings';
import { withButtonOff } from '../../../shell/dialogs/busy-button';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { dateTime } from '../../../shell/texts/store-time';
import { settings } from '../../../subsystems';
import { guestQrLifetime } from '../../ticket/channel/floor-texts';

/** A code with which one party of guests orders. */
export interface TemporaryGuestQr {
  /**
   * Names the code in the address that revokes it and in the name of the downloaded file.
   */
  public_id: string;
  /** Where it leads, and its picture as a data address. */
  url: string;
  qr_data_url: string;
  create_time: Epoch;
  /** None: it works until somebody revokes it. */
  expires_time: Epoch | null;
  duration_hours: number;
  store: { name: string };
  compatibility?: QrReadiness;
}

const QUESTION =
  'Revoke this QR now? The customer will no longer be able to open the menu or place another order with it.';
/**
 * Accepts nothing but a base64 PNG data address. The dialog uses it as a test before setting the
 * image's source, and the download takes the captured part, the bare base64 text.
 */
const PICTURE = /^data:image\/png;base64,([\w+/=]+)$/;

/** Shows a new code to the guest, with ways to hand it over and to take it back. */
export function showTemporaryGuestQr(code: TemporaryGuestQr): void {
  const { url, qr_data_url, expires_time, duration_hours, store, compatibility } = code;
  const explanation = expires_time
    ? 'This QR stops working at the selected expiry time. It can also be revoked or disabled.'
    : 'This QR has no automatic expiry. It can only be stopped by revoking it or disabling this feature.';
  // Has to run before the buttons are wired below, because `onPress` looks them up by id and
  // expects to find them.
  modal({
    title: tr('Guest QR'),
    subtitle: `${store.name} · ${guestQrLifetime(duration_hours)}`,
    subtitleIsName: true,
    wide: true,
    body: html`<div class="guest-qr">
      <figure>
        <img src="${PICTURE.test(qr_data_url) && qr_data_url}" alt="${tr('Guest ordering QR code')}">
        <figcaption>${expires_time ? `${tr('Expires')} ${dateTime(expires_time)}` : tr('Never expires')}</figcaption>
      </figure>
      <div>
        <span class="eyebrow">Cashier-issued dine-in access</span>
        <h3>Give this QR to your customer</h3>
        <p>${tr(explanation)}</p>
        <label class="labelled-field"><span>Customer link</span><span class="field"><input id="guest-qr-link" readonly value="${url}"></span></label>
        ${raw(settings.qrCompatibilityPanel(compatibility, true))}
        <div class="guest-qr-actions">
          <button type="button" class="button primary" id="copy-guest-qr">Copy link</button>
          <button type="button" class="button" id="download-guest-qr">Download QR</button>
          <button type="button" class="button danger" id="revoke-guest-qr">Revoke now</button>
        </div>
      </div>
    </div>`,
    footer: html`<button type="button" class="button" id="close-guest-qr">Done</button>`,
  });
  onPress('close-guest-qr', () => closeModal());
  onPress('copy-guest-qr', async button => {
    await settings.copyStoreQrUrl(url, button);
    toast('Customer link copied.');
  });
  onPress('download-guest-qr', () => download(code));
  onPress('revoke-guest-qr', button => revoke(code, button));
}

/**
 * Awaits whatever `act` returns, so a rejected promise ends in the same notice as a direct throw.
 * An action that works asynchronously must therefore return its promise, as the calls above do.
 */
function onPress(id: string, act: (button: HTMLButtonElement) => unknown): void {
  const button = $<HTMLButtonElement>(`#${id}`)!;
  button.addEventListener('click', async () => {
    try {
      await act(button);
    } catch (failure) {
      toast((failure as Error).message, 'error');
    }
  });
}

/**
 * Decodes the picture already held in the data address and hands it to the platform bridge as a
 * PNG file.
 */
async function download({ public_id, qr_data_url }: TemporaryGuestQr): Promise<void> {
  const picture = new Blob([new Uint8Array(fromBase64(PICTURE.exec(qr_data_url)?.[1] ?? ''))], { type: 'image/png' });
  await globalThis.POSBridge!.saveFile(picture, `guest-qr-${public_id}.png`);
}

async function revoke({ public_id }: TemporaryGuestQr, button: HTMLButtonElement): Promise<void> {
  // A press while a revocation is running does nothing, and nothing is sent until the cashier
  // confirms.
  if (button.disabled || !confirm(tr(QUESTION))) return;
  await withButtonOff(button, async () => {
    const address = `/api/temporary-guest-qr/${encodeURIComponent(public_id)}/revoke`;
    await api(address, { method: 'POST', body: '{}' });
    toast('Guest QR revoked.');
    // The cashier may have closed this dialog while waiting. Closing without the check could hit
    // another dialog opened since.
    if (button.isConnected) closeModal();
    const config = state.posData?.guestQrConfig;
    // `issue` lists a new code as active, so the list is emptied to keep the generator from still
    // showing the revoked one that way.
    if (config) config.recent = [];
  });
}
