/*
 * Types on the register's built-in keyboard as fingers would and reads back what lands in the
 * fields. Some tests use the real sign-in form or an open ticket; others swap the page's body for
 * a few plain fields, so that the keyboard meets each kind of field without the rest of the
 * register. The simulated tablet has an outer page, the device, with the register inside it, while
 * a bare tablet is the register's page alone. The small helpers find keys and the panel in either.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import { eventually, type Tablet, useProgram } from './program';
import { openRegister, searchProducts, startTicket } from './register';

const CASHIER = { email: 'sari@kopinusantara.example', password: 'kopi-nusantara' };

/** A few fields of the register, before it has its own. */
const FIELDS = `<form class="register-shell" style="display: grid; gap: 16px; width: 400px">
  <input id="pos-search" aria-label="Search" data-pos-keyboard-on-tap="true" inputmode="search">
  <input id="price" type="number" step="0.01" aria-label="Price">
  <input id="pieces" type="number" value="10" aria-label="Pieces">
  <input id="pin" type="password" aria-label="PIN" data-html-keyboard="off">
</form>`;

describe('the on-screen keyboard', () => {
  const program = useProgram();

  async function tabletWithFields(): Promise<Tablet> {
    const tablet = await program.tablet();
    await showFields(tablet.register);
    return tablet;
  }

  // Waits for the sign-in form first, since a body replaced any sooner could be drawn over by the
  // starting program. The markup goes in as an argument because the function runs in the page,
  // where this module's constants don't exist.
  async function showFields(register: Frame | Page): Promise<void> {
    await register.locator('#login-form').waitFor();
    await register.evaluate(fields => {
      document.body.innerHTML = fields;
    }, FIELDS);
  }

  /** The register's page by itself, for tablets that the simulated one can't be. */
  async function bareTablet(prepare: (page: Page) => Promise<unknown>): Promise<Page> {
    const page = await program.window({ viewport: { width: 1200, height: 750 }, hasTouch: true });
    // Routes have to be in place before the page is opened, or its first requests would slip past
    // them.
    await prepare(page);
    await page.goto(`${program.sandbox.tabletUrl}/index.html`);
    return page;
  }

  const key = (register: Frame | Page, name: string) => register.locator(`[data-keyboard-key="${name}"]`).first();
  const panel = (register: Frame | Page) => register.locator('#pos-html-keyboard');
  const typedInto = (register: Frame | Page, field: string) => register.locator(field).inputValue();

  // Takes a plain string as one key for each character, or a list where keys have longer names,
  // such as '00' or 'backspace'. The taps wait for one another, which keeps the order.
  async function type(register: Frame | Page, keys: Iterable<string>): Promise<void> {
    for (const name of keys) await key(register, name).tap();
  }

  test('a cashier signs in without any other keyboard', async () => {
    const { register } = await program.tablet();
    await register.locator('[data-auth-html-keyboard]').tap();
    await type(register, CASHIER.email);
    await key(register, 'next').tap();
    await type(register, 'kopi');
    // The hyphen is on the symbols side, so the password is typed in three pieces with a switch
    // before and after it.
    await key(register, 'toggle-symbols').tap();
    await key(register, '-').tap();
    await key(register, 'toggle-symbols').tap();
    await type(register, 'nusantara');
    await key(register, 'done').tap();
    await panel(register).waitFor({ state: 'hidden' });
    await register.locator('#login-form [type=submit]').tap();
    await register.locator('#app-shell').waitFor();
  });

  test('an amount and a Chinese dish are typed, and the built-in keyboard stays the chosen one', async () => {
    const { device, register } = await tabletWithFields();
    await register.locator('#pos-search').tap();
    await register.locator('[data-pos-keyboard-fallback]').tap();
    await panel(register).waitFor();
    await register.evaluate(() =>
      globalThis.NalvoPosMenuLanguage!.setCatalog({ items: [{ name: 'Soto Betawi', name_zh: '巴达维牛肉汤' }] }),
    );
    await register.locator('[data-keyboard-language]').tap();
    await type(register, 'niurou');
    await register.locator('[data-keyboard-key="candidate:0"]', { hasText: '牛肉' }).tap();
    // A keyboard that is plugged in types pinyin as well.
    await device.keyboard.type('tang ');
    // The field holds 牛肉 from the tapped candidate and 汤 from the plugged-in keyboard. The space
    // after 'tang' picks a candidate and must not end up in the text.
    assert.equal(await typedInto(register, '#pos-search'), '牛肉汤');

    await register.locator('#price').tap();
    await register.locator('[data-keyboard-field]', { hasText: 'Price' }).waitFor();
    // Goes 1, 12, 1200, 12000, back to 1200, then the point, a second point that is ignored, and
    // 5. HTML doesn't count '1200.' as a number, so the point has to survive until the 5 arrives.
    await type(register, ['1', '2', '00', '0', 'backspace', '.', '.', '5']);
    assert.equal(await typedInto(register, '#price'), '1200.5');
    // The pieces field starts with 10, so 48 rather than 1048 shows that typing replaces the old
    // number after 'next'.
    await type(register, ['next', '4', '8']);
    assert.equal(await typedInto(register, '#pieces'), '48');

    await register.locator('[data-keyboard-android]').tap();
    await panel(register).waitFor({ state: 'hidden' });
    // The field had no inputmode to begin with. A leftover 'none' would keep Android's keyboard
    // from opening.
    assert.equal(await register.locator('#price').getAttribute('inputmode'), null);
  });

  test('two thumbs, long presses and a held Backspace do what a native keyboard does', async () => {
    const { device, register } = await tabletWithFields();
    await register.locator('#pos-search').tap();
    await register.locator('[data-pos-keyboard-fallback]').tap();
    // A Playwright tap is one finger going down and up at once. Overlapping fingers need raw touch
    // events, in which the id tells one finger from another.
    const touches = await device.context().newCDPSession(device);
    const finger = async (name: string, id: number) => {
      const { x, y, width, height } = (await key(register, name).boundingBox())!;
      return { x: x + width / 2, y: y + height / 2, id };
    };
    type Finger = Awaited<ReturnType<typeof finger>>;
    const press = (...touchPoints: Finger[]) =>
      touches.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints });
    const lift = (...touchPoints: Finger[]) =>
      touches.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints });

    // The positions are measured before the first touch, so no lookup comes between the events.
    // They are valid as long as the keys stay where they are.
    const [shift, n, a, s, backspace] = await Promise.all(
      ['shift', 'n', 'a', 's', 'backspace'].map((name, id) => finger(name, id)),
    );
    // Shift is still held when n goes down, which makes it a capital, and a goes down before n is
    // up. Because a is also lifted first, letters written on lifting would come out in the wrong
    // order.
    await press(shift!);
    await press(shift!, n!);
    await lift(shift!);
    await press(n!, a!);
    await lift(a!);
    await lift(n!);
    // A letter held for 700 ms must still give a single s, neither repeated nor swapped for
    // something else.
    await press(s!);
    await device.waitForTimeout(700);
    await lift(s!);
    await type(register, 'i');
    assert.equal(await typedInto(register, '#pos-search'), 'Nasi');

    // One after the other without waiting: it would go on deleting.
    await Promise.all([press(backspace!), lift(backspace!)]);
    assert.equal(await typedInto(register, '#pos-search'), 'Nas');
    // Held down, Backspace repeats until the field is empty. Waiting for that state instead of a
    // fixed time leaves the speed of the repeats open.
    await press(backspace!);
    await register.waitForFunction(() => document.querySelector<HTMLInputElement>('#pos-search')!.value === '');
    await lift(backspace!);
  });

  test("it comes by itself when Android's keyboard doesn't, and never for a field with its own keypad", async () => {
    const { device, register } = await tabletWithFields();
    await register.locator('#pos-search').tap();
    // That something doesn't appear can't be waited for, so the panel gets a second in which it
    // could wrongly come.
    await device.waitForTimeout(1000);
    assert.ok(await panel(register).isHidden());

    await device.locator('[data-panel=android]').click();
    await device.locator('#system-keyboard').uncheck();
    await register.locator('#price').tap();
    await panel(register).waitFor();
    await register.locator('#pin').tap();
    await panel(register).waitFor({ state: 'hidden' });
    // With 'none' the browser keeps its own keyboard away too, so neither covers the field's
    // keypad.
    assert.equal(await register.locator('#pin').getAttribute('inputmode'), 'none');
    await register.locator('#pos-search').tap();
    await eventually(() => register.locator('#pin').getAttribute('inputmode'), null);
    await panel(register).waitFor();
  });

  test("where the app can't tell, the page measures whether Android's keyboard came", async () => {
    // Without this script the page has no channel to the app and must go by its own height.
    // Shrinking from 750 to 450 stands for Android's keyboard taking 300 pixels; at the later tap
    // the height stays 750, so the built-in one has to come.
    const page = await bareTablet(page => page.route('**/device/channel.js', route => route.abort()));
    await showFields(page);
    // The keyboard comes soon after the tap, or not at all.
    await Promise.all([page.locator('#pos-search').tap(), page.setViewportSize({ width: 1200, height: 450 })]);
    await page.waitForTimeout(1000);
    assert.ok(await panel(page).isHidden());
    await page.setViewportSize({ width: 1200, height: 750 });
    await page.locator('#price').tap();
    await panel(page).waitFor();
  });

  test('no key sends the order while a dish is open, and the next one does', async () => {
    const { register } = await openRegister(program, 'hendra');
    await startTicket(register, 'Keys');
    // Focuses the control and sends Enter to it, which also reaches controls that lie behind
    // something and couldn't be tapped.
    const press = (control: string) => register.locator(control).first().press('Enter');
    await press('.cashier-ticket-actions [data-action="ticket-note"]');
    await searchProducts(register, 'Americano');
    await press('.product-card');
    await register.getByRole('region', { name: 'Customize' }).waitFor();
    await press('#review-order');
    await press('[data-action="hold-order"]');
    assert.equal(await register.locator('.ticket-operations').isVisible(), false, 'it could send the order as well');
    await register.getByRole('button', { name: 'Add to order' }).press('Enter');
    await register.locator('.ticket-line', { hasText: 'Americano' }).waitFor();
    await press('#review-order');
    await register.locator('[data-pos-table]').first().waitFor();
  });

  test('a register that is set to it uses it for every field', async () => {
    const page = await bareTablet(page =>
      page.route('**/index.html', async route => {
        // The attribute is written into the served HTML, so it is there before any script of the
        // page runs.
        const response = await route.fetch();
        const body = (await response.text()).replace('<html', '<html data-pos-keyboard-mode="html"');
        await route.fulfill({ response, body });
      }),
    );
    await page.locator('#login-form [name=password]').tap();
    await type(page, 'ab');
    await page.locator('#login-form [name=email]').tap();
    await type(page, 'c');
    assert.equal(await typedInto(page, '#login-form [name=password]'), 'ab');
    assert.equal(await typedInto(page, '#login-form [name=email]'), 'c');
    await page.locator('#login-form h1').tap();
    await panel(page).waitFor({ state: 'hidden' });

    // The page moves when the keyboard goes, but no press on it gets lost.
    await page.evaluate(() => {
      const button = document.createElement('button');
      Object.assign(button, { id: 'counted', type: 'button', textContent: '0' });
      // Counts clicks, not touches: if the page moves away under the finger and the browser makes
      // no click of it, the number falls short of 6.
      button.onclick = () => {
        button.textContent = String(Number(button.textContent) + 1);
      };
      document.querySelector('#login-form')!.append(button);
    });
    for (let press = 0; press < 6; press++) {
      await page.locator('#login-form [name=email]').tap();
      await panel(page).waitFor();
      await page.locator('#counted').tap();
      await panel(page).waitFor({ state: 'hidden' });
    }
    await eventually(() => page.locator('#counted').textContent(), '6');

    // Even in this mode a field marked "off" is left alone.
    await showFields(page);
    await page.locator('#pin').tap();
    await eventually(() => page.locator('#pin').getAttribute('inputmode'), 'none');
    assert.equal(await page.locator('.pos-html-keyboard-visible').count(), 0);
  });
});
