/*
 * Drives the mounted tender panel through a real form in a simulated page: tiles are clicked,
 * amounts typed, pickers confirmed, and then the shown texts, the form's fields and the request
 * are compared. The context handed to the panel is a set of stubs that note their calls in one
 * list, so a test can also check what the dialog was told, and in which order. Mounting again
 * within a test plays the cashier coming back to the same bill, since the remembered choice
 * outlives the form.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { paymentForm } from '../../../../tools/testing/payment-form';
import { idr } from '../../../shared/money/rupiah';
import { draw } from '../../../shared/page/html';
import type { MemberWallet, Order, PaymentMethod, PointRules, ReceivableAccount } from '../../../shared/records';
import type { CardRow } from './member-cards';
import type { TenderContext } from './panel';
import { clearDraft, rememberedChoice } from './remembered-choice';
import { mount, type TenderController } from './tender-panel';

/**
 * The key serves as the name too, so the button texts that the tests expect are keys.
 */
const method = (type: PaymentMethod['type'], key: string = type) =>
  ({ key, type, name: key, enabled: true }) as PaymentMethod;
/**
 * The second method of type cash, under a key of its own, shows that methods are told apart by key
 * and not by type.
 */
const methods = [
  ...(['cash', 'qris', 'member_card', 'points', 'free', 'credit'] as const).map(type => method(type)),
  method('cash', 'float'),
];
/**
 * 100 points are worth 10,000, so one point is worth 100 in every sum below.
 */
const pointRules = { redeem_points: 100, redeem_amount: 10_000, redemption_enabled: true } as PointRules;
/**
 * Whoever the member is, the wallet holds card 51 with 60,000 on it.
 */
const wallet = (id: number, points: number) =>
  ({
    member: { id, active: 1, points_balance: points },
    cards: [{ id: 51, balance: 60_000 }],
  }) as unknown as MemberWallet;

