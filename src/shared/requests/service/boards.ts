import type { Delivery, KitchenOrder } from '../../../orders/boards/board-orders';
import type { Epoch } from '../../records';

interface Step {
  sent: { status: string; expected_update_time?: Epoch };
  reply: object;
}

/** What the kitchen cooks, and what is on its way to guests. */
export interface BoardRequests {
  'GET /api/kitchen/orders': { query: 'store_id'; reply: { data: KitchenOrder[] } };
  'PATCH /api/kitchen/orders/{id}/status': Step;
  'GET /api/deliveries': { query: 'store_id'; reply: { data: Delivery[] } };
  'PATCH /api/deliveries/{id}': Step;
}
