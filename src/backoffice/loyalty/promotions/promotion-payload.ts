/*
 * Checks the promotion form and turns it into the record to be saved. Both steps read the plan's
 * rule from the form and work out the validity in the same place, so the dates that were checked
 * are the dates that are sent. The promotion as it was opened is needed throughout: it supplies
 * figures that the plan doesn't use, keeps unchanged dates at their exact moment, and lets older
 * gift offers stay as they were. Complaints come one at a time, in a fixed order, and null means
 * that nothing stops the save.
 */
import type { Epoch, Promotion, Weekday } from '../../../shared/records';
import { amountIn, fieldIn, idsIn } from '../../../shared/screen/fields';
import type { Complaint } from '../../../shared/screen/form-dialog';
import { lastEvening, lastMinute, pastMidnight } from '../../../shared/time/daily-hours';
import { currentStore } from '../../../shell/current-outlet';
import { tr } from '../../../shell/texts/language';
import { framework } from '../../../subsystems';
import { type EditedPromotion, numberIn, ruleIn } from './promotion-rule';

type Payload = Omit<Promotion, 'id' | 'store_name' | 'delete_time' | 'company_id'> & { company_id: number | undefined };

/** Single SKUs count only while their item isn't chosen as a whole: the library sees to that. */
function hasItems(form: HTMLFormElement): boolean {
  // Either list is enough: a single SKU without any whole item is a valid choice.
  return idsIn(form, 'item_ids').length + idsIn(form, 'option_ids').length > 0;
}

function daysIn(form: HTMLFormElement): Weekday[] {
  // Only day boxes carry this hook, so the box that selects all days is left out. The days come in
  // the order of the boxes.
  const boxes = form.querySelectorAll<HTMLInputElement>('[data-promotion-day]:checked');
  return [...boxes].map(({ value }) => Number(value) as Weekday);
}

/** What stops the save, besides single fields. `openGifts` shows where gifts are chosen. */
export function complaintAboutPromotion(
  form: HTMLFormElement,
  edited: EditedPromotion,
  openGifts: () => void,
): Complaint | null {
  const { kind, scope, discountType, hasMinimum } = ruleIn(form, edited);
  const value = (name: string) => fieldIn(form, name).value;
  const isGift = kind === 'buy_x_get_y';
  // A percentage stops at 99, while an amount has no upper end here. Gifts skip both limits, as
  // their value isn't typed.
  const most = discountType === 'percentage' ? 99 : Number.POSITIVE_INFINITY;
  const discount = numberIn(form, 'value');
  if (!isGift && discount < 0.01) return { field: 'value', message: tr('Enter {x} or more.').replace('{x}', '0,01') };
  if (!isGift && discount > most) return { field: 'value', message: tr('Enter {x} or less.').replace('{x}', '99') };
  // Written as a negation so that a field that gives no number is refused too, which a plain "less
  // than 1" would let pass.
  if (hasMinimum && !(numberIn(form, 'minimum_spend') >= 1))
    return { field: 'minimum_spend', message: tr('Enter {x} or more.').replace('{x}', '1') };

  if (!daysIn(form).length) return tr('Choose at least one promotion day.');
  // A part that the plan doesn't use gives false in place of its selection, so a leftover
  // "selected" in a hidden part can't ask for items.
  const selections = [scope === 'item' && value('item_selection'), isGift && value('gift_item_selection')];
  // With all items and no purchase condition nothing is picked from the library, and the outlet
  // may then be a different one.
  const needsItems = selections.includes('selected') || value('qualification_type') === 'same_day_paid_item';
  // The library lists those of the outlet in which the page works: in another one, the offer would never apply.
  if (needsItems && value('store_id') && Number(value('store_id')) !== currentStore()?.id)
    return {
      field: 'store_id',
      message: tr('Each outlet has items of its own: switch to this outlet to choose them.'),
    };
  // Counts ids that no row shows as well, so an offer made only of another outlet's items still
  // passes here.
  if (scope === 'item' && value('item_selection') === 'selected' && !hasItems(form))
    return tr('Choose at least one promotion item or SKU.');
  if (isGift && value('gift_item_selection') === 'selected' && !idsIn(form, 'gift_item_ids').length) {
    // The pencil for gifts may be out of view, so the library is opened along with the message.
    openGifts();
    return tr('Choose at least one gift item.');
  }
  // Qualifying items are those of one outlet, so the choice of all outlets, fine for other
  // promotions, is refused here.
  if (value('qualification_type') === 'same_day_paid_item') {
    if (!value('store_id')) return tr('Choose one outlet for a same-day purchase condition.');
    if (!idsIn(form, 'qualifying_item_ids').length) return tr('Choose at least one item the member must buy first.');
  }
  if (!fieldIn(form, 'applies_outlet').checked && !fieldIn(form, 'applies_delivery').checked)
    return tr('Choose outlet, delivery, or both.');
  const { valid_from, valid_to } = validityIn(form, edited);
  // An offer may be open at either end, and then there is nothing to compare. The same day for
  // start and end is allowed.
  if (valid_from && valid_to && valid_to < valid_from) return tr('End date must be after the start date.');
  return null;
}

