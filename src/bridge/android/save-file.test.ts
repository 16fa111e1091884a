import assert from 'node:assert/strict';
import { describe, mock, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { saveFile } from './save-file';

const LIMIT = 8 * 1024 * 1024;

describe('saving a report', () => {
  usePage();

  test('the app gets the bytes, and must confirm each of them', async () => {
    let sent: { base64?: string } = {};
    let bytes = 5;
    const app = async (_action: string, payload: object = {}) => {
      sent = payload;
      return { saved: true, bytes };
    };
    const report = new Blob([new Uint8Array([0, 128, 255, 10, 13])], { type: 'text/csv' });
    assert.deepEqual(await saveFile(report, 'sales.csv', app), { saved: true, bytes: 5 });
    assert.deepEqual(sent, { filename: 'sales.csv', mimeType: 'text/csv', base64: 'AID/Cg0=' });
    // The app now reports 4 bytes for a file of 5, which must count as a failed save.
    bytes = 4;
    await assert.rejects(saveFile(report, 'sales.csv', app), { code: 'EXPORT_SAVE_FAILED' });

    // A file of exactly the limit still passes; one byte more is refused.
    bytes = LIMIT;
    await saveFile(new Blob([new Uint8Array(LIMIT)]), 'large.csv', app);
    assert.equal(atob(sent.base64!).length, LIMIT);
    // Emptied so that the last check proves the refused file never reached the app.
    sent = {};
    const tooLarge = new Blob([new Uint8Array(LIMIT + 1)]);
    await assert.rejects(saveFile(tooLarge, 'large.csv', app), { code: 'EXPORT_TOO_LARGE' });
    assert.deepEqual(sent, {});
  });

  test('a browser downloads it, but never an empty one', async () => {
    mock.timers.enable({ apis: ['setTimeout'] });
    const clicked: string[] = [];
    document.addEventListener('click', event => clicked.push((event.target as HTMLAnchorElement).download));
    assert.deepEqual(await saveFile(new Blob(['a']), 'a.csv', undefined), { initiated: true, filename: 'a.csv' });
    await assert.rejects(saveFile(new Blob([]), 'b.csv', undefined), { code: 'EMPTY_EXPORT' });
    // A single click means that the empty file started no download, and no link is left in the
    // document.
    assert.deepEqual([clicked, document.querySelector('a')], [['a.csv'], null]);
    mock.timers.reset();
  });
});
