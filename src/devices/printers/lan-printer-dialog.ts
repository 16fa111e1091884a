/*
 * Adds or edits a printer reached by network address, either in the cashier profile or, with
 * registerOnly, among the register's own receipt printers. Opening the dialog binds the address
 * editor, the first-plan fields and the discovery panel; after that, value() turns the form into a
 * device record for both testing and saving. Tests go through the printer bridge where there is
 * one and otherwise through the service, but register-only work stops without the bridge. A save
 * in the profile replaces the device and, for a new printer, may add its first plan.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { PrinterDevice } from '../../shared/records';
import type { SentTo } from '../../shared/requests/service';
import { fieldIn } from '../../shared/screen/fields';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import {
  registerPrinterAppRequired,
  registerPrinterDescription,
  registerPrinterSave,
  registerReceiptPrinters,
} from '../printer-bindings';
import { newPrinterId, printerDevices, replacePrinterDevice } from '../printer-records';
import { printerBridge } from '../printer-targets';
import { bindNewPrinterAssignment, newPrinterAssignment, newPrinterAssignmentFields } from './first-plan-fields';
import { bindLanPrinterDiscovery, lanPrinterDiscoveryPanel } from './lan-printer-discovery';
import { type Rerender, shownDestination } from './printer-destination';
import {
  commonValues,
  openPrinterDialog,
  optionalField,
  type PrinterSave,
  paperWidthField,
  printerSoundField,
} from './printer-dialog';
import {
  bindPrinterIpEditor,
  type IpEditor,
  notPrivateAddress,
  printerIpEditor,
  privateLanPrinterAddress,
} from './printer-ip-editor';
import { outletName, printTestTicket, TEST_SENT } from './test-ticket';

/** A printer that was found before the dialog opened. */
export interface DetectedPrinter {
  name?: string;
  host?: string;
  port?: number;
}

interface LanDialogOptions {
  deviceId?: string | undefined;
  registerOnly?: boolean;
  detected?: DetectedPrinter | undefined;
}

/**
 * Used when no port was detected and when the port field is blank or 0.
 */
const RAW_PORT = 9100;

