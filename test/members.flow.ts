/*
 * Takes member cards through issue, top-up, correction, points and payment, with replies lost on
 * the way, and compares the screens with the wallet that the service reports. The first three
 * tests are one story on a shared page: the setup makes a card type and two plans, the first test
 * issues the card, and the later ones build on its balance and on the dialogs left open. They must
 * therefore run in order. The last two work with other members on pages of their own.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import type { MemberWallet, Order, ShiftSummary, TopupPlan } from '../src/shared/records';
import { goTo, openOffice } from './office';
import { useProgram } from './program';
import { askService, openRegister, serviceRows } from './register';

const DAMAR = 4;

describe("a member's card", () => {
  const program = useProgram();
  let page: Page;
  let card: { id: number };
  let right: { id: number };

  const wallet = () => askService<MemberWallet>(program, 'GET', `/api/members/${DAMAR}/wallet?store_id=1`);
  // Gives the balance of the last card in the wallet and the member's points. The tests count on
  // the newly issued card being last.
  const held = async () => {
    const { member, cards } = await wallet();
    return [cards.at(-1)!.balance, member.points_balance];
  };
  // The same text may stand in more than one toast, and Playwright refuses to wait on a locator
  // with several matches; hence `first`.
  const notice = (text: string) => page.locator('#toast-stack').getByText(text).first().waitFor();

  const closeDialog = async () => {
    await page.keyboard.press('Escape');
    // The next step may open a dialog again, so the old one must be gone before a locator can find
    // its fields.
    await page.locator('.modal').waitFor({ state: 'detached' });
  };

  before(async () => {
    const post = <T>(path: string, body: object) => askService<T>(program, 'POST', path, body);
    const look = { discount_type: 'none', prepaid_enabled: true, active: true, store_ids: [] };
    card = await post('/api/member-cards', { name: 'Kartu Pagi', ...look });
    // Both plans cost 200.000 and differ in credit and bonus. Correcting one to the other thus
    // moves the card by 20.000 and the points by 15, while the cash taken stays the same.
    const plan = { pay_amount: 200_000, card_type_ids: [card.id], active: true };
    await post('/api/member-topup-plans', { ...plan, credit_amount: 210_000, bonus_points: 5 });
    await post('/api/member-topup-plans', { ...plan, credit_amount: 230_000, bonus_points: 20 });
    const plans = await serviceRows<TopupPlan>(program, '/api/member-topup-plans');
    // The right plan is found by its credit, as both belong to the new card type.
    right = plans.find(made => made.card_type_ids!.includes(card.id) && made.credit_amount === 230_000)!;

    page = await program.desktop();
    const { email, password } = program.sandbox.accounts[0]!;
    // Requests made through the page share its cookies, so the app opens already signed in.
    await page.request.post(`${program.sandbox.browserUrl}/auth/login`, { data: { email, password } });
    await page.goto(`${program.sandbox.browserUrl}/app#pos/members`);
    const outlet = page.locator('[data-login-outlet="1"]');
    // Either the members or the choice of outlet comes up. `isVisible` doesn't wait, so one of
    // them has to be there before it is asked.
    await page.locator('.member-tile').first().or(outlet).first().waitFor();
    if (await outlet.isVisible()) await outlet.click();
  });

  test('is handed out, filled once although the reply gets lost, and corrected', async () => {
    await page.locator('#cashier-member-search').fill('DAMAR');
    await page.locator(`[data-pos-member="${DAMAR}"]`).click();
    await page.locator('.member-panel h2').getByText('Damar Senja').waitFor();
    await page.locator('[data-member-wallet]').click();
    await page.locator('[name="card_type_id"]').selectOption(String(card.id));
    await Promise.all([notice('Member card issued.'), page.getByRole('button', { name: 'Issue card' }).click()]);
    const { cards, member } = await wallet();
    // The member may have points already, so later checks add to this figure.
    const points = member.points_balance!;
    const cardId = cards.at(-1)!.id;

    const pay = async () => {
      // Index 1 has to be the plan with 210.000 credit, the wrong one that is corrected later.
      await page.locator('[name="plan"]').selectOption({ index: 1 });
      await page.getByRole('button', { name: 'Continue to checkout' }).click();
      // The keys make 250000, so a plan of 200.000 leaves the 50.000 change checked below.
      for (const key of ['2', '5', '00', '00']) await page.locator(`[data-topup-key="${key}"]`).click();
      await page.locator('[data-topup-key="pay"]').click();
    };
    // Two replies are lost because the page asks again by itself: with one loss, as in the tablet
    // test below, the top-up still completes. Only after the second does the cashier get the
    // notice of doubt.
    program.sandbox.addFault({ match: `^POST /api/members/${DAMAR}/topups$`, cut: 'after', times: 2 });
    await page.locator(`[data-wallet-topup="${cardId}"]`).click();
    await Promise.all([notice('this may have been recorded'), pay()]);
    // Whoever closes the dialog and begins again hears what the card holds, and books it once.
    await closeDialog();
    await page.locator('[data-member-wallet]').click();
    await page.locator(`[data-wallet-topup="${cardId}"]`).click();
    await page.getByText('may have been recorded: the card now holds Rp210.000').waitFor();
    await pay();
    await page.getByText('Top-up complete').waitFor();
    assert.match(await page.locator('.topup-done .change dd').innerText(), /50\.000/);
    await page.locator('[data-topup-close]').click();
    // Three requests reached the service, yet the card holds 210.000 and not a multiple of it, and
    // the bonus of 5 came once.
    assert.deepEqual(await held(), [210_000, points + 5]);

    await page.locator('[data-member-wallet]').click();
    await page.locator('[data-pos-operation="wallet-controls"]').click();
    await page.locator('[data-pos-operation="topup-correct"]').first().click();
    await page.locator('[name="plan"]').selectOption(String(right.id));
    await page.locator('[name="reason"]').fill('Paket keliru');
    await page.locator('[name="checked"]').check();
    await Promise.all([
      notice('Top-up correction recorded.'),
      page.getByRole('button', { name: 'Record correction' }).click(),
    ]);
    await page.getByText('Paket keliru').waitFor();
    // The correction replaces the first plan's credit and bonus: 210.000 becomes 230.000, and 5
    // points become 20 instead of 25.
    assert.deepEqual(await held(), [230_000, points + 20]);
    const summary = `/api/register-shift-summary?store_id=1&start_time=${Date.now() - 3_600_000}`;
    const { cash_topups } = await askService<ShiftSummary>(program, 'GET', summary);
    // Looks back one hour. Neither the repeated request nor the correction may add to the 200.000
    // in cash.
    assert.equal(cash_topups, 200_000);
  });

  test('belongs to somebody who gets points once, though the reply is lost and the dialog closed', async () => {
    const before = (await wallet()).member.points_balance!;
    const give = async () => {
      await page.locator('[data-member-gift-points]').click();
      await page.locator('#member-point-gift-form [name="points"]').fill('25');
      await page.locator('#member-point-gift-form [name="reason"]').selectOption({ index: 1 });
      await page.getByRole('button', { name: 'Confirm' }).click();
    };
    // The first test leaves the wallet open, and it would lie over the button for gifts.
    await closeDialog();
    program.sandbox.addFault({ match: `^POST /api/members/${DAMAR}/gifts$`, cut: 'after', times: 2 });
    await give();
    await page.locator('.form-failure').getByText('this may have been recorded').waitFor();
    await closeDialog();
    // The same gift is entered again from a fresh dialog. It must be taken as the one already
    // booked, so the points rise by 25 and not by 50.
    await Promise.all([notice('Points gifted.'), give()]);
    assert.equal((await wallet()).member.points_balance, before + 25);

    await page.locator('[data-member-wallet]').click();
    // One lost reply here, so the page is expected to get through without a second press.
    program.sandbox.addFault({ match: `^POST /api/members/${DAMAR}/points/clear$`, cut: 'after', times: 1 });
    await page.locator('[data-wallet-clear]').click();
    await Promise.all([notice('Member points cleared.'), page.locator('[data-answer="yes"]').click()]);
    await page.locator('[data-wallet-clear]').waitFor({ state: 'detached' });
  });

  test('pays a bill, and its history adds up to what is left', async () => {
    const lines = [{ item_id: 1, quantity: 2, variant_ids: [], toppings: [] }];
    const bill = { store_id: 1, channel: 'dine_in', sales_type_id: 1, member_id: DAMAR, lines };
    const { id, grand_total } = await askService<Order>(program, 'POST', '/api/orders', bill);
    // The account of the card is needed to pay, not the card type that `card` holds.
    const member_card_account_id = (await wallet()).cards.at(-1)!.id;
    await askService(program, 'POST', `/api/orders/${id}/payments`, {
      method_key: 'member_card',
      amount: grand_total,
      member_id: DAMAR,
      member_card_account_id,
    });
    const [balance] = await held();
    assert.equal(balance, 230_000 - grand_total);

    // The wallet is opened anew, so that its history includes the payment made past this page.
    await page.keyboard.press('Escape');
    await page.locator('[data-member-wallet]').click();
    await page.locator(`[data-wallet-history="${member_card_account_id}"]`).click();
    const history = page.locator('.wallet-history td[data-title="Stored value"]');
    await history.first().waitFor();
    const amounts = await history.allInnerTexts();
    // Keeps digits and the minus sign, so "Rp210.000" counts as 210000 and an amount with a hyphen
    // is subtracted. A typographic minus would be dropped and turn the amount positive.
    const sum = amounts.reduce((total, text) => total + Number(text.replace(/[^\d-]/g, '')), 0);
    // The count of 4 guards against rows that cancel each other out, which the sum alone wouldn't
    // show.
    assert.deepEqual([amounts.length, sum], [4, balance]);
  });

  test('shows its new balance and points in the list of customers at once', async () => {
    const ELOK = 5;
    const office = await openOffice(program, 'ratna');
    await goTo(office, '#customers');
    await office.locator(`[data-member-wallet="${ELOK}"]`).click();
    await office.locator('[data-wallet-topup]').first().click();
    await office.locator('.modal [name="amount"]').fill('70.000');
    await office.getByRole('button', { name: 'Continue to checkout' }).click();
    await office.locator('[data-topup-key="pay"]').click();
    await office.locator('[data-topup-close]').click();
    // The row is looked up at each use, so it is found again when the list is drawn anew. The page
    // isn't reloaded in between.
    const row = office.locator('tr', { has: office.locator(`[data-member-wallet="${ELOK}"]`) });
    await row.getByText('Rp1.090.000').waitFor();

    await row.locator('[data-member-wallet]').click();
    await office.locator('[data-wallet-clear]').click();
    await office.locator('[data-answer="yes"]').click();
    // The old points figure must leave the row once the points are cleared.
    await row.getByText('803').waitFor({ state: 'detached' });
  });

  test('is filled once on a tablet whose reply got lost, and which asks again', async () => {
    const BIMA = 2;
    const read = () => askService<MemberWallet>(program, 'GET', `/api/members/${BIMA}/wallet?store_id=1`);
    // Read before the top-up, so the check is on the difference and not on a fixed balance.
    const before = (await read()).cards[0]!;
    const { register } = await openRegister(program, 'hendra');
    await register.evaluate(() => {
      location.hash = '#pos/members';
    });
    await register.locator(`[data-pos-member="${BIMA}"]`).click();
    await register.locator(`[data-member-topup="${BIMA}"]`).click();
    await register.locator('[name="amount"]').fill('50.000');
    await register.getByRole('button', { name: 'Continue to checkout' }).click();
    // The pay key is pressed once, so the request that completes the top-up after this loss comes
    // from the page itself.
    program.sandbox.addFault({ match: `^POST /api/members/${BIMA}/topups$`, cut: 'after', times: 1 });
    await register.locator('[data-topup-key="pay"]').click();
    await register.getByText('Top-up complete').waitFor();
    await register.locator('[data-topup-close]').click();
    const { balance, transactions } = (await read()).cards[0]!;
    // The balance alone could hide a second entry, so entries of this amount are counted too. This
    // needs a history without an earlier one of 50.000.
    const filled = transactions!.filter(({ amount }) => amount === 50_000);
    assert.deepEqual([balance - before.balance, filled.length], [50_000, 1]);
  });
});
