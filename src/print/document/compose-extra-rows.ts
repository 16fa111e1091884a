/*
 * Builds the optional rows below a document, from payment state and delivery contact to print time
 * and sales summaries. extraRows passes most candidates through a small helper that gives a row
 * when it is both wanted and has text, and present reduces the list to real rows. The summaries
 * group the order's lines by name and add up their quantities or totals.
 */
import { sum } from '../../shared/money/money';
import { idr } from '../../shared/money/rupiah';
import { printedRounding } from './compose-charges';
import { countText, join } from './line-texts';
import { namesMember, paymentState, waiterRow } from './order-texts';
import type { PrintCopy } from './print-copy';
import { knownIn } from './print-language';
import type { PrintRow } from './print-model';
import { STATUS_TEXT } from './print-texts';
import type { PrintedLine } from './receipt-data';
import { type Maybe, present } from './section-parts';

/** What an outlet may add below its documents. */
export function extraRows(copy: PrintCopy): PrintRow[] {
  const { order, flags, layout, data, term, showsAmounts, printTime } = copy;
  const payments = order.payments ?? [];
  // The leading 0 keeps the result at 0 for an order without payments, where Math.max would
  // otherwise give -Infinity. A 0 then suppresses the paid-at row below.
  const lastPaid = Math.max(0, ...payments.map(({ paid_time }) => Number(paid_time ?? 0)));
  const showsPaid = layout.show_payment_date !== false && flags.payment_date;
  const writtenOff = payments.filter(({ method }) => method === 'free').map(({ amount }) => Number(amount ?? 0));
  // The text is worked out before the helper runs, even for an unwanted row. An empty text drops
  // the row, so a switched-on flag never prints a bare label here.
  const row = (wanted: unknown, left: string, right: Maybe<string>): Maybe<PrintRow> =>
    !!wanted && !!right && { left, right };
  // A void ticket asks for the cancellation reason without needing the flag. Rows print in the
  // order listed.
  return present([
    waiterRow(copy),
    row(flags.paid_status, term('paymentStatus'), paymentState(copy)),
    row(flags.delivery, term('deliveryChannel'), deliveryContact(copy)),
    row(flags.member && !namesMember(copy), term('memberName'), order.member_name),
    row(showsAmounts && flags.rounding, term('rounding'), idr(printedRounding(copy))),
    row(showsAmounts && flags.write_off, term('writeOff'), idr(sum(writtenOff))),
    row(copy.type === 'void' || flags.cancellation, term('cancellationReason'), cancellationReasons(copy)),
    row(showsPaid, term('paidAt'), lastPaid > 0 && copy.time(lastPaid)),
    row(flags.print_time, term('printed'), copy.time(printTime)),
    row(flags.print_count, term('copies'), String(data.profile?.printer?.copies || 1)),
    row(flags.order_status, term('orderStatus'), order.status && knownIn(STATUS_TEXT, order.status, copy.language)),
    ...summaryRows(copy),
  ]);
}

function deliveryContact({ order: { delivery } }: PrintCopy): string {
  return join([delivery?.customer_name, delivery?.address, delivery?.customer_phone]);
}

function cancellationReasons({ order }: PrintCopy): string {
  const reasons = (order.operation_reasons ?? []).filter(({ category }) => category === 'cancel_order');
  // Each reason uses its first non-empty value of the three, so a memo shows when both names are
  // blank.
  return join(reasons.map(({ reason_name, name, memo }) => reason_name || name || memo));
}

/** What was sold of each category, then of each subcategory. */
function summaryRows(copy: PrintCopy): PrintRow[] {
  const { flags, order, term } = copy;
  const lines = order.lines ?? [];
  const showsSums = copy.showsAmounts && !!flags.category_subtotal;
  // Two lines in one category with quantities 2 and 1 and totals 30000 and 15000 give a count of 3
  // and a sum of 45000; counts and sums decide which of them appear.
  const summary = (title: string, nameOf: (line: PrintedLine) => string | undefined, counts: boolean, sums: boolean) =>
    [...groupBy(lines, nameOf)].map(([name, group]) => ({
      left: `${title} · ${name}`,
      right: join([
        counts && `${countText(sum(group.map(({ quantity }) => Number(quantity ?? 0))))}×`,
        sums && idr(sum(group.map(({ line_total }) => Number(line_total ?? 0)))),
      ]),
    }));
  // Lines without a category gather under the 'other' term, while lines without a subcategory are
  // left out.
  return [
    ...(flags.category_summary || showsSums
      ? summary(term('category'), line => line.category_name || term('other'), !!flags.category_summary, showsSums)
      : []),
    ...(flags.subcategory_summary ? summary(term('subcategory'), line => line.subcategory_name, true, false) : []),
  ];
}

function groupBy(lines: PrintedLine[], nameOf: (line: PrintedLine) => string | undefined): Map<string, PrintedLine[]> {
  const groups = new Map<string, PrintedLine[]>();
  for (const line of lines) {
    const name = nameOf(line);
    // A Map keeps insertion order, so groups print in the order their names first occur. An empty
    // name skips the line.
    if (name) groups.set(name, [...(groups.get(name) ?? []), line]);
  }
  return groups;
}
