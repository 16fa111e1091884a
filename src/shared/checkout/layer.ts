import { keepFocusInside } from '../focus';
import { draw, type Markup } from '../html';

/** A dialog of the checkout's own, above the page's one dialog. */
export interface Layer {
  readonly root: HTMLElement;
  /** False while it is locked. */
  close(): boolean;
  /** Takes all controls out of use, and refuses to close, until the returned function is called. */
  lock(): () => void;
  isLocked(): boolean;
}

interface LayerOptions {
  /** The page's dialog root: a new dialog of the page takes the layers away with the old one. */
  host: Element;
  className: string;
  content: Markup;
  /** What gets the focus. */
  focus: string;
  onClose?: () => void;
}

export function openLayer({ host, className, content, focus, onClose }: LayerOptions): Layer {
  const opener = document.activeElement as HTMLElement | null;
  const root = document.createElement('div');
  root.className = `modal-backdrop pos-dialog-frame pos-visible-viewport checkout-layer ${className}`;
  draw(root, content);

  let open = true;
  let locks = 0;
  const close = () => {
    // A new dialog of the page has taken it away, and the focus with it.
    const isGone = !root.isConnected;
    if (locks && !isGone) return false;
    if (!open) return true;
    open = false;
    removeEventListener('keydown', onKey, true);
    root.remove();
    if (!isGone && opener?.isConnected) opener.focus({ preventScroll: true });
    onClose?.();
    return true;
  };
  const onKey = (event: KeyboardEvent) => {
    if (!root.isConnected) {
      close();
    } else if (event.key === 'Escape') {
      // The dialog below would close as well.
      event.preventDefault();
      event.stopImmediatePropagation();
      close();
    } else if (event.key === 'Tab') {
      keepFocusInside(root, event);
    }
  };
  const lock = () => {
    const unlock = lockControls(root);
    locks += 1;
    return () => {
      locks -= 1;
      unlock();
    };
  };

  host.append(root);
  addEventListener('keydown', onKey, true);
  root.querySelector<HTMLElement>(focus)?.focus({ preventScroll: true });
  return { root, close, lock, isLocked: () => locks > 0 };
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

/** All get back the state that they had, and the focus its place. */
function lockControls(root: Element): () => void {
  const focused = document.activeElement as HTMLElement | null;
  const controls = [...root.querySelectorAll<HTMLButtonElement>('button, input, select, textarea')];
  const usable = controls.filter(control => !control.disabled);
  for (const control of usable) control.disabled = true;
  root.setAttribute('aria-busy', 'true');
  return () => {
    for (const control of usable) control.disabled = false;
    root.removeAttribute('aria-busy');
    if (focused && root.contains(focused)) focused.focus({ preventScroll: true });
  };
}
