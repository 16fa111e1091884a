/*
 * Pages through paid and completed orders by the time they were closed, and marks orders as
 * recycled or takes the mark away. Both routes narrow the records to the stores that listedStores
 * gives for the account. libraryRow turns an order into the row that the archive shows.
 */
import type { LibraryOrder } from '../../../../src/orders/library/library-state';
import { listedStores, requireRight } from '../../access';
import type { OrderRow } from '../../bills';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes } from '../../service';

/** The office's archive of checked-out orders, and what was put out of sight there. */
export const orderLibrary: Family = ({ records }) =>
  newRoutes()
    .get('/api/order-library', c => {
      requireRight(c.var.account, 'orders', 'read');
      const { store_id, page, page_size, type, source, recycle, start, end } = c.req.query();
      const store = listedStores(c.var.account, store_id);
      // undefined sets no condition on a field, while null looks for orders without a value there.
      // So 'all' leaves the source open, 'cashier' finds orders without one, and another word
      // finds that very source.
      const where = {
        status: ['paid', 'completed'],
        closed_time: { from: Number(start), below: Number(end) },
        recycled: recycle === '1' ? true : null,
        channel: type === 'all' ? undefined : type,
        // The register's own orders don't say where they are from.
        sales_source: source === 'all' ? undefined : source === 'cashier' ? null : source,
      };
      const found = records.page<OrderRow>(
        'orders',
        { store, where, sort: '-closed_time' },
        Number(page) || 1,
        Number(page_size),
      );
      return { ...found, data: found.data.map(libraryRow) };
    })
    .post('/api/order-library/recycle', async c => {
      requireRight(c.var.account, 'orders', 'delete');
      const { store_id, order_ids, action } = await bodyFields(c);
      const store = listedStores(c.var.account, store_id);
      // Taking an order back writes null and not false, since the list asks for null.
      records.together(() => {
        for (const order of records.list('orders', { store, ids: order_ids as number[] }))
          records.change('orders', order, { recycled: action === 'archive' || null });
      });
      return c.body(null, 204);
    });

/**
 * Splits the totals into parts that don't overlap. With a discount of 15,000, of which 5,000 is on
 * the lines, order_discount is 10,000; with fees of 12,000 and a delivery fee of 10,000, extra_fee
 * is 2,000.
 */
function libraryRow(order: OrderRow): LibraryOrder {
  const { id, order_number, channel, guest_count = 1, lines, payments, subtotal, fee_total, tax_total } = order;
  const delivery_fee = order.delivery?.delivery_fee ?? 0;
  // Points count only from payments with the status paid.
  const paid = payments.filter(({ status }) => status === 'paid');
  const items_discount = lines.reduce((sum, line) => sum + (line.promotion_discount_amount ?? 0), 0);
  return {
    id,
    order_number,
    channel,
    guest_count,
    subtotal,
    tax_total,
    items_discount,
    checkout_time: order.closed_time!,
    source: String(order.sales_source ?? 'cashier'),
    table_names: order.table_names?.join(', ') || order.table_name,
    quantity: lines.reduce((sum, { quantity }) => sum + quantity, 0),
    order_discount: order.discount_total - items_discount,
    points_amount: paid.reduce((sum, payment) => sum + Number(payment.points_amount ?? 0), 0),
    extra_fee: fee_total - delivery_fee,
    delivery_fee,
  };
}
