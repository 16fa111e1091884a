import { html, raw } from '../../shared/page/html';
import { PREVIEW_CLOSE } from '../../shared/printing/print-hand-off';
import { closeModal, modal } from '../../shell/dialogs/dialogs';
import { $ } from '../../shell/dom';
import { tr } from '../../shell/texts/language';

export interface PreviewOptions {
  previewTitle?: string | undefined;
  previewOrderNumber?: string | undefined;
  /** The order whose print menu leads to other copies. */
  backOrderId?: number | undefined;
}

/** Shows the receipt page in a dialog. It brings its own buttons to print. */
export function openNativeReceiptPreview(address: string, options: PreviewOptions = {}): void {
  const { previewTitle, previewOrderNumber, backOrderId } = options;
  const title = previewTitle || tr('Exact print preview');
  modal({
    title,
    subtitle: previewOrderNumber ?? '',
    wide: true,
    body: html`<iframe id="pos-receipt-preview" src="${address}&pos_preview=1" title="${title}"></iframe>`,
    footer: html`${raw(backOrderId !== undefined && html`<button type="button" class="button" data-print-order="${backOrderId}">Choose another copy</button>`)}
      <button type="button" class="button" id="close-receipt-preview">Close</button>`,
  });
  $('#close-receipt-preview')!.addEventListener('click', () => closeModal());
}

/** Closes the dialog when the receipt page in it asks for that. */
export function closeNativeReceiptPreview({ origin, source, data }: MessageEvent): void {
  const frame = $<HTMLIFrameElement>('#pos-receipt-preview');
  if (!frame || origin !== location.origin || source !== frame.contentWindow) return;
  if (data?.type === PREVIEW_CLOSE) closeModal();
}
