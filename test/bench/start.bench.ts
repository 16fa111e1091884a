import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { type Measure, milliseconds } from './measurement';

const UI = 'ui-bootstrap/ui';

const measure: Measure = async ({ sandbox, slowPage }) => {
  const page = await slowPage();
  const started = performance.now();
  await page.goto(`${sandbox.browserUrl}/login`);
  await page.locator('#login-form').waitFor();
  const toSignIn = performance.now() - started;

  const names = [...readFileSync(join(UI, 'app.html'), 'utf8').matchAll(/<script[^>]+src="\/([\w.-]+)/g)];
  const scripts = names.map(([, name]) => readFileSync(join(UI, name!)));
  const kilobytes = (sizes: number[]) => `${Math.round(sizes.reduce((sum, size) => sum + size, 0) / 1024)} kB`;
  return [
    { what: 'Start to sign-in screen', figure: milliseconds(toSignIn) },
    { what: `Scripts of the main page (${scripts.length})`, figure: kilobytes(scripts.map(script => script.length)) },
    { what: 'The same, packed', figure: kilobytes(scripts.map(script => gzipSync(script).length)) },
  ];
};

export default measure;
