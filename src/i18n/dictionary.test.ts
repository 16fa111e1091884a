/*
 * Checks the published tables and the order in which the layers of a dictionary decide a text. The
 * tests share their state through globals, which the imported scripts fill and the end of the
 * suite clears. They depend on their order: what the second test puts into the Indonesian table is
 * still there in the third.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import { entries } from './backoffice-language';
import { readDictionary } from './dictionary';

describe('the dictionaries', () => {
  before(async () => {
    await import('./i18n-id.script');
    await import('./i18n-ja-ko.script');
  });
  after(() => {
    globalThis.ZavPOSIndonesian = globalThis.ZavPOSKorean = globalThis.ZavPOSJapanese = undefined;
    globalThis.NalvoReportSummaryLabels = globalThis.NalvoWorkspaceReportLabels = undefined;
    globalThis.NalvoScreenTexts = undefined;
  });

  test('the published ones are whole and cannot be written to', () => {
    const [indonesian, korean, japanese] = [
      globalThis.ZavPOSIndonesian!,
      globalThis.ZavPOSKorean!,
      globalThis.ZavPOSJapanese!,
    ];
    // Both come from the same lists, so they must have the same English texts in the same order.
    assert.deepEqual(Object.keys(korean), Object.keys(japanese));
    const sizes = [indonesian, korean, entries()].map(texts => Object.keys(texts).length);
    assert.deepEqual(sizes, [1786, 681, 625], 'others read these tables too and count on their size');
    for (const texts of [indonesian, korean, japanese]) assert.ok(Object.isFrozen(texts));
  });

  test('a later list wins, and one that only fills gaps leaves what is there', async () => {
    const published = globalThis.ZavPOSIndonesian!;
    assert.equal(published['Change'], 'Kembalian');
    // The published table says "Kembalian", but a list in a layer above it has the word too and is
    // asked first.
    assert.equal(readDictionary('id').get('Change'), 'Ubah');
    const onMainPageAlone = 'Name, email, phone, or role';
    assert.equal(readDictionary('id').get(onMainPageAlone), undefined);
    await import('./screen-texts.script');
    assert.equal(readDictionary('id').get(onMainPageAlone), 'Nama, email, telepon, atau peran');
    // The published table is frozen, so a changed copy takes its place. It stands above the screen
    // texts, which is why "Wombat" now hides their translation.
    globalThis.ZavPOSIndonesian = { ...published, [onMainPageAlone]: 'Wombat' };
    assert.equal(readDictionary('id').get(onMainPageAlone), 'Wombat');
  });

  test('the wording of reports takes its place between the lists', () => {
    globalThis.NalvoReportSummaryLabels = {
      id: { Amount: 'Jumlah laporan', Wombat: 'Wombat laporan' },
      'zh-CN': { Points: '积分抵扣', 'View All': '全部报表', Change: '找零', Checkout: '结账时间' },
    };
    globalThis.NalvoWorkspaceReportLabels = { id: { Materials: 'Bahan baku' } };
    // The layers are gathered when `readDictionary` is called, so the labels have to be set before
    // this.
    const [id, zh] = [readDictionary('id'), readDictionary('zh-CN')];
    // Indonesian summary labels lie under the general lists: "Amount" comes from a list, and
    // "Wombat", which no list has, from the label.
    assert.equal(id.get('Amount'), 'Nominal');
    assert.equal(id.get('Wombat'), 'Wombat laporan');
    assert.equal(id.get('Materials'), 'Bahan baku');
    assert.equal(zh.get('Points'), '积分抵扣');
    assert.equal(zh.get('View All'), '查看全部');
    // "Change" and "Checkout" are left out of the Chinese report labels, because other screens use
    // them as verbs on buttons.
    assert.equal(zh.get('Change'), '更改');
    assert.notEqual(zh.get('Checkout'), '结账时间');
  });
});
