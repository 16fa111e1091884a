/*
 * Runs the dialog in which a cashier sets or removes the tip of an unpaid bill. Opening first
 * tries whether the bill could be sent at all, then works on a copy of it together with a draft.
 * Presses replace the draft and refresh the field; submitting turns the latest draft into a
 * request and hands it to the context's `apply`. One module variable remembers the open layer, so
 * a second opening closes the first, or gets it back while it refuses to close.
 */
import { adjustPanel } from '../../../shared/checkout/adjust-panel';
import type { EntryPress } from '../../../shared/checkout/amount-entry';
import { amountField, followEntry, showEntry } from '../../../shared/checkout/amount-field';
import { finishLayer, type Layer, openLayer, showAlert } from '../../../shared/checkout/layer';
import { deepCopy } from '../../../shared/deep-copy';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { Order } from '../../../shared/records';
import type { CheckoutReferenceContext } from '../full-screen/checkout-context';
import { createDraft, type TipDraft, updateDraft } from './tip-draft';
import { canAdjust, cashChangeTip, editableTip, payload, TOO_LATE, tipBase } from './tip-rules';

export interface TipContext extends Pick<CheckoutReferenceContext, 'order' | 'apply'> {
  /** This person may change orders. */
  allowed?: boolean;
  tr?: CheckoutReferenceContext['tr'];
  idr?: CheckoutReferenceContext['idr'];
  toast?: CheckoutReferenceContext['toast'];
}

type Texts = Required<Pick<TipContext, 'tr' | 'idr'>>;

/** At most one editor is open. */
let current: Layer | null = null;

/** Opens the editor on the bill as it is now. Nothing when the cashier was told why not. */
export function open(context: TipContext): Layer | null {
  const { tr } = textsOf(context);
  // Refusals are told before anything is closed or drawn, so an editor that is already open stays
  // as it is.
  const refusal = refusalOf(context);
  if (refusal) {
    context.toast?.(tr(refusal), 'error');
    return null;
  }
  // `close` answers false while a tip is being sent. The running editor is then returned, and the
  // new context is ignored.
  if (current && !current.close()) return current;
  const host = document.getElementById('modal-root');
  if (!host) throw new Error('Checkout dialog container is unavailable.');

  // The copy keeps the bill as the cashier saw it. Its `update_time` goes along with the request,
  // so it must be the one from the moment of opening.
  const order = deepCopy(context.order);
  const draft = createDraft(order);
  const layer = openLayer({
    host,
    className: 'tip-layer',
    content: render(order, draft, context),
    focus: '[data-adjust-close]',
    onClose() {
      // By the time an old layer closes another may be current, and that one must not be
      // forgotten.
      if (current === layer) current = null;
    },
  });
  current = layer;
  listen(layer, { ...context, order }, draft);
  return layer;
}

export function close(): boolean {
  // True when nothing is open, so a caller can read false as "still busy".
  return current?.close() ?? true;
}

function refusalOf({ allowed, order }: TipContext): string | undefined {
  if (allowed === false || !canAdjust(order)) return TOO_LATE;
  try {
    // A trial run whose result is dropped. An untouched draft holds the present tip or '', which
    // counts as 0, so what throws here is the bill and not the entry.
    payload(order, createDraft(order));
  } catch (failure) {
    return (failure as Error).message;
  }
  return undefined;
}

/** Sends the tip. */
export async function apply({ allowed, order, apply }: TipContext, draft: TipDraft): Promise<unknown> {
  if (allowed === false) throw new Error('You do not have permission to adjust this bill.');
  return apply(payload(order, draft));
}

function textsOf({ tr = text => text, idr = amount => `Rp ${amount ?? 0}` }: Partial<TipContext>): Texts {
  return { tr, idr };
}

export function render(order: Order, draft: TipDraft, context: Partial<TipContext> = {}): Markup {
  const texts = textsOf(context);
  const { tr, idr } = texts;
  const panel = {
    title: 'Tip',
    kind: 'tip',
    formClass: 'checkout-tip-editor',
    left: html`<h3>${tr('Tip')}</h3><ul class="applied" data-tip-applied>${raw(appliedTips(order, draft, texts))}</ul>`,
    body: html`<p class="panel-total"><span>${tr('Total')}</span><strong>${idr(tipBase(order))}</strong></p>
      ${raw(amountField(tr, { ...draft, label: 'Tip', unitLabel: 'Tip type', percentHint: '0' }))}`,
  };
  return adjustPanel(panel, tr);
}

function appliedTips(order: Order, { removed }: TipDraft, { tr, idr }: Texts): Markup {
  // Once removed, the bill's own tip counts as 0, while change left by guests remains and is shown
  // without a button.
  const [tip, kept] = [removed ? 0 : editableTip(order), cashChangeTip(order)];
  if (!tip && !kept) return html`<li class="quiet">${tr('No tip has been added to the order.')}</li>`;
  const own = html`<li><span>${tr('Tip')}</span><strong>${idr(tip)}</strong>
    <button type="button" class="remove" data-tip-remove aria-label="${tr('Remove tip')}">×</button></li>`;
  const change = html`<li><span>${tr('Cash change tip')}</span><strong>${idr(kept)}</strong></li>`;
  return html`${raw([tip > 0 && own, kept > 0 && change])}`;
}

function listen(layer: Layer, context: TipContext, draft: TipDraft): void {
  const { root } = layer;
  const texts = textsOf(context);
  const change = (action: EntryPress | 'remove', value?: string) => {
    // The parameter itself is replaced, so the submit handler below sends the latest draft and not
    // the one it started with.
    draft = updateDraft(draft, action, value);
    showEntry(root, draft);
    showAlert(root);
  };
  followEntry(root, change);
  // Listening on the root keeps the remove button working, since the list around it is drawn anew.
  root.addEventListener('click', event => {
    const button = (event.target as Element).closest('button');
    if (button?.matches('[data-adjust-close]')) layer.close();
    if (!button?.matches('[data-tip-remove]')) return;
    // This must come before the list is drawn, which reads `removed` from the new draft.
    change('remove');
    draw(root.querySelector('[data-tip-applied]')!, appliedTips(context.order, draft, texts));
  });
  root.addEventListener('submit', event => {
    // Without this the browser would submit the form itself and leave the page.
    event.preventDefault();
    void finishLayer(layer, () => apply(context, draft), texts.tr);
  });
}
