const fields = (source: string, names: string) =>
  names
    .split(' ')
    .map(name => `${source} ->> '${name}' AS ${name}`)
    .join(', ');

const totals =
  'subtotal discount_total tax_total included_tax_total fee_total tip_total grand_total paid_total outstanding cogs_total';
const people = 'staff_id staff_name member_id member_name';

/** Orders, their lines and their payments as plain tables. */
export const saleViews: Record<string, string> = {
  sold_orders: `SELECT id, store_id, company_id,
      ${fields('body', 'order_number create_time closed_time status channel sales_type_id sales_type_name')},
      ${fields('body', `table_name guest_count ${people} ${totals}`)}
    FROM orders WHERE delete_time IS NULL`,
  sold_lines: `SELECT orders.id AS order_id, store_id, company_id, ${fields('body', 'create_time status')},
      ${fields('line.value', 'id item_id combo_id item_name category_id option_id variant_name')},
      ${fields('line.value', 'quantity unit_price line_total discount_amount is_gift')}
    FROM orders, json_each(body, '$.lines') AS line WHERE delete_time IS NULL`,
  order_payments: `SELECT orders.id AS order_id, store_id, company_id, ${fields('body', 'order_number staff_name')},
      ${fields('payment.value', 'id payment_number status method method_key payment_method_name')},
      ${fields('payment.value', 'amount points_amount reference paid_time created_by')}
    FROM orders, json_each(body, '$.payments') AS payment WHERE delete_time IS NULL`,
};
