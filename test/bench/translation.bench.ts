/*
 * Measures three costs of translating the register: loading the texts of a language, translating a
 * full screen and translating one changed line. Each of five pages first switches its language and
 * then gets a made-up register screen, so the order within a page can't be turned round. The
 * screen is plain markup put into the body of the sign-in page. Medians are taken over the pages,
 * and for changed lines over the lines of all pages together.
 */
import type { Page } from 'playwright-core';
import { type Measure, milliseconds, percentile } from './measurement';

const PAGES = 5;

/** How long the translation keeps a full register screen from being painted, and what one changed line adds. */
const measure: Measure = async ({ sandbox, slowPage }) => {
  const figures: Awaited<ReturnType<typeof drawRegister>>[] = [];
  const readings: number[] = [];
  for (let count = 0; count < PAGES; count++) {
    // A page used before would already have the language set, so each reading needs a new one.
    const page = await slowPage();
    await page.goto(`${sandbox.browserUrl}/app`);
    await page.locator('#login-form').waitFor();
    readings.push(await page.evaluate(readLanguage));
    figures.push(await drawRegister(page));
    await page.close();
  }
  const median = (samples: number[]) => milliseconds(percentile(samples, 0.5));
  return [
    { what: 'Reading the texts of a language', figure: median(readings), target: '100 ms' },
    {
      what: `Translating a register screen (${figures[0]!.elements} elements)`,
      figure: median(figures.map(({ first }) => first)),
      target: '50 ms',
    },
    {
      what: 'Translating one changed ticket line',
      figure: median(figures.flatMap(({ changes }) => changes)),
      target: '2 ms',
    },
  ];
};

/** Runs in the page, which has read only its own language so far. */
function readLanguage(): number {
  const started = performance.now();
  globalThis.VezERIR18a!.setLanguage('zh-CN');
  return performance.now() - started;
}

function drawRegister(page: Page): Promise<{ elements: number; first: number; changes: number[] }> {
  return page.evaluate(async () => {
    const product = (number: number) => `<button class="product-card" title="Add to order">
      <span class="product-image"><img alt=""></span><strong data-no-translate>Kopi ${number}</strong>
      <small>${number % 7} item(s)</small><b>Rp${number}.500</b><em>${number % 9 ? 'Available' : 'Sold out'}</em></button>`;
    const line = (number: number, quantity: number) => `<strong data-no-translate>Kopi ${number}</strong>
      <small>${quantity} items · Rp${number}.500</small><button aria-label="Decrease quantity">−</button>
      <span>${quantity}</span><button aria-label="Increase quantity">+</button><button>Edit</button>`;
    const list = (length: number, row: (number: number) => string) => Array.from({ length }, (_, i) => row(i)).join('');

    /** The translation runs as soon as the script that draws has ended. */
    async function waitForTranslation(change: () => void): Promise<number> {
      change();
      const drawn = performance.now();
      // Microtasks that the change has queued run before this await goes on. The time since the
      // drawing ended is therefore theirs, without the drawing itself.
      await Promise.resolve();
      return performance.now() - drawn;
    }

    document.body.classList.add('register-mode');
    const screen = document.body.appendChild(document.createElement('div'));
    const first = await waitForTranslation(() => {
      // As written here that is 260 cards and 25 lines of seven elements each, and the two lists
      // around them: 1,997 elements.
      screen.innerHTML = `<div>${list(260, product)}</div><ol>${list(25, number => `<li>${line(number, 1)}</li>`)}</ol>`;
    });
    const changes: number[] = [];
    for (const [number, row] of screen.querySelectorAll('li').entries()) {
      const change = () => {
        // The quantity goes from 1 to a number between 2 and 26, so the texts of each line really
        // change. Five pages of 25 lines give 125 samples.
        row.innerHTML = line(number, number + 2);
      };
      changes.push(await waitForTranslation(change));
    }
    return { elements: screen.querySelectorAll('*').length, first, changes };
  });
}

export default measure;
