/*
 * Fills in different kinds of forms, tries to leave them in different ways and counts the
 * questions. A table describes the forms and another the ways out; a loop makes one test from each
 * form. Leaving the document brings the browser's own question, which is noted in a list and
 * answered with "no", while ways within the program bring a question on the page. Two further
 * tests cover reloads that the program or the register makes itself, where the browser must not
 * ask.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import { goTo, openOffice } from './office';
import { eventually, useProgram } from './program';
import { loadAgain, openCatalogOf } from './register';

interface Form {
  address: string;
  /**
   * Needed wherever `closes` is given, because the test opens the form again after each way of
   * closing it.
   */
  open?: (office: Page) => Promise<unknown>;
  /** What is typed, or pressed, in it. */
  change: (office: Page) => Promise<unknown>;
  /** Where that can be seen. */
  shown: string;
  /** Sheets have the menu beside them; dialogs close by these. */
  closes?: Way[];
}

/**
 * Real key presses after a click, so the form sees what it would see from a person. Two digits
 * suit text and number fields alike.
 */
const typeInto = (selector: string) => async (office: Page) => {
  await office.locator(selector).first().click();
  await office.keyboard.type('77');
};

const FORMS: Record<string, Form> = {
  'a sheet of settings': {
    address: 'classic/public-library',
    change: typeInto('#main-content [name="title"]'),
    shown: '#main-content [name="title"]',
  },
  'the second of two sheets': {
    address: 'classic/online-outlet',
    open: office => office.click('.menu-appearance > summary'),
    change: typeInto('[name="hero_title_en"]'),
    shown: '[name="hero_title_en"]',
  },
  'a row that was added': {
    address: 'classic/payment-methods',
    // The dialog must be gone before the test goes on: what is unsaved then is the new row in the
    // sheet, not the dialog that made it.
    async change(office) {
      await office.click('[data-add-method]');
      await office.fill('#dialog-form [name="name"]', 'Kartu 77');
      await office.click('.modal-foot [type="submit"]');
      await office.locator('#dialog-form').waitFor({ state: 'detached' });
    },
    shown: '[data-method]:last-child [data-enabled]',
  },
  'a dialog': {
    address: 'classic/topup-plans',
    open: office => office.locator('#main-content .button.primary').first().click(),
    change: typeInto('#modal-root [name="pay"]'),
    shown: '#modal-root [name="pay"]',
    closes: ['Escape', '×', 'Cancel'],
  },
  'a layer above a dialog': {
    address: 'classic/member-cards',
    async open(office) {
      // Closing the layer can leave the dialog below it open. The row is clicked just when the
      // button isn't in sight yet.
      if (!(await office.locator('[data-card-plans]').isVisible()))
        await office.locator('#main-content tbody tr').first().click();
      await office.click('[data-card-plans]');
    },
    change: typeInto('.layer [name="pay"]'),
    shown: '.layer [name="pay"]',
    closes: ['Escape', '×'],
  },
};

type Way = keyof typeof WAYS;

const WAYS = {
  'the menu': (office: Page) => office.locator('.main-nav a[href="#dashboard"]').first().click(),
  'a link to another page': (office: Page) =>
    office.locator('.main-nav a[data-menu-key="kitchen"]').evaluate((link: HTMLElement) => link.click()),
  Back: (office: Page) => office.evaluate(() => history.back()),
  'a reload': (office: Page) => office.evaluate(() => location.reload()),
  Escape: (office: Page) => office.keyboard.press('Escape'),
  '×': (office: Page) => office.locator('#modal-root .modal-close').last().click(),
  Cancel: (office: Page) => office.click('[data-form-cancel]'),
};

/** The browser's own questions, answered with "no". */
function noteBrowserQuestions(page: Page): string[] {
  // The caller gets this very list, so later questions turn up in it too. Once there is a
  // listener, Playwright leaves the answer to it, and without one the page would stay blocked.
  const asked: string[] = [];
  page.on('dialog', dialog => {
    asked.push(dialog.type());
    void dialog.dismiss();
  });
  return asked;
}

