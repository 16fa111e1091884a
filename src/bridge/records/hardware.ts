/** Where to print, as the app addresses it. */
export type PrinterTarget =
  | { transport: 'builtin'; deviceId: string }
  | { transport: 'tcp'; host: string; port: number }
  | { transport: 'usb'; deviceId?: string | number; vendorId?: number; productId?: number }
  | { transport: 'bluetooth'; address: string };

/** One of `text`, a raster of one bit a dot, or the printer's own commands. */
export interface PrintJob {
  device: PrinterTarget;
  text?: string;
  width?: number;
  height?: number;
  rasterBase64?: string;
  dataBase64?: string;
  copies?: number;
  cut?: boolean;
  soundAfterPrint?: boolean;
  footerMarginMm?: number;
}

export interface DrawerPulse {
  device: PrinterTarget;
  pin?: 2 | 5;
  pulseMs?: 50 | 100 | 200;
}

export interface DrawerResult {
  /** False when the pulse was not sent. */
  pulsed?: boolean;
  reason?: string;
}

export interface ScanOptions {
  /** "usb", "bluetooth", "lan", "builtin", "display". */
  transports?: string[];
  lan?: { ports?: number[]; port?: number };
  bluetooth?: { activeDiscovery?: boolean; timeoutMs?: number };
}

/** A device that the app found; which fields it has depends on its kind. */
export interface FoundDevice {
  transport: string;
  id?: string;
  name?: string;
  productName?: string;
  manufacturer?: string;
  model?: string;
  category?: string;
  categoryLabel?: string;
  deviceClass?: number;
  interfaceClasses?: number[];
  paperWidthMm?: number;
  message?: string;

  // LAN
  host?: string;
  port?: number;
  latencyMs?: number;

  // Bluetooth
  address?: string;
  /** Paired with this tablet. */
  bonded?: boolean;
  discovered?: boolean;

  // USB; the built-in printer has the id "sunmi:internal"
  deviceId?: string | number;
  vendorId?: number;
  productId?: number;
  permissionGranted?: boolean;

  // displays
  displayId?: number;
  width?: number;
  height?: number;
  isDefault?: boolean;
}

export interface DeviceCheck {
  reachable?: boolean;
  latencyMs?: number;
  host?: string;
  port?: number;
  message?: string;
  permissionGranted?: boolean;
  device?: FoundDevice;
}

/** A Bluetooth device, by whichever field holds its address. */
export interface BluetoothAddress {
  address?: string;
  deviceId?: string | number;
  device_id?: string | number;
}

export interface BluetoothConnection extends BluetoothAddress {
  connected?: boolean;
  state?: string;
  message?: string;
}

export interface BarcodeScannerStatus {
  enabled?: boolean;
  mode?: 'external' | 'camera' | 'both';
  /** Empty when the app picks what calls itself a scanner. */
  selectedDeviceId?: string;
  externalDevices?: ExternalScanner[];
  camera?: { available?: boolean; permissionGranted?: boolean };
  lan?: LanScanner;
  error?: string;
}

export interface ExternalScanner {
  id: string;
  name: string;
  transport: string;
  likelyScanner?: boolean;
  vendorId?: number;
  productId?: number;
}

export interface LanScanner {
  enabled?: boolean;
  host?: string;
  port?: number;
  /** "disabled", "connecting", "connected", "reconnecting" … */
  state?: string;
  error?: string;
}

export type ScannerOptions = Partial<Pick<BarcodeScannerStatus, 'enabled' | 'mode' | 'selectedDeviceId' | 'lan'>>;

export interface BarcodeScan {
  value?: string;
  /** "camera", "lan", or any other word for an external scanner. */
  source?: string;
  cancelled?: boolean;
  error?: string;
}
