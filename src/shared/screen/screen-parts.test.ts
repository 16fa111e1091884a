import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import { closeModal, modal } from '../../shell/dialogs/dialogs';
import { draw, html, type Markup, raw } from '../page/html';
import { csvOfTexts, csvText } from './csv';
import { dataTable } from './data-table';
import { complaintAbout, isWrong } from './field-complaint';
import {
  amountIn,
  bindFields,
  coordinateField,
  decimalField,
  fieldIn,
  moneyField,
  moneyText,
  percentField,
  readDecimal,
  readNumber,
  selectField,
  showFieldError,
  textField,
} from './fields';
import { formDialog } from './form-dialog';
import { ask, openDialogLayer } from './layer';
import { pageOf, rowsOf } from './pager';

const tr = (text: unknown) => String(text ?? '');
const press = (element: Element | null | undefined) => (element as HTMLElement).click();
const settled = () => new Promise(done => setTimeout(done));

describe('numbers as people type them', () => {
  usePage();
  test('points part thousands where three digits follow, whatever the language of the keyboard', () => {
    const typed: Record<string, number | null> = {
      '25.000': 25_000,
      '0.125': 0.125,
      '1.500.000': 1_500_000,
      'Rp 12.500,50': 12_500.5,
      '12,5': 12.5,
      '12.5': 12.5,
      '1,500,000.25': 1_500_000.25,
      '25000': 25_000,
      '-5.000': -5000,
      'Rp15.000,-': 15_000,
      'Rp. 15.000': 15_000,
      '1 500 000': 1_500_000,
      '1 500,50': 1500.5,
      '１５，０００': 15_000,
      '': null,
    };
    for (const [text, number] of Object.entries(typed)) assert.equal(readNumber(text), number, text);
    // Two cells of a sheet are no amount together.
    for (const text of ['12a', '1.50.000', '--5', '2.5000', '12,345.678', '28000 30000', '280\t300', '1 500 2 500'])
      assert.ok(Number.isNaN(readNumber(text)), text);
    for (const number of [25_000, 1_500_000.5, 999, 0]) assert.equal(readNumber(moneyText(number)), number);
  });

  test('a comma and a point both begin the fraction of a quantity, unless lists would part thousands there', () => {
    // In Chinese lists it is the comma that parts them; a percentage has none.
    const typed: [text: string, quantity: number | null, inChinese?: number, percentage?: number][] = [
      ['0,018', 0.018],
      ['0.125', 0.125],
      ['12.5', 12.5],
      ['5,5', 5.5],
      [',5', 0.5],
      ['-6,1956', -6.1956],
      ['1.500', 1500, 1.5, 1.5],
      ['-12.125', -12_125, -12.125, -12.125],
      ['12,125', 12.125, 12_125, 12.125],
      ['1500.125', 1500.125],
      ['1.500,5', 1500.5],
      ['1,500.125', 1500.125],
      ['1.500.000', 1_500_000],
      [' ', null],
    ];
    for (const [text, quantity, inChinese = quantity, percentage = quantity] of typed)
      assert.deepEqual(
        [readDecimal(text), readDecimal(text, 'decimal', '.'), readDecimal(text, 'fraction')],
        [quantity, inChinese, percentage],
        text,
      );
    for (const text of ['1.50.000', '1.500.5', '5,', '12a', '1e3', '-', '12 15'])
      assert.ok(Number.isNaN(readDecimal(text)), text);
  });

  test('a quantity is written as lists write it, and shows how it was understood', () => {
    const name = 'x';
    const label = 'X';
    const draws = (markup: Markup) => {
      draw(document.body, html`<form>${raw(markup)}</form>`);
      bindFields(document.querySelector('form')!);
      return fieldIn(document.querySelector('form')!, name);
    };
    const shown = (value: string | number | null, locale: string) => {
      Object.assign(globalThis, { VezERIR18a: { locale } });
      const field = draws(decimalField({ name, label, value }));
      Reflect.deleteProperty(globalThis, 'VezERIR18a');
      return [field.value, amountIn(field)];
    };
    assert.deepEqual(shown(12.125, 'id-ID'), ['12,125', '12.125']);
    assert.deepEqual(shown(12.125, 'zh-CN'), ['12.125', '12.125']);
    assert.deepEqual(shown(12.125, 'en-US'), ['12.125', '12.125'], 'lists of a browser without en-ID');
    assert.deepEqual(shown('12.500', 'en-ID'), ['12,5', '12.500'], 'as it was stored');
    assert.deepEqual(
      [shown(1500, 'en-ID'), shown(null, 'en-ID')],
      [
        ['1500', '1500'],
        ['', ''],
      ],
    );

    const cases: [field: Markup, typed: string, left: string, number: string][] = [
      [decimalField({ name, label, value: 1 }), '1.500', '1500', '1500'],
      [decimalField({ name, label, value: 1 }), '12.5', '12,5', '12.5'],
      [decimalField({ name, label, value: 1 }), '12,125', '12,125', '12.125'],
      [decimalField({ name, label, value: 1 }), '12kg', '12kg', 'NaN'],
      [decimalField({ name, label, value: 1, max: 100 }), '1.250', '1,250', '1.25'],
      [percentField({ name, label, value: 1 }), '5.000', '5,000', '5'],
      [coordinateField({ name, label, max: 90 }), '-6,195', '-6.195', '-6.195'],
    ];
    for (const [markup, typed, left, number] of cases) {
      const field = draws(markup);
      field.value = typed;
      assert.equal(amountIn(field), number, typed);
      field.dispatchEvent(new Event('change', { bubbles: true }));
      assert.deepEqual([field.value, amountIn(field)], [left, number], typed);
    }
  });

  test('an amount that is corrected digit by digit keeps its thousands', () => {
    const quantity = decimalField({ name: 'q', label: 'Q' });
    draw(document.body, html`<form>${raw(moneyField({ name: 'x', label: 'X' }))}${raw(quantity)}</form>`);
    const form = document.querySelector('form')!;
    bindFields(form);
    type Case = [before: string, after: string, caret: number, left: string, caretLeft: number, key?: string];
    const amounts: Case[] = [
      ['250.000', '250.00', 6, '25.000', 6],
      ['3.100', '3.1000', 6, '31.000', 6],
      ['1.250.500', '1.50.500', 2, '150.500', 1],
      ['1.050.000', '.050.000', 0, '050.000', 0],
      ['050.000', '2050.000', 1, '2.050.000', 1],
      ['2.050.000', '2050.000', 1, '2.050.000', 1],
      ['1.500', '1.500,', 6, '1.500,', 6],
      ['12.500', '12,5', 4, '12,5', 4],
      ['0.125', '0.12', 4, '0.12', 4],
      ['250.000', '5', 1, '5', 1],
      ['-15.000', '-15.00', 6, '-1.500', 6],
      ['-5.000', '5.000', 0, '5.000', 0],
      ['1.250.000', '1250.000', 1, '1.250.000', 2, 'deleteContentForward'],
    ];
    const quantities: Case[] = [
      ['10.000', '10.00', 5, '1000', 4],
      ['10.000', '120.000', 2, '120000', 2],
      ['2.255', '2.25', 4, '2.25', 4],
      ['10,000', '10,00', 5, '10,00', 5],
    ];
    const cases = [...amounts.map(row => ['x', ...row] as const), ...quantities.map(row => ['q', ...row] as const)];
    for (const [name, before, after, caret, left, caretLeft, inputType] of cases) {
      const field = fieldIn(form, name);
      field.value = before;
      field.dispatchEvent(new Event('beforeinput', { bubbles: true }));
      field.value = after;
      field.setSelectionRange(caret, caret);
      field.dispatchEvent(Object.assign(new Event('input', { bubbles: true }), { inputType }));
      assert.deepEqual([field.value, field.selectionStart], [left, caretLeft], `${before} → ${after}`);
    }
  });

  test('what is out of bounds, or no number, is told at the field, also to the browser', () => {
    const name = 'x';
    const label = 'X';
    const cases: [field: Markup, typed: string, complaint: string | null][] = [
      [moneyField({ name, label }), '-5000', 'Enter 0 or more.'],
      [moneyField({ name, label, min: -1000 }), '-900', null],
      [moneyField({ name, label }), '12345678901234567', 'Enter 999.999.999.999 or less.'],
      [moneyField({ name, label }), '2.5000', 'Check what you entered here.'],
      [percentField({ name, label, max: 100 }), '100,5', 'Enter 100 or less.'],
      [percentField({ name, label, max: 100 }), '10,5', null],
      [decimalField({ name, label, min: -90, more: html`step="0.01"` }), '-6,195', 'Check what you entered here.'],
      [decimalField({ name, label, min: -90 }), '-6,1956', null],
    ];
    for (const [markup, typed, complaint] of cases) {
      draw(document.body, html`<form>${raw(markup)}</form>`);
      const form = document.querySelector('form')!;
      bindFields(form);
      const field = fieldIn(form, name);
      field.value = typed;
      field.dispatchEvent(new Event('input', { bubbles: true }));
      assert.deepEqual([isWrong(field), form.checkValidity()], [!!complaint, !complaint], typed);
      if (complaint) assert.equal(complaintAbout(field, tr), complaint);
      field.value = '1';
      assert.equal(isWrong(field), false);
    }
  });
});

