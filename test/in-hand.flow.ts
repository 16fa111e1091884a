import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import { eventually, useProgram } from './program';
import { askService, openCatalogOf } from './register';

describe('what others change while somebody works on it', () => {
  const program = useProgram();
  let register: Page;

  before(async () => {
    register = await openCatalogOf(program, 'hendra');
    await register.waitForFunction(() => globalThis.NalvoOrderPushStatus?.status === 'live');
  });

  const guestOrders = async (...names: string[]): Promise<number[]> => {
    const ids = [];
    for (const guest_name of names) {
      const body = JSON.stringify({ table_name: 'A3', guest_name });
      const headers = { 'Content-Type': 'application/json' };
      const address = `${program.sandbox.browserUrl}/sandbox/guest-requests`;
      const reply = await fetch(address, { method: 'POST', headers, body });
      ids.push(((await reply.json()) as { data: { id: number } }).data.id);
    }
    return ids;
  };
  const goTo = (view: string) => register.evaluate(hash => void (location.hash = hash), `#pos/${view}`);

  test("a press that was meant for one guest's order never answers the next", async () => {
    await goTo('messages');
    const [first] = await guestOrders('Bagas', 'Intan');
    const rows = register.locator('.qr-request');
    await eventually(() => rows.count(), 2);
    await register.locator('[data-qr-filter="dine_in"]').click();
    await register.evaluate(() => {
      const list = document.querySelector('[data-qr-list]')!;
      const press = () => list.querySelector<HTMLElement>('[data-qr-review="rejected"]')?.click();
      new MutationObserver(press).observe(list, { childList: true });
    });
    await askService(program, 'PATCH', `/api/qr-approvals/${first}`, { status: 'approved' });
    await eventually(() => rows.count(), 1);
    await askService(program, 'POST', '/api/orders', {
      store_id: 1,
      channel: 'takeaway',
      sales_type_id: 1,
      lines: [{ item_id: 1, quantity: 1, variant_ids: [], toppings: [] }],
    });
    await register.waitForTimeout(1500);
    assert.match(await rows.innerText(), /Intan/);
    assert.equal(await register.locator('[data-qr-filter="dine_in"]').getAttribute('aria-pressed'), 'true');
    await rows.locator('[data-qr-review="rejected"]').click();
    await eventually(() => rows.count(), 0);
  });
});
