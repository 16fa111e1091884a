/*
 * Draws the page on which an outlet's menu gets its look, and saves it. The profile, logos, QR
 * code and promotions are read together and drawn once; after that each section is bound on its
 * own, because the binders look for elements that the drawing has just made. Changes in the form
 * or the cover editor go straight to the preview, while a submit first lets the cover editor
 * finish and then writes the profile. The QR card and the logos redraw only themselves.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { Company, CustomerMenuProfile } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import type { StoreQr } from '../../../shared/requests/service/settings';
import { documentSaver } from '../../../shared/screen/document-saver';
import { bindFormSheet } from '../../../shared/screen/form-sheet';
import { ask } from '../../../shared/screen/layer';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { sendChange } from '../../../shell/request/send-change';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { tr, trAbout } from '../../../shell/texts/language';
import { loyalty } from '../../../subsystems';
import { copyStoreQrUrl } from '../copy-link';
import { qrCompatibilityPanel } from '../qr-readiness';
import {
  type Branding,
  type LogoScope,
  readBranding,
  receiptLogoCard,
  removeLogo,
  uploadLogo,
} from '../receipt/logo-library';
import { bindPromotionPosterLibrary, promotionPosterLibrary } from '../receipt/promotion-poster-library';
import type { CoverEditor } from './customer-cover-editor';
import { customerMenuForm, profileFromForm } from './customer-menu-form';
import {
  customerMenuPreview,
  forgetPreviewLanguage,
  onPreviewLoaded,
  updateCustomerMenuPreview,
} from './customer-menu-preview';

/** How an outlet presents itself to guests, with its menu beside the form as they will see it. */
export async function renderCustomerMenuSettings(_company?: Company): Promise<void> {
  const { storeId } = state;
  const host = $('#settings-panel')!;
  // The reads run side by side, and a rejection in one of them ends the render before anything is
  // drawn. A QR code that can't be read doesn't count as such, since readQr hands its error over
  // as a value.
  const [profile, branding, qr, promotions] = await Promise.all([
    readProfile(storeId),
    readBranding(),
    readQr(),
    can('promotions') ? loyalty.promotionRows() : [],
  ]);
  // The panel may have been replaced while the replies were on their way; nothing is drawn or
  // bound for a panel that has gone.
  if (!host.isConnected) return;
  draw(
    host,
    html`<div class="online-outlet-page">
        <section data-outlet></section>
        <section class="card store-code" data-store-qr>${raw(qrCard(qr))}</section>
      </div>
      <details class="menu-appearance"><summary>${tr('Customer menu appearance')}</summary>
        ${raw(can('promotions') && promotionPosterLibrary(promotions))}
        <div class="receipt-designer">
          ${raw(customerMenuForm(profile))}
          <aside class="menu-preview">
            <section class="card receipt-preview"><header><h2>${tr('Live customer preview')}</h2><p class="quiet">${tr('This is the same storefront your customers open. Changes below appear here before you save.')}</p></header>${raw(customerMenuPreview())}</section>
            <section class="card receipt-preview"><header><h2>${tr('Company & store logos')}</h2><p class="quiet">${tr('The same logo library can be used by customer menus and receipts.')}</p></header><div data-logos>${raw(logoCards(branding))}</div></section>
          </aside>
        </div>
      </details>`,
  );
  mountOutlet(host.querySelector<HTMLElement>('[data-outlet]')!);
  bindQr(host.querySelector<HTMLElement>('[data-store-qr]')!, qr);
  bindPromotionPosterLibrary(host);
  // The form comes before the logos, which need its refresh to bring the preview up to date after
  // a change.
  const refresh = bindForm(host, profile);
  bindLogos(host.querySelector<HTMLElement>('[data-logos]')!, refresh);
}

