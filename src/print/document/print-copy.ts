import { formatTime } from '../../shared/time/wall-clock';
import { localized, phrase } from './print-language';
import { effectiveLayout, type TemplateFlags, templateFlags } from './print-templates';
import type { Term } from './print-texts';
import type { PrintedOrder, PrintSelection, ReceiptData, ReceiptLayout } from './receipt-data';

export interface BuildOptions {
  /** Instead of the copy's own language. */
  language?: string;
  selection?: PrintSelection;
  /** The print time; the same for all tickets of one print. */
  now?: number;
}

const FINANCIAL = ['receipt', 'bill', 'finance'];
const FULFILMENT = ['delivery', 'pickup'];

/** One document in one language: its data, and what its template and layout decide. */
export class PrintCopy {
  readonly type: string;
  readonly order: PrintedOrder;
  readonly flags: TemplateFlags;
  readonly layout: ReceiptLayout;
  readonly language: string;
  readonly selection: PrintSelection;
  readonly printTime: number;
  /** It asks for money or confirms it. */
  readonly isFinancial: boolean;
  /** It goes along with the food. */
  readonly isFulfilment: boolean;
  readonly showsAmounts: boolean;

  constructor(
    readonly data: ReceiptData,
    options: BuildOptions,
  ) {
    const { document, order } = data;
    this.type = document.type || 'receipt';
    this.order = order;
    this.flags = templateFlags(data);
    this.layout = effectiveLayout(data, options.language);
    this.language = this.layout.language ?? 'id';
    this.selection = selectionOf(data, options.selection ?? null);
    this.printTime = Number(options.now) || Date.now();
    this.isFinancial = FINANCIAL.includes(this.type);
    this.isFulfilment = FULFILMENT.includes(this.type);
    const hidden = this.type === 'bill' && this.flags.hide_prices_on_bill;
    this.showsAmounts = this.layout.show_payment_amount !== false && !hidden;
  }

  /** A general term in the language of the copy. */
  readonly term = (key: Term): string => phrase(key, this.language);

  /** What an order says of itself, such as its payment state; a word that nobody has translated prints as it is. */
  readonly said = (word: string): string => phrase(word, this.language);

  /** A translated field of a record. */
  readonly field = (record: object | null | undefined, name: string): string => localized(record, name, this.language);

  /** By the outlet's clock. */
  readonly time = (epoch: number): string => {
    try {
      return formatTime(epoch, this.data.store?.timezone ?? '');
    } catch {
      // An old web view may not know the zone; that is no reason to print nothing.
      return formatTime(epoch);
    }
  };
}

/** A cancellation ticket prints what the order recorded, unless the caller has picked some of it. */
function selectionOf({ document, order }: ReceiptData, selection: PrintSelection): PrintSelection {
  if (!document.cancellation || !order.cancellation) return selection;
  if (selection && !Array.isArray(selection) && selection.type === 'cancellation') return selection;
  return { ...order.cancellation, type: 'cancellation' };
}
