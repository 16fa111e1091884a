import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { Order } from '../src/shared/records';
import { useProgram } from './program';
import { openRegister, startTicket } from './register';

describe('placing the order', () => {
  const program = useProgram();
  const order = (register: Frame) => register.locator('#review-order');
  const notices = (register: Frame) => register.locator('#toast-stack');
  const online = (register: Frame) => register.locator('.rail-open');
  const noNetwork = (device: Page, off: boolean) => device.locator('#no-network').setChecked(off);

  /** As another register sees the outlet. */
  async function service<Data>(method: string, path: string, body?: object): Promise<Data> {
    const { browserUrl, accounts } = program.sandbox;
    const ask = (address: string, given: RequestInit) => fetch(`${browserUrl}${address}`, given);
    const json = { 'Content-Type': 'application/json' };
    const { email, password } = accounts[0]!;
    const login = await ask('/auth/login', {
      method: 'POST',
      headers: json,
      body: JSON.stringify({ email, password }),
    });
    const headers = { ...json, Cookie: login.headers.get('Set-Cookie')!.split(';')[0]! };
    const reply = await ask(path, { method, headers, ...(body && { body: JSON.stringify(body) }) });
    return ((await reply.json()) as { data: Data }).data;
  }

  const ordersWith = async (note: string) =>
    (await service<Order[]>('GET', '/api/orders?store_id=1')).filter(({ notes }) => notes === note);

  test('a ticket that is ordered twice in a row is one order, and the kitchen cooks it once', async () => {
    const { device, register } = await openRegister(program, 'sari');
    program.sandbox.addFault({ match: '^POST /api/orders$', delay: 800, times: 1 });
    await startTicket(register, 'pressed twice');
    await order(register).dblclick();
    await register.evaluate(() => globalThis.operations.registerCatalog.addItem(1));
    await notices(register).getByText('This order is being sent.').waitFor();
    await notices(register).getByText('Order placed.').waitFor();
    const [placed, ...others] = await ordersWith('pressed twice');
    assert.deepEqual([placed!.lines.length, others.length], [1, 0]);
    assert.deepEqual(await register.evaluate(() => globalThis.operations.state.cart), []);
    await device.locator('.paper').first().waitFor();
    assert.equal(await device.locator('.paper').count(), 1);
  });

  test('a cable that is pulled before, while or after the order is sent loses nothing and doubles nothing', async () => {
    const { device, register } = await openRegister(program, 'hendra');
    const waits = (count: number) =>
      register.locator('[data-offline-status-toggle]').getByText(String(count), { exact: true }).waitFor();

    await noNetwork(device, true);
    await startTicket(register, 'before');
    await order(register).click();
    await waits(1);
    await noNetwork(device, false);
    await online(register).waitFor();

    program.sandbox.addFault({ match: '^POST /api/orders$', delay: 1500, times: 1 });
    await startTicket(register, 'while');
    await order(register).click();
    await device.waitForTimeout(400);
    await noNetwork(device, true);
    await waits(1);
    await noNetwork(device, false);
    await online(register).waitFor();

    program.sandbox.addFault({ match: '^POST /api/orders$', cut: 'after', times: 1 });
    await startTicket(register, 'after');
    await order(register).click();
    await waits(1);
    await register.locator('[data-offline-status-toggle]').click();
    await online(register).waitFor();
    for (const note of ['before', 'while', 'after']) {
      const placed = await ordersWith(note);
      assert.equal(placed.length, 1, note);
      assert.ok(placed[0]!.offline_client_id);
    }
  });
});
