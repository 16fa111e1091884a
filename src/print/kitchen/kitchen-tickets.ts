import type { Category, KitchenChange, Order, OrderLine, PrintPlan } from '../../shared/records';
import type { KitchenPrintJob } from '../../shared/requests/service/printing';
import { kitchenPrinterMatches, ticketsOf } from './kitchen-route-rule';

/** What the kitchen was told of: the placed lines, or for a cancelled order what it took back. */
export function kitchenLines(order: Order): (OrderLine | (KitchenChange & { id: number }))[] {
  if (order.status !== 'cancelled') return order.lines.filter(({ kitchen_hold }) => !kitchen_hold);
  return (order.cancellation?.changes ?? []).map(change => ({ ...change, id: change.line_id }));
}

/** The tickets that an order would print now. A plan that prints line by line may begin with the whole order. */
export function kitchenTickets(
  order: Order,
  plans: readonly PrintPlan[],
  categories: readonly Category[] | undefined,
): KitchenPrintJob[] {
  const lines = kitchenLines(order);
  return plans.flatMap((plan): KitchenPrintJob[] => {
    const ids = lines.filter(line => kitchenPrinterMatches(plan, line, categories)).map(({ id }) => id);
    const segment = (line_ids: number[], index: number) => {
      if (!plan.print_separately) return 'combined';
      return plan.print_total_order && !index ? 'total' : `line:${line_ids[0]}`;
    };
    return ticketsOf(plan, ids, 'first').map((line_ids, index) => ({
      route_id: plan.id,
      plan_name: plan.plan_name || plan.name,
      printer_name: plan.name,
      segment_key: segment(line_ids, index),
      line_ids,
    }));
  });
}
