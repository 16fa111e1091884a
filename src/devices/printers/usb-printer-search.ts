/*
 * Finds connected USB printers and gets permission to use one, through the Android app's bridge or
 * else the browser's own USB access. A search draws a row for each device; choosing a row asks for
 * leave where needed and hands the device to the dialog. Searching, authorizing and saving exclude
 * each other through the disabled state of the buttons, which is the only lock. The dialog may
 * close during any wait, so results are checked against that before they are used. Differing field
 * names are brought into one shape on the way.
 */
import type { FoundDevice } from '../../bridge/bridge-records';
import { draw, html, raw } from '../../shared/page/html';
import type { PaperWidth } from '../../shared/records';
import { $, $$ } from '../../shell/dom';
import { languageText, tr } from '../../shell/texts/language';
import { registerPrinterAppRequired } from '../printer-bindings';
import { printerBridge } from '../printer-targets';
import { type StatusTone, setPrinterDialogStatus } from './printer-dialog';

/**
 * Kept as the English key, because the dialog compares its translation with the name field to tell
 * whether somebody typed there.
 */
export const DEFAULT_NAME = 'USB receipt printer';
/** A printer that was just plugged in takes a moment to be seen. */
const SECOND_LOOK_MS = 700;

/** How this tablet reaches a USB printer. The app names the ids in one way, printer records in the other. */
export interface UsbBinding {
  type: 'usb';
  name: string;
  paper_width: PaperWidth;
  paper_width_confidence: string;
  paper_width_source: string;
  /**
   * Always a string, and empty when the device gave no id.
   */
  device_id: string;
  /**
   * The same id in the type the app used, left out when there is none.
   */
  deviceId?: string | number;
  vendor_id: number | null;
  vendorId: number | null;
  product_id: number | null;
  productId: number | null;
}

/** A device as the app or the browser found it; older apps have names of their own for some fields. */
export type FoundUsb = Partial<FoundDevice> & {
  device_id?: string | number;
  vendor_id?: number;
  product_id?: number;
  paper_width?: string | number;
  paperWidthConfidence?: string;
  paperWidthSource?: string;
};

/**
 * Brings both spellings into one record and writes the vendor and product ids under each. Since ??
 * is used, an id of 0 is kept; an empty name does fall through to the product name and then the
 * default.
 */
export function usbBindingFromDevice(device: FoundUsb): UsbBinding {
  const deviceId = device.deviceId ?? device.device_id;
  const vendor = device.vendorId ?? device.vendor_id ?? null;
  const product = device.productId ?? device.product_id ?? null;
  return {
    type: 'usb',
    name: device.name || device.productName || tr(DEFAULT_NAME),
    paper_width: String(device.paperWidthMm ?? device.paper_width ?? '58') as PaperWidth,
    paper_width_confidence: device.paperWidthConfidence ?? '',
    paper_width_source: device.paperWidthSource ?? '',
    device_id: String(deviceId ?? ''),
    ...(deviceId !== undefined && { deviceId }),
    vendor_id: vendor,
    vendorId: vendor,
    product_id: product,
    productId: product,
  };
}

interface UsbSearch {
  registerOnly: boolean;
  lookNow: boolean;
  /**
   * Called once access is granted, never for a device that was merely listed.
   */
  found: (device: FoundUsb) => void;
}

/**
 * The small part of WebUSB used here, declared by hand.
 */
type BrowserUsb = {
  getDevices(): Promise<BrowserUsbDevice[]>;
  requestDevice(options: { filters: object[] }): Promise<BrowserUsbDevice>;
};
interface BrowserUsbDevice {
  productName?: string;
  vendorId: number;
  productId: number;
}

