/*
 * Works the office's forms in a real browser by keyboard, mouse, composition and paste, and
 * compares the outcome with what was entered. `edit` opens the form of a record, `save` sends it
 * and waits until the page is drawn again, and `rows` reads the records back from the service.
 * Saved numbers are checked on those records, while the tests of carets, undo and the wheel look
 * at the text in the field.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import { openOffice } from './office';
import { useProgram } from './program';
import { serviceRows } from './register';

/**
 * Just `id` has a known type; a test converts other columns before it compares them.
 */
type Row = Record<string, unknown> & { id: number };

describe('what people type is what is saved', () => {
  const program = useProgram();
  const rows = (type: string) => serviceRows<Row>(program, `/api/resources/${type}`);

  // Finds the save button in either kind of dialog. `edit` takes its appearance as the sign of an
  // open form, `save` its removal as the sign of a closed one.
  const button = (page: Page) => page.locator('#save-resource, .modal-foot [type="submit"]').first();

  /** As a button of any screen does. */
  async function edit(page: Page, type: string, id: number): Promise<void> {
    // The click bubbles from a button made for the moment, so no list has to show the record
    // first. `click()` runs the listeners before it returns, which is why the button can go at
    // once.
    await page.evaluate(
      ([type, id]) => {
        const button = document.createElement('button');
        Object.assign(button.dataset, { editResource: type, id });
        document.getElementById('main-content')!.append(button);
        button.click();
        button.remove();
      },
      [type, String(id)] as const,
    );
    await button(page).waitFor();
  }

  async function save(page: Page): Promise<void> {
    await button(page).click();
    // A form that refuses its input keeps its button, so this wait then runs out and the test
    // fails.
    await button(page).waitFor({ state: 'detached' });
    // The page behind it is drawn anew, and would take a dialog along.
    await page.locator('#main-content[aria-busy="false"]').waitFor();
  }

  // A comma is a decimal sign. A single dot before three digits groups thousands, so 1.500 is
  // 1500, unless a lone 0 stands in front: 0.018 stays 0.018. Before fewer digits it is a decimal
  // sign, as in 7.5.
  const NUMBERS: [type: string, name: string, typed: string, saved: number][] = [
    ['fees', 'value', '5,5', 5.5],
    ['fees', 'value', '7.5', 7.5],
    ['member-levels', 'point_multiplier', '1,5', 1.5],
    ['member-levels', 'minimum_spend', '1.250.000', 1_250_000],
    ['ingredients', 'stock_quantity', '2,5', 2.5],
    ['ingredients', 'stock_quantity', '1.500', 1500],
    ['ingredients', 'low_stock_threshold', '0,018', 0.018],
    ['ingredients', 'low_stock_threshold', '0.018', 0.018],
    ['stores', 'attendance_latitude', '-6,1956', -6.1956],
    ['toppings', 'price', '3.500', 3500],
  ];
  // A negative price, dots that group nothing, and 17 digits where the complaint names a limit of
  // twelve. The words are matched in English or Indonesian, since both runs share the list.
  const REFUSED: [typed: string, complaint: RegExp][] = [
    ['-3.500', /Enter 0 or more|0 atau lebih/],
    ['2.50.0', /Check what you entered|Periksa/],
    ['12345678901234567', /999\.999\.999\.999/],
  ];

  // Both runs expect the same numbers, so neither the browser's locale nor the chosen language may
  // change how an entry is read.
  for (const [locale, language] of [
    ['en-GB', 'en'],
    ['id-ID', 'id'],
  ] as const)
    test(`numbers, in a browser set to ${locale}`, async () => {
      const window = await program.window({ locale, viewport: { width: 1440, height: 900 } });
      // An init script runs before the page's own scripts, so the language is already stored when
      // they first look.
      await window.addInitScript(code => localStorage.setItem('zavpos_language', code), language);
      const office = await openOffice(program, 'ratna', window);
      const field = (name: string) => office.locator(`#resource-form [name="${name}"]`);
      const type = async (name: string, text: string) => {
        // What stood there goes with the first digit.
        await field(name).click();
        // Sends a key event for each character; `fill` would set the text at once and pass by what
        // happens between keystrokes.
        await field(name).pressSequentially(text);
      };
      for (const [kind, name, typed, saved] of NUMBERS) {
        const [{ id }] = (await rows(kind)) as [Row];
        await edit(office, kind, id);
        await type(name, typed);
        await save(office);
        // Read anew from the service and found by id, as a save may change the order of the list.
        const row = (await rows(kind)).find(row => row.id === id);
        assert.equal(Number(row![name]), saved, `${kind} ${typed}`);
      }
      await edit(office, 'toppings', 1);
      // Who draws the mouse over the last digits of a price corrects just these.
      await field('price').hover();
      const { x, y, width, height } = (await field('price').boundingBox())!;
      // The drag runs from 30 to 2 pixels before the right edge. The 7 replaces the digits under
      // it and the leading 3 has to stay; a field that selected everything on release would hold
      // just 7.
      await office.mouse.move(x + width - 30, y + height / 2);
      await office.mouse.down();
      await office.mouse.move(x + width - 2, y + height / 2);
      await office.mouse.up();
      await office.keyboard.type('7');
      assert.match(await field('price').inputValue(), /^3.*7$/);
      // Who comes back to it types another price, wherever the tap lands.
      for (const [x, typed] of [
        [4, '11000'],
        [width - 12, '12000'],
        [width - 2, '13000'],
      ] as const) {
        // Positions count from the field's left edge: 4 is near its start, the others lie 12 and 2
        // pixels before its end. Each time the former price has to go as a whole.
        await field('price').click({ position: { x, y: height / 2 } });
        await office.keyboard.type(typed);
        // Takes out the first dot, enough for prices of this size: 11.000 becomes 11000.
        assert.equal((await field('price').inputValue()).replace('.', ''), typed);
      }
      await field('price').blur();
      // Clicks the button itself instead of calling `save`, which would wait for the form to
      // close. It stays open after a refusal, so the next entry goes into the same field.
      for (const [typed, complaint] of REFUSED) {
        await type('price', typed);
        await office.click('#save-resource');
        assert.match(await office.locator('#resource-form .field-error').innerText(), complaint);
      }
    });

  test('a price is what was composed, undone or pasted, and never two cells of a sheet together', async () => {
    const office = await openOffice(program, 'ratna');
    // Playwright's keyboard has no composition, so it is sent through Chromium's own protocol.
    const browser = await office.context().newCDPSession(office);
    await edit(office, 'toppings', 1);
    const price = office.locator('#resource-form [name="price"]');
    await price.click();
    // So a Japanese input method does it.
    for (const text of ['１', '１５', '１５０'])
      await browser.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
    // Commits the composition. The field must then hold 150 once and in plain digits, so that the
    // two zeros make it 15000.
    await browser.send('Input.insertText', { text: '１５０' });
    await office.keyboard.type('00');
    assert.equal(await price.inputValue(), '15000');
    await price.selectText();
    // Arabic digits between two invisible direction marks, as copied text may carry them.
    await browser.send('Input.insertText', { text: '\u202a٢٥٠٠\u202c' });
    assert.equal(await price.inputValue(), '2500');
    // One undo has to bring back the whole former price. A script that simply assigned the field's
    // value would upset the browser's undo history.
    await office.keyboard.press('Control+z');
    assert.equal(await price.inputValue(), '15000');
    await price.selectText();
    // Joined, the two lines would make 28300, a believable price that nobody entered; the form has
    // to complain instead.
    await browser.send('Input.insertText', { text: '28\n300' });
    await office.click('#save-resource');
    await office.locator('#resource-form .field-error').waitFor();
  });

  test('what a dish of a set costs more takes the place of the 0', async () => {
    const office = await openOffice(program, 'ratna');
    const [{ id }] = (await rows('combos')) as [Row];
    await edit(office, 'combos', id);
    const upgrade = office.locator('[data-entry-price]').first();
    await upgrade.click();
    await office.keyboard.type('5.000');
    // Compares the text in the field, where the dot stays as typed. A leftover 0 would show before
    // or after it.
    assert.equal(await upgrade.inputValue(), '5.000');
  });

  test('the wheel neither counts a number up or down nor takes the caret from it', async () => {
    const office = await openOffice(program, 'ratna');
    // Chromium counts only where somebody waits for the wheel, as many an extension does.
    await office.evaluate(() => addEventListener('wheel', () => {}, { passive: false }));
    await edit(office, 'items', 1);
    const least = office.locator('[name="min_order"]');
    await least.click();
    // The mouse still rests on the field after the click. Had the wheel after the 1 changed the
    // number or taken the focus, the 2 would not complete 12.
    for (const digit of '12') {
      await office.keyboard.type(digit);
      await office.mouse.wheel(0, 3);
    }
    // Resolves with the next frame, which gives the last turn of the wheel time to act before the
    // field is read.
    await least.evaluate(() => new Promise(requestAnimationFrame));
    assert.equal(await least.inputValue(), '12');
  });

  /** Forms write these anew, with the same meaning. */
  const REWRITTEN = ['update_time', 'revision', 'phone', 'menu_access_json', 'items'];

  /** Whether a number comes as a text, and a switch as a number, is the service's business. */
  const plain = (value: unknown) =>
    typeof value === 'object' || Number.isNaN(Number(value)) ? JSON.stringify(value) : Number(value);

  test('a record that is opened and saved without a change stays as it was', async () => {
    const office = await openOffice(program, 'ratna');
    const kinds = [
      ...['categories', 'toppings', 'topping-categories', 'units', 'ingredient-categories', 'ingredients', 'suppliers'],
      ...['fees', 'table-groups', 'members', 'member-levels', 'promotions', 'items', 'combos', 'stores'],
    ];
    // Variants and options are not opened here, but compared all the same, so a save that changes
    // them along the way is noticed.
    const watched = [...kinds, 'variants', 'options'];
    const held = async () => new Map(await Promise.all(watched.map(async kind => [kind, await rows(kind)] as const)));
    const before = await held();
    // Opens at most the first two records of a kind, by the ids read before any save.
    for (const kind of kinds)
      for (const { id } of before.get(kind)!.slice(0, 2)) {
        await edit(office, kind, id);
        await save(office);
      }
    const after = await held();
    // Compares all records read before, not just those that were opened. One that has vanished
    // fails at its `id` at the latest, because `now` is undefined then.
    for (const kind of watched)
      for (const row of before.get(kind)!) {
        const now = after.get(kind)!.find(({ id }) => id === row.id);
        for (const [key, value] of Object.entries(row))
          if (value !== null && !REWRITTEN.includes(key))
            assert.equal(plain(now?.[key]), plain(value), `${kind} ${row.id}: ${key}`);
      }
  });
});
