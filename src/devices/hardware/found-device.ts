import type { FoundDevice } from '../../bridge/bridge-records';
import { titleCase } from '../../shell/texts/name-text';

/** A device as a scan found it, or as somebody entered it. Which fields it has depends on where it comes from. */
export interface DiscoveredDevice extends Partial<FoundDevice> {
  /** Tells the device from the others in the list. */
  _key?: string;
  type?: string;
  label?: string;
  factoryName?: string;
  classificationConfidence?: string;
  /** What the suggested paper width was taken from. */
  paperWidthSource?: string;
  // older apps
  device_id?: string | number;
  vendor_id?: number | null;
  product_id?: number | null;
  // screens of a browser
  isCurrent?: boolean;
  availWidth?: number;
  availHeight?: number;
}

export type HardwareRole = 'printer' | 'drawer' | 'display' | 'scanner' | 'other';

const CATEGORIES: Record<string, [label: string, role: HardwareRole]> = {
  printer: ['Printer', 'printer'],
  cash_drawer: ['Cash drawer', 'drawer'],
  display: ['POS display', 'display'],
  customer_display: ['Customer display', 'display'],
  barcode_scanner: ['Barcode scanner', 'scanner'],
  input_device: ['HID / input device', 'scanner'],
  bluetooth_device: ['Bluetooth device', 'other'],
  usb_device: ['USB device', 'other'],
  network_device: ['Network device / display controller', 'other'],
  peripheral: ['POS peripheral', 'other'],
};

export interface HardwareClassification {
  category: string;
  label: string;
  confidence: string;
}

const NETWORKS = ['lan', 'tcp', 'wifi', 'ethernet'];
const PRINTER_PORTS = [515, 631, 9100];
// classes of USB devices
const [HUMAN_INPUT, PRINTING] = [3, 7];

interface Signs {
  device: DiscoveredDevice;
  transport: string;
  /** All that its names say, in small letters. */
  words: string;
  classes: number[];
}

/** What tells a kind of device; the first that fits counts. */
const RULES: readonly [category: string, confidence: string, fits: (signs: Signs) => boolean][] = [
  ['display', 'high', ({ device, transport }) => transport === 'display' && !!(device.isDefault || device.isCurrent)],
  [
    'customer_display',
    'high',
    ({ transport, words }) =>
      transport === 'display' || /(customer|pole).*display|\blcd\b|led display|monitor/.test(words),
  ],
  ['cash_drawer', 'high', ({ words }) => words.includes('drawer')],
  [
    'printer',
    'high',
    ({ device, transport, words, classes }) =>
      classes.includes(PRINTING) ||
      /printer|thermal|receipt|label|esc.?pos/.test(words) ||
      (NETWORKS.includes(transport) && PRINTER_PORTS.includes(Number(device.port))),
  ],
  ['barcode_scanner', 'high', ({ words }) => /barcode|scanner|scan engine/.test(words)],
  ['input_device', 'medium', ({ classes }) => classes.includes(HUMAN_INPUT)],
  ['bluetooth_device', 'low', ({ transport }) => transport === 'bluetooth'],
  ['usb_device', 'low', ({ transport }) => transport === 'usb'],
  ['peripheral', 'low', () => true],
];

/** What kind of device it is: as the app says, or as far as its names and ports tell. */
export function cashierHardwareClassification(device: DiscoveredDevice = {}): HardwareClassification {
  const { category, categoryLabel, classificationConfidence } = device;
  if (category) {
    const label = categoryLabel || CATEGORIES[category]?.[0] || titleCase(category);
    return { category, label, confidence: classificationConfidence || 'medium' };
  }
  const signs: Signs = {
    device,
    transport: (device.transport || device.type || '').toLowerCase(),
    words: [device.name, device.manufacturer, categoryLabel].join(' ').toLowerCase(),
    classes: [device.deviceClass, ...(device.interfaceClasses ?? [])].map(Number),
  };
  const [found, confidence] = RULES.find(([, , fits]) => fits(signs))!;
  return { category: found, label: CATEGORIES[found]![0], confidence };
}

/** What it can do at a register. */
export function cashierHardwareRoleFor(device: DiscoveredDevice): HardwareRole {
  return CATEGORIES[cashierHardwareClassification(device).category]?.[1] ?? 'other';
}

export function cashierHardwareTransportFor({ transport, type }: Pick<DiscoveredDevice, 'transport' | 'type'>): string {
  const name = (transport || type || 'lan').toLowerCase();
  return NETWORKS.includes(name) ? 'lan' : name;
}
