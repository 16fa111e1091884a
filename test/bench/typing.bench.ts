/*
 * Measures the on-screen keyboard by real touches: the time from lifting the finger to the typed
 * character, and to the frame that shows it. One run types plain letters into the sign-in form.
 * For the other, a catalogue of 2,000 Chinese dish names is set and a search field is added, and
 * the same letters are typed with the keyboard's language switched. Both runs share one page and
 * leave their times in a global array there.
 */
import type { Page } from 'playwright-core';
import { type Measure, type Measurement, milliseconds, percentile } from './measurement';

const LETTERS = 'nasigorengniuroumian'.repeat(2);
const DISHES = 2000;

interface KeyTime {
  /** From the finger's lifting until the character stands in the field. */
  typed: number;
  /** And until the page has drawn it. */
  drawn: number;
}

const measure: Measure = async ({ sandbox, slowPage }) => {
  const page = await slowPage({ viewport: { width: 1200, height: 750 }, hasTouch: true });
  await page.goto(`${sandbox.tabletUrl}/index.html`);
  await page.locator('[data-auth-html-keyboard]').tap();
  const letters = await typeLetters(page);

  await page.evaluate(dishes => {
    const words = ['红烧', '牛肉', '炒饭', '咖啡', '椰子', '香草', '面', '汤', '鸡', '冰'];
    // Builds a name from the last three digits, lowest first, and adds the index to keep it
    // unique: 123 gives 咖啡炒饭牛肉123.
    const name = (index: number) => [1, 10, 100].map(step => words[Math.floor(index / step) % 10]).join('') + index;
    globalThis.NalvoPosMenuLanguage!.setCatalog({
      items: Array.from({ length: dishes }, (_, index) => ({ name: name(index) })),
    });
  }, DISHES);
  await page.locator('#login-form').evaluate(form => {
    const search = document.createElement('input');
    // The page has no such field at sign-in, so one is put into the form for the keyboard to type
    // into.
    search.id = 'pos-search';
    form.prepend(search);
  });
  await page.locator('#pos-search').tap();
  await page.locator('[data-keyboard-language]').tap();
  const pinyin = await typeLetters(page);
  return [...figures('Key to character', letters), ...figures(`Key to pinyin, ${DISHES} Chinese dishes`, pinyin)];
};

async function typeLetters(page: Page): Promise<KeyTime[]> {
  await page.waitForTimeout(1000);
  await page.evaluate(() => {
    const times: KeyTime[] = [];
    Object.assign(globalThis, { keyTimes: times });
    // Assigning the handler replaces that of the run before, so the second run fills only its own
    // array. The event's timestamp and performance.now() count from the same origin and can be
    // subtracted.
    window.onpointerup = ({ timeStamp }) => {
      const typed = performance.now() - timeStamp;
      void frameDrawn().then(() => times.push({ typed, drawn: performance.now() - timeStamp }));
    };
  });
  const touches = await page.context().newCDPSession(page);
  for (const letter of LETTERS) {
    const key = (await page.locator(`[data-keyboard-key="${letter}"]`).boundingBox())!;
    const touchPoints = [{ x: key.x + key.width / 2, y: key.y + key.height / 2 }];
    // Start and end are sent separately to hold the key for 50 ms; the end has to carry an empty
    // list of points.
    await touches.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints });
    await page.waitForTimeout(50);
    await touches.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
    await page.waitForTimeout(50);
  }
  return page.evaluate(() => (globalThis as unknown as { keyTimes: KeyTime[] }).keyTimes);
}

function figures(what: string, times: KeyTime[]): Measurement[] {
  const median = (name: keyof KeyTime) =>
    milliseconds(
      percentile(
        times.map(time => time[name]),
        0.5,
      ),
    );
  return [
    { what, figure: median('typed'), target: '30 ms' },
    { what: '  until it is drawn', figure: median('drawn') },
  ];
}

export default measure;
