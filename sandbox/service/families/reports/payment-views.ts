/** Payments as what happened, when, and through whom: one that was given back counts at both times. */
const event = (
  type: string,
  time: string,
  operator: string,
  condition: string,
) => `SELECT orders.id AS order_id, store_id,
    '${type}' AS event_type, ${time} AS time,
    body ->> 'order_number' AS order_number, body ->> 'member_id' AS member_id, body ->> 'member_name' AS member_name,
    coalesce((SELECT users.body ->> 'name' FROM users WHERE users.id = payment.value ->> '${operator}'), body ->> 'staff_name')
      AS staff_name, payment.value ->> 'payment_number' AS payment_number,
    coalesce(payment.value ->> 'payment_method_name', payment.value ->> 'method') AS method_name,
    payment.value ->> 'method' AS payment_type,
    payment.value ->> 'method' IN ('credit', 'free') OR coalesce(payment.value ->> 'exclude_receipt', 0) AS excluded,
    payment.value ->> 'method_key' AS method_key, payment.value ->> 'reference' AS reference,
    payment.value ->> 'card_last6' AS card_last6, payment.value ->> 'sold_time' AS sold_time,
    payment.value ->> 'amount' AS amount, coalesce(payment.value ->> 'points_used', 0) AS points_used,
    coalesce(payment.value ->> 'points_amount', 0) AS points_amount
  FROM orders, json_each(body, '$.payments') AS payment
  WHERE delete_time IS NULL AND ${condition}`;

/** When a payment was given back. */
export const REFUNDED_TIME = `coalesce(payment.value ->> 'refunded_time', payment.value ->> 'refund_event_time', body ->> 'closed_time')`;

/** Customers who pay later bring money without a bill. What is taken back of it counts on its own day. */
const REPAID = `SELECT NULL AS order_id, entry.store_id, iif(entry.id = paid.id, 'paid', 'refunded') AS event_type,
    entry.body ->> 'occurred_at' AS time, NULL AS order_number, account.body ->> 'member_id' AS member_id,
    coalesce(nullif(paid.body ->> 'repayer_name', ''), account.body ->> 'name') AS member_name,
    entry.body ->> 'operator_name' AS staff_name, entry.body ->> 'payment_number' AS payment_number,
    coalesce(known.value ->> 'name', paid.body ->> 'payment_method_key', 'Repayment') AS method_name,
    known.value ->> 'type' AS payment_type, 0 AS excluded, paid.body ->> 'payment_method_key' AS method_key,
    entry.body ->> 'reference' AS reference, NULL AS card_last6, NULL AS sold_time, entry.body ->> 'amount' AS amount,
    0 AS points_used, 0 AS points_amount
  FROM receivable_entries AS entry
    JOIN receivable_entries AS paid ON paid.id = coalesce(entry.body ->> 'reversed_transaction_id', entry.id)
    LEFT JOIN receivables AS account ON account.id = entry.body ->> 'account_id'
    LEFT JOIN payment_methods ON payment_methods.id = entry.store_id
    LEFT JOIN json_each(payment_methods.body, '$.methods') AS known ON known.value ->> 'key' = paid.body ->> 'payment_method_key'
  WHERE entry.delete_time IS NULL AND paid.body ->> 'transaction_type' = 'repayment'`;

