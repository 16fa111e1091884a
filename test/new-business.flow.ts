/*
 * Takes a new business from its sign-up to its first figures, in two suites. The first does it all
 * through the pages: the office sets up the outlet, a guest orders by phone, the register sells,
 * and the reports must add up. Its tests share the pages, the address of a table and the code of a
 * coupon, so they have to run in the order in which they stand. The second suite builds a smaller
 * outlet mostly by direct requests, sells one cake in several ways, and compares the orders and
 * the printed papers.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { Mail } from '../sandbox/sandbox';
import type { Order, Store, Table } from '../src/shared/records';
import { pressOnBoard } from './boards';
import { choose, leaveAsGuest, send } from './guests';
import { checkWorkbook, chooseItems, goTo } from './office';
import { type Tablet, useProgram } from './program';
import { allPapers, answerRequest, chooseProduct, payInCash, signInWith } from './register';

/** The day of this road has one date: near midnight in Jakarta, the outlet stands further east, where it is past. */
const timezone = new Date().getUTCHours() === 16 ? 'Asia/Makassar' : 'Asia/Jakarta';
const owner = { email: 'ani@warung.example', password: 'rahasia-2026' };
const cashier = { email: 'dewi@warung.example', password: 'kasir-2026' };

/** Each step stands on the ones before it: who reads them in turn has seen how a business comes to its figures. */
describe('a new business and its first day', () => {
  // Filled by the program as mail goes out. The sign-up reads the code from the last entry, so the
  // list has to be handed over before the first page opens.
  const mails: Mail[] = [];
  const program = useProgram({ onMail: mail => mails.push(mail) });
  let office: Page;
  let register: Frame;
  let phone: Page;
  let tableAddress: string;
  let coupon: string;

  test('the owner signs up, opens an outlet and is shown around', async () => {
    office = await program.desktop();
    await office.goto(`${program.sandbox.browserUrl}/signup?lang=en`);
    const person = { ...owner, name: 'Ani Lestari', phone: '+62 812 5550 1234' };
    await fill(office, '#public-signup-form', { ...person, company_name: 'PT Warung Ani', brand_name: 'Warung Ani' });
    await office.click('#public-signup-form [type="submit"]');
    await office.locator('#public-signup-verify').waitFor();
    // The mail is read once, without a retry, which is why the form that asks for the code is
    // awaited first. The first run of six digits in the text is taken as the code.
    await office.fill('[name="otp"]', /\d{6}/.exec(mails.at(-1)!.text)![0]);
    await office.click('#public-signup-verify [type="submit"]');

    await office.getByRole('main').getByText('Add a store').click();
    await addRecord('stores', { name: 'Warung Ani Kemang', timezone });
    await office.click('#zav-guide-button');
    await office.getByRole('button', { name: 'Start guided tour' }).click();
    const tour = office.locator('#tutorial-root');
    // The loop runs for steps 1 to 6, so "Next" is pressed six times and the seventh step has to
    // offer "Finish". A step added to or taken from the tour breaks this count.
    for (let step = 1; step < 7; step++) await tour.getByRole('button', { name: 'Next' }).click();
    await tour.getByRole('button', { name: 'Finish' }).click();
  });

  test('the menu: dishes from a workbook, a coffee in two sizes, a combo, and a lunch menu that is cheaper', async () => {
    await goTo(office, 'catalog');
    await office.click('[data-open-tab="categories"]');
    // The categories come first because the rows of the workbook below refer to them by name.
    for (const name of ['Kopi', 'Makanan']) await addRecord('categories', { name });

    await office.click('[data-open-tab="items"]');
    await office.click('[data-action="import-catalog"]');
    // The sixth value of a row is the price charged later and the eighth is the cost: Nasi Goreng
    // sells at 28.000 and costs 11.000. The totals of the last test are built on these numbers, so
    // a change here has to be carried through to them.
    await checkWorkbook(office, [
      ['Kopi Tubruk', 'K1', null, 'Kopi', null, 12_000, 10_000, 4000, 'Yes'],
      ['Nasi Goreng', 'N1', null, 'Makanan', null, 28_000, null, 11_000, 'Yes'],
      ['Pisang Goreng', 'P1', null, 'Makanan', null, 15_000, null, 5000, 'Yes'],
    ]);
    await office.click('[data-import="commit"]');
    await office.getByText('3 rows processed.').waitFor();
    await office.click('[data-import="cancel"]');

    await office.click('[data-new-resource="items"]');
    await fill(office, '#resource-form', { name: 'Es Kopi Susu', sell_price: '18.000' });
    await office.getByRole('button', { name: 'Add price' }).click();
    // After "Add price" there are two rows, one for each size. Only the second gets a general
    // price here, 23.000, while the dish itself was given 18.000. The costs differ too, 6.000 and
    // 8.000, so the final cost shows which size was counted.
    const sizes = office.locator('.catalog-option-row');
    await sizes.nth(0).getByLabel('Variant name').fill('Reguler');
    await sizes.nth(0).getByLabel('Cost price').fill('6.000');
    await sizes.nth(1).getByLabel('Variant name').fill('Besar');
    await sizes.nth(1).getByLabel('General price').fill('23.000');
    await sizes.nth(1).getByLabel('Cost price').fill('8.000');
    // The wait for the message starts together with the click, so a toast that is gone again soon
    // isn't missed. The other saves that use saved() are paired in the same way.
    await Promise.all([saved('Menu item saved.'), office.getByRole('button', { name: 'Save', exact: true }).click()]);

    await office.click('[data-open-tab="toppings"]');
    await addRecord('toppings', { name: 'Boba', price: '4.000' });
    await office.click('[data-open-tab="items"]');
    // The topping had to be saved before this, since the picker of the dish offers it by name.
    await office.getByRole('button', { name: 'Edit: Pisang Goreng' }).click();
    await office.getByRole('button', { name: 'Add Topping' }).click();
    await office.locator('.item-picker').getByLabel('Boba', { exact: true }).check();
    await office.locator('.item-picker').getByRole('button', { name: 'Yes' }).click();
    await office.getByRole('button', { name: 'Save', exact: true }).click();

    await office.click('[data-open-tab="combos"]');
    await office.locator('[data-new-resource="combos"]').first().click();
    await fill(office, '#resource-form', { name: 'Paket Pagi', sell_price: '35.000' });
    // The first group gets one dish and the new group two drinks. That is why the cashier later
    // picks only a drink before confirming the combo.
    await office.click('[data-combo-key="add:0"]');
    await chooseItems(office, 'Nasi Goreng');
    await office.click('[data-combo-key="new"]');
    await office.fill('.layer [name="group_name"]', 'Minuman');
    await office.click('.layer [type="submit"]');
    await chooseItems(office, 'Kopi Tubruk', 'Es Kopi Susu');
    await Promise.all([saved('Combo saved.'), office.click('#save-resource')]);

    await goTo(office, 'classic/multi-menus');
    await office.click('[data-menu-new]');
    // A menu of ten percent less, hung below "Dine In". It brings Pisang Goreng from 15.000 down
    // to 13.500 when the member has lunch.
    await fill(office, '#multi-menu-form', { name: 'Makan Siang', general_adjustment_percent: '-10' });
    await office.selectOption('[name="parent_sales_type_id"]', { label: 'Dine In' });
    await office.click('[data-menu-items]');
    // Everything on offer at this moment is selected, so the dishes have to exist before the menu
    // is made.
    await office.check('.layer [data-select-all]');
    await office.click('.layer [type="submit"]');
    await Promise.all([saved('Multi-menu saved.'), office.click('.modal [type="submit"]')]);
  });

  test('every page of the menu opens', async () => {
    // The links are gathered from the navigation itself, so a new page is visited without a change
    // here. Links that occur twice count once, and those of the register are left out.
    const pages = await office.evaluate(() => {
      const entries = [...document.querySelectorAll<HTMLAnchorElement>('.main-nav a[href^="#"]')];
      return [...new Set(entries.map(entry => entry.hash))].filter(hash => !hash.startsWith('#pos'));
    });
    // Without a lower limit, a navigation that came up empty would let the loop below pass without
    // opening anything.
    assert.ok(pages.length > 40, String(pages.length));
    for (const page of pages) {
      await goTo(office, page);
      // Some content has to be there before faults are counted, or a page that is still loading
      // would pass as one without any.
      await office.locator('#main-content h1, #main-content table, #main-content form').first().waitFor();
      const faults = office.locator('#main-content [role="alert"]:visible, .toast.error');
      // The page stands on both sides of the comparison only so that a failure tells which page
      // showed the message.
      assert.deepEqual([page, await faults.allTextContents()], [page, []]);
    }
  });

  test('the room: tables with their codes, a printer in the kitchen, GoPay, and a cashier', async () => {
    // Nothing navigates before this click: the tab is looked for on the page where the walk
    // through the menu ended. Moving either test, or the last entry of the navigation, affects it.
    await office.click('[data-open-tab="tables"]');
    for (const name of ['A1', 'A2']) {
      await office.click('[data-open-table=""]');
      await office.fill('.modal [name="name"]', name);
      await office.getByRole('button', { name: 'Save', exact: true }).click();
      await office.locator('.name-button', { hasText: name }).waitFor();
    }
    // The page may read the clipboard only with this permission, and the address of the table is
    // taken from there, just as an owner would copy it.
    await office.context().grantPermissions(['clipboard-read', 'clipboard-write']);
    await office.locator('.name-button', { hasText: 'A1' }).click();
    await Promise.all([saved('Table ordering URL copied.'), office.click('[data-copy-code]')]);
    tableAddress = await office.evaluate(() => navigator.clipboard.readText());
    // The dialog of the table is closed before the next steps need the page behind it.
    await office.keyboard.press('Escape');

    // The printer is set up before anything is sold, so it is in place for the orders of the later
    // tests.
    await addKitchenPrinter(office);

    await goTo(office, 'classic/payment-methods');
    await office.getByRole('button', { name: 'Add method' }).click();
    await office.fill('.modal [name="name"]', 'GoPay');
    await office.selectOption('.modal [name="type"]', { label: 'QR payment' });
    await office.click('.modal [type="submit"]');
    await Promise.all([
      saved('Payment methods saved.'),
      office.getByRole('button', { name: 'Save payment methods' }).click(),
    ]);

    await goTo(office, 'classic/employees');
    await office.click('[data-new-employee]');
    // The role is made from inside the form of the employee. That form is then opened again, and
    // the new role is chosen in it by its label.
    await office.getByRole('button', { name: 'Create role' }).click();
    await office.fill('.modal [name="name"]', 'Kasir');
    await office.getByRole('button', { name: 'Select all' }).first().click();
    await Promise.all([saved('Role saved.'), office.getByText('Save role').click()]);
    await office.click('[data-new-employee]');
    const person = { ...cashier, first_name: 'Dewi', last_name: 'Anggraini', confirm_password: cashier.password };
    await fill(office, '.modal', person);
    await office.selectOption('.modal [name="role_profile_id"]', { label: 'Kasir' });
    await office.click('.modal [type="submit"]');
    await office.click('[data-done]');
  });

  test('for those who come again: a card that holds money, its first member, and a coupon', async () => {
    await goTo(office, 'classic/member-cards');
    await office.getByRole('main').getByRole('button', { name: 'Add' }).click();
    await office.fill('.modal [name="name"]', 'Kartu Warung');
    // The card has to hold money, because a later test tops it up with 100.000 and the lunch is
    // paid from it.
    await office.getByRole('switch', { name: 'Support stored value' }).click();
    await Promise.all([saved('Member card saved.'), office.click('.modal [type="submit"]')]);
    // Its plans open after that.
    await office.locator('.modal').waitFor();
    // The dialog that opened by itself is closed, and its disappearance awaited, before the next
    // page is asked for.
    await office.keyboard.press('Escape');
    await office.locator('.modal').waitFor({ state: 'detached' });
    await goTo(office, 'classic/member-management');
    await addRecord('members', { name: 'Rini Hapsari', _phone_number: '81255500077' });
    await goTo(office, 'classic/coupons');
    await office.click('[data-add-coupon]');
    // Ten percent off, valid from the first to the last minute of the day, so the result doesn't
    // depend on the hour at which the test runs.
    await fill(office, '#coupon-form', { value: '10', start_time: '00:00', end_time: '23:59' });
    await Promise.all([saved('Coupon saved.'), office.click('.modal [type="submit"]')]);
    // The code isn't typed by the test but read from the list, and kept for the payment of the
    // lunch.
    coupon = await office.innerText('#main-content .code');
  });

  test('the cashier opens the register, and fills the card of the member', async () => {
    ({ register } = await program.tablet());
    await signInWith(register, cashier);
    await goTo(register, '#pos/shift');
    // The keypad takes one digit at a time, so 200.000 is six presses. This opening cash is the
    // first part of what the drawer must hold at the end.
    for (const digit of '200000') await register.click(`[data-shift-cash-key="${digit}"]`);
    await register.click('[data-shift-cash-start]');
    await register.locator('[data-shift-cash-end]').waitFor();

    await goTo(register, '#pos/members');
    await register.click('[data-member-wallet]');
    await register.selectOption('[name="card_type_id"]', { label: 'Kartu Warung' });
    await register.getByRole('button', { name: 'Issue card' }).click();
    await register.click('[data-wallet-topup]');
    // The top-up counts as cash in the drawer at the close of the shift, but not as a sale: the
    // sales of the day are 101.750 without it.
    await register.fill('.modal [name="amount"]', '100.000');
    await register.getByRole('button', { name: 'Continue to checkout' }).click();
    await register.click('[data-topup-key="pay"]');
    await register.click('[data-topup-close]');
  });

  test('a guest orders by phone, the kitchen cooks it, and GoPay pays it', async () => {
    phone = await program.window({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });
    await phone.goto(tableAddress);
    await leaveAsGuest(phone);
    // The first dish goes into the order with one press. The second has sizes, so its press opens
    // a dialog in which one has to be chosen.
    const dish = (name: string) => phone.locator('.dish', { hasText: name }).first().locator('[data-add]');
    await dish('Nasi Goreng').click();
    await dish('Es Kopi Susu').click();
    await phone.selectOption('#guest-modal select', { label: 'Besar · Rp23.000' });
    await phone.getByRole('button', { name: 'Add to order' }).click();
    await phone.click('#guest-cart-button');
    await phone.fill('[name="guest_name"]', 'Tono');
    await phone.click('[data-tray="send"]');
    // The request must have reached the service before the cashier looks for it under the name of
    // the guest.
    await phone.getByRole('heading', { name: 'Awaiting cashier approval' }).waitFor();
    await goTo(register, '#pos/messages');
    await answerRequest(register, 'Tono', 'approved');
    await register.click('#close-order');

    // The board opens as a new page in the context of the office, and so shares its session and
    // needs no sign-in of its own.
    const kitchen = await office.context().newPage();
    await kitchen.goto(`${program.sandbox.browserUrl}/kitchen.html`);
    await kitchen.locator('.board-order', { hasText: 'Es Kopi Susu · Besar' }).waitFor();
    // After each press the button of the next step has to appear before the loop goes on. The last
    // pass only waits for "Complete" and doesn't press it, so the order is ready but not completed
    // when it is paid.
    for (const [step, next] of [
      ['Start preparing', 'Mark ready'],
      ['Mark ready', 'Complete'],
    ] as const) {
      await pressOnBoard(kitchen, '.board-order', step);
      await kitchen.getByRole('button', { name: next }).waitFor();
    }
    // The phone shows its orders before the payment starts. "Paid" then has to appear there
    // without a reload by the test.
    await phone.click('[data-outcome="orders"]');

    await openTable('A1');
    await register.getByRole('button', { name: 'Pay', exact: true }).click();
    await register.getByRole('button', { name: 'Others' }).click();
    await register.getByRole('button', { name: 'GoPay' }).click();
    await register.click('[data-checkout-key="pay"]');
    await phone.locator('.order').getByText('Paid', { exact: true }).waitFor();
  });

  test('another takes a combo away and pays in cash', async () => {
    await goTo(register, '#pos/tables');
    await register.getByRole('button', { name: 'Take Away', exact: true }).click();
    await register.getByRole('button', { name: 'Add items' }).click();
    await chooseProduct(register, 'Paket Pagi');
    // The smaller size would cost 6.000 and the larger one 8.000. The combo counts with 6.000 in
    // the final cost, together with 11.000 for the Nasi Goreng.
    await register.locator('.combo-tile', { hasText: 'Es Kopi Susu' }).click();
    await register.getByRole('button', { name: 'Confirm' }).click();
    await register.getByRole('button', { name: 'Pay', exact: true }).click();
    await payInCash(register, '50000');
    // 50.000 given for a combo of 35.000 leaves 15.000.
    await register.locator('.change-due', { hasText: 'Rp15.000' }).waitFor();
  });

  test('the member has lunch, with a coupon and from her card', async () => {
    await goTo(register, '#pos/tables');
    await register.getByRole('button', { name: 'Dine In', exact: true }).click();
    // The lunch menu is chosen before the table is opened, so that the dish comes into the ticket
    // at the lower price.
    await register.selectOption('#cashier-multi-menu', { label: 'Makan Siang' });
    await openTable('A2');
    await register.getByRole('button', { name: 'Choose member' }).click();
    await register.locator('.member-tile', { hasText: 'Rini' }).click();
    await chooseProduct(register, 'Pisang Goreng');
    await register.getByLabel('Boba').check();
    await register.getByRole('button', { name: 'Add to order' }).click();
    await register.getByRole('button', { name: 'Pay', exact: true }).click();
    await register.click('[data-checkout-action="coupon"]');
    // The coupon is redeemed before the card is chosen, so the card is charged the reduced amount.
    await register.fill('[name="code"]', coupon);
    await register.getByRole('button', { name: 'Redeem code' }).click();
    // 15.000, a tenth less at lunch, with a topping of 4.000, and all a tenth less with the coupon.
    await register.locator('.checkout-reference-bill .total', { hasText: 'Rp15.750' }).waitFor();
    await register.getByRole('button', { name: 'Member Card', exact: true }).click();
    await register.click('.card-list [data-card]');
    await register.click('[data-card-key="confirm"]');
    await register.click('[data-checkout-key="pay"]');
    await register.locator('#payment-form').waitFor({ state: 'detached' });
  });

  test('the shift is closed, and the day has the same figures wherever they stand', async () => {
    await goTo(register, '#pos/shift');
    // 200.000 at the opening, 100.000 for the card of the member and 35.000 for the combo make
    // 335.000. What was paid by GoPay or from the card adds nothing to the drawer.
    await register.locator('.drawer-cash', { hasText: 'Rp335.000' }).waitFor();
    await register.click('[data-shift-cash-end]');
    await register.getByRole('button', { name: 'Close shift' }).click();
    await register.locator('[data-shift-cash-start]').waitFor();

    await goTo(office, 'dashboard');
    // Finds an amount beside its label in either of the two layouts that the pages use. The amount
    // has to match in full, and since the lookup happens at each call, the same helper serves
    // every page opened below.
    const figure = (label: string, amount: string) =>
      office.locator('.metric, dl > div', { hasText: label }).getByText(amount, { exact: true }).first().waitFor();
    // 51.000 from the guest with the phone (28.000 and 23.000), 35.000 for the combo and 15.750
    // for the lunch make 101.750.
    await figure('Sales', 'Rp101.750');
    await figure('Receipts', 'Rp101.750');
    await figure('New Members', '1');
    // The phone order costs 11.000 and 8.000, the combo 11.000 and 6.000, and the Pisang Goreng
    // 5.000, which makes 41.000. The topping was saved without a cost.
    await figure('Cost of Sales', 'Rp41.000');
    await office.click('[data-dashboard-view="statistics"]');
    await figure('Net item sales', 'Rp101.750');
    await figure('COGS', 'Rp41.000');
    await office.locator('.breakdown li', { hasText: 'GoPay' }).waitFor();
    await goTo(office, 'reports/daily-sales');
    const total = office.locator('.report-totals');
    // The third amount is what remains of the sales after the cost: 101.750 less 41.000 is 60.750.
    for (const amount of ['Rp101.750', 'Rp41.000', 'Rp60.750']) await total.getByText(amount).first().waitFor();
    await goTo(office, 'reports/transaction');
    await total.getByText('Rp101.750').first().waitFor();
    await goTo(office, 'pnl');
    await figure('Net item sales', 'Rp101.750');
    await figure('COGS', 'Rp41.000');
    await figure('Net operating result', 'Rp60.750');
    await goTo(office, 'classic/member-management');
    // The row of the member carries the amount of her lunch, not the 84.250 that a card of 100.000
    // has left after it.
    await office.locator('tr', { hasText: 'Rini Hapsari' }).getByText('Rp15.750').waitFor();
  });

  // Expects the office to be on a page with a button for this kind of record. It returns once the
  // form is gone, so that records can be added one after another without the next click landing on
  // the old form.
  async function addRecord(kind: string, fields: Record<string, string>): Promise<void> {
    await office.locator(`[data-new-resource="${kind}"]`).first().click();
    await fill(office, '#resource-form', fields);
    await office.click('#save-resource');
    await office.locator('#resource-form').waitFor({ state: 'detached' });
  }

  // Goes by way of the floor each time, so it works from any page of the register. The wait for a
  // product shows that the table is open for ordering.
  async function openTable(name: string): Promise<void> {
    await goTo(register, '#pos/tables');
    await register.locator('.floor-table', { hasText: name }).click();
    await register.locator('.product-card').first().waitFor();
  }

  // The tests above may use this constant although it is declared below them, because they run
  // only after the body of the suite has finished.
  const saved = (text: string) => office.locator('.toast', { hasText: text }).waitFor();
});

