import { PROMOTION_PLANS, promotionPlan } from '../../../shared/prices/promotion-plans';
import type { Item, Promotion } from '../../../shared/records';
import { amountIn, fieldIn } from '../../../shared/screen/fields';

/** What stays fixed while a promotion's form is open. */
export interface EditedPromotion {
  promotion: Partial<Promotion>;
  isNew: boolean;
  plan: string;
  /** Older offers that a minimum purchase, or an item's percentage, no longer makes. */
  hadMinimumPercentage: boolean;
  hadItemMinimum: boolean;
  giftSelection: 'all' | 'selected';
  gifts: number[];
  isLimited: boolean;
}

export function editedPromotion(
  promotion: Partial<Promotion>,
  isNew: boolean,
  items: readonly Item[],
): EditedPromotion {
  const plan = promotionPlan(promotion);
  const { gift_item_selection, discount_type, minimum_spend, item_ids = [] } = promotion;
  const hadPool = !isNew && plan === 'buy_x_get_y' && !gift_item_selection;
  const hadMinimum = !isNew && plan === 'minimum_purchase';
  const mayBeGift = new Map(items.map(item => [item.id, !item.is_non_discounted]));
  return {
    promotion,
    isNew,
    plan,
    hadMinimumPercentage: hadMinimum && discount_type === 'percentage',
    hadItemMinimum: !isNew && plan === 'item_percentage' && Number(minimum_spend) > 0,
    giftSelection: gift_item_selection || (hadPool && promotion.item_selection) || 'selected',
    gifts: hadPool ? item_ids.filter(id => mayBeGift.get(id) ?? true) : (promotion.gift_item_ids ?? []),
    isLimited: hadMinimum && (!promotion.minimum_repeat || !!promotion.multiply_limit_enabled),
  };
}

/** What the form's plan makes of the offer. */
export interface PlanRule {
  kind: string;
  /** None for plans that can no longer be chosen. */
  marketingPlan: NonNullable<Promotion['marketing_plan']> | null;
  scope: Promotion['scope'];
  discountType: Promotion['discount_type'];
  minimumRepeats: boolean;
  /** Only from an amount on. */
  hasMinimum: boolean;
}

export function ruleIn(form: HTMLFormElement, edited: EditedPromotion): PlanRule {
  const kind = fieldIn(form, 'plan').value;
  const marketingPlan = PROMOTION_PLANS.find(([plan]) => plan === kind)?.[0] ?? null;
  const [oldScope, oldType] = kind.split('_') as [Promotion['scope'], Promotion['discount_type']];
  const isMinimum = kind === 'minimum_purchase';
  const chosenType = fieldIn(form, 'plan_discount_type').value as Promotion['discount_type'];
  const discountType = isMinimum ? chosenType : marketingPlan ? 'percentage' : oldType;
  const minimumRepeats = isMinimum && discountType === 'fixed' && !appliesOnce(form, edited);
  const keepsScope = isMinimum && !edited.isNew && edited.plan === kind && !minimumRepeats;
  const scope = keepsScope ? edited.promotion.scope || 'order' : marketingPlan ? 'item' : oldScope;
  const hasChoice = !marketingPlan || (kind === 'item_percentage' && edited.hadItemMinimum);
  const hasMinimum = isMinimum || (hasChoice && fieldIn(form, 'minimum_mode').value === 'minimum');
  return { kind, marketingPlan, scope, discountType, minimumRepeats, hasMinimum };
}

/** An older offer that never repeated shows as one that is limited to one time. */
function appliesOnce(form: HTMLFormElement, { promotion, isNew, plan }: EditedPromotion): boolean {
  if (isNew || plan !== 'minimum_purchase' || promotion.discount_type !== 'fixed' || promotion.minimum_repeat)
    return false;
  return fieldIn(form, 'multiply_limit_enabled').checked && Number(fieldIn(form, 'multiply_limit').value) === 1;
}

/** The number in one of the form's fields; 0 for none. */
export function numberIn(form: HTMLFormElement, name: string): number {
  return Number(amountIn(fieldIn(form, name))) || 0;
}
