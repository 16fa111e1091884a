/*
 * Exercises the print studio in one signed-in window: drawing codes, exporting single files and
 * batches, keeping styles and ending the session. Some work runs inside the page, where the
 * drawing code and short-lived states can be reached, and its results come back to be decoded and
 * measured here. The tests share that window, its storage and the sandbox's tables, so their order
 * matters: several put a setting back for the next, and the one that drops the session comes last.
 */
import assert from 'node:assert/strict';
import { readFile } from 'node:fs/promises';
import { before, describe, test } from 'node:test';
import { strFromU8, unzipSync } from 'fflate';
import type { Page } from 'playwright-core';
import readQr from 'qr/decode.js';
import type { DesignInput } from '../src/consoles/qr-artwork/qr-design';
import type { Target } from '../src/shared/requests/service/consoles/qr-studio';
import { eventually, holdRequests, useProgram } from './program';

/**
 * Serves both sign-ins below, the studio's user and the merchant who adds tables.
 */
const PASSWORD = 'kopi-nusantara';

/**
 * Crosses from the page to the test as plain data, which is why the bytes travel as base64
 * strings.
 */
interface Picture {
  what: string;
  /** The file as it was exported, and each of its dots as one byte. */
  file: string;
  /**
   * Holds width × height bytes once decoded, row by row.
   */
  dots: string;
  width: number;
  height: number;
  /**
   * In millimetres, as given to the renderer.
   */
  asked: [width: number, height: number];
}

