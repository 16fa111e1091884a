/*
 * Draws the vouchers page from a made-up reply and checks when a row's menu closes. Events stand
 * in for a press as Safari handles it, where focus leaves the menu unless the page prevents it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { drawMainPage, MAIN_PAGE } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import type { Voucher } from '../../shared/records';
import { state } from '../../shell/state';
import './coupons/coupon-reference.script';
import { renderVouchers } from './vouchers-page';

usePage(MAIN_PAGE);

test("a voucher's menu stays for a press on its buttons, and goes when somebody turns to anything else", async t => {
  connectAllBut({ framework: { loadResourceEditorModule: async () => {}, signed: () => '' as never } });
  drawMainPage();
  // The empty cache makes the page fetch its vouchers, so the reply below is what gets drawn.
  Object.assign(state, { cache: {}, boot: { user: {}, stores: [], permissions: { vouchers: { delete: true } } } });
  t.mock.method(globalThis, 'fetch', async () =>
    Response.json({ data: [{ id: 3, name: 'Hadiah', value: 50_000 } as Voucher] }),
  );
  await renderVouchers();
  const menu = document.querySelector<HTMLDetailsElement>('.row-menu')!;
  menu.open = true;
  // Safari takes the focus away at a press on a button, unless the page keeps it.
  const press = (target: Element) => {
    // dispatchEvent returns false when a listener called preventDefault, which is how the page
    // holds on to the focus. Only an unprevented press goes on to the focusout.
    const isKept = !target.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
    if (!isKept) menu.querySelector('summary')!.dispatchEvent(new Event('focusout', { bubbles: true }));
  };
  press(menu.querySelector('button')!);
  assert.equal(menu.open, true);
  press(document.querySelector('[data-offer-search]')!);
  assert.equal(menu.open, false);
});
