import type { Order } from '../../shared/records';
import { type DeedPrints, printAfterDeed } from './deed-prints';

/** Prints a placed order's new lines for the kitchen, unless the service sees to that, and what else its placing brings. */
export function printPlacedKitchenLines(
  order: Order,
  kitchenWindow: Window | null,
  more: Partial<DeedPrints> = {},
): Promise<void> {
  const { mode, local_required } = order.kitchen_print ?? {};
  const ticketsDone = mode === 'held' || mode === 'skipped' || (mode === 'queued' && !local_required);
  return printAfterDeed(order, { lineIds: newLines(order), ticketsDone, kitchenWindow, ...more });
}

/** The lines that an order got with its last placement. No list stands for all, unless all that is new is held. */
export function newLines({ kitchen_print, lines }: Order): readonly number[] {
  const { mode, line_ids = [] } = kitchen_print ?? {};
  if (mode === 'held') return [];
  return line_ids.length ? line_ids : lines.map(({ id }) => id);
}
