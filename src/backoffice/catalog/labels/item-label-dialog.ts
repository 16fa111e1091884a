/*
 * Opens the dialog in which an outlet makes a label of its own, and hands the finished label to
 * the caller. `openLabelDialog` builds the layer and connects two flows: `followPicture` checks
 * and previews the chosen file, and a submit with a name leads to `save`, which sends name and
 * picture and then calls `added`. The layer is locked while a request runs. The words are taken
 * once at opening, so an open dialog keeps its language.
 */
import { html, raw } from '../../../shared/page/html';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { fieldIn, showFieldError, textField } from '../../../shared/screen/fields';
import { showFailure } from '../../../shared/screen/form-dialog';
import { type Layer, openDialogLayer } from '../../../shared/screen/layer';
import { dialogRoot } from '../../../shared/screen/leaving';
import { recordSender } from '../../../shared/screen/record-saver';
import type { Services } from '../../../shared/screen/services';
import type { ItemLabel } from '../catalog-records';
import { type LabelWords, labelWords } from './item-label-texts';

/**
 * Used twice: as the filter of the file picker and in the check after choosing, because a picker's
 * filter can be switched off.
 */
const TYPES = ['image/png', 'image/jpeg', 'image/webp'];
/**
 * 3 × 1024 × 1024 = 3,145,728 bytes. A file of exactly this size is accepted, one byte more is
 * refused.
 */
const MOST_BYTES = 3 * 1024 * 1024;

interface LabelDialog {
  storeId: number;
  /** The outlet's labels so far. */
  known: readonly ItemLabel[];
  api: Services['api'];
  /**
   * Called only after the service has returned the saved label, not when the dialog is cancelled.
   */
  added: (label: ItemLabel) => void;
  onClose: () => void;
}

/** Makes a label of the outlet's own, with a picture if it is to have one. */
export function openLabelDialog({ storeId, known, api, added, onClose }: LabelDialog): Layer {
  const words = labelWords();
  // Does nothing until the form exists. `onClose` needs the name now, but the real function can be
  // made only from the finished layer.
  let hidePicture = () => {};
  const layer = openDialogLayer({
    host: dialogRoot(),
    // Whatever text the layer asks for, it gets the label of the close button.
    tr: () => words.close,
    title: words.custom,
    subtitle: words.reusable,
    focus: '[name="name"]',
    body: html`<form class="form" id="item-label-form" novalidate>
      <div class="labelled-field"><span>${words.picture}</span>
        <label class="picture-choice">
          <span class="thumb"><span aria-hidden="true">🏷️</span><img alt="" hidden></span>
          <span class="quiet" data-picture-names>${words.imageHelp}</span>
          <span class="button">${words.choose}</span>
          <input type="file" name="image" accept="${TYPES.join()}" aria-label="${words.picture}">
        </label>
      </div>
      ${raw(textField({ name: 'name', label: words.name, required: true, isName: true, more: html`maxlength="80"` }))}
    </form>`,
    footer: html`<button type="button" class="button" data-layer-close>${words.cancel}</button>
      <button type="submit" form="item-label-form" class="button primary">${words.save}</button>`,
    onClose: () => {
      hidePicture();
      onClose();
    },
  });
  // The page's translator would go over words that are in the right language already.
  layer.root.dataset['noTranslate'] = '';
  const form = layer.root.querySelector('form')!;
  hidePicture = followPicture(layer.root, form, words);

  form.addEventListener('submit', event => {
    // The page must not be left: the form is sent by `save`. The form has `novalidate`, so the
    // empty name is caught here, and a name of spaces counts as empty.
    event.preventDefault();
    const name = fieldIn(form, 'name');
    // A second press while the first is being saved ends here and makes no second label.
    if (layer.isLocked()) return;
    if (!name.value.trim()) showFieldError(name, words.required);
    else void save();
  });

  const address = `/api/item-labels?store_id=${encodeURIComponent(storeId)}`;
  // What is called "id" there is a title.
  const rowOf = (label: ItemLabel) => ({ id: label.key, name: label.name, label });
  // Labels known at opening, listed later or just made all pass through `rowOf`, so the sender
  // meets one shape. The whole label travels along, and `save` takes it out again.
  const send = recordSender<ReturnType<typeof rowOf>, SentTo<'POST /api/item-labels'>>({
    known: known.map(rowOf),
    url: address,
    // There is no way to change one: another name makes another label.
    async send(_url, _method, { name, image }) {
      const body = new FormData();
      body.append('name', name);
      // Without this check, a missing picture would be sent as the text "undefined".
      if (image) body.append('image', image);
      return rowOf((await api<ReplyTo<'POST /api/item-labels'>>(address, { method: 'POST', body })).data);
    },
    list: async () => (await api<ReplyTo<'GET /api/item-labels'>>(address)).data.map(rowOf),
  });

  async function save(): Promise<void> {
    const sending = send({ name: fieldIn(form, 'name').value.trim(), image: fieldIn(form, 'image').files?.[0] });
    // Called without a message, it clears the failure of the attempt before.
    showFailure(layer.root);
    const unlock = layer.lock();
    const button = layer.root.querySelector('[type="submit"]')!;
    button.textContent = words.saving;
    try {
      const { label } = await sending;
      unlock();
      layer.close();
      // Comes after the closing, so a caller that moves the focus does so once the dialog has been
      // told to go.
      added(label);
    } catch (failure) {
      unlock();
      button.textContent = words.save;
      // The name and picture are left as they are for another try. An error with an empty message
      // shows the general text.
      showFailure(layer.root, (failure as Error).message || words.error);
    }
  }

  return layer;
}

/** Shows the chosen picture; one that can't be used is refused. The returned function lets go of it. */
function followPicture(dialog: HTMLElement, form: HTMLFormElement, words: LabelWords): () => void {
  const input = fieldIn(form, 'image');
  const image = form.querySelector('img')!;
  const name = form.querySelector('[data-picture-names]')!;
  // The object URL of the picture on show, or empty. There is one at most, since a URL keeps its
  // file in memory until it is revoked.
  let address = '';
  // Without a picture it revokes the URL and brings back the icon and the help text, which is why
  // it also serves as the clean-up function.
  const show = (picture?: File) => {
    if (address) URL.revokeObjectURL(address);
    address = picture ? URL.createObjectURL(picture) : '';
    image.src = address;
    image.hidden = !picture;
    (image.previousElementSibling as HTMLElement).hidden = !!picture;
    name.textContent = picture?.name ?? words.imageHelp;
  };
  input.addEventListener('change', () => {
    showFailure(dialog);
    const picture = input.files?.[0];
    // Choosing no file at all is fine and just clears the preview.
    const isUsable = !picture || (TYPES.includes(picture.type) && picture.size <= MOST_BYTES);
    show(isUsable ? picture : undefined);
    if (isUsable) return;
    // Takes the refused file out of the field, so that `save` can't send it and choosing the same
    // file again fires a change.
    input.value = '';
    showFailure(dialog, words.invalid);
  });
  return show;
}
