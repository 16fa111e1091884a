/*
 * Draws and runs the pictures of a form: saved ones, saved ones marked for deletion, and chosen
 * files that wait for an upload. `mount` needs the markup in place and keeps this state per form
 * in `galleries`; clicks and chosen files change it, and the cards are drawn anew from it. A save
 * reads `snapshot` and reports each success through `deleted` and `uploaded`. `cleanup` ends it
 * all and releases the URLs still held.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { type Layer, openLayer } from '../../../shared/screen/layer';
import { dialogRoot, whenGone } from '../../../shared/screen/leaving';
import type { ProductPicture } from '../catalog-records';
import { type PictureWords, pictureWords } from './item-media-texts';

/**
 * Used for `accept`, which only guides the file dialog, and again in `addFiles`, which checks what
 * was really chosen.
 */
const TYPES = ['image/png', 'image/jpeg', 'image/webp', 'image/gif'];
/**
 * The first size that is refused: a file of 8,388,608 bytes fails, one byte less passes.
 */
const TOO_LARGE = 8 * 1024 * 1024;

interface GalleryOptions {
  images?: readonly ProductPicture[];
  language?: string;
  /** What the pictures show, for those that say nothing themselves. */
  name?: string;
  maxImages?: number;
  onError?: (message: string) => void;
}

interface WaitingPicture {
  file: File;
  /** Shows the file until it is uploaded. */
  url: string;
}

interface Gallery extends Required<GalleryOptions> {
  host: HTMLElement;
  words: PictureWords;
  images: ProductPicture[];
  /**
   * Ids of marked pictures. These stay in `images` until the service has deleted them, so undo
   * only has to empty this set.
   */
  removed: Set<number>;
  /**
   * The gallery owns the URLs in here. Each has to be revoked when its picture leaves, by `forget`
   * or by `cleanup`, or the browser keeps the file in memory.
   */
  waiting: WaitingPicture[];
  viewer: Layer | null;
  stopWatching: () => void;
}

/** A picture as the gallery shows it. */
interface Card {
  /**
   * `saved:` with the id, or `new:` with the place in the waiting list. The latter shifts when an
   * earlier file leaves, so a key holds only until the next drawing.
   */
  key: string;
  url: string;
  about: string;
  remove: () => void;
}

/**
 * Weak, so that the map keeps no form alive. A form without an entry has no running gallery, and
 * the exported functions then do nothing or return empty lists.
 */
const galleries = new WeakMap<HTMLFormElement, Gallery>();

/**
 * Only the first 5 is replaced: with 9, "Up to 5 pictures" becomes "Up to 9 pictures".
 */
const limited = (text: string, maxImages: number) => text.replace('5', String(maxImages));

/** The pictures of an item or a combo. Nothing is sent before the form is saved. In a row, a small "+" adds them. */
export function markup(language: string, { maxImages = 5, inRow = false } = {}): Markup {
  const words = pictureWords(language);
  const undo = html`<button type="button" class="link-button" data-picture-undo hidden>${words.undo}</button>`;
  const gallery = html`<div class="gallery" data-item-picture-gallery></div>
    <p class="quiet picture-status" role="status"></p>`;
  const files = html`<input type="file" name="_image" accept="${TYPES.join()}" multiple aria-label="${words.upload}"${inRow && ' hidden'}>`;
  const limit = limited(words.limit, maxImages);
  if (inRow)
    return html`<section class="item-picture-editor">
    ${raw(gallery)}
    ${raw(files)}
    <button type="button" class="picture add-pictures" aria-label="${words.upload}">+</button>
    <p class="quiet picture-limit">${limit}</p>
    ${raw(undo)}
  </section>`;
  return html`<section class="item-picture-editor">
    <header><h3>${words.pictures}</h3>${raw(undo)}</header>
    <p class="quiet">${words.hint}</p>
    ${raw(gallery)}
    <label class="picture-upload">
      <span class="button">${words.upload}</span>
      ${raw(files)}
      <small class="quiet">${limit}</small>
    </label>
  </section>`;
}

