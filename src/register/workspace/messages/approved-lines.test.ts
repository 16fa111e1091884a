import assert from 'node:assert/strict';
import { afterEach, beforeEach, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { state } from '../../../shell/state';
import { forgetSent, unheardDeed } from '../../deeds/sent-deeds';
import { noteApproval } from './approved-lines';

usePage();

const { fetch } = globalThis;
let open: object[];
beforeEach(() => {
  connectAllBut({ offline: { localFirstEnabled: () => false, noteServedBills: () => undefined } });
  Object.assign(state, { boot: sessionOf(), storeId: 7 });
  globalThis.fetch = async () => Response.json({ data: open, meta: {} });
});
afterEach(() => {
  forgetSent({ kind: 'approval', id: 4 });
  Object.assign(state, { boot: null, storeId: null });
  globalThis.fetch = fetch;
});

const known = () => unheardDeed('approval', 4)?.known as { lines?: number[] } | undefined;

test('a press that was refused leaves the dishes of an earlier one, of which nobody has heard, to the kitchen', async () => {
  open = [{ id: 90, lines: [{ id: 1 }] }];
  (await noteApproval(4))(false);
  open = [{ id: 90, lines: [{ id: 1 }, { id: 2 }] }];
  (await noteApproval(4))(true);
  assert.deepEqual(known()?.lines, [1]);
});

test('bills in short form keep nobody from approving', async () => {
  open = [{ id: 90, status: 'open' }];
  const end = await noteApproval(4);
  assert.deepEqual([!!known(), known()?.lines], [true, undefined]);
  end(true);
  assert.equal(known(), undefined);
});
