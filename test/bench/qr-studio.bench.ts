/*
 * Measures three things in the QR studio with 250 tables: how soon a key shows in the preview, how
 * soon a batch of cards stops when cancelled, and how much script memory a whole batch leaves
 * behind. The tables are made through the API as one account, and the studio is then used as
 * another. previewTimes and cancelTimes leave an observer in the page that collects times while
 * the test presses keys and buttons. The full batch comes last, after the cancelled ones, with the
 * same tables still ticked.
 */
import type { CDPSession, Page } from 'playwright-core';
import { type Measure, milliseconds, percentile } from './measurement';

const CARDS = 250;
const KEYS = 12;
const PRESSES = 5;
/** With the next key, each text of the card has as many letters as it may have. */
const TEXT = 'Pindai kode ini untuk melihat menu dan memesan dari meja Anda sendiri, '.repeat(2).slice(0, 119);

/** Somebody shapes a card with long texts, and then has a picture made for every table. */
const measure: Measure = async ({ sandbox, slowPage }) => {
  const page = await slowPage();
  const part = (name: string) => page.locator(`[data-part="${name}"]`);
  const [owner, operator] = ['ratna@', 'putri@'].map(name => sandbox.accounts.find(row => row.email.startsWith(name))!);
  const { email, password } = owner!;
  await page.request.post(`${sandbox.browserUrl}/auth/login`, { data: { email, password } });
  // The tables are made one at a time, and a refused one stops the benchmark, which would
  // otherwise report on fewer cards than it names.
  for (let table = 1; table <= CARDS; table++) {
    const data = { name: `Kursi ${table}`, store_id: 2 };
    const reply = await page.request.post(`${sandbox.browserUrl}/api/resources/tables`, { data });
    if (!reply.ok()) throw new Error(await reply.text());
  }

  await page.goto(`${sandbox.browserUrl}/zorim#qr-studio`);
  await page.fill('#login-username', operator!.email);
  await page.fill('#login-password', operator!.password);
  await page.click('#login-button');
  await part('company').selectOption({ label: 'Kopi Nusantara · 2 outlets' });
  await part('outlet').selectOption({ label: 'Kemang' });
  await page.getByRole('button', { name: 'Tables', exact: true }).click();
  for (const name of ['title', 'label_template', 'subtitle', 'footer']) await page.fill(`[name="${name}"]`, TEXT);
  const previews = await previewTimes(page);

  // Narrows the list to the tables made above before each box in it is clicked. A click toggles,
  // so the boxes must be empty before.
  await part('table-search').fill('Kursi');
  await part('tables').evaluate(list => {
    for (const box of list.querySelectorAll('input')) box.click();
  });
  const cancelled = await cancelTimes(page);
  const grown = await memoryGrown(page);
  await page.context().close();
  return [
    {
      what: 'Last key to its table card, long texts, median',
      figure: milliseconds(percentile(previews, 0.5)),
      target: '300 ms',
    },
    { what: 'Cancelling a batch of cards, longest', figure: milliseconds(Math.max(...cancelled)), target: '300 ms' },
    { what: `Script memory more at the end of ${CARDS} cards`, figure: `${grown.toFixed(1)} MB`, target: '10 MB' },
  ];
};

/** From a key to the frame with the artwork that has its letter. */
async function previewTimes(page: Page): Promise<number[]> {
  // The handle keeps the array in the page, where the observer goes on filling it; jsonValue
  // copies it out at the end.
  const times = await page.evaluateHandle(() => {
    const drawn: number[] = [];
    let pressed = 0;
    // Listens in the capture phase, before the field's own handlers. The time stamp of an event
    // has the same origin as performance.now, so a wait before the handlers ran is counted too.
    addEventListener('keydown', ({ timeStamp }) => (pressed = timeStamp), true);
    const png = document.querySelector<HTMLButtonElement>('[data-part="png"]')!;
    new MutationObserver(async () => {
      // The button's disabled state marks the work on the artwork: only the change back to enabled
      // counts as drawn.
      if (png.disabled) return;
      await frameDrawn();
      drawn.push(performance.now() - pressed);
    }).observe(png, { attributeFilter: ['disabled'] });
    return drawn;
  });
  await page.focus('[name="title"]');
  for (let key = 0; key < KEYS; key++) {
    // Letter and deletion take turns, so the title goes from 119 letters to 120 and back and never
    // passes the limit.
    await page.keyboard.press(key % 2 ? 'Backspace' : 'x');
    // There is just one variable for the last press, so a preview has to be done before the next
    // key, or its time would be taken from the wrong one.
    await page.waitForTimeout(1000);
  }
  return times.jsonValue();
}

/** From a press, whatever runs then, to the frame that says that the batch is cancelled. */
async function cancelTimes(page: Page): Promise<number[]> {
  const times = await page.evaluateHandle(() => {
    const drawn: number[] = [];
    let pressed = 0;
    // The press on the batch button is noted as well, but the one on cancel replaces it before the
    // message appears.
    addEventListener('pointerdown', ({ timeStamp }) => (pressed = timeStamp), true);
    const message = document.querySelector('[data-part="message"]')!;
    new MutationObserver(async () => {
      if (message.textContent !== 'Batch cancelled.') return;
      await frameDrawn();
      drawn.push(performance.now() - pressed);
    }).observe(message, { childList: true });
    return drawn;
  });
  for (let press = 0; press < PRESSES; press++) {
    await page.click('[data-part="zip"]');
    await page.getByText(/^Preparing \d/).waitFor();
    // Waits of 1500, 1570, 1640, 1710 and 1780 ms, so that the presses fall on different moments
    // of the work on a card.
    await page.waitForTimeout(1500 + press * 70);
    await page.click('[data-part="cancel"]');
    await page.getByText('Batch cancelled.').waitFor();
  }
  return times.jsonValue();
}

async function memoryGrown(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  // Waited for from before the click, so the download can't be missed, and for up to ten minutes,
  // as all the cards are drawn first.
  const done = page.waitForEvent('download', { timeout: 600_000 });
  await page.click('[data-part="zip"]');
  // Matches cards 10 to 29. What the first cards load and keep is then in the first reading
  // already, and the difference shows what the rest of the batch adds.
  await page.getByText(/^Preparing [12]\d of/).waitFor({ timeout: 60_000 });
  const before = await memoryOf(session);
  await done;
  return (await memoryOf(session)) - before;
}

/** What scripts hold, with their buffers, in megabytes. */
async function memoryOf(session: CDPSession): Promise<number> {
  // Garbage is collected first, so that only what is still held counts.
  await session.send('HeapProfiler.collectGarbage');
  const usage: Record<string, number> = await session.send('Runtime.getHeapUsage');
  // Buffers lie outside the heap and are added if the browser reports them, otherwise as 0. A heap
  // of 30,000,000 bytes with 5,000,000 in buffers gives 35.
  return (usage['usedSize']! + (usage['backingStorageSize'] ?? 0)) / 1_000_000;
}

export default measure;
