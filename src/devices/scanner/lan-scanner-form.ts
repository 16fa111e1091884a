/*
 * Draws the form for a scanner on the network, words the state of its connection and saves what
 * was entered. Binding looks the form up in the panel, so the markup must be in the page before
 * it. On submit the fields are checked here, and if none is wrong they go to the bridge as one
 * `lan` object. The status text also serves alone, to renew its line without drawing the form
 * again.
 */
import type { BarcodeScannerStatus, LanScanner } from '../../bridge/bridge-records';
import { html, type Markup, raw } from '../../shared/page/html';
import { complaintAbout, type FormField, isWrong } from '../../shared/screen/field-complaint';
import { clearFieldError, fieldIn, showFieldError, switchField, textField } from '../../shared/screen/fields';
import { $, $$ } from '../../shell/dom';
import { tr } from '../../shell/texts/language';
import { configureNativeBarcodeScanner } from './scanner-status';

/** What a field for an IPv4 address takes. */
export function addressFormat(): Markup {
  const hint = tr('Enter four numbers with points between them, such as 192.168.1.50.');
  // Each number ends at 255: the alternatives take 250 to 255, 200 to 249 and 0 to 199, so 256
  // fails. Fifteen characters are four numbers of three digits and three points.
  return html`maxlength="15" inputmode="decimal" autocomplete="off" pattern="(25[0-5]|2[0-4]\\d|1?\\d?\\d)(\\.(25[0-5]|2[0-4]\\d|1?\\d?\\d)){3}" title="${hint}"`;
}

/** A scanner on the outlet's network, to which the app connects. */
export function cashierLanBarcodeScannerMarkup({ enabled, lan }: BarcodeScannerStatus): Markup {
  if (!lan) return html`<div><p class="quiet">${tr('LAN scanning requires Android POS 1.4.42 or later.')}</p></div>`;
  const host = textField({
    name: 'host',
    label: tr('Scanner IP address'),
    value: lan.host ?? '',
    placeholder: '192.168.1.50',
    more: addressFormat(),
  });
  const port = textField(
    {
      name: 'port',
      label: tr('TCP port'),
      value: lan.port || '',
      placeholder: tr('Scanner TCP port'),
      more: html`min="1" max="65535" step="1" inputmode="numeric"`,
    },
    'number',
  );
  // With novalidate the browser doesn't hold back a wrong form, so the submit handler runs and can
  // show its own complaints.
  return html`<form id="lan-scanner" class="lan-scanner" novalidate>
    <h3>${tr('LAN scanner')}</h3>
    <p class="quiet">${tr('Connect to a scanner in TCP server mode. Use UTF-8 text ending in Enter, newline or Tab.')}</p>
    ${raw(switchField({ name: 'enabled', label: tr('Enable LAN scanner'), on: lan.enabled === true }))}
    <div class="field-pair">${raw(host)}${raw(port)}</div>
    <footer>
      <p class="quiet" id="lan-scanner-state" role="status">${barcodeLanStatusText(lan)}</p>
      <button type="submit" class="button"${!enabled && ' disabled'}>${tr('Save LAN scanner')}</button>
    </footer>
  </form>`;
}

const STATES: Record<string, string> = {
  disabled: 'Disabled',
  connecting: 'Connecting',
  connected: 'Connected',
  reconnecting: 'Reconnecting',
};

/** How the connection to the network scanner stands. */
export function barcodeLanStatusText({ state = 'disabled', error }: LanScanner = {}): string {
  // A missing state counts as disabled, but one that isn't in the table reads as Disconnected. An
  // error follows after a point: "Reconnecting · No route".
  return [tr(STATES[state] ?? 'Disconnected'), error].filter(Boolean).join(' · ');
}

export function bindLanScanner(panel: HTMLElement): void {
  const form = $<HTMLFormElement>('#lan-scanner', panel);
  form?.addEventListener('submit', event => {
    event.preventDefault();
    const [enabled, host, port] = ['enabled', 'host', 'port'].map(name => fieldIn(form, name)) as [
      HTMLInputElement,
      HTMLInputElement,
      HTMLInputElement,
    ];
    for (const field of [host, port]) {
      clearFieldError(field);
      // Must be set before isWrong looks at the fields: an empty address is a mistake while the
      // scanner is on, and fine while it is off.
      field.required = enabled.checked;
    }
    const wrong = $$<FormField>('input', form).filter(isWrong);
    for (const field of wrong.reverse()) showFieldError(field, complaintAbout(field, tr));
    if (wrong.length) return;
    // An empty port becomes 0, which the form shows as an empty field again.
    const lan = { enabled: enabled.checked, host: host.value.trim(), port: Number(port.value) };
    void configureNativeBarcodeScanner({ lan });
  });
}
