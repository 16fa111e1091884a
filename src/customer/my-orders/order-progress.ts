/*
 * Works out how far an order has come from its status, delivery, payment and kitchen fields.
 * stageOf takes the first entry of STAGES that matches and falls back to COOKING, so a row has
 * exactly one stage; progress gives its text alone. isPaid also serves the cards, so the stage and
 * the sums agree on what counts as paid.
 */
import { BellRing, CircleCheck, CircleX, CookingPot, Hourglass, Truck, Wallet } from 'lucide';
import { covers } from '../../shared/money/money';
import type { CustomerOrderRow } from '../../shared/records';

interface Stage {
  text: string;
  icon: Parameters<typeof import('../../shared/page/icon').icon>[0];
  /** Accepted, prepared, served: how far it has come, of three. */
  steps: number;
  /** Nothing is being cooked. */
  waits?: boolean;
}

/**
 * The order decides: status comes before delivery, delivery before payment, and payment before the
 * kitchen. With the kitchen first, a cancelled order could show as ready.
 */
const STAGES: [is: (row: CustomerOrderRow) => unknown, stage: Stage][] = [
  [
    ({ status }) => status === 'pending_approval',
    { text: 'Awaiting cashier approval', icon: Hourglass, steps: 1, waits: true },
  ],
  [({ status }) => status === 'rejected', { text: 'Rejected by cashier', icon: CircleX, steps: 0, waits: true }],
  [({ status }) => status === 'cancelled', { text: 'Cancelled', icon: CircleX, steps: 0, waits: true }],
  [({ delivery_status }) => delivery_status === 'on_the_way', { text: 'On the way', icon: Truck, steps: 3 }],
  // Not every kitchen tells that it is done.
  [({ delivery_status }) => delivery_status === 'delivered', { text: 'Delivered', icon: CircleCheck, steps: 3 }],
  [
    row => row.kitchen_payment_required && !isPaid(row),
    { text: 'Waiting for payment', icon: Wallet, steps: 1, waits: true },
  ],
  [({ kitchen_status }) => kitchen_status === 'ready', { text: 'Ready', icon: BellRing, steps: 3 }],
  [({ kitchen_status }) => kitchen_status === 'completed', { text: 'Prepared', icon: CircleCheck, steps: 3 }],
];

const COOKING: Stage = { text: 'Preparing your order', icon: CookingPot, steps: 2 };

export function stageOf(row: CustomerOrderRow): Stage {
  return STAGES.find(([is]) => is(row))?.[1] ?? COOKING;
}

/** How far an order has come, in English. */
export function progress(row: CustomerOrderRow): string {
  return stageOf(row).text;
}

/**
 * A missing amount on either side counts as 0.
 */
export function isPaid({ grand_total, paid_total }: CustomerOrderRow): boolean {
  return covers(Number(paid_total ?? 0), Number(grand_total ?? 0));
}
