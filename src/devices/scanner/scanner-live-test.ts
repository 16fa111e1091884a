/*
 * Reports a trial scan in the scanner tab: its source, its length and what it matches. The catalog
 * finds the matches by code, and their names are then looked up by id in the loaded data. If the
 * result line isn't in the page, nothing happens.
 */
import type { BarcodeScan } from '../../bridge/bridge-records';
import { rowById } from '../../shared/row-by-id';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { registerCatalog } from '../../subsystems';

const SOURCES: Record<string, string> = { camera: 'Camera', lan: 'LAN scanner' };

/** Says in the settings what was scanned. Nothing is sold, and the code itself isn't shown. */
export function showBarcodeScannerTestResult({ value, source = '' }: BarcodeScan): void {
  const line = $('#scanner-result');
  if (!line) return;
  const code = String(value ?? '').trim();
  line.dataset['tone'] = code ? 'success' : 'error';
  const read = tr(`${SOURCES[source] ?? 'External scanner'} read ${code.length} characters.`);
  line.textContent = code ? `${read} ${barcodeScannerMatchSummary(code)}` : tr('No barcode was received.');
  line.scrollIntoView({ block: 'nearest' });
}

/** What the outlet sells under this barcode. */
function barcodeScannerMatchSummary(code: string): string {
  // A second match is enough to know that the code is ambiguous; further ones make no difference.
  const [match, second] = registerCatalog.posBarcodeMatches(code);
  const data = state.posData;
  if (!match || !data) return tr('Barcode read, but no active item in this outlet uses it.');
  if (second) return tr('Barcode read, but it is assigned more than once. Fix the duplicate in Backoffice.');
  // Combos and items come in the same list, and the presence of comboId tells them apart.
  if ('comboId' in match) {
    const combo = rowById(data.combos, match.comboId);
    return combo ? `${tr('Matched combo')} · ${combo.name}` : tr('Matched a combo that is no longer available.');
  }
  const item = rowById(data.items, match.itemId);
  if (!item) return tr('Matched an item that is no longer available.');
  const option = match.optionId ? rowById(data.options, match.optionId) : undefined;
  const variant = match.variantId ? rowById(data.variants, match.variantId) : undefined;
  // An option or variant that is absent or not found is left out, so the line may end with the
  // item's name.
  return [tr('Matched item'), item.name, option?.name, variant?.name].filter(Boolean).join(' · ');
}
