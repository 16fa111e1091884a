/*
 * Checks that the main page starts in a desktop browser and on the simulated tablet, and that it
 * recovers when a script fails to load. Each test opens its own page, and the first one also shows
 * how the bridge to the hardware answers where there is no such hardware.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { useProgram } from './program';

const OWNER = { email: 'ratna@kopinusantara.example', password: 'kopi-nusantara' };

describe('starting the main page', () => {
  const program = useProgram();

  test('a browser reaches the sign-in screen, signs in and finds its way back to the shell', async () => {
    const page = await program.desktop();
    await page.goto(`${program.sandbox.browserUrl}/`);
    assert.match(await page.title(), /Kuvo POS/);
    await page.goto(`${program.sandbox.browserUrl}/app`);
    await page.fill('#login-form [name=email]', OWNER.email);
    await page.fill('#login-form [name=password]', 'wrong');
    await page.click('#login-form [type=submit]');
    await page.locator('.toast.error').waitFor();
    // The address is not typed again, so the form has to keep it after the refusal.
    await page.fill('#login-form [name=password]', OWNER.password);
    await page.click('#login-form [type=submit]');
    await page.locator('#app-shell').waitFor();
    await page.locator('#user-name', { hasText: 'Ratna Wijayakusuma' }).waitFor();

    // With a session in place, the sign-in address has to lead to the shell and not to the form.
    await page.goto(`${program.sandbox.browserUrl}/login`);
    await page.locator('#app-shell').waitFor();
    // The bridge exists in a browser too, but its call is refused. Were it missing, `?.` would
    // give undefined and the comparison would fail.
    const failure = await page.evaluate(() =>
      globalThis.POSBridge?.getCapabilities().catch((error: Error) => error.message),
    );
    assert.equal(failure, 'POS hardware is available only inside the Android POS app.');
  });

  test('the simulated tablet reaches the sign-in screen, and its app answers', async () => {
    const { register } = await program.tablet();
    await register.locator('#login-form').waitFor();
    assert.ok(await register.evaluate(() => globalThis.POSBridge?.isAvailable));
    // `evaluate` waits for the promise, so a refusal by the bridge would fail the test here.
    assert.ok(await register.evaluate(() => globalThis.POSBridge?.getCapabilities()));
  });

  test('a script that cannot be loaded is named on the splash, which offers another try', async () => {
    const page = await program.desktop();
    // Set before the first visit, because the script is requested while the page starts.
    await page.route('**/app.js?*', route => route.abort());
    await page.goto(`${program.sandbox.browserUrl}/login`);
    await page.getByText('Could not load app.js').waitFor();
    // The route has to go before the retry, or the second attempt would be broken off as well.
    await page.unroute('**/app.js?*');
    await page.click('[data-startup-retry]');
    await page.locator('#login-form').waitFor();
  });
});
