/*
 * Lists the calls and payment notices of guests for the register and lets a cashier acknowledge
 * them. Notices are read from the stores the account may see, and those that no longer wait are
 * sorted out while reading, without changing their records.
 */
import { PAID } from '../../../../src/shared/bills';
import { listedStores, requireRight, requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { type Family, newRoutes } from '../../service';
import { notFound } from '../../service-error';

/** A guest calls for a waiter, or says to have paid. */
export interface GuestNotice extends Row {
  kind: 'waiter_call' | 'payment_notice';
  status: 'pending' | 'acknowledged';
  table_name: string;
  /**
   * Together with the store, this is how isWaiting looks for a paid bill.
   */
  order_number: string;
  message: string;
  create_time: number;
  acknowledged_time: number | null;
}

const DAY = 86_400_000;

/** What guests tell the register, besides what they order. */
export const guestMessages: Family = ({ records, now }) => {
  /** Whoever has paid since, or came yesterday, waits for nobody. */
  const isWaiting = ({ store_id, order_number, create_time }: GuestNotice) =>
    create_time > now() - DAY &&
    !records.first('orders', { store: store_id!, where: { order_number, status: [...PAID] } });
  return newRoutes()
    .get('/api/pos-inbox', c => {
      const { store_id, kind, status } = c.req.query();
      requireRight(c.var.account, kind === 'payment_notice' ? 'payments' : 'orders', 'read');
      // Without a kind, waiter calls are listed. Any status other than "all" means pending, even
      // "acknowledged".
      const where = { kind: kind ?? 'waiter_call', ...(status !== 'all' && { status: 'pending' }) };
      const store = listedStores(c.var.account, store_id);
      const notices = records.list<GuestNotice>('guest-notices', { store, where, sort: '-create_time' });
      // "all" also skips the waiting check, so notices a day old or of paid bills are included.
      return { data: status === 'all' ? notices : notices.filter(isWaiting) };
    })
    .patch('/api/pos-inbox/:id{\\d+}/acknowledge', c => {
      requireRight(c.var.account, 'orders', 'update');
      const notice = records.get<GuestNotice>('guest-notices', Number(c.req.param('id')));
      if (!notice) throw notFound('This message');
      requireStore(c.var.account, notice.store_id);
      // Payment notices need this right on top of the one for orders, and the kind is known only
      // once the notice is loaded.
      if (notice.kind === 'payment_notice') requireRight(c.var.account, 'payments', 'update');
      const seen = { status: 'acknowledged' as const, acknowledged_time: now() };
      // Acknowledging twice changes nothing: the first time stays on the notice.
      return { data: notice.status === 'pending' ? records.change('guest-notices', notice, seen) : notice };
    });
};
