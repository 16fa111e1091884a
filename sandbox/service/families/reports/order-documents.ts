/*
 * Serves a single order as a document, either as JSON or as a PDF. Both routes build the same
 * document through one function, which checks access, loads the order and lays out its sections,
 * so the two forms cannot differ in content or in who may see them. Each section is either a list
 * of labelled fields or a table with columns.
 */
import type { Context } from 'hono';
import { money } from '../../../../src/shared/money/money';
import type { DocumentSection, ReportDocument } from '../../../../src/shared/reports/report-document';
import type { ReportColumn } from '../../../../src/shared/reports/report-reply';
import { requireRight, requireStore } from '../../access';
import type { OrderRow } from '../../bills';
import { pdfFile } from '../../rows/pdf-file';
import { type Family, newRoutes, type RequestContext, type Service } from '../../service';
import { notFound } from '../../service-error';

/**
 * The value is left unknown because the type word beside it, such as 'money' or 'date', says how
 * it is to be read.
 */
type Fields = [label: string, value: unknown, type: string][];

const column = (key: string, label: string, type = 'text'): ReportColumn => ({ key, label, type });

/** A bill as it was recorded: what was ordered, what it came to, and how it was paid or cancelled. */
export const orderDocuments: Family = service =>
  newRoutes()
    .get('/api/reports/order-documents/:id', c => ({ data: orderDocument(service, c) }))
    .get('/api/reports/order-documents/:id/pdf', c => {
      // Built before the file, so a missing right or an unknown order ends the request before any
      // PDF is made.
      const document = orderDocument(service, c);
      // The label is the order number, which thus becomes part of the file name. The language
      // comes from the query and affects the PDF route alone.
      return pdfFile(`kuvo-pos-${document.range.label}`, document, c.req.query('lang'));
    });

/**
 * The order of the checks matters: the right to read orders comes before the lookup, and the store
 * can be checked only after it, because the store is known from the order itself.
 */
function orderDocument({ records, now }: Service, c: Context<RequestContext>): ReportDocument {
  const { account } = c.var;
  requireRight(account, 'orders', 'read');
  const order = records.get<OrderRow>('orders', Number(c.req.param('id')));
  if (!order) throw notFound('This order');
  requireStore(account, order.store_id);
  // The exclamation mark relies on requireStore having refused stores that the account does not
  // have. Moved above that check, this line could fail on undefined.
  const { name, timezone } = account.stores.find(({ id }) => id === order.store_id)!;
  const isCancelled = order.status === 'cancelled';
  // A single order has no period, so the range carries just a label. An empty timezone falls back
  // like a missing one, because of the || operator.
  return {
    title: isCancelled ? 'Cancelled order details' : 'Order details',
    store: { name, timezone: timezone || 'Asia/Jakarta' },
    range: { label: order.order_number },
    sections: sectionsOf(order),
    notes: [],
    operator: account.user.name,
    generated_at: now(),
  };
}

/**
 * Sections appear in the order of the returned array. The last one depends on the cancellation
 * record and not on the status, so an order can be titled as cancelled and still have no such
 * section.
 */
function sectionsOf(order: OrderRow): DocumentSection[] {
  const fields = (title: string, rows: Fields): DocumentSection => ({
    title,
    type: 'fields',
    rows: rows.map(([label, value, type]) => ({ label, value, type })),
  });
  const { cancellation } = order;
  // The keys of each table's columns must match the keys of its rows, or a column finds no value.
  // A payment's amount adds what points covered: 80 in money and points worth 20 show as 100. An
  // order without a rounding adjustment shows 0.
  return [
    fields('Bill', [
      ['Order Code', order.order_number, 'text'],
      ['Creation Time', order.create_time, 'date'],
      ['Status', order.status, 'enum'],
      ['Tables', order.table_name, 'text'],
      ['Pax', order.guest_count, 'number'],
      ['Member Name', order.member_name, 'text'],
      ['Cashier', order.staff_name, 'text'],
    ]),
    {
      title: 'Items',
      type: 'table',
      columns: [
        column('item_name', 'Name'),
        column('variant_name', 'Variant / notes'),
        column('quantity', 'Qty', 'number'),
        column('unit_price', 'Price', 'money'),
        column('line_total', 'Amount', 'money'),
      ],
      rows: order.lines.map(({ item_name, variant_name, quantity, unit_price, line_total }) => ({
        item_name,
        variant_name,
        quantity,
        unit_price,
        line_total,
      })),
    },
    fields('Total', [
      ['Subtotal', order.subtotal, 'money'],
      ['Discount', order.discount_total, 'money'],
      ['Extra Fee', order.fee_total, 'money'],
      ['Taxes', order.tax_total, 'money'],
      ['Tip', order.tip_total, 'money'],
      ['Rounding', order.rounding_adjustment ?? 0, 'money'],
      ['Total', order.grand_total, 'money'],
    ]),
    {
      title: 'Payments',
      type: 'table',
      columns: [
        column('method', 'Payment Method'),
        column('time', 'Time', 'date'),
        column('status', 'Status', 'enum'),
        column('amount', 'Amount', 'money'),
      ],
      rows: order.payments.map(({ payment_method_name, method, paid_time, status, amount, points_amount }) => ({
        method: payment_method_name ?? method,
        time: paid_time,
        status,
        // Points have no other worth than what they paid.
        amount: money(amount + (points_amount ?? 0)),
      })),
    },
    ...(cancellation
      ? [
          fields('Cancellation', [
            ['Cancelled at', order.closed_time, 'date'],
            ['Written reason', cancellation.reason, 'text'],
            ['Cancelled by', cancellation.cashier_name, 'text'],
            ['Approved by', cancellation.admin_name, 'text'],
          ]),
        ]
      : []),
  ];
}