export function mount(form: HTMLFormElement, options: GalleryOptions = {}): void {
  const host = form.querySelector<HTMLElement>('[data-item-picture-gallery]');
  if (!host) return;
  // Ends an earlier gallery of the same form, with its viewer and URLs, before the new state takes
  // its place.
  cleanup(form);
  const { language = 'en', name = '', maxImages = 5, onError = () => {} } = options;
  const gallery: Gallery = {
    host,
    language,
    name,
    maxImages,
    onError,
    words: pictureWords(language),
    viewer: null,
    images: [...(options.images ?? [])],
    removed: new Set(),
    waiting: [],
    stopWatching: whenGone(form, () => cleanup(form)),
  };
  galleries.set(form, gallery);

  const section = host.closest('.item-picture-editor') ?? form;
  const input = section.querySelector<HTMLInputElement>('[name="_image"]');
  input?.addEventListener('change', () => {
    const files = [...(input.files ?? [])];
    // The files are copied before this, because clearing the input empties its list too. Once it
    // is cleared, choosing the same file again still fires `change`.
    input.value = '';
    addFiles(gallery, files);
  });
  section.querySelector('.add-pictures')?.addEventListener('click', () => input?.click());
  host.addEventListener('click', event => press(form, gallery, event.target as Element));
  // A picture by its name alone: it can't be shown.
  host.addEventListener('error', ({ target }) => galleries.has(form) && refuse(gallery, target as Element), true);
  section.querySelector('[data-picture-undo]')?.addEventListener('click', () => {
    gallery.removed.clear();
    changed(form, gallery);
  });
  drawGallery(gallery);
}

/**
 * Takes the files all together or not at all. Marked pictures free their places at once: 3 saved,
 * 1 of them marked, and 1 waiting count as 3, so a maximum of 5 leaves room for 2.
 */
function addFiles(gallery: Gallery, files: File[]): void {
  const { words, images, removed, waiting, maxImages, onError } = gallery;
  if (files.some(({ type, size }) => !TYPES.includes(type) || size >= TOO_LARGE)) {
    onError(words.invalid);
  } else if (images.length - removed.size + waiting.length + files.length > maxImages) {
    onError(limited(words.maximum, maxImages));
  } else {
    waiting.push(...files.map(file => ({ file, url: URL.createObjectURL(file) })));
    drawGallery(gallery);
  }
}

/**
 * Looks among the waiting files only, so a saved picture that fails to load stays in the gallery.
 */
function refuse(gallery: Gallery, image: Element): void {
  const picture = gallery.waiting.find(({ url }) => url === image.getAttribute('src'));
  if (!picture) return;
  forget(gallery.waiting, picture);
  drawGallery(gallery);
  gallery.onError(gallery.words.invalid);
}

/**
 * Finds the clicked card by its key among cards built anew from the state. A click beside the
 * cards has no key, finds nothing and ends here.
 */
function press(form: HTMLFormElement, gallery: Gallery, target: Element): void {
  const key = target.closest<HTMLElement>('[data-picture]')?.dataset['picture'];
  const cards = cardsOf(gallery);
  const position = cards.findIndex(card => card.key === key);
  const card = cards[position];
  if (card && target.closest('[data-picture-open]')) view(form, gallery, card);
  if (!card || !target.closest('[data-picture-remove]')) return;
  card.remove();
  changed(form, gallery);
  // The button has gone, and the focus with it.
  const others = gallery.host.querySelectorAll<HTMLElement>('[data-picture-remove]');
  // The next card has moved into this position. After the last of three goes, position 2 becomes
  // 1; when none is left, nothing is focused.
  others[Math.min(position, others.length - 1)]?.focus({ preventScroll: true });
}

/** Those who watch the form for changes hear of this one too. */
function changed(form: HTMLFormElement, gallery: Gallery): void {
  drawGallery(gallery);
  form.dispatchEvent(new Event('input', { bubbles: true }));
}

/**
 * Saved pictures come first, then the waiting files, both in the order they were added.
 */
function cardsOf({ images, removed, waiting, name }: Gallery): Card[] {
  const saved = images
    .filter(({ id }) => !removed.has(id))
    .map(({ id, url, alt_text }) => ({
      key: `saved:${id}`,
      url,
      about: alt_text || name,
      remove: () => void removed.add(id),
    }));
  const chosen = waiting.map((picture, index) => ({
    key: `new:${index}`,
    url: picture.url,
    about: picture.file.name,
    remove: () => forget(waiting, picture),
  }));
  return [...saved, ...chosen];
}

