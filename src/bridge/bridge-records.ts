/** Where to print, as the app addresses it. */
export type PrinterTarget =
  | { transport: 'builtin'; deviceId: string }
  | { transport: 'tcp'; host: string; port: number }
  | { transport: 'usb'; deviceId?: string; vendorId?: number; productId?: number }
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

/** What the app says about itself; it may leave out any of it. */
export interface BridgeCapabilities {
  posCloudRead?: boolean;
  posCloudFinanceRead?: boolean;
  bridgeVersion?: number | string;
  androidApi?: number;
  androidVersion?: string;
  manufacturer?: string;
  brand?: string;
  model?: string;
  device?: string;
  localIp?: string;
  screenWidthPx?: number;
  screenHeightPx?: number;
  densityDpi?: number;
  proxyServer?: string;
}

export type PermissionName =
  | 'bluetooth'
  | 'bluetoothConnect'
  | 'location'
  | 'localNetwork'
  | 'nearbyWifi'
  | 'photos'
  | 'notifications'
  | 'camera'
  | 'usb';

export type PermissionMap = Partial<
  Record<
    PermissionName,
    { granted: boolean /** Enough for a printer already chosen. */; connect?: { granted: boolean } }
  >
>;

export interface PermissionResult {
  allGranted?: boolean;
  granted?: boolean;
  permissions?: PermissionMap;
}

/** What the screen that faces the customer shows. */
export interface CustomerDisplaySnapshot {
  version: 1;
  updated_at: number;
  store_key: string;
  store_logo_url: string;
  stage: 'idle' | 'checkout' | 'partial';
  store_name: string;
  order_number: string;
  table_name: string;
  member_name: string;
  lines: { name: string; detail: string; quantity: number; line_total: number; state: 'placed' | 'current' }[];
  subtotal: number;
  discount: number;
  tax_fees: number;
  rounding: number;
  total: number;
  paid: number;
  due: number;
}

export interface CustomerDisplayContent {
  /** The address of the page that the app opens on the display. */
  path: string;
  displayId?: number;
  data: CustomerDisplaySnapshot;
}