export function openLanPrinterDialog(
  rerender: Rerender,
  { deviceId, registerOnly = false, detected = {} }: LanDialogOptions = {},
): void {
  // Read once at opening, so a register-only save uses the store and user of that moment even if
  // the state changes while the dialog is open.
  const { storeId, boot, cashierProfile } = state;
  const userId = boot?.user.id;
  const destination = shownDestination();
  const saved = registerOnly ? registerReceiptPrinters().devices : cashierProfile && printerDevices(cashierProfile);
  // An id that is not found, or that belongs to another type of printer, leaves this undefined,
  // and the dialog then adds a new printer.
  const known = deviceId ? saved?.find(({ id, type }) => id === deviceId && type === 'lan') : undefined;
  // The new id is made once here, so repeated tests and the final save all speak of the same
  // device.
  const device: PrinterDevice = known ?? {
    id: newPrinterId(),
    name: detected.name ?? '',
    type: 'lan',
    host: detected.host ?? '',
    port: detected.port ?? RAW_PORT,
    paper_width: '58',
    sound_after_print: false,
  };
  // A first plan is offered only for a new printer in the profile; an edited one keeps the plans
  // it has.
  const withPlan = !known && !registerOnly;
  let address: IpEditor;

  const form = openPrinterDialog({
    title: tr(known ? 'Edit Wi-Fi / LAN printer' : 'Add Wi-Fi / LAN printer'),
    subtitle: subtitle(),
    body: html`<div>${raw(printerIpEditor(device.host))}${raw(lanPrinterDiscoveryPanel(registerOnly))}</div>
      <div>${raw(aboutFields(device))}${raw(withPlan && newPrinterAssignmentFields(destination))}</div>`,
    save: 'Save printer',
    rerender,
    // Works on its argument, because form has no value until openPrinterDialog has returned.
    bind(opened) {
      address = bindPrinterIpEditor(opened);
      bindNewPrinterAssignment(opened);
      const [host, port, name] = ['host', 'port', 'name'].map(field => fieldIn(opened, field));
      bindLanPrinterDiscovery(opened, { host: host!, port: port!, name: name! }, registerOnly);
    },
    test,
    prepare,
  });

  function subtitle(): string {
    if (registerOnly) return registerPrinterDescription();
    const how = tr('Use automatic discovery or enter the private printer address manually.');
    return known ? how : `${how} ${tr(`It will be assigned to ${destination} printing when saved.`)}`;
  }

  // Later entries win: fields the form does not show survive from device, the form's values lie
  // over them, and the type and the non-network ids are then fixed. A blank port reads as 0 and so
  // becomes 9100.
  function value(): PrinterDevice {
    // Must come before the fields are read, so that host is taken after the address editor has
    // been synced.
    address.sync();
    const common = commonValues(form);
    const host = fieldIn(form, 'host').value;
    return {
      ...device,
      ...common,
      // A name that came of the address follows it.
      name: isNamed(common.name) ? common.name : nameAt(host),
      type: 'lan',
      host,
      port: Number(fieldIn(form, 'port').value) || RAW_PORT,
      device_id: '',
      vendor_id: null,
      product_id: null,
    };
  }

  // Tells a typed name from one built by nameAt. If the saved host ended in 20, the name is still
  // the one built from it, and the host now ends in 21, the name is rebuilt. With the host
  // unchanged, or for a new printer, a filled name stays as it is.
  function isNamed(name: string): boolean {
    return !!name && !(known?.host && known.host !== fieldIn(form, 'host').value && name === nameAt(known.host));
  }

  // Tests what the form holds now, saved or not. A register-only printer without the bridge fails
  // before the service is asked.
  async function test(): Promise<string> {
    const printer = value();
    if (printerBridge()) {
      const target = { transport: 'tcp', host: printer.host!, port: printer.port! } as const;
      const lines = [outletName(), 'LAN PRINTER TEST', 'Connection successful'];
      return printTestTicket(target, lines, !!printer.sound_after_print);
    }
    if (registerOnly) throw new Error(registerPrinterAppRequired());
    await printServiceTestPage(printer);
    return TEST_SENT;
  }

  function prepare(): PrinterSave | { error: string } {
    const printer = value();
    if (registerOnly) {
      // The bridge is checked before the address, so without it that message comes first even when
      // the address is wrong too.
      if (!printerBridge()) return { error: registerPrinterAppRequired() };
      if (!privateLanPrinterAddress(printer.host!)) return { error: notPrivateAddress() };
      return registerPrinterSave(printer, storeId, userId);
    }
    // The form is read now, before the save runs; update then needs only these values and the
    // printers it is given.
    const addPlan = withPlan && newPrinterAssignment(form, printer, destination);
    return {
      update(printers) {
        // The device goes in before the plan that is to use it.
        replacePrinterDevice(printer, printers, known);
        if (addPlan) addPlan(printers);
      },
      success: withPlan ? 'Printer saved and assigned.' : 'Printer settings saved.',
    };
  }
}

/**
 * isNamed compares against this exact text, so a change of wording or of language makes earlier
 * built names count as typed ones.
 */
function nameAt(host: string): string {
  return `${tr('LAN printer')} ${host}`;
}

/** The service prints from its own network, for a page without the app. */
export async function printServiceTestPage(printer: PrinterDevice): Promise<void> {
  const test: SentTo<'POST /api/cashier-profile/printer-test'> = { store_id: state.storeId, printer };
  await api('/api/cashier-profile/printer-test', { method: 'POST', body: JSON.stringify(test) });
}

function aboutFields(device: PrinterDevice): Markup {
  // The standard port is shown as a blank field and value() turns it back: 9100 becomes '' and
  // then 9100 again, while 9101 stays visible.
  const port = device.port === RAW_PORT ? '' : device.port;
  const name = html`<input name="name" maxlength="120" value="${device.name}" data-no-translate placeholder="${tr('Example: Kitchen bar')}">`;
  return html`${raw(optionalField('Printer name', name))}
    <div class="field-pair">
      ${raw(optionalField('Port', html`<input type="number" inputmode="numeric" name="port" min="1024" max="65535" step="1" value="${port}" placeholder="9100">`, 'Blank uses raw ESC/POS port 9100.'))}
      ${raw(paperWidthField(device.paper_width))}
    </div>
    ${raw(printerSoundField(device.sound_after_print))}`;
}
