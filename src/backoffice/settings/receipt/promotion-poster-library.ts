/*
 * Lists the promotions whose posters suit the selected outlet and opens a poster at a click.
 * Drawing and binding are two steps: the markup carries the promotion's id in a data attribute,
 * and the binding looks for that attribute once the markup is in the page. The poster itself is
 * requested at the click, not with the list.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Promotion } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { withButtonOff } from '../../../shell/dialogs/busy-button';
import { toast } from '../../../shell/dialogs/notices';
import { $$ } from '../../../shell/dom';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { framework, loyalty } from '../../../subsystems';

/** The offers that guests of this outlet may know of, each with its poster. */
export function promotionPosterLibrary(rows: readonly Promotion[] = [], place = 'online store'): Markup {
  // A promotion without an outlet holds for all of them. With outlet 7 selected, one for outlet 7
  // or for none can pass and one for outlet 8 cannot; it must also be enabled, open to more than
  // cashiers, and apply to the outlet or to delivery.
  const offers = rows.filter(
    ({ enabled, cashier_only, applies_outlet, applies_delivery, store_id }) =>
      enabled &&
      !cashier_only &&
      (applies_outlet || applies_delivery) &&
      (!store_id || sameId(store_id, state.storeId)),
  );
  const posters = offers.map(
    promotion => html`<button type="button" class="poster-row" data-view-promotion-poster="${promotion.id}">
      <span aria-hidden="true">▦</span>
      <span><strong data-no-translate>${promotion.name}</strong><small>${loyalty.promotionDiscount(promotion)} · ${loyalty.promotionSchedule(promotion)}</small></span>
      <span>${tr('Preview poster →')}</span></button>`,
  );
  const none = framework.empty(
    tr('No enabled promotion posters'),
    tr('Create or enable a promotion to make its QR poster available here.'),
  );
  return html`<section class="card poster-library">
    <header class="part-head"><div><h2>${tr(`Posters for this ${place}`)}</h2><p class="quiet">${tr('Preview, print, or download the same live-menu QR poster created from each enabled promotion.')}</p></div>
      <a class="button" href="#classic/promotions">${tr('Manage promotions')}</a></header>
    ${raw(posters.length ? posters : none)}
  </section>`;
}

/**
 * Finds the buttons that exist at the time of the call, so it has to run after each drawing, and
 * once per drawing: a second call on the same buttons would open the poster twice.
 */
export function bindPromotionPosterLibrary(root: ParentNode = document): void {
  for (const button of $$<HTMLButtonElement>('[data-view-promotion-poster]', root))
    button.addEventListener('click', () => {
      const id = button.dataset['viewPromotionPoster'];
      // The catch stands behind the whole chain, so a failed request and a poster that fails to
      // open both end as a notice.
      void withButtonOff(button, async () => {
        const address = `/api/promotions/${id}/poster?store_id=${state.storeId}`;
        loyalty.openPromotionPoster((await api<ReplyTo<'GET /api/promotions/{id}/poster'>>(address)).data);
      }).catch((failure: Error) => toast(failure.message, 'error'));
    });
}