describe('the print studio', () => {
  const program = useProgram();
  let page: Page;
  // A locator is looked up anew at each use, so it stays good when the studio redraws that part.
  const part = (name: string) => page.locator(`[data-part="${name}"]`);
  const address = (path: string) => `${program.sandbox.browserUrl}${path}`;
  // The company goes first, as the outlet is picked from its list. The label includes the number
  // of outlets, so adding one to the demo company changes it.
  const choose = async (outlet: string) => {
    await part('company').selectOption({ label: 'Kopi Nusantara · 2 outlets' });
    await part('outlet').selectOption({ label: outlet });
  };
  // Requests made through the page share its cookies, so this sign-in lands in the same window the
  // studio uses. Tables are made one after another, and a repeated name is sent as often as it is
  // given.
  const addTables = async (...names: string[]) => {
    await page.request.post(address('/auth/login'), {
      data: { email: 'ratna@kopinusantara.example', password: PASSWORD },
    });
    for (const name of names) {
      const reply = await page.request.post(address('/api/resources/tables'), {
        data: { name, store_id: 2, capacity: 2 },
      });
      assert.ok(reply.ok(), await reply.text());
    }
  };
  const batch = async (): Promise<Record<string, Uint8Array>> => {
    // Listening starts before the press, or a quick download could be missed. The longer timeout
    // replaces the window's default, as a full batch takes its time.
    const [download] = await Promise.all([page.waitForEvent('download', { timeout: 120_000 }), part('zip').click()]);
    assert.equal(download.suggestedFilename(), 'kuvo-qr-tables-1-2.zip');
    return unzipSync(await readFile(await download.path()));
  };

  before(async () => {
    page = await program.desktop();
    await page.goto(address('/zorim#qr-studio'));
    await page.fill('#login-username', 'putri@kuvo.example');
    await page.fill('#login-password', PASSWORD);
    await page.click('#login-button');
  });

  test('every frame, upright, landscape and as the code alone, can be scanned and has its true size', async () => {
    await choose('Menteng');
    await part('png').and(page.locator(':enabled')).waitFor();
    const { address: wanted, pictures } = await page.evaluate(smallestCards);
    // Eleven styles in three forms and two formats make 66 pictures; a new style changes the first
    // factor.
    assert.equal(pictures.length, 11 * 3 * 2);
    for (const { what, file, dots, width, height, asked } of pictures) {
      const data = Uint8Array.from(Buffer.from(dots, 'base64'));
      // The decoder gets three equal channels for each dot: indexes 0, 1 and 2 all read byte 0,
      // and 3, 4 and 5 read byte 1.
      const colours = new Uint8Array(width * height * 3).map((_, index) => data[Math.floor(index / 3)]!);
      assert.equal(readQr({ data: colours, width, height }), wanted, what);
      const perMillimetre = densityOf(Buffer.from(file, 'base64'));
      // At 150 dpi a pixel is about 0.17 mm. The tolerance of 0.1 mm thus lets a side be rounded
      // to the nearest pixel, but not be a whole pixel off.
      for (const [index, pixels] of [width, height].entries())
        assert.ok(Math.abs(pixels / perMillimetre - asked[index]!) < 0.1, `${what}: ${pixels / perMillimetre} mm`);
    }
  });

  test('only the outlet chosen last appears, and its design is what a download holds', async () => {
    // Holds the lists of both outlets until both have been chosen, so the first answer arrives
    // when its outlet is no longer wanted.
    const letGo = await holdRequests(page, 'GET', /qr-studio\/targets/);
    await part('outlet').selectOption({ label: 'Kemang' });
    await part('outlet').selectOption({ label: 'Menteng' });
    letGo();
    await part('title').getByText('Menteng').waitFor();
    await part('design').getByText('Jade bamboo').click();
    assert.ok(await page.locator('[name="width_mm"]').evaluate(resize, '105'));
    const [download] = await Promise.all([page.waitForEvent('download'), part('jpeg').click()]);
    assert.match(download.suggestedFilename(), /^kopi-nusantara-menteng-online-outlet-bamboo-.*\.jpg$/);
    assert.match(await part('specification').innerText(), /105 × 150 mm/);
  });

  test('a logo that is none is refused with its reason, and nothing is drawn without one', async () => {
    await page.selectOption('[name="logo_source"]', 'upload');
    const upload = (name: string, buffer: Buffer) =>
      page.setInputFiles('[name="logo_file"]', { name, mimeType: 'image/png', buffer });
    // Name and type both claim PNG while the bytes begin like a GIF, so only a look at the content
    // can refuse it.
    await upload('logo.png', Buffer.from('GIF89a, whatever its name says'));
    await part('fault').getByText('Choose a valid PNG, JPEG or WebP logo.').waitFor();
    assert.ok(await part('png').isDisabled());
    // The path is relative to the working directory, so the tests have to run from the project's
    // root. This WebP also goes by a PNG name and must be accepted.
    await upload('logo.png', await readFile('src/consoles/qr-artwork/marketing-assets/kuvo-pos-logo.webp'));
    await part('png').and(page.locator(':enabled')).waitFor();
    await page.selectOption('[name="logo_source"]', 'kuvo');
  });

  test('a kept style has its exact size in other units too, and a broken one does no harm', async () => {
    // One entry has a name but an impossible resolution, the other is no style at all. The first
    // stays listed and reports its fault when chosen; the number never shows up in the list.
    await page.evaluate(() =>
      localStorage.setItem('kuvo.qr-artwork.presets.v1', '[{"name":"Rusak","design":{"dpi":1}},7]'),
    );
    const sides = async (unit: string) =>
      Promise.all(['width', 'height'].map(side => page.inputValue(`[name="${side}_${unit}"]`)));
    await page.selectOption('[name="finished_size"]', '100,150');
    await part('design').getByText('3 mm each side').click();
    await page.selectOption('[name="size_mode"]', 'px');
    // With 3 mm added on each side, 100 × 150 becomes 106 × 156 mm. At 300 dpi that is 1251.97 ×
    // 1842.52 pixels, rounded to 1252 × 1843.
    assert.deepEqual(await sides('px'), ['1252', '1843']);
    await part('preset-name').fill('Akrilik kasir');
    await part('save-style').click();
    await page.selectOption('[name="size_mode"]', 'mm');
    // Converting the rounded 1843 pixels back would give 156.04 mm, so the exact millimetres must
    // have been kept beside them.
    assert.deepEqual(await sides('mm'), ['106', '156']);
    await part('presets').selectOption('Rusak');
    await part('message').getByText('dpi must be between 150 and 600.').waitFor();
    await part('presets').selectOption('Akrilik kasir');
    // The style was saved while pixels were the unit, and choosing it brings that unit back.
    assert.equal(await page.inputValue('[name="size_mode"]'), 'px');
    await part('delete-style').click();
    assert.deepEqual(await part('presets').locator('option').allInnerTexts(), ['Choose a saved style', 'Rusak']);
    await page.selectOption('[name="size_mode"]', 'mm');
  });

  test('two tables with the same long name have a picture each', async () => {
    // Seven repeats make 217 characters, cut to 200.
    const name = 'Meja panjang di teras belakang '.repeat(7).slice(0, 200);
    await addTables(name, name);
    await choose('Kemang');
    await page.getByRole('button', { name: 'Tables', exact: true }).click();
    await part('table-search').fill('teras belakang');
    // The boxes are listed once by the loop below, without waiting, so the search has to have
    // settled first.
    await eventually(() => part('tables').locator('input').count(), 2);
    for (const box of await part('tables').locator('input').all()) await box.check();
    const files = await batch();
    const manifest = JSON.parse(strFromU8(files['Print manifest.json']!));
    const named = manifest.files.map(({ filename }: { filename: string }) => filename);
    assert.equal(new Set(named).size, 2);
    assert.match(named[1], /-2\.png$/);
    // Order counts too: pictures as the manifest lists them, then the manifest, then the notes.
    assert.deepEqual(Object.keys(files), [...named, 'Print manifest.json', 'Print notes.txt']);
  });

  test('a batch of 250 is cancelled at once without a file, and comes whole the next time', async () => {
    await addTables(...Array.from({ length: 250 }, (_, index) => `Kursi ${index + 1}`));
    await choose('Kemang');
    await page.selectOption('[name="finished_size"]', '80,120');
    await page.selectOption('[name="dpi"]', '150');
    await part('tables').locator('input').first().waitFor({ state: 'attached' });
    // Selects the outlet's earlier tables along with the 250 new ones, which is over the limit and
    // must be refused.
    await part('select-all').click();
    await part('zip').click();
    await part('message').getByText('Export up to 250 tables per ZIP.').waitFor();
    await part('table-search').fill('Kursi');
    await part('select-none').click();
    // Clicking inside the page spares 250 round trips. A click toggles, so the selection has to be
    // empty beforehand.
    await part('tables').evaluate(list => {
      for (const box of list.querySelectorAll('input')) box.click();
    });
    await part('count').getByText('250 selected').waitFor();
    await part('png').and(page.locator(':enabled')).waitFor();
    // Reads the disabled state of every control in document order, so two readings can be compared
    // as lists.
    const controls = () =>
      page.$$eval('.qr-studio :is(input, select, button)', all =>
        all.map(control => (control as HTMLInputElement).disabled),
      );
    // Within this test the name hides the hook imported from node:test.
    const before = await controls();
    let downloads = 0;
    // Keeps counting to the end of the test: 0 after the cancelled batch, 1 after the complete
    // one.
    page.on('download', () => downloads++);
    await part('zip').click();
    await part('cancel').evaluate(cancelAt, 'Preparing 100 of 250');
    await part('message').getByText('Batch cancelled.').waitFor();
    assert.deepEqual(await controls(), before);
    assert.equal(downloads, 0);
    const files = await batch();
    // The 250 pictures plus the manifest and the notes.
    assert.equal(Object.keys(files).length, 252);
    assert.equal(downloads, 1);
    await part('progress').getByText('250 table artworks downloaded with print notes.').waitFor();
  });

  test('a session that ended asks for a new sign-in, and leaves nothing of the merchant behind', async () => {
    await page.context().clearCookies();
    await part('refresh').click();
    await page.locator('#login-username').waitFor();
    await eventually(() => part('company').innerText(), 'Choose a company');
    await eventually(() => part('link').getAttribute('href'), null);
  });
});

