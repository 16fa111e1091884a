/*
 * Three routes lead to the same cancelOrder and differ in how the approval is got: with a PIN
 * through adminWith, with a token for order_cancel, or from the user's own name when a store
 * admin's device worked alone. The admin's name goes along with the request body.
 */
import { adminWith, requireApproval } from '../../approvals';
import { cancelOrder } from '../../cancellations';
import { deviceWorkOf } from '../../device-work';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes } from '../../service';

/** Cancelling placed orders, each time with an admin's approval. */
export const orderCancellations: Family = service =>
  newRoutes()
    .post('/api/orders/:id{\\d+}/cancel-with-approval', async c => {
      const body = await bodyFields(c);
      const admin = await adminWith(service, c.var.account, String(body.pin ?? ''));
      return { data: cancelOrder(service, c, body, admin.name) };
    })
    .post('/api/orders/:id{\\d+}/refund-and-cancel', async c => {
      const body = await bodyFields(c);
      const admin = requireApproval(service, c.var.account, 'order_cancel', String(body.admin_approval_token ?? ''));
      return { data: cancelOrder(service, c, body, admin) };
    })
    .patch('/api/orders/:id{-?\\d+}/status', async (c, next) => {
      const body = await bodyFields(c);
      // Other changes of status aren't handled here: next() hands them to a later handler, so this
      // family must be registered before that one.
      if (body.status !== 'cancelled') return next();
      // An admin's own register approves by itself while it works alone.
      const ownApproval = deviceWorkOf(c) && c.var.account.user.role === 'admin_store';
      const admin = ownApproval
        ? c.var.account.user.name
        : requireApproval(service, c.var.account, 'order_cancel', String(body.admin_approval_token ?? ''));
      return { data: cancelOrder(service, c, body, admin) };
    });