function validityIn(form: HTMLFormElement, { promotion }: EditedPromotion) {
  // A promotion for all outlets has no store_id, which matches the empty value of the select.
  const isSameOutlet = fieldIn(form, 'store_id').value === String(promotion.store_id ?? '');
  const [start_time, end] = [fieldIn(form, 'start_time').value, fieldIn(form, 'end_time').value];
  // The hours of an evening belong to its day, also on the first and the last one.
  const late = pastMidnight({ start_time, end_time: lastMinute(start_time, end) });
  // A stored moment can be kept only if the outlet is the same and the hours reach past midnight
  // as before; otherwise both dates are worked out anew.
  const keeps = isSameOutlet && late === pastMidnight(promotion);
  // The shown value is the one the field was drawn from, which for the end is the last evening and
  // not valid_to itself. Comparing with that is what tells an untouched day from a changed one.
  const time = (name: 'valid_from' | 'valid_to', shown: Epoch | null | undefined) => {
    const day = fieldIn(form, name).value;
    const stored = Number(promotion[name]);
    const midnight = framework.promotionValidityTimestamp(day, null, name === 'valid_to');
    // An unchanged day keeps its moment: another outlet may be in another zone. Older offers end at midnight, whatever their hours.
    if (keeps && stored && stored !== midnight && framework.promotionDateInput(shown) === day) return stored;
    // An empty day stays without a moment, since adding the late hours to nothing would make up a
    // date.
    return midnight && midnight + late;
  };
  return { valid_from: time('valid_from', promotion.valid_from), valid_to: time('valid_to', lastEvening(promotion)) };
}

