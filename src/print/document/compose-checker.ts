/*
 * Composes the checker ticket: a head with the table, guest and staff, then the items to compare
 * with the tray and the time of printing. Each head value falls back through several fields of the
 * order, and one that stays empty leaves its text out. The order's lines become items one by one,
 * and the template's flags decide on tick boxes, prices, font size and the place of the quantity.
 */
import { lineOptionCaption } from '../../shared/catalog/item-names';
import { saleMeasure } from '../../shared/prices/sale-units';
import { countOf } from '../../shared/quantity';
import { amountForLine, componentLines, countText, join, printedItemName, toppingNames } from './line-texts';
import { channelName, guestName, waiterName } from './order-texts';
import type { PrintCopy } from './print-copy';
import { textIn } from './print-language';
import type { CheckerItem, PrintSection } from './print-model';
import { CHECKER_TEXT } from './print-texts';
import type { PrintedLine } from './receipt-data';
import { betweenRules, rows } from './section-parts';

/** The list that goes along with the tray: where to, and what must be on it. */
export function composeChecker(copy: PrintCopy): { title: string; sections: PrintSection[] } {
  const { order, flags, data, language } = copy;
  const text = (key: keyof (typeof CHECKER_TEXT)['en']) => textIn(CHECKER_TEXT, key, language);
  const title = text('title');
  const number = order.order_number ? `${text('order')} ${order.order_number}` : '';
  // A table wins over the kind of sale. Without one, the name of the sales type comes first, then
  // pickup, then the channel.
  const service = order.table_name
    ? `${text('table')} ${order.table_name}`
    : order.sales_type_name || (order.channel === 'pickup' ? text('pickup') : channelName(copy));
  // Names from the order, its member or its delivery go before the guest list, whose first entry
  // may be no more than a counted "Guest 1".
  const known = guestName(order) || order.member_name || order.delivery?.customer_name;
  const guest = known || order.guests?.[0]?.name;
  const guestAndCode = join([guest, order.pickup_code]);
  // A missing or zero count prints nothing, not "0".
  const persons = Number(order.guest_count) > 0 ? `${text('guests')}:${order.guest_count}` : '';
  const staff = waiterName(copy) || data.cashier?.name || order.staff_name || '';
  const items = (order.lines ?? []).map(line => checkerItem(copy, line));

  const sections = betweenRules([
    [
      rows({ left: title, right: number, size: 'small' }),
      service && { type: 'text', text: service, size: 'display', bold: true },
      (persons || staff) && rows({ left: persons, right: staff, size: 'small' }),
      guestAndCode && { type: 'text', text: guestAndCode, size: 'large', bold: true },
    ],
    [
      {
        type: 'checker-items',
        items,
        quantityFirst: !!flags.quantity_first,
        large: flags.large_item_font === true,
      },
      { type: 'center', text: `** ${copy.term('printed')} ${copy.time(copy.printTime)} **`, size: 'small' },
    ],
  ]);
  return { title, sections };
}

/**
 * Choices share one line and the parts of a combo follow on lines of their own. The guest's notes
 * are not added here.
 */
function checkerItem(copy: PrintCopy, line: PrintedLine): CheckerItem {
  const choices = join([
    saleMeasure(line),
    lineOptionCaption(line),
    copy.field(line, 'variant_name'),
    toppingNames(copy, line.toppings).join(', '),
  ]);
  // The box stands before the count, as in "□ 2". The amount is left empty unless the template
  // shows prices.
  return {
    name: printedItemName(copy, line),
    quantity: (copy.flags.mark_items ? '□ ' : '') + countText(countOf(line)),
    amount: copy.flags.show_prices ? amountForLine(copy, line) : '',
    details: join([choices, ...componentLines(copy, line)], '\n'),
  };
}
