/*
 * Remembers the last connection status the app gave for each Bluetooth printer and shows it in
 * badges and buttons. Replies to questions and news from the app both pass through one update
 * function, which stores the status by address and then changes the matching badges in place,
 * without a redraw. The scope made here lets long steps elsewhere find out whether the outlet,
 * user and screen they began with still hold.
 */
import type { BluetoothConnection } from '../../bridge/bridge-records';
import { html, type Markup, raw } from '../../shared/page/html';
import type { PrinterBinding } from '../../shared/printing/printer-bindings';
import type { PrinterDevice } from '../../shared/records';
import { $, $$ } from '../../shell/dom';
import { noteScreen } from '../../shell/late-replies';
import { state } from '../../shell/state';
import { languageText, tr } from '../../shell/texts/language';
import { registerReceiptPrinters } from '../printer-bindings';
import { printerDevices } from '../printer-records';
import { bluetoothPrinterAddress, bridgePrinterTarget, printerBridge } from '../printer-targets';
import { cardButton } from './card-button';

/** What the app last said of each printer, by its address. */
const bluetoothPrinterStates = new Map<string, BluetoothConnection>();

/** Whom and what a step with a Bluetooth printer began for; orders that come in meanwhile don't end it. */
export interface PrinterScope {
  /**
   * As it was at the start; a later change of outlet doesn't alter it, so a save can still name
   * the outlet it was meant for.
   */
  storeId: number | null;
  userId: number | undefined;
  /**
   * Ask this again after each wait, not just once at the start.
   */
  current(): boolean;
}

/**
 * Outlet and user are captured here, and both must be set; without either the scope is over from
 * the beginning. Whether the screen is still the same is left to the check noteScreen returns.
 */
export function bluetoothPrinterScope(): PrinterScope {
  const { storeId, boot } = state;
  const userId = boot?.user.id;
  const sameScreen = noteScreen();
  return { storeId, userId, current: () => !!storeId && !!userId && sameScreen() };
}

/** The state of the printer's connection, as far as the app has told it. */
export function bluetoothPrinterStatus(printer: PrinterDevice): BluetoothConnection | undefined {
  // Undefined when nothing has been heard. A printer without an address gets the same, as an empty
  // address is not stored.
  return bluetoothPrinterStates.get(addressOf(printer));
}

/**
 * What is going on outranks connected: a connected printer in the state 'printing' shows that data
 * is being sent. No status at all reads as disconnected.
 */
function bluetoothPrinterStatusText(status: BluetoothConnection | undefined): string {
  if (status?.state === 'printing')
    return languageText({ en: 'Sending print data…', id: 'Mengirim data cetak…', 'zh-CN': '正在发送打印数据…' });
  if (status?.state === 'connecting') return bluetoothConnecting();
  return status?.connected ? bluetoothConnected() : tr('Disconnected · connect before printing');
}

export function bluetoothConnecting(): string {
  return languageText({ en: 'Connecting…', id: 'Menghubungkan…', 'zh-CN': '正在连接…' });
}

export function bluetoothConnected(): string {
  return languageText({ en: 'Connected on this POS', id: 'Terhubung di POS ini', 'zh-CN': '已在此 POS 连接' });
}

export function bluetoothPairingPrompt(): string {
  return languageText({
    en: 'Confirm the Bluetooth pairing prompt on Android…',
    id: 'Konfirmasi permintaan penyandingan Bluetooth di Android…',
    'zh-CN': '请在 Android 上确认蓝牙配对…',
  });
}

/**
 * The address in the data attribute is how updateBluetoothPrinterState finds this badge again, so
 * both must derive it alike.
 */
export function bluetoothPrinterStatusBadge(printer: PrinterDevice): Markup {
  const status = bluetoothPrinterStatus(printer);
  return html`<span class="badge ${toneOf(status)}" data-bluetooth-address="${addressOf(printer)}" title="${status?.message}">${bluetoothPrinterStatusText(status)}</span>`;
}

