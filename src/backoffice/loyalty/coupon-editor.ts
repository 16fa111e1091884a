/*
 * Opens the drawer in which a coupon is made, copied or changed, and sends it. `openCouponEditor`
 * lays the chosen row over the defaults of `newCoupon` and passes the result to `showEditor`,
 * which draws the form and mounts it while the goods are still being read. On save, the fields go
 * through `withMidnights` to a sender that knows the stored rows, and `sendCoupon` keeps the
 * dialog locked meanwhile. The coupon module has to be loaded before the drawer is drawn, because
 * the later steps take it from `globalThis`.
 */
import { html, raw } from '../../shared/page/html';
import type { Coupon } from '../../shared/records';
import { tellUnsaved, unsavedMark } from '../../shared/screen/form-dialog';
import { lockControls } from '../../shared/screen/layer';
import { withEvenings, withMidnights } from '../../shared/time/daily-hours';
import { currentStore } from '../../shell/current-outlet';
import { closeModal, modal, noteOpening } from '../../shell/dialogs/dialogs';
import { toast, withBackofficeLoading } from '../../shell/dialogs/notices';
import { can } from '../../shell/permissions';
import { resource } from '../../shell/request/request-cache';
import { lookAgainAfter, toldSender } from '../../shell/request/save';
import { state } from '../../shell/state';
import { language, tr } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
import { epochFromStoreDateTime, storeDateTimeInput } from '../../shell/texts/store-time';
import { couponModule, readCoupons } from './coupon-rows';
import type { WorkingCoupon } from './coupons/coupon-fields';
import type { CouponForm } from './coupons/coupon-form-mount';
import type { Goods } from './coupons/coupon-item-library';
import type { CouponPayload } from './coupons/coupon-payload';
import { deleteCoupon, showCouponsAgain } from './coupons-page';

/** What a coupon gives, and when. */
const TOGETHER = [
  ['consume_mode', 'discount_type', 'value', 'max_discount', 'minimum_spend'],
  ['validity_type', 'valid_from', 'valid_to', 'claim_valid_days'],
  ['start_time', 'end_time'],
];

type Scope = Coupon['scope'];

/** Opens a coupon, a copy of it, or a new one. */
export function openCouponEditor(id: number | null = null, scope: Scope = 'order', isCopy = false): Promise<void> {
  // Taken before the wait, so that rows arriving for an opening that no longer counts are dropped
  // without a message.
  const isStill = noteOpening();
  return withBackofficeLoading(async () => {
    // Only the rows are used here; the module is awaited because `showEditor` reads it from
    // `globalThis` without a check.
    const [rows] = await Promise.all([readCoupons(true), couponModule()]);
    if (!isStill()) return;
    const row = rows.find(row => row.id === id);
    if (id !== null && !row) {
      toast(tr('Coupon not found.'), 'error');
      return;
    }
    // Later spreads win: a field the row lacks keeps its default, one it has replaces it, even
    // with null. The row's own scope picks the defaults, so an item coupon opened with the scope
    // "order" still gets those of an item coupon. A copy comes without an id and is therefore
    // treated as new.
    const coupon = { ...newCoupon(row?.scope ?? scope), ...(row && isCopy ? copyOf(row) : row) };
    // In another mode, the form would hide the minimum and the next save drop it.
    if (coupon.scope === 'order' && Number(coupon.minimum_spend) > 0) coupon.consume_mode = 'minimum_order';
    showEditor(coupon, rows);
  });
}

/**
 * An item coupon starts as complimentary with the value 0. An order coupon starts as a percentage
 * with no value at all, which leaves that required field to be filled in.
 */
function newCoupon(scope: Scope): WorkingCoupon {
  const isItem = scope === 'item';
  return {
    scope,
    name: '',
    code: '',
    description: '',
    store_id: state.storeId,
    active: true,
    consume_mode: 'discount',
    discount_type: isItem ? 'complimentary' : 'percentage',
    ...(isItem && { value: 0 }),
    minimum_spend: 0,
    max_discount: null,
    item_ids: [],
    max_usage_per_order: 1,
    publish_limit: null,
    max_per_user: 1,
    online_enabled: true,
    validity_type: 'fixed',
    valid_from: null,
    valid_to: null,
    claim_valid_days: 1,
    weekdays: [0, 1, 2, 3, 4, 5, 6],
    start_time: '09:00',
    end_time: '22:00',
    applies_outlet: true,
    applies_delivery: true,
    cashier_only: false,
    discount_non_discounted: false,
    combine_coupons: false,
    combine_discounts: false,
    combine_promotions: isItem,
    combine_category_promotions: isItem,
  };
}

/** A copy keeps the rules, and begins anew in all else. */
function copyOf({ id: _other, ...coupon }: Coupon): WorkingCoupon {
  const counts = { taken_count: 0, claimed_count: 0, used_count: 0, cancelled_count: 0 };
  // Nobody has taken the copy yet, so all of its limit remains: a coupon limited to 50 with 20
  // taken gives a copy with 50 remaining. Without a limit this is null.
  const remaining_count = coupon.publish_limit ?? null;
  return { ...coupon, ...counts, remaining_count, name: '', code: '', issued_locked: false, active: true };
}

async function readGoods({ scope }: WorkingCoupon): Promise<Goods> {
  // An order coupon needs no goods, so nothing is requested. For an item coupon, a failure of the
  // items or the categories rejects the whole promise, while options and variants fall back to an
  // empty list; variants are not even asked for without the right to them.
  if (scope !== 'item') return { items: [], categories: [] };
  // Items can be chosen without what their sizes cost: that closes no form in which somebody types.
  const [items, categories, options, variants] = await Promise.all([
    resource('items', true),
    resource('categories'),
    resource('options').catch(() => []),
    can('variants') ? resource('variants').catch(() => []) : [],
  ]);
  return { items, categories, options, variants };
}

