/*
 * Drives the staff's pages in a browser against the program's sandbox, then checks the outcome
 * through the service's own API as well as on screen. The tests share one program, and openConsole
 * takes a member of staff, already signed in, to the view that a test needs. Faults are registered
 * with the sandbox just before the click that should meet them: with "cut: 'after'" the service
 * has done the work and only its reply is lost. So the tests tell apart what the page was told and
 * what really happened.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import type { Member, Order, Store } from '../src/shared/records';
import { eventually, useProgram } from './program';
import { askService, openRegister, placeOrder, serviceRows, signIn } from './register';

describe("the platform's staff", () => {
  const program = useProgram();

  // The sign-in goes through page.request, which shares its cookies with the page, so the console
  // opens with the session in place and no form has to be filled.
  async function openConsole(person: string, view: string): Promise<Page> {
    const page = await program.desktop();
    const data = { email: `${person}@kuvo.example`, password: 'kopi-nusantara' };
    await page.request.post(`${program.sandbox.browserUrl}/auth/login`, { data });
    await page.goto(`${program.sandbox.browserUrl}/provider-operations.html`);
    // The view is chosen only when the company total shows a digit, so that the click does not
    // race the first load of the page.
    await page.locator('#companyTotal', { hasText: /\d/ }).waitFor();
    await page.locator(`#providerNav [data-view="${view}"]`).click();
    return page;
  }

  test('suspend a company whose register still has sales to send: they arrive once it is open again', async () => {
    const { device, register } = await openRegister(program, 'sari');
    const noNetwork = device.locator('#no-network');
    // The register goes offline before it sells, so both orders are still on the device when the
    // company gets suspended.
    await noNetwork.setChecked(true);
    for (const _order of [1, 2]) await placeOrder(register, 'sold while suspended');

    const page = await openConsole('bagas', 'companies');
    // A locator is looked up anew at each use, so this one still finds the row after its status
    // and buttons have been redrawn.
    const company = page.locator('[data-row="1"]');
    await company.getByText('Suspend').click();
    await page.locator('[name="reason"]').fill('Unpaid invoice');
    await page.getByRole('button', { name: 'Suspend tenant' }).click();
    // The network must not come back before this: the register could otherwise deliver its orders
    // while the company is still active, and the test would prove nothing.
    await company.getByText('Suspended').waitFor();

    await noNetwork.setChecked(false);
    await register.locator('[data-offline-status-toggle]').click();
    await register.locator('[data-offline-sync-now]').click();
    // The sync has led to the sign-in form instead of sending the orders. The right password is
    // then answered with the suspension.
    const form = register.locator('#login-form');
    await form.locator('[name="email"]').fill('sari@kopinusantara.example');
    await form.locator('[name="password"]').fill('kopi-nusantara');
    await form.locator('[type="submit"]').click();
    await register.getByText('access to Kuvo POS is suspended').waitFor();

    await company.getByText('Reactivate').click();
    await page.getByRole('button', { name: 'Reactivate tenant' }).click();
    await company.getByText('Active').waitFor();
    await signIn(program, register, 'sari');
    await register.locator('.rail-open').waitFor();
    const orders = await serviceRows<Order>(program, '/api/orders');
    // The shared note marks the two offline sales. A count of 1 would mean that one was lost, 3 or
    // more that one was sent twice.
    assert.equal(orders.filter(({ notes }) => notes === 'sold while suspended').length, 2);
  });

  test('delete what they have seen of a day, once, and give its members their money back', async () => {
    const ask = <Data>(method: 'GET' | 'POST', path: string, body?: object) =>
      askService<Data>(program, method, path, body);
    const members = () => serviceRows<Member>(program, '/api/resources/members');
    // A member without cards gets an empty list, so card is undefined, Number gives NaN and the
    // comparison is false. The balance above 100,000 is there to let the card pay a whole order.
    const member = (await members()).find(({ member_cards: [card] = [] }) => Number(card?.balance) > 100_000)!;
    const card = member.member_cards![0]!;
    const lines = [{ item_id: 1, quantity: 1, variant_ids: [], toppings: [] }];
    const order = { store_id: 1, channel: 'dine_in', sales_type_id: 1, lines };
    // Takes the payment first and the order second. The amount is what was outstanding when the
    // order was read, so one call pays it in full.
    const pay =
      (payment: object) =>
      async ({ id, outstanding }: Order) =>
        ask(`POST`, `/api/orders/${id}/payments`, { amount: outstanding, ...payment });
    const byCard = { method_key: 'member_card', member_id: member.id, member_card_account_id: card.id };
    // The awaits run one after the other. The first order is paid before the preview; the second
    // stays open, to be changed behind the preview's back.
    const [paid, open] = [
      await ask<Order>('POST', '/api/orders', order),
      await ask<Order>('POST', '/api/orders', order),
    ];
    await pay(byCard)(paid);
    const kemang = () => ask<Order[]>('GET', '/api/orders?store_id=2');
    // The orders of the other outlet are the control: they must come out of the deletion exactly
    // as they went in.
    const before = await kemang();

    const page = await openConsole('putri', 'sales-cleanup');
    // Without a listener Playwright dismisses dialogs, which answers a confirmation with no, and
    // the deletion would stop there.
    page.on('dialog', dialog => dialog.accept());
    const told = (text: string) => page.locator('#providerToast', { hasText: text }).waitFor();
    const preview = async () => {
      await page.getByText('Preview records', { exact: true }).click();
      // Until then, the preview of before is still there.
      await told('Deletion preview is ready.');
      // The phrase is read from the page after each preview, so what is typed belongs to the
      // preview just made.
      const phrase = (await page.locator('.final-confirmation code').textContent())!;
      await page.locator('#cleanupConfirmation').fill(phrase);
    };
    const remove = page.getByText('Delete permanently');
    await preview();
    // This payment changes an order that the preview has already covered, so the deletion that
    // follows has to be refused.
    await pay({ method_key: 'cash' })(open);
    // The wait for the message starts before the click, so a message that is shown only briefly is
    // not missed.
    await Promise.all([told('have changed since the preview'), remove.click()]);

    await preview();
    // The service carries out the deletion and the page never hears of it. The button then has to
    // be gone, so that nobody repeats the deletion blindly, and the audit has to hold one entry.
    program.sandbox.addFault({ match: 'sales-data-cleanup/purge$', cut: 'after', times: 1 });
    await Promise.all([told('the orders may have been deleted'), remove.click()]);
    assert.equal(await remove.count(), 0);
    await page.locator('#providerNav [data-view="audit"]').click();
    await eventually(() => page.getByText('Putri Awan · Sales Data Deleted').count(), 1);

    // The card was read before it paid, so an equal balance now means that the whole payment has
    // been given back.
    assert.equal((await members()).find(({ id }) => id === member.id)!.member_cards![0]!.balance, card.balance);
    assert.deepEqual(await kemang(), before);
  });

  test('add and change their own accounts, and choose a company to work in', async () => {
    const page = await openConsole('putri', 'provider-users');
    const form = page.locator('#providerUserForm');
    const row = page.locator('#providerUserRows tr', { hasText: 'laksmi@kuvo.example' });
    await page.click('#newProviderUser');
    await form.locator('[name="name"]').fill('Laksmi');
    await form.locator('[name="email"]').fill('laksmi@kuvo.example');
    await form.locator('[name="password"]').fill('kopi-nusantara');
    // The account is made but the reply is lost. The row must turn up all the same, and since a
    // click on a locator with two matches throws, a second account with this address would fail
    // the test at Edit.
    program.sandbox.addFault({ match: '^POST /api/provider-users$', cut: 'after', times: 1 });
    await form.getByText('Save administrator').click();
    await row.getByText('Edit').click();
    await form.locator('[name="phone"]').fill('+62 21 5550 0902');
    await form.getByText('Save administrator').click();
    await row.getByText('+62 21 5550 0902').waitFor();

    await page.goto(`${program.sandbox.browserUrl}/app`);
    await page.getByText('Choose client company and outlet').waitFor();
    await page.locator('[data-login-outlet]', { hasText: 'Kemang' }).click();
    await page.locator('#main-content h1').waitFor();
    // The switcher holds the id of the outlet as text; '2' is the outlet chosen above.
    assert.equal(await page.locator('#store-switcher').inputValue(), '2');
  });

  test('open one outlet, however often the reply is lost', async () => {
    const page = await program.desktop();
    await page.goto(`${program.sandbox.browserUrl}/zorim`);
    await page.fill('#login-username', 'putri@kuvo.example');
    await page.fill('#login-password', 'kopi-nusantara');
    await page.click('#login-button');
    // The catalogue fails once, as the view opens. The refresh then gets through, which shows that
    // the view recovers from its error without a new page.
    program.sandbox.addFault({ match: '^GET /api/zorim/outlets/catalog$', fail: { status: 500 }, times: 1 });
    await page.click('[data-view="outlets"]');
    const view = page.locator('#zorim-outlets');
    await view.locator('.error').waitFor();
    await page.click('#refresh-current');
    await view.locator('[name="company_id"]').selectOption({ label: 'Kopi Nusantara' });
    await view.locator('[name="name"]').fill('Cikini');
    // The first click creates the outlet and loses the reply. The second sends the retained form
    // again and has to be told that the work was done already, so the list below holds Cikini
    // once.
    program.sandbox.addFault({ match: '^POST /api/zorim/outlets$', cut: 'after', times: 1 });
    const create = view.getByRole('button', { name: 'Create outlet' });
    await create.click();
    await view.getByText('Your form is retained').waitFor();
    await create.click();
    await view.getByText('An earlier request had been completed already.').waitFor();
    const stores = await askService<Store[]>(program, 'GET', '/api/resources/stores');
    assert.deepEqual(stores.map(({ name }) => name).sort(), ['Cikini', 'Kemang', 'Menteng']);
  });
});
