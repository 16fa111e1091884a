import { html, type Markup } from '../../../shared/page/html';
import { pageText as tr } from '../../../shared/screen/company-request';
import { showFailure } from '../../../shared/screen/form-dialog';
import { type Layer, openDialogLayer } from '../../../shared/screen/layer';

interface Popup {
  title: string;
  body: Markup;
  /** What was typed in it is only thrown away after a question. */
  isForm?: boolean;
  /** A failure is told in the popup, which stays. */
  action: (root: HTMLElement) => Promise<unknown> | unknown;
}

/** A dialog above the page's one, which goes with it. */
export function openPopup({ title, body, isForm = false, action }: Popup): Layer {
  const layer = openDialogLayer({
    host: document.querySelector('#modal-root')!,
    tr,
    title: tr(title),
    wide: true,
    isForm,
    body,
    footer: html`<button type="button" class="button primary" data-popup-save>${tr('Save')}</button>`,
  });
  const { root } = layer;
  root.querySelector('[data-popup-save]')!.addEventListener('click', async () => {
    if (layer.isLocked()) return;
    showFailure(root);
    // What is typed is read before the fields are off.
    const work = (async () => action(root))();
    const unlock = layer.lock();
    try {
      await work;
      unlock();
      layer.close();
    } catch (failure) {
      unlock();
      showFailure(root, tr((failure as Error).message));
    }
  });
  return layer;
}