describe('lists', () => {
  test('a page beyond the end is the last one, and an empty list has one page', () => {
    assert.deepEqual(pageOf(73, 99, 10), { page: 8, pages: 8, first: 71, last: 73, total: 73 });
    assert.deepEqual(pageOf(0, 1, 10), { page: 1, pages: 1, first: 0, last: 0, total: 0 });
    assert.deepEqual(rowsOf([1, 2, 3], pageOf(3, 2, 2)), [3]);
  });

  test('a spreadsheet runs nothing that somebody has typed', () => {
    const text = csvText([
      ['Name', 'Stock'],
      ['=1+1', -5],
      ['Kopi "Gayo"', null],
    ]);
    assert.equal(text, `\uFEFF"Name","Stock"\r\n"'=1+1","-5"\r\n"Kopi ""Gayo""",""`);
    const cells = {
      '=HYPERLINK("http://x")': `"'=HYPERLINK(""http://x"")"`,
      '@SUM(A1)': `"'@SUM(A1)"`,
      '\tx': `"'\tx"`,
      '-2+cmd': `"'-2+cmd"`,
      '+62 812-0000': '"+62 812-0000"',
      '-5': '"-5"',
      'Kopi "Senja" = pagi': '"Kopi ""Senja"" = pagi"',
    };
    for (const [typed, cell] of Object.entries(cells)) assert.equal(csvOfTexts([[typed]]), cell);
  });
});

