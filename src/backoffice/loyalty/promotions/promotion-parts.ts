/*
 * Brings the form on the page in line with the chosen plan. The rule read from the form decides
 * which parts are seen; what is hidden is also disabled, and a few fields are reset when the plan
 * leaves them no meaning. Counters and stepper buttons come last, because they depend on the
 * selections and disabled states set before. It works on the form alone and keeps no state, so it
 * can run after each change.
 */
import type { Promotion } from '../../../shared/records';
import { fieldIn, idsIn } from '../../../shared/screen/fields';
import { tr } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';
import { framework } from '../../../subsystems';
import { type EditedPromotion, type PlanRule, ruleIn } from './promotion-rule';

/**
 * Keyed by the kind of plan, in the words that are looked up for translation. A kind without an
 * entry shows no explanation.
 */
const EXPLANATIONS: Record<string, string> = {
  nth_item_percentage:
    'Every Xth eligible item in bill order receives the percentage discount. Only whole item quantities count.',
  buy_x_get_y:
    'Purchased items and gift items are separate selections. Add the chosen gifts to the bill; each free unit is reserved from the gift selection and cannot also count as a purchased unit.',
  minimum_purchase:
    'Each full transaction threshold earns one rupiah discount. Limit multiply caps the number of applications; the discount cannot exceed the eligible items value.',
};

/** Shows what belongs to the plan, and takes the rest out of use. */
export function showPlanParts(form: HTMLFormElement, edited: EditedPromotion): void {
  const { hadMinimumPercentage, hadItemMinimum, promotion, plan } = edited;
  const type = fieldIn(form, 'plan_discount_type');
  const chosenPlan = fieldIn(form, 'plan').value;
  // Has to happen before the rule is read, so that the rule sees the new type. A promotion that
  // already had a percentage on a minimum keeps its choice.
  if (chosenPlan === 'minimum_purchase' && !hadMinimumPercentage) type.value = 'fixed';
  const rule = ruleIn(form, edited);
  const { kind, marketingPlan, scope, discountType, hasMinimum } = rule;
  const isGift = kind === 'buy_x_get_y';
  const isNth = kind === 'nth_item_percentage';
  const isMinimum = kind === 'minimum_purchase';
  // Only a fixed amount can be given several times over in one bill, so the multiply limit goes
  // with it alone.
  const isRepeated = isMinimum && discountType === 'fixed';
  // An item percentage normally has no minimum to choose, but one that was stored with it still
  // offers the choice, so that it can be edited.
  const choosesMinimum = !marketingPlan || (kind === 'item_percentage' && hadItemMinimum);
  const show = (name: string, on: boolean) => showPart(form, name, on);

  show('minimum-mode', choosesMinimum);
  show('fixed-basis', isGift || isNth);
  show('any-basis', kind === 'item_percentage' && !hadItemMinimum);
  show('nth', isNth);
  show('buy', isGift);
  show('discount-type', isMinimum && hadMinimumPercentage);
  show('minimum', hasMinimum);
  // A minimum typed under another plan is dropped here; switching back starts with an empty field.
  if (!hasMinimum) fieldIn(form, 'minimum_spend').value = '';
  show('discount', !isGift);
  show('maximum', discountType === 'percentage' && !isGift);
  show('multiply', isRepeated);
  // Must follow the outer multiply part: showing that one enables every field in it, the limit
  // included, and this line then disables the limit again if the switch is off.
  show('multiply-limit', isRepeated && fieldIn(form, 'multiply_limit_enabled').checked);
  labelDiscount(form, discountType, marketingPlan ? 'Promo based on' : 'Minimum spend');

  // A stored offer of this same plan that covers all items may go on doing so, though the choice
  // is no longer offered to new ones.
  const hadAll = plan === kind && promotion.item_selection === 'all' && !edited.isNew;
  offerAll(form, 'item_selection', !(isGift || isNth) || hadAll);
  show('items', scope === 'item');
  offerAll(form, 'gift_item_selection', edited.giftSelection === 'all');
  show('gifts', isGift);
  show('qualification', fieldIn(form, 'qualification_type').value === 'same_day_paid_item');

  const explanation = form.querySelector<HTMLElement>('[data-promotion-plan-explanation]')!;
  // The text for a minimum purchase speaks of a rupiah discount, so the percentage kind goes
  // without.
  const text = isMinimum && !isRepeated ? undefined : EXPLANATIONS[kind];
  explanation.textContent = text ? tr(text) : '';
  explanation.hidden = !text;
  showCounts(form, rule);
}

