/*
 * Builds the header and sections of a paper about a QR order that is pending or approved. The
 * approval flag picks the title and the notice, the order supplies the rows, and its lines become
 * items through the shared line texts. A single decision, showsPrices, governs both the line
 * amounts and the total, so the two appear or vanish together.
 */
import { idr } from '../../shared/money/rupiah';
import { amountForLine, lineDetails, lineName } from './line-texts';
import { channelName, customerName } from './order-texts';
import type { PrintCopy } from './print-copy';
import { textIn } from './print-language';
import type { HeaderLine, OutletBlock, PrintSection } from './print-model';
import { QR_REQUEST_TEXT } from './print-texts';
import { betweenRules, memo, rows } from './section-parts';

/** What a guest asked for by QR, before or after somebody approved it. */
export function composeQrRequest(
  copy: PrintCopy,
  outlet: OutletBlock,
): { header: HeaderLine[]; sections: PrintSection[] } {
  const { order, data, flags, language, term } = copy;
  const { approved, checker, amounts_known } = data.document;
  const text = (key: keyof (typeof QR_REQUEST_TEXT)['en']) => textIn(QR_REQUEST_TEXT, key, language);
  const title = text(approved ? 'approvedTitle' : 'pendingTitle');
  // Unknown amounts switch prices off whatever the template says. Otherwise a checker copy goes by
  // the template's show_prices, where a missing value means no, and any other copy by the rule in
  // PrintCopy.
  const showsPrices = !!amounts_known && (checker ? !!flags.show_prices : copy.showsAmounts);
  // lineDetails leaves unit prices out for the qr-request type, so a line's price stands in its
  // amount alone.
  const items = (order.lines ?? []).map(line => ({
    name: lineName(copy, line),
    amount: showsPrices ? amountForLine(copy, line) : '',
    details: lineDetails(copy, line),
  }));
  return {
    header: [
      { text: outlet.name, bold: true, size: 'large' },
      { text: title, bold: true, size: 'xlarge' },
    ],
    sections: betweenRules([
      [{ type: 'note', label: title, text: text(approved ? 'approvedNotice' : 'pendingNotice'), bold: true }],
      [
        rows(
          { left: term('order'), right: order.order_number ?? '' },
          { left: term('channel'), right: channelName(copy), bold: true },
          order.table_name && { left: term('table'), right: order.table_name, bold: true },
          { left: term('customer'), right: customerName(copy) },
          { left: term('ordered'), right: copy.time(order.create_time || copy.printTime) },
        ),
      ],
      [{ type: 'items', items }, memo(copy)],
      [showsPrices && rows({ left: text('total'), right: idr(order.grand_total), bold: true })],
    ]),
  };
}
