/** Payments as what happened and when: one that was given back counts at both times. */
const event = (type: string, time: string, condition: string) => `SELECT orders.id AS order_id, store_id,
    '${type}' AS event_type, ${time} AS time,
    body ->> 'order_number' AS order_number, body ->> 'member_id' AS member_id, body ->> 'member_name' AS member_name,
    body ->> 'staff_name' AS staff_name, payment.value ->> 'payment_number' AS payment_number,
    coalesce(payment.value ->> 'payment_method_name', payment.value ->> 'method') AS method_name,
    payment.value ->> 'method' AS payment_type, coalesce(payment.value ->> 'exclude_receipt', 0) AS excluded,
    payment.value ->> 'reference' AS reference,
    payment.value ->> 'amount' AS amount, coalesce(payment.value ->> 'points_amount', 0) AS points_amount
  FROM orders, json_each(body, '$.payments') AS payment
  WHERE delete_time IS NULL AND ${condition}`;

const refunded = `coalesce(payment.value ->> 'refunded_time', payment.value ->> 'refund_event_time', body ->> 'closed_time')`;

export const paymentViews: Record<string, string> = {
  payment_events: `${event('paid', "coalesce(payment.value ->> 'paid_time', body ->> 'create_time')", 'true')}
    UNION ALL ${event('refunded', refunded, "payment.value ->> 'status' = 'refunded'")}`,
  /** Charges of bills that were paid: taxes, fees and tips. */
  paid_charges: `SELECT orders.id AS order_id, store_id, body ->> 'closed_time' AS time,
      body ->> 'order_number' AS order_number, fee.value ->> 'fee_name' AS name, fee.value ->> 'fee_type' AS fee_type,
      fee.value ->> 'calculation' AS calculation, fee.value ->> 'value' AS rate, fee.value ->> 'amount' AS amount
    FROM orders, json_each(body, '$.fees') AS fee
    WHERE delete_time IS NULL AND body ->> 'status' IN ('paid', 'completed') AND fee.value ->> 'amount' != 0`,
  card_movements: `SELECT moved.id, moved.store_id, coalesce(moved.body ->> 'occurred_at', moved.body ->> 'create_time') AS time,
      iif(moved.body ->> 'reverses' IS NULL, moved.body ->> 'transaction_type', 'topup_refund') AS transaction_type, members.body ->> 'name' AS member_name,
      members.body ->> 'phone' AS phone, card.value ->> 'card_name' AS card_name,
      card.value ->> 'card_number' AS card_number, moved.body ->> 'amount' AS amount,
      moved.body ->> 'paid_amount' AS paid_amount, moved.body ->> 'balance_after' AS balance_after,
      moved.body ->> 'bonus_points_snapshot' AS bonus_points, moved.body ->> 'payment_method_name' AS method_name,
      moved.body ->> 'order_number' AS order_number, moved.body ->> 'reference' AS reference
    FROM wallet_transactions AS moved
      LEFT JOIN members ON members.id = moved.body ->> 'member_id'
      LEFT JOIN json_each(members.body, '$.member_cards') AS card
        ON card.value ->> 'id' = moved.body ->> 'member_card_account_id'
    WHERE moved.delete_time IS NULL`,
};
