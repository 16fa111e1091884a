/*
 * Runs the dialog that adds, edits or connects a USB printer, either for the whole outlet or for
 * this register alone. The form holds what is typed, while a separate binding holds how this
 * tablet reaches the printer; a successful search fills both. Testing and saving then read the two
 * together. An outlet printer may be saved without a binding, a register's own may not. Users who
 * can't edit the outlet's printers save just the binding.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import { printerTarget } from '../../shared/printing/printer-bindings';
import type { PrinterDevice } from '../../shared/records';
import { fieldIn, textField } from '../../shared/screen/fields';
import { $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { languageText, tr } from '../../shell/texts/language';
import { ticket } from '../../subsystems';
import {
  bindPrinter,
  cashierPrinterBindings,
  registerPrinterAppRequired,
  registerPrinterDescription,
  registerPrinterSave,
  registerReceiptPrinters,
} from '../printer-bindings';
import { newPrinterId, printerDevices, replacePrinterDevice } from '../printer-records';
import { bluetoothPrinterAddress, printerBridge } from '../printer-targets';
import type { Rerender } from './printer-destination';
import {
  commonValues,
  openPrinterDialog,
  optionalField,
  type PrinterSave,
  paperWidthField,
  printerSoundField,
  statusLine,
} from './printer-dialog';
import { outletName, printTestTicket } from './test-ticket';
import { syncUsbPrinterAssignments, usbAssignments, usbPrinterDestinationFields } from './usb-printer-assignments';
import {
  connectUsbSearch,
  DEFAULT_NAME,
  type FoundUsb,
  type UsbBinding,
  usbBindingFromDevice,
} from './usb-printer-search';

/** Widths that are taken over from a printer; what prints labels for parcels says so of itself more often than it is true. */
const REPORTED_WIDTHS = ['57', '58', '76', '80'];
/**
 * These two tell one model from another, and the search's result is compared with the saved
 * printer by them.
 */
const MODEL_FIELDS = ['vendor_id', 'product_id'] as const;
/** What each tablet knows of its own connection. */
const OWN_FIELDS = ['device_id', ...MODEL_FIELDS] as const;

interface UsbDialogOptions {
  deviceId?: string | undefined;
  /** Looks for the printer as soon as the dialog is there. A new one is always looked for. */
  autoDetect?: boolean;
  /**
   * Works on this register's own printers instead of the outlet's, and leaves out the
   * destinations.
   */
  registerOnly?: boolean;
}