describe('the tender panel', () => {
  usePage('<main></main><div id="modal-root"></div>');
  let bill: Order;
  let form: HTMLFormElement;
  let tender: TenderController;
  let told: unknown[];

  // Draws a fresh form for the present bill and mounts the panel on it. What a test passes in
  // replaces the stubs, as it is spread last.
  const open = (more: Partial<TenderContext> = {}, fields = {}) => {
    const host = document.querySelector('main')!;
    draw(host, paymentForm({ methods, due: bill.grand_total, fields }));
    form = host.querySelector('form')!;
    tender = mount(form, {
      order: bill,
      tr: text => text,
      idr,
      number: value => String(value).replace('.', ','),
      methods,
      accounts: [],
      pointRules,
      wallet: () => null,
      primaryWallet: () => null,
      primaryMember: () => null,
      paymentMembers: [],
      select: key => told.push(key),
      clear: () => told.push('cleared'),
      syncMember: () => told.push('synced'),
      chooseMember: () => told.push('member wanted'),
      leaveUnpaid: () => told.push('left'),
      loadCards: async () => [],
      chooseCard: async () => {},
      ...more,
    });
  };
  const field = (name: string) => form.querySelector<HTMLInputElement>(`[name="${name}"]`)!;
  // Setting a value by script fires no event, and the panel draws itself anew on input events.
  const type = (name: string, value: string | number) => {
    field(name).value = String(value);
    field(name).dispatchEvent(new Event('input', { bubbles: true }));
  };
  const tile = (key: string) => form.querySelector<HTMLElement>(`[data-method-key="${key}"]`)!;
  // Null when the part or anything around it is hidden, so one comparison covers both the text and
  // whether it can be seen.
  const seen = (name: string) => {
    const part = form.querySelector<HTMLElement>(`[data-tender="${name}"]`)!;
    return part.closest('[hidden]') ? null : part.textContent;
  };
  const picker = () => document.querySelector<HTMLElement>('.checkout-tender-picker');
  const pick = (selector: string) => picker()!.querySelector<HTMLElement>(selector)!.click();
  const alert = (root: Element = form) => {
    const line = root.querySelector<HTMLElement>('.checkout-alert')!;
    return line.hidden ? null : line.textContent;
  };

  // Remembered choices live in a map of their module under store and bill id, and the tests share
  // bill 7:9. Without the clearing, one test would begin with what another had entered. The bill
  // has to be made first, as the key is read from it.
  beforeEach(() => {
    document.querySelector('#modal-root')!.textContent = '';
    told = [];
    bill = { id: 9, store_id: 7, grand_total: 85_000, paid_total: 0, payments: [] } as unknown as Order;
    clearDraft(bill);
  });

  test('begins without a method, and offers the list', () => {
    open();
    assert.deepEqual(
      [tender.method(), seen('received'), form.querySelectorAll('.method.active').length],
      [null, null, 0],
    );
    tender.choose();
    const offered = [...picker()!.querySelectorAll('.picker-list button')].map(button => button.textContent);
    // Cards, points and the free method are not in this list, though all of them are enabled.
    assert.deepEqual(offered, ['Leave unpaid', 'cash', 'qris', 'credit', 'float']);
    pick('[data-leave]');
    // This tile opens the list of the remaining methods, where the second cash method is found.
    form.querySelector<HTMLElement>('[data-tender-others]')!.click();
    pick('[data-key="float"]');
    assert.deepEqual([told, picker(), tender.method()!.key], [['left', 'float'], null, 'float']);
  });

  test('gives change, keeps it as a tip, and caps what cannot be changed', () => {
    open();
    tile('cash').click();
    type('amount', 100_000);
    assert.deepEqual([seen('received-amount'), seen('change-amount')], ['Rp100.000', 'Rp15.000']);
    // The change of 15,000 becomes the tip. The request still carries 85,000 as the amount and
    // 100,000 as tendered, and its tip flag comes from the panel, not from the form's text.
    field('keep_change_as_tip').click();
    assert.equal(seen('change-amount'), 'Rp0');
    const { amount, tendered_amount, keep_change_as_tip } = tender.body(
      Object.fromEntries(new FormData(form)) as never,
    );
    assert.deepEqual([amount, tendered_amount, keep_change_as_tip], [85_000, 100_000, true]);

    // The 100,000 typed for cash is more than this method can take, so changing over brings the
    // amount back to the 85,000 due and drops the tip.
    tile('qris').click();
    assert.deepEqual([field('amount').value, field('keep_change_as_tip').checked], ['85000', false]);
    // A sum typed after the method was chosen stays in the field as it is, with an alert beside
    // it.
    type('amount', 90_000);
    assert.deepEqual([field('amount').value, alert()], ['90000', 'Payment exceeds the remaining balance.']);
    form.querySelector<HTMLElement>('[data-tender-clear]')!.click();
    assert.deepEqual([field('amount').value, tender.method(), alert()], ['85000', null, null]);
  });

  test('charges a card with no more than it holds, also where the bill shows the same sum', () => {
    // Both bills lie within half a rupiah of the 60,000 on the card. In the first the card is the
    // smaller and 0.4 stays open; in the second the bill is, and the typed 60,000 settles
    // 59,999.6.
    for (const [due, amount] of [
      [60_000.4, 60_000],
      [59_999.6, 59_999.6],
    ] as const) {
      bill = { ...bill, grand_total: due };
      open({ wallet: () => wallet(3, 0) }, { member_card_account_id: 51 });
      tender.setMethod('member_card');
      type('amount', 60_000);
      assert.equal(tender.body(Object.fromEntries(new FormData(form)) as never).amount, amount);
      if (amount < due) assert.equal(form.querySelector('.tender-line.warn strong')!.textContent, 'Less than Rp1');
    }
  });

  test('says what is missing, with every method, where the change stands otherwise', () => {
    open();
    // Gives the missing sum and the change after typing; at most one of the two is to be seen.
    const says = (amount: number) => {
      type('amount', amount);
      return [seen('missing-amount'), seen('change-amount')];
    };
    tile('cash').click();
    assert.deepEqual(
      [says(200), says(85_000)],
      [
        ['Rp84.800', null],
        [null, 'Rp0'],
      ],
    );
    // An amount below the due survives the change of method, so 50 typed for cash leaves 84,950
    // missing.
    says(50);
    tile('qris').click();
    assert.equal(seen('missing-amount'), 'Rp84.950', 'an amount that was typed for cash');
    // With everything covered, cash shows a change of Rp0, while this method shows neither line.
    assert.deepEqual(says(85_000), [null, null]);
    form.querySelector<HTMLElement>('[data-tender-clear]')!.click();
    assert.equal(seen('missing-amount'), null);
  });

  test('comes back as it was left, and follows the bill when all of it was to be paid', () => {
    open({ wallet: () => wallet(5, 0) }, { member_id: 5, member_card_account_id: 51 });
    tender.setMethod('member_card');
    // A new object with the same store and id is still the same bill to the remembered choices, so
    // the next mount finds what was entered.
    bill = { ...bill, grand_total: 90_000 };
    open({ wallet: () => wallet(5, 0) });
    // Both entries come from the second mount: restoring syncs the member first and selects the
    // method afterwards. Neither the first mount nor setMethod reported anything.
    assert.deepEqual(told, ['synced', 'member_card']);
    assert.deepEqual([field('member_id').value, field('member_card_account_id').value], ['5', '51']);
    // The bill has risen to 90,000, but card 51 holds 60,000 and the restored amount is capped by
    // it.
    assert.equal(field('amount').value, '60000', 'what the card holds');
    type('amount', 40_000);
    open();
    // Only part of the bill was to be paid, so the amount doesn't follow the new total.
    assert.equal(field('amount').value, '40000');
    // The paid total now differs from the one remembered, which keeps the choice from being
    // restored.
    bill = { ...bill, paid_total: 40_000 };
    open();
    assert.equal(tender.method(), null, 'what was paid meanwhile is not offered once more');
    bill = { ...bill, paid_total: 0 };
    type('amount', 40_000);
    // Deletes by store and bill id, so it reaches the choice although the bill object has been
    // replaced since the mount.
    tender.clear();
    open();
    assert.equal(tender.method(), null);
  });

  test('charges an account that can pay later', () => {
    // The first account has half a rupiah less than the Rp50.000 it shows. The second has no
    // limit, as its available credit is missing; its type of null puts it among the individuals,
    // like the missing type of the first.
    const accounts = [
      { id: 1, name: 'Ani', available_credit: 49_999.5 },
      { id: 2, name: 'Budi', account_type: null },
    ] as unknown as ReceivableAccount[];
    open({ accounts });
    tender.chooseKey('credit');
    assert.equal(picker()!.querySelector('.tabs .active')!.textContent, 'Credit Sales');
    const offered = [...picker()!.querySelectorAll('[data-account] small')].map(({ textContent }) => textContent);
    assert.deepEqual(offered, ['Rp50.000', 'Available balance: unlimited']);
    pick('[data-account-type="business"]');
    assert.equal(picker()!.querySelector('[data-accounts]')!.textContent!.trim(), 'Select an account.');
    pick('[data-account-type="individual"]');
    pick('[data-account="2"]');
    // The method is selected only along with an account; opening the picker and changing its tabs
    // report nothing.
    assert.deepEqual([told, field('receivable_account_id').value, picker()], [['credit'], '2', null]);
    // Asks for the request directly. The account stands in the form as well as in the given
    // fields, because the panel's credit check reads it from the fields passed in.
    const charge = (id: string, amount: string) => {
      field('receivable_account_id').value = id;
      return tender.body({ receivable_account_id: id, amount }).amount;
    };
    // 50,000 is what the first account shows, so it is taken as all of its 49,999.5 and not
    // refused.
    assert.deepEqual([charge('1', '50000'), charge('2', '85000')], [49_999.5, 85_000]);
    assert.throws(() => charge('1', '50001'), /no credit for so much/);
    bill = { ...bill, grand_total: 84_999.5 };
    open({ accounts });
    tender.setMethod('credit');
    // Here 85,000 stands for a bill of 84,999.5, far above the credit of the first account.
    assert.throws(() => charge('1', '85000'), /no credit for so much/, 'the sum that the bill shows');
  });

  describe('points', () => {
    const wallets: Record<number, MemberWallet> = { 5: wallet(5, 2000), 6: wallet(6, 50) };
    const members = {
      paymentMembers: [{ id: 5, name: 'Ani' }, { id: 6 }],
      // Follows the form's member field, so writing another payer there changes whose points
      // count.
      wallet: () => wallets[Number(field('member_id')?.value)],
      walletForMember: (id: number) => wallets[id],
    };
    // The browser's own check is replaced by one that passes, so the limit is tested through the
    // returned input's max and not by a refusal.
    const confirm = (points: number) => {
      const input = picker()!.querySelector<HTMLInputElement>('[name="points"]')!;
      input.value = String(points);
      input.reportValidity = () => true;
      picker()!
        .querySelector('form')!
        .dispatchEvent(new Event('submit', { cancelable: true, bubbles: true }));
      return input;
    };

    test('pay alone, or beside cash', () => {
      open({ ...members, pointRules: { ...pointRules, max_redemption_percent: 50 } }, { member_id: 5 });
      tender.chooseKey('points');
      // Half of 85,000 is 42,500, which is 425 points; the member's 2,000 would have allowed more.
      // As no method was chosen yet, the points become the method.
      assert.equal(confirm(100).max, '425');
      assert.deepEqual([tender.method()!.key, field('points_used').value], ['points', '100']);
      tile('cash').click();
      // 85,000 less 100 points at 100 each. Choosing cash keeps the points that were entered.
      assert.equal(field('amount').value, '75000');
      // Called without a key while cash is chosen, so the points go beside it: 200 of them lower
      // the cash to 65,000.
      tender.choosePoints();
      confirm(200);
      assert.deepEqual([tender.method()!.key, field('amount').value, seen('used')], ['cash', '65000', '200']);
      tender.choosePoints();
      confirm(31.1);
      assert.equal(seen('used'), '31,1', 'as it was typed');
    });

    test('are of one member only, who must have some', () => {
      // Points of member 6 have already paid part of the bill, which locks it to that member
      // although the form is opened with member 5.
      bill.payments = [{ status: 'paid', points_used: 5, member_id: 6 }] as never;
      open(members, { member_id: 5 });
      tender.chooseKey('points');
      const options = [...picker()!.querySelectorAll('option')].map(({ value, disabled, selected }) => [
        value,
        disabled,
        selected,
      ]);
      assert.deepEqual(options, [
        ['5', true, false],
        ['6', false, true],
      ]);
      // The payer was changed before the picker opened, which is why its select already stands on
      // 6.
      assert.equal(field('member_id').value, '6');

      // A member is there but owns no points, so the answer is an alert. With no member at all, as
      // in the mount after it, the dialog is asked for one instead.
      open({ wallet: () => wallet(5, 0) });
      tender.chooseKey('points');
      assert.equal(alert(), 'Points are unavailable for this payment.');
      open();
      tender.chooseKey('points');
      assert.equal(told.at(-1), 'member wanted');
    });
  });

  describe("a member's card", () => {
    const card = (id: number, more: Partial<CardRow> = {}) =>
      ({
        id,
        member_id: 5,
        member_name: 'Ani',
        card_number: `N-${id}`,
        balance: 100_000,
        available: true,
        ...more,
      }) as CardRow;
    // Three cases: a card of the form's member, one of another member with half a rupiah less than
    // it shows, and one that can't be used.
    const rows = [
      card(51),
      card(52, { balance: 49_999.5, member_id: 6, member_name: 'Budi' }),
      card(53, { available: false }),
    ];
    const key = (name: string) => pick(`[data-card-key="${name}"]`);
    const charged = () => picker()!.querySelector('.card-charge')?.textContent;
    // Waits for a turn of the event loop, by which time promises that are already settled have run
    // their callbacks. It still works where a test mocks setTimeout, as only that timer is
    // replaced.
    const settled = () => new Promise(setImmediate);

    test('pays what it can, and a refusal leaves everything as it was', async () => {
      let refuse = true;
      const chooseCard = mock.fn(async (_card: CardRow, _amount: number) => {
        if (refuse) throw new Error('Card unavailable at this outlet');
      });
      open({ loadCards: async () => rows, chooseCard, wallet: () => wallet(5, 500) }, { member_id: 5 });
      type('points_used', 100);
      // Remembering puts a new object in the map each time, so this one stays as it was and can be
      // compared after the refusal.
      const before = rememberedChoice(bill);
      tile('member_card').click();
      await settled();
      key('confirm');
      assert.equal(alert(picker()!), 'Choose a card');
      pick('[data-card="53"]');
      assert.equal(alert(picker()!), 'Card unavailable at this outlet');
      pick('[data-card="52"]');
      // Card 52 is of member 6, so the 100 points of member 5 don't lower the charge; it is
      // limited by the card's own balance.
      assert.equal(charged(), 'Rp50.000');
      pick('[data-card="51"]');
      // 85,000 less 10,000 in points; the card's 100,000 would cover more.
      assert.equal(charged(), 'Rp75.000', 'the points of its own member count');
      // The keys make 76,000, which is 1,000 above what is open for this card.
      for (const name of ['7', '6', '00', '0']) key(name);
      key('confirm');
      assert.equal(alert(picker()!), 'Invalid payment amount.');
      key('clear');
      // The dot adds nothing to an amount, so these keys make 40,000.
      for (const name of ['4', '0', '.', '0', '00']) key(name);
      assert.equal(charged(), 'Rp40.000');
      key('confirm');
      // The second press comes while the first is still waiting for its answer and must not charge
      // again: one call is counted below.
      key('confirm');
      await settled();
      assert.deepEqual([chooseCard.mock.callCount(), alert(picker()!)], [1, 'Card unavailable at this outlet']);
      assert.deepEqual(rememberedChoice(bill), before);

      refuse = false;
      // The picker stayed open after the refusal with its card and amount, so confirming once more
      // is enough.
      key('confirm');
      await settled();
      assert.deepEqual([chooseCard.mock.calls[1]!.arguments, picker()], [[rows[0], 40_000], null]);

      tile('member_card').click();
      await settled();
      pick('[data-card="52"]');
      // Makes 50,000, the rounded balance of card 52, half a rupiah above what it really holds.
      for (const name of ['5', '0', '00', '0']) key(name);
      key('confirm');
      await settled();
      assert.equal(chooseCard.mock.calls[2]?.arguments[1], 49_999.5, 'the sum that the card shows is all of it');
    });

    test('that could not be read is neither waited for nor refused once it is there', async t => {
      t.mock.timers.enable({ apis: ['setTimeout'] });
      let fails = true;
      const loadCards = async () => {
        if (fails) throw new Error('Out of order.');
        return rows;
      };
      open({ loadCards });
      tender.chooseKey('member_card');
      await settled();
      const list = () => picker()!.querySelector('[data-cards]')!;
      // The failure shows its message and leaves the list empty, with no sign of loading left
      // over.
      assert.deepEqual([alert(picker()!), list().textContent], ['Out of order.', '']);
      fails = false;
      // Typing starts another search after 300 ms, and its success takes the earlier message away.
      key('5');
      t.mock.timers.tick(300);
      await settled();
      assert.deepEqual([alert(picker()!), list().childElementCount > 0], [null, true]);
    });

    test('is searched for once the typing rests, and only the newest answer counts', async t => {
      t.mock.timers.enable({ apis: ['setTimeout'] });
      // Each search stays open until the test resolves it, so the answers can be given in any
      // order.
      const answers: ((rows: CardRow[]) => void)[] = [];
      const loadCards = t.mock.fn((_query: string) => new Promise<CardRow[]>(resolve => answers.push(resolve)));
      open({ loadCards });
      tender.chooseKey('member_card');
      // The last key takes the dot away again, so the search is for 51. The four keys together
      // cause one search, counted from the last of them.
      for (const name of ['5', '1', '.', 'back']) key(name);
      t.mock.timers.tick(299);
      // The one call so far is the search with an empty text made on opening.
      assert.equal(loadCards.mock.callCount(), 1);
      t.mock.timers.tick(1);
      answers[1]!([rows[0]!]);
      await settled();
      // The first search answers last, with three cards. Were it taken, the list would no longer
      // hold the one card of the newer search.
      answers[0]!(rows);
      await settled();
      assert.deepEqual(
        loadCards.mock.calls.map(call => call.arguments[0]),
        ['', '51'],
      );
      assert.equal(picker()!.querySelectorAll('[data-card]').length, 1);
    });
  });

  test('a picker keeps its keys to itself', () => {
    const below = mock.fn();
    document.addEventListener('keydown', below);
    open();
    // Gives the picker a place to return the focus to when it closes.
    tile('cash').focus();
    tender.choose();
    const press = (name: string) =>
      document.activeElement!.dispatchEvent(
        new KeyboardEvent('keydown', { key: name, bubbles: true, cancelable: true }),
      );
    const buttons = [...picker()!.querySelectorAll('button')];
    // From the last button, Tab has to come round to the first and not leave the picker.
    buttons.at(-1)!.focus();
    press('Tab');
    assert.ok(document.activeElement === buttons[0]);
    press('Escape');
    assert.equal(picker(), null);
    assert.equal(document.activeElement?.textContent, tile('cash').textContent);
    // Escape is used up by the picker; were it to reach the document, whatever listens there would
    // act on it too.
    assert.equal(below.mock.callCount(), 1, 'the Tab alone');
    document.removeEventListener('keydown', below);
  });
});