async function readProfile(storeId: typeof state.storeId): Promise<Partial<CustomerMenuProfile>> {
  // The saver uses this same reader to learn what is stored now, so a cached reply could pass off
  // an old profile as the current one.
  const address = `/api/customer-menu-profile?store_id=${storeId}`;
  const { data } = await api<Partial<ReplyTo<'GET /api/customer-menu-profile'>>>(address, {
    cache: 'no-store',
  });
  // An outlet without a profile gets an empty one, so the form and the saver needn't deal with
  // null.
  return data?.profile ?? {};
}

function mountOutlet(host: HTMLElement): void {
  const page = { host, storeId: Number(state.storeId), api, toast, editable: can('settings', 'update') };
  // Nobody waits for this, so the rest of the page is usable meanwhile. A failure is written into
  // the panel's own section, provided that section is still shown.
  globalThis.NalvoOnlineOutlet!.mount(page).catch((failure: Error) => {
    if (host.isConnected) draw(host, html`<p class="note warn" role="alert">${failure.message}</p>`);
  });
}

function readQr(): Promise<StoreQr | Error> {
  // Both outcomes resolve. That keeps a failed code from rejecting the whole page, and the retry
  // handler needs no catch of its own.
  return api<ReplyTo<'GET /api/store-qr'>>(`/api/store-qr?store_id=${state.storeId}`).then(
    reply => reply.data,
    (failure: Error) => failure,
  );
}

function qrCard(qr: StoreQr | Error): Markup {
  if (qr instanceof Error)
    return html`<p role="alert">${tr('QR code could not load:')} ${qr.message}</p><button type="button" class="button" data-retry-qr>${tr('Retry QR code')}</button>`;
  const download = `/api/store-qr/download?store_id=${encodeURIComponent(String(state.storeId))}`;
  return html`<div class="part-head"><h2>QR-Code</h2><span class="role-tools"><button type="button" class="button" data-copy-link>${tr('Copy')}</button><a class="button" href="${download}" download="${qr.filename}">${tr('Download')}</a></span></div>
    <p class="quiet">${tr('Customers can scan the QR code to open this store and start an order.')}</p>
    <img src="${qr.data_url}" alt="${trAbout(qr.store.name, 'QR code for {x}')}" width="280">
    <details><summary>${tr('QR link and readiness')}</summary><p><a href="${qr.url}" target="_blank" rel="noopener" data-no-translate>${qr.url}</a></p>${raw(qrCompatibilityPanel(qr.compatibility, true))}</details>`;
}

/** Only the card is drawn anew: twenty texts may have been typed beside it. */
function bindQr(card: HTMLElement, qr: StoreQr | Error): void {
  card.querySelector<HTMLButtonElement>('[data-retry-qr]')?.addEventListener('click', async ({ currentTarget }) => {
    // Held down while the request runs, so a second click can't start another one. It is never
    // enabled again, because the redrawn card brings a new button if it needs one.
    (currentTarget as HTMLButtonElement).disabled = true;
    const again = await readQr();
    draw(card, qrCard(again));
    // The listeners sat on the buttons that were just replaced, so the new ones are bound again,
    // with the new result.
    bindQr(card, again);
  });
  if (qr instanceof Error) return;
  card.querySelector<HTMLElement>('[data-copy-link]')!.addEventListener('click', ({ currentTarget }) => {
    copyStoreQrUrl(qr.url, currentTarget as HTMLElement).then(
      () => toast(tr('Customer ordering link copied.')),
      (failure: Error) => toast(failure.message, 'error'),
    );
  });
}

