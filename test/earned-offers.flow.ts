/*
 * Tries an automatic offer whose condition is a paid Cappuccino on the same day, first with a
 * network and then without one. The set-up posts the promotion, picks a member and opens the
 * register, whose frame and device both tests share. Sales are made inside the register's page and
 * told apart by their notes; discounts are then read from the register's state and from the
 * service. The tests depend on their order: the coffee paid in the first is what earns the
 * discount in the second.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { Member, Order, Promotion } from '../src/shared/records';
import { eventually, useProgram } from './program';
import { askService, openLocalRegister, serviceRows } from './register';

const [ESPRESSO, CAPPUCCINO] = [5, 3];

describe('an offer for members who have bought something today, on a register with its own database', () => {
  const program = useProgram();
  let device: Page;
  let register: Frame;
  let member: string;

  before(async () => {
    const [like] = await serviceRows<Promotion & { store_name?: string }>(program, '/api/promotions');
    // The id and the store's name are dropped so that the rest can be posted as a new promotion.
    // Where the later spreads name the same field, they win over this template.
    const { id: _id, store_name: _name, ...usual } = like!;
    const offer = { name: 'Second visit', value: 50, item_ids: [ESPRESSO], auto_apply: true };
    // With all seven weekday numbers and nearly the whole day allowed, the result hardly depends
    // on when the test runs.
    const hours = { weekdays: '0,1,2,3,4,5,6', start_time: '00:00', end_time: '23:59' };
    const condition = { qualification_type: 'same_day_paid_item', qualifying_item_ids: [CAPPUCCINO] };
    await askService(program, 'POST', '/api/promotions', { ...usual, ...offer, ...hours, ...condition });
    const members = await serviceRows<Member>(program, '/api/resources/members');
    // A missing discount type counts as 'none'. A card with a discount of its own could blur the
    // exact amounts compared below.
    member = String(members.find(({ card_discount_type = 'none' }) => card_discount_type === 'none')!.id);
    ({ device, register } = await openLocalRegister(program, 'hendra'));
  });

  /** Orders one to take away. Answers what the ticket said of the offer. */
  const order = (notes: string, item_id: number, member_id = '') =>
    register.evaluate(
      async ({ notes, item_id, member_id }) => {
        // This runs in the register's page, where the variables of the test don't exist, so the
        // three values come in as an argument.
        const { state, ticket } = globalThis.operations;
        await ticket.changeTicketChannel('pickup');
        location.hash = '#pos/catalog';
        // Changing the hash doesn't wait for the screen, so this looks every 20 ms until the
        // ticket is drawn.
        while (!document.querySelector('.cashier-ticket')) await new Promise(done => setTimeout(done, 20));
        const { name, sell_price } = state.posData!.items.find(({ id }) => id === item_id)!;
        Object.assign(state.cartMeta, { notes, member_id });
        ticket.paintCartPanel();
        state.cart.push({ item_id, name, quantity: 1, unitPrice: sell_price });
        ticket.refreshCart();
        // Read before the order is submitted, while the ticket is still this sale's. Without such
        // a message the answer is ''.
        const said = document.querySelector('.cashier-ticket .missing')?.textContent ?? '';
        await ticket.submitOrder();
        return said;
      },
      { notes, item_id, member_id },
    );
  // Orders without notes, and the coffee, drop out here. The notes become keys, so two orders with
  // the same notes would show up as one.
  const discounts = (orders: Order[]) =>
    Object.fromEntries(
      orders
        .filter(({ notes }) => notes?.startsWith('offer'))
        .map(({ notes, discount_total }) => [notes, discount_total]),
    );
  const here = async () => discounts(await register.evaluate(() => globalThis.operations.state.posData!.orders));
  const atService = async () => discounts(await serviceRows<Order>(program, '/api/orders'));

  test('stops no sale: with a network, the service says who has earned it', async () => {
    await order('coffee', CAPPUCCINO, member);
    await order('offer, nobody', ESPRESSO);
    await order('offer, before', ESPRESSO, member);
    // The coffee is placed but not yet paid, so the member gets as little as the sale without a
    // member. An order that hasn't arrived leaves its key out, which keeps this waiting too.
    await eventually(atService, { 'offer, nobody': 0, 'offer, before': 0 });
    const coffee = (await serviceRows<Order>(program, '/api/orders')).find(({ notes }) => notes === 'coffee')!;
    const payment = { method_key: 'cash', amount: coffee.grand_total };
    await askService(program, 'POST', `/api/orders/${coffee.id}/payments`, payment);

    await order('offer, earned', ESPRESSO, member);
    const all = { 'offer, nobody': 0, 'offer, before': 0, 'offer, earned': 9_000 };
    // Compared at once, without `eventually`: the discount has to be in the register's state as
    // soon as the order is submitted.
    assert.deepEqual(await here(), all);
    await eventually(atService, all);
    assert.deepEqual(program.sandbox.changedTotals(), []);
  });

  test('stops none without a network either, and the ticket says what it goes without', async () => {
    await device.locator('#no-network').check();
    // The register has to notice the lost network by itself. A sale before that could still count
    // on the service.
    await register.waitForFunction(() => globalThis.operations.state.offlineMode.active);
    assert.equal(await order('offer, nobody away', ESPRESSO), '');
    assert.match(await order('offer, earned away', ESPRESSO, member), /^Second visit can't be checked/);
    const { 'offer, nobody away': nobody, 'offer, earned away': earned } = await here();
    assert.deepEqual([nobody, earned], [0, 0]);

    await device.locator('#no-network').uncheck();
    // The sale made at 0 gets its 9,000 once the service has it. After that the register has to
    // take over the service's amounts, so `here` is asked repeatedly against one reading of them.
    await eventually(async () => (await atService())['offer, earned away'], 9_000);
    await eventually(here, await atService());
  });
});
