/*
 * Builds the list items for two sorts of printers: those of the outlet and those saved on this
 * register alone. Both end in card(), which writes the id and the register-only mark as data
 * attributes; the panel's click handlers read them from there. The action names given to
 * cardButton must match the keys of ACTIONS in the settings' actions. An outlet card joins the
 * shared device record with this register's own binding, so one printer can offer "Connect" on one
 * register and "Reconnect" on another.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { PrinterBinding, RegisterPrinters } from '../../shared/printing/printer-bindings';
import type { CashierProfile, PrinterDevice } from '../../shared/records';
import { state } from '../../shell/state';
import { languageText, tr } from '../../shell/texts/language';
import { titleCase } from '../../shell/texts/name-text';
import { ticket } from '../../subsystems';
import { cashierPrinterBindings, registerPrinterDescription } from '../printer-bindings';
import { bridgePrinterTarget } from '../printer-targets';
import { bluetoothPrinterControls, bluetoothPrinterStatusBadge } from './bluetooth-printer-state';
import { cardButton } from './card-button';

/**
 * A type without an entry here gets "POS" from the fallback in card().
 */
const MARKS: Record<string, string> = { lan: 'LAN', usb: 'USB', builtin: 'POS', bluetooth: 'BT' };

/** A printer of the outlet: what it is, how it stands, and what can be done with it. */
export function cashierPrinterCard(device: PrinterDevice, profile: CashierProfile): Markup {
  // Undefined while this register has no binding for the printer in the current store; the rest of
  // the card takes that as not bound.
  const binding = cashierPrinterBindings(state.storeId)[device.id] as NamedBinding | undefined;
  const kind = device.type === 'lan' ? tr('Wi-Fi / Ethernet LAN') : titleCase(device.type);
  const width = `${device.paper_width ?? 58} mm`;
  const sound = device.sound_after_print ? tr('Sound after print') : languageText(SILENT);
  const line = [kind, detailOf(device, binding), width, printerDestinationSummary(device.id, profile), sound];
  return card(device, {
    badge: statusBadge(device, !!binding),
    lines: [line.join(' · ')],
    buttons: html`${raw(ownButtons(device, !!binding))}${raw(cardButton('test', 'Test'))}${raw(cardButton('remove', 'Remove', { disabled: !ticket.posSettingsEditable() }))}`,
  });
}

/** The printers that are saved on this register only. */
export function registerReceiptPrinterCards(
  { devices = [], activeId, kitchenId }: RegisterPrinters,
  kitchenAvailable: boolean,
): Markup[] {
  return devices.map(device => {
    const isActive = device.id === activeId;
    const forKitchen = device.id === kitchenId;
    const isBluetooth = device.type === 'bluetooth';
    // Needs a bridge target. A printer that already serves the kitchen keeps its button even when
    // kitchenAvailable is false, so the assignment can still be taken off; only the line about
    // kitchen tickets is dropped then.
    const kitchen = !!bridgePrinterTarget(device) && (forKitchen || kitchenAvailable);
    const buttons = [
      isBluetooth && bluetoothPrinterControls(device),
      !isActive && cardButton('use-for-receipts', languageText(USE_FOR_RECEIPTS), { look: '' }),
      kitchen &&
        cardButton('use-for-kitchen', languageText(forKitchen ? NOT_FOR_KITCHEN : USE_FOR_KITCHEN), {
          look: '',
          pressed: forKitchen,
        }),
      ...[cardButton('test', 'Test'), cardButton('edit', 'Edit'), cardButton('remove', 'Remove')],
    ];
    return card(device, {
      registerOnly: true,
      badge: isBluetooth && bluetoothPrinterStatusBadge(device),
      lines: [
        isActive ? languageText(ACTIVE) : registerPrinterDescription(),
        ...(kitchenAvailable && forKitchen ? [languageText(KITCHEN_TICKETS)] : []),
      ],
      buttons: html`${raw(buttons)}`,
    });
  });
}

/**
 * The lines are plain strings, translated by whoever makes them; badge and buttons arrive as
 * finished markup.
 */
interface Card {
  registerOnly?: boolean;
  badge: Markup | false;
  lines: string[];
  buttons: Markup;
}

/**
 * The mark, the name and the lines carry data-no-translate, because a name is data and the lines
 * were translated before they got here.
 */
function card({ id, name, type }: PrinterDevice, { registerOnly, badge, lines, buttons }: Card): Markup {
  return html`<li data-printer="${id}"${registerOnly && ' data-register-only'}>
    <span class="device-mark" data-no-translate>${MARKS[type] ?? 'POS'}</span>
    <div class="device-text"><strong data-no-translate>${name}</strong> ${raw(badge)}${raw(lines.map(line => html`<small data-no-translate>${line}</small>`))}</div>
    <div class="device-actions">${raw(buttons)}</div>
  </li>`;
}

