/*
 * Composes the header and sections of documents that have no composer of their own. composeGeneral
 * collects groups of optional sections, with false standing for an absent one, and hands them to
 * betweenRules. The helpers read the same PrintCopy: its isFinancial and showsAmounts decide
 * whether money appears on items and totals, and isFulfilment adds the payment state and amount
 * due. Totals come from the order's stored figures and are not added up here.
 */
import { idr } from '../../shared/money/rupiah';
import { chargeRows, tipRows } from './compose-charges';
import { extraRows } from './compose-extra-rows';
import { amountForLine, join, lineDetails, lineName } from './line-texts';
import { channelName, customerName, namesMember, paymentState } from './order-texts';
import type { PrintCopy } from './print-copy';
import { knownIn } from './print-language';
import type { HeaderLine, OutletBlock, PrintRow, PrintSection } from './print-model';
import { METHOD_TEXT } from './print-texts';
import type { PrintedPayment } from './receipt-data';
import { betweenRules, type Maybe, memo, present, rows } from './section-parts';

/** Receipts, bills and finance copies; delivery, pickup and void tickets; any document without a form of its own. */
export function composeGeneral(
  copy: PrintCopy,
  outlet: OutletBlock,
): { header: HeaderLine[]; sections: PrintSection[] } {
  const { layout, data, isFinancial, term } = copy;
  const showsMemo = !!layout.show_order_note;
  const memoFirst = !!data.profile?.priority_order_memo;
  // Stands in for a missing memo on non-financial tickets, so staff read that there are no
  // instructions rather than wonder whether they were lost. Financial copies get false and print
  // nothing.
  const noMemo: Maybe<PrintSection> = !isFinancial && {
    type: 'note',
    label: term('note'),
    text: term('noInstructions'),
    bold: true,
  };
  const extras = extraRows(copy);
  // The two memo groups test memoFirst in opposite ways, so the memo prints at most once, above
  // the items or below the totals. The placeholder belongs to the lower position alone.
  const sections = betweenRules([
    [rows(...orderRows(copy))],
    [copy.isFulfilment && rows(...dueRows(copy))],
    [memoFirst && showsMemo && memo(copy)],
    [itemsSection(copy)],
    [isFinancial && copy.showsAmounts && rows(...totalRows(copy))],
    [!memoFirst && showsMemo && (memo(copy, !isFinancial) || noMemo)],
    [extras.length > 0 && rows(...extras)],
    [outlet.description && { type: 'center', text: outlet.description, size: 'small' }],
  ]);
  // The QR section is added after betweenRules has run, so it stays last and outside that
  // grouping.
  if (outlet.socialQr) sections.push({ type: 'qr', url: outlet.socialQr, caption: term('connect') });
  return { header: headerLines(copy, outlet), sections };
}

function headerLines({ layout, type, data, term }: PrintCopy, outlet: OutletBlock): HeaderLine[] {
  // The email is read from the store record, whereas the name, address and phone come from the
  // outlet block.
  const email = data.store?.email;
  // The bill and finance notices depend on the type alone, so no layout setting hides them. One
  // setting covers both address and region.
  return present<HeaderLine>([
    layout.show_store_name && outlet.name && { text: outlet.name, bold: true, size: 'xlarge' },
    type === 'bill' && { text: term('notCloseBill'), bold: true, size: 'large' },
    type === 'finance' && { text: term('financeAfterPayment'), bold: true, size: 'large' },
    layout.show_address && outlet.address && { text: outlet.address, size: 'small' },
    layout.show_address && outlet.region && { text: outlet.region, size: 'small' },
    layout.show_phone && outlet.phone && { text: outlet.phone, size: 'small' },
    layout.show_email && email && { text: email, size: 'small' },
  ]);
}

function orderRows(copy: PrintCopy): Maybe<PrintRow>[] {
  const { order, flags, layout, data, term } = copy;
  const cashier = data.cashier?.name;
  // Either setting hides the order time when it is exactly false; leaving both unset shows it.
  const showsTime = layout.show_payment_date !== false && flags.ordered_date !== false;
  // An order without a creation time shows the print time instead, and a missing guest count
  // prints as 0.
  return [
    flags.order_number !== false && { left: term('order'), right: order.order_number ?? '', bold: true },
    showsTime && { left: term('ordered'), right: copy.time(order.create_time || copy.printTime) },
    { left: term('channel'), right: channelName(copy) },
    layout.show_table && order.table_name && { left: term('table'), right: order.table_name },
    flags.guests && { left: term('guests'), right: String(order.guest_count ?? 0) },
    copy.isFinancial && layout.show_cashier && cashier && { left: term('cashier'), right: cashier },
    ...customerRows(copy),
  ];
}

