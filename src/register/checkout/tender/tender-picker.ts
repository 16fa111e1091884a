import { type Layer, openLayer, showAlert } from '../../../shared/checkout/layer';
import { html, type Markup, raw } from '../../../shared/page/html';

export interface TenderPicker extends Layer {
  /** While it is busy nothing in it works, and it can't be closed. */
  setBusy(busy: boolean): void;
  error(message: string): void;
}

/** At most one picker is open. */
let current: Layer | null = null;

/** Opens a small dialog over the payment form, in place of the picker that is open. */
export function openPicker(title: string, body: Markup, tr: (text: string) => string, className = ''): TenderPicker {
  current?.close();
  const layer = openLayer({
    host: document.getElementById('modal-root') ?? document.body,
    className: 'tender-picker-layer',
    focus: '.modal-close',
    content: html`<section class="checkout-panel checkout-tender-picker ${className}" role="dialog" aria-modal="true" aria-label="${tr(title)}">
      <header><h2>${tr(title)}</h2><button type="button" class="modal-close" aria-label="${tr('Close')}">×</button></header>
      ${raw(body)}
    </section>`,
    onClose() {
      if (current === layer) current = null;
    },
  });
  current = layer;
  layer.root.querySelector('.modal-close')!.addEventListener('click', layer.close);

  let unlock: (() => void) | undefined;
  return {
    ...layer,
    setBusy(busy) {
      unlock?.();
      unlock = busy ? layer.lock() : undefined;
    },
    error: message => showAlert(layer.root, message),
  };
}
