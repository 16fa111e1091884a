/*
 * Tests the way from a QR picture or a pasted link to a confirmed table. The first group runs
 * links through `tableCodeFromQr` and decodes pictures drawn with the `qr` library. The second
 * drives the scanner's dialog on a page, pasting links into its form, and follows it through the
 * text of `.scan-status`, which is undefined once the dialog has gone.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import encodeQR from 'qr';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import { cameraError } from './camera';
import { decodeQr } from './decode-qr';
import { closeScanner, open } from './scanner';
import { tableCodeFromQr } from './table-code';

const PAGE = 'https://shop.example/menu/kopi?lang=id';
/**
 * Gives the code or the error's message as one string, so that good and bad links fit into the
 * same list of cases.
 */
const outcome = (text: string, store = 'kopi') => {
  try {
    return tableCodeFromQr(text, store, PAGE);
  } catch (failure) {
    return (failure as Error).message;
  }
};
const [NO_CODE, NO_TABLE] = ['Scan a valid table QR code.', 'This is not a table QR code.'];

describe('a table code', () => {
  test('comes from a link of this outlet that names one table', () => {
    // Relative links resolve against `PAGE`: `?table=A3` keeps `/menu/kopi` and replaces the
    // query. `kop%69` decodes to `kopi`, and the host plays no part. A code of 120 characters is
    // the longest that passes.
    const cases: [text: string, found: string][] = [
      [' https://shop.example/menu/kopi?table=A3 ', 'A3'],
      ['http://other.example/in/menu/kop%69/?table=A3&lang=en', 'A3'],
      ['?table=A3', 'A3'],
      ['/menu/kopi?table=A3', 'A3'],
      [`?table=${'x'.repeat(120)}`, 'x'.repeat(120)],
      [`?table=${'x'.repeat(121)}`, NO_TABLE],
      ['?table=A3&table=A4', NO_TABLE],
      ['?table=A3&guest=g', NO_TABLE],
      ['?table=A3&add_to_order=', NO_TABLE],
      ['?table=%20', NO_TABLE],
      ['https://shop.example/menu/kopi', NO_TABLE],
      ['https://shop.example/menu/kopi/more?table=A3', NO_TABLE],
      ['https://shop.example/menu/teh?table=A3', 'This table QR belongs to another store.'],
      ['https://shop.example/menu/%E0?table=A3', 'This table QR belongs to another store.'],
      ['https://me@shop.example/menu/kopi?table=A3', NO_CODE],
      ['ftp://shop.example/menu/kopi?table=A3', NO_CODE],
      ['https://', NO_CODE],
      [' ', NO_CODE],
      [`?table=A3&x=${'x'.repeat(2040)}`, NO_CODE],
    ];
    for (const [text, found] of cases) assert.equal(outcome(text), found, text);
  });

  test('is read from a picture, light on dark too', () => {
    const rows = encodeQR(PAGE, 'raw', { border: 4, scale: 5 });
    // Each cell becomes four bytes: three equal colour values and a full alpha. With `isLight`
    // false a dark cell gets 0, with true it gets 255, which turns the picture into its negative.
    const picture = (isLight: boolean) => ({
      width: rows.length,
      height: rows.length,
      data: new Uint8ClampedArray(rows.flat().flatMap(dark => [...Array(3).fill(dark === isLight ? 255 : 0), 255])),
    });
    assert.deepEqual([picture(false), picture(true)].map(decodeQr), [PAGE, PAGE]);
    // 40 × 40 pixels of four bytes are 6400. A picture without a code has to give null, not an
    // error.
    assert.equal(decodeQr({ width: 40, height: 40, data: new Uint8ClampedArray(6400) }), null);
  });
});

describe('the scanner', () => {
  usePage('<button id="opener"></button><div id="guest-modal"></div>');
  const host = () => document.querySelector<HTMLElement>('#guest-modal')!;
  const status = () => document.querySelector('.scan-status')?.textContent;
  const paste = (text: string) => {
    document.querySelector<HTMLInputElement>('[name="link"]')!.value = text;
    document.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }));
  };
  beforeEach(() => {
    // Makes `open` tell that the camera needs HTTPS, which leaves the link form as the way in.
    Object.assign(globalThis, { isSecureContext: false });
    document.querySelector<HTMLElement>('#opener')!.focus();
  });
  afterEach(() => {
    closeScanner();
    Reflect.deleteProperty(globalThis, 'isSecureContext');
  });

  test('works without a camera, and stays open until a table is confirmed', async () => {
    const asked: string[] = [];
    // The promise is rejected before the scanner has asked for it. The empty `catch` keeps Node
    // from failing the test for an unhandled rejection, while whoever awaits `answer` itself still
    // gets the error.
    let answer: Promise<unknown> = Promise.reject(new Error('No such table'));
    answer.catch(() => {});
    const onResult = (text: string) => {
      asked.push(text);
      return answer;
    };
    open({ storePublicId: 'kopi', onResult });
    assert.match(status()!, /^Camera scanning requires HTTPS/);
    assert.deepEqual([host().inert, host().getAttribute('aria-hidden')], [true, 'true']);
    paste('http://localhost/menu/teh?table=A3');
    await until(() => status() === 'This table QR belongs to another store.');
    const link = 'http://localhost/menu/kopi?table=A3';
    paste(link);
    await until(() => status() === 'No such table');
    answer = Promise.resolve();
    paste(link);
    await until(() => status() === undefined);
    // The link to `teh` is not among them: it was refused before `onResult` was called. The same
    // `kopi` link comes twice because a rejection leaves the dialog open for another try.
    assert.deepEqual(asked, [link, link]);
    assert.deepEqual([host().inert, host().getAttribute('aria-hidden')], [false, null]);
    assert.equal(document.activeElement?.id, 'opener');
  });

  test('takes back what it asked for when it is closed', async () => {
    let signal: AbortSignal | undefined;
    const onResult = (_text: string, options: { signal: AbortSignal }) => {
      signal = options.signal;
      // Never settles, so the dialog is closed while its question is still open.
      return new Promise(() => {});
    };
    open({ storePublicId: 'kopi', onResult });
    paste('http://localhost/menu/kopi?table=A3');
    await until(() => signal);
    document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
    assert.deepEqual([signal!.aborted, status()], [true, undefined]);
  });

  test('says what keeps the camera off', () => {
    const causes = ['NotAllowedError', 'NotFoundError', 'NotReadableError', 'TypeError'];
    // Compares the first three words of each message, so the rest of the wording may change.
    const told = causes.map(name => cameraError({ name }).split(/[ .]/).slice(0, 3).join(' '));
    assert.deepEqual(told, ['Camera permission was', 'No camera was', 'The camera is', 'Unable to start']);
  });
});