/**
 * The picture must be in the list, since an index of -1 would make `splice` take the last one. The
 * list is changed in place because the gallery and its cards share it.
 */
function forget(waiting: WaitingPicture[], picture: WaitingPicture): void {
  waiting.splice(waiting.indexOf(picture), 1);
  URL.revokeObjectURL(picture.url);
}

function drawGallery(gallery: Gallery): void {
  const { host, words, removed } = gallery;
  const cards = cardsOf(gallery).map(
    ({ key, url, about }) => html`<figure class="picture" data-picture="${key}">
      <button type="button" data-picture-open aria-label="${words.view}" title="${words.view}"><img src="${url}" alt="${about}" data-no-translate></button>
      <button type="button" class="remove" data-picture-remove aria-label="${words.remove}" title="${words.remove}">×</button>
    </figure>`,
  );
  draw(host, cards.length ? html`${raw(cards)}` : html`<p class="quiet">${words.empty}</p>`);
  const section = host.closest('.item-picture-editor');
  const undo = section?.querySelector<HTMLElement>('[data-picture-undo]');
  // Undo and the status line depend on marked pictures alone; a waiting file that is removed can't
  // be brought back.
  if (undo) undo.hidden = !removed.size;
  const status = section?.querySelector('.picture-status');
  if (status) status.textContent = removed.size ? words.pending : '';
}

function view(form: HTMLFormElement, gallery: Gallery, { url, about }: Card): void {
  const { words, name } = gallery;
  // Closes the viewer before, so that one gallery has at most one open.
  gallery.viewer?.close();
  // The name as it stands in the form now, even unsaved, goes before the one given at the mount.
  const title = form.querySelector<HTMLInputElement>('[name="name"]')?.value || name || words.pictures;
  const viewer = openLayer({
    host: dialogRoot(),
    className: 'picture-viewer',
    focus: 'button',
    content: html`<section role="dialog" aria-modal="true" aria-label="${words.view}">
      <header><h2 data-no-translate>${title}</h2><button type="button" class="modal-close" aria-label="${words.close}">×</button></header>
      <img src="${url}" alt="${about}" data-no-translate>
    </section>`,
  });
  viewer.root.querySelector('button')?.addEventListener('click', () => viewer.close());
  gallery.viewer = viewer;
}

/** What a save has still to do. */
export function snapshot(form: HTMLFormElement): { files: File[]; removedIds: number[] } {
  const gallery = galleries.get(form);
  // Both lists are copies, so a save can walk through them while `uploaded` and `deleted` change
  // the state.
  return { files: gallery?.waiting.map(({ file }) => file) ?? [], removedIds: [...(gallery?.removed ?? [])] };
}

/** The service has the file now. */
export function uploaded(form: HTMLFormElement, file: File, image: ProductPicture): void {
  const gallery = galleries.get(form);
  if (!gallery) return;
  // Compared as the same object, not by name, so the caller must pass the very file it got from
  // `snapshot`.
  const picture = gallery.waiting.find(waiting => waiting.file === file);
  if (picture) forget(gallery.waiting, picture);
  // Added even if the file no longer waits, because the service has the picture by now.
  gallery.images.push(image);
  drawGallery(gallery);
}

/** The service has deleted what was marked. */
export function deleted(form: HTMLFormElement): void {
  const gallery = galleries.get(form);
  if (!gallery) return;
  // This has to come before the set is emptied, or no picture would be dropped.
  gallery.images = gallery.images.filter(({ id }) => !gallery.removed.has(id));
  gallery.removed.clear();
  drawGallery(gallery);
}

export function cleanup(form: HTMLFormElement): void {
  const gallery = galleries.get(form);
  if (!gallery) return;
  // Removed first, so a second call returns at the check above. The error listener also looks
  // here, and ignores images that fail from now on.
  galleries.delete(form);
  gallery.stopWatching();
  gallery.viewer?.close();
  for (const { url } of gallery.waiting) URL.revokeObjectURL(url);
}
