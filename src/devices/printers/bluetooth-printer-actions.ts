/*
 * Runs the connect, replace and release buttons of a Bluetooth printer's card. A printer with a
 * known address is connected through the app at once; otherwise somebody chooses one, and its
 * address is stored before the card is drawn anew. Each action takes a scope at its start and asks
 * `current()` again after waiting, so that an answer that comes late is not stored or announced in
 * the wrong place. The pressed button is disabled meanwhile, which also keeps a second press from
 * starting the same work.
 */
import { androidPosHost } from '../../shell/android-host';
import { toast } from '../../shell/dialogs/notices';
import { state } from '../../shell/state';
import { languageText, tr } from '../../shell/texts/language';
import { bindPrinter, registerPrinterAppRequired, registerPrinterSave } from '../printer-bindings';
import {
  bluetoothPrinterAddress,
  bluetoothPrinterRecord,
  bridgePrinterTarget,
  printerBridge,
} from '../printer-targets';
import { saveCashierSettings } from '../settings-autosave';
import {
  confirmBluetoothPrinterConnection,
  notConnected,
  requireBluetoothPrinterPermission,
} from './bluetooth-connection';
import { chooseBluetoothPrinter } from './bluetooth-printer-chooser';
import {
  bluetoothConnected,
  bluetoothConnecting,
  bluetoothPairingPrompt,
  bluetoothPrinterScope,
  bluetoothPrinterStatus,
  connectLabel,
  type PrinterScope,
  updateBluetoothPrinterState,
} from './bluetooth-printer-state';
import { chooseBrowserPrinter, isChoiceClosed } from './browser-bluetooth';
import type { Rerender } from './printer-destination';

interface ConnectOptions {
  /** Another printer shall take this one's place. */
  chooseDevice?: boolean;
  /**
   * Looks the printer up among those saved on this register, and saves it back there instead of
   * binding a printer of the outlet.
   */
  registerOnly?: boolean;
}

/** Connects a printer's card: by its known address, else by the printer that somebody chooses. */
export async function connectBluetoothPrinter(
  id: string,
  rerender: Rerender,
  button: HTMLButtonElement,
  { chooseDevice = false, registerOnly = false }: ConnectOptions = {},
): Promise<void> {
  const scope = bluetoothPrinterScope();
  const printer = bluetoothPrinterRecord(id, registerOnly);
  if (!printer || !scope.current() || button.disabled) return;
  const label = button.textContent;
  button.disabled = true;
  button.textContent = bluetoothConnecting();
  try {
    // Also null in a browser or when no address is known, so these cases end in the choice below
    // as well.
    const target = chooseDevice ? null : bridgePrinterTarget(printer);
    if (target?.transport === 'bluetooth') {
      await requireBluetoothPrinterPermission();
      const showPairing = () => {
        button.textContent = bluetoothPairingPrompt();
      };
      // Answers undefined when nobody waits for it any more; then no success is announced.
      if (await confirmBluetoothPrinterConnection(target, scope, { showPairing })) toast(bluetoothConnected());
    } else if (await chooseAndKeep(id, registerOnly, scope)) await rerender(false);
  } catch (failure) {
    if (scope.current() && !isChoiceClosed(failure)) toast((failure as Error).message, 'error');
  } finally {
    // Drawing the card anew may have taken this button out of the page.
    if (button.isConnected) {
      button.disabled = false;
      button.textContent = chooseDevice ? label : tr(connectLabel(bluetoothPrinterStatus(printer)));
    }
  }
}

/**
 * True only once the choice is stored, which is what makes the caller redraw. False ends quietly;
 * failures are thrown for the caller to show.
 */
async function chooseAndKeep(id: string, registerOnly: boolean, scope: PrinterScope): Promise<boolean> {
  const inApp = !!printerBridge();
  // A browser can choose only for the outlet's printers, and not inside the Android app, where a
  // missing bridge asks for an update instead.
  if (!inApp && (registerOnly || androidPosHost())) throw new Error(registerPrinterAppRequired());
  const chosen = inApp ? await chooseBluetoothPrinter(scope) : await chooseBrowserPrinter();
  if (!chosen || !scope.current()) return false;
  const address = inApp ? bluetoothPrinterAddress(chosen) : (chosen.device_id ?? '');
  if (!address) throw notConnected();
  // Read again, because the printer may have been changed or removed while somebody was choosing.
  const printer = bluetoothPrinterRecord(id, registerOnly);
  if (!printer) return false;
  // The same address under each name that the readers of bindings and printer records look for.
  const ids = { address, deviceId: address, device_id: address };
  const { storeId, userId } = scope;
  if (registerOnly) registerPrinterSave({ ...printer, ...ids }, storeId, userId).saveLocal();
  else {
    // Outside the POS the outlet's record is saved first; if that fails, this tablet gets no
    // binding either.
    if (state.route !== 'pos' && !(await keepAddress(id, address))) return false;
    if (!scope.current()) return false;
    const binding = { type: 'bluetooth', name: chosen.name || printer.name, ...ids, paper_width: printer.paper_width };
    // Uses the outlet from the scope, so the binding lands with the outlet where the action began.
    bindPrinter(id, binding, storeId);
  }
  toast(inApp ? 'Bluetooth printer connected and saved on this POS.' : 'Saved on this POS');
  return true;
}

/** In the back office the address belongs to the outlet. */
function keepAddress(id: string, address: string): Promise<boolean> {
  return saveCashierSettings({
    notify: false,
    updatePrinters({ devices = [] }) {
      // Searches the list handed over for saving, not the card's copy. If the printer is no longer
      // there, nothing is added in its place.
      const device = devices.find(row => row.id === id && row.type === 'bluetooth');
      if (device) device.device_id = address;
    },
  });
}

/** Lets go of a printer, so that another tablet can have it. */
export async function disconnectBluetoothPrinter(
  id: string,
  button: HTMLButtonElement,
  registerOnly = false,
): Promise<void> {
  const scope = bluetoothPrinterScope();
  const target = bridgePrinterTarget(bluetoothPrinterRecord(id, registerOnly));
  if (!target || !scope.current() || button.disabled) return;
  button.disabled = true;
  try {
    // The new state is noted even when the person has moved on, since the connection has changed
    // regardless; only the notice depends on the scope.
    updateBluetoothPrinterState(await printerBridge()!.disconnectBluetoothDevice(target));
    if (scope.current()) toast(languageText(RELEASED));
  } catch (failure) {
    if (scope.current()) toast((failure as Error).message, 'error');
  } finally {
    button.disabled = false;
  }
}

const RELEASED = {
  en: 'Printer released. The other tablet can now connect.',
  id: 'Printer telah diputus. Tablet lain sekarang dapat menghubungkannya.',
  'zh-CN': '已断开打印机，其他平板现在可以连接。',
};
