import type { Markup } from '../page/html';
import { type Layer, openLayer as openScreenLayer } from '../screen/layer';

export type { Layer } from '../screen/layer';

interface LayerOptions {
  /** The page's dialog root: a new dialog of the page takes the layers away with the old one. */
  host: Element;
  className: string;
  content: Markup;
  /** What gets the focus. */
  focus: string;
  onClose?: () => void;
}

/** A dialog of the checkout's own, above the page's one dialog. */
export function openLayer({ className, ...rest }: LayerOptions): Layer {
  return openScreenLayer({ ...rest, className: `pos-dialog-frame pos-visible-viewport checkout-layer ${className}` });
}

/** Does what the layer was opened for, once, and closes it. A failure is told in the layer, which stays. */
export async function finishLayer(
  layer: Layer,
  work: () => Promise<unknown>,
  tr: (text: string) => string,
): Promise<void> {
  if (layer.isLocked()) return;
  const unlock = layer.lock();
  try {
    await work();
    unlock();
    layer.close();
  } catch (failure) {
    unlock();
    showAlert(layer.root, tr((failure as Error).message));
  }
}

/** Shows a message in the alert line; none hides it. */
export function showAlert(root: Element, message?: string): void {
  const line = root.querySelector<HTMLElement>('.checkout-alert')!;
  line.textContent = message ?? '';
  line.hidden = !message;
}
