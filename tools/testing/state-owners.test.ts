/*
 * Feeds short pieces of source to writesToState and compares the fields it reports, in order and
 * with repeats. The cases pair the ways to write with reads that look much like them.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { it } from 'node:test';
import { writesToState } from './state-owners';

it('finds every way to write a field of the state, and no read', () => {
  // The key is the source and the value what must be found in it. Three writes to the bills give
  // three entries, and an empty list means that nothing counts as a write, such as a change to
  // `state.order!.status`, which lies deeper than the field.
  const cases: Record<string, string[]> = {
    'state.order = bill;': ['order'],
    'state.cartPreviewRequest += 1; state.helpTimer ??= timer; state.posPendingWrites--;': [
      'cartPreviewRequest',
      'helpTimer',
      'posPendingWrites',
    ],
    'Object.assign(state, { order, cache: {} } satisfies Partial<AppState>);': ['order', 'cache'],
    'Object.assign(state, wanted && { order: null });': ['order'],
    'Object.assign(state.offlineMode, { active: true });': ['offlineMode.active'],
    'const { offlineMode } = state; offlineMode.active = false;': ['offlineMode.active'],
    'delete state.offlineMode.refusal;': ['offlineMode.refusal'],
    'state.posData!.orders = []; posData.orders[2] = bill; data.orders.unshift(bill);': [
      'posData.orders',
      'posData.orders',
      'posData.orders',
    ],
    'const open = data.orders.filter(isOpenBill).sort(byTime); const [first] = [...data.orders].sort(byTime);': [],
    'state.order!.status = "paid"; const { order } = state; if (state.order === bill) order.id = 1;': [],
    'const order = state.order ?? bill; const isOpen = () => state.order !== null && state.storeId >= 1;': [],
  };
  const folder = mkdtempSync(join(tmpdir(), 'state-owners-'));
  try {
    const file = join(folder, 'case.ts');
    // One file is written over for each case; writesToState opens a compiler of its own per call,
    // so each text is parsed afresh.
    for (const [source, fields] of Object.entries(cases)) {
      writeFileSync(file, source);
      // The source is the message, so a failure shows which case it was.
      assert.deepEqual(
        writesToState([file]).map(({ field }) => field),
        fields,
        source,
      );
    }
  } finally {
    rmSync(folder, { recursive: true });
  }
});
