import { tablesOf } from '../../../../src/shared/order-tables';
import { linesForMember, type OrderRow, totalsOf } from '../../bills';
import { mergedProgress } from '../../kitchen-progress';
import { followDishes } from '../../live/guest-dishes';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import { openBill } from './orders';

/** Two tables that want one bill. */
export const billMerges: Family = service =>
  newRoutes().post('/api/orders/:id{-?\\d+}/merge', async c => {
    const { records } = service;
    const body = await bodyFields(c);
    const target = openBill(service, c, { expected_update_time: body.expected_target_update_time });
    const source = records.get<OrderRow>('orders', Number(body.source_order_id));
    if (!source || source.store_id !== target.store_id || source.id === target.id) throw notFound('The other bill');
    if (source.update_time !== body.expected_source_update_time || source.closed_time)
      throw new ServiceError(409, 'ORDER_CHANGED', 'The other bill changed on another register.');
    if (source.paid_total > 0 || target.paid_total > 0)
      throw new ServiceError(409, 'ORDER_PAID', 'Merge bills before they take a payment.');
    const first = Math.max(target.id * 1000, ...target.lines.map(({ id }) => id)) + 1;
    const added = linesForMember(service, source, target.member_id).map((line, index) => ({
      create_time: source.create_time,
      ...line,
      id: first + index,
    }));
    const merged: OrderRow = {
      ...target,
      ...mergedProgress(target, source, added),
      lines: [...target.lines, ...added],
      table_ids: [...new Set([...tablesOf(target), ...tablesOf(source)])],
      table_names: [...new Set([...(target.table_names ?? []), ...(source.table_names ?? [])])],
      guest_count: Number(target.guest_count ?? 1) + Number(source.guest_count ?? 1),
    };
    const data = records.together(() => {
      const bill = followDishes(service, merged, source);
      records.change('orders', source, {
        status: 'cancelled',
        merged_into_order_id: target.id,
        closed_time: service.now(),
        outstanding: 0,
      });
      return { target: records.change('orders', bill, totalsOf(service, bill)) };
    });
    return { data };
  });
