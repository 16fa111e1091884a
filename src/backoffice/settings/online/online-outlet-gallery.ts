/*
 * Shows an outlet's pictures as a grid and uploads, previews or removes them. The grid is markup
 * built from a list of photos; bindGallery keeps its own copy of that list, changes it after the
 * server has answered and draws the grid again from it. Its two listeners sit on the host around
 * the grid, so they go on working after each redraw. Failures go to the fail function of the
 * caller.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { OutletPhoto } from '../../../shared/records';
import { isRefusal } from '../../../shared/requests/refusal';
import type { ReplyTo } from '../../../shared/requests/service';
import { ask, openLayer } from '../../../shared/screen/layer';
import type { Translate } from '../../../shared/screen/services';
import type { OnlineOutletPage } from './online-outlet';

/**
 * The refusal text in bindGallery names this number, so both change together.
 */
const MOST = 10;
/**
 * That is 5,242,880 bytes; a file of exactly this size still passes, as the test asks for more.
 */
const LARGEST = 5 * 1024 * 1024;
const TYPES = ['image/jpeg', 'image/png', 'image/webp'];

/**
 * The tile for adding is left out once the outlet has ten photos, and for those who may not edit.
 */
export function galleryMarkup(photos: readonly OutletPhoto[], editable: boolean, tr: Translate): Markup {
  const pictures = photos.map(({ id, url, alt_text }) => {
    const remove = html`<button type="button" class="button icon-only" data-remove-photo="${id}" aria-label="${tr('Remove outlet picture')}">×</button>`;
    return html`<li><button type="button" class="picture-button" data-show-photo="${id}" aria-label="${tr('Preview outlet picture')}"><img src="${url}" alt="${alt_text}" data-no-translate></button>${raw(editable && remove)}</li>`;
  });
  const add = html`<li><label class="add-picture"><input type="file" class="unseen" accept="${TYPES.join()}" data-add-photo><b aria-hidden="true">+</b><span>${tr('Add outlet picture')}</span></label></li>`;
  return html`<ul class="poster-grid">${raw(pictures)}${raw(editable && photos.length < MOST && add)}</ul>`;
}

/** Pictures are stored at once, whatever becomes of the rest of the form. */
export function bindGallery(
  host: HTMLElement,
  stored: readonly OutletPhoto[],
  page: OnlineOutletPage,
  tr: Translate,
  fail: (failure: Error) => void,
): void {
  const { api, storeId, editable, toast } = page;
  const address = `/api/online-outlets/${storeId}/photos`;
  let photos = [...stored];
  /** The reply got lost: what is there that wasn't is the new one. */
  const arrived = async (failure: unknown) => {
    const { data } = await api<ReplyTo<'GET /api/online-outlets/{id}'>>(`/api/online-outlets/${storeId}`);
    // A refusal means the server answered and took nothing. Otherwise an unknown id proves the
    // upload: with 4 and 7 known and 4, 7 and 9 in the reply, 9 is the new picture and the whole
    // reply becomes the list.
    const isNew = !isRefusal(failure) && data.photos.some(({ id }) => photos.every(photo => photo.id !== id));
    if (isNew) photos = [...data.photos];
    return isNew;
  };
  // Does nothing once the host has left the page, which can happen during an upload.
  const redraw = () => host.isConnected && draw(host, galleryMarkup(photos, editable, tr));

  host.addEventListener('change', async ({ target }) => {
    const chooser = target as HTMLInputElement;
    const file = chooser.matches('[data-add-photo]') && chooser.files?.[0];
    if (!file) return;
    const refused =
      (photos.length >= MOST && 'An outlet can have up to 10 photos.') ||
      ((file.size > LARGEST || !TYPES.includes(file.type)) && 'Choose a JPG, PNG or WebP photo under 5 MB.');
    if (refused) {
      // Emptied so that choosing the same file again fires a change event.
      chooser.value = '';
      fail(new Error(tr(refused)));
      return;
    }
    // Blocks a second upload from this tile while one is running. The redraw at the end brings a
    // fresh tile, after a failure too.
    chooser.disabled = true;
    chooser.nextElementSibling!.textContent = '…';
    const body = new FormData();
    body.set('image', file);
    try {
      photos = [
        ...photos,
        (await api<ReplyTo<'POST /api/online-outlets/{id}/photos'>>(address, { method: 'POST', body })).data,
      ];
      toast(tr('Outlet picture uploaded.'));
    } catch (failure) {
      // If asking for the photos fails as well, the upload counts as failed and the first failure
      // is the one reported.
      if (await arrived(failure).catch(() => false)) toast(tr('Outlet picture uploaded.'));
      else fail(failure as Error);
    }
    redraw();
  });
  host.addEventListener('click', async ({ target }) => {
    const button = (target as Element).closest<HTMLButtonElement>('button');
    const root = document.querySelector('#modal-root')!;
    const { showPhoto, removePhoto } = button?.dataset ?? {};
    // A click on another button has no showPhoto; Number then gives NaN, which equals no id, so
    // nothing opens.
    const shown = photos.find(({ id }) => id === Number(showPhoto));
    if (shown) preview(root, shown, tr);
    if (!removePhoto || !button) return;
    if (!(await ask({ host: root, tr, title: tr('Remove this outlet picture?'), yes: tr('Delete'), danger: true })))
      return;
    button.disabled = true;
    try {
      await api(`${address}/${removePhoto}`, { method: 'DELETE' });
      // The picture leaves the list after the server confirmed the removal.
      photos = photos.filter(({ id }) => id !== Number(removePhoto));
      toast(tr('Outlet picture removed.'));
      redraw();
    } catch (failure) {
      // No redraw follows a failure, so the same button has to become usable again.
      button.disabled = false;
      fail(failure as Error);
    }
  });
}

/**
 * Opens the picture in a layer of its own, which the button in its foot closes.
 */
function preview(host: Element, { url, alt_text }: OutletPhoto, tr: Translate): void {
  const layer = openLayer({
    host,
    content: html`<section class="modal picture-preview" role="dialog" aria-modal="true" tabindex="-1" aria-label="${tr('Outlet Picture')}"><img src="${url}" alt="${alt_text}" data-no-translate><footer class="modal-foot"><button type="button" class="button" autofocus data-close>${tr('Close preview')}</button></footer></section>`,
  });
  layer.root.querySelector('[data-close]')!.addEventListener('click', () => void layer.close());
}