/** Answers how to show the form in the preview again. */
function bindForm(host: HTMLElement, profile: Partial<CustomerMenuProfile>): () => void {
  const form = host.querySelector<HTMLFormElement>('#customer-menu-form')!;
  const storeId = Number(state.storeId);
  const editable = can('settings', 'update');
  // Declared ahead of the mount, because refresh is passed to it and reads this variable. Until
  // the editor has been returned, the design consists of the form's fields alone.
  let cover: CoverEditor | undefined;
  // The cover's fields are spread last and win over form fields of the same name.
  const design = () => ({ ...profileFromForm(form), ...cover?.profile() });
  const refresh = () => updateCustomerMenuPreview(design());
  cover = globalThis.NalvoCustomerCover!.mount({
    host: form.querySelector<HTMLElement>('[data-cover]')!,
    storeId,
    profile,
    api,
    toast,
    editable,
    onChange: refresh,
    tr,
  });
  form.addEventListener('input', refresh);
  // A freshly loaded page has missed whatever was posted before. The language has to be forgotten
  // first: if refresh ran before that, the message would leave the language out as already told.
  onPreviewLoaded(() => {
    forgetPreviewLanguage();
    refresh();
  });
  if (!editable) {
    // Without the right to change settings a submit does nothing, not even the browser's own
    // navigation. The preview still follows the form.
    form.addEventListener('submit', event => event.preventDefault());
    return refresh;
  }
  // Stored is the profile the form was drawn from, and read gives the current design, cover
  // included. The picture's id and address are named together because they describe one picture
  // and mustn't be mixed from two states.
  const save = documentSaver(form, {
    stored: profile,
    read: design,
    readNow: () => readProfile(storeId),
    together: [['cover_photo_id', 'cover_image_url']],
    // This profile is the one the saver hands over; it hides the stored one of the function around
    // it.
    async write(profile) {
      const body = JSON.stringify({ store_id: storeId, profile } satisfies SentTo<'PUT /api/customer-menu-profile'>);
      await sendChange('/api/customer-menu-profile', { method: 'PUT', body });
      // Reached only once the PUT has succeeded. After a failure the cover editor isn't told that
      // its state was saved.
      cover.saved();
      toast(tr('Customer menu saved.'));
    },
    redraw: () => renderCustomerMenuSettings(),
  });
  bindFormSheet(services, form, true, async () => {
    // A newly chosen picture gets its id in here, and the design read by save must already contain
    // it. If this step fails, no profile is written.
    await cover.prepareSave();
    // An upload can take a while, and the form may have left the page by then.
    if (form.isConnected) await save();
  });
  return refresh;
}

function logoCards(branding: Branding): Markup {
  const cards = [
    receiptLogoCard('company', 'Company logo', branding?.company as never),
    receiptLogoCard('store', 'Store logo', branding?.store as never),
  ];
  return html`${raw(cards)}`;
}

/** Only the logos are drawn anew: twenty texts may have been typed beside them. */
function bindLogos(host: HTMLElement, refresh: () => void): void {
  // The upload or removal is already under way when it is passed in. Its failure, like one in
  // reading the logos again, ends as an error toast, so callers can drop the promise.
  const change = async (work: Promise<unknown>, done: string) => {
    try {
      await work;
      toast(tr(done));
      const branding = await readBranding();
      if (!host.isConnected) return;
      draw(host, logoCards(branding));
      refresh();
    } catch (failure) {
      toast((failure as Error).message, 'error');
    }
  };
  // Both listeners sit on the surrounding element, since the cards inside are replaced after each
  // change. The submitted card tells by its data attribute whether the logo is the company's or
  // the store's.
  host.addEventListener('submit', event => {
    event.preventDefault();
    const card = event.target as HTMLFormElement;
    const file = card.querySelector<HTMLInputElement>('[name="image"]')!.files?.[0];
    if (file) void change(uploadLogo(card.dataset['logoScope'] as LogoScope, file), 'Logo uploaded.');
    else toast(tr('Choose a logo image first.'), 'error');
  });
  host.addEventListener('click', async ({ target }) => {
    // The click may land on something inside the button, so the nearest marked element is searched
    // upwards. A button marked with 3 leads to the removal of logo 3; clicks elsewhere find no id
    // and are ignored.
    const id = (target as Element).closest<HTMLElement>('[data-remove-brand-logo]')?.dataset['removeBrandLogo'];
    if (!id) return;
    const title = tr('Remove this logo from customer menus and future receipts?');
    if (await ask({ host: $('#modal-root')!, tr, title, yes: tr('Remove'), danger: true }))
      void change(removeLogo(Number(id)), 'Logo removed.');
  });
}