describe('a table', () => {
  usePage('<div id="host"></div>');

  test('sorts by its heads, ticks all that it shows, and opens a row but not from its controls', () => {
    const host = document.getElementById('host')!;
    const opened: number[] = [];
    const chosen = new Set<number | string>();
    const table = dataTable<{ id: number; price: number }>(host, {
      tr,
      id: row => row.id,
      empty: html`<p>None</p>`,
      columns: [{ title: 'Price', cell: row => html`${row.price}`, sortBy: row => row.price }],
      actions: () => html`<button type="button">Edit</button>`,
      open: row => opened.push(row.id),
      ticks: { chosen, label: row => String(row.id), all: 'All', changed() {} },
    });
    table.show([
      { id: 1, price: 900 },
      { id: 2, price: 1000 },
      { id: 3, price: 100 },
    ]);
    const shown = () => [...host.querySelectorAll<HTMLElement>('tr[data-row]')].map(row => Number(row.dataset['row']));
    press(host.querySelector('[data-sort]'));
    assert.deepEqual(shown(), [3, 1, 2]);
    press(host.querySelector('[data-row="1"] td:nth-child(2)'));
    press(host.querySelector('[data-row="2"] button'));
    assert.deepEqual(opened, [1]);
    press(host.querySelector('[data-tick="3"]'));
    assert.equal(host.querySelector<HTMLInputElement>('[data-tick-all]')!.indeterminate, true);
    press(host.querySelector('[data-tick-all]'));
    assert.deepEqual([...chosen].sort(), [1, 2, 3]);
    table.show([]);
    assert.match(host.textContent!, /None/);
  });

  test('a key draws what is in view at the full height, and the rest follows around it', async t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    Object.assign(globalThis, { innerWidth: 1280, innerHeight: 800 });
    const host = document.getElementById('host')!;
    Object.defineProperties(host, { clientHeight: { value: 200 }, scrollHeight: { value: 5200 } });
    const rows = Array.from({ length: 100 }, (_, id) => ({ id }));
    const chosen = new Set<number | string>([1, 12]);
    const table = dataTable<{ id: number }>(host, {
      tr,
      id: ({ id }) => id,
      empty: html`<p>None</p>`,
      columns: [{ title: 'Id', cell: ({ id }) => html`${id}` }],
      ticks: { chosen, label: ({ id }) => String(id), all: 'All', changed() {} },
      onlyInView: true,
    });
    const drawn = () => host.querySelectorAll('tr[data-row]').length;
    const height = () =>
      [...host.querySelectorAll<HTMLElement>('tr:not([data-row]) > td')].reduce(
        (sum, { style }) => sum + (Number.parseInt(style.height, 10) || 0),
        drawn() * 52,
      );
    const frame = async () => {
      await new Promise(requestAnimationFrame);
      t.mock.timers.tick(1);
    };
    const lull = () => t.mock.timers.tick(300);
    table.show(rows);
    const whole = drawn();
    lull();
    table.show(rows);
    assert.equal(height(), 5200);
    await frame();
    assert.deepEqual([drawn(), height()], [4, 5200]);
    const pressed = host.querySelector('[data-tick="1"]');
    lull();
    assert.deepEqual([drawn(), height()], [whole, 5200]);
    assert.equal(host.querySelector('[data-tick="1"]'), pressed);
    assert.equal(host.querySelector<HTMLInputElement>('[data-tick="12"]')!.checked, true);
    // The host may be as high as the window, and rows aren't drawn anew at each step.
    for (const row of [30, 31, 32]) {
      host.scrollTop = row * 52;
      host.dispatchEvent(new Event('scroll'));
      const last = [...host.querySelectorAll<HTMLElement>('tr[data-row]')].at(-1)!.dataset['row'];
      assert.ok(Number(last) >= row + 800 / 52 - 1, `row ${last} is the last one below row ${row}`);
    }
    host.dispatchEvent(new Event('beforeprint'));
    assert.equal(drawn(), 100, 'paper shows them all');
  });
});