/** The promotion as the form has it. */
export function promotionPayload(form: HTMLFormElement, edited: EditedPromotion): Payload {
  const { promotion } = edited;
  const { kind, marketingPlan, scope, discountType, minimumRepeats, hasMinimum } = ruleIn(form, edited);
  const value = (name: string) => fieldIn(form, name).value;
  const on = (name: string) => fieldIn(form, name).checked;
  const isGift = kind === 'buy_x_get_y';
  const isMinimum = kind === 'minimum_purchase';
  const ofItems = scope === 'item' && value('item_selection') === 'selected';
  const isQualified = value('qualification_type') === 'same_day_paid_item';
  // A figure the plan doesn't use keeps what was stored: an nth_quantity of 3 survives a save
  // under another plan, and comes back as 3 when the plan returns.
  const count = (name: 'buy_quantity' | 'free_quantity' | 'nth_quantity', isUsed: boolean, usual: number) =>
    isUsed ? Number(value(name)) : promotion[name] || usual;
  // An empty field gives 0, which the check for a whole number from 1 up refuses; the stored limit
  // then stands, or else 1.
  const limit = Number(value('multiply_limit'));
  // Empty and 0 both end as null further down, which means no maximum.
  const maximum = amountIn(fieldIn(form, 'max_discount'));
  const sharesPool = isGift && keepsSharedPool(form, edited);

  // Fields of unused parts are overruled and not just passed on: the ids are emptied when all
  // items count, the minimum becomes 0 and the maximum null. A gift is stored as a discount of
  // 100, whatever the value field says. A shared pool is saved as no gift selection and no gift
  // ids, the state by which keepsSharedPool knows it next time. The end time goes through
  // lastMinute just as in validityIn, so the saved hours and dates agree.
  return {
    company_id: currentStore()?.company_id,
    store_id: Number(value('store_id')) || null,
    name: value('name').trim(),
    description: value('description').trim(),
    scope,
    marketing_plan: marketingPlan,
    gift_item_selection: isGift && !sharesPool ? (value('gift_item_selection') as 'all' | 'selected') : null,
    gift_item_ids:
      isGift && !sharesPool && value('gift_item_selection') === 'selected' ? idsIn(form, 'gift_item_ids') : [],
    minimum_repeat: minimumRepeats,
    multiply_limit_enabled: isMinimum && discountType === 'fixed' && on('multiply_limit_enabled'),
    multiply_limit: isMinimum && Number.isInteger(limit) && limit >= 1 ? limit : promotion.multiply_limit || 1,
    buy_quantity: count('buy_quantity', isGift, 1),
    free_quantity: count('free_quantity', isGift, 1),
    nth_quantity: count('nth_quantity', kind === 'nth_item_percentage', 2),
    discount_type: discountType,
    value: isGift ? 100 : numberIn(form, 'value'),
    max_discount: discountType === 'percentage' && !isGift ? Number(maximum) || null : null,
    minimum_spend: hasMinimum ? numberIn(form, 'minimum_spend') : 0,
    item_selection: ofItems ? 'selected' : 'all',
    item_ids: ofItems ? idsIn(form, 'item_ids') : [],
    option_ids: ofItems ? idsIn(form, 'option_ids') : [],
    qualification_type: isQualified ? 'same_day_paid_item' : 'none',
    qualification_min_quantity: isQualified ? numberIn(form, 'qualification_min_quantity') : 1,
    qualifying_item_ids: isQualified ? idsIn(form, 'qualifying_item_ids') : [],
    weekdays: daysIn(form),
    start_time: value('start_time'),
    end_time: lastMinute(value('start_time'), value('end_time')),
    ...validityIn(form, edited),
    auto_apply: on('auto_apply'),
    applies_outlet: on('applies_outlet'),
    applies_delivery: on('applies_delivery'),
    discount_non_discounted: on('discount_non_discounted'),
    stackable: on('stackable'),
    cashier_only: on('cashier_only'),
    allow_other_discounts: on('allow_other_discounts'),
    enabled: on('enabled'),
  };
}

/** Older offers give away the cheapest of what was bought, until somebody chooses otherwise. */
function keepsSharedPool(form: HTMLFormElement, { promotion, isNew, plan, gifts, giftSelection }: EditedPromotion) {
  // Only a stored gift offer without a gift selection can share the pool. Once a selection has
  // been saved, the offer never comes back to this state through the form.
  if (isNew || plan !== 'buy_x_get_y' || promotion.gift_item_selection) return false;
  // Compared as sorted text, so that a mere change of order, such as 3,1 for 1,3, doesn't pass for
  // a new choice.
  const same = (name: string, ids: readonly number[] = []) => sorted(idsIn(form, name)).join() === sorted(ids).join();
  // One difference is enough to end the sharing, and the gifts shown in the form are then saved as
  // a selection of their own.
  return (
    fieldIn(form, 'item_selection').value === promotion.item_selection &&
    fieldIn(form, 'gift_item_selection').value === giftSelection &&
    same('item_ids', promotion.item_ids) &&
    same('gift_item_ids', gifts)
  );
}

function sorted(ids: readonly number[]): number[] {
  // Sorts a copy, because sort changes the list it is called on and these belong to the promotion.
  // The comparison is by number; by default 10 would come before 9.
  return [...ids].sort((one, other) => one - other);
}
