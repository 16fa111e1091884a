/** The shop's small books, an entry a row, with its account as that is called today. */
export const smallBookViews: Record<string, string> = {
  booked_money: `SELECT entry.id, entry.store_id, entry.body ->> 'entry_type' AS entry_type,
      entry.body ->> 'occurred_at' AS occurred_at, entry.body ->> 'amount' AS amount,
      entry.body ->> 'expense_id' AS expense_id,
      coalesce(expense_types.body ->> 'name', entry.body ->> 'expense_name') AS expense_name,
      coalesce(category.body ->> 'name', entry.body ->> 'category_name') AS category_name,
      coalesce(category.body ->> 'code', entry.body ->> 'category_code') AS category_code,
      entry.body ->> 'payment_method_name' AS payment_method_name, entry.body ->> 'payer_name' AS payer_name,
      entry.body ->> 'memo' AS memo, entry.body ->> 'staff_name' AS staff_name
    FROM bookkeeping_entries AS entry
      LEFT JOIN expense_types ON expense_types.id = entry.body ->> 'expense_id'
      LEFT JOIN bookkeeping_categories AS category ON category.id = entry.body ->> 'category_id'
    WHERE entry.delete_time IS NULL`,
};
