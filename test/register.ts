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

/** Builds a ticket of the first product and presses the order button for it. Answers the order's client id. */
export async function placeOrder(register: Frame, note: string): Promise<string> {
  await startTicket(register, note);
  return register.evaluate(async () => {
    const { state, ticket } = globalThis.operations;
    const placed = ticket.submitOrder();
    const { clientId } = state.cartMeta.localPlacement!;
    await placed;
    return clientId;
  });
}

/** A ticket with one product and this memo, in the catalog. */
export async function startTicket(register: Frame, note: string): Promise<void> {
  await register.evaluate(() => {
    location.hash = '#pos/catalog';
  });
  await register.locator('.product-card').first().waitFor();
  await register.evaluate(notes => {
    const { state, ticket } = globalThis.operations;
    const { id, name, sell_price } = state.posData!.items[0]!;
    state.cartMeta.notes = notes;
    state.cart.push({ item_id: id, name, quantity: 1, unitPrice: sell_price });
    ticket.refreshCart();
  }, note);
}
