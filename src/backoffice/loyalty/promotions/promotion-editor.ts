/*
 * Opens the dialog in which a promotion is made or changed, and deletes one after confirmation.
 * The lists and the form's script are loaded first; then a stored row or the defaults are turned
 * into `edited`, which the plan choice, the visible parts, the checks and the payload all share.
 * Saving is left to `formSaver`, which gets functions to read the form and to bring stored offers
 * into comparable form. Hours past midnight are converted on the way in and out, so both
 * conversions must stay paired.
 */
import { PROMOTION_PLANS } from '../../../shared/prices/promotion-plans';
import type { Promotion } from '../../../shared/records';
import type { SentTo } from '../../../shared/requests/service';
import { formDialog } from '../../../shared/screen/form-dialog';
import { withEvenings, withMidnights } from '../../../shared/time/daily-hours';
import { currentStore } from '../../../shell/current-outlet';
import { noteOpening } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { can } from '../../../shell/permissions';
import { formSaver, save } from '../../../shell/request/save';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { titleCase } from '../../../shell/texts/name-text';
import { framework } from '../../../subsystems';
import { showPlanParts } from './promotion-parts';
import { complaintAboutPromotion, promotionPayload } from './promotion-payload';
import { showLivePoster } from './promotion-poster-live';
import { promotionRows } from './promotion-rows';
import { type EditedPromotion, editedPromotion } from './promotion-rule';

/**
 * Starting values of a new offer; the current outlet is added on opening. Items are to be chosen
 * but none are given, so the form can't be saved before that is settled.
 */
const NEW_PROMOTION: Partial<Promotion> = {
  scope: 'item',
  item_selection: 'selected',
  discount_type: 'percentage',
  weekdays: '0,1,2,3,4,5,6',
  start_time: '09:00',
  end_time: '22:00',
  applies_outlet: true,
  applies_delivery: true,
  enabled: true,
  auto_apply: true,
  allow_other_discounts: true,
};

/** What an offer gives, to whom and when. */
const TOGETHER = [
  [
    ...['scope', 'marketing_plan', 'discount_type', 'value', 'max_discount', 'minimum_spend', 'minimum_repeat'],
    ...['multiply_limit_enabled', 'multiply_limit', 'buy_quantity', 'free_quantity', 'nth_quantity'],
    ...['gift_item_selection', 'gift_item_ids', 'item_selection', 'item_ids', 'option_ids'],
  ],
  ['qualification_type', 'qualification_min_quantity', 'qualifying_item_ids'],
  ['valid_from', 'valid_to'],
  ['start_time', 'end_time'],
];

/**
 * Names for plans that are no longer among the choices but may still be stored.
 */
const OLD_PLANS: Record<string, string> = {
  item_fixed: 'Item fixed discount (existing plan)',
  order_percentage: 'Order (%) discount (existing plan)',
  order_fixed: 'Order fixed discount (existing plan)',
};

