/*
 * Shows the selected outlet's QR code with its link, a download and, for those who may see
 * promotions, the posters. The code and the promotions are fetched together, the page is drawn in
 * one go, and the buttons are bound afterwards, as they do not exist before that.
 */
import { draw, html, raw } from '../../../shared/page/html';
import type { ReplyTo } from '../../../shared/requests/service';
import { currentStore } from '../../../shell/current-outlet';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { notePage } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { tr, trAbout } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';
import { framework, loyalty } from '../../../subsystems';
import { copyStoreQrUrl } from '../copy-link';
import { qrCompatibilityPanel } from '../qr-readiness';
import { bindPromotionPosterLibrary, promotionPosterLibrary } from './promotion-poster-library';

/** The code that opens the outlet's menu on a guest's phone. */
export async function renderStoreQrCode(force = false): Promise<void> {
  // Taken before the first wait, to tell afterwards whether the user has moved on. A late reply
  // then does not draw over another page.
  const isHere = notePage();
  // With force the time makes the address a new one, so that no cached reply can answer it.
  // Otherwise the address stays the same for the outlet.
  const query = new URLSearchParams({ store_id: String(state.storeId), _: force ? String(Date.now()) : '' });
  const [{ data }, promotions] = await Promise.all([
    api<ReplyTo<'GET /api/store-qr'>>(`/api/store-qr?${query}`),
    can('promotions') ? loyalty.promotionRows(force) : [],
  ]);
  if (!isHere()) return;
  const { url, data_url, filename, qr_spec } = data;
  const name = data.store.name || currentStore()?.name || '';
  // The defaults fill in the caption when the reply does not state them. They have no influence on
  // the picture, which comes finished from the server.
  const { error_correction = 'H', quiet_zone_modules = 4 } = qr_spec ?? {};
  const download = `/api/store-qr/download?store_id=${encodeURIComponent(String(state.storeId))}`;
  const host = $('#main-content')!;
  draw(
    host,
    html`${raw(framework.classicHead('qr-code'))}
      <section class="card settings-sheet store-qr">
        <div class="part-head"><div><h2>QR-Code</h2><p class="quiet">${tr('Customers can scan this QR code with their camera, WeChat / Weixin, or another standards-compliant scanner to open the selected outlet.')}</p></div>
          <span class="role-tools"><button type="button" class="button" data-copy-link>${tr('Copy')}</button><a class="button primary" href="${download}" download="${filename}">${tr('Download')}</a></span></div>
        <figure><img src="${data_url}" alt="${trAbout(name, 'QR-Code for {x} customer ordering page')}" width="260" height="260">
          <figcaption><strong data-no-translate>${name}</strong><a href="${url}" target="_blank" rel="noopener" data-no-translate>${url} ↗</a>
            <small>${tr(`QR Model 2 · error correction ${error_correction} · ${number(quiet_zone_modules)}-module quiet zone`)}</small></figcaption></figure>
        ${raw(qrCompatibilityPanel(data.compatibility))}
      </section>
      ${raw(can('promotions') && promotionPosterLibrary(promotions, 'table / outlet QR page'))}`,
  );
  // Without permission for promotions there are no poster buttons, and this binds nothing.
  bindPromotionPosterLibrary(host);
  // The button is taken from the event while the handler runs, because the browser clears
  // currentTarget once the event has been dispatched.
  $('[data-copy-link]', host)!.addEventListener('click', ({ currentTarget }) => {
    copyStoreQrUrl(url, currentTarget as HTMLElement).then(
      () => toast(tr('Customer ordering link copied.')),
      (failure: Error) => toast(failure.message, 'error'),
    );
  });
}
