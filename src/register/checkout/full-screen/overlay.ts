import { type AdjustPanel, adjustPanel } from '../../../shared/checkout/adjust-panel';
import { finishLayer, type Layer, openLayer, showAlert } from '../../../shared/checkout/layer';
import type { CheckoutAdjustment } from '../../../shared/records';
import type { CheckoutReferenceContext } from './checkout-context';

export interface OverlayHandle extends Layer {
  readonly form: HTMLFormElement;
}

/** At most one overlay is open. */
let active: Layer | null = null;

/** Opens an overlay over the payment, in place of the one that is open. */
export function overlay({ tr }: Pick<CheckoutReferenceContext, 'tr'>, panel: AdjustPanel): OverlayHandle {
  active?.close();
  const layer = openLayer({
    host: document.getElementById('modal-root') ?? document.body,
    className: 'checkout-reference-backdrop',
    content: adjustPanel(panel, tr),
    focus: '[data-adjust-close]',
    onClose() {
      if (active === layer) active = null;
    },
  });
  active = layer;
  layer.root.querySelector('[data-adjust-close]')!.addEventListener('click', layer.close);
  return { ...layer, form: layer.root.querySelector('form')! };
}

/** Sends one change of the bill as it was when the overlay opened, and closes the overlay when it is made. */
export function save(
  { order, apply, tr }: CheckoutReferenceContext,
  handle: OverlayHandle,
  adjustment: CheckoutAdjustment,
): Promise<void> {
  return finishLayer(handle, () => apply({ ...adjustment, expected_update_time: order.update_time }), tr);
}

export function error(form: Element, message: string): void {
  showAlert(form, message);
}
