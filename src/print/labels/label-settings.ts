import type { PrinterDevice } from '../../shared/records';

export interface LabelSize {
  key: NonNullable<PrinterDevice['label_size']>;
  width_mm: number;
  height_mm: number;
}

export const SIZES: readonly LabelSize[] = [
  { key: '40x30', width_mm: 40, height_mm: 30 },
  { key: '60x40', width_mm: 60, height_mm: 40 },
  { key: '50x20', width_mm: 50, height_mm: 20 },
];

/** What label printers are told to print in; "system" leaves it to the driver of the operating system. */
export const LANGUAGES = ['escpos', 'tspl', 'zpl', 'cpcl', 'system'] as const;

export type LabelLanguage = (typeof LANGUAGES)[number];

/** A printer's record, or as much of it as there is. */
export type LabelPrinter = Partial<Pick<PrinterDevice, keyof LabelSettings>> | null | undefined;

export interface LabelSettings {
  label_size: LabelSize['key'];
  printer_language: LabelLanguage;
  label_dpi: 203 | 300;
  label_gap_mm: number;
}

export interface LabelGeometry extends LabelSettings {
  width_mm: number;
  height_mm: number;
  /** Dots; a multiple of 8. */
  width: number;
  /** Rows of dots. */
  height: number;
}

export function settings(device: LabelPrinter): LabelSettings {
  const gap = Number(device?.label_gap_mm ?? 2) || 0;
  return {
    label_size: sizeOf(device).key,
    printer_language: LANGUAGES.find(language => language === device?.printer_language) ?? 'escpos',
    label_dpi: Number(device?.label_dpi) === 300 ? 300 : 203,
    label_gap_mm: Math.min(6, Math.max(0, gap)),
  };
}

export function geometry(device: LabelPrinter): LabelGeometry {
  const own = settings(device);
  const { width_mm, height_mm } = sizeOf(device);
  return {
    ...own,
    width_mm,
    height_mm,
    width: Math.floor((width_mm * own.label_dpi) / 25.4 / 8) * 8,
    height: Math.round((height_mm * own.label_dpi) / 25.4),
  };
}

function sizeOf(device: LabelPrinter): LabelSize {
  return SIZES.find(({ key }) => key === device?.label_size) ?? SIZES[0]!;
}