type NamedBinding = PrinterBinding & { name?: string };

/** Where the printer is found. */
function detailOf(device: PrinterDevice, binding: NamedBinding | undefined): string {
  const { vendor_id, product_id, device_id, name } = device;
  switch (device.type) {
    case 'lan':
      return lanAddress(device);
    case 'builtin':
      return tr('SUNMI internal service');
    case 'usb': {
      // Compares with null so that an id of 0 still counts: 1208 and 0 give "1208:0". One id alone
      // isn't enough.
      const ids = vendor_id != null && product_id != null && `${vendor_id}:${product_id}`;
      // The name from this register's binding comes first, then the id pair, then the device id.
      // With none of them, the card asks to connect later.
      return binding?.name || ids || device_id || tr('Connect later');
    }
    default:
      // Bluetooth lands here along with types that have no case of their own. The address in the
      // binding goes before the saved device id, and the printer's own name is the last resort.
      return binding?.address || device_id || binding?.name || name;
  }
}

/**
 * Without a host and port this gives "Address not set:9100" in English.
 */
export function lanAddress({ host, port }: PrinterDevice): string {
  return `${host || tr('Address not set')}:${port || 9100}`;
}

function statusBadge(device: PrinterDevice, isBound: boolean): Markup {
  if (device.type === 'bluetooth') return bluetoothPrinterStatusBadge(device);
  const texts: Record<string, string> = {
    builtin: 'Built-in printer · use Test to check paper',
    lan: 'Configured · not checked',
    usb: isBound ? 'Authorized on this POS' : 'Saved · connect and authorize',
  };
  // A LAN printer is "good" from its settings alone. Others need a binding for that: an unbound
  // USB printer is "warn", and an unbound built-in one gets no tone.
  const tone = device.type === 'lan' || isBound ? 'good' : device.type === 'usb' && 'warn';
  // checkCashierPrinter finds the badge by data-printer-status and overwrites its text and class,
  // so the attribute must hold the plain device id.
  return html`<span class="badge ${tone}" data-printer-status="${device.id}">${tr(texts[device.type])}</span>`;
}

function ownButtons(device: PrinterDevice, isBound: boolean): Markup {
  // Only Edit depends on the right to change the outlet's settings here; Check and the USB connect
  // button stay usable without it.
  const edit = cardButton('edit', 'Edit', { disabled: !ticket.posSettingsEditable() });
  switch (device.type) {
    case 'lan':
      return html`${raw(cardButton('check', 'Check', { look: '' }))}${raw(edit)}`;
    case 'usb':
      return html`${raw(cardButton('usb-connect', isBound ? 'Reconnect' : 'Connect', { look: isBound ? '' : 'primary' }))}${raw(edit)}`;
    case 'bluetooth':
      return html`${raw(bluetoothPrinterControls(device))}${raw(edit)}`;
    default:
      return edit;
  }
}

/** "Cashier + Kitchen" */
function printerDestinationSummary(deviceId: string, { printers }: CashierProfile): string {
  const destinations = [
    ['Cashier', printers.lobby],
    ['Kitchen', printers.kitchen],
    ['Label', printers.label],
  ] as const;
  // Tests whether a list has some plan for the printer, so two kitchen plans still give one
  // "Kitchen". A missing list counts as unused.
  const used = destinations.filter(([, plans]) => plans?.some(plan => plan.printer_id === deviceId));
  return used.map(([name]) => tr(name)).join(' + ') || tr('Not assigned');
}

/** Elsewhere the word means printing without a dialog. */
const SILENT = { en: 'Silent', id: 'Senyap', 'zh-CN': '静音' };
/**
 * This and the texts below are read only when a card is drawn, after the module has loaded, so
 * they may stand under the functions that use them.
 */
const ACTIVE = {
  en: 'Active for cashier receipts · This register',
  id: 'Aktif untuk struk kasir · POS ini',
  'zh-CN': '本机收银小票打印机',
};
const USE_FOR_RECEIPTS = { en: 'Use for receipts', id: 'Gunakan untuk struk', 'zh-CN': '用于小票' };
const KITCHEN_TICKETS = { en: 'Kitchen tickets on this POS', id: 'Tiket dapur di POS ini', 'zh-CN': '本机厨房小票' };
/**
 * Replaces the text below while the printer serves the kitchen. The button sends the same action
 * in both states, so the action itself has to tell them apart.
 */
const NOT_FOR_KITCHEN = { en: 'Remove kitchen assignment', id: 'Lepas dari dapur', 'zh-CN': '取消厨房打印' };
const USE_FOR_KITCHEN = { en: 'Use for kitchen', id: 'Gunakan untuk dapur', 'zh-CN': '用于厨房' };