export function bluetoothPrinterControls(printer: PrinterDevice): Markup {
  const status = bluetoothPrinterStatus(printer);
  const connect = cardButton('bluetooth-connect', connectLabel(status), { look: status?.connected ? '' : 'primary' });
  // Disconnecting and choosing a device are the app's work, so a page without the bridge offers
  // only the first button.
  if (!printerBridge()) return connect;
  const disconnect = cardButton('bluetooth-disconnect', 'Disconnect', {
    look: '',
    disabled: !bridgePrinterTarget(printer),
  });
  return html`${raw(connect)}${raw(disconnect)}${raw(cardButton('bluetooth-choose', 'Choose device', { look: '' }))}`;
}

/** What stands on the button that connects a printer. */
export function connectLabel(status: BluetoothConnection | undefined): string {
  // Returns the English key; whoever shows it translates it.
  return status?.connected ? 'Reconnect' : 'Connect';
}

/** Takes note of what the app says, and shows it wherever the printer stands. */
export function updateBluetoothPrinterState(status: BluetoothConnection): void {
  // A missing status or one without an address is ignored, as it could not be tied to a printer.
  const address = bluetoothPrinterAddress(status ?? {});
  if (!address) return;
  bluetoothPrinterStates.set(address, status);
  // One printer may stand on the page more than once, so all badges with its address are changed.
  for (const badge of $$(`[data-bluetooth-address="${address}"]`)) {
    badge.textContent = bluetoothPrinterStatusText(status);
    badge.className = `badge ${toneOf(status)}`;
    badge.title = status.message ?? '';
    // The button is sought within the badge's own list item, so a badge has to stand inside an li.
    const connect = $<HTMLButtonElement>('[data-printer-action="bluetooth-connect"]', badge.closest('li')!);
    // A disabled button is left as it is, label included; the badge beside it has been updated
    // already.
    if (!connect || connect.disabled) continue;
    connect.textContent = tr(connectLabel(status));
    connect.classList.toggle('primary', !status.connected);
  }
}

/** Asks the app how all Bluetooth printers are doing. What it says by itself meanwhile is newer. */
export async function refreshBluetoothPrinterStates(): Promise<void> {
  const bridge = printerBridge();
  // An app whose bridge can't tell the status is simply not asked, and the stored states stand.
  if (!bridge?.getBluetoothConnectionStatus) return;
  const { current } = bluetoothPrinterScope();
  // The register's own printers count on the selling screen only; the outlet's are asked about
  // wherever its profile is loaded.
  const own = state.route === 'pos' ? (registerReceiptPrinters().devices ?? []) : [];
  const outlet = state.cashierProfile ? printerDevices(state.cashierProfile) : [];
  const printers = [...outlet, ...own].filter(({ type }) => type === 'bluetooth');
  // A printer that is both the outlet's and the register's is asked about once, and printers
  // without an address are not asked about.
  const addresses = new Set(printers.map(addressOf).filter(Boolean));
  await Promise.all(
    [...addresses].map(async address => {
      // Noted before the question so the reply can be compared. If the map holds A when asking and
      // the app reports B meanwhile, the entry is no longer A and the late reply is dropped.
      const before = bluetoothPrinterStates.get(address);
      // One printer's failure becomes null, so it neither ends the others' questions nor wipes its
      // own last state.
      const status = await bridge.getBluetoothConnectionStatus({ transport: 'bluetooth', address }).catch(() => null);
      if (status && current() && bluetoothPrinterStates.get(address) === before) updateBluetoothPrinterState(status);
    }),
  );
}

/**
 * Gives an empty string when there is no target or it isn't Bluetooth, which callers treat as no
 * address.
 */
function addressOf(printer: PrinterDevice & PrinterBinding): string {
  const target = bridgePrinterTarget(printer);
  return target?.transport === 'bluetooth' ? target.address : '';
}

function toneOf(status: BluetoothConnection | undefined): string {
  return status?.connected ? 'good' : 'warn';
}
