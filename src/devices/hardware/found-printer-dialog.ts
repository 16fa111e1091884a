/*
 * Turns a printer found by a scan into a saved one. A known printer leads to the printers tab, one
 * without a usable kind of connection to the manual form, and a register with its own printer
 * setup to that setup. Otherwise the device's permission or pairing is dealt with first, and then
 * a dialog stores the printer record together with its first job. USB and Bluetooth printers are
 * finally bound to this register as well, once the record is stored.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { PaperWidth, PrinterDevice, PrintPlan } from '../../shared/records';
import { choiceField, textField } from '../../shared/screen/fields';
import { isDialogOpen } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { noteScreen } from '../../shell/late-replies';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { titleCase } from '../../shell/texts/name-text';
import { devices } from '../../subsystems';
import { bindPrinter, registerPrinterSetup } from '../printer-bindings';
import { newPrinterId, PLAN_LISTS, replacePrinterDevice } from '../printer-records';
import type { PrinterDestination } from '../printers/printer-destination';
import { openPrinterDialog, paperWidthField } from '../printers/printer-dialog';
import { openPrinterDeviceSetup } from '../printers/printer-setup-entry';
import { settingsOpen } from '../scanner/scanner-status';
import { askAbout } from './asked-devices';
import { appBridge } from './diagnostics-state';
import { cashierHardwareReportedName } from './discovered-list';
import { cashierHardwareTransportFor, type DiscoveredDevice } from './found-device';
import { fillCashierManualHardwareForm } from './manual/manual-form';
import { cashierHardwareSavedMatch, isPrinter } from './saved-match';

/**
 * The kinds of connection a printer record can be made for here. Names such as 'wifi' or 'tcp'
 * have already become 'lan' when they are compared with these.
 */
const KINDS = ['lan', 'usb', 'bluetooth'] as const;
type Kind = (typeof KINDS)[number];

/** Makes a found printer one of the outlet's, with its first job, or one of this register. */
export async function openDiscoveredPrinterSetup(device: DiscoveredDevice): Promise<void> {
  const saved = cashierHardwareSavedMatch(device);
  // A match of another kind doesn't stop here, so a device saved as something else can still be
  // set up as a printer.
  if (saved?.kind === 'printer' || saved?.kind === 'own') return showPrinters();
  const kind = KINDS.find(name => name === cashierHardwareTransportFor(device));
  if (!kind) return fillCashierManualHardwareForm({ ...device, role: 'printer' });
  if (registerPrinterSetup())
    return openPrinterDeviceSetup(kind, showPrinters, { registerOnly: true, detected: device });
  // Taken before the question to the device, so that it can be told afterwards whether the person
  // is still on this screen. If they have moved on, or another dialog is open, the save dialog
  // stays away and doesn't interrupt a sale.
  const isHere = noteScreen();
  try {
    if (!(await askAbout(device, () => askLeave(device, kind)))) return;
  } catch (failure) {
    toast((failure as Error).message, 'error');
    return;
  }
  // Pairing takes up to a minute, in which people go on selling.
  if (isHere() && $('#hardware-centre') && !isDialogOpen()) openSaveDialog(device, kind);
}

async function showPrinters(): Promise<void> {
  if (!settingsOpen()) return;
  state.cashierSettingsTab = 'printers';
  await devices.renderCashierSettings();
}

/** Android allows each USB device by itself, and prints only on Bluetooth devices that are paired. */
async function askLeave(device: DiscoveredDevice, kind: Kind): Promise<Partial<DiscoveredDevice>> {
  const bridge = appBridge();
  if (!bridge) return {};
  // Compared with false on purpose: a device that doesn't report the permission at all is let
  // through without a request. The same goes for bonded below.
  if (kind === 'usb' && device.permissionGranted === false) {
    const { granted } = await bridge.requestUsbPermission(device);
    if (!granted) throw new Error(tr('USB permission was denied. This printer remains unavailable.'));
    return { permissionGranted: true };
  }
  if (kind === 'bluetooth' && device.bonded === false) {
    await bridge.pairBluetoothDevice({ ...device, transport: 'bluetooth', address: device.address ?? '' });
    return { bonded: true };
  }
  return {};
}

/**
 * Text for people to recognise the connection by; nothing connects with it. A network printer
 * without a port shows 9100, the same default that printerOf stores, and a USB device with vendor
 * 12 and product 34 reads 'USB 12:34'.
 */
function endpointOf({ host, port, address, deviceId, vendorId, productId }: DiscoveredDevice, kind: Kind): string {
  if (kind === 'lan') return `${host}:${port ?? 9100}`;
  if (kind === 'bluetooth') return address || String(deviceId || 'Bluetooth');
  return vendorId ? `USB ${vendorId}:${productId}` : 'USB';
}