/** In the page: each frame in each form and format, in the smallest size that is let through. */
async function smallestCards(): Promise<{ address: string; pictures: Picture[] }> {
  // Playwright sends only the source of this function to the page, so it can use its own locals
  // and the page's globals, but nothing else from this module.
  const { presets, render, exportImage } = globalThis.KuvoQrArtwork!;
  const base = '/api/zorim/qr-studio';
  const ask = { company_id: 1, store_id: 1 };
  const read = async (path: string, init?: RequestInit) => (await (await fetch(base + path, init)).json()).data;
  const { tables } = await read(
    `/targets?${new URLSearchParams(Object.entries(ask).map(([key, value]) => [key, String(value)]))}`,
  );
  const body = JSON.stringify({ ...ask, target_ids: [tables[0].id] });
  const [target]: Target[] = await read('/codes', { method: 'POST', body });
  const logo = document.querySelector('img') ?? new Image();
  logo.src = '/marketing-assets/kuvo-pos-logo.webp';
  // Drawing an image that is not yet decoded could fail or leave the logo out, so rendering waits
  // for it.
  await logo.decode();

  // Grows the card by one step until the renderer stops throwing, and returns the first size it
  // accepts. The upright form starts at 20 × 30 mm, then tries 21 × 31.5.
  const smallest = (design: DesignInput, [across, down]: number[]) => {
    for (let size = 20; ; size++) {
      const asked: [number, number] = [Math.max(20, size * across!), Math.max(20, size * down!)];
      try {
        return {
          asked,
          artwork: render(target!, { ...design, dpi: 150, width_mm: asked[0], height_mm: asked[1] }, { logo }),
        };
      } catch (error) {
        // Ends the search: a design still refused at 201 has another fault than its size, and that
        // error is passed on.
        if (size > 200) throw error;
      }
    }
  };
  const base64 = async (content: Blob) =>
    new Promise<string>(done => {
      // The reader yields a data URL, and the content is what follows its comma.
      const reader = new FileReader();
      reader.onload = () => done(String(reader.result).split(',')[1]!);
      reader.readAsDataURL(content);
    });
  const forms: [name: string, sides: number[], design: DesignInput][] = [
    ['upright', [1, 1.5], {}],
    ['landscape', [1.5, 1], {}],
    ['code alone', [1, 1], { qr_only: true }],
  ];
  const pictures: Picture[] = [];
  for (const style of Object.keys(presets) as (keyof typeof presets)[])
    for (const [form, sides, design] of forms)
      for (const format of ['png', 'jpeg']) {
        // Later spreads win: a style's preset overrides the form's fields, and the resolution and
        // size set during the search override both.
        const { asked, artwork } = smallest({ ...design, ...presets[style], style }, sides);
        const file = await exportImage(artwork, format);
        // Decodes the exported file rather than reading the artwork, so whatever JPEG compression
        // does to the code is tested as well.
        const picture = await createImageBitmap(file);
        const { width, height } = picture;
        const context = new OffscreenCanvas(width, height).getContext('2d')!;
        context.drawImage(picture, 0, 0);
        // Keeps the green byte of each four-byte pixel, at indexes 1, 5, 9 and so on, which
        // quarters what has to be sent back.
        const dots = context.getImageData(0, 0, width, height).data.filter((_, index) => index % 4 === 1);
        const what = `${style}, ${form}, ${format}, ${asked.join(' × ')} mm`;
        pictures.push({ what, file: await base64(file), dots: await base64(new Blob([dots])), width, height, asked });
      }
  return { address: target!.url, pictures };
}