function customerRows(copy: PrintCopy): Maybe<PrintRow>[] {
  const { order, layout, term } = copy;
  // Member rows and the customer row exclude each other. Fulfilment tickets name the customer
  // whatever the layout says, because someone has to hand the order over.
  if (!namesMember(copy))
    return [(copy.isFulfilment || layout.show_customer) && { left: term('customer'), right: customerName(copy) }];
  // These fallbacks skip null and undefined, not an empty string: an empty member_number ends the
  // search and the number row is dropped.
  const number = order.member_number ?? order.member_card_number ?? order.member_public_id;
  // The non-null assertion relies on namesMember being true only for an order that has a member
  // name.
  return [
    { left: term('memberName'), right: order.member_name!, fullWidth: true },
    number && { left: term('memberNumber'), right: number, fullWidth: true },
  ];
}

function dueRows(copy: PrintCopy): Maybe<PrintRow>[] {
  // A due total of zero or none leaves out the amount row, while the payment state still prints.
  const due = copy.data.document.due_total;
  return [
    { left: copy.term('paymentStatus'), right: paymentState(copy), bold: true },
    copy.showsAmounts && due && { left: copy.term('due'), right: idr(due), bold: true },
  ];
}

function itemsSection(copy: PrintCopy): PrintSection {
  // Both conditions must hold, so delivery and other non-financial tickets keep an empty amount
  // even when amounts are switched on.
  const showsAmounts = copy.isFinancial && copy.showsAmounts;
  const items = (copy.order.lines ?? []).map(line => ({
    name: lineName(copy, line),
    amount: showsAmounts ? amountForLine(copy, line) : '',
    details: lineDetails(copy, line),
  }));
  return { type: 'items', items, large: copy.flags.large_item_font === true };
}

function totalRows(copy: PrintCopy): Maybe<PrintRow>[] {
  const { order, layout, flags, data, type, term } = copy;
  // A payment without a status counts as paid; one with any other status than 'paid' is not
  // listed.
  const payments = (order.payments ?? []).filter(({ status }) => !status || status === 'paid');
  // Hiding the tax breakdown removes the charge rows but leaves the total alone, since grand_total
  // is read as stored. A zero discount gives no row, and the amount due is added on bills only.
  return [
    { left: term('subtotal'), right: idr(order.subtotal) },
    order.discount_total && { left: term('discount'), right: `-${idr(order.discount_total)}` },
    ...(layout.show_tax_breakdown ? chargeRows(copy) : []),
    ...tipRows(copy),
    { left: term('total'), right: idr(order.grand_total), bold: true, emphasis: true },
    flags.paid_amount && { left: term('paid'), right: idr(order.paid_total) },
    type === 'bill' && { left: term('due'), right: idr(data.document.due_total), bold: true, emphasis: true },
    ...(layout.show_payment ? payments.flatMap(payment => paymentRows(copy, payment)) : []),
  ];
}

function paymentRows({ term, said, language }: PrintCopy, payment: PrintedPayment): Maybe<PrintRow>[] {
  const { method, payment_method_name, tendered_amount, cash_tip_amount } = payment;
  const money = Number(payment.amount ?? 0);
  // points_amount takes precedence, and points_used is read when it is null or undefined. A
  // recorded 0 therefore stands and yields no points row.
  const points = Number(payment.points_amount ?? payment.points_used ?? 0);
  const small = (left: string, value: number | null | undefined): PrintRow => ({
    left,
    right: idr(value),
    size: 'small',
  });
  const name = payment_method_name ? knownIn(METHOD_TEXT, payment_method_name, language) : method && said(method);
  // Requires a real number for the tendered cash, so a cash payment recorded without one prints
  // its amount but no received or change rows.
  const inCash = method === 'cash' && typeof tendered_amount === 'number' && Number.isFinite(tendered_amount);
  // A payment made by points shows its own method name; points used beside another method are
  // labelled with the general term.
  const byPoints = points !== 0 && small(join([term('payment'), method === 'points' ? name : term('points')]), points);
  // With points and no money, returning early avoids an extra payment row of zero.
  if (byPoints && !money) return [byPoints];
  // A cash payment of 45000 with 50000 tendered and 5000 change gives three rows: 45000, 50000 and
  // 5000. A tip row follows only above zero, and a missing tip fails that comparison.
  return [
    small(join([term('payment'), name]), money),
    inCash && small(term('cashReceived'), tendered_amount),
    inCash && small(term('cashChange'), payment.change_amount),
    inCash && Number(cash_tip_amount) > 0 && small(term('cashChangeTip'), cash_tip_amount),
    byPoints,
  ];
}
