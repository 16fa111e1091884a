import { inSpan } from './sale-views';

const CAME = `FILTER (WHERE transaction_type = 'topup')`;
const WENT = `FILTER (WHERE transaction_type = 'topup_refund')`;

const FIGURES = `count(*) ${CAME} AS count, total(paid_amount) ${CAME} AS received,
  count(*) ${WENT} AS refund_count, -total(paid_amount) ${WENT} AS refunded, total(paid_amount) AS net_received,
  total(amount) AS net_wallet_credit
  FROM card_movements
  WHERE ${inSpan('time')} AND transaction_type IN ('topup', 'topup_refund')`;

/** What members put on their cards, and what of it went back to them on its own day. */
export const topupFigures = {
  topup_summary: { one: `SELECT ${FIGURES}` },
  topup_methods: `SELECT coalesce(method_name, '') AS name, ${FIGURES} GROUP BY name ORDER BY net_received DESC`,
};