/** In the page: whether nothing can be downloaded until the card has its new size, which takes only a moment. */
function resize(width: HTMLInputElement, value: string): boolean {
  width.value = value;
  // Setting a value by script raises no event, so the form would not notice. Listeners run before
  // dispatchEvent returns, so the button is read before any later task could enable it again.
  width.dispatchEvent(new Event('input', { bubbles: true }));
  return document.querySelector<HTMLButtonElement>('[data-part="png"]')!.disabled;
}

/** In the page: a line that stands for a moment is missed from outside. */
function cancelAt(button: HTMLElement, step: string): Promise<void> {
  const progress = document.querySelector('[data-part="progress"]')!;
  // Settles once the button has been pressed, and stays pending if the line never appears.
  return new Promise(done => {
    new MutationObserver((_, observer) => {
      if (!progress.textContent!.startsWith(step)) return;
      // Stops watching first, so the lines that follow the cancellation cannot press the button
      // again.
      observer.disconnect();
      button.click();
      done();
    }).observe(progress, { childList: true });
  });
}

/** Pixels to a millimetre, as the file says. */
function densityOf(file: Buffer): number {
  // Anything that does not start with the PNG byte is read as JPEG. A PNG gives pixels to a metre,
  // four bytes after the chunk's name: 5906 becomes 5.906. In a JPEG the density stands eight
  // bytes after the start of its marker text and is taken as dots to an inch: 150 / 25.4 is 5.906
  // too.
  const isPng = file[0] === 0x89;
  return isPng
    ? file.readUInt32BE(file.indexOf('pHYs') + 4) / 1000
    : file.readUInt16BE(file.indexOf('JFIF') + 8) / 25.4;
}
