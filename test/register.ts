import { buildSync } from 'esbuild';
import type { Frame, Page } from 'playwright-core';
import type * as offline from '../src/offline';
import type * as print from '../src/print';
import type * as registerCatalog from '../src/register/catalog';
import type * as ticket from '../src/register/ticket';
import type { api } from '../src/shell/request';
import type { state } from '../src/shell/state';
import type { Program, Tablet } from './program';

declare global {
  /** The main page's operations, for tests of what has no screen. */
  var operations: {
    api: typeof api;
    offline: typeof offline;
    print: typeof print;
    registerCatalog: typeof registerCatalog;
    state: typeof state;
    ticket: typeof ticket;
  };
}

const MAIN_PAGE = `
  import * as offline from './src/offline';
  import * as print from './src/print';
  import * as registerCatalog from './src/register/catalog';
  import * as ticket from './src/register/ticket';
  import { api } from './src/shell/request';
  import { state } from './src/shell/state';
  globalThis.operations = { api, offline, print, registerCatalog, state, ticket };
  import './src/shell/app.script';
`;

/** The tablet as it starts again, with the app that it had. */
export async function restart(device: Page): Promise<Frame> {
  await device.reload();
  const register = (await (await device.waitForSelector('#screen')).contentFrame())!;
  await register.locator('.cashier-rail').waitFor();
  return register;
}

/** Lets the main page's own script say more than the shipped one does. */
export async function exposeOperations(device: Page): Promise<void> {
  const stdin = { contents: MAIN_PAGE, resolveDir: '.' };
  const { outputFiles } = buildSync({ stdin, bundle: true, write: false, format: 'iife', target: 'chrome84' });
  const { text: body } = outputFiles[0]!;
  await device.route(
    ({ pathname }) => pathname === '/app.js',
    route => route.fulfill({ body, contentType: 'text/javascript' }),
  );
}

/** Runs in the register: has the device keep its copy of the outlet now, not in the next quiet minute. */
export async function keepOutletCopy(): Promise<void> {
  while (!(await globalThis.POSBridge!.getOfflineModeStatus()).snapshotAvailable) {
    await new Promise(done => setTimeout(done, 50));
    await globalThis.operations.registerCatalog.posData(true, true);
  }
}

/** A tablet on which somebody is signed in, with its copy of the outlet saved. An account sells on one at a time. */
export async function openRegister(program: Program, person: string): Promise<Tablet> {
  const tablet = await program.tablet(exposeOperations);
  await signIn(program, tablet.register, person);
  await tablet.register.evaluate(keepOutletCopy);
  return tablet;
}

/** People with several outlets work in the first one. */
export async function signIn({ sandbox }: Pick<Program, 'sandbox'>, register: Frame, person: string): Promise<void> {
  const { email, password } = sandbox.accounts.find(account => account.email.startsWith(`${person}@`))!;
  await register.locator('#login-form [name="email"]').fill(email);
  await register.locator('#login-form [name="password"]').fill(password);
  await register.locator('#login-form [type="submit"]').click();
  const outlet = register.locator('[data-login-outlet="1"]');
  await register.locator('.cashier-rail').or(outlet).first().waitFor();
  if (await outlet.isVisible()) await outlet.click();
  await register.locator('.cashier-rail').waitFor();
}

/** Places an order as the register does: at the service, else on the device. Answers the order's client id. */
export function placeOrder(register: Frame, note: string): Promise<string> {
  return register.evaluate(async notes => {
    const { api, offline, state } = globalThis.operations;
    const { offlineMode } = state;
    const capturedAt = Date.now();
    const clientId = offline.offlineUuid();
    const sold = { item_id: 1, combo_id: null, quantity: 1, notes };
    const line = { ...sold, variant_ids: [], toppings: [], combo_selections: [] };
    const stamp = { device_id: offlineMode.status!.deviceId!, client_id: clientId, captured_at: capturedAt };
    const payload = { store_id: state.storeId!, channel: 'dine_in', notes, lines: [line], _offline: stamp } as never;
    if (!offlineMode.active) {
      try {
        const body = JSON.stringify(payload);
        await api('/api/orders', { method: 'POST', body, noLiveWriteQueue: true, timeoutMs: 5000 });
        return clientId;
      } catch (failure) {
        if (!offline.offlineNetworkFailure(failure) || !(await offline.activateOfflineMode(failure))) throw failure;
      }
    }
    const id = offline.offlineLocalId(capturedAt);
    const price = state.posData!.items.find(item => item.id === 1)!.sell_price;
    const localOrder = {
      ...{ id, store_id: state.storeId, order_number: 'OFF', status: 'open', notes },
      ...{ offline_client_id: clientId, offline_device_id: stamp.device_id, offline_pending: true },
      ...{ create_time: capturedAt, update_time: capturedAt },
      ...{ subtotal: price, grand_total: price, outstanding: price, paid_total: 0 },
      lines: [{ ...sold, id: id - 1, order_id: id, item_name: 'Kopi', unit_price: price, line_total: price }],
    } as never;
    const { status } = await globalThis.POSBridge!.enqueueOfflineOrder({ clientId, capturedAt, payload, localOrder });
    Object.assign(offlineMode, { status, active: true });
    state.posData!.orders.unshift(localOrder);
    offline.paintOfflineStatus();
    return clientId;
  }, note);
}

/** What the service has of the first outlet, as its owner sees it. */
export async function serviceRows<Row>({ sandbox }: Program, path: string): Promise<Row[]> {
  const { browserUrl, accounts } = sandbox;
  const { email, password } = accounts[0]!;
  const headers = { 'Content-Type': 'application/json' };
  const signIn = { method: 'POST', headers, body: JSON.stringify({ email, password }) };
  const cookie = (await fetch(`${browserUrl}/auth/login`, signIn)).headers.get('Set-Cookie')!.split(';')[0]!;
  const reply = await fetch(`${browserUrl}${path}?store_id=1`, { headers: { Cookie: cookie } });
  return ((await reply.json()) as { data: Row[] }).data;
}
