/*
 * Draws and runs the card that makes this device the outlet's main register or a POS Lite, and
 * that takes the main register's address by hand. The markup has two halves: the mode, which is
 * redrawn with each report, and the address form, which is left alone in between. `bindDeviceMode`
 * wires both once they are on the page. A switch goes from the button through a check for unsynced
 * work and a PIN dialog to `offline.changeDeviceMode`, and the view is redrawn after the
 * neighbours are joined again.
 */
import type { PosPeerStatus } from '../../../bridge/bridge-records';
import { html, type Markup, raw } from '../../../shared/page/html';
import { fieldIn, textField } from '../../../shared/screen/fields';
import { formDialog } from '../../../shared/screen/form-dialog';
import { withSubmitOff } from '../../../shell/dialogs/busy-button';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { services } from '../../../shell/services';
import { page, state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import type { SettingsView } from '../settings-tab';

/**
 * Fills the port field when the status has no manual port, and stands in at submit when the field
 * is empty.
 */
const PORT = 8766;

/* This card is in Indonesian for everybody: the words that outlets with several registers use among themselves. */

/** Which register of the outlet this device is, and where the main one stands. Nothing where the app can't do it. */
export function cashierDeviceModeMarkup(status: PosPeerStatus): Markup {
  // With no card there is no address form either, and `bindDeviceMode` copes with that.
  if (!offline.nativeLanSupported()) return html``;
  return html`<section class="card cashier-settings-card device-mode" data-no-translate lang="id">
    <div data-part="mode">${raw(modeMarkup(status))}</div>
    ${raw(addressForm(status))}
  </section>`;
}

/** What follows the app's reports; the address, which somebody may be typing, stays as it is. */
export function modeMarkup({ listenPort }: PosPeerStatus): Markup {
  const isLite = offline.zazavevoRequired();
  const { mainReachable, reason } = page.zazavevoPresence.status ?? {};
  // Only a Lite register searches. Before any presence report `status` is missing and
  // `mainReachable` undefined, which counts as not found; a main register shows as on whatever the
  // report says.
  const searching = isLite && !mainReachable;
  const found = isLite ? 'Terhubung ke POS utama' : 'POS utama siap untuk perangkat di outlet ini';
  return html`<header><p class="eyebrow">Perangkat ini</p><h3>${isLite ? 'POS Lite' : 'POS utama'}</h3>
      <p class="quiet">Menu, meja, pengaturan, dan pesanan disimpan di perangkat ini. POS Lite menggunakan POS utama melalui LAN; server digunakan sebagai jalur cadangan saat POS utama tidak ditemukan.</p></header>
    <div class="mode-state" data-on="${String(!searching)}">
      <div><strong>${searching ? 'Mencari POS utama · data lokal tetap tersimpan' : found}</strong>
        <small>${reason || `Alamat LAN mengikuti penemuan otomatis. Port POS ini: ${listenPort ?? 'belum aktif'}.`}</small></div>
      ${raw(switchButton(isLite))}
    </div>`;
}

function switchButton(isLite: boolean): Markup {
  if (isAdmin()) return html`<span class="quiet">Akun admin tetap menjadi POS utama.</span>`;
  return html`<button type="button" class="button" data-device-mode>${isLite ? 'Keluar POS Lite' : 'Jadikan POS Lite'} · PIN admin</button>`;
}

function isAdmin(): boolean {
  // The prefix includes the underscore, so a role of plain `admin` does not count. Without a
  // session the chain gives undefined, and the comparison turns that into false.
  return state.boot?.user.role.startsWith('admin_') === true;
}

function addressForm({ manualHost, manualPort }: PosPeerStatus): Markup {
  const host = textField({
    name: 'host',
    label: 'IP POS utama (opsional)',
    value: manualHost ?? '',
    placeholder: '192.168.1.20',
    more: html`inputmode="decimal" autocomplete="off" data-always-open`,
  });
  const port = textField(
    {
      name: 'port',
      label: 'Port',
      value: manualPort ?? PORT,
      more: html`min="1" max="65535" step="1" inputmode="numeric" data-always-open`,
    },
    'number',
  );
  return html`<form class="main-address" data-main-address>
    ${raw(host)}${raw(port)}<button type="submit" class="button">Simpan IP / cari POS utama</button>
    <small>Alamat DHCP ditemukan otomatis melalui mDNS. Untuk subnet berbeda, jaringan harus mengizinkan rute atau relay mDNS; IP manual juga dapat digunakan.</small>
  </form>`;
}

export function bindDeviceMode(panel: HTMLElement, view: SettingsView): void {
  // Listens on the panel because the mode half is replaced as reports come in, and a listener on
  // the button itself would go with it. The form is not replaced that way and is bound directly.
  panel.addEventListener('click', event => {
    if ((event.target as Element).closest('[data-device-mode]')) openDeviceModeApproval(view);
  });
  const form = $<HTMLFormElement>('[data-main-address]', panel);
  form?.addEventListener('submit', event => {
    // Keeps the browser from submitting the form itself, which would load the page anew.
    event.preventDefault();
    const host = fieldIn(form, 'host').value.trim();
    // An empty field gives `Number('')`, which is 0, and so falls back to 8766.
    const port = Number(fieldIn(form, 'port').value) || PORT;
    withSubmitOff(form, () => offline.findMainRegister(host, port))
      .then(() => (panel.isConnected ? view.redraw() : undefined))
      .catch((failure: Error) => toast(failure.message, 'notice'));
  });
}

/** Asks for an admin's PIN each time: another register then answers for this one, or no longer. */
function openDeviceModeApproval(view: Pick<SettingsView, 'redraw'>): void {
  // Checked again at the press, as the session may have changed since the button was drawn.
  if (!offline.nativeLanSupported() || isAdmin()) return;
  // A single pending order or an unfinished handover is enough to stop the switch, before any PIN
  // is asked for.
  if (offline.offlinePendingCount() > 0 || state.offlineMode.status?.lanPending) {
    toast('Selesaikan sinkronisasi atau serah-terima yang tersimpan sebelum mengganti mode.', 'notice');
    return;
  }
  // The mode to change to, not the present one: a register that is Lite now gets `main`. It is
  // fixed when the dialog opens, so the title and the request agree.
  const mode = offline.zazavevoRequired() ? 'main' : 'lite';
  const pin = textField(
    {
      name: 'pin',
      label: 'PIN admin perusahaan',
      hint: 'PIN diperlukan setiap kali masuk atau keluar dari POS Lite. Peran akun tidak berubah.',
      required: true,
      more: html`inputmode="numeric" pattern="[0-9]{4}" minlength="4" maxlength="4" autocomplete="off" autofocus`,
    },
    'password',
  );
  formDialog(services, {
    title: mode === 'lite' ? 'Jadikan perangkat ini POS Lite' : 'Keluar dari POS Lite',
    body: pin,
    cancel: 'Batal',
    submit: 'Konfirmasi',
    async save(form) {
      const field = fieldIn(form, 'pin');
      const entered = field.value;
      try {
        // The `await` matters: without it `finally` would run while the request is still under
        // way. With it the PIN is cleared once the answer is in, whether the change succeeded,
        // failed or was turned down.
        return await offline.changeDeviceMode(mode, entered);
      } finally {
        field.value = '';
      }
    },
    // A falsy answer means that nothing changed, so neither the network nor the view is touched.
    saved: changed => void (changed && settle(view)),
  });
}

async function settle(view: Pick<SettingsView, 'redraw'>): Promise<void> {
  // Comes before the redraw, so that the view is drawn with the device already joined in its new
  // mode.
  await offline.joinNeighbours();
  await view.redraw();
}