/** Finds what is plugged in, and asks Android for the use of it: one step at a time, none while the dialog saves. */
export function connectUsbSearch(form: HTMLFormElement, { registerOnly, lookNow, found }: UsbSearch): void {
  const detectButton = $<HTMLButtonElement>('#usb-detect', form)!;
  // Looked up in the whole document, not in the form, since its disabled state is also how a
  // running save is noticed.
  const saveButton = $<HTMLButtonElement>('#printer-save')!;
  const list = $('.found-devices', form)!;
  const line = $('.connection .printer-status', form);
  const tell = (message: string, tone: StatusTone, detail?: string) =>
    setPrinterDialogStatus(line, message, tone, detail);
  const isOpen = () => form.isConnected;
  // A closed dialog counts as busy, so a late click starts nothing.
  const isBusy = () => !isOpen() || detectButton.disabled || saveButton.disabled;
  const setBusy = (busy: boolean) => {
    // Read afresh each time, as the rows may have been redrawn since the last call.
    const uses = $$<HTMLButtonElement>('button', list);
    for (const button of [detectButton, saveButton, $<HTMLButtonElement>('#printer-test'), ...uses])
      if (button) button.disabled = busy;
  };

  detectButton.addEventListener('click', () => void detect({ choose: true }));
  // The automatic look never opens the browser's chooser, because requestDevice is allowed only
  // after a user's action such as a click.
  if (lookNow) void detect({ again: true });

  async function detect({ again = false, choose = false }): Promise<void> {
    if (isBusy()) return;
    setBusy(true);
    detectButton.textContent = tr('Detecting…');
    draw(list, html``);
    tell('Looking for connected USB printers…', 'busy');
    try {
      const devices = printerBridge() ? await scan(again) : await browserDevices(choose);
      // The dialog may have been closed during the search; its list and status line then no longer
      // matter.
      if (!isOpen()) return;
      // Three outcomes: devices are shown, an empty list gets the message below, and undefined
      // means the search has already said why.
      if (devices?.length) show(devices);
      else if (devices)
        tell(
          registerOnly
            ? languageText(NO_PRINTER)
            : 'No USB printer is connected. You can save this setup now and detect the printer later.',
          'empty',
        );
    } catch (failure) {
      const { name, message } = failure as Error;
      // WebUSB rejects with this name when the chooser is closed without a choice, which is no
      // failure of the cable or printer.
      if (name === 'NotFoundError') tell('USB selection closed. Select Detect connected USB to try again.', 'empty');
      else tell('USB detection failed. Check the cable and try again.', 'error', message);
    } finally {
      // Runs on every way out, or the save button would stay disabled after an error.
      setBusy(false);
      detectButton.textContent = tr('Detect connected USB');
    }
  }

  async function scan(again: boolean): Promise<FoundUsb[]> {
    const look = async () => (await printerBridge()!.scanDevices({ transports: ['usb'] })).devices ?? [];
    const devices = await look();
    // A second look, 700 ms later, is for the automatic search with an empty result. A click on
    // the button gets its answer after one look.
    if (devices.length || !again) return devices;
    await new Promise(done => setTimeout(done, SECOND_LOOK_MS));
    return isOpen() ? look() : [];
  }

  /** Nothing when it has said itself why there are none. */
  async function browserDevices(choose: boolean): Promise<FoundUsb[] | undefined> {
    // A register's own printer must be reached through the app, so browser access is not even
    // tried.
    if (registerOnly) {
      tell(registerPrinterAppRequired(), 'error');
      return undefined;
    }
    const { usb } = navigator as { usb?: BrowserUsb };
    if (!usb) {
      tell('Use the Kuvo POS Android app to detect a connected USB printer. You can save this setup now.', 'empty');
      return undefined;
    }
    // The chooser gives one device, wrapped to match the list of those the user has allowed
    // before. Either way the browser has already granted access, which is why permissionGranted is
    // set to true.
    const devices = choose ? [await usb.requestDevice({ filters: [] })] : await usb.getDevices();
    return devices.map(({ productName, vendorId, productId }) => ({
      name: productName || tr('USB printer'),
      vendorId,
      productId,
      permissionGranted: true,
    }));
  }

  function show(devices: FoundUsb[]): void {
    const rows = devices.map(device => {
      const { vendor_id, product_id, name } = usbBindingFromDevice(device);
      // Only an explicit false is labelled as lacking permission. When the app doesn't say, the
      // row reads as available, and choosing it still asks.
      const isDenied = device.permissionGranted === false;
      const ids = `${tr('Vendor')} ${vendor_id ?? '—'} · ${tr('Product')} ${product_id ?? '—'}`;
      return html`<li><span><strong data-no-translate>${device.name || device.productName ? name : tr('USB printer')}</strong><small>${ids} · ${tr(isDenied ? 'permission required' : 'available')}</small></span><button type="button" class="button">${tr(isDenied ? 'Authorize & use' : 'Use this printer')}</button></li>`;
    });
    draw(list, html`${raw(rows)}`);
    $$('button', list).forEach((button, index) => {
      // Buttons and devices are matched by position, so each row must hold exactly one button and
      // keep the order of the list.
      button.addEventListener('click', () => void authorize(devices[index]!));
    });
    tell('USB printer detected. Select it to connect.', 'success');
  }

  async function authorize(device: FoundUsb): Promise<void> {
    if (isBusy()) return;
    setBusy(true);
    const bridge = printerBridge();
    try {
      // Anything but a clear yes is asked about when there is a bridge. In the browser, the device
      // is used as it is.
      const allowed = bridge && device.permissionGranted !== true ? await askLeave(bridge, device) : device;
      // After a refusal the rows stay, so the user can pick the printer again.
      if (!allowed || !isOpen()) return;
      found(allowed);
      tell(
        bridge
          ? 'USB access granted. You can print a test page or save this printer.'
          : 'USB access granted in this browser. You can save this printer.',
        'success',
      );
      draw(list, html``);
    } catch (failure) {
      tell('Could not connect to the USB printer.', 'error', (failure as Error).message);
    } finally {
      setBusy(false);
    }
  }

  async function askLeave(
    bridge: NonNullable<ReturnType<typeof printerBridge>>,
    device: FoundUsb,
  ): Promise<FoundUsb | undefined> {
    tell('Approve USB access in the Android prompt.', 'busy');
    const { granted, device: allowed } = await bridge.requestUsbPermission(device);
    // The answer's fields win over the scanned ones, as the app may know more after the grant;
    // what it leaves out is kept from the scan.
    if (granted) return { ...device, ...allowed, permissionGranted: true };
    const message = registerOnly
      ? 'USB access was denied. Select the printer again and tap Allow.'
      : 'USB access was denied. Choose the printer to try again, or save and connect later.';
    tell(message, 'error');
    return undefined;
  }
}

const NO_PRINTER = {
  en: 'Android did not detect a USB printer. Turn it on, reconnect the USB cable or OTG adapter, then tap Detect connected USB.',
  id: 'Android tidak mendeteksi printer USB. Nyalakan printer, sambungkan kembali kabel USB atau adaptor OTG, lalu tekan Deteksi USB.',
  'zh-CN': 'Android 未检测到 USB 打印机。请开启打印机，重新连接 USB 线或 OTG 转接器，然后重新检测。',
};