/** Adds a USB printer, or changes one. The outlet's can be saved before there is a cable. */
export function openUsbPrinterDialog(
  rerender: Rerender,
  { deviceId, autoDetect = false, registerOnly = false }: UsbDialogOptions = {},
): void {
  // Taken when the dialog opens, so that a later save still names the outlet and user it was
  // opened for, even if the state has moved on.
  const { storeId, boot, cashierProfile } = state;
  const userId = boot?.user.id;
  const saved = registerOnly ? registerReceiptPrinters().devices : cashierProfile && printerDevices(cashierProfile);
  // An id that is unknown or belongs to another type of printer gives nothing here, and the dialog
  // then adds a new printer under a new id.
  const known = deviceId ? saved?.find(({ id, type }) => id === deviceId && type === 'usb') : undefined;
  const device: PrinterDevice = known ?? {
    id: newPrinterId(),
    name: tr(DEFAULT_NAME),
    type: 'usb',
    paper_width: '58',
    sound_after_print: false,
    device_id: '',
    vendor_id: null,
    product_id: null,
  };
  /** Whoever may not change the outlet's printers still connects this tablet to them. */
  const connectOnly = !!known && !registerOnly && !ticket.posSettingsEditable();
  // A register's own printer carries its connection in its record. For the outlet's printers it is
  // kept apart, by outlet and printer id, since every tablet has its own.
  const stored = known && (registerOnly ? known : cashierPrinterBindings(state.storeId)[known.id]);
  // Shared by the search, the test and the save. It starts with the stored connection and is
  // replaced when a found printer is taken.
  let binding = stored as UsbBinding | undefined;

  const form = openPrinterDialog({
    title: tr(known ? 'Edit USB printer' : 'Add USB printer'),
    subtitle: subtitle(!!known, registerOnly),
    body: usbForm(device, { registerOnly, isBound: !!binding, isNew: !known }),
    save: 'Save USB printer',
    rerender,
    bind(opened) {
      const isOwn = ({ name }: HTMLInputElement) => OWN_FIELDS.some(field => field === name);
      const shared = $$<HTMLInputElement>('input, select', opened).filter(field => !isOwn(field));
      // In connect-only mode the name, width and sound can be seen but not changed; the id fields
      // stay open because they describe this tablet's connection.
      for (const field of shared) field.disabled = connectOnly;
    },
    test,
    prepare: () => (registerOnly ? prepareOwn() : prepareOutlet()),
  });
  // The search needs the form's buttons and list, so it starts after the dialog exists. A saved
  // printer is looked for at once only on request.
  connectUsbSearch(form, { registerOnly, lookNow: !known || autoDetect, found: take });

  function take(chosen: FoundUsb): void {
    const model = usbBindingFromDevice(chosen);
    binding = model;
    // A missing id empties its field, where String(null) would write the word "null"; an id of 0
    // is kept as "0".
    for (const field of OWN_FIELDS) fieldIn(form, field).value = String(model[field] ?? '');
    if (connectOnly) return;
    const name = fieldIn(form, 'name');
    const typed = name.value.trim();
    // The printer's own name replaces an empty field or the untouched default, never a name
    // somebody typed.
    if (!typed || typed === tr(DEFAULT_NAME)) name.value = model.name;
    // The width of a saved printer was somebody's choice. Another model in its place may lose the amounts with it.
    const isOther = MODEL_FIELDS.some(field => known?.[field] != null && known[field] !== model[field]);
    // An id that was never saved doesn't count as a difference. A printer saved without a cable,
    // with both ids null, therefore keeps its chosen width when it is first connected.
    if (known && !isOther) return;
    // A reported '80' is taken over, while '110' is not in the list and becomes '58'.
    fieldIn(form, 'paper_width').value = REPORTED_WIDTHS.includes(model.paper_width) ? model.paper_width : '58';
  }

  function value(): PrinterDevice {
    // An empty field has to become null here, since Number('') would give 0, which reads as a real
    // id.
    const idIn = (field: string) => {
      const typed = fieldIn(form, field).value.trim();
      return typed ? Number(typed) : null;
    };
    // Connect-only leaves the shared fields disabled, so their values come from the saved record
    // and not from the form.
    const common = connectOnly ? device : commonValues(form);
    // Later entries win: the saved record, then the common fields, then what is fixed for USB and
    // the ids typed in the form. Fields the form doesn't show survive an edit this way.
    return {
      ...device,
      ...common,
      name: common.name || tr(DEFAULT_NAME),
      type: 'usb',
      host: '',
      port: 9100,
      device_id: fieldIn(form, 'device_id').value.trim(),
      vendor_id: idIn('vendor_id'),
      product_id: idIn('product_id'),
    };
  }

  async function test(): Promise<string> {
    if (!printerBridge()) throw new Error(registerPrinterAppRequired());
    const printer = value();
    // With a binding, just the type goes along and the binding supplies the connection; without
    // one, the ids in the form have to do.
    const target = printerTarget(binding ? { type: 'usb' } : printer, binding, bluetoothPrinterAddress);
    if (!target) throw new Error(tr(detectFirst(registerOnly)));
    const lines = [outletName(), 'USB PRINTER TEST', printer.name, 'Connection successful'];
    return printTestTicket(target, lines, !!printer.sound_after_print);
  }

  // Both the app and a binding are required, because a printer of this register alone has no use
  // without a connection here.
  function prepareOwn(): PrinterSave | { error: string } {
    if (!printerBridge()) return { error: registerPrinterAppRequired() };
    if (!binding) return { error: languageText(AUTHORIZE_FIRST) };
    // The form is spread last, so its name, width and snake-case ids win over the binding's, whose
    // remaining fields stay.
    return registerPrinterSave({ ...binding, ...value() }, storeId, userId);
  }

  function prepareOutlet(): PrinterSave | { error: string } {
    const printer = value();
    // A fixed copy, because the callbacks below run later and the shared variable could have been
    // replaced by then. It also lets the type checker rely on the checks made here.
    const bound = binding;
    if (connectOnly) {
      if (!bound) return { error: languageText(AUTHORIZE_FIRST) };
      return {
        // Saves on this tablet alone; there is no update of the outlet's printers on this path.
        saveLocal: () => bindPrinter(printer.id, bindingOf(printer, bound), storeId),
        success: 'Authorized on this POS',
      };
    }
    // Nothing comes back when no destination is ticked, and the save stops with a message before
    // any record changes.
    const assignments = usbAssignments(form, printer, !known);
    if (!assignments) return { error: 'Select Cashier / lobby, Kitchen, or Labels for this USB printer.' };
    return {
      update(printers) {
        // The inner call runs first: the device takes its place among the printers, and the record
        // it answers is the one the plans are built from.
        syncUsbPrinterAssignments(assignments, replacePrinterDevice(printer, printers, known), printers);
      },
      success: bound
        ? 'USB printer and destinations saved.'
        : 'USB printer and destinations saved. Connect and authorize it before printing.',
      ...(bound && {
        // Added only with a binding, so a printer without a cable stores no empty connection. It
        // runs after the outlet's save and binds under the outlet it is handed.
        afterSave: (outlet: number | null) => bindPrinter(printer.id, bindingOf(printer, bound), outlet),
      }),
    };
  }
}

