import type { KitchenRevision } from '../../shared/records';
import type { ReceiptData } from '../document/receipt-data';
import { withRegisterReceiptPrinter } from './printer-target';

/** The document that this page shows and prints. */
export interface ShownDocument {
  data: ReceiptData;
  /** The kitchen changes to print. */
  selection: KitchenRevision | null;
}

/** Fits print data to this register's printers, and kitchen changes to the plan that the data is for. */
export function shownDocument(
  given: ReceiptData,
  selection: KitchenRevision | null,
  forKitchen: boolean,
): ShownDocument {
  const data = withRegisterReceiptPrinter(given, forKitchen);
  const { document, profile } = data;
  const hasDriver = document.type === 'label' && profile?.printer_device?.printer_language === 'system';
  return {
    data: hasDriver ? { ...data, profile: { ...profile, printer: { ...profile.printer, mode: 'system' } } } : data,
    selection: changesOf(document.kitchen_revision_line_ids, selection),
  };
}

function changesOf(lineIds: number[] | undefined, selection: KitchenRevision | null): KitchenRevision | null {
  if (!Array.isArray(lineIds)) return selection;
  const covered = lineIds.map(Number);
  const changes = selection?.changes?.filter(({ line_id }) => covered.includes(Number(line_id)));
  if (!selection || !changes?.length) throw new Error('No kitchen changes match this printer plan.');
  return { ...selection, changes };
}

/** The document in each of its print languages, in the order in which they print; stickers have none. */
export function languageCopies(data: ReceiptData): ReceiptData[] {
  const all = globalThis.NalvoPrintRenderer!.printLanguages(data);
  const languages = data.document.type === 'label' ? all.slice(0, 1) : all;
  return languages.map(language => ({ ...data, profile: { ...data.profile, print_language_override: language } }));
}
