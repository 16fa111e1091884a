/*
 * Drives the register at the sizes of a tablet, a laptop, a small window and a phone, and checks
 * that what a cashier has to press is there and within reach. The first test signs in through the
 * form in the tablet's frame. The others post the login with the page's own request context, which
 * shares its cookies with the page, and then open the register by its hash. Reach is tested with
 * `trial: true`, which makes Playwright wait until a click would land on the element, without
 * pressing it, or by measuring boxes in the page.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { useProgram } from './program';

const PHONE = 'Mozilla/5.0 (Linux; Android 13; Pixel 7) AppleWebKit/537.36 Chrome/120.0 Mobile Safari/537.36';

describe("the register's frame", () => {
  const program = useProgram();

  test('leads a cashier on the tablet from view to view', async () => {
    const { register } = await program.tablet();
    await register.fill('#login-form [name=email]', 'sari@kopinusantara.example');
    await register.fill('#login-form [name=password]', 'kopi-nusantara');
    await register.click('#login-form [type=submit]');
    await register.locator('.register-shell .cashier-dock').waitFor();
    // `count()` does not wait, so this means something only because the dock has appeared by now.
    // On a page not yet drawn it would be 0 as well.
    assert.equal(await register.locator('.rail-tool[href="#pos/reports"]').count(), 0);
    assert.match((await register.textContent('#register-clock'))!, /\d\d:\d\d:\d\d/);

    await register.click('.rail-tool[href="#pos/attendance"]');
    await register.locator('h1:text-is("Attendance")').waitFor();
    assert.equal(await register.textContent('.rail-tool.active'), 'Attendance');
    // The wait for the toast starts before the click, so a toast that goes away soon is not
    // missed.
    await Promise.all([register.locator('.toast').waitFor(), register.click('[data-pos-drawer]')]);
    // The toast may still be up. This passes only if the button is free of it, or becomes so
    // before the timeout.
    await register.click('[data-pos-drawer]', { trial: true });
    await register.click('.rail-user');
    await register.locator('h1:text-is("Register settings")').waitFor();
    await register.click('[data-action="cashier-settings-back"]');
    await register.locator('h1:text-is("New order")').waitFor();
  });

  test('shows every tool on a laptop, and on a phone has them in reach', async () => {
    const sizes = {
      laptop: { viewport: { width: 1366, height: 650 } },
      phone: { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true, userAgent: PHONE },
    };
    for (const [name, size] of Object.entries(sizes)) {
      const page = await program.window(size);
      const data = { email: 'hendra@kopinusantara.example', password: 'kopi-nusantara' };
      await page.request.post(`${program.sandbox.browserUrl}/auth/login`, { data });
      await page.goto(`${program.sandbox.browserUrl}/app#pos`);
      await page.locator('.register-shell .cashier-dock').waitFor();
      const layout = await page.evaluate(async () => {
        // Text changes its size when its font arrives, so measuring starts after that.
        await document.fonts.ready;
        const root = document.documentElement;
        const tools = document.querySelector('.rail-tools')!;
        const tool = document.querySelector('.rail-tool')!.getBoundingClientRect();
        // On a phone, a page that is too wide can be zoomed out, which makes `innerWidth` larger
        // than the screen, say 420 on 390. `pageScrolls` compares with `innerWidth` and could then
        // miss it, so `ownWidth` checks that too.
        return {
          ownWidth: innerWidth === screen.width,
          pageScrolls: root.scrollWidth > innerWidth || root.scrollHeight > innerHeight,
          toolsCutOff: tools.scrollHeight > tools.clientHeight,
          fingerRoom: tool.height >= 42,
        };
      });
      assert.deepEqual(layout, { ownWidth: true, pageScrolls: false, toolsCutOff: false, fingerRoom: true }, name);
      await page.click('[data-pos-drawer]', { trial: true });
    }
  });

  test('has the choices of a dish and the ways to pay in sight in a small window', async () => {
    const page = await program.window({ viewport: { width: 1024, height: 768 } });
    const data = { email: 'hendra@kopinusantara.example', password: 'kopi-nusantara' };
    await page.request.post(`${program.sandbox.browserUrl}/auth/login`, { data });
    await page.goto(`${program.sandbox.browserUrl}/app#pos/catalog`);
    await page.locator('.product-card', { hasText: 'Tubruk Gayo' }).click();
    const choices = page.locator('.product-editor-choices .choice');
    await choices.first().waitFor();
    // Lists the texts of choices whose last child sticks out on the right, with one pixel allowed
    // for rounding: in a box that ends at 300, a child ending at 300.6 passes and one at 302 is
    // listed. `evaluateAll` takes what is there without waiting, so the wait above keeps an empty
    // page from passing.
    const tooWide = await choices.evaluateAll(boxes =>
      boxes
        .filter(box => box.lastElementChild!.getBoundingClientRect().right > box.getBoundingClientRect().right + 1)
        .map(box => box.textContent),
    );
    assert.deepEqual(tooWide, []);

    await page.click('[data-editor-close]');
    await page.evaluate(() => {
      location.hash = '#pos/tables';
    });
    await page.click('[data-pos-table-order]');
    await page.click('.cashier-dock .pay');
    // The box is measured from the top of the window, so its lower edge must not pass the height
    // of 768: a button at 700 that is 60 high ends at 760 and passes.
    const cash = await page.locator('[data-method-key="cash"]').boundingBox();
    assert.ok(cash!.y + cash!.height <= 768);

    await page.setViewportSize({ width: 820, height: 1180 });
    // On the upright window the list of the bill must be at least as high as its first line, so
    // that it is not squeezed to less than one dish.
    const [dish, dishes] = [page.locator('.bill-ticket-lines li').first(), page.locator('.bill-ticket-lines')];
    assert.ok((await dishes.boundingBox())!.height >= (await dish.boundingBox())!.height);
  });

  test('has the button of an item in reach on a phone, also while its note is typed', async () => {
    const page = await program.window({
      viewport: { width: 390, height: 844 },
      isMobile: true,
      hasTouch: true,
      userAgent: PHONE,
    });
    const data = { email: 'hendra@kopinusantara.example', password: 'kopi-nusantara' };
    await page.request.post(`${program.sandbox.browserUrl}/auth/login`, { data });
    await page.goto(`${program.sandbox.browserUrl}/app#pos`);
    await page.click('[data-order-channel="pickup"]');
    await page.click('[data-pos-start-order]');
    await page.locator('[data-add-item]').first().click();
    // The tap puts the focus in the note, and the button is tried in that state. No on-screen
    // keyboard opens in an emulated phone, so this covers the page's own layout during typing.
    await page.locator('.product-editor-form [name="notes"]').tap();
    await page.click('.product-editor-foot .primary', { trial: true });
  });
});
