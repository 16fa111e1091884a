/*
 * Builds the markup of the form in which a device is entered by hand: a hidden id, two lists for
 * purpose and connection method, and the fields that depend on those choices. Dependent fields are
 * wrapped in an element that carries the transport or the roles they belong to. Nothing is hidden
 * here; the form's own code reads these marks and shows or disables each part. That code also
 * finds fields by name, so a name changed here must be changed there.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import { type FieldOptions, labelled, selectField, textField } from '../../../shared/screen/fields';
import { tr } from '../../../shell/texts/language';
import type { ManualHardwareConnection } from '../../manual-hardware-records';
import { addressFormat } from '../../scanner/lan-scanner-form';
import { thermalPaperWidthOptions } from '../../thermal-paper-widths';

const ROLES: readonly [role: ManualHardwareConnection['role'], label: string][] = [
  ['printer', 'Receipt / kitchen / label printer'],
  ['drawer', 'Cash drawer controller'],
  ['display', 'Customer LCD / LED display'],
  ['scanner', 'Barcode scanner'],
  ['other', 'Other POS peripheral'],
];

/**
 * The form code also checks a found device's transport against this list before choosing it. The
 * order counts: the first row is the list's starting value, so an untouched form begins with lan.
 */
export const TRANSPORTS: readonly [transport: ManualHardwareConnection['transport'], label: string][] = [
  ['lan', 'LAN / Wi-Fi / Ethernet'],
  ['bluetooth', 'Bluetooth'],
  ['usb', 'USB'],
  ['display', 'Android / browser display'],
  ['keyboard', 'Keyboard / HID scanner'],
];

/** What the form asks. A part belongs to one way to connect, or to some purposes. */
export function manualFields(): Markup {
  // Only the labels are translated; the values go into the stored record and are compared in code,
  // so they must stay as they are. The first row is the starting choice, which means a list may
  // not be empty.
  const list = (name: string, label: string, rows: readonly (readonly [string, string])[]) =>
    selectField(
      { name, label: tr(label), value: rows[0]![0] },
      rows.map(([value, text]) => ({ value, label: tr(text) })),
    );
  const widths = html`<span class="field"><select name="paper_width">${raw(thermalPaperWidthOptions())}</select></span>`;
  const widthHint = tr('Auto-detected when the model is known; always available as a manual override.');
  // The hidden id starts empty. It gets a value when the form is first read or when a saved
  // connection is loaded for editing, and that value decides whether a save adds an entry or
  // replaces one.
  return html`<input type="hidden" name="id">
    ${raw(list('role', 'Device purpose', ROLES))}
    ${raw(list('transport', 'Connection method', TRANSPORTS))}
    ${raw(textField({ name: 'name', label: tr('Device name'), required: true, isName: true, placeholder: tr('Kitchen printer or customer display'), more: html`maxlength="120"` }))}
    ${raw(forRoles('printer drawer', labelled(tr('Thermal paper width'), widths, widthHint)))}
    ${raw(of('lan', textField({ name: 'host', label: tr('Private IPv4 address'), placeholder: '192.168.1.88', more: addressFormat() })))}
    ${raw(of('lan', numberField({ name: 'port', label: tr('TCP port'), value: 9100, hint: tr('Common: ESC/POS 9100, IPP 631, web display 80/443.') }, [1, 65_535])))}
    ${raw(
      of(
        'bluetooth',
        textField({
          name: 'address',
          label: tr('Bluetooth address or browser device ID'),
          placeholder: 'AA:BB:CC:DD:EE:FF',
          hint: tr('Android requires an already-paired address. In a browser, leave blank to choose a device.'),
          more: html`maxlength="160" autocomplete="off"`,
        }),
      ),
    )}
    ${raw(of('usb', numberField({ name: 'vendorId', label: tr('USB vendor ID'), placeholder: '1208' }, [0, 65_535])))}
    ${raw(of('usb', numberField({ name: 'productId', label: tr('USB product ID'), placeholder: '514' }, [0, 65_535])))}
    ${raw(of('usb', numberField({ name: 'deviceId', label: tr('Android USB device ID (optional)'), placeholder: tr('Shown by automatic detection'), hint: tr('Leave IDs blank in a browser to choose a USB device.') })))}
    ${raw(of('display', numberField({ name: 'displayId', label: tr('Display ID (optional)'), placeholder: tr('Use the first external display'), hint: tr('Detected Android displays provide this automatically.') }, [0])))}
    ${raw(of('keyboard', html`<p class="note">${tr('Keyboard-wedge scanners need no saved address. Test them in the barcode scanner field below.')}</p>`))}`;
}

function of(transport: ManualHardwareConnection['transport'], field: Markup): Markup {
  return html`<div data-of-transport="${transport}">${raw(field)}</div>`;
}

/**
 * Role names are separated by single spaces because the reader splits on a space: "printer drawer"
 * becomes printer and drawer, so the paper width is shown for either of them, whatever the
 * transport.
 */
function forRoles(roles: string, field: Markup): Markup {
  return html`<div data-of-roles="${roles}">${raw(field)}</div>`;
}

/**
 * A bound that is left out produces no attribute: [0] sets a minimum of 0 and no maximum, and no
 * range sets neither. The test is against undefined because 0 is falsy and a minimum of 0 would
 * otherwise be lost. The limits replace a "more" given in the options.
 */
function numberField(options: FieldOptions, [min, max]: [min?: number, max?: number] = []): Markup {
  const limits = html`inputmode="numeric" step="1"${raw(min !== undefined && html` min="${min}"`)}${raw(max !== undefined && html` max="${max}"`)}`;
  return textField({ ...options, more: limits }, 'number');
}
