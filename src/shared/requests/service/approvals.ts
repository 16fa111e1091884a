import type { AdminApproval, ApprovalScope, Epoch, OrderPayloadLine, ReasonCategory } from '../../records';
import type { Cancellation } from './orders';

/** The line that gets a price of its own. */
export interface PricedLine
  extends Pick<OrderPayloadLine, 'item_id' | 'combo_id' | 'option_id' | 'variant_ids' | 'unit_price_override'> {
  custom_item?: { name: string; category_id: number | null };
}

export interface MenuPrices {
  sell_price: number;
  member_price?: number | null;
}

/** What an admin is told of the step that waits for a PIN. */
export interface ApprovedSteps {
  settings: object;
  order_price: { line: PricedLine };
  /** The ticket's line gets an approval of its own. */
  menu_price: { target: { type: 'items' | 'combos'; id: number; values: MenuPrices }; line?: PricedLine };
  order_cancel: Omit<Cancellation, 'status'>;
  order_reopen: { order_id: number; reason: string; expected_update_time: Epoch };
}

type AskedApproval = {
  [Scope in ApprovalScope]: { store_id: number | null; scope: Scope; pin?: string } & ApprovedSteps[Scope];
}[ApprovalScope];

/** What cashiers may not do alone, and why they did it. */
export interface ApprovalRequests {
  'POST /api/pos/admin-approval': { sent: AskedApproval; reply: { data: AdminApproval } };
  /** Takes back the one whose token the header names. */
  'DELETE /api/pos/admin-approval': { sent: { store_id: number }; reply: null };
  'POST /api/operation-reasons/use': {
    /** The details are for people who read them later. */
    sent: { store_id: number | null; category: ReasonCategory; reason_id: number; details: object };
    reply: object;
  };
}
