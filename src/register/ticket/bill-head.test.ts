import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { drawMainPage, MAIN_PAGE } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { savedOrder } from '../../../tools/testing/register-data';
import { useRegisterService } from '../../../tools/testing/register-service';
import type { Order } from '../../shared/records';
import { state } from '../../shell/state';
import { billHeadSaved, changeBillHead } from './bill-head';

usePage(MAIN_PAGE);
useRegisterService();

beforeEach(() => {
  drawMainPage();
  connectAllBut({});
  state.order = null;
});

test('a change of a bill is waited for by that bill alone, which goes on without it where it is refused', async () => {
  let refuse!: (failure: Error) => void;
  const refusal = new Promise<Order>((_, fail) => {
    refuse = fail;
  });
  const changed = changeBillHead(savedOrder(), () => refusal);
  await billHeadSaved(102);
  let isOver = false;
  const saved = billHeadSaved(101).then(() => {
    isOver = true;
  });
  await new Promise(setImmediate);
  assert.equal(isOver, false);
  refuse(new Error('Too far.'));
  await saved;
  // Its guests aren't those whom the cashier serves by now.
  await assert.rejects(changed, { message: 'M-101: Too far.' });
});