export const paymentViews: Record<string, string> = {
  /** What brings no money is excluded: what was put on account or given away, and methods that don't count. */
  payment_events: `${event('paid', "coalesce(payment.value ->> 'paid_time', body ->> 'create_time')", 'created_by', 'true')}
    UNION ALL ${event('refunded', REFUNDED_TIME, 'refund_operator_id', "payment.value ->> 'status' = 'refunded'")}
    UNION ALL ${REPAID}`,
  /**
   * What bills were sold for when they were closed, and what went back of it later. A bill that was open in between
   * doesn't count twice what it had brought before.
   */
  bill_sales: `SELECT id AS order_id, store_id, body ->> 'closed_time' AS time, body ->> 'grand_total' - (
        SELECT total(value ->> 'amount' + coalesce(value ->> 'points_amount', 0)) FROM json_each(body, '$.payments')
        WHERE value ->> 'sold_time' IS NOT NULL AND value ->> 'status' != 'refunded') AS amount
      FROM orders WHERE delete_time IS NULL AND body ->> 'status' IN ('paid', 'completed')
    UNION ALL SELECT order_id, store_id, iif(event_type = 'paid', sold_time, time),
        iif(event_type = 'paid', amount + points_amount, -amount - points_amount)
      FROM payment_events WHERE sold_time IS NOT NULL`,
  /** Each bill once, at its first sale. A business day at whose end it was open again, as money was given back, was none. */
  first_sales: `SELECT order_id, store_id, min(time) AS time
    FROM (SELECT order_id, bill_sales.store_id, min(time) AS time
      FROM bill_sales JOIN stores ON stores.id = bill_sales.store_id
      GROUP BY order_id, business_date(time, stores.body ->> 'timezone', stores.body ->> 'daily_closing_time')
      HAVING max(time) FILTER (WHERE amount >= 0) > coalesce(max(time) FILTER (WHERE amount < 0), 0))
    GROUP BY order_id`,
  /** What came in, and what settled a bill without that: points, and what is excluded. Points lie in no drawer. */
  settlements: `SELECT store_id, time, iif(in_points, 'Points', method_name) AS label, event_type,
      sign * iif(in_points OR excluded, 0, amount) AS received,
      sign * iif(in_points, points_amount, iif(excluded, amount, 0)) AS excluded
    FROM (SELECT *, iif(event_type = 'paid', 1, -1) AS sign FROM payment_events),
      (SELECT 0 AS in_points UNION ALL SELECT 1)
    WHERE iif(in_points, points_amount != 0, amount != 0 OR points_amount = 0)`,
  /** Charges of bills that were paid: taxes, fees and tips. */
  paid_charges: `SELECT orders.id AS order_id, store_id, body ->> 'closed_time' AS time,
      body ->> 'order_number' AS order_number, fee.value ->> 'fee_name' AS name, fee.value ->> 'fee_type' AS fee_type,
      fee.value ->> 'calculation' AS calculation, fee.value ->> 'value' AS rate, fee.value ->> 'amount' AS amount
    FROM orders, json_each(body, '$.fees') AS fee
    WHERE delete_time IS NULL AND body ->> 'status' IN ('paid', 'completed') AND fee.value ->> 'amount' != 0`,
  card_movements: `SELECT moved.id, moved.store_id, coalesce(moved.body ->> 'occurred_at', moved.body ->> 'create_time') AS time,
      iif(moved.body ->> 'reverses' IS NULL, moved.body ->> 'transaction_type', 'topup_refund') AS transaction_type, members.body ->> 'name' AS member_name,
      members.body ->> 'phone' AS phone,
      coalesce(card.value ->> 'card_name', moved.body ->> 'card_name') AS card_name,
      coalesce(card.value ->> 'card_number', moved.body ->> 'card_number') AS card_number, moved.body ->> 'amount' AS amount,
      moved.body ->> 'paid_amount' AS paid_amount, moved.body ->> 'balance_after' AS balance_after,
      moved.body ->> 'bonus_points_snapshot' AS bonus_points, moved.body ->> 'payment_method_name' AS method_name,
      moved.body ->> 'order_number' AS order_number, moved.body ->> 'reference' AS reference
    FROM wallet_transactions AS moved
      LEFT JOIN members ON members.id = moved.body ->> 'member_id'
      LEFT JOIN json_each(members.body, '$.member_cards') AS card
        ON card.value ->> 'id' = moved.body ->> 'member_card_account_id'
    WHERE moved.delete_time IS NULL`,
};