/** What somebody has typed over counts. */
function bindingOf(
  { name, paper_width, device_id, vendor_id = null, product_id = null }: PrinterDevice,
  binding: UsbBinding,
) {
  // The vendor and product ids come from the form under both spellings: typing 1155 sets vendor_id
  // and vendorId, and clearing the field sets both to null. The device id is different: an empty
  // field falls back to the binding's, and deviceId keeps the form in which the app gave it.
  return {
    ...binding,
    name,
    paper_width: paper_width!,
    device_id: device_id || binding.device_id || '',
    deviceId: binding.deviceId ?? device_id ?? '',
    vendor_id,
    vendorId: vendor_id,
    product_id,
    productId: product_id,
  };
}

function subtitle(isKnown: boolean, registerOnly: boolean): string {
  if (registerOnly) return registerPrinterDescription();
  return tr(
    isKnown
      ? 'Update the saved USB printer, its assignments, or reconnect it to this Android POS.'
      : 'Save the printer and its cashier or kitchen assignments now. The USB cable can be connected and authorized later.',
  );
}

/**
 * Answers the English text, which the caller puts through tr.
 */
function detectFirst(registerOnly: boolean): string {
  return registerOnly
    ? 'Connect the USB printer and choose Detect connected USB before testing.'
    : 'Connect the USB printer and choose Detect connected USB before testing. The setup can still be saved.';
}

function usbForm(
  device: PrinterDevice,
  { registerOnly, isBound, isNew }: { registerOnly: boolean; isBound: boolean; isNew: boolean },
): Markup {
  const hint = tr(
    'Turn on the printer and connect the USB cable. Select Detect connected USB, then allow access if Android asks.',
  );
  // False for a register's own printer, and filtered out where the hint is joined, so no stray
  // word is shown.
  const noNeed = !registerOnly && tr('No printer is required to save this setup.');
  const waiting = registerOnly ? 'Waiting for a USB printer.' : 'Not connected yet. Save now, connect later.';
  const status = isBound
    ? 'This printer was authorized on this POS. You can reconnect it or save the existing setup.'
    : waiting;
  // USB vendor and product ids are 16-bit numbers, hence the limit of 65535.
  const number = (name: 'vendor_id' | 'product_id') =>
    html`<input type="number" inputmode="numeric" name="${name}" min="0" max="65535" step="1" value="${device[name]}" placeholder="${tr('Filled after detection')}">`;
  const note = registerOnly
    ? languageText(REGISTER_NOTE)
    : tr(
        'The printer profile and assignments are saved for the outlet. Android USB permission is local to this POS tablet and is requested only when a printer is connected.',
      );
  // The search finds its button, list and status line by the id and classes used here. Renaming
  // #usb-detect or .found-devices breaks it as soon as the dialog opens.
  const connection = html`<section class="connection">
      <h3>${tr('USB connection')}</h3>
      <button type="button" class="button" id="usb-detect">${tr('Detect connected USB')}</button>
      <p class="quiet">${[hint, noNeed].filter(Boolean).join(' ')}</p>
      ${raw(statusLine(status))}
      <ul class="found-devices"></ul>
    </section>`;
  const about = html`<div class="field-pair">
      ${raw(textField({ name: 'name', label: tr('Printer name'), value: device.name || tr(DEFAULT_NAME), required: true, isName: !isNew, placeholder: tr('Example: Cashier and kitchen USB'), more: html`maxlength="120"` }))}
      ${raw(paperWidthField(device.paper_width))}
    </div>
    ${raw(printerSoundField(device.sound_after_print))}`;
  const ids = html`<div class="field-pair">
      ${raw(optionalField('Android device ID', html`<input name="device_id" maxlength="160" value="${device.device_id}" placeholder="${tr('Filled after detection')}">`))}
      <small class="beside-field">${tr('May change after disconnecting; vendor and product IDs are used as a fallback.')}</small>
      ${raw(optionalField('USB vendor ID', number('vendor_id')))}
      ${raw(optionalField('USB product ID', number('product_id')))}
    </div>`;
  const noteLine = html`<p class="note">${note}</p>`;
  // A new printer passes no id to the destination fields, which then tick the destination being
  // shown. Its fresh id would match no plan and leave every box empty.
  return registerOnly
    ? html`<div>${raw(connection)}${raw(noteLine)}</div><div>${raw(about)}${raw(ids)}</div>`
    : html`<div>${raw(connection)}${raw(about)}${raw(ids)}</div><div>${raw(usbPrinterDestinationFields(isNew ? undefined : device.id))}${raw(noteLine)}</div>`;
}

const REGISTER_NOTE = {
  en: 'Turn the printer on, select it, and allow USB access in Android. The connection is saved here for this outlet.',
  id: 'Nyalakan printer, pilih perangkatnya, lalu izinkan akses USB di Android. Koneksi disimpan di POS ini untuk outlet ini.',
  'zh-CN': '开启打印机，选择设备，并在 Android 中允许 USB 访问。连接保存在本机。',
};
const AUTHORIZE_FIRST = {
  en: 'Connect and authorize a USB printer before saving.',
  id: 'Hubungkan printer USB dan izinkan akses sebelum menyimpan.',
  'zh-CN': '保存前请连接打印机并允许 USB 访问。',
};
