/*
 * Exercises closing a shift and taking a close back, through the real dialogs on a test page with
 * the services behind them replaced. Before a test runs, the page, the state and the replies are
 * set anew; a test then changes the rows, the summary or the reply, opens the dialog, fills its
 * fields and submits. What was sent is collected in a list, and the toasts show what the person
 * was told.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { drawMainPage, MAIN_PAGE, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { html } from '../../../shared/page/html';
import type { RegisterShift } from '../../../shared/records';
import { modal, noteDialog } from '../../../shell/dialogs/dialogs';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { connectMainPage, main, type OperationsContext } from './operations-context';
import { closeShift } from './shift-close';
import { offerReversal, reverseShift } from './shift-reversal';

const SHIFT: RegisterShift = { id: 5, store_id: 7, operator_id: 3, opening_cash: 100, start_time: 1 };

describe('closing a shift', () => {
  usePage(MAIN_PAGE);
  let rows: RegisterShift[];
  let summary: object;
  let sent: [url: string, body: object][];
  let reply: object;

  beforeEach(() => {
    connectAllBut({});
    drawMainPage();
    Object.assign(state, { boot: sessionOf(), storeId: 7, route: 'pos', cashierShiftView: 'current' });
    // A default reply without offline_pending stands for a close that the service itself has
    // taken.
    [rows, summary, sent, reply] = [[SHIFT], {}, [], { data: {} }];
    connectMainPage({
      ...services,
      // These read the variables when they are called, so a test can replace rows or summary after
      // the page has been connected.
      cashierShiftRecords: async () => rows,
      loadCashierShiftSummary: async () => summary,
      // With this answer a shift that has a negative id cannot be closed, which the first test
      // relies on.
      canQueueShiftClose: () => false,
      noteDialog,
      beginCacheGeneration: () => {},
      renderPOS: async () => {},
      // Keeps the address and the parsed body; the method and the arrived callback are passed
      // over, so no test here covers them.
      sendChange: async (url: string, { body }: { body: string }) => {
        sent.push([url, JSON.parse(body)]);
        return reply;
      },
    } as unknown as OperationsContext);
  });

  const field = <Field extends Element = HTMLInputElement>(name: string) =>
    document.querySelector<Field>(`[name="${name}"]`)!;
  // setImmediate lets the promise callbacks that are already waiting run first.
  const turn = () => new Promise(setImmediate);
  async function submit(): Promise<void> {
    document.querySelector('#pos-shift-handover')!.dispatchEvent(new Event('submit', { cancelable: true }));
    // dispatchEvent returns before the asynchronous save has ended, so several turns are given to
    // the check, the sending and the closing of the dialog.
    for (let turns = 0; turns < 5; turns++) await turn();
  }

  test('needs a shift that this person has open, and that can be closed here', async () => {
    // The first three rows fail as ended, as another operator's and as having id 0, and share one
    // message. The fourth is the person's own open shift, but its negative id may not be queued.
    for (const other of [{ end_time: 2 }, { operator_id: 4 }, { id: 0 }, { id: -5, offline_pending: true }]) {
      rows = [{ ...SHIFT, ...other }];
      await closeShift();
    }
    // The message that three of the rows have in common is expected once.
    assert.deepEqual(toasts(), [
      'There is no open register shift to close.',
      'Wait for this shift to synchronize, then try closing it again.',
    ]);
    assert.ok(!document.querySelector('#pos-shift-handover'));
  });

  test('stays away once somebody has opened something else', async () => {
    // closeShift notes the open dialog before its first await, so the modal below falls between
    // that note and the answer, and the count must not cover it.
    const reading = closeShift();
    modal({ title: 'Add custom item', body: html`<input name="typed">` });
    await reading;
    assert.ok(field('typed') && !field('counted_cash'));
  });

  test('proposes whole rupiah, never below nothing, and takes the note as it was typed', async () => {
    // 100 + 50.6 - 20 makes 130.6, which is proposed as 131.
    summary = { cash_revenue: 50.6, cash_other_expenses: 20 };
    await closeShift();
    assert.equal(field('counted_cash').value, '131');
    field('note').value = ' two blanks ';
    await submit();
    assert.deepEqual(sent, [['/api/register-shifts/5/close', { counted_cash: 131, note: ' two blanks ' }]]);

    // 100 - 500 makes -400, for which the field proposes 0.
    summary = { cash_other_expenses: 500 };
    await closeShift();
    assert.equal(field('counted_cash').value, '0');
    // An amount with a fraction is refused by the form's check, so the list of sent changes still
    // holds the one from before.
    field('counted_cash').value = '10,50';
    await submit();
    assert.equal(sent.length, 1);
    assert.ok(document.querySelector('.field-error'));
  });

  test('parts the thousands of what is typed, whichever sign people use for them', async () => {
    await closeShift();
    const counted = field('counted_cash');
    // Puts text in at the selection and sends an input event after each piece, as a keyboard does.
    // A string goes in by single characters, an array by its pieces, such as a key that gives
    // '00'.
    const type = (keys: string | readonly string[]) => {
      counted.value = '';
      for (const key of keys) {
        counted.setRangeText(key, counted.selectionStart!, counted.selectionEnd!, 'end');
        counted.dispatchEvent(new Event('input', { bubbles: true }));
      }
    };
    // Groups of three behind a point or comma are thousands and come out with points. One or two
    // digits at the end are left standing, since more digits may still follow: '10,5' stays as it
    // is.
    for (const [keys, shown] of [
      ['1000000', '1.000.000'],
      [['1', '00', '00', '00'], '1.000.000'],
      ['950.000', '950.000'],
      ['950,000', '950.000'],
      ['950..000', '950.000'],
      ['1,000,000', '1.000.000'],
      ['1,000,000.00', '1.000.000.00'],
      ['1000000.00', '1.000.000.00'],
      ['10,5', '10,5'],
      ['10.50', '10.50'],
    ] as const) {
      type(keys);
      assert.equal(counted.value, shown);
    }
    // While typing, the trailing point has to stay, as digits may follow it; the change event
    // marks the end of typing and takes it away.
    counted.value = '950.';
    counted.dispatchEvent(new Event('change', { bubbles: true }));
    assert.equal(counted.value, '950', 'a point behind which nothing came');
    const press = (key: string) => document.querySelector<HTMLElement>(`[data-rupiah-key="${key}"]`)!.click();
    // The first 7 replaces the whole selection and the second lands behind it, so the caret has to
    // stay after the inserted digit.
    counted.select();
    press('7');
    press('7');
    assert.equal(counted.value, '77', 'in place of what is selected');
    // The two digits at the end are dropped first, leaving 1000000, and then the key takes one
    // zero away.
    counted.value = '1,000,000.00';
    press('back');
    assert.equal(counted.value, '100.000', 'cents are no rupiah');
    // Of the two cells the first one counts: 28000 loses its last digit and becomes 2800.
    counted.value = '28000\t30000';
    press('back');
    assert.equal(counted.value, '2.800', 'nor are two cells of a sheet one amount');
    // What somebody has begun on a keyboard.
    for (const [typed, keys, shown] of [
      ['15.0', '00', '15.000'],
      ['15,0', '00', '15.000'],
      ['15.00', '0', '15.000'],
      ['1.500.0', '00', '1.500.000'],
      ['1.500,5', '00', '1.500.500'],
      ['1500,00', '0', '15.000'],
      ['15.', '000', '15.000'],
      ['1,000,000.00', '0', '10.000.000'],
    ] as const) {
      // A pressed zero can complete a group or follow cents. '15.00' and a zero give three digits
      // behind the point, thus 15.000; in '1500,00' the front part is too long for a thousands
      // group, so the cents go and 1500 becomes 15.000.
      type(typed);
      // The keys work at the selection, so the caret is put behind the last character whatever the
      // formatting did to it.
      counted.setSelectionRange(counted.value.length, counted.value.length);
      for (const key of keys) press(key);
      assert.equal(counted.value, shown, typed);
    }
  });

  test('opens the next shift with it, or right behind it when the device keeps the close', async () => {
    // This reply means that the device has kept the close for later.
    reply = { data: { offline_pending: true } };
    await closeShift();
    assert.ok(field('next_opening_cash').disabled);
    field('open_next_shift').checked = true;
    field('open_next_shift').dispatchEvent(new Event('change'));
    // The drawer lacks something: the next shift begins with what is in it.
    field('counted_cash').value = '95';
    // The input event is what copies 95 into the next opening; setting the value alone would leave
    // the proposed 100 there.
    field('counted_cash').dispatchEvent(new Event('input'));
    await submit();
    // The close carries the wish for a next shift in either case; the second request follows
    // because the reply was pending.
    const next = { open_next_shift: true, next_opening_cash: 95 };
    assert.deepEqual(sent, [
      ['/api/register-shifts/5/close', { counted_cash: 95, note: '', ...next }],
      ['/api/register-shifts', { store_id: 7, opening_cash: 95 }],
    ]);
    assert.deepEqual(toasts(), ['Shift closed on this POS. It will synchronize automatically.']);
  });

  test('is taken back, or what was typed stays', async () => {
    // The first attempt is refused and the second succeeds, so one form goes through both
    // outcomes.
    const answers = [() => Promise.reject(new Error('No answer.')), async () => ({})];
    connectMainPage({ ...main, sendChange: () => answers.shift()!() } as never);
    reverseShift(5);
    const form = document.querySelector('#pos-shift-reverse')!;
    field<HTMLTextAreaElement>('reason').value = 'Counted wrong';
    const send = async () => {
      form.dispatchEvent(new Event('submit', { cancelable: true }));
      for (let turns = 0; turns < 5; turns++) await turn();
      // A form that is no longer in the document means that its dialog has closed.
      return form.isConnected;
    };
    assert.ok(await send());
    assert.ok(!(await send()));
    assert.deepEqual(toasts(), ['Shift reopened; previous closing preserved.']);
  });

  test('can be taken back by the one who closed, unless more came of it', () => {
    document.querySelector('#modal-root')!.innerHTML = '<div class="cashier-shift-history-actions"></div>';
    Object.assign(state, { cashierShiftView: 'history', cashierSelectedShiftId: 5 });
    state.boot!.permissions = { shift_reversal: { update: true } };
    const offered = (more: Partial<RegisterShift>) => {
      const bar = document.querySelector('.cashier-shift-history-actions')!;
      // Without this a button from an earlier call would still be found and count as offered.
      bar.replaceChildren();
      offerReversal({ shifts: [{ ...SHIFT, end_time: 2, ...more }] });
      return !!bar.querySelector('[data-pos-operation="shift-reverse"][data-shift-id="5"]');
    };
    assert.ok(offered({}));
    // Each entry changes one thing in a row that would otherwise be offered: still open, a
    // handover record, followed by another shift, or closed by someone else.
    for (const more of [{ end_time: null }, { record_type: 'handover' }, { next_shift_id: 6 }, { operator_id: 4 }])
      assert.equal(offered(more as Partial<RegisterShift>), false, JSON.stringify(more));
    // The row is a good one again, so the missing permission alone must withdraw the offer.
    state.boot!.permissions = {};
    assert.equal(offered({}), false);
  });
});
