/*
 * Switches the language of running pages and checks that the words follow, while names and typed
 * text stay as they are. Desktop pages go from the sign-in form to the back office and the
 * register, changing language through the visible selector or the page's own objects. Several
 * checks read the page from inside, because they depend on what is there at one exact moment.
 * Where a change may take a little while, the expected value is polled for instead.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import { pageTexts } from '../tools/texts/page-texts';
import { eventually, useProgram } from './program';
import { openCatalogOf } from './register';

describe('the languages of the main page', () => {
  const program = useProgram();

  async function signIn(page: Page): Promise<void> {
    await page.fill('#login-form [name=email]', 'ratna@kopinusantara.example');
    await page.fill('#login-form [name=password]', 'kopi-nusantara');
    await page.click('#login-form [type=submit]');
    await page.locator('#app-shell').waitFor();
  }
  const choose = (page: Page, language: string) => page.locator('.language-switcher:visible').selectOption(language);
  // The source of the function is pasted into an expression that runs in the page, so it can use
  // what exists there but nothing from its own module.
  const texts = (page: Page) => page.evaluate(`(${pageTexts})(document.body)`) as Promise<string[]>;

  test('an open screen changes in place, back to the exact English, and the choice is remembered', async () => {
    const page = await program.desktop('');
    await page.goto(`${program.sandbox.browserUrl}/app`);
    await page.getByText('Siap melayani?').waitFor();
    await choose(page, 'en');
    await signIn(page);
    await page.locator('[data-login-outlet]').first().click();
    await page.locator('#modal-root').getByRole('dialog').waitFor({ state: 'detached' });
    await page.evaluate(() => {
      location.hash = 'catalog';
    });
    // The record count and the notifications arrive late. Both must be there before the texts are
    // collected, or the comparison at the end would differ for that reason alone.
    await page.getByText('80 records').waitFor();
    await page.getByLabel(/^\d+ operational notifications$/).waitFor();
    const english = await texts(page);
    // Each language is chosen on top of the one before, without a reload. If a text were
    // translated from its last translation instead of the English, the way back could end in other
    // words. Waiting for the menu entry makes sure that one switch is done before the next.
    for (const [language, dashboard] of Object.entries({ 'zh-CN': '仪表盘', ko: '대시보드', id: 'Dasbor' })) {
      await choose(page, language);
      await eventually(() => page.locator('#sidebar [data-route=dashboard]').first().textContent(), dashboard);
    }
    await choose(page, 'en');
    await page.getByText('80 records').waitFor();
    await eventually(() => texts(page), english);

    // What is typed keeps the page from being drawn anew, so its words have to follow where they stand.
    await choose(page, 'id');
    await page.evaluate(() => {
      location.hash = 'classic/online-outlet';
    });
    const introduction = page.locator('[name=info_introduction]');
    await introduction.fill('Half a sentence');
    const labels = page.locator('[data-labels=food_types]');
    await eventually(() => labels.textContent(), 'Indonesia, Kedai kopi');
    await choose(page, 'zh-CN');
    // The labels are joined in the manner of the language, with a comma and a space or with '、',
    // so the whole list has to be put together again.
    await eventually(() => labels.textContent(), '印尼菜、咖啡店');
    await page.getByText('按星期设置', { exact: true }).waitFor();
    assert.equal(await introduction.inputValue(), 'Half a sentence');
    // Emptied so that no unsaved text can hold up the reload below.
    await introduction.fill('');

    await choose(page, 'ja');
    await page.reload();
    await page.getByRole('link', { name: 'ダッシュボード', exact: true }).waitFor();
  });

  test('what appears later is translated before it is painted, and what merchants wrote stays', async () => {
    const page = await program.desktop('id');
    await page.goto(`${program.sandbox.browserUrl}/app`);
    const shown = await page.evaluate(async () => {
      const list = document.createElement('ul');
      const [text, name] = ['li', 'li'].map(tag => list.appendChild(document.createElement(tag)));
      name!.dataset['noTranslate'] = '';
      document.body.append(list);
      text!.textContent = name!.textContent = 'Change';
      list.title = 'Register';
      // Lets microtasks run, but no timer and no frame. A translation that came later than this
      // could be painted in English first, and would still read 'Change' here.
      await Promise.resolve();
      return [text!.textContent, name!.textContent, list.title];
    });
    assert.deepEqual(shown, ['Ubah', 'Change', 'Kasir']);
  });

  test('a dish whose name reads like a text of the program keeps it, also in notices', async () => {
    const page = await openCatalogOf(program, 'sari');
    await page.evaluate(async () => {
      const { state, registerCatalog } = globalThis.operations;
      globalThis.VezERIR18a!.setLanguage('id');
      state.cashierProfile!.behavior.print_label = false;
      const dish = state.posData!.items.find(({ name }) => name === 'Air Mineral')!;
      // The dish in the register's own state is renamed, and Object.assign returns that same
      // object, so its id is still the right one. The second time nothing remains of it, which
      // brings the sold-out notice instead.
      await registerCatalog.addItem(Object.assign(dish, { name: 'Add Shot' }).id);
      await registerCatalog.addItem(Object.assign(dish, { name: 'Change', sale_quantity_limit: { remaining: 0 } }).id);
    });
    assert.deepEqual(await page.locator('.toast span').allTextContents(), ['Add Shot ditambahkan.', 'Change · Habis']);
  });

  test('what is wrong with a field is said in the language of the page', async () => {
    const page = await program.desktop('id');
    await page.goto(`${program.sandbox.browserUrl}/app`);
    await page.locator('#login-form [type=submit]').click();
    await page.getByText('Isi kolom ini.').waitFor();
    // Both fields are empty, and the first one at fault gets the focus.
    assert.equal(await page.evaluate(() => document.activeElement?.getAttribute('name')), 'email');
    const said = await page.evaluate(async () => {
      const texts: (string | undefined)[] = [];
      // One broken rule for each field: nothing chosen, an address without '@', and 1 where at
      // least 2 is needed. The last message has to carry the 2 from the rule.
      const fields = [
        ['select', { required: true }],
        ['input', { type: 'email', value: 'laras' }],
        ['input', { type: 'number', min: '2', value: '1' }],
      ] as const;
      for (const [name, rules] of fields) {
        const form = document.body.appendChild(document.createElement('form'));
        form.append(Object.assign(document.createElement(name), rules));
        form.reportValidity();
        // Read straight after reportValidity, so the notice has to be shown within that call.
        texts.push(document.querySelector('#toast-stack')!.lastElementChild!.firstElementChild!.textContent);
        form.remove();
        await new Promise(done => setTimeout(done));
      }
      return texts;
    });
    assert.deepEqual(said, ['Pilih dari daftar.', 'Masukkan alamat email yang valid.', 'Masukkan 2 atau lebih.']);
  });

  test('on the register Korean gives way to English and leaves the selectors', async () => {
    const page = await program.desktop('ko');
    await page.goto(`${program.sandbox.browserUrl}/app`);
    await signIn(page);
    await page.locator('[data-login-outlet]').first().click();
    await page.locator('#modal-root').getByRole('dialog').waitFor({ state: 'detached' });
    const switcher = page.locator('.topbar .language-switcher');
    await eventually(() => switcher.inputValue(), 'ko');
    await page.evaluate(() => location.assign('#pos'));
    await page.locator('body.register-mode').waitFor();
    const shown = async () => [await switcher.inputValue(), await switcher.locator('option').count()];
    // The hash changes without a reload, so the open selector itself must drop from five languages
    // to three and move to English. Back in the office all five return, yet English stays chosen.
    await eventually(shown, ['en', 3]);
    await page.evaluate(() => location.assign('#dashboard'));
    await page.locator('body.backoffice-mode').waitFor();
    await eventually(shown, ['en', 5]);

    // An init script runs before the page's own scripts, so the stored language is already there
    // when they start.
    const { register } = await program.tablet(device =>
      device.addInitScript(() => localStorage.setItem('zavpos_language', 'ja')),
    );
    await register.locator('#login-form').waitFor();
    await eventually(() => register.locator('.auth-language option').count(), 3);
  });
});