describe('a long table', () => {
  usePage('<div id="host"></div>');
  const real = globalThis.IntersectionObserver;
  let scroll = () => {};
  before(() => {
    const observer = class {
      constructor(seen: (entries: { isIntersecting: boolean }[]) => void) {
        scroll = () => seen([{ isIntersecting: true }]);
      }
      observe() {}
      disconnect() {}
    };
    Object.assign(globalThis, { IntersectionObserver: observer });
  });
  after(() => Object.assign(globalThis, { IntersectionObserver: real }));

  test('leaves no space among the cards of a window that was made narrow', async () => {
    let resize = () => {};
    const observer = class {
      constructor(seen: () => void) {
        resize = seen;
      }
      observe() {}
    };
    Object.assign(globalThis, { innerWidth: 1280, innerHeight: 800, ResizeObserver: observer });
    const host = document.getElementById('host')!;
    const columns = [{ title: 'Id', cell: ({ id }: { id: number }) => html`${id}` }];
    const table = dataTable(host, { tr, id: ({ id }) => id, empty: html``, columns, onlyInView: true });
    table.show(Array.from({ length: 100 }, (_, id) => ({ id })));
    const spaces = () => host.querySelectorAll('tbody > :not([data-row])').length;
    assert.equal(spaces(), 2);
    globalThis.innerWidth = 700;
    resize();
    await new Promise(resolve => setTimeout(resolve, 50));
    Reflect.deleteProperty(globalThis, 'ResizeObserver');
    assert.equal(spaces(), 0);
  });

  test('draws the first rows at a key, the others in sight after them, and more as somebody scrolls', async () => {
    const host = document.getElementById('host')!;
    Object.defineProperty(document.documentElement, 'clientHeight', { value: 500, configurable: true });
    const table = dataTable<{ id: number }>(host, {
      tr,
      id: ({ id }) => id,
      empty: html`<p>None</p>`,
      columns: [{ title: 'Id', cell: ({ id }) => html`${id}` }],
      ticks: { chosen: new Set([9, 109, 130]), label: ({ id }) => String(id), all: 'All', changed() {} },
    });
    const drawn = () => [...host.querySelectorAll<HTMLElement>('tr[data-row]')].map(row => Number(row.dataset['row']));
    const ticked = () => [...host.querySelectorAll<HTMLElement>('tr.ticked')].map(row => Number(row.dataset['row']));
    const rowsFrom = (from: number) => Array.from({ length: 100 }, (_, index) => ({ id: from + index }));
    const ids = (from: number, to: number) => Array.from({ length: to - from }, (_, index) => from + index);
    table.show(rowsFrom(0));
    assert.deepEqual([drawn(), ticked()], [ids(0, 10), [9]]);
    table.show(rowsFrom(100));
    assert.deepEqual(drawn(), [...ids(100, 106), ...ids(6, 10)]);
    await until(() => !drawn().includes(6));
    assert.deepEqual([drawn(), ticked()], [ids(100, 110), [109]]);
    scroll();
    assert.deepEqual([drawn().length, ticked()], [40, [109, 130]]);
  });
});

