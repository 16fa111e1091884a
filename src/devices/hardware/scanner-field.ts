/*
 * Offers a field for trying out a scanner and reports the length and time of each scan. The markup
 * has to be in the page before the field is bound, because the binding looks its elements up by
 * id. Enter or Tab ends a scan; the result then goes to the line below the field and to the
 * hardware log.
 */
import { html, type Markup } from '../../shared/page/html';
import { $ } from '../../shell/dom';
import { tr } from '../../shell/texts/language';
import { addCashierHardwareLog, stopwatch } from './hardware-log';

/** A field for scanners that type like a keyboard. */
export function scannerTestPanel(): Markup {
  return html`<section>
    <h3>${tr('Barcode scanner')}</h3>
    <p class="quiet">${tr('Focus the field and scan a barcode. Keyboard-wedge scanners should submit Enter automatically.')}</p>
    <span class="field"><input id="scanner-field" type="text" autocomplete="off" spellcheck="false" aria-label="${tr('Barcode scanner test')}" placeholder="${tr('Click here, then scan')}"></span>
    <p class="test-result" id="scanner-field-result" role="status">${tr('Waiting for a scan.')}</p>
  </section>`;
}

/** Tells that something was scanned, and how fast; what it was is kept nowhere. */
export function bindScannerField(): void {
  const field = $<HTMLInputElement>('#scanner-field')!;
  // Replaced on focus and after each scan, so the time runs from the later of the two up to the
  // closing key and includes the wait before scanning.
  let took = stopwatch();
  field.addEventListener('focus', () => {
    took = stopwatch();
  });
  field.addEventListener('keydown', event => {
    if (event.key !== 'Enter' && event.key !== 'Tab') return;
    // The field waits for the next scan.
    event.preventDefault();
    const { length } = field.value.trim();
    // An empty field, or one with just spaces, changes neither the result line nor the clock.
    if (!length) return;
    const duration_ms = took();
    const line = $('#scanner-field-result')!;
    line.dataset['tone'] = 'success';
    line.textContent = tr(`Scan received · ${length} characters · ${Math.round(duration_ms)} ms`);
    const message = `Keyboard-wedge scan received (${length} characters). The barcode value was intentionally not logged.`;
    addCashierHardwareLog('success', 'Barcode scanner', message, {
      code: 'BARCODE_SCAN_RECEIVED',
      duration_ms,
      details: { character_count: length, terminator: event.key },
    });
    // Emptied so that the next scan isn't appended: two codes of 13 characters would otherwise be
    // reported as 13 and then 26.
    field.value = '';
    took = stopwatch();
  });
}