/**
 * The form is only a prefix of the selector, so a dialog such as ".modal" does as well. Fields are
 * filled one after another in the order of the object, and a name that isn't there fails the test.
 */
async function fill(page: Page, form: string, fields: Record<string, string>): Promise<void> {
  for (const [name, value] of Object.entries(fields)) await page.fill(`${form} [name="${name}"]`, value);
}

describe('a business that has only just signed up', () => {
  const mails: Mail[] = [];
  const program = useProgram({ onMail: mail => mails.push(mail) });
  let office: Page;
  let tablet: Tablet;
  let menu: string;
  let table: string;

  /** As the office asks. */
  async function ask<Data>(method: 'GET' | 'POST', path: string, data?: object): Promise<Data> {
    // Requests made through the page share the cookies of its browser context. The sign-up below
    // therefore also signs in the office page that is opened later. A refusal fails at once with
    // the text of the reply.
    const reply = await office.request.fetch(`${program.sandbox.browserUrl}${path}`, { method, ...(data && { data }) });
    assert.ok(reply.ok(), `${method} ${path}: ${await reply.text()}`);
    return (await reply.json()).data;
  }

  // The order matters: the account has to be verified before it creates an outlet, the dish and
  // the tables need the id of that outlet, and tax, promotion and printer have to be in place
  // before the first sale.
  before(async () => {
    office = await program.desktop();
    const company = { company_name: 'PT Warung Ani', brand_name: 'Warung Ani', business_type: 'fnb' };
    await ask('POST', '/auth/signup', { ...owner, ...company, name: 'Ani Lestari', phone: '+62 812 5550 1234' });
    await ask('POST', '/auth/verify-email', { email: owner.email, otp: /\d{6}/.exec(mails.at(-1)!.text)![0] });
    const store = await ask<Store>('POST', '/api/resources/stores', { name: 'Kemang', timezone, active: true });
    const own = { store_id: store.id };
    const cake = { ...own, name: 'Kue Lapis', sell_price: 100_000, tax_mode: 'on', is_for_sale: true };
    await ask('POST', '/api/resources/items', cake);
    const tables = ['A1', 'A2'].map(name => ({ ...own, name, capacity: 4, active: true }));
    // Both tables are created at the same time, but the results keep the order of the names. The
    // code therefore belongs to A1, which is for the guest with the phone, while A2 is left for
    // the register.
    const [{ code }] = (await Promise.all(tables.map(row => ask<Table>('POST', '/api/resources/tables', row)))) as [
      Table,
      Table,
    ];
    menu = `${program.sandbox.browserUrl}/menu/${store.public_id}`;
    table = `${menu}?table=${code}`;

    await office.goto(`${program.sandbox.browserUrl}/app#catalog`);
    await office.click('[data-open-tab="fees"]');
    await office.click('[data-new-tax]');
    await fill(office, '#resource-form', { name: 'PB1', value: '10' });
    await office.click('#save-resource');
    await office.locator('#resource-form').waitFor({ state: 'detached' });
    await goTo(office, 'classic/promotions');
    await office.getByText('Add promotion').click();
    // A fifth off every dish for the whole day. With the tax of ten percent, a cake of 100.000
    // comes to 80.000 and 8.000 of tax, 88.000 in all.
    await fill(office, '#promotion-form', { name: 'Pembukaan', value: '20', start_time: '00:00', end_time: '23:59' });
    await office.check('[name="item_selection"][value="all"]');
    await office.click('.modal [type="submit"]');
    await office.locator('#promotion-form').waitFor({ state: 'detached' });
    await addKitchenPrinter(office);

    tablet = await program.tablet();
    // No cashier is created in this suite, so the owner signs in at the register.
    await signInWith(tablet.register, owner);
  });

  test('sells at the counter, at a table and for delivery', async () => {
    const { register } = tablet;
    await begin('Take Away');
    await register.getByRole('button', { name: 'Discount' }).click();
    // The digits make 10, which is taken as a percentage: 8.000 off the 80.000 that the promotion
    // has left.
    for (const digit of '10') await register.click(`[data-key="${digit}"]`);
    await register.getByRole('button', { name: 'Apply discount' }).click();
    await register.locator('.ticket-total', { hasText: 'Rp79.360' }).waitFor();
    await register.getByRole('button', { name: 'Pay', exact: true }).click();
    await payInCash(register, '80000');
    await register.locator('.change-due', { hasText: 'Rp640' }).waitFor();

    await goTo(register, '#pos/tables');
    await register.getByRole('button', { name: 'Dine In', exact: true }).click();
    await register.locator('.floor-table', { hasText: 'A2' }).click();
    await addCake();
    await register.click('#review-order');
    // The floor coming back shows that the order has been sent and that the register is ready for
    // the next one.
    await register.locator('.floor-table').first().waitFor();

    await begin('Delivery');
    await register.getByPlaceholder('Recipient name').fill('Budi');
    await register.getByPlaceholder('Delivery address').fill('Jalan Kali Pasir 7');
    await register.click('#review-order');
    await register.locator('.floor-table').first().waitFor();
  });

  test('takes orders by the code of a table, and for pickup from its online store', async () => {
    // The two addresses differ only in the code of the table. With it the order is for a table,
    // and without it for pickup, which appears among the orders as "Take Away".
    for (const [guest, address] of [
      ['Tono', table],
      ['Sari', menu],
    ] as const) {
      const phone = await program.window({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });
      await phone.goto(address);
      await leaveAsGuest(phone);
      await choose(phone, 'Kue Lapis');
      await send(phone, guest);
      await phone.getByRole('heading', { name: 'Awaiting cashier approval' }).waitFor();
      await goTo(tablet.register, '#pos/messages');
      await answerRequest(tablet.register, guest, 'approved');
      await tablet.register.click('#close-order');
    }
  });

  test('has each dish once on its bill and in the kitchen, and its tax right to the rupiah', async () => {
    const orders = await ask<Order[]>('GET', '/api/orders');
    // Each order becomes one line of text, and the lines are sorted before they are compared, so
    // the order in which the service lists them doesn't matter. The type, the number of lines, the
    // discount, the first fee and the total have to agree together.
    const figures = orders.map(({ sales_type_name, lines, discount_total, fees, grand_total }) => {
      return [sales_type_name, lines.length, discount_total, fees[0]?.amount, grand_total].join(' ');
    });
    // A fifth less for everybody, and a tenth less of that at the counter.
    assert.deepEqual(figures.sort(), [
      'Delivery 1 20000 8000 88000',
      'Dine In 1 20000 8000 88000',
      'Dine In 1 20000 8000 88000',
      'Take Away 1 20000 8000 88000',
      'Take Away 1 28000 7360 79360',
    ]);
    // Five orders give six papers: one for each order in the kitchen, and one more from the
    // built-in printer. Comparing the exact number of kitchen papers catches a dish that was
    // printed twice as well as one that was not printed.
    const papers = await allPapers(tablet, orders.length + 1);
    assert.equal(papers.filter(printer => printer !== 'Built-in printer').length, orders.length, papers.join());
  });

  // Leaves the register with one cake in a new ticket of the given type, not yet sent. The caller
  // adds what the type needs, such as the address of a delivery, and then pays or sends it.
  async function begin(type: string): Promise<void> {
    await goTo(tablet.register, '#pos/tables');
    await tablet.register.getByRole('button', { name: type, exact: true }).click();
    await tablet.register.getByRole('button', { name: 'Add items' }).click();
    await addCake();
  }

  // The wait for the line makes sure that the cake is in the ticket before a caller goes on to a
  // discount or a payment.
  async function addCake(): Promise<void> {
    await chooseProduct(tablet.register, 'Kue Lapis');
    await tablet.register.getByRole('button', { name: 'Add to order' }).click();
    await tablet.register.locator('.ticket-line', { hasText: 'Kue Lapis' }).waitFor();
  }
});

/**
 * Both suites call this with their own office page. It searches the network and takes the first
 * printer found, so the sandbox has to offer at least one.
 */
async function addKitchenPrinter(office: Page): Promise<void> {
  await goTo(office, 'classic/printer-settings');
  await office.getByText('Kitchen Print').click();
  await office.getByRole('button', { name: 'Wi-Fi / LAN' }).click();
  await office.click('[data-lan-find]');
  await office.getByRole('button', { name: 'Use this printer' }).first().click();
  await office.getByRole('button', { name: 'Save printer' }).click();
  await office.getByRole('button', { name: 'Done' }).click();
}