describe('a form in a dialog', () => {
  usePage('<div id="modal-root"></div>');

  test('is sent once, keeps what was typed after a failure, and closes after a success', async () => {
    const sent: string[] = [];
    let answer = (_failure?: Error) => {};
    const form = formDialog(
      { modal, closeModal, tr },
      {
        title: 'Supplier',
        body: html`${raw(textField({ name: 'name', label: 'Name', required: true }))}${raw(moneyField({ name: 'price', label: 'Price' }))}`,
        submit: 'Save',
        busy: 'Saving…',
        save: current => {
          sent.push(fieldIn(current, 'name').value);
          return new Promise<void>((done, fail) => {
            answer = failure => (failure ? fail(failure) : done());
          });
        },
      },
    );
    const button = () => document.querySelector<HTMLButtonElement>('[type="submit"]')!;
    const submit = () => form.dispatchEvent(new Event('submit', { cancelable: true }));
    submit();
    assert.equal(sent.length, 0);
    assert.match(document.querySelector('.field-error')!.textContent!, /Fill in this field/);
    fieldIn(form, 'name').value = 'Gayo';
    submit();
    submit();
    assert.equal(button().textContent, 'Saving…');
    answer(new Error('No answer.'));
    await settled();
    assert.equal(document.querySelector('.form-failure')!.textContent, 'No answer.');
    assert.deepEqual(
      [fieldIn(form, 'name').value, fieldIn(form, 'name').disabled, button().textContent],
      ['Gayo', false, 'Save'],
    );
    submit();
    answer();
    await settled();
    assert.deepEqual(sent, ['Gayo', 'Gayo']);
    assert.equal(document.getElementById('modal-root')!.childElementCount, 0);
  });

  test('has the page below read anew once it closes, if somebody else may have changed that', async () => {
    let reads = 0;
    let failure: Error;
    const save = () => Promise.reject(failure);
    const page = { modal, closeModal, tr, showAnew: () => void reads++ };
    const cases: [failure: Error, reads: number, showAnew?: () => void][] = [
      [Object.assign(new Error('Too long.'), { status: 422 }), 0],
      [new Error('These items have other prices.'), 0],
      [Object.assign(new Error('Open it again.'), { status: 409 }), 1],
      // The line may still be cut: what was there stays, unless the form reads it in a way of its own.
      [new TypeError('Failed to fetch'), 0],
      [new TypeError('Failed to fetch'), 1, page.showAnew],
    ];
    for (const [thrown, expected, showAnew] of cases) {
      failure = thrown;
      reads = 0;
      const form = formDialog(page, {
        title: 'Plan',
        body: html``,
        submit: 'Save',
        save,
        ...(showAnew && { showAnew }),
      });
      form.dispatchEvent(new Event('submit', { cancelable: true }));
      await settled();
      assert.equal(reads, 0);
      closeModal();
      assert.equal(reads, expected);
    }
  });

  test('complains about a box beneath it, not inside', () => {
    const box = html`<label class="choice with-box"><input type="checkbox" name="checked" required><span>Checked</span></label>`;
    const form = formDialog({ modal, closeModal, tr }, { title: 'Void', body: box, submit: 'Save', save: settled });
    form.dispatchEvent(new Event('submit', { cancelable: true }));
    const label = form.querySelector('.choice')!;
    assert.equal(label.textContent, 'Checked');
    assert.match(label.nextElementSibling!.textContent!, /Fill in this field/);
    fieldIn(form, 'checked').dispatchEvent(new Event('input', { bubbles: true }));
    assert.equal(form.querySelector('.field-error'), null);
  });

  test('says what is wrong with a field whenever somebody comes back to it', () => {
    const field = document.body.appendChild(document.createElement('input'));
    field.setAttribute('aria-label', 'General price');
    showFieldError(field, 'Fill in this field.');
    assert.equal(field.getAttribute('aria-description'), 'Fill in this field.');
    field.dispatchEvent(new Event('input'));
    assert.equal(field.getAttribute('aria-description'), null);
    field.remove();
  });

  test('asks before "Cancel" throws changes away', () => {
    const questions: (() => unknown)[] = [];
    let isChanged = false;
    let left = 0;
    const cancelled = () => void left++;
    globalThis.NalvoModalExit = {
      hasChanges: () => isChanged,
      open: ({ onConfirm }: { onConfirm: () => unknown }) => questions.push(onConfirm),
      watch() {},
      unwatch() {},
      dismiss() {},
    } as never;
    const cancel = () => {
      const dialog = { title: 'Supplier', body: html``, submit: 'Save', save: async () => {}, cancelled };
      formDialog({ modal, closeModal, tr }, dialog);
      press(document.querySelector('[data-form-cancel]'));
      return !!document.querySelector('form');
    };
    assert.deepEqual([cancel(), left], [false, 1]);
    isChanged = true;
    assert.deepEqual([cancel(), left], [true, 1], 'what follows waits for the answer');
    questions[0]!();
    assert.deepEqual([document.querySelector('form'), left], [null, 2]);
    globalThis.NalvoModalExit = undefined;
  });

  test('what it shows is deleted after a question, and a failure leaves it open', async () => {
    const done: string[] = [];
    let failure: Error | undefined = new Error('Still in use.');
    formDialog(
      { modal, closeModal, tr },
      {
        title: 'Supplier',
        body: html`${raw(textField({ name: 'name', label: 'Name' }))}`,
        submit: 'Save',
        save: async () => {},
        deletion: {
          label: 'Delete',
          question: { title: 'Delete this supplier?' },
          async send() {
            done.push('sent');
            if (failure) throw failure;
          },
          deleted: () => done.push('deleted'),
        },
      },
    );
    const answer = async (answer: string) => {
      press(document.querySelector('[data-delete]'));
      press(document.querySelector(`[data-answer="${answer}"]`));
      await settled();
    };
    await answer('no');
    await answer('yes');
    assert.equal(document.querySelector('.form-failure')!.textContent, 'Still in use.');
    failure = undefined;
    await answer('yes');
    assert.deepEqual(done, ['sent', 'sent', 'deleted']);
    assert.equal(document.getElementById('modal-root')!.childElementCount, 0);
  });

  test('a stored value that is no longer offered stays chosen', () => {
    assert.match(
      selectField({ name: 'r', label: 'Role', value: 'owner' }, [{ value: 'staff', label: 'Staff' }]),
      /value="owner" selected/,
    );
  });

  test('Escape closes only the layer on top, and a question answers no', async () => {
    const host = document.getElementById('modal-root')!;
    const pressEscape = () => dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
    const below = openDialogLayer({ host, tr, title: 'Below', body: html`` });
    const answer = ask({ host, tr, title: 'Delete?', yes: 'Delete' });
    pressEscape();
    assert.equal(await answer, false);
    assert.ok(below.root.isConnected);
    const unlock = below.lock();
    pressEscape();
    assert.ok(below.root.isConnected);
    unlock();
    pressEscape();
    assert.ok(!below.root.isConnected);

    const unanswered = ask({ host, tr, title: 'Delete?', yes: 'Delete' });
    host.replaceChildren();
    assert.equal(await unanswered, false, 'another screen has come');
  });
});
