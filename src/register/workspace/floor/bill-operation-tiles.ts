/*
 * Builds the tiles for working on a placed bill from two tables of operations, one for its items
 * and one for the whole order. Each table entry holds its texts and a rule for when it is off, and
 * one renderer turns either table into buttons. The buttons carry the action and order id as data
 * attributes; no click is handled here.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Order } from '../../../shared/records';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { controlIcon } from '../../frame/control-icons';
import { canSplitPlacedOrder } from '../../ticket/placed-order-rules';
import { mergeCandidates } from '../bill/merge-candidates';

export type BillOperation = 'fire' | 'return' | 'cancel-hold' | 'change' | 'split' | 'merge' | 'cancel';

interface Operation {
  action: BillOperation;
  icon: string;
  label: string;
  detail: string | ((order: Order) => string);
  /**
   * Without this rule a tile is always enabled, as for 'change' and 'cancel'.
   */
  isOff?: (order: Order) => boolean;
}

/**
 * Counts lines, not pieces: one held line with a quantity of 3 counts as 1.
 */
const heldLines = ({ lines }: Order): number => lines.filter(line => line.kitchen_hold).length;
/**
 * A missing or unreadable total becomes NaN or 0, which counts as unpaid.
 */
const hasPayment = ({ paid_total }: Order): boolean => Number(paid_total) > 0;

const ITEM_OPERATIONS: Operation[] = [
  {
    action: 'fire',
    icon: 'print',
    label: 'Send all to kitchen',
    detail: 'Print all items',
    isOff: ({ lines }) => !lines.length,
  },
  {
    action: 'return',
    icon: 'refund',
    label: 'Batch return',
    detail: 'Cancel selected items',
    // One line is too few for a batch; the tile comes on from two.
    isOff: ({ lines }) => lines.length < 2,
  },
  {
    action: 'cancel-hold',
    icon: 'hold',
    label: 'Cancel hold',
    detail: order => (heldLines(order) ? `Cancel ${heldLines(order)} held item(s)` : 'No held items'),
    // With 2 held lines and a payment, the tile still reads "Cancel 2 held item(s)" but is
    // disabled.
    isOff: order => !heldLines(order) || hasPayment(order),
  },
];

const ORDER_OPERATIONS: Operation[] = [
  { action: 'change', icon: 'table', label: 'Change', detail: 'Table or order type' },
  {
    action: 'split',
    icon: 'split',
    label: 'Split bill/table',
    detail: 'Move items to a new bill',
    isOff: order => !canSplitPlacedOrder(order),
  },
  {
    action: 'merge',
    icon: 'transfer',
    label: 'Merge table',
    detail: 'Combine another open bill',
    // Until the register's data is loaded the list is empty, so there is nothing to merge with and
    // the tile is off.
    isOff: order => hasPayment(order) || !mergeCandidates(state.posData?.orders ?? [], order).length,
  },
  { action: 'cancel', icon: 'delete', label: 'Cancel order', detail: 'Cancel entire table' },
];

/** What can be done with a placed bill, in two groups of tiles. */
export function billOperations(order: Order): Markup {
  return html`<section class="bill-operations" aria-label="${tr('Edit order operations')}">
    ${raw(group('Item operations', ITEM_OPERATIONS, order))}
    ${raw(group('Order operations', ORDER_OPERATIONS, order))}
  </section>`;
}

function group(title: string, operations: Operation[], order: Order): Markup {
  const tiles = operations.map(({ action, icon, label, detail, isOff }) => {
    const text = typeof detail === 'string' ? detail : detail(order);
    return html`<button type="button" class="button${action === 'cancel' && ' danger'}" data-table-order-operation="${action}" data-order-id="${order.id}"${raw(isOff?.(order) && html` disabled`)}>
      ${raw(controlIcon(icon))}<span><strong>${tr(label)}</strong><small>${tr(text)}</small></span>
    </button>`;
  });
  return html`<h3>${tr(title)}</h3><div class="operation-tiles">${raw(tiles)}</div>`;
}
