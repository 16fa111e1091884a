/*
 * Sets or lifts the number still for sale on one row. The route's pattern limits the type to three
 * kinds of record, so it can be used directly as the record type.
 */
import { requireRight } from '../../access';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes } from '../../service';
import { notFound, ServiceError } from '../../service-error';

/** How many of a dish, an option or a topping may still be sold, whatever is in stock. */
export const saleLimits: Family = ({ records }) =>
  newRoutes().put('/api/sale-quantity-limits/:type{items|options|toppings}/:id{\\d+}', async c => {
    const { type, id } = c.req.param();
    const { account } = c.var;
    // Options have no right of their own and fall under that of items.
    requireRight(account, type === 'toppings' ? 'toppings' : 'items', 'update');
    const row = records.get(type, Number(id));
    if (!row || !account.stores.some(store => store.id === row.store_id)) throw notFound('This item');
    const { remaining } = await bodyFields(c);
    // 0 is a limit like any other and means none are left, whereas null lifts the limit. A number
    // sent as text, such as '5', is refused, and so is a body without `remaining`.
    const isLimit = remaining === null || (typeof remaining === 'number' && remaining >= 0);
    if (!isLimit) throw new ServiceError(422, 'INVALID_LIMIT', 'The remaining quantity must be 0 or more.');
    const sale_quantity_limit = remaining === null ? null : { remaining };
    return { data: records.change(type, row, { sale_quantity_limit }) };
  });