/**
 * Reaches into nested parts as well, which is why outer parts are set before inner ones. Hidden
 * inputs are passed over: the id lists keep their values and stay enabled whatever the plan.
 */
function showPart(form: HTMLFormElement, name: string, on: boolean): void {
  const part = form.querySelector<HTMLElement>(`[data-part="${name}"]`)!;
  part.hidden = !on;
  // What is out of sight is no reason to refuse a save.
  for (const field of part.querySelectorAll<HTMLInputElement>('input:not([type="hidden"]), select'))
    field.disabled = !on;
}

/**
 * The same input takes a percentage or an amount, so its units and its placeholder change with the
 * type. Only the wording changes; the number typed before stays.
 */
function labelDiscount(form: HTMLFormElement, type: PlanRule['discountType'], minimum: string): void {
  const isPercentage = type === 'percentage';
  const find = (selector: string) => form.querySelector<HTMLElement>(selector)!;
  find('[data-promotion-value-prefix]').textContent = isPercentage ? '' : 'Rp';
  find('[data-promotion-value-unit]').textContent = isPercentage ? '%OFF' : '';
  fieldIn(form, 'value').placeholder = isPercentage ? '(0-99)' : tr('Amount');
  find('[data-part="minimum"] .labelled-field > span').textContent = tr(minimum);
}

function offerAll(form: HTMLFormElement, name: string, isOffered: boolean): void {
  const choice = (value: string) => form.querySelector<HTMLInputElement>(`[name="${name}"][value="${value}"]`)!;
  const all = choice('all');
  // One choice alone is none.
  all.closest<HTMLElement>('fieldset > div')!.hidden = !isOffered;
  // Works one way only: going from a plan with all items to one without moves the choice to
  // selected, and going back doesn't restore it.
  if (!isOffered && all.checked) choice('selected').checked = true;
}

/** How much was chosen from the item library, and what its steppers may still do. */
function showCounts(form: HTMLFormElement, { scope }: PlanRule): void {
  // The name must match the one given to chosenLine, which made both the counter and the part.
  const write = (name: string, text: string, isShown: boolean) => {
    form.querySelector(`[data-promotion-${name}-count]`)!.textContent = text;
    form.querySelector<HTMLElement>(`[data-part="${name}-items"]`)!.hidden = !isShown;
  };
  const isSelected = (name: string) => fieldIn(form, name).value === 'selected';
  // The label gets only the fields set here, and always as a selection; when all items are chosen,
  // the line is hidden anyway.
  const chosen = {
    item_selection: 'selected',
    item_ids: idsIn(form, 'item_ids'),
    option_ids: idsIn(form, 'option_ids'),
  };
  write(
    'associated',
    framework.promotionSelectionLabel(chosen as Promotion),
    scope === 'item' && isSelected('item_selection'),
  );
  const gifts = idsIn(form, 'gift_item_ids').length;
  write('gift', `${number(gifts)} ${tr('items associated')}`, isSelected('gift_item_selection'));
  // Always shown within its own part, since the qualification part around it already hides it when
  // there is no condition.
  write('qualifying', `${number(idsIn(form, 'qualifying_item_ids').length)} ${tr('selected')}`, true);
  for (const button of form.querySelectorAll<HTMLButtonElement>('.stepper [data-step]')) {
    const field = button.parentElement!.querySelector('input')!;
    // The minus button stops at the lower end and the plus button at the upper one: at 1 with a
    // minimum of 1, only the minus is dead.
    const end = Number(button.dataset['step']) < 0 ? field.min : field.max;
    button.disabled = field.disabled || Number(field.value) === Number(end);
  }
}
