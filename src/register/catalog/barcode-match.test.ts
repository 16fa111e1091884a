/*
 * Checks the barcode lookup against a small made-up catalog: blanks and case are ignored, repeated
 * hits on one choice merge, and different choices with one code all come back.
 */
import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { PosData } from '../../shared/records';
import { state } from '../../shell/state';
import { posBarcodeMatches } from './barcode-match';

// The state is shared by the whole module, so the made-up data is taken out again.
after(() => Object.assign(state, { posData: null }));

test('a barcode finds its product, or all that share it', () => {
  state.posData = {
    items: [
      { id: 1, name: 'Beans', barcode: ' A1 ' },
      { id: 2, name: 'Mug', barcode: 'B2' },
    ],
    itemBarcodes: [
      { barcode: 'a1', item_id: 1, option_id: null },
      { barcode: 'b2', item_id: 2, option_id: 5 },
      { barcode: 'c3', item_id: 1, option_id: 6 },
    ],
    variants: [{ id: 7, item_id: 2, name: 'Red', barcode: 'D4' }],
    combos: [{ id: 9, name: 'Set', barcode: '', barcodes: [{ barcode: 'E5' }] }],
  } as unknown as PosData;
  const found = (code: unknown) =>
    posBarcodeMatches(code).map(match =>
      'comboId' in match ? match : [match.itemId, match.optionId, match.variantId, match.source],
    );
  // Item 1 matches by its own ' A1 ' and by the row 'a1'. Both give the key '1::', so one entry is
  // left.
  assert.deepEqual(found('A1 '), [[1, null, null, 'shared']], 'the same code twice for one item');
  assert.deepEqual(found('b2'), [
    [2, null, null, 'shared'],
    [2, 5, null, 'option'],
  ]);
  assert.deepEqual(found('C3'), [[1, 6, null, 'option']]);
  assert.deepEqual(found('d4'), [[2, null, 7, 'variant']]);
  assert.deepEqual(found('e5'), [{ comboId: 9, source: 'combo' }]);
  assert.deepEqual([found(' '), found(null), found('zz')], [[], [], []]);
});
