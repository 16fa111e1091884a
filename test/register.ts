import { buildSync } from 'esbuild';
import type { Frame, Page } from 'playwright-core';
import type * as offline from '../src/offline';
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
    registerCatalog: typeof registerCatalog;
    state: typeof state;
    ticket: typeof ticket;
  };
}

const MAIN_PAGE = `
  import * as offline from './src/offline';
  import * as registerCatalog from './src/register/catalog';
  import * as ticket from './src/register/ticket';
  import { api } from './src/shell/request';
  import { state } from './src/shell/state';
  globalThis.operations = { api, offline, registerCatalog, state, ticket };
  import './src/shell/app.script';
`;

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

/** A tablet on which somebody is signed in, with its copy of the outlet saved. An account sells on one at a time. */
export async function openRegister(program: Program, person: string): Promise<Tablet> {
  const tablet = await program.tablet(exposeOperations);
  await signIn(program, tablet.register, person);
  await tablet.register.evaluate(async () => {
    while (!(await globalThis.POSBridge!.getOfflineModeStatus()).snapshotAvailable) {
      await new Promise(done => setTimeout(done, 50));
      // The register does so by itself, but waits for a quiet minute.
      await globalThis.operations.registerCatalog.posData(true, true);
    }
  });
  return tablet;
}

export async function signIn({ sandbox }: Pick<Program, 'sandbox'>, register: Frame, person: string): Promise<void> {
  const { email, password } = sandbox.accounts.find(account => account.email.startsWith(`${person}@`))!;
  await register.locator('#login-form [name="email"]').fill(email);
  await register.locator('#login-form [name="password"]').fill(password);
  await register.locator('#login-form [type="submit"]').click();
  await register.locator('.cashier-rail').waitFor();
}

/** Places an order as the register does: at the service, else on the device. Answers the order's client id. */
export function placeOrder(register: Frame, note: string): Promise<string> {
  return register.evaluate(async notes => {
    const { api, offline, state } = globalThis.operations;
    const { offlineMode } = state;
    const capturedAt = Date.now();
    const clientId = offline.offlineUuid();
    const line = {
      item_id: 1,
      combo_id: null,
      quantity: 1,
      variant_ids: [],
      toppings: [],
      combo_selections: [],
      notes,
    };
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
    const localOrder = {
      ...{ id, store_id: state.storeId, order_number: 'OFF', status: 'open', notes, grand_total: 0 },
      ...{ offline_client_id: clientId, offline_device_id: stamp.device_id, offline_pending: true },
      ...{
        create_time: capturedAt,
        update_time: capturedAt,
        lines: [{ id: id - 1, order_id: id, quantity: 1, notes }],
      },
    } as never;
    const { status } = await globalThis.POSBridge!.enqueueOfflineOrder({ clientId, capturedAt, payload, localOrder });
    Object.assign(offlineMode, { status, active: true });
    state.posData!.orders.unshift(localOrder);
    offline.paintOfflineStatus();
    return clientId;
  }, note);
}
