import type { Frame, Page } from 'playwright-core';
import { SETTLED_AFTER_MS } from '../src/shared/page/steady-list';
import type { CashierProfile, Order } from '../src/shared/records';
import { PATIENCE } from '../tools/testing/until';
import type { Program, Tablet } from './program';

/** The tablet as it starts again, with the app that it had. */
export async function restart(device: Page): Promise<Frame> {
  await device.reload();
  const register = (await (await device.waitForSelector('#screen')).contentFrame())!;
  await register.locator('.cashier-rail').waitFor();
  return register;
}

/** Loads the page again. The old one can be pressed until the new one comes, so it waits for that. */
export async function loadAgain(register: Frame): Promise<void> {
  await register.evaluate(() => {
    document.documentElement.dataset['leaving'] = '';
    location.reload();
  });
  await register.locator('html:not([data-leaving])').waitFor();
}

/** Lets the main page's own script say more than the shipped one does. */
export async function exposeOperations(device: Page): Promise<void> {
  const cookie = { name: 'operations', value: 'exposed', path: '/' };
  const hosts = ['localhost', '127.0.0.1', 'tablet-2.localhost'];
  await device.context().addCookies(hosts.map(domain => ({ ...cookie, domain })));
}

/**
 * Runs in the register: waits until the device has its copy of the outlet. The register sees to that by itself, but on a
 * busy machine only in the next quiet minute.
 */
export async function keepOutletCopy(): Promise<void> {
  const begun = performance.now();
  while (!(await globalThis.POSBridge!.getOfflineModeStatus()).snapshotAvailable) {
    await new Promise(done => setTimeout(done, 50));
    if (performance.now() - begun < 3000) continue;
    // A busy machine may answer one of its reads too late.
    await globalThis.operations.registerCatalog.posData(true, true).catch(() => undefined);
  }
}

/** A tablet on which somebody is signed in, with its copy of the outlet saved. An account sells on one at a time. */
export async function openRegister(program: Program, person: string): Promise<Tablet> {
  const tablet = await program.tablet(exposeOperations);
  await signIn(program, tablet.register, person);
  await tablet.register.evaluate(keepOutletCopy);
  return tablet;
}

/** The same with an app that has a register database, from which the register works by now. */
export async function openLocalRegister(program: Program, person: string): Promise<Tablet> {
  const { device } = await program.tablet(exposeOperations);
  return { device, register: await provideDatabase(program, device, person) };
}

export async function provideDatabase(program: Pick<Program, 'sandbox'>, device: Page, person: string): Promise<Frame> {
  await device.locator('#own-database').evaluate((box: HTMLInputElement) => box.click());
  await device.locator('#own-database:checked').waitFor({ state: 'attached' });
  await device.reload();
  const register = (await (await device.waitForSelector('#screen')).contentFrame())!;
  await signIn(program, register, person);
  await register.evaluate(keepOutletCopy);
  // Where a busy machine answered one of its reads too late, it begins anew after a minute.
  const timeout = 2 * PATIENCE;
  await register.waitForFunction(() => globalThis.operations.state.offlineMode.localFirst, undefined, { timeout });
  return register;
}

export function signIn({ sandbox }: Pick<Program, 'sandbox'>, register: Frame, person: string): Promise<void> {
  return signInWith(register, sandbox.accounts.find(account => account.email.startsWith(`${person}@`))!);
}

/** People with several outlets work in the first one. */
export async function signInWith(
  register: Frame,
  { email, password }: { email: string; password: string },
): Promise<void> {
  await register.locator('#login-form [name="email"]').fill(email);
  await register.locator('#login-form [name="password"]').fill(password);
  await register.locator('#login-form [type="submit"]').click();
  const outlet = register.locator('[data-login-outlet="1"]');
  await register.locator('.cashier-rail').or(outlet).first().waitFor();
  if (await outlet.isVisible()) await outlet.click();
  await register.locator('.cashier-rail').waitFor();
}

/** Places a ticket of the first product, without a kitchen ticket. Answers the order's client id. */
export async function placeOrder(register: Frame, note: string): Promise<string> {
  await startTicket(register, note);
  return register.evaluate(async () => {
    const { state, ticket } = globalThis.operations;
    const rules = state.cashierProfile!.print_rules;
    const prints = !!rules.auto_kitchen_ticket_after_approval;
    rules.auto_kitchen_ticket_after_approval = false;
    const placed = ticket.submitOrder();
    const { clientId } = state.cartMeta.localPlacement!;
    await placed;
    // The tablet's copy has the same rules.
    rules.auto_kitchen_ticket_after_approval = prints;
    return clientId;
  });
}

