/*
 * Runs the menu language against the real pinyin-pro library and the full character table. One
 * language object serves nearly all the tests, and its catalog carries over from one to the next,
 * so the candidate tests set or clear it before they ask. The cases go from the table through
 * labels and search text to typed pinyin, with its limits, its kept results and its missing parts.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import * as library from 'pinyin-pro';
import { pinyinCharacters as characters } from './pinyin-characters';
import { createPinyinConverter } from './pinyin-converter';
import { createPosMenuLanguage } from './pos-menu-language';

const pinyinCharacters = characters();
const converter = createPinyinConverter(() => library);
const language = createPosMenuLanguage({ converter, characters });

function texts(typed: string, limit?: number, offset?: number): string[] {
  return language.candidates(typed, limit, offset).map(({ text }) => text);
}

describe('the pinyin table', () => {
  test('holds each simplified character under all its readings, the most needed ones first', () => {
    const rows = Object.entries(pinyinCharacters);
    const all = rows.flatMap(([, row]) => [...row]);
    // No row repeats a character, so the 778 entries beyond the 6763 different characters are
    // further readings, each in another syllable's row.
    assert.deepEqual([rows.length, all.length, new Set(all).size], [410, 7541, 6763]);
    // For letters that are no whole syllable the finder walks the rows in key order, so sorting
    // decides which characters come first.
    assert.deepEqual(Object.keys(pinyinCharacters), Object.keys(pinyinCharacters).sort());
    assert.ok(rows.every(([, row]) => new Set(row).size === row.length));
    const { a, rou, de, nv, ji, hng } = pinyinCharacters;
    assert.deepEqual([a, rou, de, nv, hng], ['啊阿呵吖嗄腌锕', '肉揉柔糅蹂鞣', '的德得底地锝', '女恧钕衄', '哼']);
    assert.ok(ji!.startsWith('鸡给革'));
  });
});

describe('item names by language', () => {
  const friedRice = { id: 7, name: 'Nasi Goreng', bilingual_name: '炒饭' };

  test('a Chinese cashier reads the Chinese name first, all others the main one', () => {
    // A bilingual name with kana stays second even in zh-CN, and one equal to the main name isn't
    // shown twice.
    const cases: [row: object, language: string, primary: string, secondary: string][] = [
      [friedRice, 'zh-CN', '炒饭', 'Nasi Goreng'],
      [friedRice, 'ZH', '炒饭', 'Nasi Goreng'],
      [friedRice, 'id', 'Nasi Goreng', '炒饭'],
      [{ ...friedRice, name_en: 'Fried Rice' }, 'en-ID', 'Fried Rice', '炒饭'],
      [{ ...friedRice, name_en: 'Fried Rice' }, 'ko', 'Nasi Goreng', '炒饭'],
      [{ name: 'Matcha', bilingual_name: '抹茶ラテ' }, 'zh-CN', 'Matcha', '抹茶ラテ'],
      [{ name: '牛肉', bilingual_name: '牛肉' }, 'id', '牛肉', ''],
      [{}, 'zh-CN', '', ''],
    ];
    for (const [row, code, primary, secondary] of cases) {
      const found = language.labels(row, code);
      assert.deepEqual([found.primary, found.secondary], [primary, secondary], `${JSON.stringify(row)} in ${code}`);
    }
  });

  test('the names that a line was saved with win over those of the catalog', () => {
    const catalog = { items: [{ ...friedRice, name_en: 'Fried Rice' }], combos: [{ id: 7, name: 'Paket' }] };
    // An id matches as text or number. An empty saved bilingual_name still wins over the catalog's
    // 炒饭, and a line with combo_id takes its names from the combo although an item has the same id
    // 7.
    const cases: [line: object, language: string, primary: string, secondary: string][] = [
      [{ item_id: '7', item_name: 'Nasi Goreng Lama' }, 'id', 'Nasi Goreng Lama', '炒饭'],
      [{ item_id: 7, item_name: 'Nasi Goreng', bilingual_name: '' }, 'id', 'Nasi Goreng', ''],
      [{ item_id: 7, item_name: '炒饭' }, 'en', 'Fried Rice', '炒饭'],
      [{ item_id: 7, combo_id: 7 }, 'id', 'Paket', ''],
      [{ name: 'Titipan' }, 'zh-CN', 'Titipan', ''],
    ];
    for (const [line, code, primary, secondary] of cases) {
      const found = language.lineLabels(line, catalog, code);
      assert.deepEqual([found.primary, found.secondary], [primary, secondary], `${JSON.stringify(line)} in ${code}`);
    }
    assert.equal(
      language.lineMarkup({ name: 'A&W', bilingual_name: '<牛>' }, {}, 'id', '└ '),
      '<strong data-no-translate>└ A&amp;W</strong><small class="pos-menu-original" data-no-translate>&lt;牛&gt;</small>',
    );
  });

  test('an item is searched by its names, their pinyin and initials, and anew when a name changes', () => {
    // A copy, because the test changes the row and friedRice is shared.
    const row = { ...friedRice };
    assert.equal(language.searchText(row), 'nasi goreng 炒饭 chaofan chao fan cf');
    // The kept text belongs to this row object, but it is used only while the signature of the
    // names is the same.
    row.bilingual_name = '绿茶ラテ';
    assert.match(language.searchText(row), / lvcha.* lv cha .* lc/);
  });
});

describe('candidates for typed pinyin', () => {
  const names = ['红烧牛肉', '牛肉面', '你好套餐', '重庆小面', '绿茶'];
  const items = names.map(name => ({ name }));
  const catalog = { items, combos: [{ name: '套餐', is_for_sale: 0 }] };

  test('words and names of the menu come first, then characters, which may leave letters over', () => {
    language.setCatalog(catalog, '1:1');
    assert.deepEqual(texts('niurou').slice(0, 5), ['牛肉', '红烧牛肉', '牛肉面', '牛', '扭']);
    // Nine by default: three menu texts use up all letters, then six characters of "niu", the
    // longest syllable at the start, leave "rou".
    assert.deepEqual(
      language.candidates('niurou').map(({ remaining }) => remaining),
      ['', '', '', ...Array(6).fill('rou')],
    );
    // 重 has several readings, and the search tries each of them, so "c" finds it.
    assert.deepEqual(texts('cq').slice(0, 2), ['重庆', '重庆小面']);
    assert.deepEqual(texts('lü').slice(0, 3), ['绿', '绿茶', '驴']);
    // Both come from 你好套餐: the words that match are added before the whole name.
    assert.deepEqual(texts('taocan', 2), ['套餐', '你好套餐']);
    // 牛 only begins with "ni", so it waits until all characters read "ni" have come.
    const ni = texts('ni', 40);
    assert.deepEqual(ni.slice(0, 3), ['你', '你好套餐', '呢']);
    // 牛 is put off twice, once with each dish, but the list takes a text only once.
    assert.deepEqual(ni.slice(-3), ['牛', '红烧牛肉', '牛肉面']);
  });

  test('without a menu, characters of the longest syllable or of all that begin so', () => {
    // The test above has left its catalog in the shared object.
    language.clearCatalog();
    assert.deepEqual(texts('a', 40), [...pinyinCharacters['a']!]);
    // "n" is a whole syllable with a row of its own, so longer syllables that begin with it aren't
    // offered.
    assert.deepEqual(texts('n'), ['唔']);
    assert.equal(language.candidates('xianz')[0]!.remaining, 'z');
    // "zh" is no syllable, so all rows that begin with it follow each other; skipping as many as
    // "zha" holds lands on the first of "zhai".
    assert.deepEqual(texts('zh', 1, pinyinCharacters['zha']!.length), [pinyinCharacters['zhai']![0]]);
    // A limit of 0 counts as not given and becomes 9, 100 is cut to 40, and an offset of -5
    // becomes 0.
    assert.deepEqual([texts('ni', 0).length, texts('yi', 100).length, texts('yi', 3, -5)[0]], [9, 40, '一']);
  });

  test('tones, blanks and apostrophes make no difference; anything but letters finds nothing', () => {
    for (const typed of ['Ni3', 'nǐ', ' n i ', "n'i"]) assert.equal(language.normalize(typed), 'ni');
    for (const typed of ['lü', 'lu:', 'lǜ']) assert.equal(language.normalize(typed), 'lv');
    for (const typed of ['', 'ni!', 'ni6', '牛', null]) assert.deepEqual(language.candidates(typed), []);
  });

  test('a result is kept until the names on the menu change', () => {
    language.setCatalog(catalog, '1:1');
    const found = language.candidates('niu');
    language.setCatalog({ ...catalog, items: [...items] }, '1:1');
    // This assert compares strictly, so the very same array has to come back, not just an equal
    // one.
    assert.equal(language.candidates('niu'), found);
    // Changes the item inside the same catalog object, so the new name must be noticed although
    // the object is the same. It stays changed for the test below.
    items[1]!.name = '牛腩面';
    language.setCatalog(catalog, '1:1');
    assert.ok(texts('niu').includes('牛腩面'));
    language.setCatalog(catalog, '2:1');
    assert.notEqual(language.candidates('niu'), found);
  });

  test('without the converter only characters, without the table only the menu', () => {
    const bare = createPosMenuLanguage({ converter: undefined, characters });
    bare.setCatalog(catalog);
    // No menu name can be matched without the converter, so only the characters of "niu" are left.
    assert.equal(bare.candidates('niurou')[0]!.text, '牛');
    assert.equal(bare.searchText({ name: '炒饭' }), '炒饭');
    const menuOnly = createPosMenuLanguage({ converter, characters: () => undefined });
    menuOnly.setCatalog(catalog);
    assert.deepEqual(
      menuOnly.candidates('hs').map(({ text }) => text),
      ['红烧', '红烧牛肉'],
    );
  });
});
