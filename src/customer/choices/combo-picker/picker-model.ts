/*
 * Keeps the quantities picked for a combo in one map from item id to quantity, shared by the
 * closures that createModel returns. Only set writes to that map, and it checks a change against
 * the item's group before touching anything. Counts, completeness and the payload are worked out
 * from the map at each call, so they can't fall out of step with it.
 */
import type { ChoiceGroup } from '../../../shared/catalog/combo-groups';
import { sum } from '../../../shared/money/money';
import type { GuestComboSelection, PublicComboItem } from '../../../shared/records';

export type PickerGroup = Omit<ChoiceGroup<PublicComboItem>, 'minimum'> & { minimum?: number };
export type IsAvailable = (part: PublicComboItem) => boolean;

/** What was chosen so far for a combo. */
export interface PickerModel {
  /** Chosen in a group. */
  count(group: PickerGroup): number;
  /** Takes a quantity, or refuses it and changes nothing. */
  set(id: number, quantity: number): boolean;
  quantity(id: number): number;
  isComplete(group: PickerGroup): boolean;
  groupsComplete(): number;
  /** Whether anything of the group can be had. */
  canComplete(group: PickerGroup): boolean;
  valid(): boolean;
  /** In the order in which it was chosen. */
  payload(): GuestComboSelection[];
}

export function createModel(groups: readonly PickerGroup[], available: IsAvailable = () => true): PickerModel {
  const chosen = new Map<number, number>();
  const count = ({ items }: PickerGroup) => sum(items.map(({ id }) => chosen.get(id) ?? 0));
  const isComplete = (group: PickerGroup) =>
    count(group) >= (group.minimum ?? group.required) && count(group) <= group.required;
  return {
    count,
    isComplete,
    set(id, quantity) {
      const group = groups.find(({ items }) => items.some(part => part.id === id));
      const part = group?.items.find(each => each.id === id);
      if (!group || !part || !available(part) || !Number.isInteger(quantity) || quantity < 0) return false;
      if (group.required === 1) {
        if (quantity > 1) return false;
        // Where one is required, a choice replaces its siblings as a radio button would. Quantity
        // 0 skips this and just removes the part.
        if (quantity) for (const other of group.items) chosen.delete(other.id);
      } else if (count(group) - (chosen.get(id) ?? 0) + quantity > group.required) {
        // The old quantity comes off first, as the new one replaces it: with 3 required and A 2, B
        // 1 chosen, A to 3 gives 3 - 2 + 3 = 4 and is refused.
        return false;
      }
      if (quantity) chosen.set(id, quantity);
      else chosen.delete(id);
      return true;
    },
    quantity: id => chosen.get(id) ?? 0,
    groupsComplete: () => groups.filter(isComplete).length,
    canComplete: ({ items }) => items.some(available),
    // every() alone would call a combo without groups valid.
    valid: () => groups.length > 0 && groups.every(isComplete),
    payload: () => [...chosen].map(([combo_item_id, quantity]) => ({ combo_item_id, quantity })),
  };
}
