/*
 * Draws the settings tab for scanners and connects its controls. A status is read, turned into
 * markup and then bound, in this order, as binding looks for controls that are already drawn. A
 * change goes to the bridge through configureNativeBarcodeScanner, which stores the new status and
 * has the tab drawn again, so the controls show what the app holds rather than what was clicked.
 * The test area at the bottom is filled from elsewhere when a scan arrives.
 */
import type { BarcodeScannerStatus, ExternalScanner } from '../../bridge/bridge-records';
import { html, type Markup, raw } from '../../shared/page/html';
import { type Choice, selectField, switchField } from '../../shared/screen/fields';
import { androidPosHost } from '../../shell/android-host';
import { $, $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { ticket } from '../../subsystems';
import { panelHead, settingRows } from '../settings/settings-card';
import type { SettingsTab } from '../settings/settings-tab';
import { scanBarcodeWithCamera } from './camera-scan';
import { bindLanScanner, cashierLanBarcodeScannerMarkup } from './lan-scanner-form';
import {
  barcodeScannerModeAllows,
  configureNativeBarcodeScanner,
  redrawScanners,
  refreshNativeBarcodeScannerStatus,
} from './scanner-status';

/** Which scanners this device listens to, and a place to try them. */
export const scannerTab: SettingsTab<BarcodeScannerStatus | null> = {
  key: 'scanner',
  label: 'Barcode scanner',
  ofDevice: true,
  note: 'Scanner choices are device-local. Product barcodes remain controlled in Backoffice.',
  offered: androidPosHost,
  // Unforced, this may answer with the status that is already stored, without asking the app.
  read: ({ force }) => refreshNativeBarcodeScannerStatus(force),
  content: (_view, status) => cashierBarcodeScannerSettingsMarkup(status),
  bind: panel => bindScanner(panel),
  // None of it is the outlet's.
  follow() {},
};

type Mode = NonNullable<BarcodeScannerStatus['mode']>;

/**
 * The texts stay in English here and pass through tr when they are drawn.
 */
const SOURCES: readonly [mode: Mode, title: string, text: string][] = [
  ['external', 'USB / external scanner', 'Captures a selected keyboard-wedge scanner without relying on field focus.'],
  ['camera', 'Built-in camera', 'Opens a one-shot camera scanner when the cashier taps Scan with camera.'],
  ['both', 'USB + camera', 'Keep both scanner choices available on this register.'],
];

export function cashierBarcodeScannerSettingsMarkup(status: BarcodeScannerStatus | null): Markup {
  const head = panelHead(
    'Device input',
    'Barcode scanner',
    'Scan Backoffice-configured item, option, variant, and combo barcodes directly into the current order.',
  );
  // Null means that there is no app to ask, while a status with an error means that the app was
  // asked and failed. The first gets a hint to install it, the second a button to retry.
  return html`${raw(head)}${raw(status ? scannerCards(status) : withoutApp())}`;
}

function withoutApp(): Markup {
  const text = 'Install and open the Android POS APK to configure USB/HID and built-in camera scanning.';
  return settingRows([html`<p>${tr(text)}</p>`]);
}

function scannerCards(status: BarcodeScannerStatus): Markup {
  // After a failed read the other fields are mere fillers, such as enabled: false. Switches drawn
  // from them would show settings that the app never reported, so the message stands alone.
  if (status.error)
    return settingRows([
      html`<div class="setting-line"><p class="wrong" data-no-translate>${status.error}</p>${raw(again('Retry detection'))}</div>`,
    ]);
  const { enabled = false, mode = 'both' } = status;
  // The network scanner's form has a field named "enabled" as well, so bindScanner finds this
  // switch by its data-setting. Without that attribute it would be drawn but save nothing.
  const master = switchField({
    name: 'enabled',
    label: tr('Enable barcode scanner'),
    on: enabled,
    hint: tr('This preference is stored only on this Android POS device.'),
    more: html`data-setting="scanner.enabled"`,
  });
  return html`${raw(settingRows([master, sources(mode, enabled)]))}
    ${raw(settingRows([externalScanner(status), camera(status), cashierLanBarcodeScannerMarkup(status)]))}
    ${raw(settingRows([liveTest()]))}`;
}

/**
 * While scanning is off, the choices can't be changed, but the chosen one stays marked.
 */
function sources(chosen: Mode, enabled: boolean): Markup {
  const choices = SOURCES.map(
    ([mode, title, text]) =>
      html`<label class="choice"><input type="radio" name="mode" value="${mode}" data-setting="scanner.${mode}"${mode === chosen && ' checked'}${!enabled && ' disabled'}><span>${raw(ticket.controlIcon(mode === 'camera' ? 'barcode' : 'usb'))}<span><strong>${tr(title)}</strong><small>${tr(text)}</small></span></span></label>`,
  );
  return html`<fieldset class="explained-choices"><legend>${tr('Scanning source')}</legend><div>${raw(choices)}</div></fieldset>`;
}

function externalScanner(status: BarcodeScannerStatus): Markup {
  // Without a saved device the value is empty, which is the value of the first choice, detection
  // by name.
  const { externalDevices: found = [], selectedDeviceId = '' } = status;
  const count = found.length
    ? `${found.length} external keyboard/HID device${found.length === 1 ? '' : 's'} detected.`
    : 'No external keyboard/HID scanner is connected.';
  const choices: Choice[] = [
    { value: '', label: tr('Auto-detect devices named as barcode scanners') },
    ...found.map(device => ({ value: device.id, label: scannerName(device), isName: true })),
  ];
  // The last argument is the label for a saved id that isn't among the choices. An unplugged
  // scanner thus stays visible as the selected one instead of seeming to have been reset to
  // detection.
  const list = selectField(
    {
      name: 'selectedDeviceId',
      label: tr('Scanner device'),
      value: selectedDeviceId,
      hint: tr(
        'Generic “USB Keyboard” scanners must be selected explicitly, so a normal physical keyboard is never captured by mistake.',
      ),
      disabled: !barcodeScannerModeAllows(status, 'external'),
      more: html`data-setting="scanner.device"`,
    },
    choices,
    tr('Saved scanner · currently disconnected'),
  );
  return html`<div class="scanner-source">
    <div class="setting-line">
      <div><h3>${tr('External scanner')}</h3><p class="quiet">${tr(count)} ${tr('Standard HID scanning does not require raw USB permission.')}</p></div>
      ${raw(again('Refresh devices'))}
    </div>
    ${raw(list)}
  </div>`;
}

/**
 * Gives, for instance, "Reader · USB · Scanner detected". Whether a device looks like a scanner
 * changes just these words; it can be selected either way.
 */
function scannerName({ name, transport, likelyScanner }: ExternalScanner): string {
  const kind = transport === 'usb' ? 'USB' : tr('External');
  return [name, kind, tr(likelyScanner ? 'Scanner detected' : 'Select explicitly')].join(' · ');
}

function camera(status: BarcodeScannerStatus): Markup {
  const { available, permissionGranted } = status.camera ?? {};
  const ready = permissionGranted
    ? 'Camera ready. Images are processed on-device and are never saved.'
    : 'Permission will be requested only when you test or use the camera scanner.';
  // A missing permission doesn't disable the button, because scanBarcodeWithCamera asks for it
  // when pressed. Only a missing camera or a mode that excludes it does.
  const usable = !!available && barcodeScannerModeAllows(status, 'camera');
  return html`<div class="setting-line">
    <div><h3>${tr('Built-in camera')}</h3><p class="quiet">${tr(available ? ready : 'No camera was detected on this device.')}</p></div>
    <button type="button" class="button" id="test-camera"${!usable && ' disabled'}>${raw(ticket.controlIcon('barcode'))}<span>${tr('Test camera scan')}</span></button>
  </div>`;
}

/**
 * showBarcodeScannerTestResult finds the result line by its id. Drawing the tab again brings back
 * the waiting text.
 */
function liveTest(): Markup {
  return html`<div class="live-test">
    <h3>${tr('Live scanner test')}</h3>
    <p class="quiet">${tr('Scan here from this settings page. The barcode will be matched against the current outlet but will not be added to an order.')}</p>
    <p id="scanner-result" class="test-result" role="status">${tr('Waiting for a USB, Bluetooth HID, LAN or camera scan.')}</p>
  </div>`;
}

/**
 * Stands in the error card or beside the external scanner, depending on the status. bindScanner
 * finds it by its attribute in both cases.
 */
function again(label: string): Markup {
  return html`<button type="button" class="button" data-scanners-again>${tr(label)}</button>`;
}

/**
 * The listeners hang on the controls themselves, so this has to run for each newly drawn panel.
 * Selectors that find nothing are fine: the error card has neither switches nor a test button.
 */
function bindScanner(panel: HTMLElement): void {
  const onChange = (selector: string, save: (control: HTMLInputElement) => unknown) => {
    for (const control of $$<HTMLInputElement>(selector, panel))
      control.addEventListener('change', () => void save(control));
  };
  // Each control sends just its own key. If the app refuses, the tab is drawn again from the
  // stored status and the control goes back.
  onChange('[data-setting="scanner.enabled"]', ({ checked }) => configureNativeBarcodeScanner({ enabled: checked }));
  onChange('[name="mode"]', ({ value }) => configureNativeBarcodeScanner({ mode: value as Mode }));
  onChange('[name="selectedDeviceId"]', ({ value }) => configureNativeBarcodeScanner({ selectedDeviceId: value }));
  for (const button of $$('[data-scanners-again]', panel))
    button.addEventListener('click', () => {
      // Has to be emptied before drawing: an unforced read would otherwise return the old status,
      // and the app wouldn't be asked again.
      state.barcodeScannerStatus = null;
      void redrawScanners();
    });
  const test = $<HTMLButtonElement>('#test-camera', panel);
  // True keeps the code out of the order. The button is handed over to be disabled and relabelled
  // while the camera is open.
  test?.addEventListener('click', () => void scanBarcodeWithCamera(true, test));
  bindLanScanner(panel);
}
