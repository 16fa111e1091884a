/*
 * Sends writes through the offline queue and checks what they leave behind: the rows of the
 * register data, the reply and, in places, the mutation handed to the device. Most tests chain
 * their steps, so each write builds on what the one before it left. A reply is often the very row
 * kept in the data, which is why a `shift` from opening shows the figures of its closing later on.
 * Several tests edit rows or id mappings by hand between writes, to play the part of the service
 * or of another employee.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { useOfflineChanges } from '../../../tools/testing/offline-changes';
import { usePage } from '../../../tools/testing/page-globals';
import type {
  BookkeepingEntry,
  CashierProfile,
  MemberCardAccount,
  PosData,
  RegisterShift,
  SeasonalPrice,
} from '../../shared/records';
import { state } from '../../shell/state';
import { noteEntry, noteTopup } from '../copy/booked-here';
import { observeServerClock } from '../trusted-clock';

describe('records of the outlet without the service', () => {
  usePage();
  const { device, queue } = useOfflineChanges();
  // Looked up anew at each call: opening a shift puts a new object in `offlineViews`, so a
  // reference kept across writes could go stale.
  const data = (): PosData => state.posData!;
  const views = () => data().offlineViews!;

  test('register settings change part by part', async () => {
    const lobby = [{ id: 'p1' }];
    const before = { printers: { lobby: [] } };
    await queue('PUT /api/cashier-profile', { printers: { lobby } }, { before });
    // `before` is given along with the write and is kept beside the reply's data in `optimistic`,
    // untouched by the merge.
    assert.deepEqual(device.mutations[0]!.optimistic!.before, before);
    const { printers, behavior, print_rules, offline_pending } = state.cashierProfile as CashierProfile;
    // Only `lobby` was sent; `kitchen` and `label` come from the saved profile, as `printers` is
    // merged field by field.
    assert.deepEqual(printers, { lobby, kitchen: [], label: [] });
    assert.deepEqual([behavior.quick_order, print_rules.auto_void_bill, offline_pending], [true, true, true]);
    // The same object, not just an equal one: an edit through one of them has to show in the
    // other.
    assert.equal(state.cashierProfile, data().cashierProfile);

    // The rows run in order on one profile. `checker: true` turns the mode on, `logo` alone says
    // nothing about it and leaves it on, and `checker: 1` turns it off because only `true` counts.
    const template = (lobby: object) => ({ layout: { templates: { lobby } } });
    for (const [lobby, mode] of [
      [{ checker: true }, true],
      [{ logo: true }, true],
      [{ checker: 1 }, false],
    ] as const) {
      await queue('PUT /api/receipt-profile', template(lobby));
      assert.equal(state.cashierProfile!.checker_mode, mode);
    }
    // The merge goes one level into `layout`, so each `templates` replaced the one before and
    // `logo` is gone. `printer` was never sent and becomes an empty object.
    assert.deepEqual(views().receiptProfile, { ...template({ checker: 1 }), printer: {}, offline_pending: true });
  });

  test('a cashier has one shift at a time', async () => {
    const open = (body = {}) => queue<RegisterShift>('POST /api/register-shifts', { opening_cash: '500', ...body });
    // The id and status that were sent are ignored: a new shift gets a negative local id and is
    // open.
    const { data: shift } = await open({ id: 7, status: 'closed' });
    assert.ok(shift.id < 0);
    assert.deepEqual([shift.status, shift.operator_id, shift.opening_cash, shift.end_time], ['open', 3, 500, null]);
    assert.equal(shift.offline_mutation_id, device.mutations[0]!.mutationId);
    // The new shift goes in front of the saved one.
    assert.deepEqual(
      views().registerShifts!.map(({ id }) => id),
      [shift.id, 95],
    );
    await assert.rejects(open(), { code: 'REGISTER_SHIFT_ALREADY_OPEN' });
    // A counted 0 is a real count. It wins over `closing_cash: 9`, and both fields end up as 0.
    await queue(`PATCH /api/register-shifts/${shift.id}/close`, { counted_cash: 0, closing_cash: 9 });
    assert.deepEqual([shift.counted_cash, shift.closing_cash, shift.note, !!shift.end_time], [0, 0, '', true]);

    // The service's row took the place of the next one, while its page still names it as before.
    const { data: next } = await open();
    // The row now has id 96 while the request below still names the local id; the mapping is what
    // leads the close to it.
    state.offlineMode.mappings = { register_shifts: { [next.id]: 96 } };
    views().registerShifts!.splice(0, 1, { ...next, id: 96 });
    await queue(`PATCH /api/register-shifts/${next.id}/close`, { counted_cash: 1 });
    assert.equal(views().registerShifts![0]!.counted_cash, 1);

    // What another employee left behind is not shown to this one.
    views().binding!.userId = 4;
    // The binding no longer fits the user, so opening starts from empty views: the other person's
    // open shift neither blocks this one nor stays in the list.
    await open();
    assert.deepEqual(Object.keys(views()), ['binding', 'registerShifts']);
    assert.equal(views().registerShifts!.length, 1);
    // A shift is open by now too, so this message also shows that the outlet is checked before the
    // open shift.
    await assert.rejects(open({ store_id: 8 }), /Refresh this register before starting a shift/);
  });

  test('a shift that is closed without the service has its figures up to the end', async () => {
    const { data: shift } = await queue<RegisterShift>('POST /api/register-shifts', { opening_cash: 100_000 });
    // Booked before the network went: no copy has them.
    noteTopup(50_000, 50_000, 'cash');
    // Noted only as booked here, not in the books, so the closing has to take it from the notes.
    noteEntry({ id: 12, entry_type: 'expenditure', amount: 7000, payment_method_key: 'cash' });
    await queue('POST /api/pos/bookkeeping/entries', { entry_type: 'income', amount: 1000, source: 'pos' });
    await queue(`PATCH /api/register-shifts/${shift.id}/close`, { counted_cash: 140_000 });
    // 100,000 at opening + 50,000 top-up + 1,000 income - 7,000 expense = 144,000 expected;
    // 140,000 counted leaves -4,000.
    assert.deepEqual([shift.summary!.cash_topups, shift.expected_cash, shift.cash_variance], [50_000, 144_000, -4000]);
  });

  test('an expense stays in the drawer of its shift when the books of the service, which only tell its day, take its place', async () => {
    const { data: shift } = await queue<RegisterShift>('POST /api/register-shifts', { opening_cash: 100_000 });
    const expense = { entry_type: 'expenditure', amount: 7000, source: 'pos', payer_name: 'Toko', memo: 'Gas' };
    // An hour before the shift began: going by its time alone, the row below would fall outside
    // the shift.
    const noon = Number(shift.start_time) - 3_600_000;
    // Two equal expenses, each noted as booked here, so that matching by content has to keep
    // count.
    for (let times = 0; times < 2; times++)
      noteEntry((await queue<BookkeepingEntry>('POST /api/pos/bookkeeping/entries', expense)).data);
    const { entries } = views().bookkeeping!;
    // The service's row takes the place of the older expense, with another id and a time before
    // the shift. Row 30 is one more of the same content.
    entries[1] = { ...expense, id: 31, staff_id: 3, occurred_at: noon } as BookkeepingEntry;
    entries.push({ ...entries[1], id: 30 });
    await queue(`PATCH /api/register-shifts/${shift.id}/close`, { counted_cash: 86_000 });
    // 100,000 - 2 × 7,000 = 86,000. Three rows look alike by now, but only two expenses were
    // booked in this shift.
    assert.deepEqual([shift.expected_cash, shift.cash_variance], [86_000, 0]);
  });

  test('a shift that is closed by a wrong clock ends at the service’s time, with what was taken up to then', async t => {
    // The service is ten minutes ahead of this device.
    const service = Date.now() + 600_000;
    const { boot } = state;
    observeServerClock({ ...boot, epoch_time: service });
    // The observed clock outlives the test, so it is set back for those that follow.
    t.after(() => observeServerClock({ ...boot, epoch_time: Date.now() }));
    const { data: shift } = await queue<RegisterShift>('POST /api/register-shifts', { opening_cash: 100_000 });
    noteTopup(10_000, 10_000, 'cash');
    // Takes the top-up back, so the two add nothing to the drawer.
    noteTopup(-10_000, -10_000, 'cash');
    const [bill] = data().orders;
    const cash = {
      id: 1,
      method: 'cash',
      payment_type: 'cash',
      amount: 10_000,
      status: 'paid',
      create_time: Number(shift.start_time) + 1,
    };
    // The payment is dated one millisecond after the start and belongs to staff member 3, who runs
    // the shift.
    Object.assign(bill!, { payments: [{ ...cash, staff_id: 3 }], update_time: cash.create_time });
    // Lets the clock pass the time of the payment, so that the closing can't come before it.
    await new Promise(done => setTimeout(done, 5));
    await queue(`PATCH /api/register-shifts/${shift.id}/close`, { counted_cash: 110_000 });
    // Both times have to follow the service; the device's own clock would put them some ten
    // minutes lower.
    assert.ok(Number(shift.end_time) > service && device.mutations.at(-1)!.capturedAt > service);
    // 100,000 + 10,000 from the bill, with the top-ups cancelling out, is 110,000.
    assert.deepEqual([shift.expected_cash, shift.cash_variance], [110_000, 0]);
  });

  test('the books add up, also when they were never downloaded', async () => {
    // Without any views the first entry has to set up the books itself.
    delete data().offlineViews;
    const record = (body: object) => queue<BookkeepingEntry>('POST /api/pos/bookkeeping/entries', body);
    const { data: income } = await record({ entry_type: 'income', amount: '1000.1' });
    const { data: cost } = await record({ entry_type: 'expenditure', amount: 250 });
    const { entries, summary } = views().bookkeeping!;
    // Income is named by its category and an expenditure by its expense; the other name stays
    // empty.
    assert.deepEqual([income.category_name, income.expense_name], ['Miscellaneous income', '']);
    assert.deepEqual([cost.category_name, cost.expense_name, cost.staff_name], ['', 'Other expense', 'Sari']);
    // The newest entry comes first.
    assert.deepEqual(entries, [cost, income]);
    assert.deepEqual(summary, { income: 1000.1, expenditure: 250, net: 750.1 });
    // They are still there after the next start.
    assert.equal(device.snapshot!.posData.offlineViews!.bookkeeping!.entries.length, 2);
  });

  test('prices hold at once', async () => {
    const [coffee] = data().items;
    // Without a member price, members pay the normal one: both become 21,000, as a number although
    // text was sent.
    await queue('PATCH /api/pos/items/1/prices', { sell_price: '21000', member_price: null });
    assert.deepEqual([coffee!.effective_sell_price, coffee!.effective_member_price], [21_000, 21_000]);
    // A price that isn't sent stays: `sell_price` is still 21,000.
    await queue('PATCH /api/pos/items/1/prices', { member_price: 19_000 });
    assert.deepEqual([coffee!.effective_sell_price, coffee!.effective_member_price], [21_000, 19_000]);
    // Empty text clears the member price just as null does.
    await queue('PATCH /api/pos/items/1/prices', { member_price: '' });
    assert.equal(coffee!.effective_member_price, 21_000);
    const season = { id: 82, item_id: 1, price: 15_000, start_time: 0, end_time: Date.now() + 60_000, active: 1 };
    Object.assign(coffee!, { is_seasonal: 1 });
    data().seasonalPrices!.push(season as SeasonalPrice);
    // The new price is saved, but the running season's 15,000 is what holds until it ends.
    await queue('PATCH /api/pos/items/1/prices', { sell_price: 22_000 });
    assert.deepEqual([coffee!.sell_price, coffee!.effective_sell_price], [22_000, 15_000], 'while a season lasts');
    data().seasonalPrices!.pop();
    // An item the register doesn't know gets a reply of its id and the fields that were sent.
    assert.deepEqual((await queue('PATCH /api/pos/items/9/prices', { sell_price: 1 })).data, { id: 9, sell_price: 1 });
    assert.equal(await queue('DELETE /api/seasonal-prices/81'), null);
    assert.deepEqual(data().seasonalPrices, []);
  });

  test("a top-up goes to the member's card", async () => {
    const [member] = data().members;
    const topUp = (body: object) => queue<{ account: MemberCardAccount }>('POST /api/members/5/topups', body);
    const { data: reply } = await topUp({ plan_id: 65 });
    // The balance on the member follows that of the card; both are 150,000.
    assert.deepEqual(
      [reply.account.balance, member!.stored_value_balance, member!.available_points],
      [150_000, 150_000, 110],
    );
    // The highest amount that is accepted; one cent more is refused below, as are fractions of a
    // cent.
    await topUp({ amount: 1_000_000_000 });
    for (const amount of [0.005, 10.001, 1_000_000_000.01, 'x', undefined])
      await assert.rejects(topUp({ amount }), { code: 'INVALID_TOPUP_AMOUNT' }, String(amount));
    await assert.rejects(topUp({ plan_id: 66 }), { code: 'INVALID_TOPUP_PLAN' });

    // A blank number makes the register give the card one itself.
    await queue('PUT /api/members/5/card', { card_type_id: '61', card_number: ' ' });
    const [, card] = member!.member_cards!;
    // The same number with a space at the end still counts as taken.
    const taken = { card_type_id: '61', card_number: '123456789012 ' };
    await assert.rejects(queue('PUT /api/members/5/card', taken), { code: 'CARD_NUMBER' });
    assert.deepEqual([card!.card_number, card!.card_name, card!.balance], ['123456789012', 'Kartu Senja', 0]);
    // With two cards the top-up has to say which one it is for.
    await assert.rejects(topUp({ plan_id: 65 }), { code: 'MEMBER_CARD_REQUIRED' });
    // The service has it by now, and the open dialog doesn't know that.
    const member_card_account_id = card!.id;
    card!.id = 52;
    state.offlineMode.mappings = { member_card_accounts: { [member_card_account_id]: 52 } };
    // Names the card by its old local id, which the mapping leads to 52. The plan brings its empty
    // balance to 100,000.
    await topUp({ plan_id: 65, member_card_account_id });
    assert.equal(member!.member_cards![1]!.balance, 100_000);
    const remove = () => queue('PUT /api/members/5/card', { card_type_id: null, member_card_account_id });
    // A card with money on it can't be removed. Once it is empty it goes, and the member's main
    // card is 51.
    await assert.rejects(remove(), { code: 'MEMBER_CARD_BALANCE' });
    member!.member_cards![1]!.balance = 0;
    const { data: none } = await remove();
    assert.deepEqual([none, member!.member_cards!.length, member!.member_card!.id], [null, 1, 51]);
  });
});
