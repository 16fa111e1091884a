import type { ApprovalScope } from '../../../../src/shared/records';
import { requireStore } from '../../access';
import { adminWith, approve, revoke } from '../../approvals';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes } from '../../service';

/** An admin approves with a PIN what a cashier may not do alone. */
export const adminApprovals: Family = service =>
  newRoutes()
    .post('/api/pos/admin-approval', async c => {
      const { account } = c.var;
      const { store_id, scope, pin, line } = await bodyFields(c);
      const store = requireStore(account, store_id)!;
      const admin = await adminWith(service, account, String(pin ?? ''));
      const approval = approve(service, account, scope as ApprovalScope, admin.name);
      // The line whose price becomes the menu's keeps it on its ticket too.
      const forLine = scope === 'menu_price' && !!line && approve(service, account, 'order_price', admin.name).token;
      const order_price_token = forLine || undefined;
      return { data: { ...approval, order_price_token, store_id: store } };
    })
    .delete('/api/pos/admin-approval', c => {
      revoke(service, c.req.header('X-POS-Admin-Approval') ?? '');
      return c.body(null, 204);
    });
