/*
 * Holds a tip while it is typed: the draft starts from the bill's own tip, and each press returns
 * a new draft.
 */
import { type AmountEntry, type EntryPress, pressEntry } from '../../../shared/checkout/amount-entry';
import type { Order } from '../../../shared/records';
import { editableTip, tipBase } from './tip-rules';

/** The tip while it is typed. */
export interface TipDraft extends AmountEntry {
  /** The bill's own tip was taken off. */
  removed: boolean;
}

export function createDraft(order: Order): TipDraft {
  const tip = editableTip(order);
  // Called for its check alone: it throws on an invalid total before an editor can show one.
  tipBase(order);
  return { mode: tip ? 'fixed' : 'percentage', value: tip ? String(tip) : '', fresh: true, removed: false };
}

export function updateDraft(draft: TipDraft, action: EntryPress | 'remove', value = ''): TipDraft {
  if (action === 'remove') return { mode: 'fixed', value: '0', fresh: true, removed: true };
  return { ...draft, ...pressEntry(draft, action, value, 2) };
}
