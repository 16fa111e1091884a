import { isSupported } from '../document/print-language';
import type { PrintSelection, ReceiptData } from '../document/receipt-data';

/** One ticket to build and print. */
export interface TicketJob {
  data: ReceiptData;
  selection: PrintSelection;
}

/** The tickets of one document: more than one when a kitchen printer takes each line by itself. */
export function kitchenPrintJobs(data: ReceiptData, selection: PrintSelection = null): TicketJob[] {
  const { document, order, profile } = data;
  if (!selection && document.cancellation && order.cancellation)
    selection = { ...order.cancellation, type: 'cancellation' };
  const route = profile?.printer_route;
  if (document.type !== 'kitchen' || !route?.print_separately || selection || document.kitchen_segmented)
    return [{ data, selection }];

  const lines = order.lines ?? [];
  const pieces = lines.map(line => [line]);
  if (route.print_total_order && lines.length) pieces.unshift(lines);
  return pieces.map(piece => ({
    data: { ...data, document: { ...document, kitchen_segmented: true }, order: { ...order, lines: piece } },
    selection: null,
  }));
}

/** The languages to print a document in, one copy each. */
export function printLanguages({ profile }: ReceiptData): string[] {
  const own = profile?.layout?.language;
  const supported = (language: string | undefined) =>
    isSupported(language) ? language : isSupported(own) ? own : 'id';
  const rules = profile?.print_rules;
  const first = supported(rules?.print_language_primary);
  return rules?.print_two_language_copies ? [first, supported(rules.print_language_secondary)] : [first];
}
