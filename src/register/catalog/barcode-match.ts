import { toast } from '../../shell/dialogs/notices';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { addItem } from './add-item';
import { addCombo } from './combo-editor/combo-editor';

/** What a barcode stands for. */
export type BarcodeMatch =
  | { itemId: number; optionId: number | null; variantId: number | null; source: 'shared' | 'option' | 'variant' }
  | { comboId: number; source: 'combo' };

/** All products and choices with this barcode, whether they are on sale or not. */
export function posBarcodeMatches(code: unknown): BarcodeMatch[] {
  const wanted = cleanCode(code);
  const hasLetters = /\D/.test(wanted);
  const data = state.posData;
  if (!wanted || !data) return [];
  // Of ten thousand codes nearly all are as long as this one: then no blanks have to go before they are compared.
  const isWanted = ({ barcode }: { barcode?: string | null }) =>
    barcode?.length === wanted.length
      ? barcode === wanted || (hasLetters && barcode.toLowerCase() === wanted)
      : cleanCode(barcode) === wanted;

  const matches = new Map<string, BarcodeMatch>();
  const add = (
    itemId: number,
    optionId: number | null,
    variantId: number | null,
    source: 'shared' | 'option' | 'variant',
  ) => matches.set([itemId, optionId, variantId].join(':'), { itemId, optionId, variantId, source });
  for (const { id } of data.items.filter(isWanted)) add(Number(id), null, null, 'shared');
  for (const { item_id, option_id } of (data.itemBarcodes ?? []).filter(isWanted))
    add(Number(item_id), Number(option_id) || null, null, option_id ? 'option' : 'shared');
  for (const { id, item_id } of data.variants.filter(isWanted)) add(Number(item_id), null, Number(id), 'variant');
  for (const combo of data.combos)
    if (isWanted(combo) || combo.barcodes?.some(isWanted))
      matches.set(`combo:${combo.id}`, { comboId: Number(combo.id), source: 'combo' });
  return [...matches.values()];
}

function cleanCode(code: unknown): string {
  return String(code ?? '')
    .trim()
    .toLowerCase();
}

/** Sells what was scanned; true when the barcode stands for one product. */
export function scanPosBarcode(code: unknown): boolean {
  const [match, second] = posBarcodeMatches(code);
  if (!match || second) {
    const refusal = match
      ? 'This barcode is assigned to more than one item. Change the duplicate barcode before scanning it.'
      : 'No item matches this barcode.';
    toast(tr(refusal), 'error');
    return false;
  }
  if (match.source === 'combo') void addCombo(match.comboId);
  else void addItem(match.itemId, { optionId: match.optionId, variantId: match.variantId, scanned: true });
  return true;
}
