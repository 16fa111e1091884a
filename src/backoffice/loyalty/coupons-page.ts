/*
 * Draws the list of order coupons or of item coupons and answers the presses in it.
 * `renderCoupons` reads the rows, keeps those of the wanted scope and lets the data attribute of a
 * pressed button decide between editing, copying, deleting and showing the link. After a deletion
 * here or a save in the editor, `showCouponsAgain` has the open view rendered anew instead of
 * changing the table in place. This module and the editor import each other, which works because
 * neither calls the other while loading.
 */
import { draw, html, raw } from '../../shared/page/html';
import type { Coupon } from '../../shared/records';
import { labelled } from '../../shared/screen/fields';
import { currentStore } from '../../shell/current-outlet';
import { closeModal, modal } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { notePage } from '../../shell/late-replies';
import { can } from '../../shell/permissions';
import { save } from '../../shell/request/save';
import { state } from '../../shell/state';
import { language, tr } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
import { dateTime } from '../../shell/texts/store-time';
import { framework } from '../../subsystems';
import { openCouponEditor } from './coupon-editor';
import { couponModule, readCoupons } from './coupon-rows';
import { bindOfferSearch, perform } from './offer-pages';

/** The coupons for whole orders, or those for chosen items. */
export async function renderCoupons(view = 'coupons', force = false): Promise<void> {
  // Noted before the wait: if another page has been opened by the time the replies come, they must
  // not be drawn over it.
  const isHere = notePage();
  const [module, all] = await Promise.all([couponModule(), readCoupons(force)]);
  if (!isHere()) return;
  const isItems = view === 'item-coupons';
  // Both sides are booleans, so the item view keeps the scope "item" and the other view keeps
  // whatever has a different scope.
  const coupons = all.filter(({ scope }) => (scope === 'item') === isItems);
  const w = module.copy(language());
  const add = html`<button type="button" class="button primary with-sign" data-add-coupon>${raw(framework.signed('＋', w(isItems ? 'Add' : 'Add coupon')))}</button>`;
  const mayCreate = can('promotions', 'create');
  const head = isItems
    ? html`<h1 class="unseen">${tr('Item coupons')}</h1><div class="offer-tools">${raw(mayCreate && add)}</div>`
    : framework.classicHead('coupons', mayCreate ? add : undefined);
  const table = module.table(coupons, {
    language: language(),
    money: idr,
    dateTime,
    isItems,
    mayCreate,
    mayEdit: can('promotions', 'update'),
    mayDelete: can('promotions', 'delete'),
  });
  // Has to come before the listeners below, which look up elements that this call puts into the
  // page.
  draw($('#main-content')!, html`${raw(head)}<section data-coupons>${raw(table)}</section>`);
  bindOfferSearch($('#main-content')!);

  const scope = isItems ? 'item' : 'order';
  // The button is missing without the right to create, hence the `?.`.
  $('[data-add-coupon]')?.addEventListener('click', () => perform(openCouponEditor(null, scope)));
  $('[data-coupons]')!.addEventListener('click', ({ target }) => {
    // One listener serves the whole table. A press on something inside a button still finds that
    // button; a press elsewhere leaves `dataset` undefined and ends on the next line.
    const { dataset } = (target as Element).closest('button') ?? {};
    if (!dataset) return;
    if (dataset['editCoupon']) perform(openCouponEditor(Number(dataset['editCoupon']), scope));
    if (dataset['copyCoupon']) perform(openCouponEditor(Number(dataset['copyCoupon']), scope, true));
    if (dataset['deleteCoupon']) perform(deleteCoupon(Number(dataset['deleteCoupon'])));
    // Data attributes are text, so the id is turned into text for the comparison, as the other
    // branches turn theirs into numbers.
    if (dataset['couponLink']) showLink(coupons.find(({ id }) => String(id) === dataset['couponLink'])!);
  });
}

/** After a change, the list that is open is read anew. */
export async function showCouponsAgain(): Promise<void> {
  // On another route or view nothing is read, since no list of coupons is open there.
  const { route, classicView } = state;
  if (route === 'classic' && (classicView === 'coupons' || classicView === 'item-coupons'))
    await framework.renderClassic(true);
}

/** Asks, and deletes a coupon; false when it is still there. */
export async function deleteCoupon(id: number): Promise<boolean> {
  if (!confirm(tr('Delete this coupon? Existing orders keep their coupon history.'))) return false;
  try {
    const company = currentStore()?.company_id ?? '';
    await save(`/api/coupons/${id}?company_id=${company}`, { method: 'DELETE', done: tr('Coupon deleted.') });
  } catch (failure) {
    toast(tr((failure as Error).message), 'error');
    // The editor closes its drawer only on true, so after a failure it stays open.
    return false;
  }
  // Not awaited: the caller learns at once that the coupon is gone and can close its drawer
  // without waiting for the list.
  perform(showCouponsAgain());
  return true;
}

/** Shows the address under which customers take a coupon. */
function showLink({ name, code, store_id, cashier_only, online_enabled }: Coupon): void {
  // The module is loaded by now, because the button that leads here stands in a table it has
  // drawn.
  const w = globalThis.NalvoCouponReference!.copy(language());
  // A coupon without an outlet of its own takes the current one. An outlet that is not found ends
  // in the same message as a cashier-only or offline coupon.
  const outlet = store_id === null ? currentStore() : state.boot?.stores.find(({ id }) => id === store_id);
  if (!outlet || cashier_only || !online_enabled) {
    toast(w('Link unavailable for cashier-only or offline coupons.'), 'error');
    return;
  }
  // The path starts with a slash and so counts from the root of the base address. An empty base
  // falls back to the origin of this page, because of the `||`.
  const address = new URL(
    `/menu/${encodeURIComponent(outlet.public_id)}`,
    state.boot?.public_base_url || location.origin,
  );
  // `searchParams` also encodes the code, so it needs no `encodeURIComponent` as the path does.
  address.searchParams.set('coupon', code);
  const field = html`<span class="field"><input readonly value="${address.href}" data-no-translate data-coupon-address></span>`;
  modal({
    title: w('Receiving Link'),
    body: html`<div data-no-translate>${raw(labelled(name, field))}</div>`,
    footer: html`<button type="button" class="button modal-cancel" data-link-cancel>${w('Cancel')}</button>
      <button type="button" class="button primary" data-link-copy>${w('Receiving Link')}</button>`,
  });
  $('[data-link-cancel]')!.addEventListener('click', () => closeModal());
  $('[data-link-copy]')!.addEventListener('click', () => {
    // When copying fails, the dialog is still open and its read-only field holds the address to
    // copy by hand.
    framework.copyValue(address.href).then(
      () => toast(w('Receiving link copied.')),
      () => toast(tr('Copy the link from the field.'), 'error'),
    );
  });
}
