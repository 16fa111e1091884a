/*
 * Checks `translateText` against the dictionaries themselves, with and without the reviewed
 * wording of the back office. A hook loads the language scripts first; each test then builds the
 * `t` that it needs, which hands itself on for the parts of a text. The results come straight from
 * `translateText`, so the Chinese ones are expected as they are before `joined` gives them their
 * style.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import * as backofficeLanguage from './backoffice-language';
import { readDictionary } from './dictionary';
import type { Language } from './languages';
import { translateText } from './pattern-translator';

type Case = [english: string, text: string];

describe('translating one text', () => {
  before(async () => {
    await import('./i18n-id.script');
    await import('./i18n-ja-ko.script');
  });
  // Globals outlive the suite, so they are emptied for whatever runs later in the same process.
  after(() => {
    globalThis.ZavPOSIndonesian = globalThis.ZavPOSKorean = globalThis.ZavPOSJapanese = undefined;
  });

  // `t` passes itself on: in Indonesian 'Table 4 · 2 guests' is split at the dot, and both halves
  // come back here as 'Meja 4' and '2 tamu'.
  function inLanguage(language: Language, reviewed?: typeof backofficeLanguage): (text: string) => string {
    const texts = language === 'en' ? new Map<string, string>() : readDictionary(language);
    const t = (text: string): string => translateText(text, { language, texts, reviewed, t });
    return t;
  }

  // A text that is expected unchanged matters too: 'Enter Wombat (minimum 3).' stays, since the
  // dictionary has no 'Wombat', and Korean keeps 'Table 4 · 2 guests', since only Indonesian and
  // Chinese split at the dot.
  const cases: Partial<Record<Language, Case[]>> = {
    id: [
      ['3 orders', '3 pesanan'],
      ['Rp25.000 due', 'sisa tagihan Rp25.000'],
      ['Fees Rp2.500', 'Biaya Rp2.500'],
      ['Minimum order: 3', 'Pesanan minimum: 3'],
      ['Downloading 12.5 %', 'Mengunduh 12.5%'],
      ['Downloading 7 MB', 'Mengunduh 7 MB…'],
      ['Add to order 17 [Table 4]', 'Tambahkan ke pesanan 17 [Table 4]'],
      ['Add to OFF-7 [Kemang]', 'Tambahkan ke OFF-7 [Kemang]'],
      ['Edit Es Kopi (Change)', 'Ubah Es Kopi (Change)'],
      ['Table 4 · 2 guests', 'Meja 4 · 2 tamu'],
      ['＋ Add items', '＋ Tambah item'],
      ['Table 4, occupied, 2 seats', 'Meja 4, terisi, 2 seats'],
      ['Assigned: Lobby, Kitchen Print', 'Ditetapkan: Kasir, Cetak dapur'],
      ['Enter Item name (minimum 3).', 'Masukkan Nama barang (minimal 3).'],
      ['Enter Wombat (minimum 3).', 'Enter Wombat (minimum 3).'],
      ['Captures a calendar date for Sale.', 'Mencatat tanggal kalender untuk Sale.'],
      ['Bill (View All)', 'Tagihan (Lihat semua)'],
      ['SYNCING. 1 operation waiting. Tap for details.', 'MENYINKRONKAN. 1 data menunggu. Ketuk untuk rincian.'],
      // In Indonesian already: the page looks at its texts again.
      ['Tambah member', 'Tambah member'],
      // Whoever is called so must not change what the pattern says.
      ['t({x}) [{n}] added.', 't({x}) [{n}] ditambahkan.'],
    ],
    'zh-CN': [
      ['3 orders', '3 笔订单'],
      ['Edit Es Kopi', '编辑Es Kopi'],
      ['Assigned: Lobby, Kitchen Print', '已分配：前台、厨房打印'],
      ['Table 4, occupied, 2 seats', '4 号桌，已占用，2 seats'],
      ['Gold member', 'Gold 会员'],
    ],
    ko: [
      ['3 orders', '주문 3건'],
      ['Add tax', '세금 추가'], // known whole, before any pattern
      ['Add Es Kopi', 'Es Kopi 추가'],
      ['Table 4 · 2 guests', 'Table 4 · 2 guests'],
    ],
    ja: [['Edit Es Kopi', 'Es Kopiを編集']],
    en: [
      ['3 orders', '3 orders'],
      ['Bill (View All)', 'Bill (View All)'],
    ],
  };
  for (const [language, texts] of Object.entries(cases)) {
    test(`texts put together from parts, ${language}`, () => {
      // This has to stay inside the test: the body of `describe` runs before the hook has loaded
      // any texts.
      const t = inLanguage(language as Language);
      for (const [english, text] of texts) assert.equal(t(english), text);
    });
  }

  test('in the back office the reviewed wording comes first, but never breaks up a text that is known whole', () => {
    const t = inLanguage('id', backofficeLanguage);
    assert.equal(inLanguage('id')('Items'), 'Barang');
    assert.equal(t('Items'), 'Produk');
    assert.equal(t('Edit Es Kopi'), 'Ubah: Es Kopi');
    // Where the dictionary has the whole text and the labels don't, `reviewedText` gives way, so
    // no 'Ubah: ' appears here.
    assert.equal(t('Edit kitchen plan'), 'Ubah rencana dapur');
    assert.equal(inLanguage('ja', backofficeLanguage)('Cogs'), 'Cogs');
  });
});