/** Changes a promotion, or makes a new one without an id. */
export async function openPromotionEditor(
  id: number | string | null = null,
  afterSave: () => unknown = () => framework.renderClassic(true),
): Promise<void> {
  // Taken before the first wait, so that the check after loading can tell whether this opening is
  // still the latest.
  const isCurrent = noteOpening();
  // The last entry's result is not used: it has to finish because the form script supplies the
  // global read below. Without the right to variants, an empty list takes their place.
  const [rows, items, options, categories, variants] = await Promise.all([
    promotionRows(),
    services.resource('items'),
    services.resource('options'),
    services.resource('categories'),
    can('variants') ? services.resource('variants') : [],
    framework.loadResourceEditorModule({
      name: 'NalvoPromotionReference',
      file: 'promotion-reference.js',
      methods: ['form', 'mount'],
    }),
  ]);
  if (!isCurrent()) return;
  const isNew = id === null;
  // The id may arrive as text, so it is made a number before the strict comparison.
  const row = isNew ? { ...NEW_PROMOTION, store_id: state.storeId } : rows.find(row => row.id === Number(id));
  if (!row) return toast(tr('Promotion not found.'), 'error');
  const edited = editedPromotion(row, isNew, items);
  const plans = plansFor(edited);
  const company = currentStore()?.company_id;

  const reference = globalThis.NalvoPromotionReference!;
  const body = reference.fields(row, {
    stores: (state.boot?.stores ?? []).filter(store => store.company_id === company),
    items,
    selectedGiftItems: edited.gifts,
    giftSelection: edited.giftSelection,
    initialPlan: edited.plan,
    initialLimit: edited.isLimited,
    date: framework.promotionDateInput,
    days: framework.promotionDayChoices,
    t: tr,
  });
  // The real function exists only after the form is mounted. The check reads this variable when it
  // runs, and so gets the one set in `bind`.
  let openGifts = () => {};
  formDialog(services, {
    id: 'promotion-form',
    title: tr(plans.find(([plan]) => plan === edited.plan)?.[1] ?? 'Promotion'),
    body,
    wide: true,
    drawer: true,
    submit: tr('Save'),
    busy: tr('Saving…'),
    // The plan picker is optional, but the form's own script must be there. `follow` also runs
    // once directly, since the events come only with later changes and the parts must fit the plan
    // from the start.
    bind(form) {
      globalThis.NalvoPromotionPlanPicker?.mount(form, { choices: plans, translate: tr });
      const library = { items, skuOptions: options, variants, categories, money: services.idr, t: tr };
      const { open } = reference.mount(form, library);
      openGifts = () => open(true);
      bindDays(form);
      const follow = () => showPlanParts(form, edited);
      for (const event of ['input', 'change']) form.addEventListener(event, follow);
      follow();
      showLivePoster(form, () => promotionPayload(form, edited));
    },
    check: form => complaintAboutPromotion(form, edited, openGifts),
    saver: form =>
      formSaver<Promotion, SentTo<'POST /api/promotions'>>(form, {
        stored: isNew ? undefined : (row as Promotion),
        known: rows,
        // Days are compared as running from midnight to midnight, here and in `wordsOf` alike. If
        // only one side were converted, an untouched day of a night offer would look changed.
        // `asStored` turns the result back for storage.
        read: form => withMidnights(promotionPayload(form, edited)),
        asStored: withEvenings,
        url: '/api/promotions',
        list: () => promotionRows(true),
        // Stored weekdays are text such as "1,2", while the payload has numbers; this gives [1,
        // 2], so equal days compare as equal.
        wordsOf: row => ({
          ...withMidnights(row),
          weekdays: String(row.weekdays ?? '')
            .split(',')
            .map(Number),
        }),
        together: TOGETHER,
        done: tr('Promotion saved.'),
      }),
    saved: () => void afterSave(),
  });
}

/** An older offer keeps its plan, which nobody can choose any more. */
function plansFor({ plan }: EditedPromotion): (readonly [string, string])[] {
  // Returns a new array, so the shared list of plans is never extended. An older plan such as
  // "order_fixed" is added at the end under its own label, and one without a label gets its code
  // in title case.
  if (PROMOTION_PLANS.some(([value]) => value === plan)) return [...PROMOTION_PLANS];
  return [...PROMOTION_PLANS, [plan, OLD_PLANS[plan] ?? titleCase(plan)]];
}

/**
 * Keeps the box for all days and the seven single ones in step. Setting `checked` by script fires
 * no change event, so the two can't set each other off. Clearing one day clears the common box.
 */
function bindDays(form: HTMLFormElement): void {
  const all = form.querySelector<HTMLInputElement>('[data-promotion-select-all-days]')!;
  const days = [...form.querySelectorAll<HTMLInputElement>('[data-promotion-day]')];
  form.addEventListener('change', ({ target }) => {
    if (target === all) for (const day of days) day.checked = all.checked;
    else all.checked = days.every(({ checked }) => checked);
  });
}

/** Deletes a promotion once that is agreed to. */
export async function deletePromotion(id: number): Promise<void> {
  if (!confirm(tr('Delete this promotion? Existing orders keep their promotion history.'))) return;
  const company = currentStore()?.company_id ?? '';
  try {
    // The list is redrawn only after a successful deletion. An error in either step ends up as a
    // toast.
    await save(`/api/promotions/${id}?company_id=${company}`, { method: 'DELETE', done: tr('Promotion deleted.') });
    await framework.renderClassic(true);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}