/** Adds an espresso to a bill that the register knows. */
export function orderOneMore(register: Frame, { id }: Pick<Order, 'id'>): Promise<void> {
  return register.evaluate(async id => {
    const { state, ticket } = globalThis.operations;
    state.cashierProfile!.print_rules.auto_kitchen_ticket_after_approval = false;
    Object.assign(state, { order: state.posData!.orders.find(bill => bill.id === id), editingOrderId: id });
    state.cart.push({ item_id: 5, name: 'Espresso', quantity: 1, unitPrice: 18_000 });
    await ticket.submitOrder();
  }, id);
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

/**
 * The printers that the tray shows a paper of, the newest first, once `atLeast` are there and nothing waits to be printed.
 * The tray draws a paper only after the register has heard that it is printed.
 */
export async function allPapers({ device, register }: Tablet, atLeast: number): Promise<string[]> {
  const printers = device.locator('.paper header > span');
  await printers.nth(atLeast - 1).waitFor();
  const idle = await register.waitForFunction(() => {
    const statuses = globalThis.NalvoPrint!.list().map(({ status }) => status);
    return !statuses.includes('pending') && !statuses.includes('printing') && statuses;
  });
  const sent = ((await idle.jsonValue()) as string[]).filter(status => status === 'sent');
  await printers.nth(sent.length - 1).waitFor();
  return printers.allTextContents();
}

/** What the service has of the first outlet, as its owner sees it. */
export function serviceRows<Row>(program: Program, path: string): Promise<Row[]> {
  return askService(program, 'GET', `${path}?store_id=1`);
}

/** The owner's sign-in elsewhere, by the address of the service. */
const ownersCookies = new Map<string, string>();

/** Asks the service as its owner does elsewhere. */
export async function askService<Data>(
  { sandbox }: Program,
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE',
  path: string,
  body?: object,
): Promise<Data> {
  const { browserUrl, accounts } = sandbox;
  const { email, password } = accounts[0]!;
  const headers = { 'Content-Type': 'application/json' };
  const signIn = async () => {
    const request = { method: 'POST', headers, body: JSON.stringify({ email, password }) };
    const reply = await fetch(`${browserUrl}/auth/login`, request);
    // A body that nobody reads keeps its connection, and the sandbox would wait for that at its end.
    await reply.text();
    const cookie = reply.headers.get('Set-Cookie')!.split(';')[0]!;
    ownersCookies.set(browserUrl, cookie);
    return cookie;
  };
  const ask = (Cookie: string) =>
    fetch(`${browserUrl}${path}`, {
      ...{ method, headers: { ...headers, Cookie } },
      ...(body && { body: JSON.stringify(body) }),
    });
  const reply = await ask(ownersCookies.get(browserUrl) ?? (await signIn()));
  const text = await (reply.status === 401 ? await ask(await signIn()) : reply).text();
  return JSON.parse(text || '{}').data;
}

/** What happens to a printer, by its address or kind: "off", "no-paper", "held", or "" for nothing any more. */
export async function setPrinter(device: Page, printer: string, condition: string): Promise<void> {
  await device.locator('[data-panel="printer-states"]').click();
  await device.locator(`[data-printer="${printer}"]`).selectOption(condition);
  await device.locator('[data-panel="output"]').click();
}

/** With labels to choose from, every product opens its editor. */
async function offerLabels(program: Program): Promise<void> {
  const [path, store_id] = ['/api/cashier-profile', 1];
  const profile = await askService<CashierProfile>(program, 'GET', `${path}?store_id=${store_id}`);
  if (profile.behavior.print_label) return;
  const behavior = { ...profile.behavior, print_label: true };
  await askService(program, 'PUT', path, { store_id, behavior });
}

/** The register's catalog in a browser of a tablet's size; each product opens its editor there. */
export async function openCatalogOf(program: Program, person: string): Promise<Page> {
  await offerLabels(program);
  const page = await program.window({ viewport: { width: 1280, height: 800 }, isMobile: true, hasTouch: true });
  await exposeOperations(page);
  const data = { email: `${person}@kopinusantara.example`, password: 'kopi-nusantara' };
  await page.request.post(`${program.sandbox.browserUrl}/auth/login`, { data });
  await page.goto(`${program.sandbox.browserUrl}/app#pos/catalog`);
  await page.locator('.product-card').first().waitFor();
  return page;
}

export async function chooseProduct(register: Frame, name: string): Promise<void> {
  await searchProducts(register, name);
  await register.locator('.product-card', { hasText: name }).first().click();
}

/** Without an amount, all that is due. */
export async function payInCash(register: Frame, amount = ''): Promise<void> {
  await register.click('[data-method-key="cash"]');
  for (const key of [...amount, 'pay']) await register.click(`[data-checkout-key="${key}"]`);
}

/** Searches, and waits for the frame that shows the result: until then a card may still become another product's. */
export async function searchProducts(register: Page | Frame, text: string): Promise<void> {
  await register.fill('#pos-search', text);
  await register.evaluate(() => new Promise(requestAnimationFrame));
}

/** Answers a guest's request, once it has stood long enough to have been read. */
export async function answerRequest(register: Frame | Page, guest: string, review: 'approved' | 'rejected') {
  const button = register.locator('.qr-request', { hasText: guest }).locator(`[data-qr-review="${review}"]`);
  await button.waitFor();
  await register.waitForTimeout(SETTLED_AFTER_MS);
  await button.click();
}
