/*
 * Records that an account used one of its outlet's operation reasons, with the category and
 * details it sent.
 */
import { requireStore } from '../../access';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes } from '../../service';
import { notFound } from '../../service-error';

/** Why something was taken back or given away. */
export const operationReasons: Family = ({ records }) =>
  newRoutes().post('/api/operation-reasons/use', async c => {
    const { account } = c.var;
    const { store_id, reason_id, category, details } = await bodyFields(c);
    const store = requireStore(account, store_id);
    const reason = records.get('operation-reasons', Number(reason_id));
    // A reason of another outlet is answered like one that doesn't exist. The comparison also
    // fails when the outlet is undefined but the reason has one.
    if (!reason || reason.store_id !== store) throw notFound('This reason');
    const use = { store_id: store, user_id: account.user.id, reason_id, category, details };
    c.status(201);
    return { data: records.create('operation-reason-uses', use) };
  });
