/*
 * Describes the rows that the two boards read and holds the rules that differ between them: which
 * step follows a status, which addresses are used and which orders are shown. The board's name
 * selects the rule in each case, and the functions keep no state.
 */
import type { BoardName } from './board-texts';

/** What both boards show of a row. */
export interface BoardOrder {
  id: number;
  order_number: string;
  status: string;
  /**
   * In milliseconds since 1970, as the age is reckoned against `Date.now()`.
   */
  create_time: number;
}

export interface KitchenOrder extends BoardOrder {
  table_name?: string;
  channel: string;
  notes?: string;
  lines: KitchenLine[];
}

interface KitchenLine {
  quantity: number;
  item_name: string;
  variant_name?: string;
  toppings?: { quantity: number; name: string }[];
  ingredients?: { name: string; quantity: number; unit: string }[];
  notes?: string;
}

export interface Delivery extends BoardOrder {
  customer_name: string;
  customer_phone?: string;
  delivery_address: string;
  city?: string;
  province?: string;
  postal_code?: string;
  /**
   * The link to the map is drawn only if both coordinates are finite numbers.
   */
  latitude?: number | null;
  longitude?: number | null;
  paid_total: number;
  grand_total: number;
}

interface Step {
  /** Names its text. */
  copy: string;
  /**
   * The status that follows, which may differ from the key of the text: a 'ready' kitchen order
   * has the text 'complete' but goes on to 'completed'.
   */
  next: string;
}

/** The only ways on that a board offers. */
const STEPS: Record<BoardName, Record<string, Step>> = {
  kitchen: {
    confirmed: { copy: 'preparing', next: 'preparing' },
    preparing: { copy: 'ready', next: 'ready' },
    ready: { copy: 'complete', next: 'completed' },
  },
  delivery: {
    pending: { copy: 'assigned', next: 'assigned' },
    assigned: { copy: 'picked_up', next: 'picked_up' },
    picked_up: { copy: 'on_the_way', next: 'on_the_way' },
    on_the_way: { copy: 'delivered', next: 'delivered' },
  },
};

/**
 * Undefined where the board offers no way on, as for 'completed' in the kitchen or 'failed' in
 * delivery; callers must allow for it.
 */
export function stepOf(board: BoardName, { status }: BoardOrder): Step | undefined {
  return STEPS[board][status];
}

const listAddress = { kitchen: '/api/kitchen/orders', delivery: '/api/deliveries' };

export function listOf(board: BoardName, store: number): string {
  return `${listAddress[board]}?store_id=${store}`;
}

export function statusAddress(board: BoardName, id: number): string {
  // The two differ in shape: order 7 is at `/api/kitchen/orders/7/status`, delivery 7 at
  // `/api/deliveries/7`.
  return board === 'kitchen' ? `${listAddress.kitchen}/${id}/status` : `${listAddress.delivery}/${id}`;
}

const DONE = ['delivered', 'failed'];

/** The kitchen shows whatever it is sent. */
export function isShown(board: BoardName, { status }: BoardOrder): boolean {
  return board === 'kitchen' || !DONE.includes(status);
}