function openSaveDialog(device: DiscoveredDevice, kind: Kind): void {
  const [name, endpoint] = [cashierHardwareReportedName(device), endpointOf(device, kind)];
  // Made once for each dialog, not for each press, so that saving again after a failure replaces
  // the same record instead of adding a second printer.
  let id = newPrinterId();
  let destination: PrinterDestination = 'lobby';
  openPrinterDialog({
    title: tr('Save detected printer'),
    subtitle: `${name} · ${endpoint}`,
    body: fields(device, name, `${titleCase(kind)} · ${endpoint}`),
    save: 'Save & assign printer',
    narrow: true,
    async rerender() {
      // The destination is set before the tab is drawn, so the list that opens is the one that got
      // the new job.
      Object.assign(state, { cashierPrinterDestination: destination });
      await showPrinters();
    },
    prepare(form) {
      const values = new FormData(form);
      const text = (field: string) => String(values.get(field) ?? '').trim();
      const about = { name: text('name'), paper_width: text('paper_width') as PaperWidth };
      const job = text('job');
      // 'Save without assignment' has the value '', which also gives 'lobby' here. That merely
      // decides which list is shown afterwards; whether a job is added depends on the job value
      // itself.
      destination = job === 'kitchen' || job === 'label' ? job : 'lobby';
      return {
        update(printers) {
          // An earlier press may have been stored although its reply got lost, also that of a dialog which was closed since.
          id = printers.devices?.find(saved => isPrinter(device, saved))?.id ?? id;
          const printer = printerOf(device, kind, { id, ...about });
          replacePrinterDevice(printer, printers);
          const plan = firstPlan(printer, text('plan_name'));
          // The plan is first taken out of every list and then added to the chosen one. A second
          // attempt with another job therefore moves it: saved for 'lobby' and then for 'kitchen',
          // it remains in the kitchen list alone.
          for (const list of PLAN_LISTS) printers[list] = (printers[list] ?? []).filter(({ id }) => id !== plan.id);
          if (job) printers[destination] = [...(printers[destination] ?? []), plan];
        },
        success: 'Printer and assigned job saved.',
        // Runs with the id that update settled on, which may be that of an earlier record, so the
        // binding points to the stored printer. A network printer is reached by host and port and
        // needs no binding.
        afterSave: storeId =>
          kind !== 'lan' && bindPrinter(id, bindingOf(device, printerOf(device, kind, { id, ...about })), storeId),
      };
    },
  });
}

function fields(device: DiscoveredDevice, name: string, connection: string): Markup {
  // Both name fields start with the reported name and share its limit of 120 characters. The job
  // name may be emptied, in which case the plan takes the printer's name.
  const named = { value: name, isName: true, more: html`maxlength="120"` };
  return html`
    ${raw(textField({ ...named, name: 'name', label: tr('Printer name'), required: true, placeholder: tr('Example: Alcoholic beverages kitchen') }))}
    ${raw(paperWidthField(String(device.paperWidthMm) === '80' ? '80' : '58'))}
    ${raw(
      choiceField({ name: 'job', label: tr('First assigned job'), value: 'lobby' }, [
        { value: 'lobby', label: tr('Cashier / receipt') },
        { value: 'kitchen', label: tr('Kitchen / bar station') },
        { value: 'label', label: tr('Item labels') },
        { value: '', label: tr('Save without assignment') },
      ]),
    )}
    ${raw(
      textField({
        ...named,
        name: 'plan_name',
        label: tr('Job name'),
        placeholder: tr('Example: Pork-only kitchen or Cashier floor 2'),
        hint: tr(
          'Use any free-text name. Kitchen jobs can be routed by item, category, subcategory, or variant after saving.',
        ),
      }),
    )}
    <p class="note"><strong>${tr('Detected connection')}</strong> <span data-no-translate>${connection}</span><br>${tr('The reported factory/model name is kept so staff can identify this physical device later.')}</p>`;
}

function printerOf(
  { host, port, address, deviceId, vendorId, productId }: DiscoveredDevice,
  type: Kind,
  about: Required<Pick<PrinterDevice, 'id' | 'name' | 'paper_width'>>,
): PrinterDevice {
  // The id is picked by kind: Bluetooth prefers the address over the device id, and a network
  // printer gets an empty one because its host and port identify it. Fields of the other kinds are
  // blanked or set to defaults in the record, so nothing left over from the scan gets in.
  const deviceIds = { lan: '', usb: deviceId, bluetooth: address || deviceId };
  return {
    ...about,
    type,
    host: (type === 'lan' && host) || '',
    port: (type === 'lan' && port) || 9100,
    device_id: String(deviceIds[type] ?? ''),
    vendor_id: type === 'usb' ? (vendorId ?? null) : null,
    product_id: type === 'usb' ? (productId ?? null) : null,
  };
}

/** How this tablet reaches it. The app names the ids in one way, printer records in the other. */
function bindingOf(device: DiscoveredDevice, printer: PrinterDevice): object {
  const { address = '', deviceId, vendorId, productId } = device;
  const { type, name, device_id, vendor_id, product_id, paper_width } = printer;
  // Both spellings are passed on, each from its own source: the camel-case ids as the scan
  // reported them, the others as the record holds them. Bluetooth and USB ids can differ between
  // the two, as the record's are texts or null.
  return { type, name, address, deviceId, device_id, vendorId, vendor_id, productId, product_id, paper_width };
}

/**
 * A plan carries a copy of the printer's connection fields. The spread comes first so that the
 * plan's own id replaces the printer's: printer 'p1' gives the plan 'plan-p1' with printer_id
 * 'p1'. As the id follows from the printer's, repeated saves yield the same plan. The empty lists
 * mean that no item, category or variant is named yet.
 */
function firstPlan(printer: PrinterDevice, jobName: string): PrintPlan {
  return {
    ...printer,
    id: `plan-${printer.id}`,
    printer_id: printer.id,
    plan_name: jobName || printer.name,
    copies: 1,
    print_separately: false,
    print_total_order: false,
    item_ids: [],
    category_ids: [],
    variant_ids: [],
  };
}
