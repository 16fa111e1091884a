import type { CheckoutReferenceContext } from './reference/reference-context';
import type { TenderContext } from './tender/panel';
import type { TenderController } from './tender/tender-panel';

/**
 * Puts the panels on a payment form that is complete, with all of the dialog's own handlers bound.
 * The layout comes first: it moves the form's regions, and the tender panel then fills them where they stand.
 * Either may be missing; the dialog then does that part itself.
 */
export function attachCheckoutPanels(
  form: HTMLFormElement,
  reference: CheckoutReferenceContext,
  tender: TenderContext,
): TenderController | undefined {
  globalThis.NalvoCheckoutReference?.mount(form, reference);
  return globalThis.NalvoCheckoutTender?.mount(form, tender);
}
