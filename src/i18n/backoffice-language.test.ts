/*
 * Pins the exact wording that `translate` gives, how the script exports itself, and which columns
 * count as the merchant's.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { isMerchantColumn, translate } from './backoffice-language';

describe('the reviewed wording of the back office', () => {
  test('labels, signs around them, and labels put together', () => {
    // A null for Indonesian means that `translate` must refuse the text; a null for Chinese only
    // skips that check. "Active: 3, Wombat: 2" is refused because one unknown part spoils the
    // whole list, and "Net item sales: 9.000" because its amount lacks "Rp".
    const cases: [english: string, indonesian: string | null, chinese: string | null][] = [
      ['Items', 'Produk', '商品'],
      ['items', null, null],
      ['+ Assign employee', '+ Tugaskan karyawan', '+ 分配员工'],
      ['＋ Items ↑', '＋ Produk ↑', '＋ 商品 ↑'],
      ['+ Wombat', null, null],
      ['Open interactive documentation ↗', 'Buka dokumentasi interaktif ↗', '打开交互式文档 ↗'],
      ['Total rows: 1.250', 'Total 1.250', '合计 1.250'],
      ['2 employee(s)', '2 karyawan', '2名员工'],
      ['Definition: COGS', 'Penjelasan: HPP', '说明: 销售成本'],
      ['Definition: Wombat', 'Penjelasan: Wombat', '说明: Wombat'],
      ['Edit: Items', 'Ubah: Items', '编辑: Items'],
      ['Active: 3, Staff: 2', 'Aktif: 3, Staf: 2', '启用: 3，员工: 2'],
      ['Active: 3, Wombat: 2', null, null],
      ['COGS: -Rp1.500, Net item sales: Rp9.000', 'HPP: -Rp1.500, Penjualan bersih produk: Rp9.000', null],
      ['COGS: Rp1.500, Net item sales: 9.000', null, null],
    ];
    for (const [english, indonesian, chinese] of cases) {
      assert.equal(translate(english, 'id'), indonesian);
      if (chinese) assert.equal(translate(english, 'zh-CN'), chinese);
      for (const language of ['en', 'ko', 'ja']) assert.equal(translate(english, language), null);
    }
  });

  // `module` must exist before the import, since the script chooses where to export while it
  // loads, and a loaded module doesn't run again. It is removed afterwards to leave the global
  // scope as it was.
  test('outside a page the script exports its operations', async () => {
    const host = globalThis as { module?: { exports: unknown } };
    host.module = { exports: {} };
    const { backofficeLanguage } = await import('./backoffice-language.script');
    assert.equal(host.module.exports, backofficeLanguage);
    assert.equal(globalThis.NalvoBackofficeLanguage, undefined);
    delete host.module;
  });

  // Plurals, other capitals and a missing key must all fail.
  test('only exact keys name a merchant column', () => {
    assert.ok(isMerchantColumn({ key: 'customer_name' }));
    for (const key of ['customer_names', 'Customer_name', 'total', undefined]) assert.ok(!isMerchantColumn({ key }));
  });
});