describe('whoever leaves with something typed is asked once', () => {
  const program = useProgram();
  const begin = async () => {
    const office = await openOffice(program, 'ratna');
    return { office, asked: noteBrowserQuestions(office) };
  };

  for (const [name, { address, open, change, shown, closes = [] }] of Object.entries(FORMS))
    test(name, async () => {
      const { office, asked } = await begin();
      const show = async () => {
        await goTo(office, address);
        await office.locator('#main-content[aria-busy="false"]').waitFor();
        await open?.(office);
      };
      const question = office.locator('[data-exit="no"]');
      const field = office.locator(shown).first();
      await show();
      // Some fields exist only after the change, such as those of an added row, so a form on the
      // page is enough here.
      await field.or(office.locator('#main-content form')).first().waitFor();
      // An untouched dialog closes at once; a question here would keep the field from going away.
      for (const way of closes) {
        await WAYS[way](office);
        await field.waitFor({ state: 'detached' });
        await open!(office);
      }
      await loadAgain(office.mainFrame());
      assert.deepEqual(asked, [], 'untouched');

      await show();
      await change(office);
      const typed = await field.inputValue();
      // These two leave the document. The "no" keeps the page, and splice empties the list, so the
      // second way can't pass on the question of the first.
      for (const way of ['a reload', 'a link to another page'] as const) {
        await WAYS[way](office);
        await eventually(async () => asked.splice(0), ['beforeunload']);
      }
      // Sheets are tried with Back and the menu, a dialog with Back, Escape, × and Cancel. After
      // each "no" the typed value must still be there.
      const ways: Way[] = ['Back', ...(closes.length ? closes : ['the menu' as const])];
      for (const way of ways) {
        await WAYS[way](office);
        await question.click();
        assert.equal(await field.inputValue(), typed, way);
      }
      await WAYS[ways.at(-1)!](office);
      await office.click('[data-exit="yes"]');
      await field.waitFor({ state: 'detached' });
      // The "Yes" has to clear what counted as unsaved, or this reload would ask again.
      await loadAgain(office.mainFrame());
      assert.deepEqual(asked, [], 'one "Yes" is enough');
    });

  /** Somebody else signs in to the same browser. */
  async function handOver(page: Page): Promise<void> {
    // A new tab of the same context shares its cookies, so the first page finds itself with
    // another user.
    await openOffice(program, 'bagus', await page.context().newPage());
    await page.getByRole('button', { name: 'Continue' }).click();
    await page.locator('#user-name', { hasText: 'Bagus' }).waitFor({ state: 'attached' });
  }

  test('nobody is asked when the program begins anew by itself', async () => {
    const { office, asked } = await begin();
    await goTo(office, 'classic/public-library');
    await FORMS['a sheet of settings']!.change(office);
    await handOver(office);
    assert.deepEqual(asked, []);
  });

  test('a register is reloaded, updated and handed over without a question', async () => {
    const register = await openCatalogOf(program, 'hendra');
    const asked = noteBrowserQuestions(register);
    await register.click('[data-action="ticket-note"]');
    await typeInto('#modal-root textarea, #modal-root input')(register);
    await loadAgain(register.mainFrame());
    await goTo(register, 'pos/tables');
    await typeInto('#cashier-guests')(register);
    // The mark is set on the old document right before the click. A newly loaded one doesn't have
    // it, so the wait below can't be satisfied by the page that is about to go.
    await register.locator('[data-action="refresh-pos-page"]').evaluate((button: HTMLElement) => {
      document.documentElement.dataset['leaving'] = '';
      button.click();
    });
    await register.locator('html:not([data-leaving]) .cashier-rail').waitFor();
    await handOver(register);
    assert.deepEqual(asked, []);
  });
});