function showEditor(coupon: WorkingCoupon, rows: Coupon[]): void {
  const module = globalThis.NalvoCouponReference!;
  const w = module.copy(language());
  const isItem = coupon.scope === 'item';
  // A copy has no id either, so it needs the right to create, gets no delete button and is sent as
  // a new coupon.
  const isNew = coupon.id === undefined;
  const mayWrite = can('promotions', isNew ? 'create' : 'update');
  const company = currentStore()?.company_id;
  const stores = (state.boot?.stores ?? []).filter(({ company_id }) => company_id === company);
  // A date field takes only the day, so the time after the first ten characters is cut off.
  const date = (time: number | null | undefined) => storeDateTimeInput(time).slice(0, 10);

  // The switch and the submit button stand in the footer, outside the form element; the `form`
  // attribute is what ties them to it. For a new item coupon the switch is drawn hidden, yet its
  // state still belongs to the form.
  const active = html`<input type="checkbox" role="switch" name="active" form="coupon-form"${!!coupon.active && ' checked'}${!mayWrite && ' disabled'}>`;
  const remove = html`<button type="button" class="button danger" data-coupon-delete>${w('Delete')}</button>`;
  const submit = html`<button type="submit" form="coupon-form" class="button primary">${w(isItem ? 'Yes' : 'Save')}</button>`;
  modal({
    title: w(isItem ? 'Items Coupon' : 'Coupon'),
    drawer: true,
    trackChanges: false,
    body: module.form(coupon, { language: language(), stores, date }),
    footer: html`${raw(
      isNew && isItem
        ? html`<span hidden>${raw(active)}</span>`
        : html`<label class="coupon-active">${raw(active)}<span>${w('On')} / ${w('Off')}</span></label>`,
    )}
      ${raw(!isNew && can('promotions', 'delete') && remove)}
      ${raw(unsavedMark(tr))}${raw(mayWrite && submit)}`,
  });

  const form = document.getElementById('coupon-form') as CouponForm;
  const dialog = form.closest('.modal')!;
  // Filled by `onSave` just before sending. The sender gets it through a function, so it reads the
  // value of that moment and not this empty object.
  let first: CouponPayload = {};
  // For a new coupon or a copy, `stored` is undefined, as no row has an undefined id. Codes are
  // compared without regard to case: "Promo10" and "PROMO10" count as the same coupon.
  const send = toldSender<Coupon, CouponPayload>(
    {
      stored: rows.find(row => row.id === coupon.id),
      known: rows,
      url: '/api/coupons',
      list: () => readCoupons(true),
      // Each has a code of its own, however often it is sent.
      isSame: (row, sent) => row.code?.toLowerCase() === String(sent.code).toLowerCase(),
      wordsOf: withMidnights,
      asStored: withEvenings,
      together: TOGETHER,
      done: w('Coupon saved.'),
    },
    () => withMidnights(first),
  );
  const goods = readGoods(coupon);
  // The toast comes in any case, but the dialog is closed only while this form is still in the
  // page; otherwise `closeModal` could hit a dialog opened since.
  goods.catch((failure: Error) => {
    toast(tr(failure.message), 'error');
    if (form.isConnected) closeModal();
  });
  module.mount(form, {
    coupon,
    goods,
    money: idr,
    epoch: epochFromStoreDateTime,
    onError: message => toast(message, 'error'),
    onSave(fields, untouched) {
      // Has to come before `send`, which reads `first` through the function given to `toldSender`.
      first = untouched;
      return sendCoupon(dialog, () => send(withMidnights(fields)));
    },
  });
  // The name of an order coupon is folded away.
  const begin = isItem ? 'name' : 'value';
  if (isNew) form.querySelector<HTMLInputElement>(`[name="${begin}"]`)?.focus({ preventScroll: true });
  // Whoever may not write can still read the coupon: the form is locked after mounting, and the
  // busy mark is taken off so that it does not count as still loading.
  if (!mayWrite) {
    lockControls(form);
    form.removeAttribute('aria-busy');
  }
  globalThis.NalvoModalExit?.watch(dialog.closest('.modal-backdrop')!);
  tellUnsaved(dialog);
  dialog.querySelector('[data-coupon-delete]')?.addEventListener('click', async () => {
    // `deleteCoupon` gives false when the question is declined or the request fails, and the
    // drawer then stays open. The id is there, since the button is drawn only for stored coupons.
    if ((await deleteCoupon(coupon.id!)) && form.isConnected) closeModal();
  });
}

/**
 * A failed send is told here and not thrown on, so the promise given to the form resolves in that
 * case too.
 */
async function sendCoupon(dialog: Element, send: () => Promise<unknown>): Promise<void> {
  const button = dialog.querySelector('[type="submit"]');
  // Without the right to write there is no submit button, and nothing is sent.
  if (!button) return;
  const w = globalThis.NalvoCouponReference!.copy(language());
  const label = button.textContent;
  // Locked until the reply, so that a second press cannot send the coupon twice.
  const unlock = lockControls(dialog);
  button.textContent = w('Saving…');
  try {
    await send();
  } catch (failure) {
    // The dialog stays open with what was typed, and gets its controls and its old label back for
    // another try.
    unlock();
    button.textContent = label;
    toast(tr((failure as Error).message), 'error');
    lookAgainAfter(failure);
    return;
  }
  // The dialog may have been closed during the wait. The list is read again all the same, because
  // the coupon has been saved.
  if (dialog.isConnected) closeModal();
  await showCouponsAgain();
}
