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

test('a change of a bill is waited for by that bill alone, which stops when one of them fails', async () => {
  let fail!: (failure: Error) => void;
  const failure = new Promise<Order>((_, reject) => {
    fail = reject;
  });
  const address = changeBillHead(savedOrder(), () => failure);
  const persons = changeBillHead(savedOrder(), async bill => ({ ...bill, guest_count: 5 }));
  await billHeadSaved(102);
  const saved = billHeadSaved(101);
  fail(new Error('No answer.'));
  // Its guests aren't those whom the cashier serves by now.
  const told = { message: 'M-101: No answer.' };
  await Promise.all([assert.rejects(address, told), assert.rejects(saved, told)]);
  assert.equal((await persons)!.guest_count, 5);
  await billHeadSaved(101);
});
